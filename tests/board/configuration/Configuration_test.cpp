#include "tests/board/configuration/Configuration.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>

#include "tests/board/ScanDriver.h"
#include "tests/board/configuration/SampleDesign.h"

namespace board {
namespace {

// Instruction codes as a host sends them.
constexpr std::uint32_t kBypass = 0x3F, kConfigurationIn = 0x05, kConfigurationOut = 0x04, kProgram = 0x0B,
                        kStart = 0x0C, kShutdown = 0x0D, kDisable = 0x16;

std::string streamBits(const std::vector<std::uint8_t>& bytes) {
    std::string bits;
    for (const std::uint8_t byte : bytes) {
        for (int bit = 7; bit >= 0; --bit) bits += byte >> bit & 1 ? '1' : '0';
    }
    return bits;
}

std::string scriptBits(const std::string& hex) {
    std::string bits;
    for (const char digit : hex) {
        const int value = std::stoi(std::string(1, digit), nullptr, 16);
        for (int bit = 3; bit >= 0; --bit) bits += value >> bit & 1 ? '1' : '0';
    }
    return bits;
}

std::uint32_t numberOf(const std::string& bits) {
    return static_cast<std::uint32_t>(std::stoull(bits, nullptr, 2));
}

// A host that configures one device of a chain and leaves the others in BYPASS.
class Host {
public:
    Host(std::vector<DeviceType> devices, std::size_t device, Faults faults = {})
        : board({.devices = std::move(devices),
                 .faults = faults,
                 .steps = [this](std::string_view line) { steps.emplace_back(line); }}),
          driver(board),
          device_(device) {
        driver.reset();
        driver.idle(1);
    }

    const DeviceType& type() { return board.device(device_).type(); }

    // Loads an instruction and answers what its register captured.
    std::uint32_t instruct(std::uint32_t code) {
        std::string bits;
        std::size_t offset = 0;
        for (std::size_t i = board.deviceCount(); i-- > 0;) {
            const unsigned length = board.device(i).type().instructionLength;
            if (i == device_) offset = bits.size();
            bits += bitsOf(~std::uint64_t{0x3F} | (i == device_ ? code : kBypass), length);
        }
        std::string captured = driver.scanInstruction(bits).substr(offset, type().instructionLength);
        return numberOf({captured.rbegin(), captured.rend()});
    }
    void send(const std::string& bits) { driver.scanData(bits + std::string(device_, '0')); }
    std::string receive(unsigned bits) {
        const std::size_t behind = board.deviceCount() - device_ - 1;
        return driver.scanData(std::string(bits + board.deviceCount() - 1, '0')).substr(behind, bits);
    }

    // Clears the device and waits; false when it is never done.
    bool clear() {
        instruct(kProgram);
        for (int i = 0; i < 100; ++i) {
            if (instruct(kBypass) & (type().algorithm == 1 ? 0x08 : 0x10)) return true;
        }
        return false;
    }
    void load(const std::vector<std::uint8_t>& stream) {
        instruct(kConfigurationIn);
        send(streamBits(stream));
    }
    void start(std::uint32_t code = kStart) {
        instruct(code);
        if (type().algorithm == 1) {
            send(std::string(16, '0'));
        } else {
            driver.idle(14);
        }
    }
    bool isDone() { return instruct(kBypass) & (type().algorithm == 1 ? 0x04 : 0x20); }

    std::uint32_t readStatus() {
        static const std::map<unsigned, std::string> kScripts = {
            {1, "2800e00100000000"},
            {2, "ffffffffaa9955662800e001000000002800e001000000000000000000000000"},
            {3, "ffffffffaa9955662800e001000000002800e001000000000000000000000000"},
            {4, "ffffaa99290100000000"},
            {5, "ffffffffaa995566400000002800e00100000000"},
            {6, "ffffffffaa995566400000002800e00100000000"},
            {7, "ffffaa995566290100000000"},
            {8, "ffffffffaa995566400000002800e00100000000"},
        };
        instruct(kConfigurationIn);
        // Hosts fill the zeros of the devices in front up to a whole word for the first generation only.
        const std::size_t filling = type().algorithm == 1 ? (64 - device_) % 32 : 0;
        send(std::string(filling, '0') + scriptBits(kScripts.at(type().algorithm)));
        instruct(kConfigurationOut);
        const bool isNarrow = type().algorithm == 4 || type().algorithm == 7;
        const bool hasLeadingBit = type().algorithm == 1;
        return numberOf(receive((isNarrow ? 16 : 32) + hasLeadingBit).substr(hasLeadingBit));
    }

    std::vector<std::string> steps;
    Board board;
    ScanDriver driver;

private:
    std::size_t device_;
};

DeviceType type(const char* name) { return *findDeviceType(name); }

constexpr std::uint32_t kFrames = 20;

// Any device at any place of the chain, between others that must not notice.
TEST(Configuration, LoadsADesignIntoEveryKindOfDevice) {
    const std::map<unsigned, std::uint32_t> configured = {{1, 0x771E}, {2, 0x1DEC}, {3, 0x1DEC}, {4, 0x3A3C},
                                                          {5, 0x7DFC}, {6, 0x7DFC}, {7, 0x323C}, {8, 0x7DFC}};
    std::size_t place = 0;
    for (const DeviceType& type : deviceTypes()) {
        if (type.algorithm == 0) continue;
        SCOPED_TRACE(type.name);
        std::vector<DeviceType> chain = {board::type("5tlx50"), board::type("plain"), board::type("t600")};
        chain[++place % 3] = type;
        Host host(chain, place % 3);
        ASSERT_TRUE(host.clear());
        EXPECT_FALSE(host.isDone());
        host.load(sampleStream(type, kFrames));
        EXPECT_FALSE(host.isDone());
        host.start();
        EXPECT_TRUE(host.isDone()) << testing::PrintToString(host.steps);
        EXPECT_EQ(host.readStatus(), configured.at(type.algorithm));
        const Configuration& logic = *host.board.device(place % 3).configuration();
        const std::uint32_t mask = type.algorithm == 4 || type.algorithm == 7 ? 0xFFFF : ~0u;
        for (std::uint32_t frame = 0; frame < kFrames; ++frame) {
            EXPECT_EQ(logic.frames().word(frame, 3), sampleWord(frame, 3) & mask) << frame;
        }
        EXPECT_EQ(logic.frames().word(kFrames, 3), 0u) << "the last frame only pushes";
        host.load(sampleStream(type, kFrames, BlockRamColumns::Without, 1));
        EXPECT_EQ(logic.frames().word(0, 3), sampleWord(0, 3, 1) & mask) << "another design takes its place";
    }
}

TEST(Configuration, RefusesStreamsWithMistakes) {
    // Where the sample stream of a 4tlx25 has its words: dummy, sync, idle, then packets of two words.
    enum Word { kSync = 1, kIdcode = 6, kWriteFrames = 10, kFrameData = 13 };
    const std::size_t behindFrames = kFrameData + (kFrames + 1) * 41;
    struct Case {
        const char* mistake;
        std::size_t word;
        std::uint32_t flipped;
        bool takesFrames;
        std::uint32_t status;
        const char* step;
    };
    const Case cases[] = {
        {"none", 0, 0, true, 0x7DFC, "device 0: configured, DONE high"},
        {"damaged frame", kFrameData + 100, 1, true, 0x1D01,
         "device 0: does not start: the configuration had an error"},
        {"other device", kIdcode, 1 << 12, false, 0x9D01,
         "device 0: ignores frames: no matching identification code stands before them"},
        {"other revision", kIdcode, 1u << 31, true, 0x1D01, "device 0: took 20 frames from address 0x0 on"},
        {"no write command", kWriteFrames, 1 ^ 3, false, 0x1D01,
         "device 0: ignores frames: no write command stands before them"},
        {"no sync word", kSync, 1, false, 0x1D00,
         "device 0: does not start: no configuration has asked for it"},
        {"wrong check", behindFrames + 1, 1, true, 0x1D01,
         "device 0: does not start: the configuration had an error"},
        {"no start", behindFrames + 3, 5 ^ 3, true, 0x1D01,
         "device 0: does not start: no configuration has asked for it"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.mistake);
        Host host({type("4tlx25")}, 0);
        std::vector<std::uint8_t> stream = sampleStream(type("4tlx25"), kFrames);
        for (int i = 0; i < 4; ++i)
            stream.at(4 * c.word + i) ^= static_cast<std::uint8_t>(c.flipped >> (24 - 8 * i));
        host.clear();
        host.load(stream);
        host.start();
        EXPECT_EQ(host.readStatus(), c.status);
        EXPECT_THAT(host.steps, testing::Contains(c.step));
        EXPECT_EQ(host.board.device(0).configuration()->frames().word(0, 0) != 0, c.takesFrames);

        host.instruct(kConfigurationIn);
        host.send(scriptBits("3000800100000007"));
        host.start();
        EXPECT_EQ(host.isDone(), c.flipped == 0) << "a new check does not heal what failed";
    }
}

// A read and a write of frames as hosts do them while a design is loaded, the write with a stop before it
// and a start behind it.
TEST(Configuration, ExchangesFramesOfALoadedDesign) {
    // Behind five others the request for the status begins with 07ffffff, which is no check of the frames.
    std::vector<DeviceType> chain(5, type("plain"));
    chain.resize(7, type("4tlx25"));
    Host host(chain, 5);
    host.load(sampleStream(host.type(), kFrames));
    host.start();
    ASSERT_TRUE(host.isDone());

    host.start(kShutdown);
    host.instruct(kConfigurationIn);
    std::string frames;
    for (unsigned i = 0; i < 2 * 41; ++i) frames += "0123abcd";
    host.send(std::string(27, '0') + scriptBits("ffffffffaa9955662000000030008001000000072000000020000000"
                                                "3001800101619321"
                                                "20000000"
                                                "300080010000000820000000"
                                                "3000800100000001"
                                                "3000200100000005"
                                                "300040005000007b" +
                                                frames + std::string(41 * 8, '0')));
    EXPECT_FALSE(host.isDone());
    host.start();
    EXPECT_TRUE(host.isDone());
    EXPECT_EQ(host.readStatus(), 0x7DFCu);

    host.instruct(kConfigurationIn);
    host.send(std::string(27, '0') + scriptBits("ffffffffaa99556620000000300080010000000430002001"
                                                "00000006"
                                                "28006000"
                                                "4800007b"
                                                "2000000020000000"));
    host.instruct(kConfigurationOut);
    const std::string data = host.receive(32 * 3 * 41);
    const auto word = [&](unsigned index) { return numberOf(data.substr(std::size_t{32} * index, 32)); };
    EXPECT_EQ(data.substr(0, 41 * 32), std::string(41 * 32, '0')) << "an empty frame comes first";
    EXPECT_EQ(word(41), 0x0123ABCDu);
    EXPECT_EQ(word(82), sampleWord(7, 0));
    EXPECT_EQ(word(122), sampleWord(7, 40));
}

// A device that is still synchronised counts words of 16 bits from the start of the scan. In some places one
// of them lies within the sync word of the request and looks like a packet.
TEST(Configuration, ShowsItsStatusInEveryPlaceOfTheChain) {
    for (std::size_t place = 0; place < 16; ++place) {
        std::vector<DeviceType> chain(place, type("plain"));
        chain.push_back(type("6blx45t"));
        Host host(chain, place);
        host.load(sampleStream(host.type(), kFrames));
        host.start();
        EXPECT_EQ(host.readStatus(), 0x323Cu) << place;
    }
}

TEST(Configuration, LosesDataThatComeBeforeTheMemoryIsClear) {
    Host host({type("4tlx25")}, 0);
    host.instruct(kProgram);
    host.load(sampleStream(type("4tlx25"), kFrames));
    EXPECT_THAT(host.steps, testing::Not(testing::Contains(testing::HasSubstr("sync word"))));
    host.driver.idle(10000);
    host.load(sampleStream(type("4tlx25"), kFrames));
    host.start();
    EXPECT_TRUE(host.isDone());
}

TEST(Configuration, StopsAndStartsADesign) {
    Host host({type("6tlx240t")}, 0);
    host.load(sampleStream(host.type(), kFrames));
    EXPECT_EQ(host.readStatus(), 0x1D00u) << "waits for the start";
    host.instruct(kStart);
    host.driver.idle(10);
    EXPECT_FALSE(host.isDone()) << "a start takes 12 clocks";
    host.start();
    EXPECT_TRUE(host.isDone());
    host.start(kShutdown);
    EXPECT_FALSE(host.isDone());
    host.start();
    EXPECT_TRUE(host.isDone());
}

// The first generation has no instruction for it: an option turns the start into a shutdown.
TEST(Configuration, StopsTheFirstGenerationByItsOptions) {
    Host host({type("t600")}, 0);
    host.load(sampleStream(host.type(), kFrames));
    host.start();
    ASSERT_TRUE(host.isDone());
    host.instruct(kConfigurationIn);
    host.send(scriptBits("3001200100a0bf2d3000800100000005300080010000000700000000"));
    host.start();
    EXPECT_FALSE(host.isDone());
    host.instruct(kConfigurationIn);
    host.send(scriptBits("30008001000000083001200100a03f2d"));
    host.load(sampleStream(host.type(), kFrames));
    host.start();
    EXPECT_TRUE(host.isDone());
}

TEST(Configuration, StartsEarlyRevisionsByTheirOwnInstruction) {
    Host host({type("6blx45t")}, 0);
    host.load(sampleStream(host.type(), kFrames));
    host.start(kDisable);
    EXPECT_TRUE(host.isDone());
}

// In streams of 16-bit words the check behind frame data stands in two halves, or in one word after which
// the running check begins anew.
TEST(Configuration, ChecksWordsWithoutHeaderBehindFrameData) {
    RunningCheck anew(RunningCheck::Kind::Sum22);
    anew.feed(5, 5);
    for (const char* name : {"3b700a", "6blx45t"}) {
        for (const std::uint8_t flipped : {0, 1}) {
            SCOPED_TRACE(name);
            Host host({type(name)}, 0);
            std::vector<std::uint8_t> stream = sampleStream(host.type(), kFrames);
            // Behind the frames stand a header and two words of the check, the start, and a check again.
            const auto start =
                std::ranges::search(stream, std::vector<std::uint8_t>{0x30, 0xA1, 0, 5}).begin();
            start[-1] ^= flipped;
            if (host.type().algorithm == 4) {
                for (int i = 0; i < 4; ++i)
                    start[6 + i] = static_cast<std::uint8_t>(anew.value() >> (24 - 8 * i));
            }
            stream.erase(start - 6, start - (host.type().algorithm == 4 ? 2 : 4));
            host.load(stream);
            host.start();
            EXPECT_EQ(host.isDone(), flipped == 0) << testing::PrintToString(host.steps);
        }
    }
}

TEST(Configuration, CanFailOnPurpose) {
    const auto faulty = [](std::string_view name) {
        Faults faults;
        std::ranges::find(faultChoices(), name, &FaultChoice::name)->switchOn(faults);
        return Host({type("6tlx240t")}, 0, faults);
    };
    Host unclear = faulty("never-clear");
    EXPECT_FALSE(unclear.clear());
    Host slow = faulty("slow-clear");
    const auto start = std::chrono::steady_clock::now();
    const bool isClear = slow.clear();
    EXPECT_TRUE(!isClear || std::chrono::steady_clock::now() - start >= std::chrono::milliseconds(40));
    slow.board.wait(std::chrono::milliseconds(40));
    slow.load(sampleStream(slow.type(), kFrames));
    slow.start();
    EXPECT_TRUE(slow.isDone());
    for (const auto& [name, status] : {std::pair{"other-idcode", 0x9D00u}, {"crc-error", 0x1D01u}}) {
        Host host = faulty(name);
        host.load(sampleStream(host.type(), kFrames));
        host.start();
        EXPECT_EQ(host.readStatus(), status) << name;
    }
    Host booted = faulty("boot-errors");
    booted.instruct(kConfigurationIn);
    booted.send(scriptBits("ffffffffaa995566400000002802c00140000000"));
    booted.instruct(kConfigurationOut);
    EXPECT_EQ(numberOf(booted.receive(32)), 0x28u);
}

}  // namespace
}  // namespace board
