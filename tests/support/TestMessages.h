#pragma once

#include <string>

#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "foundation/portability/messages/Port_MsgManDefault.h"
#include "foundation/portstd/Port_WideText.h"

namespace Port {

// For unit tests: the messages that the user is shown while the object lives, with their headers and as one
// text. The program needs the message dispatcher: add_dependencies(NAME_tests MsgRouter).
class TestMessages : public Port_MsgManDefault {
public:
    TestMessages() : Port_MsgManDefault(nullptr) { Port_MsgDispatcher::addMsgMan(this); }
    ~TestMessages() override { Port_MsgDispatcher::removeMsgMan(this); }

    const std::string& text() const { return text_; }

    void msgWrite(MsgType, const wchar_t* text) override { text_ += toUtf8(text); }

private:
    std::string text_;
};

}  // namespace Port
