/*
 * Splits a command line into words, hands them out as a null-terminated array and renumbers device
 * positions among them. The words live in words_, and pointers_ is only a view of them that
 * getCommands() builds anew at each call. A pointer taken earlier must therefore not be used once
 * words were added or replaced.
 */
#include "cable/support/commands/CommandSet.h"

#include <algorithm>

#include "cable/support/exception/TamborException.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/UT_STR.h"
#include "platform/bytes/Letters.h"

namespace DorCommNS {
namespace {

constexpr std::string_view kWordEnds = " \t\r\n\"";

}  // namespace

CommandSet::CommandSet(std::int32_t capacity) {
    // A negative capacity would turn into a huge size in the cast, and reserve() would throw.
    words_.reserve(static_cast<std::size_t>(std::max(capacity, 1)));
}

std::unique_ptr<CommandSet> CommandSet::string2CommandSet(const char* line) {
    std::string_view rest = line ? line : "";
    if (rest.empty() || rest[0] == '#') return nullptr;
    auto set = std::make_unique<CommandSet>();
    for (bool isFirst = true; !rest.empty(); isFirst = false) {
        // Without a further delimiter the word reaches to the end of the line, so `end` can be
        // npos only after the search for a closing quotation mark.
        std::size_t end = std::min(rest.find_first_of(kWordEnds), rest.size());
        const bool isQuoted = end < rest.size() && rest[end] == '"';
        if (isQuoted) {
            // Text directly before the quotation mark is dropped: lost"kept"next gives the words
            // kept and next.
            rest.remove_prefix(end + 1);
            end = rest.find('"');
        }
        if (end == rest.npos) {
            PORT_MESSAGE("Pel").issueInfo("Missing closing quotation mark %s.\n", std::string(rest));
            throw DataMismatchException(PORT_ORIGIN("Pel"));
        }
        // A run of blanks gives empty pieces, which are skipped except at the start of the line.
        // An empty quotation never adds a word.
        if (end > 0 || (isFirst && !isQuoted)) set->words_.emplace_back(rest.substr(0, end));
        // The delimiter goes too, but at the end of the line there is none, and remove_prefix()
        // must not exceed the size.
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return set->words_.empty() ? nullptr : std::move(set);
}

void CommandSet::resetCommand(std::int32_t index, const char* text) {
    if (!getCommand(index)) throw OutOfRangeException(PORT_ORIGIN("Pel"));
    words_[static_cast<std::size_t>(index)] = text ? text : "";
}

const char* const* CommandSet::getCommands() {
    pointers_.clear();
    for (const std::string& word : words_) pointers_.push_back(word.c_str());
    pointers_.push_back(nullptr);
    return pointers_.data();
}

const char* CommandSet::getCommand(std::int32_t index) const {
    return index >= 0 && index < getNumberCommands() ? words_[static_cast<std::size_t>(index)].c_str()
                                                     : nullptr;
}

void CommandSet::printCommands(bool asInfo) const {
    if (!asInfo) return;
    std::string line;
    for (const std::string& word : words_) line += word + ' ';
    PORT_MESSAGE("Pel").issueInfo("Command: %s\n", line);
}

// Changes the words in place, so those before a refused one keep their new numbers: decrementing
// "-p 2 0 4" leaves 1, 0, 4.
bool CommandSet::addToPositions(int step) {
    bool isPosition = false;
    for (std::string& word : words_) {
        if (word.starts_with('-')) {
            isPosition =
                platform::equalWithoutCase(word, "-p") || platform::equalWithoutCase(word, "-position");
            continue;
        }
        if (!isPosition) continue;
        const std::int64_t position = UT_STR::AToI(word.c_str());
        // A 0 may also come from a word that is no number, and its first character tells which
        // message fits.
        if (position == 0 && step < 0) {
            PORT_MESSAGE("Pel").issueInfo(platform::isDigit(word[0])
                                              ? "Position should start from 1.\n"
                                              : "Expect an integer after -p|-position.\n");
            return false;
        }
        word = std::to_string(position + step);
    }
    return true;
}

}  // namespace DorCommNS
