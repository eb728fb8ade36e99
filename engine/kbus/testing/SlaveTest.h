/*
 * Gives tests a simulated board and wraps the C calls on its slave bus, turning statuses, map
 * structures and messages into plain values to compare. After useFiles, if a test needs its own
 * files, initialize starts a slave and makes it the one that the later helpers read and set. Both
 * must and failure take away the messages gathered since the last look, so one that was left
 * unread shows up in the next check.
 */
#pragma once

#include <gmock/gmock.h>

#include <cstdlib>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "engine/api/PelKbus.h"
#include "engine/container/StringContainers.h"
#include "engine/kbus/TextMap.h"
#include "tests/support/TestFolder.h"
#include "tests/support/engine/BoardSession.h"

using PelRT::TextMap;
using Texts = std::vector<std::string>;
using Words = std::vector<std::uint32_t>;

// A map of the C interface for the length of a call.
class CallMap {
public:
    explicit CallMap(const TextMap& values = {}) { texts_.change().insert(values.begin(), values.end()); }
    // The member map_ points at this object's own texts_, so a copied map_ would point into the
    // object it came from.
    CallMap(const CallMap&) = delete;

    PEL_CSTR_HASH_MAP* get() { return &map_; }
    TextMap values() const { return {texts_.texts().begin(), texts_.texts().end()}; }

private:
    PelCstrHashMap texts_;
    PEL_CSTR_HASH_MAP map_{&texts_};
};

// Base for tests of the C interface on the slave bus of a simulated device, the second of its chain.
class SlaveTest : public testing::Test {
protected:
    static constexpr std::uint32_t kDevice = 1, kBus = 1;
    static constexpr PEL_SLAVE_REF kPlain{kDevice, kBus, 0}, kB6Qel{kDevice, kBus, 1},
        kFirstT5Qom{kDevice, kBus, 2}, kSecondT5Qom{kDevice, kBus, 3}, kT6Qom{kDevice, kBus, 4},
        kT6Qir{kDevice, kBus, 5};
    static constexpr char kAborted[] = "32768 Pel abort command";

    // Environment variables belong to the whole process, so they are cleared on both sides of a
    // test; otherwise the folder of one test would still be set in the next.
    SlaveTest() { forgetSettings(); }
    ~SlaveTest() override { forgetSettings(); }

    // What the session was told since the last time, each as "TYPE TEXT".
    static Texts told() {
        Texts texts;
        for (const auto& [type, text] : std::exchange(BoardSession::messages, {})) {
            texts.push_back(std::to_string(type) + ' ' + text);
        }
        return texts;
    }
    // A message fails the check even when the status is 0. As this only expects, the test goes on
    // after a failure.
    static void must(std::int32_t status) {
        EXPECT_EQ(status, 0);
        EXPECT_THAT(told(), testing::IsEmpty());
    }
    static Texts failure(std::int32_t status) {
        EXPECT_EQ(static_cast<std::uint32_t>(status), PELJTAG_FAILURE);
        return told();
    }
    static Texts error(const std::string& text) { return {"256 " + text}; }

    std::uint64_t commandsOf(const std::function<void()>& work) {
        const std::uint64_t before = session_.coreCommands(kDevice);
        work();
        return session_.coreCommands(kDevice) - before;
    }

    // From now on slaves of every type have these files.
    void useFiles(const std::string& registers, const std::string& parameters = "") {
        std::string directory = "slave_type,pel_drv_ver_min,pel_drv_ver_max,registers,parameters\n";
        for (const std::string type : {"0", "66", "67", "68", "69"}) {
            directory += type + ",1,1,r.csv," + (parameters.empty() ? "" : "p.csv") + '\n';
        }
        folder_.write("pelkbus_directory.csv", directory);
        folder_.write("r.csv", "header\n" + registers);
        folder_.write("p.csv", "header\n" + parameters);
        setenv("DOR_PEL_ZALMETDATADIR", folder_.path().c_str(), 1);
    }

    // The helpers below are for this slave.
    void initialize(const PEL_SLAVE_REF& slave) {
        slave_ = slave;
        must(PelKbus_initialize(session_, &slave));
    }

    Words words(std::uint32_t address, std::uint32_t count) {
        Words result(count);
        must(PelKbus_burstSlaveRead(session_, &slave_, address, 1, result.data(), count, nullptr));
        return result;
    }
    void setWords(std::uint32_t address, const Words& values) {
        const auto count = static_cast<std::uint32_t>(values.size());
        must(PelKbus_burstSlaveWrite(session_, &slave_, address, 1, values.data(), count, nullptr));
    }

    using MapFunction = std::int32_t (*)(std::uint32_t, const PEL_SLAVE_REF*, PEL_CSTR_HASH_MAP*);
    std::int32_t call(MapFunction function, const TextMap& request) {
        // The temporary map lives until the end of the full expression and so outlasts the call,
        // but what the function writes into it is lost. Use answer to get the values back.
        return function(session_, &slave_, CallMap(request).get());
    }
    TextMap answer(MapFunction function, const TextMap& request) {
        CallMap map(request);
        must(function(session_, &slave_, map.get()));
        return map.values();
    }
    TextMap registers(const TextMap& request = {}) { return answer(PelKbus_getRegisters, request); }
    TextMap parameters(const TextMap& request = {}) { return answer(PelKbus_getParameters, request); }
    void setRegisters(const TextMap& values) { must(call(PelKbus_setRegisters, values)); }
    void setParameters(const TextMap& values) { must(call(PelKbus_setParameters, values)); }

    // Drops the choices.
    static std::int32_t askChoices(std::uint32_t session, const PEL_SLAVE_REF* slave,
                                   PEL_CSTR_HASH_MAP* map) {
        // With the list supplied here, this function has the shape of a MapFunction and can go
        // through call or answer.
        PelCstrVector texts;
        PEL_CSTR_VECTOR list{&texts};
        return PelKbus_getParameterChoices(session, slave, map, &list);
    }
    Texts choices(const TextMap& request) {
        // The list starts with an entry, so that a call which appended instead of replacing would
        // show it in the result.
        PelCstrVector texts{{"left over"}};
        PEL_CSTR_VECTOR list{&texts};
        must(PelKbus_getParameterChoices(session_, &slave_, CallMap(request).get(), &list));
        return texts.texts;
    }

    // Stands before session_ and is therefore destroyed after it, so the files last as long as the
    // session.
    const platform::TestFolder folder_;
    BoardSession session_{{"5tlx50", "6tlx240t"}};
    PEL_SLAVE_REF slave_ = kPlain;

private:
    static void forgetSettings() {
        unsetenv("DOR_PEL_ZALMETDATADIR");
        unsetenv("DOR_PEL_SWITCH_REG_HANDLER");
    }
};
