#include <openssl/crypto.h>

#include <algorithm>
#include <cstdint>
#include <memory>
#include <xercesc/framework/MemBufInputSource.hpp>
#include <xercesc/sax/Locator.hpp>
#include <xercesc/sax/SAXParseException.hpp>
#include <xercesc/sax2/Attributes.hpp>
#include <xercesc/sax2/DefaultHandler.hpp>
#include <xercesc/sax2/SAX2XMLReader.hpp>
#include <xercesc/sax2/XMLReaderFactory.hpp>
#include <xercesc/util/PlatformUtils.hpp>
#include <xercesc/util/XMLUni.hpp>

#include "components/xml/XmlFile.h"
#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/components/CitP_TFactory.h"
#include "foundation/portstd/Port_WideText.h"

namespace {

std::string toUtf8(std::u16string_view text) {
    std::wstring wide;
    wide.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        const bool isPair = (text[i] & 0xFC00) == 0xD800 && i + 1 < text.size();
        wide += isPair ? 0x10000 + ((text[i] & 0x3FF) << 10) + (text[i + 1] & 0x3FF) : text[i];
        if (isPair) ++i;
    }
    return Port::toUtf8(wide);
}

class AttributeReader final : public XmlVisitor::Attributes {
public:
    explicit AttributeReader(const xercesc::Attributes& attributes) : attributes_(attributes) {}
    std::string get(const char16_t* name) const override {
        const char16_t* const value = attributes_.getValue(name);
        return value ? toUtf8(value) : std::string();
    }

private:
    const xercesc::Attributes& attributes_;
};

// The time that the XML library takes for an element grows with the number of those around it.
constexpr int kMostLevels = 1000;
struct TooDeep {};

// Hands the elements to the visitor. Deviations from the schema are no reason to do without them.
class Handler final : public xercesc::DefaultHandler {
public:
    explicit Handler(XmlVisitor& visitor) : visitor_(visitor) {}

    int line() const { return line_; }        // of the last beginning or end of an element
    int badLine() const { return badLine_; }  // where the text ceases to be XML, 0 when it is all well

    void setDocumentLocator(const xercesc::Locator* locator) override { locator_ = locator; }
    void startElement(const XMLCh*, const XMLCh* name, const XMLCh*,
                      const xercesc::Attributes& attributes) override {
        line_ = static_cast<int>(locator_->getLineNumber());
        if (++level_ > kMostLevels) throw TooDeep();
        visitor_.startElement(name, AttributeReader(attributes));
    }
    void endElement(const XMLCh*, const XMLCh* name, const XMLCh*) override {
        line_ = static_cast<int>(locator_->getLineNumber());
        --level_;
        visitor_.endElement(name);
    }
    void characters(const XMLCh* text, const XMLSize_t length) override {
        visitor_.characters(toUtf8({text, length}));
    }
    void fatalError(const xercesc::SAXParseException& report) override {
        badLine_ = std::max(1, static_cast<int>(report.getLineNumber()));
    }

private:
    XmlVisitor& visitor_;
    const xercesc::Locator* locator_ = nullptr;
    int level_ = 0;
    int line_ = 0;
    int badLine_ = 0;
};

std::unique_ptr<xercesc::SAX2XMLReader> readerFor(const std::string& schema) {
    // For the rest of the process: other libraries of it may be using the XML library at the end, too. It
    // brings OpenSSL along, which would take itself down at the end, under threads that are still here.
    [[maybe_unused]] static const bool ready = (::OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr),
                                                xercesc::XMLPlatformUtils::Initialize(), true);
    std::unique_ptr<xercesc::SAX2XMLReader> reader(xercesc::XMLReaderFactory::createXMLReader());
    // This scanner steps over document types, so there are no entities to be fetched or multiplied.
    reader->setProperty(xercesc::XMLUni::fgXercesScannerName,
                        const_cast<XMLCh*>(xercesc::XMLUni::fgSGXMLScanner));
    reader->setFeature(xercesc::XMLUni::fgXercesLoadSchema, false);
    reader->setFeature(xercesc::XMLUni::fgSAX2CoreValidation, !schema.empty());
    if (schema.empty()) return reader;
    reader->setFeature(xercesc::XMLUni::fgXercesDynamic, false);
    reader->setFeature(xercesc::XMLUni::fgXercesSchema, true);
    reader->loadGrammar(schema.c_str(), xercesc::Grammar::SchemaGrammarType, true);
    // The one schema counts, not those that a file names.
    reader->setFeature(xercesc::XMLUni::fgXercesUseCachedGrammarInParse, true);
    return reader;
}

class XmlReader final : public CommonI::TComponent<IXmlReader> {
public:
    XmlReading read(const std::string& text, const std::string& schema, XmlVisitor& visitor) override;
};

XmlReading XmlReader::read(const std::string& text, const std::string& schema, XmlVisitor& visitor) {
    Handler handler(visitor);
    try {
        const auto reader = readerFor(schema);
        reader->setContentHandler(&handler);
        reader->setErrorHandler(&handler);
        reader->parse(
            xercesc::MemBufInputSource(reinterpret_cast<const XMLByte*>(text.data()), text.size(), "text"));
        return handler.badLine() ? XmlReading{XmlReading::NoXml, handler.badLine()} : XmlReading();
    } catch (const TooDeep&) {
        return {XmlReading::NoXml, handler.line()};
    } catch (const XmlVisitor::AttributeMissing&) {
        return {XmlReading::AttributeMissing, handler.line()};
    } catch (const xercesc::XMLException& failure) {
        throw XmlLibraryError(toUtf8(failure.getMessage()));
    }
}

}  // namespace

extern "C" DORVEL_API std::uint64_t InstFactoryEntry() {
    CitP::TFactory<XmlReader>::Register();
    return 1;
}
