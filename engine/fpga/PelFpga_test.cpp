#include "engine/api/PelFpga.h"

#include <gmock/gmock.h>

#include <functional>
#include <stdexcept>

#include "engine/fpga/Pel_IRCommand.h"
#include "engine/fpga/detail/Pel_ConfigStatus.h"
#include "engine/util/Pel_ByteBuffer.h"
#include "engine/util/Pel_Exception.h"
#include "tests/board/configuration/SampleDesign.h"
#include "tests/support/recorder/EngineTest.h"

// What the library sends through a cable that records it.
namespace {

using namespace PelRT;
using ::testing::AllOf;
using ::testing::Contains;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;
using ::testing::Not;
using Bytes = std::vector<std::uint8_t>;

// One device for each way of configuration, and one that can't be configured.
constexpr char kDevices[] =
    "XXXX_0000011_000110000_001100100001  5  3 0 t600\n"
    "XXXX_0000101_000110000_001100100001  5  5 0 t600e\n"
    "XXXX_0001000_001100100_001100100001  6  8 0 2t1000\n"
    "XXXX_0010001_001000110_001100100001  6 17 0 3b700a\n"
    "XXXX_0010011_001000110_001100100001  6 19 0 3b700an\n"
    "XXXX_0001011_000011001_001100100001 10 11 0 4tlx25\n"
    "XXXX_0010100_000110010_001100100001 10 20 0 5tlx50\n"
    "XXXX_0100000_000101101_001100100001  6 32 0 6blx45t\n"
    "XXXX_0100001_011110000_001100100001 10 33 0 6tlx240t\n"
    "XXXX_1111111_000000001_001100100001 40  2 0 prom\n";

constexpr std::uint32_t kTornelII = 0x21064321;
constexpr std::uint32_t kTornelE = 0x20A30321;
constexpr std::uint32_t kBrisca3a = 0x22246321;
constexpr std::uint32_t kBrisca3an = 0x22646321;
constexpr std::uint32_t kTornel4 = 0x21619321;
constexpr std::uint32_t kTornel5 = 0x22832321;
constexpr std::uint32_t kBrisca6 = 0x2402D321;
constexpr std::uint32_t kProm = 0x2FE01321;

class PelFpga : public EngineTest {
protected:
    PelFpga() {
        writeDevices(kDevices);
        cable_.onShift = [this](const RecordedShift& shift) {
            if (shift.isIR()) {
                instructions_.push_back(shift.tdi[0] & 0x3F);
            } else if (!shift.tdo) {
                written_.push_back(shift.tdi);
            }
            const std::uint8_t answer = shift.isIR() ? capture_ : answer_;
            if (shift.tdo) std::fill_n(shift.tdo, (shift.bitCount + 7) / 8, answer);
        };
    }

    void openChain(std::vector<std::uint32_t> idcodes) {
        cable_.idcodes = std::move(idcodes);
        session_ = createSession();
        ASSERT_EQ(openTarget(session_), 0u);
        ASSERT_EQ(PelJtag_tap_autodetectChain(session_, PELJTAG_SCAN_DEFAULT), 0u);
        cable_.calls.clear();
        messages.clear();
    }

    // What the session was told, without notes for debugging.
    static std::vector<std::string> texts() {
        std::vector<std::string> result;
        for (const SessionMessage& message : messages) {
            if (message.type != PEL_MSG_DEBUG) result.push_back(message.text);
        }
        return result;
    }

    std::uint32_t session_ = 0;
    std::vector<int> instructions_;  // low six bits of all that were loaded
    std::vector<Bytes> written_;     // data
    std::uint8_t capture_ = 0x31;    // of instruction registers: configured and clear
    std::uint8_t answer_ = 0;        // of data registers
};

using Call = std::function<std::int32_t(std::uint32_t session)>;

std::uint32_t word;
std::uint8_t data[400];
char names[64];

const Call kCalls[] = {
    [](std::uint32_t s) { return PelFpga_configureDevice(s, 0, "bit", 0, data, 9, &word, nullptr); },
    [](std::uint32_t s) { return PelFpga_configureDeviceWithFile(s, 0, "top.bit", 0, &word, nullptr); },
    [](std::uint32_t s) { return PelFpga_isConfigured(s, 0, &word); },
    [](std::uint32_t s) { return PelFpga_getUsercode(s, 0, &word); },
    [](std::uint32_t s) { return PelFpga_getConfigReg(s, 0, data, 32, names, 64); },
    [](std::uint32_t s) { return PelFpga_getInstructionReg(s, 0, data, 32, names, 64); },
    [](std::uint32_t s) { return PelFpga_getConfigFrame(s, 0, 0, 0, data, 164, nullptr); },
    [](std::uint32_t s) { return PelFpga_writeConfigFrame(s, 0, 0, 0, data, 164, nullptr); },
    [](std::uint32_t s) { return PelFpga_getSysMonReg(s, 0, 0, &word); },
    [](std::uint32_t s) { return PelFpga_setSysMonReg(s, 0, 0, 0); },
    [](std::uint32_t s) { return PelFpga_runSysMonCommandSequence(s, 0, &word, &word, &word, 1); },
};

TEST_F(PelFpga, LeavesAChainAloneThatSomebodyElseHolds) {
    openChain({kTornel4});
    cable_.statuses["lockTarget"] = PELJTAG_FAILURE;
    for (const Call& call : kCalls) {
        messages.clear();
        cable_.calls.clear();
        EXPECT_EQ(call(session_), PELFPGA_FAILURE);
        EXPECT_THAT(cable_.calls, ElementsAre("lockTarget(60000)"));
        EXPECT_THAT(texts(), Contains(HasSubstr("another session or program is using it")));
    }
}

TEST_F(PelFpga, TakesTheLockUnlessTheCallerHasIt) {
    openChain({kTornel4});
    answer_ = 0x12;
    EXPECT_EQ(PelFpga_getUsercode(session_, 0, &word), 0);
    EXPECT_EQ(word, 0x12121212u);
    EXPECT_EQ(cable_.calls.front(), "lockTarget(60000)");
    EXPECT_EQ(cable_.calls.back(), "unlockTarget()");

    PelJtag_target_lock(session_, 0, nullptr);
    cable_.calls.clear();
    EXPECT_EQ(PelFpga_getUsercode(session_, 0, &word), 0);
    EXPECT_THAT(cable_.calls, Not(Contains(HasSubstr("ockTarget"))));
}

TEST_F(PelFpga, FailsWithoutATarget) {
    const std::uint32_t session = createSession();
    for (const Call& call : kCalls) {
        messages.clear();
        EXPECT_EQ(call(session), PELFPGA_FAILURE);
        EXPECT_THAT(messages,
                    ElementsAre(SessionMessage{session, PEL_MSG_ERROR,
                                               "This function requires that a target is opened first.\n"}));
    }
}

TEST_F(PelFpga, SaysWhatIsWrongWithACall) {
    openChain({kTornel4, kProm});
    const std::string folder = folder_ / "folder.bit";
    std::filesystem::create_directory(folder);
    folder_.write("top", "x");
    folder_.write("top.svf", "x");
    const auto withFile = [](const std::string& name) {
        return [name](std::uint32_t s) {
            return PelFpga_configureDeviceWithFile(s, 0, name.c_str(), 0, &word, nullptr);
        };
    };
    const char kBadFormat[] = "Error: Pel_ConfigData::Convert() - bad configuration format type name";
    const struct {
        Call call;
        std::string message;
    } cases[] = {
        {[](auto s) { return PelFpga_configureDevice(s, 0, "bit", 0, nullptr, 0, &word, nullptr); },
         "PelFpga_Configure():fileData is zero length"},
        {[](auto s) { return PelFpga_configureDevice(s, 0, "bit", 0, nullptr, 9, &word, nullptr); },
         "PelFpga_Configure():fileData is NULL"},
        {[](auto s) { return PelFpga_configureDevice(s, 0, nullptr, 0, data, 9, &word, nullptr); },
         "PelFpga_Configure():format is NULL"},
        {[](auto s) { return PelFpga_configureDevice(s, 0, "bit", 0, data, 9, nullptr, nullptr); },
         "PelFpga_Configure():configStatus is NULL"},
        {[](auto s) { return PelFpga_configureDevice(s, 0, ".bit", 0, data, 9, &word, nullptr); },
         kBadFormat},
        {[](auto s) { return PelFpga_configureDevice(s, 0, "BIT", 0x5000, data, 0, &word, nullptr); },
         "Bad configuration data."},
        {[](auto s) { return PelFpga_configureDevice(s, 1, "bit", 0x4000, data, 9, &word, nullptr); },
         "Alt config algo 4 not yet implemented."},
        {[](auto s) { return PelFpga_configureDevice(s, 1, "bit", 0, data, 9, &word, nullptr); },
         "Configuration not supported for the target device."},
        {[](auto s) { return PelFpga_configureDeviceWithFile(s, 0, "top.bit", 0, nullptr, nullptr); },
         "PelFpga_ConfigureWithFile():configStatus is NULL"},
        {withFile(""), "PelFpga_ConfigureWithFile():filename is empty"},
        {withFile(" /nowhere/top.bit\n"), "Failed to open file: '/nowhere/top.bit'."},
        {withFile(folder), "Failed to open file: '" + folder + "'."},
        {withFile(folder_ / "top"), kBadFormat},
        {withFile(folder_.path() + "\\top.svf"), kBadFormat},
        {[](auto s) { return PelFpga_isConfigSupported(s, "", nullptr); },
         "PelFpga_isConfigSupported() result==NULL"},
        {[](auto s) { return PelFpga_isSysMonSupported(s, "", nullptr); },
         "Error: PelFpga_isSysMonSupported() result==NULL"},
        {[](auto s) { return PelFpga_getUserChainCount(s, "", nullptr); },
         "PelFpga_getUserChainCount() result==NULL"},
        {[](auto s) { return PelFpga_getUserChainCount(s, nullptr, &word); },
         "PelFpga_getUserChainCount() idcode==NULL"},
        {[](auto s) { return PelFpga_isConfigured(s, 0, nullptr); }, "PelFpga_isConfigured() result==NULL"},
        {[](auto s) { return PelFpga_getUsercode(s, 0, nullptr); },
         "PelFpga_getUsercode() arg usercode==NULL"},
        {[](auto s) { return PelFpga_getConfigReg(s, 0, nullptr, 32, names, 64); },
         "PelFpga_getConfigReg()  arg readData==NULL"},
        {[](auto s) { return PelFpga_getInstructionReg(s, 0, nullptr, 32, names, 64); },
         "PelFpga_getInstructionReg()  arg readData==NULL"},
        {[](auto s) { return PelFpga_isConfigured(s, 2, &word); },
         "There is no device 2 among the 2 of the chain."},
        {[](auto s) { return PelFpga_setSysMonReg(s, 2, 0, 0); },
         "There is no device 2 among the 2 of the chain."},
        {[](auto s) { return PelFpga_getConfigReg(s, 1, data, 32, names, 64); },
         "Reading Config status register not supported for device"},
        {[](auto s) { return PelFpga_getConfigFrame(s, 0, 0, 0, nullptr, 0, nullptr); },
         "PelFpga_getConfigFrame():frameData is zero length"},
        {[](auto s) { return PelFpga_getConfigFrame(s, 0, 0, 0, nullptr, 164, nullptr); },
         "PelFpga_getConfigFrame():frameData is NULL"},
        {[](auto s) { return PelFpga_writeConfigFrame(s, 0, 0, 0, nullptr, 0, nullptr); },
         "PelFpga_ConfigFrameWrite():frameData is zero length"},
        {[](auto s) { return PelFpga_writeConfigFrame(s, 0, 0, 0, nullptr, 164, nullptr); },
         "PelFpga_ConfigFrameWrite():frameData is NULL"},
        {[](auto s) { return PelFpga_getConfigFrame(s, 0, PELFPGA_SHUTDOWN, 0, data, 100, nullptr); },
         "Pel_ConfigFrame read size is not a multiple of frame size."},
        {[](auto s) { return PelFpga_writeConfigFrame(s, 0, PELFPGA_SHUTDOWN, 0, data, 165, nullptr); },
         "Pel_ConfigFrame read size is not a multiple of frame size."},
        {[](auto s) { return PelFpga_getConfigFrame(s, 1, 0, 0, data, 164, nullptr); },
         "Frame read/write not supported for the target device."},
        {[](auto s) { return PelFpga_getSysMonReg(s, 0, 0, nullptr); }, "PelFpga_getSysMonReg() data==NULL"},
        {[](auto s) { return PelFpga_runSysMonCommandSequence(s, 0, &word, &word, nullptr, 1); },
         "PelFpga_runSysMonCommandSequence() addresses, data or setModes==NULL"},
    };
    for (const auto& test : cases) {
        messages.clear();
        EXPECT_EQ(test.call(session_), PELFPGA_FAILURE) << test.message;
        EXPECT_THAT(texts(), ElementsAre(test.message));
    }
    EXPECT_THAT(instructions_, IsEmpty()) << "no device was touched";
}

TEST_F(PelFpga, KnowsTheFamilies) {
    openChain({});
    const struct {
        const char* idcode;
        std::uint32_t isConfigurable, hasMonitor, userChains;
    } cases[] = {
        {"00100010100000110010001100100001", 1, 1, 4}, {"00100001000001100100001100100001", 1, 0, 2},
        {"00100000011000110000001100100001", 1, 0, 0}, {"00101111111000000001001100100001", 0, 0, 0},
        {"11111111111111111111111111111111", 0, 0, 0}, {"nonsense", 0, 0, 0},
    };
    for (const auto& test : cases) {
        std::uint32_t isConfigurable = 9, hasMonitor = 9, userChains = 9;
        EXPECT_EQ(PelFpga_isConfigSupported(session_, test.idcode, &isConfigurable), 0);
        EXPECT_EQ(PelFpga_isSysMonSupported(session_, test.idcode, &hasMonitor), 0);
        EXPECT_EQ(PelFpga_getUserChainCount(session_, test.idcode, &userChains), 0);
        EXPECT_EQ(isConfigurable, test.isConfigurable) << test.idcode;
        EXPECT_EQ(hasMonitor, test.hasMonitor) << test.idcode;
        EXPECT_EQ(userChains, test.userChains) << test.idcode;
    }
    EXPECT_THAT(cable_.calls, IsEmpty());
}

TEST_F(PelFpga, SelectsUserChains) {
    openChain({kTornel4, kBrisca6});
    for (std::uint32_t device = 0; device < 2; ++device) {
        for (std::uint32_t chain = 1; chain <= 4; ++chain)
            Pel_IRCommand::selectUserChain(session_, device, chain);
    }
    EXPECT_THAT(instructions_, ElementsAre(0x02, 0x03, 0x22, 0x23, 0x02, 0x03, 0x1A, 0x1B));
    for (const std::uint32_t chain : {0, 5}) {
        EXPECT_THROW(Pel_IRCommand::selectUserChain(session_, 0, chain), Pel_AbortException);
        EXPECT_EQ(messages.back().text, "User register number not valid/ supported.");
    }
    EXPECT_EQ(instructions_.size(), 8u);
}

TEST_F(PelFpga, FillsLongInstructionRegistersWithOnes) {
    openChain({kProm, kTornel4});
    Pel_IRCommand::shiftIR(session_, 0, Pel_IRCommand::CFG_IN);
    Pel_IRCommand::shiftIR(session_, 1, Pel_IRCommand::CFG_IN);
    EXPECT_THAT(cable_.calls, ElementsAre("writeDeviceIR(0, 40 bits, tdi ffffffffc5, exit 1)",
                                          "writeDeviceIR(1, 10 bits, tdi ffc5, exit 1)"));
}

// The bits of the last device leave the chain first.
TEST_F(PelFpga, FindsADevicesCaptureInThatOfTheChain) {
    openChain({kTornelII, kTornel4, kBrisca3a});
    cable_.onShift = [](const RecordedShift& shift) {
        EXPECT_EQ(shift.bitCount, 22u);
        const std::uint32_t captured = 0b11'0101 << 16 | 0b10'0111'0001 << 6 | 0b01'0001;
        for (int i = 0; i < 3; ++i) shift.tdo[i] = static_cast<std::uint8_t>(captured >> 8 * i);
    };
    const struct {
        std::uint32_t device, bits, captured;
        std::string names;
    } cases[] = {
        {0, 6, 0b11'0101, "Always One,Always Zero,ISC_Done,ISC_Enabled,Init Complete,DONE"},
        {1, 32, 0b10'0111'0001,
         "Always One,Always Zero,ISC_Done,ISC_Enabled,Init Complete,DONE,Cpu bit 0,Cpu bit 1,Cpu bit 2,Cpu "
         "bit 3"},
        {1, 8, 0b0111'0001, "Always One,"},
        {2, 16, 0b01'0001, ""},
    };
    for (const auto& test : cases) {
        std::uint8_t bits[4] = {9, 9, 9, 9};
        std::string found(test.names.size() + 1, '?');
        EXPECT_EQ(PelFpga_getInstructionReg(session_, test.device, bits, test.bits, found.data(),
                                            static_cast<std::uint32_t>(found.size())),
                  0);
        const std::size_t size = (test.bits + 7) / 8;
        for (std::size_t i = 0; i < 4; ++i) EXPECT_EQ(bits[i], i < size ? test.captured >> 8 * i & 0xFF : 9);
        EXPECT_STREQ(found.c_str(), test.names.c_str());
        EXPECT_EQ(PelFpga_isConfigured(session_, test.device, &word), 0);
        EXPECT_EQ(word, test.device < 2);
    }
}

// Where the bits of the others stand depends on it.
TEST_F(PelFpga, LoadsNoInstructionBesideADeviceOfUnknownLength) {
    openChain({kTornel4, 0x12345679});
    const Call calls[] = {
        [](auto s) { return PelFpga_isConfigured(s, 0, &word); },
        [](auto s) { return PelFpga_getInstructionReg(s, 0, data, 32, nullptr, 0); },
        [](auto s) { return PelFpga_getUsercode(s, 0, &word); },
        [](auto s) { return PelFpga_getUsercode(s, 1, &word); },
    };
    for (const Call& call : calls) {
        messages.clear();
        EXPECT_EQ(call(session_), PELFPGA_FAILURE);
        EXPECT_THAT(texts(), ElementsAre("The length of device 1's instruction register is not known. "
                                         "PelJtag_tap_setIRLength sets it."));
    }
    EXPECT_EQ(PelFpga_isConfigured(session_, 1, &word), 0);
    EXPECT_EQ(word, 0u);
    EXPECT_THAT(instructions_, IsEmpty());
}

TEST_F(PelFpga, DoubtsCapturesAndStatusesThatCannotBe) {
    openChain({kTornelII});
    capture_ = answer_ = 0xFF;
    EXPECT_EQ(PelFpga_isConfigured(session_, 0, &word), PELFPGA_FAILURE);
    EXPECT_EQ(texts().back(), "Internal Error: Failed reading JTAG Instruction Register.");
    capture_ = 0x31;
    for (const auto& [answer, problem] : {std::pair(0xFF, "Failed reading Configuration Register."),
                                          {0x00, "Failed reading Configuration Register."},
                                          {0x10, "Buffer size not big enough for config status"}}) {
        answer_ = static_cast<std::uint8_t>(answer);
        EXPECT_EQ(PelFpga_getConfigReg(session_, 0, data, 24, nullptr, 0), PELFPGA_FAILURE);
        EXPECT_EQ(texts().back(), problem);
    }
}

// The register comes most significant bit first.
TEST_F(PelFpga, DecodesTheStatusOfEveryGeneration) {
    openChain({kTornel4});
    const struct {
        std::uint32_t algorithmId, status;
        bool isDone, hasCrcError;
        int names;
    } cases[] = {
        {1, 0x00004000, true, false, 16}, {2, 0x00001000, true, false, 16}, {3, 0x00004001, false, true, 16},
        {4, 0x2001, true, true, 16},      {5, 0x00034001, true, true, 18},  {6, 0xFFFFBFFE, false, false, 32},
        {7, 0x4000, false, false, 16},    {8, 0x80004000, true, false, 32},
    };
    for (const auto& test : cases) {
        cable_.onShift = [&test](const RecordedShift& shift) {
            if (shift.isIR() || !shift.tdo) return;
            std::fill_n(shift.tdo, shift.bitCount / 8, 0);
            for (std::uint32_t i = 0; i < shift.bitCount; ++i) {
                shift.tdo[i / 8] |=
                    static_cast<std::uint8_t>((test.status >> (shift.bitCount - 1 - i) & 1) << i % 8);
            }
        };
        Pel_ConfigStatus status({session_, 0}, test.algorithmId);
        status.read();
        EXPECT_EQ(status.isDone(), test.isDone) << test.algorithmId;
        EXPECT_EQ(status.hasCrcError(), test.hasCrcError) << test.algorithmId;
        const std::string names = status.getFieldNames();
        EXPECT_EQ(std::ranges::count(names, ',') + 1, test.names) << test.algorithmId;
    }
}

class Configuring : public PelFpga {
protected:
    // A file with these words.
    static Bytes bitFile(std::string words) {
        std::erase(words, ' ');
        Pel_ByteBuffer stream = Pel_ByteBuffer::hex2BinReverse(words.c_str());
        stream.swapBitOrderWithinEachByte();
        Bytes file = {0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 0, 0};
        file.push_back(static_cast<std::uint8_t>(stream.getSize()));
        file.insert(file.end(), stream.uPtr(), stream.uPtr() + stream.getSize());
        return file;
    }

    // Configures the only device of a chain.
    std::int32_t configure(std::uint32_t idcode, std::uint32_t options, const Bytes& file) {
        openChain({idcode});
        instructions_.clear();
        written_.clear();
        return PelFpga_configureDevice(session_, 0, "bit", options, file.data(),
                                       static_cast<std::uint32_t>(file.size()), &word, nullptr);
    }
};

TEST_F(Configuring, GoesTheWayOfEachGeneration) {
    enum { kProgram = PELFPGA_PROGRAM, kShutdown = PELFPGA_SHUTDOWN, kBoth = kProgram | kShutdown };
    enum {
        kCfgIn = 5,
        kCfgOut = 4,
        kJProgram = 11,
        kJStart = 12,
        kJShutdown = 13,
        kNoop = 20,
        kDisable = 22,
        kBypass = 63
    };
    answer_ = 0x80;  // no error in the boot history
    const struct {
        const char* device;
        std::uint32_t revision, options;
        const char* setting;
        std::vector<int> instructions;
        std::string message;
    } cases[] = {
        {"t600", 2, kProgram, "", {kCfgIn, kJStart, kCfgIn, kCfgIn, kJStart}, ""},
        {"t600", 2, kShutdown, "", {kCfgIn, kJStart, kCfgIn, kCfgIn, kJStart}, ""},
        {"2t1000", 2, 0, "", {kCfgIn, kJStart, kJStart}, ""},
        {"2t1000", 2, kBoth, "", {kJProgram, kBypass, kCfgIn, kJShutdown, kCfgIn, kJStart, kJStart}, ""},
        {"3b700a", 2, 0, "", {kCfgIn, kJStart}, ""},
        {"3b700a", 2, kShutdown, "PL_B3_OLD_CONFIG_ALGO=0", {kJProgram, kCfgIn, kCfgIn, kCfgIn, kJStart}, ""},
        {"3b700a",
         2,
         kProgram,
         "PL_B3_OLD_CONFIG_ALGO=10",
         {kJProgram, kBypass, kCfgIn, kJStart},
         "Using old Brisca3 configuration algorithm."},
        {"6blx45t", 2, 0, "", {kCfgIn, kJStart}, ""},
        {"6blx45t", 1, 0, "", {kCfgIn, kDisable}, "Using ISC_DISABLE instead of JSTART.\n"},
        {"4tlx25", 2, 0x7000, "", {kCfgIn, kJStart, kJStart}, ""},
        {"4tlx25", 2, kBoth, "", {kJProgram, kBypass, kCfgIn, kJShutdown, kCfgIn, kJStart, kJStart}, ""},
        {"4tlx25",
         0,
         kProgram,
         "",
         {kJProgram, kBypass, kCfgIn, kJStart, kJStart, kCfgIn},
         "Applied Vccaux power reduction for T4 Engineering Sample, after JTAG configuration"},
        {"5tlx50", 2, kProgram, "", {kJProgram, kBypass, kCfgIn, kJStart, kJStart}, ""},
        {"6tlx240t",
         2,
         kProgram,
         "",
         {kJProgram, kNoop, kNoop, kCfgIn, kCfgIn, kCfgOut, kJStart, kJStart},
         ""},
        {"6tlx240t",
         2,
         kProgram,
         "DOR_CONFIG_USE_CFG_IN=0",
         {kJProgram, kCfgIn, kCfgIn, kCfgIn, kCfgIn, kCfgOut, kJStart, kJStart},
         "Using CFG_IN instead of ISC_NOOP.\n"},
        {"6tlx240t",
         2,
         kProgram,
         "DOR_CONFIG_USE_BYPASS=1",
         {kJProgram, kBypass, kCfgIn, kCfgIn, kCfgOut, kJStart, kJStart},
         "Using BYPASS instead of ISC_NOOP.\n"},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(std::string(test.device) + ' ' + test.setting + ' ' + std::to_string(test.options));
        const std::string setting = test.setting;
        const std::string variable = setting.substr(0, setting.find('='));
        if (!variable.empty()) setenv(variable.c_str(), setting.substr(variable.size() + 1).c_str(), 1);
        const board::DeviceType& type = *board::findDeviceType(test.device);
        const std::uint32_t idcode = (type.idcode & 0x0FFFFFFF) | test.revision << 28;
        EXPECT_EQ(configure(idcode, test.options, board::sampleBitFile(type, 20)), 0);
        EXPECT_EQ(instructions_, test.instructions);
        EXPECT_EQ(messages.empty() ? "" : messages.front().text, test.message);
        if (!variable.empty()) unsetenv(variable.c_str());
    }
}

// A running design gets a command ahead of the data that keeps its outputs quiet.
TEST_F(Configuring, PutsThePacketsForARunningDesignWhereOthersBegin) {
    const struct {
        std::uint32_t idcode, options;
        std::string before, inserted, behind;
    } cases[] = {
        {kTornelII, PELFPGA_PROGRAM, "FFFFFFFFAA995566", "3000800100000008", "3001C00121064321"},
        {kTornelII, 0, "FFFFFFFFFFFFFFFFAA995566", "3000800100000008", "3001C00121064321"},
        {kTornel4, 0, "FFFFFFFFAA99556620000000", "300080010000000840000000", "3001800121619321"},
        {kTornel4, 0, "FFFFFFFFAA995566", "300080010000000840000000", "300180012161932120000000"},
        {kTornel4, 0, "FFFFFFFF2000000020000000", "", "3001800121619321"},
        {kTornel4, PELFPGA_PROGRAM, "FFFFFFFFAA99556620000000", "", "3001800121619321"},
        {kTornelII, 0, std::string(200, 'F') + "AA995566", "3000800100000008", "3001C00121064321"},
        {kTornel4, 0, std::string(200, 'F') + "AA995566", "300080010000000840000000", "3001800121619321"},
        {kTornel5, 0, std::string(200, 'F') + "AA995566", "", "3001800122832321"},
        {kTornel5, 0, "000000BB11220044FFFFFFFFAA995566", "40000000300080010000000840000000",
         "3001800122832321"},
    };
    for (const auto& test : cases) {
        const Bytes file = bitFile(test.before + test.behind);
        EXPECT_EQ(configure(test.idcode, test.options, file), 0);
        Pel_ByteBuffer sent(written_.front().data(), written_.front().size(), 0, 0);
        sent.swapBitOrderWithinEachByte();
        sent.swapByteOrder(0, sent.getSize());
        EXPECT_EQ(std::string(sent.bin2HexString(0).ptr()), test.before + test.inserted + test.behind);
    }
}

TEST_F(Configuring, TakesOnlyWhatWasMadeForTheDevice) {
    constexpr std::uint32_t kReadback = PELFPGA_READBACK_ALLOWED, kWrite = PELFPGA_WRITE_ALLOWED;
    const std::string kFrames5 =
        "30004000 30004000 30004000 30004000 30004000 30004000 ";  // for family code 5
    const std::string kLength = "30016001 0000001D ", kSync = "AA995566 ";
    const char kWrong[] = "Wrong configuration stream for device";
    const char kCompressed[] = "Compressed configuration stream is not supported for target device.";
    const struct {
        std::uint32_t idcode;
        std::string words;
        std::uint32_t flags;
        std::string message;
    } cases[] = {
        {kTornel4, "30018001 F1619FFF", kReadback | kWrite, ""},
        {kTornel4, "30018001 21618321", 0, kWrong},
        {kTornel4, "3001C001 21619321", 0, kWrong},
        {kTornel4, "30018001 21619321 3000A001 00000010", kWrite, ""},
        {kTornel4, "30018001 21619321 3000A001 00000020", 0, ""},
        {kTornelII, "3001C001 21064321 3000A001 00000000", kReadback | kWrite, ""},
        {kTornelII, "30014001 00000000", 0, kWrong},
        // Streams for the plain family also fit the one with memory, not the other way round.
        {kBrisca3an, "31C2 2224 6321 30C1 0020", kWrite, ""},
        {kBrisca3an, "31C2 2224 7321", 0, kWrong},
        {kBrisca3a, "31C2 2264 6321", 0, kWrong},
        {kBrisca3a, "31C2 2224 6321 30C1 0030", 0, ""},
        // The first generation names no device.
        {kTornelE, kSync + kLength + kFrames5, kReadback | kWrite, ""},
        {kTornelE, kSync + kLength + kFrames5 + "3000A001 00000080", kWrite, ""},
        {kTornelE, kSync + kSync + kLength + kFrames5, 0, kWrong},
        {kTornelE, kSync + kLength + kFrames5 + "30010001 00000000", 0, kWrong},
        {kTornelE, kSync + "30016001 0000001C " + kFrames5, 0, kWrong},
        {kTornelE, kSync + kLength + "30004000", 0, kWrong},
        {kTornelE, kSync + kLength + "30004000 30014001 00000000", 0, kCompressed},
    };
    for (const auto& test : cases) {
        const bool fits = test.message.empty();
        EXPECT_EQ(configure(test.idcode, 0, bitFile(test.words)), fits ? 0 : PELFPGA_FAILURE) << test.words;
        EXPECT_EQ(word, test.flags) << test.words;
        EXPECT_EQ(messages.empty() ? "" : messages.front().text, test.message) << test.words;
        EXPECT_EQ(instructions_.empty(), !fits) << test.words;
    }
}

TEST_F(PelFpga, SelectsTheSystemMonitorOnceForASequence) {
    openChain({kTornel5});
    const std::uint32_t addresses[] = {0x441, 0x40, 0x41}, isWritten[] = {1, 0, 0};
    std::uint32_t values[] = {0x12345, 9, 9};
    answer_ = 0xAB;
    EXPECT_EQ(PelFpga_runSysMonCommandSequence(session_, 0, addresses, values, isWritten, 3), 0);
    EXPECT_THAT(values, ElementsAre(0x12345, 0xABAB, 0xABAB));
    EXPECT_THAT(instructions_, ElementsAre(0x37));
    EXPECT_THAT(written_,
                ElementsAre(Bytes{0x45, 0x23, 0x41, 0x08}, Bytes{0, 0, 0x40, 0x04}, Bytes{0, 0, 0x41, 0x04}));

    cable_.statuses["navigateTAP"] = PELJTAG_FAILURE;
    EXPECT_EQ(PelFpga_runSysMonCommandSequence(session_, 0, addresses, values, isWritten, 3),
              PELFPGA_FAILURE);
    EXPECT_EQ(written_.size(), 4u) << "the first failure ends a sequence";
    EXPECT_EQ(PelFpga_runSysMonCommandSequence(session_, 0, nullptr, nullptr, nullptr, 0), 0);
}

TEST_F(PelFpga, SimulatesTheSystemMonitorOnRequest) {
    openChain({kTornel5});
    setenv("PL_SYSTEM_MONITOR_TEST", "10", 1);
    const std::uint32_t reads[][2] = {{0x00, 0x8000}, {0x00, 0x8040}, {0x20, 0x8040}, {0x24, 0x8000},
                                      {0x01, 0x4000}, {0x02, 0xC000}, {0x02, 0xBFC0}, {0x26, 0xBFC0},
                                      {0x22, 0xC000}, {0x03, 0},      {0x23, 0},      {0x40, 0}};
    for (const auto& [address, value] : reads) {
        EXPECT_EQ(PelFpga_getSysMonReg(session_, 0, address, &word), 0);
        EXPECT_EQ(word, value) << address;
    }
    EXPECT_THAT(instructions_, IsEmpty());
    unsetenv("PL_SYSTEM_MONITOR_TEST");
    answer_ = 1;
    EXPECT_EQ(PelFpga_getSysMonReg(session_, 0, 0, &word), 0);
    EXPECT_THAT(instructions_, ElementsAre(0x37));
}

}  // namespace
