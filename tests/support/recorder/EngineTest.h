#pragma once

#include <gtest/gtest.h>

#include <ostream>
#include <string>
#include <vector>

#include "engine/api/PelJtag.h"
#include "tests/support/TestFolder.h"
#include "tests/support/recorder/RecordedTarget.h"

struct SessionMessage {
    std::uint32_t handle;
    std::uint32_t type;
    std::string text;
    bool operator==(const SessionMessage&) const = default;
};
inline void PrintTo(const SessionMessage& message, std::ostream* out) {
    *out << message.handle << ' ' << message.type << ' ' << message.text;
}

// Base for tests of the engine: sessions that know only the devices that the test writes down, the recording
// plug-in as their cable, and the messages that they got.
class EngineTest : public testing::Test {
protected:
    EngineTest() {
        writeDevices("");
        setenv("DOR_PEL_DATADIR", folder_.path().c_str(), 1);
        setenv("DOR_PEL_PLUGIN_PATH", recorderPath().c_str(), 1);
        messages.clear();
    }
    ~EngineTest() override {
        for (const std::uint32_t handle : handles_) PelJtag_session_destroy(handle);
    }

    // The devices that later sessions know, in the format of idcode.lst.
    void writeDevices(const std::string& text) { folder_.write("idcode.lst", text); }

    // 0 when it fails; destroyed at the end of the test.
    std::uint32_t createSession(const std::vector<const char*>& arguments = {}) {
        std::uint32_t handle = 1;
        const auto count = static_cast<std::uint32_t>(arguments.size());
        if (PelJtag_session_create(record, count, arguments.data(), &handle) == 0) handles_.push_back(handle);
        return handle;
    }

    std::uint32_t openTarget(std::uint32_t session, std::vector<const char*> arguments = {}) {
        const std::string argument = cable_.argument();
        arguments.push_back(argument.c_str());
        return PelJtag_target_open(session, "recorder", nullptr, static_cast<std::uint32_t>(arguments.size()),
                                   arguments.data(), nullptr);
    }

    static void record(std::uint32_t handle, std::uint32_t type, const char* text) {
        messages.push_back({handle, type, text});
    }

    const platform::TestFolder folder_;
    RecordedTarget cable_;
    static inline std::vector<SessionMessage> messages;

private:
    std::vector<std::uint32_t> handles_;
};
