#include "foundation/portability/detail/Port_CmdLine.h"

#include <algorithm>
#include <cstring>

#include "foundation/portability/detail/TranslatedText.h"
#include "foundation/portability/text/UT_STR.h"

namespace Port {

bool splitCommand(std::string_view command, std::vector<std::string>& words) {
    bool quoted = false;
    bool inWord = false;
    for (const char c : command) {
        if (!quoted && UT_STR::IsSpace(c)) {
            inWord = false;
            continue;
        }
        if (!inWord) words.emplace_back();
        inWord = true;
        if (c == '"') {
            quoted = !quoted;
        } else {
            words.back() += c;
        }
    }
    return !quoted;
}

CmdLine::CmdLine(const char* text) : text_(text ? text : ""), valid_(!text_.empty()) {}

CmdLine::CmdLine(int argc, const char* const argv[]) : valid_(argc > 0 && argv) {
    if (!valid_) return;
    for (int i = 0; i < argc; ++i) {
        list_.emplace_back(argv[i] ? argv[i] : "");
        if (!list_.back().empty()) text_ += list_.back() + ' ';
    }
}

std::string CmdLine::programName() const {
    if (!list_.empty()) return list_[0];
    return {text_.begin(), std::ranges::find_if(text_, UT_STR::IsSpace)};
}

bool CmdLine::needsShell() const {
    if (!list_.empty()) return false;
    if (text_.find_first_of("*?|%") != text_.npos) return true;
    bool doubleQuoted = false;
    bool quoted = false;
    for (const char c : text_) {
        if (c == '"') {
            doubleQuoted = !doubleQuoted;
            quoted = false;
        } else if (doubleQuoted) {
            continue;
        } else if (c == '\'') {
            quoted = !quoted;
        } else if (!quoted && (c == '<' || c == '>')) {
            return true;
        }
    }
    return false;
}

std::vector<std::string> CmdLine::arguments() const {
    if (!list_.empty()) return list_;
    if (needsShell()) return {"/bin/sh", "-c", text_};
    std::vector<std::string> words;
    splitCommand(text_, words);
    return words;
}

std::wstring runFailure(const CmdLine& command, int error) {
    constexpr const char* kApplication = "Portability";
    if (!command.isValid()) return translatedText(kApplication, "Invalid command line.", {});
    const std::string program = command.programName();
    if (error == 0) return translatedText(kApplication, "%s: unknown error occurred.", {program});
    if (const char* const reason = ::strerrordesc_np(error)) {
        return translatedText(kApplication, "%s: %s", {program, reason});
    }
    return translatedText(kApplication, "%s: Error code %ld.", {program, error});
}

}  // namespace Port
