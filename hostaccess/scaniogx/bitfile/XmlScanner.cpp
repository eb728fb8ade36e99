#include "hostaccess/scaniogx/bitfile/XmlScanner.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <vector>

#include "hostaccess/api/HvScanioGx.h"
#include "hostaccess/common/Status.h"
#include "platform/bytes/Letters.h"

namespace hostaccess {
namespace {

constexpr std::string_view kEndOfSection = "]]>";

bool beginsName(char c) {
    return (platform::lower(c) >= 'a' && platform::lower(c) <= 'z') || c == '_' || c == ':';
}

bool continuesName(char c) { return beginsName(c) || platform::isDigit(c) || c == '.' || c == '-'; }

// Empty when the text begins with something else.
std::string_view nameAt(std::string_view text) {
    if (text.empty() || !beginsName(text.front())) return {};
    return {text.begin(), std::ranges::find_if_not(text, continuesName)};
}

// Every '&' begins a reference.
void checkReferences(std::string_view text) {
    for (std::size_t place = text.find('&'); place != text.npos; place = text.find('&', place + 1)) {
        expect(referenceAt(text.substr(place)).has_value());
    }
}

// "1." and digits.
bool isFirstVersion(std::string_view version) {
    constexpr std::string_view kMajor = "1.";
    return version.starts_with(kMajor) && version != kMajor &&
           std::ranges::all_of(version.substr(kMajor.size()), platform::isDigit<char>);
}

}  // namespace

void expect(bool condition) { require(condition, HVSCANIOGX_BAD_BITFILE); }

std::optional<XmlReference> referenceAt(std::string_view text) {
    if (!text.starts_with('&')) return {};
    const bool isHexadecimal = text.starts_with("&#x"), isNumber = text.starts_with("&#");
    const std::string_view body = text.substr(isHexadecimal ? 3 : isNumber ? 2 : 1);
    std::int8_t character = 0;  // stays 0 when the number is too large for it
    const char* end = body.data() + nameAt(body).size();
    if (isNumber && !body.starts_with('-')) {
        end = std::from_chars(body.data(), body.data() + body.size(), character, isHexadecimal ? 16 : 10).ptr;
    }
    const auto length = static_cast<std::size_t>(end - text.data());
    if (end == body.data() || !text.substr(length).starts_with(';')) return {};
    return XmlReference{length + 1, static_cast<char>(character)};
}

bool XmlScanner::take(std::string_view literal) {
    if (!rest_.starts_with(literal)) return false;
    rest_.remove_prefix(literal.size());
    return true;
}

bool XmlScanner::takeSpace() {
    const std::size_t length = std::min(rest_.find_first_not_of(" \t\r\n"), rest_.size());
    rest_.remove_prefix(length);
    return length > 0;
}

void XmlScanner::skipPast(std::string_view literal) {
    const std::size_t place = rest_.find(literal);
    expect(place != rest_.npos);
    rest_.remove_prefix(place + literal.size());
}

std::string_view XmlScanner::readUpTo(char end) {
    const std::string_view text = rest_.substr(0, rest_.find(end));
    rest_.remove_prefix(text.size());
    return text;
}

// What follows the name of an attribute.
std::string_view XmlScanner::readValue() {
    takeSpace();
    expect(take("="));
    takeSpace();
    const std::string_view quote = rest_.substr(0, 1);
    expect(take("'") || take("\""));
    const std::string_view value = readUpTo(quote.front());
    expect(take(quote) && value.find('<') == value.npos);
    checkReferences(value);
    return value;
}

// The value of this part of the declaration, if it comes next.
std::optional<std::string_view> XmlScanner::takeDeclared(std::string_view name) {
    XmlScanner ahead = *this;
    if (!ahead.takeSpace() || !ahead.take(name)) return {};
    *this = ahead;
    return readValue();
}

void XmlScanner::readProlog() {
    if (take("<?xml")) {
        expect(isFirstVersion(takeDeclared("version").value_or("")));
        expect(platform::equalWithoutCase(takeDeclared("encoding").value_or("UTF-8"), "UTF-8"));
        expect(takeDeclared("standalone").value_or("yes") == "yes");
        takeSpace();
        expect(take("?>"));
    }
    takeSpace();
}

std::string_view XmlScanner::nextElement() const {
    return rest_.starts_with('<') ? nameAt(rest_.substr(1)) : std::string_view();
}

bool XmlScanner::readStartTag(std::string_view name, Attributes allowed) {
    expect(!name.empty() && nextElement() == name);
    rest_.remove_prefix(1 + name.size());
    while (takeSpace()) {
        const std::string_view attribute = nameAt(rest_);
        if (attribute.empty()) break;
        expect(allowed == Attributes::Any || (allowed == Attributes::OnlyName && attribute == "name"));
        rest_.remove_prefix(attribute.size());
        readValue();
    }
    if (take("/>")) return false;
    expect(take(">"));
    return true;
}

void XmlScanner::readEndTag(std::string_view name) {
    expect(take("</") && take(name));
    takeSpace();
    expect(take(">"));
}

void XmlScanner::skipCharacters() { expect(readText().find('&') == std::string_view::npos); }

std::string_view XmlScanner::readText() {
    const std::string_view text = readUpTo('<');
    expect(text.find(kEndOfSection) == text.npos);
    checkReferences(text);
    return text;
}

void XmlScanner::skipContent() {
    std::vector<std::string_view> open;
    for (;;) {
        readText();
        if (take("<![CDATA[")) {
            skipPast(kEndOfSection);
        } else if (take("<!--")) {
            skipPast("--");  // the '>' passes as text
        } else if (const std::string_view name = nextElement(); !name.empty()) {
            expect(open.size() < kDeepestNesting);
            if (readStartTag(name, Attributes::Any)) open.push_back(name);
        } else if (open.empty()) {
            return;
        } else {
            readEndTag(open.back());
            open.pop_back();
        }
    }
}

}  // namespace hostaccess
