// make_device_data TABLE INSTALLATION  writes the device data of an installation.
#include <exception>
#include <fstream>
#include <iostream>

#include "personality/catalogue/DeviceData.h"

int main(int argc, char** argv) {
    if (argc != 3) {
        std::cerr << "Usage: make_device_data TABLE INSTALLATION\n";
        return 2;
    }
    try {
        std::ifstream table(argv[1]);
        if (!table) throw std::runtime_error("can't be read");
        writeDeviceData(Catalogue::read(table), argv[2]);
    } catch (const std::exception& error) {
        std::cerr << argv[1] << ": " << error.what() << '\n';
        return 1;
    }
}
