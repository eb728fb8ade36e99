// make_device_data TABLE MAKER.acd INSTALLATION  writes the device data of an installation.
#include <exception>
#include <fstream>
#include <iostream>

#include "personality/catalogue/DeviceData.h"
#include "utilities/staticreaders/StaticAcdRead.h"

int main(int argc, char** argv) {
    if (argc != 4) {
        std::cerr << "Usage: make_device_data TABLE MAKER.acd INSTALLATION\n";
        return 2;
    }
    try {
        std::ifstream table(argv[1]);
        if (!table) throw std::runtime_error("can't be read");
        const StaticAcdRead maker(argv[2], nullptr, nullptr, true, false, false);
        const char* const identity = maker.getkeyeddata("MANUFACTURER");
        if (!identity) throw std::runtime_error(std::string("needs the MANUFACTURER of ") + argv[2]);
        writeDeviceData(Catalogue::read(table, identity), argv[3]);
    } catch (const std::exception& error) {
        std::cerr << argv[1] << ": " << error.what() << '\n';
        return 1;
    }
}
