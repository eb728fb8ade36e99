#include <algorithm>
#include <cstdint>
#include <memory>
#include <xercesc/framework/MemBufInputSource.hpp>
#include <xercesc/sax/ErrorHandler.hpp>
#include <xercesc/sax/Locator.hpp>
#include <xercesc/sax/SAXParseException.hpp>
#include <xercesc/sax2/Attributes.hpp>
#include <xercesc/sax2/DefaultHandler.hpp>
#include <xercesc/sax2/SAX2XMLReader.hpp>
#include <xercesc/sax2/XMLReaderFactory.hpp>
#include <xercesc/util/PlatformUtils.hpp>
#include <xercesc/util/XMLUni.hpp>

#include "components/msgdispatch/XmlFile.h"
#include "foundation/portability/CitP_TFactory.h"
#include "foundation/portability/Port_MsgManData.h"
#include "foundation/portability/Port_StartUp.h"
#include "foundation/portstd/Port_WideText.h"

namespace {

// What the name of a damaged file tells of it, and what that means to the user.
constexpr struct {
    const char* part;
    const char* warning;
} kFiles[] = {
    {".dmsg", "The message file \"%s\" is corrupt, therefore all message will be marked as new.\n"},
    {".filter",
     "The message filter file \"%s\" is corrupt, therefore messages will not be filtered. To resolve this "
     "issue, please remove the corrupt file from your project directory and recreate your filters.\n"},
    {"", "The data file <%s> is corrupt.\n"},
};

}  // namespace

namespace Port {

// Warns the user of a file that is no XML. Deviations from the schema are no reason to do without it.
class XmlErrorHandler final : public xercesc::ErrorHandler {
public:
    explicit XmlErrorHandler(const std::string& path) : path_(path) {}

    int badLine() const { return badLine_; }  // 0 when all was well

    void warning(const xercesc::SAXParseException&) override {}
    void error(const xercesc::SAXParseException&) override {}
    void fatalError(const xercesc::SAXParseException& report) override {
        badLine_ = std::max(1, static_cast<int>(report.getLineNumber()));
        const auto file =
            std::ranges::find_if(kFiles, [&](auto& row) { return path_.find(row.part) != path_.npos; });
        PORT_MESSAGE("UtilitiesC").issueWarning(file->warning, path_ + ':' + std::to_string(badLine_));
    }
    void resetErrors() override {}

private:
    const std::string path_;
    int badLine_ = 0;
};

}  // namespace Port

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

// Hands the elements to the visitor.
class Handler final : public xercesc::DefaultHandler {
public:
    explicit Handler(XmlVisitor& visitor) : visitor_(visitor) {}

    int line() const { return line_; }  // of the last beginning or end of an element

    void setDocumentLocator(const xercesc::Locator* locator) override { locator_ = locator; }
    void startElement(const XMLCh*, const XMLCh* name, const XMLCh*,
                      const xercesc::Attributes& attributes) override {
        line_ = static_cast<int>(locator_->getLineNumber());
        visitor_.startElement(name, AttributeReader(attributes));
    }
    void endElement(const XMLCh*, const XMLCh* name, const XMLCh*) override {
        line_ = static_cast<int>(locator_->getLineNumber());
        visitor_.endElement(name);
    }
    void characters(const XMLCh* text, const XMLSize_t length) override {
        visitor_.characters(toUtf8({text, length}));
    }

private:
    XmlVisitor& visitor_;
    const xercesc::Locator* locator_ = nullptr;
    int line_ = 0;
};

std::unique_ptr<xercesc::SAX2XMLReader> readerFor(const std::string& schema) {
    // For the rest of the process: other libraries of it may be using the XML library at the end, too.
    [[maybe_unused]] static const bool ready = (xercesc::XMLPlatformUtils::Initialize(), true);
    std::unique_ptr<xercesc::SAX2XMLReader> reader(xercesc::XMLReaderFactory::createXMLReader());
    // This scanner steps over document types, so there are no entities to be fetched or multiplied.
    reader->setProperty(xercesc::XMLUni::fgXercesScannerName,
                        const_cast<XMLCh*>(xercesc::XMLUni::fgSGXMLScanner));
    reader->setFeature(xercesc::XMLUni::fgSAX2CoreValidation, true);
    reader->setFeature(xercesc::XMLUni::fgXercesDynamic, false);
    reader->setFeature(xercesc::XMLUni::fgXercesSchema, true);
    reader->loadGrammar(schema.c_str(), xercesc::Grammar::SchemaGrammarType, true);
    // The one schema counts, not those that a file names.
    reader->setFeature(xercesc::XMLUni::fgXercesUseCachedGrammarInParse, true);
    reader->setFeature(xercesc::XMLUni::fgXercesLoadSchema, false);
    return reader;
}

class XmlReader final : public CommonI::TComponent<IXmlReader> {
public:
    XmlReading read(const std::string& path, const std::string& text, const std::string& schema,
                    XmlVisitor& visitor) override;
};

XmlReading XmlReader::read(const std::string& path, const std::string& text, const std::string& schema,
                           XmlVisitor& visitor) {
    Handler handler(visitor);
    try {
        const auto reader = readerFor(schema);
        Port::XmlErrorHandler errors(path);
        reader->setContentHandler(&handler);
        reader->setErrorHandler(&errors);
        reader->parse(xercesc::MemBufInputSource(reinterpret_cast<const XMLByte*>(text.data()), text.size(),
                                                 path.c_str()));
        return errors.badLine() ? XmlReading{XmlReading::NoXml, errors.badLine()} : XmlReading();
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
