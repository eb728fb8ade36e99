// How programs read their command line when they start.
#include <algorithm>
#include <optional>
#include <span>

#include "foundation/portability/commandline/UT_CMDARGS.h"
#include "foundation/portability/commandline/UT_CMDCHK.h"
#include "foundation/portability/commandline/UT_CMDFILE.h"
#include "foundation/portability/detail/CommandLineWord.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/files/Port_PathList.h"
#include "foundation/portability/files/Port_Version.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/UT_STR.h"

namespace {

using Port::File;
using Port::Stream;
using Words = std::span<const char* const>;

constexpr std::size_t kLongestProgramName = 75;

// What an installation says about a program, beside the line that the template makes.
class HelpFiles {
public:
    HelpFiles(const char* fmtstr, unsigned short flags)
        : program_(fmtstr ? fmtstr : ""), installed_(!(flags & UT_CMDARGS::kNoInstallation)) {
        // The program's name is the template's first word without a Windows ending. A mark that
        // isn't found gives npos, the largest value, so it drops out of the minimum: for
        // "other.exe <a>" the candidates are 9, 5, 13 and 75, and "other" remains.
        program_.resize(
            std::min({program_.find(' '), program_.find(".exe"), program_.size(), kLongestProgramName}));
    }

    const std::string& program() const { return program_; }

    // These answer null when there is none.
    Stream* open() const { return openFirst("base/msgs/", "data/"); }
    Stream* openFor(std::string architecture) const {
        // It comes from the command line and must not lead out of the installation.
        if (architecture.find_first_of("/\\") != architecture.npos || architecture == "..") return nullptr;
        // The parameter is a copy, so lowering it in place leaves the user's word as it was typed.
        // "Arch1" thus finds the folder arch1.
        UT_STR::Lower(architecture.data());
        return openFirst(architecture + "/msgs/", architecture + "/data/");
    }

private:
    // The place is the outer loop and the folder the inner one, so a file in the user's language
    // wins over one in the data folder, even if the latter lies in an earlier folder of the path.
    // Whoever gets the stream has to close it; print() does.
    Stream* openFirst(const std::string& messages, const std::string& data) const {
        if (!installed_) return nullptr;
        for (const std::string& place : {messages + Port_Env::GetLang() + '/', data}) {
            for (const auto& folder : Port::DorvelPath::GetInstance()) {
                const std::string path = std::string(folder) + '/' + place + program_ + ".usg";
                if (File::exist(path)) return File::open(path, Stream::Read, false);
            }
        }
        return nullptr;
    }

    std::string program_;
    bool installed_;
};

// Takes over the stream and closes it at the end.
void print(Stream* usage) {
    PORT_MESSAGE("Portability").issueStatus(" \n");
    // Both conditions are needed: an empty line in the middle gives no characters but isn't the
    // end, and a last line without a line break has characters although the end is reached.
    for (std::string line; usage->readline(line) > 0 || !usage->geteof();) {
        // The line is passed as an argument, not as the format, so a percent sign in a help file
        // is printed as it stands.
        PORT_MESSAGE("Portability").issueStatus("%s\n", line);
    }
    File::close(usage);
}

// Behind the switch for help may stand an architecture, which may have a file of its own.
void giveHelp(const HelpFiles& files, Words words, bool error, void (*showUsage)()) {
    // The program's name is gone already, so words[0] is the switch for help and words[1] the
    // architecture. On a wrong command line words[1] can be anything; it is tried all the same,
    // but the message below is left out then, as the user asked for no architecture.
    Stream* usage = words.size() >= 2 ? files.openFor(words[1]) : nullptr;
    if (!usage && words.size() >= 2 && !error) {
        PORT_MESSAGE("Portability")
            .issueStatus(
                "There is no %s architecture specific help available for %s.  The architecture independent "
                "help is instead provided below.\n",
                words[1], files.program());
    }
    if (!usage) usage = files.open();
    if (usage) {
        print(usage);
    } else if (showUsage) {
        showUsage();
    }
}

// A topic is a matter for the program's own function alone, and the help file is for a request
// without one.
void giveHelpOnTopic(const HelpFiles& files, Words words, void (*showUsage)(const char*)) {
    if (words.size() >= 2) {
        if (showUsage) showUsage(words[1]);
    } else if (Stream* const usage = files.open()) {
        print(usage);
    }
}

UT_ARGINFO readCommandLine(int argc, const char* const* argv, const char* fmtstr, unsigned short flags,
                           UT_CMDCHK check, const auto& giveHelp) {
    UT_ARGINFO info;
    // Taken before the words are changed, so that it still has the program's name and "-f FILE" as
    // typed.
    info.commandLine = Port::commandLineOf(argc, argv);
    Words words(argv, static_cast<std::size_t>(std::max(argc, 0)));
    if (!(flags & UT_CMDARGS::kNoProgramName) && !words.empty()) words = words.subspan(1);
    // Lives outside the block because the words point into it until the help has been given.
    std::optional<UT_CMDFILE> expanded;
    if (!(flags & UT_CMDARGS::kNoCommandFiles) && !words.empty()) {
        expanded.emplace(static_cast<int>(words.size()), words.data());
        words = Words(expanded->getargv(), static_cast<std::size_t>(expanded->getargc()));
    }
    if (!(flags & UT_CMDARGS::kNoInstallation)) Port::DorvelPath::GetInstance();

    check.chkargs(static_cast<int>(words.size()), words.data(), UT_CMDOPCODES(fmtstr), info);
    // Sets the error but not gaveUsage, so a command file that can't be read doesn't by itself
    // bring up the help.
    if (expanded && !expanded->loadstat()) info.error = true;
    if (info.gaveUsage) giveHelp(words, info.error);
    return info;
}

// The function holds a copy of the files object, so it doesn't depend on the temporary that the
// constructors pass.
auto helpFrom(const HelpFiles& files, void (*showUsage)()) {
    return [=](Words words, bool error) { giveHelp(files, words, error, showUsage); };
}

}  // namespace

UT_CMDARGS::UT_CMDARGS(int argc, const char* const* argv, const char* fmtstr, void (*showUsage)(),
                       unsigned short flags)
    : UT_CMDARGS(argc, argv, fmtstr, nullptr, showUsage, flags) {}

UT_CMDARGS::UT_CMDARGS(int argc, const char* const* argv, const char* fmtstr,
                       std::unique_ptr<Port::CmdargErrHandler> handler, void (*showUsage)(),
                       unsigned short flags)
    : info_(readCommandLine(argc, argv, fmtstr, flags, UT_CMDCHK(std::move(handler)),
                            helpFrom(HelpFiles(fmtstr, flags), showUsage))) {}

UT_CMDARGS::UT_CMDARGS(const char* program, const char* version, int argc, const char* const* argv,
                       const char* fmtstr, void (*showUsage)(), unsigned short flags)
    : info_(readCommandLine(argc, argv, fmtstr, flags, UT_CMDCHK(program, version),
                            helpFrom(HelpFiles(fmtstr, flags), showUsage))) {
    introduce(program, version);
}

UT_CMDARGS::UT_CMDARGS(int argc, const char* const* argv, const char* program, const char* version,
                       const char* fmtstr, void (*showUsage)(const char* topic), unsigned short flags)
    : info_(readCommandLine(argc, argv, fmtstr, flags, UT_CMDCHK(program, version), [&](Words words, bool) {
          giveHelpOnTopic(HelpFiles(fmtstr, flags), words, showUsage);
      })) {
    introduce(program, version);
}

UT_CMDARGS::UT_CMDARGS(int argc, const char* const* argv, const char* fmtstr, unsigned short flags,
                       const HelpFunction& giveHelp)
    : info_(readCommandLine(argc, argv, fmtstr, flags, UT_CMDCHK(), giveHelp)) {}

// Needs info_ complete, so the constructors call it in their bodies. After help it stays silent,
// since the checker was given the same program and version and the release then stands before the
// usage already. The template must know "-intstyle" for a user to be able to give it.
void UT_CMDARGS::introduce(const char* program, const char* version) const {
    if (program && version && !gaveusage() && !findsw("-intstyle")) Port::Version::init(program, version);
}
