#include "cable/support/CableData.h"

#include <openssl/sha.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "cable/support/DebugTrace.h"
#include "cable/support/Messages.h"
#include "cable/support/firmware/IntelHex.h"
#include "foundation/portability/files/Port_PathList.h"
#include "foundation/portability/text/UT_STR.h"
#include "personality/PM_DEVKEY.h"
#include "personality/PM_DLM.h"
#include "personality/PM_SPEC.h"
#include "platform/bytes/HexDigits.h"
#include "platform/files/FileContent.h"
#include "platform/process/DynamicLibrary.h"

namespace DorCommNS {
namespace {

constexpr char kModule[] = "base";
constexpr char kDataFile[] = "pel_jtpapi.acd";
constexpr char kSumsFile[] = "updates.sha256";
constexpr std::uint64_t kLargestUpdateFile = 64 << 20;

// The modules end a process that has none.
bool hasInstallation() {
    std::istringstream folders(orEmpty(setting("DORVEL")));
    for (std::string text; std::getline(folders, text, ';');) {
        Port::StringBase<char> folder(text.c_str());
        Port::normalize_path_entry(folder);
        if (Port::is_existing_directory(folder)) return true;
    }
    return false;
}

std::string findDataFile(const std::string& name) {
    if (name.empty() || !hasInstallation()) return {};
    return std::string(PM_SPEC(kModule).GetDatafileName(1, name.c_str(), true, -1));
}

// The same for a library, and for one that needs another which is missing.
bool canLoad(const PM_SPEC& module, const std::string& library) {
    const char* const path = module.getdllfilename(library.c_str());
    std::string reason = "it is missing from the installation";
    platform::DynamicLibrary loaded;
    if (path) loaded = platform::DynamicLibrary::load(path, &reason);
    if (!loaded.isLoaded()) {
        CABLE_MESSAGE.issueError(
            "The cable needs the library lib%s.so, but %s. Install what is missing, or check that DORVEL "
            "names a complete installation.\n",
            library, reason);
        return false;
    }
    loaded.keepLoaded();
    return true;
}

std::string sha256Of(const std::string& content) {
    unsigned char sum[SHA256_DIGEST_LENGTH];
    SHA256(reinterpret_cast<const unsigned char*>(content.data()), content.size(), sum);
    std::string digits;
    for (const unsigned char byte : sum) platform::appendHexByte(digits, byte, platform::kLowerHexDigits);
    return digits;
}

bool isListed(const std::filesystem::path& file) {
    const std::optional<std::string> content = platform::fileContent(file, kLargestUpdateFile);
    if (!content) return false;
    const std::string wanted = sha256Of(*content);
    const std::string name = file.filename();
    std::ifstream list(file.parent_path() / kSumsFile);
    for (std::string sum, listed; list >> sum >> listed;) {
        if (equalWithoutCase(sum, wanted) && (listed == name || listed == '*' + name)) return true;
    }
    return false;
}

}  // namespace

bool requireInstallation() {
    if (hasInstallation()) return true;
    CABLE_MESSAGE.issueError(
        "Download cables need the environment variable DORVEL to name the installation. Source the "
        "installation's settings.sh before the program starts.\n");
    return false;
}

std::vector<std::string> cableEntry(const std::string& key) {
    std::vector<std::string> fields;
    if (findDataFile(kDataFile).empty()) return fields;
    const PM_SPEC module(kModule);
    const PM_DEVKEY data(kDataFile, &module, true, true, true);
    while (const char* const field =
               data.getstringbykey(key.c_str(), ",", static_cast<short>(fields.size()))) {
        fields.emplace_back(field);
    }
    return fields;
}

EntryPoint cableEntryPoint(const std::string& name) {
    std::vector<std::string> entry = cableEntry("VENTRY_LINUX64_" + name);
    if (entry.empty()) entry = cableEntry("VENTRY_" + name);
    if (entry.size() < 2) return nullptr;
    const PM_SPEC module(kModule);
    if (!canLoad(module, entry.back())) return nullptr;
    return PM_DLM(&module).get_ventrypoint(name.c_str(), kDataFile);
}

CableFiles cableFiles(unsigned cableType) {
    const std::string key = Port::formatted("%04X", cableType);
    DebugTrace().print(" CABLE_TYPE_STRING=%s.\n", key);
    std::vector<std::string> fields = cableEntry(key);
    if (fields.empty()) CABLE_MESSAGE.issueStatus("Cable type %s not found.\n", key);
    fields.resize(4);
    return {fields[0], fields[1], fields[2], fields[3]};
}

std::optional<std::string> findUpdateFile(const std::string& name) {
    const std::string path = findDataFile(name);
    if (path.empty()) return std::nullopt;
    if (settingIs("DOR_TAMBOR_ENV_OWN_UPDATE_FILES", "true") || isListed(path)) return path;
    CABLE_MESSAGE.issueWarning(
        "%s is not used: the file %s beside it doesn't hold its SHA-256 sum. Set "
        "DOR_TAMBOR_ENV_OWN_UPDATE_FILES to true to use files of your own.\n",
        path, kSumsFile);
    return std::nullopt;
}

std::optional<std::string> newerFirmware(const CableFiles& files, int version) {
    std::optional<std::string> path = findUpdateFile(files.firmware);
    if (!path) {
        CABLE_MESSAGE.issueInfo("The firmware overlay file %s is not available. Update will be skipped.\n",
                                files.firmware);
    }
    const int fileVersion = path ? hexFileVersion(*path) : 0;
    CABLE_MESSAGE.issueStatus("Firmware hex file version = %d.\n", fileVersion);
    if (!settingIs("DOR_TAMBOR_ENV_USB2_FORCE_FW_UPDATE", "true"))
        return version < fileVersion ? path : std::nullopt;
    DebugTrace().print("Forcing firmware download.\n");
    return path;
}

std::optional<int> dsvfFileVersion(const std::string& path) {
    constexpr char kComment = 0x16;
    constexpr std::size_t kCommandAt = 2, kDigits = 4;
    std::string start(kCommandAt + 1 + kDigits, '\0');
    std::ifstream(path, std::ios::binary).read(start.data(), static_cast<std::streamsize>(start.size()));
    if (start[kCommandAt] != kComment) return std::nullopt;
    return UT_STR::AToI(&start[kCommandAt + 1]);
}

}  // namespace DorCommNS
