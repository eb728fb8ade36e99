#pragma once

#include <cstddef>
#include <optional>
#include <string_view>

namespace hostaccess {

// Fails with HVSCANIOGX_BAD_BITFILE unless the condition holds.
void expect(bool condition);

// "&name;", "&#13;" or "&#xD;"
struct XmlReference {
    std::size_t length;
    char character;  // 0 for a name, and for a number beyond ASCII
};
// The one that the text begins with.
std::optional<XmlReference> referenceAt(std::string_view text);

// Reads the XML of bitfiles from front to back, without copying or decoding anything. That is not all of XML:
// names are ASCII, and there are no processing instructions and no document types. A function that doesn't
// find what it is to read fails as expect() does.
class XmlScanner {
public:
    static constexpr std::size_t kDeepestNesting = 1000;

    explicit XmlScanner(std::string_view text) : rest_(text) {}

    // The declaration, if there is one, and the white space before the root.
    void readProlog();

    // The name of the start tag that comes next; empty when something else does.
    std::string_view nextElement() const;

    enum class Attributes { None, OnlyName, Any };
    // False for a tag like <Name/>, which has no content and no end tag.
    bool readStartTag(std::string_view name, Attributes allowed);
    void readEndTag(std::string_view name);

    // What may stand between two elements: characters, but no references.
    void skipCharacters();
    // Characters and references, up to the next tag.
    std::string_view readText();
    // Also elements, comments and CDATA sections, up to the end tag that belongs to none of these.
    void skipContent();

private:
    bool take(std::string_view literal);
    bool takeSpace();
    void skipPast(std::string_view literal);
    std::string_view readValue();
    std::optional<std::string_view> takeDeclared(std::string_view name);
    std::string_view readUpTo(char end);

    std::string_view rest_;
};

}  // namespace hostaccess
