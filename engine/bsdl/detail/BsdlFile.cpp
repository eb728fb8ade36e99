#include "engine/bsdl/detail/BsdlFile.h"

#include <algorithm>
#include <fstream>
#include <optional>

#include "cable/support/exception/TamborException.h"
#include "engine/bsdl/detail/BsdlGrammar.h"
#include "engine/bsdl/detail/BsdlStorage.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portstd/Letters.h"
#include "personality/PicConfig.h"

namespace {

// The largest files there are have a few megabytes.
constexpr std::streamoff kMostBytes = 16 << 20;

bool canOpen(const std::string& path) { return Port::File::isfile(path) && std::ifstream(path).is_open(); }

// The path of a file among a part's device data, or else of the one for all packages of its device; empty
// when there is none.
std::string findDeviceData(const std::string& partName, const std::string& fileName) {
    const char* const installation = Port_Env::GetEnv("DORVEL");
    if (!installation || !*installation) return {};  // no reason to end the process
    const DeviceTraits::PicConfig part(partName.c_str(), true, PM_BINDING_SUPPORTED_ONLY);
    const char* path = part.getdatafilename(1, fileName.c_str(), true, -1);
    if (!path) path = part.getdatafilename(2, ".bsd", true, -1);
    return path ? path : "";
}

std::string findBsdlFile(const std::string& name) {
    std::string fileName = name + ".bsd";
    std::ranges::replace(fileName, '-', '_');
    const std::string local = Port::findWhateverCase(Port::File::getcwd(), fileName);
    if (canOpen(local)) return local;

    std::ranges::transform(fileName, fileName.begin(), Port::lower<char>);
    const std::string part = fileName.substr(0, fileName.size() - 4);
    const std::string installed = findDeviceData(part.substr(0, part.find('_')), fileName);
    if (canOpen(installed)) return installed;
    PORT_MESSAGE("Pel").issueInfo("Can't locate bsdl file %s.\n", installed.empty() ? fileName : installed);
    throw DorCommNS::FileNotExistException(PORT_ORIGIN("Pel"));
}

// The text in upper case, which is the only one in BSDL, without the marks that some editors put at its start
// and its end. Nothing when the file can't be read.
std::optional<std::string> readText(std::ifstream& file) {
    const std::streamoff size = file.seekg(0, std::ios::end).tellg();
    if (size < 0 || size > kMostBytes) return std::nullopt;
    std::string text(static_cast<std::size_t>(size), '\0');
    file.seekg(0).read(text.data(), size);
    if (file.bad()) return std::nullopt;
    text.resize(static_cast<std::size_t>(file.gcount()));
    if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
    if (text.ends_with('\x1A')) text.pop_back();
    // The lines of old files may end with a carriage return alone.
    if (text.find('\n') == text.npos) std::ranges::replace(text, '\r', '\n');
    std::ranges::transform(text, text.begin(), Port::upper<char>);
    return text;
}

void report(const BsdlSyntaxError& error) {
    const auto message = PORT_MESSAGE("Pel");
    if (error.illegal) {
        const bool isControl = *error.illegal < ' ' || *error.illegal == 127;
        message.issueInfo("Illegal character %c (/%03o) at line %d in BSDL description.\n",
                          isControl ? ' ' : *error.illegal, *error.illegal, error.line);
    }
    if (error.string.empty()) {
        message.issueInfo("%s at line %d\n", "syntax error", error.line);
    } else {
        message.issueInfo("%s at line %d at or near '%s'\n", "syntax error", error.line, error.string);
    }
    message.issueInfo("Expected %s, but found %s.\n", error.expected, error.found);
}

}  // namespace

std::string resolveFileName(const std::string& name) {
    const std::string path = Port::FilePath(name).text();
    return canOpen(path) ? path : Port::FilePath(findBsdlFile(name)).text();
}

std::unique_ptr<BsdlStorage> BsdlStorage::read(const std::string& name) {
    auto model = std::make_unique<BsdlStorage>();
    model->fullName = resolveFileName(name);
    model->bsdlName = model->fullName.substr(model->fullName.rfind('/') + 1);
    std::ifstream file(model->fullName, std::ios::binary);
    if (!file) {
        PORT_MESSAGE("Pel").issueInfo("Error open file %s.\n", model->fullName);
        return nullptr;
    }
    PORT_MESSAGE("Pel").issueInfo("\nReading %s...\n", model->fullName);
    const auto text = readText(file);
    if (!text) {
        PORT_MESSAGE("Pel").issueInfo("File %s can't be read, or is too large for BSDL.\n", model->fullName);
        throw DorCommNS::BSDLReaderException(PORT_ORIGIN("Pel"));
    }
    try {
        parseBsdl(*text, *model);
    } catch (const BsdlSyntaxError& error) {
        report(error);
        throw DorCommNS::BSDLReaderException(PORT_ORIGIN("Pel"));
    }
    return model;
}
