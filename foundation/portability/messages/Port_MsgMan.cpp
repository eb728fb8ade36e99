#include "foundation/portability/messages/Port_MsgMan.h"

#include <algorithm>
#include <string>

#include "foundation/portstd/Port_WideText.h"

namespace {

// A terminal may take these for commands.
bool isControl(wchar_t c) { return c != L'\n' && (c < 0x20 || (c >= 0x7F && c < 0xA0)); }

}  // namespace

Port_MsgMan::~Port_MsgMan() = default;

wchar_t** Port_MsgMan::msgFormat(MsgType type, unsigned char clean, int maxLineWidth, const wchar_t* text,
                                 int* count) const {
    std::wstring shown(text);
    if (clean) std::ranges::replace_if(shown, isControl, L' ');
    // A status message may be a piece of a line that others begin and end.
    const bool wholeLines = type != MsgType::Status;
    if (wholeLines && !shown.ends_with(L'\n')) shown += L'\n';
    return Port::wcswrap(shown.c_str(), wholeLines ? maxLineWidth : 0, count);
}

void Port_MsgMan::msgWrite(MsgType type, const wchar_t* text) {
    int count = 0;
    wchar_t** const lines = msgFormat(type, getClean(), getMaxLineWidth(), text, &count);
    output(type, lines, count);
    Port::wcsdel(lines, count);
}
