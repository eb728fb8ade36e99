#include "foundation/portability/detail/TranslatedText.h"

#include <memory>

#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "foundation/portstd/Port_Printf.h"
#include "foundation/portstd/Port_WideText.h"

namespace Port {

std::wstring translatedText(const char* application, const char* format,
                            std::initializer_list<FormatArgument> values) {
    const auto dispatcher = Port_MsgDispatcher::installed();
    if (!dispatcher) return toWide(vformatted(format, values));
    const std::unique_ptr<wchar_t[]> text(dispatcher->translateMsgVa(application, format, values));
    return text.get();
}

}  // namespace Port
