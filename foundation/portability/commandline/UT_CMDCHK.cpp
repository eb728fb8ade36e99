/*
 * Matches a command line against the forms of a usage template and tells the user what is wrong.
 * chkargs() first looks for a request for help, then tries the forms in turn and leaves the first
 * match in the caller's UT_ARGINFO. A failure goes to giveUsage() with its reason, ahead of the
 * usage line. The struct is emptied at the start of a check, so it can be used again.
 */
#include "foundation/portability/commandline/UT_CMDCHK.h"

#include <algorithm>

#include "foundation/portability/detail/CommandLineMatch.h"
#include "foundation/portability/detail/TranslatedText.h"
#include "foundation/portability/files/Port_Version.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/UT_STR.h"

namespace {

// The limit itself is allowed: 32767 words are matched, 32768 are refused before a form is tried.
constexpr int kMostWords = 32767;

bool asksForHelp(const std::string& word) {
    return std::ranges::any_of(std::initializer_list<const char*>{"-help", "-h", "-?"},
                               [&](const char* help) { return UT_STR::ICompare(word.c_str(), help) == 0; });
}

// Looks at the outermost parts only, so a variable inside [ ] or { } doesn't make a form need
// arguments.
bool needsArguments(const Port::UsageForm& form) {
    return std::ranges::any_of(form.arguments, [](const Port::UsagePart& part) {
        return part.as<Port::UsageVariable>() || part.as<Port::UsageKeywords>();
    });
}

// Puts the match of the first form that fits into `info`, else the problem of the one that went furthest,
// if there is any.
bool matchForms(const std::vector<std::string>& words, const std::vector<Port::UsageForm>& forms,
                UT_ARGINFO& info, std::wstring& problem) {
    // Below zero, so that a form that understood no word at all can still supply the problem.
    int furthest = -1;
    for (const Port::UsageForm& form : forms) {
        Port::CommandLineMatch match = Port::matchCommandLine(words, form);
        if (match.problem.empty()) {
            info.switches = std::move(match.switches);
            info.arguments = std::move(match.arguments);
            return true;
        }
        // A tie keeps the earlier form: with 2, 5 and 5 words understood, the second form's
        // problem is told.
        if (match.understood > furthest) {
            furthest = match.understood;
            problem = std::move(match.problem);
        }
    }
    return false;
}

}  // namespace

UT_CMDCHK::UT_CMDCHK(const char* program, const char* version)
    : program_(program ? program : ""), version_(version ? version : "") {}

bool UT_CMDCHK::chkargs(int argc, const char* const* argv, const UT_CMDOPCODES& opcodes, UT_ARGINFO& info) {
    info.switches.clear();
    info.arguments.clear();
    info.error = info.gaveUsage = false;
    std::vector<std::string> words;
    for (int i = 0; i < argc; ++i) words.emplace_back(argv[i] ? argv[i] : "");

    const auto& forms = opcodes.getinfo().forms;
    // Only the first word can ask for help. Without forms all_of() is true, so an empty command
    // line then gets the usage too.
    if (words.empty() ? std::ranges::all_of(forms, needsArguments) : asksForHelp(words[0])) {
        // Set even when quiet, so that the caller can tell a request for help from a command line
        // that fits.
        info.gaveUsage = true;
        if (!quiet_) giveUsage(opcodes, nullptr);
        return true;
    }
    std::wstring problem;
    if (argc > kMostWords) {
        info.error = true;
        problem =
            Port::translatedText("Portability", "Too many arguments.  The limit is %d.\n", {kMostWords});
    } else {
        info.error = !matchForms(words, forms, info, problem);
    }
    if (info.error && !quiet_) {
        info.gaveUsage = true;
        giveUsage(opcodes, &problem);
    }
    return !info.error;
}

std::unique_ptr<UT_CMDARGS> UT_CMDCHK::chkargs(int argc, const char* const* argv,
                                               const UT_CMDOPCODES& opcodes) {
    std::unique_ptr<UT_CMDARGS> arguments(new UT_CMDARGS);
    chkargs(argc, argv, opcodes, arguments->getinfo());
    return arguments;
}

void UT_CMDCHK::giveUsage(const UT_CMDOPCODES& opcodes, const std::wstring* problem) const {
    if (!program_.empty() && !version_.empty()) Port::Version::init(program_.c_str(), version_.c_str());
    // A null `problem` means that help was asked for. An empty one means that there was no form to
    // match, so no reason is known.
    if (problem && handler_) {
        handler_->CommandLineError(problem->empty() ? nullptr : problem->c_str());
    } else if (problem && problem->empty()) {
        PORT_MESSAGE("Portability").issueError("Command line error: UNKNOWN error.\n");
    } else if (problem) {
        PORT_MESSAGE("Portability").issueError("Command line error: %z\n", *problem);
    }
    PORT_MESSAGE("Portability").issueStatus("%s\n", opcodes.usage());
}
