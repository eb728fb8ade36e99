// What the libraries above the engine answer when something is wrong with the
// board or the cable, held against what the board has done.
#include <gmock/gmock.h>

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "engine/api/PelCore.h"
#include "engine/api/PelFpga.h"
#include "engine/api/PelKbus.h"
#include "engine/api/PelKnob.h"
#include "engine/container/StringContainers.h"
#include "tests/board/Server.h"
#include "tests/board/configuration/SampleDesign.h"
#include "tests/support/cables/CableSession.h"
#include "tests/support/cables/SimulatedCables.h"

namespace {

using Bytes = std::vector<std::uint8_t>;

constexpr std::uint32_t kFrames = 8, kFrameBytes = 164;
// Bench uses this type for device 0 and configuring builds its bit file for it by default, so the
// design fits the board it is loaded into.
const board::DeviceType kDevice = *board::findDeviceType("4tlx25");

// A session that holds the lock of its cable, at a board whose devices run the
// designs from their PROMs.
class Bench {
    // Declared first and so destroyed last: the callback in the board's options appends here for
    // as long as a board, server or cable exists.
    std::string steps_;
    std::optional<SimulatedCables> cables_;
    std::optional<board::Board> board_;
    // It holds on to *board_, so it must stay declared after board_ to be destroyed before it.
    std::optional<board::Server> server_;

public:
    // The name "virtual" gets a board behind a server at the loopback address; any other name goes
    // to SimulatedCables together with the options. Those options carry a callback that captures
    // this, so a Bench must stay where it was built: a copy would leave the steps going to the old
    // object.
    explicit Bench(const std::string& cable, const board::DeviceType& device = kDevice) {
        // Device 0 is the one most calls address. The second stands at index 1, where the SysMon
        // calls of kCalls expect it.
        board::BoardOptions options{
            .devices = {device, *board::findDeviceType("6tlx240t")},
            .areConfigured = true,
            .steps = [this](std::string_view step) { steps_ += step, steps_ += '\n'; }};
        if (cable != "virtual") {
            cables_.emplace(std::vector{cable}, std::move(options));
            EXPECT_EQ(session.open("dorvel_vantorusb", {"port=USB21", "fast_open=true"}), 0u) << session.told;
        } else {
            board_.emplace(std::move(options));
            server_.emplace(*board_, 0, board::VirtualCable::Options{}, nullptr);
            // The server is asked for its port after it has started, so the test depends on no
            // fixed number.
            const std::string host = "host=127.0.0.1:" + std::to_string(server_->port());
            EXPECT_EQ(session.open("dorvel_dvc", {host.c_str()}), 0u) << session.told;
        }
        EXPECT_TRUE(session.lockAndScan()) << session.told;
        // Drops what opening and scanning made the devices do, so the next steps() tells only what
        // came later.
        steps();
    }

    template <class Look>
    auto withBoard(Look look) {
        // With a running server the look has to wait for a gap between exchanges, as the server
        // may be using the board. Once pullCable has destroyed the server nobody else touches the
        // board, and it is looked at directly; this is how steps() still works after a virtual
        // cable is pulled.
        if (cables_) return cables_->withBoard(look);
        return server_ ? server_->betweenExchanges([&] { return look(*board_); }) : look(*board_);
    }
    // What the devices did since the last call.
    std::string steps() {
        return withBoard([this](board::Board&) { return std::exchange(steps_, {}); });
    }
    // After so many more transfers; a virtual one at once.
    void pullCable(std::uint64_t transfers) {
        if (cables_)
            cables_->withOptions([=](auto& options) { options.unplugsAfter = transfers; });
        else
            server_.reset();
    }
    bool isVirtual() const { return !cables_; }
    // A simulated cable counts as pulled once unplugsAfter tests false. If it is still set, the
    // call under test ended before it had used up its transfers. The virtual cable has no such
    // count and was cut at once.
    bool wasPulled() {
        return isVirtual() || !cables_->withOptions([](auto& options) { return options.unplugsAfter; });
    }

    // Declared last and so destroyed first, while the cable or server it talks to still exists.
    CableSession session;
};

// One library call to be tried under each trouble. run returns the library's status, zero meaning
// success, and puts whatever the call gave back into answer, so that two runs can be compared byte
// by byte. prepare, if set, runs on each new Bench before the trouble begins.
struct Call {
    const char* name;
    std::function<std::int32_t(std::uint32_t session, Bytes& answer)> run;
    std::int32_t (*prepare)(std::uint32_t session) = nullptr;
    // At each level listed here the call must return something other than zero. A call that
    // recognises only a line stuck at one lists true alone, and an empty list asks nothing of it.
    std::vector<bool> deadLines = {false, true};  // levels of TDO at which it notices a board without power
};

Call writing(Call call) {
    // With no levels listed, the loop without power does not run for this call: it may report
    // success although nothing received its data.
    call.deadLines = {};
    return call;
}
// What often holds zeros is believed when it does.
Call reading(Call call) {
    call.deadLines = {true};
    return call;
}
// Only prepare is replaced, so this can be wrapped around reading() or writing() without losing
// their levels.
Call after(std::int32_t (*prepare)(std::uint32_t session), Call call) {
    call.prepare = prepare;
    return call;
}

// Room for a number of any type.
struct Field {
    template <class Number>
    operator Number*() const {
        return static_cast<Number*>(room);
    }
    void* room;
};

const PEL_CORE_REF kVirtualIo{0, 1, 1};
const PEL_SLAVE_REF kSlave{0, 1, 1};
constexpr std::uint32_t kSettings = 4;  // words that are neither zeros nor ones

// The lambda copies the device type, although it arrives by reference, so the Call may outlive the
// argument. The design is built anew in each run.
Call configuring(const char* name, std::uint32_t options, const board::DeviceType& device = kDevice) {
    return {name, [=](auto session, Bytes& answer) {
                const Bytes design = board::sampleBitFile(device, kFrames);
                std::uint32_t result = 0;
                const std::int32_t status =
                    PelFpga_configureDevice(session, 0, "bit", options, design.data(),
                                            static_cast<std::uint32_t>(design.size()), &result, nullptr);
                // Beside the status the call gives a result word; its low byte joins the answer,
                // so a success with a different result is noticed as well.
                answer.push_back(static_cast<std::uint8_t>(result));
                return status;
            }};
}

// A function whose last parameter receives a number.
template <class Function, class... Arguments>
Call asking(const char* name, Function function, Arguments... arguments) {
    // Arguments are copied into the lambda, but a pointer such as &kSlave stays a pointer and must
    // refer to something that lives as long as the Call. asking("getCoreCount", f, 0, 1) ends up
    // as f(session, 0, 1, room), with room for four bytes.
    return {name, [=](auto session, Bytes& answer) {
                answer.resize(4);
                return function(session, arguments..., Field{answer.data()});
            }};
}

// A function that takes and gives texts by their names.
template <class Place>
Call exchanging(const char* name, std::int32_t (*function)(std::uint32_t, const Place*, PEL_CSTR_HASH_MAP*),
                const Place& place, const std::map<std::string, std::string>& given = {}) {
    return {name, [=](auto session, Bytes& answer) {
                PelCstrHashMap texts;
                texts.change().insert(given.begin(), given.end());
                PEL_CSTR_HASH_MAP map{&texts};
                const std::int32_t status = function(session, &place, &map);
                // Going through std::map puts the values in the order of their keys, so equal
                // texts give equal answers whatever order the container keeps them in. Texts that
                // were given are included too.
                for (const auto& [key, value] : std::map(texts.texts().begin(), texts.texts().end())) {
                    answer.insert(answer.end(), value.begin(), value.end());
                }
                return status;
            }};
}

std::int32_t findIo(std::uint32_t session) { return PelKnob_initCore(session, &kVirtualIo); }
// The count is thrown away. What matters is that the bus has been asked for while the board is
// still sound, so the call under test meets the trouble with this already done.
std::int32_t findBus(std::uint32_t session) {
    std::uint32_t slaves = 0;
    return PelKbus_getSlaveCount(session, 0, 1, &slaves);
}

// The design from the PROM has left no frames to read.
std::int32_t loadFrames(std::uint32_t session) {
    Bytes result;
    // The name is empty because only run is used; the result byte is dropped and the status alone
    // decides whether the preparation worked.
    return configuring("", PELFPGA_PROGRAM).run(session, result);
}
Call readingFrames(const char* name, std::uint32_t options) {
    return {name,
            [=](auto session, Bytes& answer) {
                // The answer has room for exactly one frame of 164 bytes, and the same constant is
                // passed as the length, so the two cannot drift apart.
                answer.resize(kFrameBytes);
                return PelFpga_getConfigFrame(session, 0, options, 1, answer.data(), kFrameBytes, nullptr);
            },
            loadFrames};
}
Call writingFrames(const char* name, std::uint32_t options) {
    // Nothing comes back from a write, so the answer stays empty and runs are compared only by the
    // steps of the devices.
    return {name, [=](auto session, Bytes&) {
                const Bytes frame(kFrameBytes, 0x5A);
                return PelFpga_writeConfigFrame(session, 0, options, 3, frame.data(), kFrameBytes, nullptr);
            }};
}

// To add a call, choose its wrapper by what it can notice without power. Leave it bare if it must
// fail at both levels of TDO, use reading() if zeros are a plausible answer, and writing() if it
// does not check what comes back. Add after() if it needs something looked up or loaded first.
const Call kCalls[] = {
    writing(configuring("configureDevice", 0)),
    configuring("configureDevice, first clears", PELFPGA_PROGRAM),
    writing(configuring("configureDevice, first stops", PELFPGA_SHUTDOWN)),
    configuring("configureDevice, clears and asks the status", PELFPGA_PROGRAM | PELFPGA_CHECK_STATUS_DONE),
    configuring("configureDevice, asks the status", PELFPGA_CHECK_STATUS_DONE | PELFPGA_CHECK_STATUS_CRC),
    configuring("configureDevice, asks for DONE", PELFPGA_CHECK_INSTRUCTION_DONE),
    asking("isConfigured", PelFpga_isConfigured, 0),
    asking("getUsercode", PelFpga_getUsercode, 0),
    {"getConfigReg",
     [](auto session, Bytes& answer) {
         answer.resize(4);
         return PelFpga_getConfigReg(session, 0, answer.data(), 32, nullptr, 0);
     }},
    {"getInstructionReg",
     [](auto session, Bytes& answer) {
         // Ten bits need two bytes; resize fills them with zeros, so bits the call leaves alone
         // compare equal.
         answer.resize(2);
         return PelFpga_getInstructionReg(session, 0, answer.data(), 10, nullptr, 0);
     }},
    readingFrames("getConfigFrame", 0),
    readingFrames("getConfigFrame, stops the design", PELFPGA_SHUTDOWN),
    writing(writingFrames("writeConfigFrame", 0)),
    writing(writingFrames("writeConfigFrame, stops the design", PELFPGA_SHUTDOWN)),
    asking("getSysMonReg", PelFpga_getSysMonReg, 1, 0x20),
    writing({"setSysMonReg",
             [](auto session, Bytes&) { return PelFpga_setSysMonReg(session, 1, 0x41, 0x1234); }}),
    {"runSysMonCommandSequence",
     [](auto session, Bytes&) {
         // The three arrays belong together by index: first a read at 0x20, then a write of 0x5678
         // to 0x42.
         const std::uint32_t addresses[] = {0x20, 0x42}, isWritten[] = {0, 1};
         std::uint32_t data[] = {0, 0x5678};
         return PelFpga_runSysMonCommandSequence(session, 1, addresses, data, isWritten, 2);
     }},
    asking("isCardmateDevice", PelCore_isCardmateDevice, 0),
    asking("getCoreCount", PelCore_getCoreCount, 0, 1),
    {"readQuorlStatus",
     [](auto session, Bytes& answer) {
         answer.resize(8);
         return PelCore_readQuorlStatus(session, 0, 1, answer.data(), 64);
     }},
    {"getCoreStatus",
     [](auto session, Bytes& answer) {
         answer.resize(8);
         return PelCore_getCoreStatus(session, &kVirtualIo, nullptr, answer.data(), 64);
     }},
    writing({"runCoreCommandSequence",
             [](auto session, Bytes&) {
                 return PelCore_runCoreCommandSequence(session, "0 1 1 2 0 4 0", nullptr, 0, nullptr);
             }}),
    exchanging("PelKnob_getCoreInfo", PelKnob_getCoreInfo, kVirtualIo),
    after(findIo, reading(exchanging("readValues", PelKnob_readValues, kVirtualIo))),
    after(findIo, writing(exchanging("writeValues", PelKnob_writeValues, kVirtualIo, {{"async_out_data", "15"}}))),
    after(findIo, reading({"getPortBits",
                           [](auto session, Bytes& answer) {
                               answer.resize(1);
                               return PelKnob_getPortBits(session, &kVirtualIo, nullptr, nullptr, nullptr, 0,
                                                          answer.data(), nullptr, nullptr, nullptr, nullptr, 3);
                           }})),
    after(findIo, writing({"setPortBits",
                           [](auto session, Bytes&) {
                               // The mask 0x3F covers the six bits that are passed, and 0x15 is
                               // 010101, so neighbouring bits differ.
                               const std::uint8_t bits = 0x15, mask = 0x3F;
                               return PelKnob_setPortBits(session, &kVirtualIo, &bits, &mask, 6, nullptr,
                                                          nullptr, 0);
                           }})),
    asking("getSlaveCount", PelKbus_getSlaveCount, 0, 1),
    after(findBus, {"resetBus", [](auto session, Bytes&) { return PelKbus_resetBus(session, 0, 1); }}),
    after(findBus, {"resetSlave", [](auto session, Bytes&) { return PelKbus_resetSlave(session, &kSlave); }}),
    after(findBus, reading(exchanging("getSlaveInfo", PelKbus_getSlaveInfo, kSlave))),
    after(findBus, reading({"getBusErrorStatus",
                            [](auto session, Bytes& answer) {
                                answer.resize(4 * 6);
                                return PelKbus_getBusErrorStatus(session, 0, 1, Field{answer.data()}, 6);
                            }})),
    after(findBus, reading({"singleSlaveRead",
                            [](auto session, Bytes& answer) {
                                answer.resize(4);
                                return PelKbus_singleSlaveRead(session, &kSlave, kSettings,
                                                               Field{answer.data()}, nullptr);
                            }})),
    after(findBus, reading(asking("singleSlaveWrite, asks for errors", PelKbus_singleSlaveWrite, &kSlave,
                                  kSettings, 0x1234))),
    after(findBus, writing({"singleSlaveWrite",
                            [](auto session, Bytes&) {
                                // Without a place for the errors the call has nothing to judge by,
                                // so it counts as writing(); the entry above, which passes one,
                                // counts as reading().
                                return PelKbus_singleSlaveWrite(session, &kSlave, kSettings, 0x1234, nullptr);
                            }})),
    after(findBus, reading({"singleSlaveReadModifyWrite",
                            [](auto session, Bytes&) {
                                return PelKbus_singleSlaveReadModifyWrite(session, &kSlave, kSettings, 1, 2,
                                                                          nullptr);
                            }})),
    after(findBus, reading({"PelKbus_read",
                            [](auto session, Bytes& answer) {
                                // Three words of four bytes, and one byte of room beyond them.
                                answer.resize(4 * 3 + 1);
                                return PelKbus_read(session, &kSlave, kSettings, 3,
                                                    reinterpret_cast<char*>(answer.data()));
                            }})),
    after(findBus, writing({"PelKbus_write",
                            [](auto session, Bytes&) {
                                return PelKbus_write(session, &kSlave, kSettings, 2, "12345678");
                            }})),
};

// The function and its state are template parameters, so both instances have the same plain type
// and can stand in one list for the loop of the test.
template <auto shift, std::uint32_t state>
void leaveScanOpen(Bench& bench) {
    const Bytes ones(1, 0xFF);
    // Four ones go in, and the scan is told to end in the shift state itself. The TAP is therefore
    // left in the middle of a scan, which the next call has to cope with.
    EXPECT_EQ(
        shift(bench.session, PELJTAG_SHIFT_WRITE, state, nullptr, 4, ones.data(), nullptr, nullptr, nullptr),
        0u);
}

class LibraryCalls : public testing::TestWithParam<const char*> {};

// Each call runs on a new Bench for each trouble. The first run sets the standard; later ones may
// fail, but where they return zero their answer and the steps of the devices must equal it.
TEST_P(LibraryCalls, AnswerZeroOnlyForWhatTheBoardHasDone) {
    for (const Call& call : kCalls) {
        SCOPED_TRACE(call.name);
        std::optional<std::pair<Bytes, std::string>> sound;
        const auto run = [&](Bench& bench, const std::string& trouble) {
            SCOPED_TRACE(trouble);
            // Forgets the steps of the preparation and of the trouble itself, such as the bits of
            // an open scan, so that only the call's own are compared.
            bench.steps();
            Bytes answer;
            const std::int32_t status = call.run(bench.session, answer);
            const std::pair found(answer, bench.steps());
            // The run without the caller's lock must stay the first one, since it has a sound
            // board and becomes the standard for the others.
            if (!sound) sound = found;
            if (status == 0) {
                EXPECT_EQ(found, *sound);
            }
            return status == 0;
        };
        const auto prepare = [&](Bench& bench) {
            if (call.prepare) {
                EXPECT_EQ(call.prepare(bench.session), 0) << bench.session.told;
            }
        };
        {
            Bench bench(GetParam());
            prepare(bench);
            // Given up only after the preparation, so that the call finds no lock held by its
            // caller and must manage by itself.
            PelJtag_target_unlock(bench.session);
            EXPECT_TRUE(run(bench, "its own lock")) << bench.session.told;
        }
        for (const auto leave : {leaveScanOpen<PelJtag_tap_shiftChainIR, PELJTAG_SHIFT_IR>,
                                 leaveScanOpen<PelJtag_tap_shiftChainDR, PELJTAG_SHIFT_DR>}) {
            Bench bench(GetParam());
            prepare(bench);
            leave(bench);
            EXPECT_TRUE(run(bench, "an open scan")) << bench.session.told;
        }
        for (const bool tdo : call.deadLines) {
            Bench bench(GetParam());
            prepare(bench);
            // Power goes after the preparation, so the call cannot count on the library having
            // noticed earlier.
            bench.withBoard([=](board::Board& board) { board.switchOff(tdo); });
            EXPECT_FALSE(run(bench, "no power")) << tdo;
        }
        // Pulls the cable one transfer later in each round, until a call ends before its pull. A
        // call of five transfers is thus cut short after none, one, two, three and four of them.
        // The outcome of run() is not demanded here: failing is fine, and a zero is checked inside
        // it.
        for (std::uint64_t transfers = 0;; ++transfers) {
            Bench bench(GetParam());
            prepare(bench);
            bench.pullCable(transfers);
            run(bench, "the cable pulled after " + std::to_string(transfers));
            if (!bench.wasPulled() || bench.isVirtual()) break;
        }
    }
}

// Such a device has seen no packets yet.
TEST_P(LibraryCalls, ReachADesignFromAPromInEveryGeneration) {
    for (const board::DeviceType& device : board::deviceTypes()) {
        if (device.algorithm == 0) continue;
        SCOPED_TRACE(device.name);
        Bench bench(GetParam(), device);
        std::uint32_t status = 0;
        EXPECT_EQ(
            PelFpga_getConfigReg(bench.session, 0, reinterpret_cast<std::uint8_t*>(&status), 32, nullptr, 0),
            0)
            << bench.session.told;
        // The expected value is taken from the device itself, so no table of status words per
        // generation is needed.
        EXPECT_EQ(status, bench.withBoard(
                              [](board::Board& board) { return board.device(0).configuration()->status(); }));
        // Leaves only the steps of the configuration that follows for the pattern below.
        bench.steps();
        Bytes answer;
        EXPECT_EQ(configuring("", PELFPGA_SHUTDOWN, device).run(bench.session, answer), 0);
        // The order counts: DONE falls, the device takes the design, DONE rises again. Steps are
        // separated by line ends, and (.|\n)* lets other lines stand between them even where a dot
        // does not match a line end.
        EXPECT_THAT(bench.steps(), testing::ContainsRegex("DONE low(.|\n)*took .*(.|\n)*DONE high"));
    }
}
// The parameter goes to Bench and also becomes the end of the test's name, so it may hold only
// letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(Road, LibraryCalls, testing::Values("usb", "serial", "virtual"),
                         [](const auto& info) { return info.param; });

}  // namespace
