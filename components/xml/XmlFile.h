#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

#include "foundation/portability/components/CitI_IInterface.h"

// Gets the elements of an XML text in order. Names are without a prefix, texts are UTF-8.
class XmlVisitor {
public:
    // Thrown by the visitor, it ends the reading.
    struct DORVEL_API AttributeMissing {};

    class Attributes {
    public:
        virtual std::string get(const char16_t* name) const = 0;  // empty when it isn't there
        std::string require(const char16_t* name) const {
            std::string value = get(name);
            return value.empty() ? throw AttributeMissing() : value;
        }

    protected:
        ~Attributes() = default;
    };

    virtual void startElement(std::u16string_view name, const Attributes& attributes) = 0;
    virtual void endElement(std::u16string_view name) = 0;
    // A longer text can come in pieces.
    virtual void characters(const std::string& text) = 0;

protected:
    ~XmlVisitor() = default;
};

// How the reading ended.
struct XmlReading {
    enum End { Whole, NoXml, AttributeMissing };
    End end = Whole;
    int line = 0;  // where it ended too early
};

// The XML library can't work.
class DORVEL_API XmlLibraryError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

// Reads a text, by a schema of the installation if one is named. What deviates from the schema is read all
// the same. Nothing outside the text is read, whatever it refers to.
XmlReading readXml(const std::string& text, const std::string& schema, XmlVisitor& visitor);

// What does it, in a library of its own: the XML library brings many others along, which most programs can do
// without.
class DORVEL_API IXmlReader : public CitI::IInterface {
public:
    static constexpr Port::DUID InterfaceId{"{3B6F0E52-9C1D-4A7E-8F24-D05A71C3E968}"};
    static constexpr Port::DUID ClassId{"{A41D7C0B-52E6-4F93-B8A7-1E6C90F2D35B}"};

    virtual XmlReading read(const std::string& text, const std::string& schema, XmlVisitor& visitor) = 0;
};
