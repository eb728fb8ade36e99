#pragma once

#include <atomic>
#include <string>

#include "foundation/portability/messages/Port_MsgMan.h"
#include "platform/Export.h"

// The message manager of the console. It writes status and debug messages to standard output and all
// others to standard error, in the language of the message catalogues:
//
//     ERROR:Utilities:42 - File a.txt has no line 7.                  error, warning, info
//     FATAL_ERROR:Utilities:UT_File.cpp:130:12.1:42 - Bad index.      what points into the source
//     DEBUG - …                                                       debug
//     …                                                               status
//
// The number is that of the message in its application's catalogue, left out where it has none. With
// DOR_NO_MESSAGE_HEADER set in the environment all of them are the bare text.
//
// A class derived from it gets these lines by overriding msgWrite.
class DORVEL_API Port_MsgManDefault : public Port_MsgMan {
public:
    // `application` stands in all lines in place of the word of the issuing library; null leaves that word.
    explicit Port_MsgManDefault(const char* application);
    ~Port_MsgManDefault() override;

    // All types are enabled at first. Messages of a disabled type aren't shown, but they are counted.
    void enableMsg(MsgType type) { disabled_ &= ~bit(type); }
    void disableMsg(MsgType type) { disabled_ |= bit(type); }
    bool isMsgEnabled(MsgType type) const { return !(disabled_ & bit(type)); }
    // How many messages of the type have come to this manager.
    int getMsgCount(MsgType type) const { return counts_[index(type)]; }

    void output(MsgType type, const wchar_t* const* lines, int count) override;

    void printMsg(MsgType type, const wchar_t* text, int number, const Origin& origin) override;
    void printMsg(MsgType type, const wchar_t* text, const Origin& origin) override {
        printMsg(type, text, 0, origin);
    }

    void msgStatus(const Origin& origin, const char* format, Arguments arguments) override;
    void msgError(const Origin& origin, const char* format, Arguments arguments) override;
    void msgInfo(const Origin& origin, const char* format, Arguments arguments) override;
    void msgWarning(const Origin& origin, const char* format, Arguments arguments) override;
    void msgInternal(const Origin& origin, const char* format, Arguments arguments) override;
    void msgFatal(const Origin& origin, const char* format, Arguments arguments) override;
    void msgUserFatal(const Origin& origin, const char* format, Arguments arguments) override;
    void msgDebug(const Origin& origin, const char* format, Arguments arguments) override;
    void msgStatusByNum(const Origin& origin, int number, Arguments arguments) override;
    void msgErrorByNum(const Origin& origin, int number, Arguments arguments) override;
    void msgInfoByNum(const Origin& origin, int number, Arguments arguments) override;
    void msgWarningByNum(const Origin& origin, int number, Arguments arguments) override;
    void msgInternalByNum(const Origin& origin, int number, Arguments arguments) override;
    void msgFatalByNum(const Origin& origin, int number, Arguments arguments) override;
    void msgUserFatalByNum(const Origin& origin, int number, Arguments arguments) override;
    void msgDebugByNum(const Origin& origin, int number, Arguments arguments) override;

private:
    static constexpr std::size_t index(MsgType type) { return static_cast<std::size_t>(type) % kTypeCount; }
    static constexpr unsigned bit(MsgType type) { return 1u << index(type); }
    void show(MsgType type, const Origin& origin, const char* format, Arguments arguments);
    void show(MsgType type, const Origin& origin, int number, Arguments arguments);

    static constexpr std::size_t kTypeCount = std::size(Port::kMsgTypes);
    std::string application_;
    std::atomic<unsigned> disabled_ = 0;
    std::atomic<int> counts_[kTypeCount] = {};
};
