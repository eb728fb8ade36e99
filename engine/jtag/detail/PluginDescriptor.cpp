/*
 * Draws the target names out of a plug-in's XML descriptor. getPluginXMLInfo() loads the file into
 * memory, parse() sets up a SAX reader over those bytes, and the handler gathers names as the
 * reader reports elements. A file that can't be read or parsed yields an empty list, with the
 * reason only in the trace log.
 */
#include "engine/jtag/detail/PluginDescriptor.h"

#include <memory>
#include <xercesc/framework/MemBufInputSource.hpp>
#include <xercesc/sax2/DefaultHandler.hpp>
#include <xercesc/sax2/SAX2XMLReader.hpp>
#include <xercesc/sax2/XMLReaderFactory.hpp>
#include <xercesc/util/PlatformUtils.hpp>
#include <xercesc/util/SecurityManager.hpp>
#include <xercesc/util/TransService.hpp>
#include <xercesc/util/XMLUni.hpp>

#include "engine/api/PelJtag.h"
#include "engine/util/Logger.h"
#include "platform/FileContent.h"

namespace PelRT {
namespace {

// Entities built from other entities can swell a small document enormously; beyond this number of
// expansions the parser gives up.
constexpr XMLSize_t kMostEntities = 1000;
// In bytes: 16 << 20 is 16777216, or 16 MiB.
constexpr std::uint64_t kLargestDescriptor = 16 << 20;

// Serves one parse as content handler, error handler and entity resolver. The start of a
// targetname opens the gathering of text, and its end closes it.
class PluginXMLHandler : public xercesc::DefaultHandler {
public:
    // Names count only if a PelPlugin element turned up somewhere in the document, so other XML
    // that happens to use targetname yields none.
    std::vector<std::string> targetNames() const { return isPlugin_ ? names_ : std::vector<std::string>(); }

    void startElement(const XMLCh*, const XMLCh* localName, const XMLCh*,
                      const xercesc::Attributes&) override {
        if (xercesc::XMLString::equals(localName, u"PelPlugin")) {
            isPlugin_ = true;
            Logger::logger.printLog(5, "PluginXMLHandler::startElement() - Found PelPlugin!\n");
        } else if (isTargetName(localName)) {
            inTargetName_ = true;
            Logger::logger.printLog(5, "PluginXMLHandler <targetname>");
        }
    }
    void characters(const XMLCh* text, const XMLSize_t length) override {
        if (!inTargetName_) return;
        const xercesc::TranscodeToStr narrow(text, length, "UTF-8");
        // The buffer belongs to `narrow`, so its bytes are copied here. Its length counts bytes of
        // UTF-8 and not XMLCh units: an "é" comes in as one unit and goes out as two bytes.
        names_.emplace_back(reinterpret_cast<const char*>(narrow.str()), narrow.length());
        Logger::logger.printLog(5, "%s", names_.back().c_str());
    }
    void endElement(const XMLCh*, const XMLCh* localName, const XMLCh*) override {
        if (!isTargetName(localName)) return;
        inTargetName_ = false;
        Logger::logger.printLog(5, "</targetname>\n");
    }

    // A descriptor stands alone: nothing that it refers to is read.
    xercesc::InputSource* resolveEntity(const XMLCh*, const XMLCh*) override {
        // The parser takes ownership of this source and deletes it. A null pointer would instead
        // let it open the entity by its own means.
        return new xercesc::MemBufInputSource(reinterpret_cast<const XMLByte*>(""), 0, "nothing");
    }

private:
    static bool isTargetName(const XMLCh* localName) {
        return xercesc::XMLString::equals(localName, u"targetname");
    }

    bool isPlugin_ = false;
    bool inTargetName_ = false;
    std::vector<std::string> names_;
};

// Ties Xerces' start and end to a scope. Terminate() may run only after the last Xerces object is
// gone.
struct XmlLibrary {
    XmlLibrary() { xercesc::XMLPlatformUtils::Initialize(); }
    ~XmlLibrary() { xercesc::XMLPlatformUtils::Terminate(); }
};

std::vector<std::string> parse(const std::string& document) {
    // The reader keeps plain pointers to the handler and the limits, so both are declared before
    // it and outlive it.
    PluginXMLHandler handler;
    xercesc::SecurityManager limits;
    limits.setEntityExpansionLimit(kMostEntities);
    const std::unique_ptr<xercesc::SAX2XMLReader> reader(xercesc::XMLReaderFactory::createXMLReader());
    reader->setFeature(xercesc::XMLUni::fgXercesLoadExternalDTD, false);
    reader->setProperty(xercesc::XMLUni::fgXercesSecurityManager, &limits);
    reader->setContentHandler(&handler);
    // DefaultHandler throws on a fatal error. That leaves parse() before the names are fetched, so
    // a malformed document gives none, even if some had been gathered.
    reader->setErrorHandler(&handler);
    reader->setEntityResolver(&handler);
    reader->parse(xercesc::MemBufInputSource(reinterpret_cast<const XMLByte*>(document.data()),
                                             document.size(), "descriptor"));
    return handler.targetNames();
}

}  // namespace

std::vector<std::string> getPluginXMLInfo(const std::string& path) {
    MethodLogger trace("getPluginXMLInfo");
    std::vector<std::string> names;
    if (const auto document = platform::fileContent(path, kLargestDescriptor)) {
        Logger::logger.printLog(5, "getPluginXMLInfo - Attempting to parse %s\n", path.c_str());
        // Stands outside the try block, so that the reader and a caught Xerces exception are
        // destroyed before the library is shut down.
        const XmlLibrary library;
        try {
            names = parse(*document);
        } catch (...) {
            Logger::logger.printLog(5, "getPluginXMLInfo - Parse error!\n");
        }
    } else {
        Logger::logger.printLog(5, "getPluginXMLInfo - Cannot open xml file: %s\n", path.c_str());
    }
    // A well-formed descriptor without names is traced as a failure too.
    trace.setReturnStatus(names.empty() ? PELJTAG_FAILURE : PELJTAG_SUCCESS);
    return names;
}

}  // namespace PelRT
