/*
 * Puts each test into a fresh working folder and swaps the registered message managers for a
 * listener that collects text. The constructor makes the swap and the destructor undoes it. In
 * between, messages() and messageNumbers() both empty the same buffer, so a message is seen by one
 * of them.
 */
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <string>
#include <utility>

#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "foundation/portability/messages/Port_MsgManDefault.h"
#include "foundation/portstd/Port_WideText.h"
#include "tests/support/TestFolder.h"

// A test that runs in a folder of its own and hears the messages of merging in place of the console. The
// program needs the message dispatcher: add_dependencies(NAME_tests MsgRouter).
class MergeFixture : public testing::Test {
protected:
    MergeFixture() {
        std::filesystem::current_path(folder.path());
        for (Port_MsgMan* const other : others_) Port_MsgDispatcher::removeMsgMan(other);
        Port_MsgDispatcher::addMsgMan(&listener_);
    }
    ~MergeFixture() override {
        // The listener must be out of the dispatcher before it is destroyed, and the process must
        // have left the folder before the folder member deletes it, which happens after this body.
        Port_MsgDispatcher::removeMsgMan(&listener_);
        for (Port_MsgMan* const other : others_) Port_MsgDispatcher::addMsgMan(other);
        std::filesystem::current_path(before_);
    }

    // Since the last call.
    std::string messages() { return std::exchange(listener_.text, {}); }

    // Their numbers: "18 20".
    std::string messageNumbers() {
        const std::string text = messages(), mark = ":Memweave:";
        std::string numbers;
        // Reads up to four characters behind each mark; stoi drops leading zeros and stops at the
        // first non-digit, so "0018" and "18 -" both give 18.
        for (std::size_t at = text.find(mark); at != text.npos; at = text.find(mark, at + 1)) {
            numbers +=
                (numbers.empty() ? "" : " ") + std::to_string(std::stoi(text.substr(at + mark.size(), 4)));
        }
        return numbers;
    }

    platform::TestFolder folder;

private:
    struct Listener : Port_MsgManDefault {
        Listener() : Port_MsgManDefault(nullptr) {}
        void output(MsgType type, const wchar_t* const* lines, int count) override {
            // A mismatch marks the test as failed but doesn't stop it; the first line is still
            // collected.
            EXPECT_TRUE(type == MsgType::Status && count == 1);
            text += Port::toUtf8(lines[0]);
        }
        std::string text;
    };

    // These two are initialized before the constructor's body changes the folder and the
    // dispatcher, so they hold the state to return to.
    const std::filesystem::path before_ = std::filesystem::current_path();
    const Port_MsgManList others_ = Port_MsgDispatcher::getAllMsgMans();
    Listener listener_;
};
