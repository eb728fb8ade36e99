/*
 * Walks the grammar's tree of elements and the text side by side. Each element is read according
 * to its kind of content, and its keep function, if it has one, puts the text into the document.
 * The scanner moves forward only, so the order of the calls is the order of the text.
 */
#include "hostaccess/scaniogx/bitfile/BitfileDocument.h"

#include <algorithm>
#include <utility>

#include "hostaccess/scaniogx/bitfile/Grammar.h"
#include "hostaccess/scaniogx/bitfile/XmlScanner.h"

namespace hostaccess {
namespace {

// Follows the grammar, and so goes no deeper than that does, whatever the text.
class Parser {
public:
    explicit Parser(std::string_view text) : scanner_(text) {}

    BitfileDocument parse() {
        scanner_.readProlog();
        readElement(kRootElement);
        return std::move(document_);
    }

private:
    void readElement(const Element& element) {
        std::string_view text;
        // An element without a name has no tags of its own: its content stands directly in that of
        // its parent.
        if (element.name.empty()) {
            readContent(element);
        } else if (scanner_.readStartTag(element.name, element.attributes)) {
            text = readContent(element);
            scanner_.readEndTag(element.name);
        }
        // Called after the children have been read, and with an empty text if readStartTag
        // returned false.
        if (element.keep) element.keep(document_, text);
    }

    std::string_view readContent(const Element& element) {
        using enum Element::Content;
        if (element.content == Text) return scanner_.readText();
        if (element.content == Sequence) readSequence(element.children);
        if (element.content == Mixture) readMixture(element.children);
        if (element.content == Anything) scanner_.skipContent();
        return {};
    }

    void readSequence(std::span<const Element> children) {
        for (const Element& child : children) {
            scanner_.skipCharacters();
            // A required child is read without a look at the name, so that its absence fails at
            // the start tag.
            if (!child.isOptional || scanner_.nextElement() == child.name) readElement(child);
        }
        scanner_.skipCharacters();
    }

    void readMixture(std::span<const Element> children) {
        for (;;) {
            scanner_.skipCharacters();
            const auto child = std::ranges::find(children, scanner_.nextElement(), &Element::name);
            // Children come in any order and number. The first other name ends the mixture, and
            // the caller judges what follows.
            if (child == children.end()) return;
            readElement(*child);
        }
    }

    XmlScanner scanner_;
    BitfileDocument document_;
};

}  // namespace

BitfileDocument parseBitfile(std::string_view text) { return Parser(text).parse(); }

}  // namespace hostaccess
