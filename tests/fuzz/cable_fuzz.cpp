#include <cstdio>
#include <cstdlib>

#include "cable/comm/DorComm.h"
#include "cable/comm/list/MultipleCableManager.h"
#include "cable/comm/player/PlayDsvf.h"
#include "cable/comm/server/CableServerClient.h"
#include "cable/support/exception/TamborException.h"
#include "cable/support/firmware/IntelHex.h"
#include "cable/support/translator/Svf2Dsvf.h"
#include "platform/files/Descriptor.h"
#include "tests/fuzz/Survival.h"
#include "tests/fuzz/formats.h"
#include "tests/support/TestDisk.h"
#include "tests/support/TestFolder.h"
#include "tests/support/cables/ScriptedServer.h"

namespace {

using namespace DorCommNS;
using namespace std::string_literals;

// The translator ends each of its messages on standard output itself.
class MutedOutput {
public:
    MutedOutput() { become(platform::Descriptor(::open("/dev/null", O_WRONLY))); }
    ~MutedOutput() { become(before_); }

private:
    static void become(const platform::Descriptor& file) {
        std::fflush(stdout);
        ::dup2(file.number(), STDOUT_FILENO);
    }

    const platform::Descriptor before_{::dup(STDOUT_FILENO)};
};

const platform::TestFolder& scratch() {
    static const platform::TestFolder folder;
    return folder;
}

}  // namespace

std::vector<std::string> svfSeeds() {
    return {
        "! remark\nTRST OFF; ENDIR IRPAUSE; ENDDR IDLE; STATE RESET IDLE; FREQUENCY 1.5E+6 HZ;\n"
        "HIR 3 TDI (7); TDR 1 TDI (0) TDO (1) MASK (1); SIR 300 TDI (3c5) SMASK (fff);\n"
        "RUNTEST DRPAUSE 10 TCK 1E-6 SEC MAXIMUM 1 SEC ENDSTATE IDLE; RUNTEST 1E-3 SEC; // remark\n"
        "SDR 150 TDI (0123456789\nabcdef) TDO (55) MASK (ff); SDR 150; STATE DRPAUSE;\n"
        "PIOMAP (IN a OUT b INOUT c); PIO (HUZ);\n"};
}

void readSvf(std::string_view bytes, const char* path) try {
    const Survival survival;
    const MutedOutput muted;
    const platform::FullDisk full(1 << 20);
    const std::string output = scratch() / "out.dsvf", listing = scratch() / "listing";
    const char* const kOptions[] = {"-fpga", "-dwait", "-v2", "-extensions"};
    const char* const words[] = {"svf2dsvf",
                                 "-d",
                                 kOptions[bytes.size() % std::size(kOptions)],
                                 "-dprintsrc",
                                 "3",
                                 "-i",
                                 path,
                                 "-o",
                                 output.c_str(),
                                 "-a",
                                 listing.c_str()};
    svf2DsvfInterface(std::size(words), words);
} catch (const CardmateRuntimeException&) {
}

std::vector<std::string> dsvfSeeds() {
    return {
        "\x07\x02\x16"
        "0012\0\x12\0\x13\x01\x14\0\x04\0\0\0\x64\x02\x0A\x03\xC9\x15\0\x09\x01\xFF\x08\0\0\0\x0C"
        "\x01\x0F\x0F\x03\x01\x23\x09\x01\x23\0\0\x0A\x01\0\0\x33\x0B\x01\x23\x02\x05\x0A"
        "\x0C\x01\x11\x0D\x02\x22\x0E\x03\x33\x0F\x01\x11\0\0\x10\x02\x22\0\0\x11\x03\x33\0\0"
        "\x17\x06\x01\0\0\0\x10\0"s};
}

// Into a file, where every scan reads zeros.
void readDsvf(std::string_view, const char* path) {
    const Survival survival;
    DorComm cable;
    if (!cable.setCable((scratch() / "out.svf").c_str(), TamborNS::kNewFile, 0, TamborNS::MODE_BS, false,
                        nullptr, false))
        std::abort();
    const char* const words[] = {"playdsvf", path};
    playDsvfInterface(std::size(words), words);
}

std::vector<std::string> firmwareSeeds() {
    return {":020000020100FB\r\n:03000000020100FA\r\n:0219B90000012B\r\n:00000001FF\r\n"};
}

void readFirmware(std::string_view bytes, const char* path) {
    const Survival survival;
    std::string error;
    parseIntelHex(bytes, true, &error);
    readIntelHex(path, false, &error);
    hexFileVersion(path);
}

std::vector<std::string> cableDatabaseSeeds() {
    return {"# Cable Database File\n00000012345601, ,bench,second name\n00000012345602,far host,rack\n"};
}

void readCableDatabase(std::string_view, const char* path) {
    const Survival survival;
    std::list<Cable*> cables;
    MultipleCableManager::readCableList(path, &cables);
    MultipleCableManager::displayCableList(&cables, "Cables");
    MultipleCableManager::deleteCableList(&cables);
    char alias[256];
    MultipleCableManager::getAlias(path, "00000012345601", "", alias);
}

// The first byte chooses the request.
std::vector<std::string> cableServerReplySeeds() {
    const std::string text = "\x04\0\0\0USB2"s, number = "\x02\0\0\0"s;
    const std::string port = text + text + number + number + number + number;
    return {"\0\x01"s + text + number + number + text + number + text + text + text,
            "\x01\x01" + number + port + port, "\x02\x01" + number + number + number, "\x03" + text,
            "\x04\x01\x55\x01"};
}

void readCableServerReply(std::string_view bytes, const char*) {
    if (bytes.empty()) return;
    const Survival survival;
    ScriptedServer server{std::string(bytes.substr(1))};
    CableServerClient client("127.0.0.1", server.port(), false, {.pause = {}});
    CableInfo info;
    std::list<PortResource*> ports;
    std::list<int> speeds;
    std::uint8_t tdo[2];
    switch (static_cast<std::uint8_t>(bytes[0]) % 5) {
        case 0:
            client.getInfo(info);
            break;
        case 1:
            client.getPortResources("LPT", ports);
            client.deletePortResources(ports);
            break;
        case 2:
            client.getSpeedTable(speeds, 0);
            break;
        case 3:
            if (client.connect()) client.getCableOption("cable_type");
            break;
        default:
            if (client.connect()) client.read(TamborNS::BS_READ_TDO, tdo, 9);
    }
}
