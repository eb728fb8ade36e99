/*
 * Gives access to the environment, the user's language and the paths of installed files. The calls
 * that read or change the environment, and the start of a child, take turns on one mutex. The file
 * lookups build a path below an installation folder, let lookUp try it in each folder in order,
 * and pass the outcome to answer, which keeps the text for the calling thread. The test mode, the
 * language and the wish for override messages are read once, so later changes to their variables
 * have no effect.
 */
#include "foundation/portability/files/Port_Env.h"

#include <algorithm>
#include <cstdlib>
#include <mutex>
#include <string>
#include <string_view>

#include "foundation/portability/detail/KeptText.h"
#include "foundation/portability/detail/OverrideMessages.h"
#include "foundation/portability/detail/StartChild.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/files/Port_PathList.h"
#include "foundation/portability/files/Port_Version.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/messages/Port_PrintError.h"
#include "foundation/portability/text/UT_STR.h"
#include "foundation/portstd/Port_Text.h"
#include "platform/forks/Forks.h"

namespace {

// Ready before any constructor of a static object runs, so those may read the environment too. It
// can't be locked twice by one thread: code that holds it must not call GetEnv or PutEnv.
constinit std::mutex environment;

constexpr const char* kEnglish = "usenglish";
constexpr const char* kJapanese = "japanese";
// The first row whose word stands somewhere in an entry of $LANGUAGE decides.
constexpr struct {
    std::string_view word;
    const char* language;
} kLanguages[] = {{"usenglish", kEnglish}, {"en", kEnglish}, {"japanese", kJapanese}, {"jp", kJapanese}};

const char* languageOf(std::string_view entry) {
    for (const auto& [word, language] : kLanguages) {
        // Parts of words match, and case counts: "ja_jp" is Japanese through "jp", while "ja_JP"
        // matches no row.
        if (entry.find(word) != entry.npos) return language;
    }
    return nullptr;
}

bool isUserJapanese() {
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* locale = Port_Env::GetEnv(name);
        // The first variable that isn't empty decides alone: with LC_ALL=C, a Japanese LANG no
        // longer matters.
        if (locale && *locale) return std::string_view(locale).starts_with("ja");
    }
    return false;
}

const char* findLanguage() {
    const char* wished = Port_Env::GetEnv("LANGUAGE");
    if (!wished || !*wished) return isUserJapanese() ? kJapanese : kEnglish;
    const Port::StringBase<char> languages(wished);
    Port_Range entry;
    // The entries are tried in the user's order, and one that matches nothing is passed over
    // silently: "de:jp" gives Japanese. The warning comes only when none matches.
    while (languages.NextTokenRange(entry, ":")) {
        if (const char* language = languageOf(languages.Extract(entry))) return language;
    }
    Port::PrintError(
        ("WARNING: " + std::string(wished) + " is not supported as a language.  Using usenglish.\n").c_str());
    return kEnglish;
}

struct Lookup {
    std::string path;  // the last one tried when nothing was found
    bool found = false;
};

// Looks for a file along the installation, with one system call for each folder.
Lookup lookUp(const char* name, const std::string& below, bool (*isThere)(const Port::FilePath&)) {
    const Port::PathList& folders = Port::DorvelPath::GetInstance();
    Lookup lookup;
    for (auto folder = folders.begin(); folder != folders.end(); ++folder) {
        lookup.path = std::string(*folder) + '/' + below;
        lookup.found = isThere(lookup.path);
        if (!lookup.found) continue;
        // The last folder stands for the installation itself; a file found in an earlier one takes
        // its place, and that is reported.
        if (folder != folders.last()) Port_Env::IssueOverrideMessage(name, lookup.path.c_str(), nullptr);
        break;
    }
    return lookup;
}

// Without mustExist the caller gets a path even when no file is there, namely the one tried last.
const char* answer(Port::KeptText function, const Lookup& lookup, bool mustExist) {
    return lookup.found || !mustExist ? Port::keepForThread(function, lookup.path) : nullptr;
}

// "12.1" of "12.1.3"; empty when the text doesn't begin with one or two digits, a dot and a digit.
std::string releaseOf(std::string version) {
    const std::size_t dot = version.find('.');
    // Cuts behind the first digit after the dot: "12.1.3" becomes "12.1" and "12.34" becomes
    // "12.3". "7." stays too short and fails the size check below.
    if (dot != version.npos) version.resize(std::min(dot + 2, version.size()));
    // The test of dot comes first, so front() and back() are never reached for an empty text.
    const bool valid = (dot == 1 || dot == 2) && version.size() == dot + 2 &&
                       UT_STR::IsDigit(version.front()) && UT_STR::IsDigit(version[dot - 1]) &&
                       UT_STR::IsDigit(version.back());
    return valid ? version : std::string();
}

}  // namespace

std::unique_ptr<platform::ChildProcess> Port::startChild(const std::vector<std::string>& arguments,
                                                         platform::ChildProcess::Streams streams) {
    // A child that another thread forks meanwhile would find the environment locked for ever.
    const platform::forks::Pause pause;
    // Holds off PutEnv in other threads until the child has been started.
    const std::lock_guard guard(environment);
    return platform::ChildProcess::start(arguments, streams);
}

// The other overload needs a text it may write to, so it gets a copy, with null turned into an
// empty name. The result comes from getenv and doesn't point into that copy.
const char* Port_Env::GetEnv(const char* name) { return GetEnv(std::string(name ? name : "").data()); }

const char* Port_Env::GetEnv(char* name) {
    const std::lock_guard guard(environment);
    return name ? std::getenv(Port::strdec(name)) : nullptr;
}

const char* Port_Env::GetTrustedEnv(const char* name) {
    const std::lock_guard guard(environment);
    // secure_getenv returns null when the program runs with raised privileges, such as
    // set-user-ID, even if the variable is set.
    return name ? ::secure_getenv(name) : nullptr;
}

int Port_Env::PutEnv(const char* assignment) {
    const std::lock_guard guard(environment);
    return Port::putenv(assignment);
}

int Port_Env::UnsetEnv(const char* name) { return PutEnv((std::string(name ? name : "") + '=').c_str()); }

const char* Port_Env::IsTestMode() {
    static const char* const value = GetEnv("DOR_TEST");
    return value;
}

const char* Port_Env::GetLang() {
    // Runs once, so the warning about an unsupported language appears at most once.
    static const char* const language = findLanguage();
    return language;
}

// Unlike the lookups below, this accepts a null name, reports no override and returns a text of
// its own, which is empty when nothing is found.
Port::StringBase<char> Port_Env::GetFileName(const char* name) {
    if (!name) return {};
    for (const auto& folder : Port::DorvelPath::GetInstance()) {
        const std::string path = std::string(folder) + Port::FileName::GetPathSeparator() + name;
        if (Port::File::exist(path)) return path;
    }
    return {};
}

// The name must not be null, here and in the three methods below, since it is added to a
// std::string.
const char* Port_Env::GetExecFileName(const char* name, bool mustExist) {
    const std::string below = std::string("bin/") + GetPlatformPath() + '/' + name;
    return answer(Port::KeptText::ExecFileName, lookUp(name, below, &Port::File::exist), mustExist);
}

const char* Port_Env::GetDataFileName(const char* name, bool mustExist) {
    return answer(Port::KeptText::DataFileName,
                  lookUp(name, std::string("data/") + name, &Port::File::isfile), mustExist);
}

const char* Port_Env::GetHelpFileName(const char* name, bool mustExist) {
    const auto lookUpIn = [&](const std::string& language) {
        return lookUp(name, "doc/" + language + "/help/" + name + '/' + name + ".map", &Port::File::exist);
    };
    Lookup lookup = lookUpIn(GetLang());
    // Comparing pointers is enough, because findLanguage returns kEnglish or kJapanese themselves.
    // If the English file is missing too, its path replaces the first one in the answer.
    if (!lookup.found && GetLang() != kEnglish) lookup = lookUpIn(kEnglish);
    return answer(Port::KeptText::HelpFileName, lookup, mustExist);
}

const char* Port_Env::GetDocFileName(const char* name, const char* extension, bool mustExist) {
    const std::string below = std::string("doc/") + GetLang() + "/kemhelp/" + name + extension;
    return answer(Port::KeptText::DocFileName, lookUp(name, below, &Port::File::exist), mustExist);
}

void Port_Env::IssueOverrideMessage(const char* name, const char* localFile, const char* note) {
    constexpr const char* variable = "DORVEL_VERBOSE_OVERRIDES";
    static const char* const wish = GetEnv(variable);
    static Port::OverrideMessages messages(wish);
    // The complaint about the variable's value doesn't end the call; takeNext alone decides
    // whether the override is reported.
    if (messages.takeComplaint()) {
        PORT_MESSAGE("Portability")
            .issueStatus("Unrecognized value %s for environment variable %s\n", wish, variable);
    }
    if (!messages.takeNext()) return;
    PORT_MESSAGE("Portability")
        .issueStatus("%sOverriding Dorvel file <%s> with local file <%s>\n",
                     note ? (std::string(note) + " -- ").c_str() : "", name, localFile);
}

bool Port_Env::GetDorvelProductPathName(Port::StringBase<char>& path, Port::StringBase<char>& error,
                                        const char* product, const char* version) {
    // A failure leaves the path empty and the reason in error. Success doesn't touch error, so
    // callers should go by the return value.
    path.Empty();
    const char* userData = GetEnv("APPDATA");
    if (!userData || !*userData) {
        error = "Environment variable $APPDATA is not defined.\n Can't form Dorvel product path.\n";
        return false;
    }
    const std::string release =
        releaseOf(version ? version : std::string(Port::Version::getValue("version")));
    if (release.empty()) {
        error = std::string("Incorrect version specified ") + (version ? version : "") +
                ".\nShould be one or two digits of major release, a dot then one digit of minor release.\n";
        return false;
    }
    path = std::string(userData) + "/Dorvel/" + (product ? product : "Kem") + '/' + release;
    return true;
}
