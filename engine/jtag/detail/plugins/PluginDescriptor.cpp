#include "engine/jtag/detail/plugins/PluginDescriptor.h"

#include "components/xml/XmlFile.h"
#include "engine/api/PelJtag.h"
#include "engine/util/Logger.h"
#include "platform/files/FileContent.h"

namespace PelRT {
namespace {

constexpr std::uint64_t kLargestDescriptor = 16 << 20;

class PluginXMLHandler final : public XmlVisitor {
public:
    std::vector<std::string> targetNames() const { return isPlugin_ ? names_ : std::vector<std::string>(); }

    void startElement(std::u16string_view name, const Attributes&) override {
        if (name == u"PelPlugin") {
            isPlugin_ = true;
            Logger::logger.printLog(5, "PluginXMLHandler::startElement() - Found PelPlugin!\n");
        } else if (name == kTargetName) {
            inTargetName_ = true;
            Logger::logger.printLog(5, "PluginXMLHandler <targetname>");
        }
    }
    void characters(const std::string& text) override {
        if (!inTargetName_) return;
        names_.push_back(text);
        Logger::logger.printLog(5, "%s", text.c_str());
    }
    void endElement(std::u16string_view name) override {
        if (name != kTargetName) return;
        inTargetName_ = false;
        Logger::logger.printLog(5, "</targetname>\n");
    }

private:
    static constexpr std::u16string_view kTargetName = u"targetname";

    bool isPlugin_ = false;
    bool inTargetName_ = false;
    std::vector<std::string> names_;
};

std::vector<std::string> parse(const std::string& document) {
    PluginXMLHandler handler;
    if (readXml(document, "", handler).end == XmlReading::Whole) return handler.targetNames();
    Logger::logger.printLog(5, "getPluginXMLInfo - Parse error!\n");
    return {};
}

}  // namespace

std::vector<std::string> getPluginXMLInfo(const std::string& path) {
    MethodLogger trace("getPluginXMLInfo");
    std::vector<std::string> names;
    if (const auto document = platform::fileContent(path, kLargestDescriptor)) {
        Logger::logger.printLog(5, "getPluginXMLInfo - Attempting to parse %s\n", path.c_str());
        names = parse(*document);
    } else {
        Logger::logger.printLog(5, "getPluginXMLInfo - Cannot open xml file: %s\n", path.c_str());
    }
    trace.setReturnStatus(names.empty() ? PELJTAG_FAILURE : PELJTAG_SUCCESS);
    return names;
}

}  // namespace PelRT
