#include "tools/memmerge/engine/messages/Place.h"

#include <string_view>

#include "foundation/portstd/Port_Printf.h"

namespace memmerge {
namespace {

constexpr std::size_t kTabWidth = 8;

std::string withoutTabs(std::string_view text) {
    std::string shown;
    for (const char c : text) {
        if (c == '\t') {
            shown.append(kTabWidth, ' ');
        } else {
            shown += c == '\0' ? ' ' : c;
        }
    }
    return shown;
}

std::string headingOf(const Place& place) {
    const Source& source = *place.source;
    if (source.caller.source)
        return Port::formatted("   Line #%ld, Macro \"%s\".\n", place.line, source.name);
    return source.isFile ? Port::formatted("   Line #%ld, File \"%s\".\n", place.line, source.name) : "";
}

std::string lineWithCaret(const Place& place, std::size_t caret) {
    const std::string_view text = *place.source->text;
    const std::string heading = headingOf(place);
    if (caret >= text.size()) return heading;
    const std::size_t column = withoutTabs(text.substr(place.lineStart, caret - place.lineStart)).size();
    return heading + withoutTabs(place.restOfLine(place.lineStart)) + '\n' + std::string(column, ' ') + "^\n";
}

}  // namespace

std::string Place::restOfLine(std::size_t from) const {
    const std::string& text = *source->text;
    return text.substr(from, text.find_first_of("\r\n", from) - from);
}

std::string Place::context() const {
    if (!source) return {};
    std::string lines = lineWithCaret(*this, offset);
    for (const Place* outer = &source->caller; outer->source; outer = &outer->source->caller) {
        lines += lineWithCaret(*outer, outer->lineStart);
    }
    return lines;
}

}  // namespace memmerge
