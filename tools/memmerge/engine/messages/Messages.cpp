#include "tools/memmerge/engine/messages/Messages.h"

#include <bit>

#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "foundation/portstd/Port_WideText.h"
#include "platform/process/ProcessMemory.h"
#include "tools/memmerge/engine/messages/Listing.h"

namespace memmerge {
namespace {

// By the bit of the class.
constexpr const char* kClassWords[] = {"STATUS",         "INFO",  "WARNING", "ERROR",
                                       "INTERNAL_ERROR", "FATAL", "DEBUG"};

std::uint32_t messageFilter = 0;

std::string header(MessageClass kind, Message message) {
    if (kind == kStatusMessages) return {};
    const char* const word = kClassWords[std::countr_zero(std::uint32_t{kind})];
    if (message == Message::Free) return Port::formatted("%s:Memweave - ", word);
    return Port::formatted("%s:Memweave:%ld - ", word, message);
}

void printMessageText(const std::string& text) {
    beginLog();
    listing().write(text);
    const std::wstring wide = Port::toWide(text);
    const wchar_t* const line = wide.c_str();
    Port_MsgDispatcher::output(Port::MsgType::Status, &line, 1);
}

}  // namespace

void setMessageFilter(std::uint32_t classes) { messageFilter = classes; }
std::uint32_t getMessageFilter() { return messageFilter; }

void listMessage(MessageClass kind, const Place& place, Message message,
                 std::initializer_list<Port::FormatArgument> arguments) {
    if (!(messageFilter & kind)) return;
    const std::string text = Port::vformatted(textOf(message), arguments);
    printMessageText('\n' + header(kind, message) + text + '\n' + place.context() + '\n');
}

void listDebug(std::string_view text, std::source_location origin) {
    if (!(messageFilter & kDebugMessages)) return;
    const std::string where =
        Port::formatted("    Source file \"%s\", line number %ld.\n", origin.file_name(), origin.line());
    printMessageText('\n' + header(kDebugMessages, Message::Free) + std::string(text) + '\n' + where + '\n');
}

// Nobody knows any more how much was asked for.
Result reportExhaustedMemory() {
    try {
        listMessage(kFatalMessages, {}, Message::OutOfMemory,
                    {"getMemory", 0, platform::virtualMemoryInUse()});
    } catch (const std::bad_alloc&) {  // the result has to do
    }
    return Result::OutOfRoom;
}

}  // namespace memmerge
