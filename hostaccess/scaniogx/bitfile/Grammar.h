#pragma once

#include <span>
#include <string_view>

#include "hostaccess/scaniogx/bitfile/BitfileDocument.h"
#include "hostaccess/scaniogx/bitfile/XmlScanner.h"

namespace hostaccess {

// An element that may stand in a place of a bitfile. Its name alone decides whether it is the one that comes
// next, so a reader never has to go back.
struct Element {
    enum class Content {
        Text,
        Sequence,  // the children, in their order
        Mixture,   // any number of the children, in any order
        Anything
    };
    using Keep = void (*)(BitfileDocument& document, std::string_view text);

    std::string_view name;  // empty for content that has no tags of its own
    Content content;
    std::span<const Element> children = {};
    Keep keep = nullptr;  // stores the text, where somebody needs it
    bool isOptional = false;
    XmlScanner::Attributes attributes = XmlScanner::Attributes::None;
};

extern const Element kRootElement;

}  // namespace hostaccess
