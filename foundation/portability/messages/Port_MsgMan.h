#pragma once

#include <vector>

#include "foundation/portability/messages/Port_Msg.h"
#include "platform/Export.h"

// A message manager: shows the messages of the process in some way. It is put into service with
// Port_MsgDispatcher::addMsgMan and gets one message at a time, on the thread that issues it.
// Deriving from Port_MsgManDefault and overriding msgWrite is all that most managers need.
class DORVEL_API Port_MsgMan {
public:
    using MsgType = Port::MsgType;
    using Origin = Port::MsgOrigin;
    using Arguments = Port::MsgArguments;

    virtual ~Port_MsgMan();

    // A clean manager shows blanks in place of control characters.
    virtual void setClean(unsigned char clean) { clean_ = clean; }
    virtual unsigned char getClean() const { return clean_; }
    // The abort flag is a mark for the program's own use.
    virtual void setAbortFlag(bool flag) { abortFlag_ = flag; }
    virtual bool getAbortFlag() const { return abortFlag_; }

    // Writes lines as they are, one behind the other.
    virtual void output(MsgType type, const wchar_t* const* lines, int count) = 0;

    // The width at which long messages are broken; 0, as at first, breaks nothing.
    virtual void setMaxLineWidth(int width) { maxLineWidth_ = width; }
    virtual int getMaxLineWidth() const { return maxLineWidth_; }

    // Splits a message into the lines to show, and puts their number into `count`. `clean` and `maxLineWidth`
    // are as above. The caller frees the lines with Port::wcsdel.
    virtual wchar_t** msgFormat(MsgType type, unsigned char clean, int maxLineWidth, const wchar_t* text,
                                int* count) const;
    // Shows one message. `text` is finished: its header stands before it.
    virtual void msgWrite(MsgType type, const wchar_t* text);

    // Shows a finished text; `number` is its message's number in the catalogue.
    virtual void printMsg(MsgType type, const wchar_t* text, int number, const Origin& origin) = 0;
    virtual void printMsg(MsgType type, const wchar_t* text, const Origin& origin) = 0;

    // These show a message whose format, or its translation, still has to be filled with the arguments.
    virtual void msgStatus(const Origin& origin, const char* format, Arguments arguments) = 0;
    virtual void msgError(const Origin& origin, const char* format, Arguments arguments) = 0;
    virtual void msgInfo(const Origin& origin, const char* format, Arguments arguments) = 0;
    virtual void msgWarning(const Origin& origin, const char* format, Arguments arguments) = 0;
    virtual void msgInternal(const Origin& origin, const char* format, Arguments arguments) = 0;
    virtual void msgFatal(const Origin& origin, const char* format, Arguments arguments) = 0;
    virtual void msgUserFatal(const Origin& origin, const char* format, Arguments arguments) = 0;
    virtual void msgDebug(const Origin& origin, const char* format, Arguments arguments) = 0;

    // These do the same for messages that are issued by their number in the application's catalogue.
    virtual void msgStatusByNum(const Origin& origin, int number, Arguments arguments) = 0;
    virtual void msgErrorByNum(const Origin& origin, int number, Arguments arguments) = 0;
    virtual void msgInfoByNum(const Origin& origin, int number, Arguments arguments) = 0;
    virtual void msgWarningByNum(const Origin& origin, int number, Arguments arguments) = 0;
    virtual void msgInternalByNum(const Origin& origin, int number, Arguments arguments) = 0;
    virtual void msgFatalByNum(const Origin& origin, int number, Arguments arguments) = 0;
    virtual void msgUserFatalByNum(const Origin& origin, int number, Arguments arguments) = 0;
    virtual void msgDebugByNum(const Origin& origin, int number, Arguments arguments) = 0;

private:
    int maxLineWidth_ = 0;
    unsigned char clean_ = 0;
    bool abortFlag_ = false;
};

// Message managers, not owned.
using Port_MsgManList = std::vector<Port_MsgMan*>;
using Port_MsgManListIterator = Port_MsgManList::iterator;
