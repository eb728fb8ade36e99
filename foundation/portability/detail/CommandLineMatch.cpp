/*
 * Matches the words of a command line with a usage form and collects the switches and arguments
 * found, or the text of a problem. Matcher makes two passes: the first takes the form's switches
 * with their arguments wherever they stand and marks those words as taken, the second matches the
 * remaining words in order with the form's arguments. Both share next_, the word at hand, which
 * accept moves past the taken words. The count of understood words tells an option that is absent
 * from one that began to fit and then failed.
 */
#include "foundation/portability/detail/CommandLineMatch.h"

#include <algorithm>
#include <optional>
#include <span>
#include <utility>

#include "foundation/portability/detail/CommandLineWord.h"
#include "foundation/portability/detail/TranslatedText.h"
#include "foundation/portability/text/UT_STR.h"

namespace Port {
namespace {

bool hasExtension(std::string_view file) {
    // Only a dot in the last part of the path counts: "v1.2/data" has no extension, "v1/data.txt"
    // has one.
    const auto dot = file.find_last_of("./\\");
    return dot != file.npos && file[dot] == '.';
}

bool endsWith(const std::string& file, const std::string& extension) {
    return file.size() >= extension.size() &&
           UT_STR::ICompare(file.c_str() + file.size() - extension.size(), extension.c_str()) == 0;
}

// The file that the word means; nothing when its extension is not one of the variable's.
std::optional<std::string> fileFor(const UsageVariable& variable, const std::string& word) {
    if (!variable.defaultExtension.empty()) {
        // With the default ".dat", "a" becomes "a.dat", while "a.b" contains the first character
        // of the default and stays as it is.
        return word.find(variable.defaultExtension[0]) == word.npos ? word + variable.defaultExtension : word;
    }
    if (variable.extensions.empty()) return word;
    // With ".run" and ".cfg" allowed, "a" becomes "a.run", "a.CFG" is taken as it stands and
    // "a.txt" is refused.
    if (!hasExtension(word)) return word + variable.extensions[0];
    const auto fits = [&](const std::string& extension) { return endsWith(word, extension); };
    return std::ranges::any_of(variable.extensions, fits) ? std::optional(word) : std::nullopt;
}

bool contains(const std::vector<std::string>& texts, const std::string& text) {
    return std::ranges::find(texts, text) != texts.end();
}

bool mayBeLeftOut(const UsagePart& part) { return part.as<UsageOption>() || part.as<UsageSwitch>(); }

// Takes the words that belong to switches first, wherever they stand, then matches the rest in order.
//
// A function that matches answers false, and the reason is the problem, when the words don't fit. Has it
// understood none of them, the next word is still the same.
class Matcher {
public:
    Matcher(const std::vector<std::string>& words, const UsageForm& form)
        : words_(words), form_(form), taken_(words.size()) {}

    CommandLineMatch match() {
        // A problem found by either pass stops here, so the message about a word left over doesn't
        // replace it.
        if (matchSwitches() && matchAll(form_.arguments) && !atEnd()) {
            fail("Unexpected argument[%d] \"%s\" found.\n", next_ + 1, word());
        }
        return std::move(result_);
    }

    bool operator()(const UsageVariable& variable);
    bool operator()(const UsageKeywords& keywords);
    bool operator()(const UsageOption& option) { return matchAll(option.parts); }
    bool operator()(const UsageRepeat& repeat);
    bool operator()(const UsageSwitch& part);

private:
    bool matchSwitches();
    bool matchFormSwitch();
    bool matchBundle();
    bool matchAll(const UsageParts& parts);
    bool matchOptions(std::span<const UsagePart> options);

    bool atEnd() const { return next_ == static_cast<int>(words_.size()); }
    const std::string& word() const { return words_[next_]; }
    bool atArgument() const { return !atEnd() && !looksLikeSwitch(word()); }
    bool giveOnce(const UsageSwitch& part, const std::string& name);
    bool checkRange(const std::string& name, const UsageVariable::Range& range);
    bool refuseExtension(const std::string& valid);
    void acceptArgument(const std::string& text, std::optional<std::string> name, bool inRange);
    void accept();
    bool fail(const char* format, const auto&... values) {
        result_.problem = translatedText("Portability", format, {values...});
        return false;
    }

    const std::vector<std::string>& words_;
    const UsageForm& form_;
    std::vector<bool> taken_;
    int next_ = 0;
    // Pointers into the form, so that all names of a switch count as the same one.
    std::vector<const UsageSwitch*> given_;
    const UsageSwitch* switch_ = nullptr;  // the one whose arguments are matched
    std::string switchName_;               // as it was given
    CommandLineMatch result_;
};

bool Matcher::matchSwitches() {
    while (!atEnd()) {
        if (atArgument()) {
            ++next_;
        } else if (!matchFormSwitch()) {
            return false;
        }
    }
    // Back to the first word that no switch took, or to the end if none is left. In "a -o b c",
    // where -o takes one argument, a and c remain: next_ returns to 0, and accept later moves it
    // from 0 straight to 3.
    next_ = static_cast<int>(std::ranges::find(taken_, false) - taken_.begin());
    return true;
}

bool Matcher::matchFormSwitch() {
    for (const UsageSwitch& part : form_.switches) {
        if (contains(part.names, word())) return (*this)(part);
    }
    return matchBundle();
}

// "-ab" for "-a -b".
bool Matcher::matchBundle() {
    const std::string& bundle = word();
    // matchFormSwitch has compared the whole word already, so a single letter such as "-x" is
    // unknown here.
    if (bundle.size() <= 2) return fail("Switch \"%s\" is not allowed.\n", bundle);
    for (const char letter : bundle.substr(1)) {
        const std::string name{bundle[0], letter};
        const auto fits = [&](const UsageSwitch& part) {
            return part.arguments.empty() && contains(part.names, name);
        };
        const auto part = std::ranges::find_if(form_.switches, fits);
        if (part == form_.switches.end()) return fail("Switch \"%s\" is not allowed.\n", bundle);
        if (!giveOnce(*part, name)) return false;
        // Each letter gets an entry of its own with the index of the shared word: "-ab" at index 3
        // gives -a and -b, both at 3.
        result_.switches.emplace_back(name, next_);
    }
    accept();
    return true;
}

bool Matcher::operator()(const UsageSwitch& part) {
    // giveOnce comes last because it records the switch as given, which must not happen when the
    // word is another one.
    if (atEnd() || !contains(part.names, word()) || !giveOnce(part, word())) return false;
    // A switch may stand among the arguments of another, so the outer one is put back afterwards.
    const auto outerSwitch = std::exchange(switch_, &part);
    const auto outerName = std::exchange(switchName_, word());
    // Recorded before its arguments are matched, since acceptArgument adds them to the last switch
    // recorded, and before accept, which moves word() on.
    result_.switches.emplace_back(word(), next_);
    accept();
    const bool matched = matchAll(part.arguments);
    switch_ = outerSwitch;
    switchName_ = outerName;
    return matched;
}

bool Matcher::giveOnce(const UsageSwitch& part, const std::string& name) {
    if (!part.repeatable && std::ranges::find(given_, &part) != given_.end()) {
        return fail("Switch \"%s\" is excluded or already used.\n", name);
    }
    given_.push_back(&part);
    return true;
}

bool Matcher::matchAll(const UsageParts& parts) {
    for (auto part = parts.begin(); part != parts.end();) {
        // Neighbouring options and switches are matched as a group: [a] [-s] <b> gives the group
        // of a and -s, then b alone.
        const auto end = std::find_if_not(part, parts.end(), mayBeLeftOut);
        if (end != part) {
            if (!matchOptions({part, end})) return false;
            part = end;
        } else if (!(part++)->visit(*this)) {
            return false;
        }
    }
    return true;
}

// Options in a row: in their order, but switches may stand anywhere between them.
bool Matcher::matchOptions(std::span<const UsagePart> options) {
    std::vector<bool> done(options.size());
    for (std::size_t i = 0; i < options.size();) {
        const int before = result_.understood;
        // Failing without having understood a word means that the option is left out; failing
        // after some means that it was begun and is wrong.
        if (!done[i] && !options[i].visit(*this) && result_.understood != before) return false;
        result_.problem.clear();
        const bool matched = result_.understood != before;
        const auto* const part = options[i].as<UsageSwitch>();
        // A repeatable switch stays open for another turn.
        if (matched) done[i] = !(part && part->repeatable);
        // After a switch, the options passed over get another chance: with [a] [-s] and the words
        // "-s x", a doesn't fit -s, the switch does, and then a takes x. Any other option moves on
        // instead, which keeps the order. Each return to 0 has used up a word, so the loop ends.
        i = matched && part ? 0 : i + 1;
    }
    return true;
}

bool Matcher::operator()(const UsageRepeat& repeat) {
    while (atArgument()) {
        const int before = result_.understood;
        if (!matchAll(repeat.parts)) return false;
        // If the parts are all options, a round may understand nothing; without this the loop
        // would never end.
        if (result_.understood == before) break;
    }
    return true;
}

bool Matcher::operator()(const UsageVariable& variable) {
    if (!atArgument()) {
        if (!switch_) return fail("Argument <%s> must be specified.\n", variable.name);
        return fail("Argument <%s> must be specified for the switch \"%s\".\n", variable.name,
                    switch_->names.back());
    }
    if (variable.range && !checkRange(variable.name, *variable.range)) return false;
    const auto file = fileFor(variable, word());
    if (!file) return refuseExtension(joined(variable.extensions));
    acceptArgument(*file, variable.name, variable.range.has_value());
    return true;
}

bool Matcher::checkRange(const std::string& name, const UsageVariable::Range& range) {
    const int place = next_ + 1;
    if (!isNumber(word())) {
        if (!switch_) {
            return fail("Expecting an integer value for argument[%d] <%s> .  \"%s\" is invalid.\n", place,
                        name, word());
        }
        return fail(
            "Expecting an integer value for argument[%d] <%s> of the switch \"%s\".  \"%s\" is invalid.\n",
            place, name, switchName_, word());
    }
    const std::int32_t number = numberOf(word());
    if (number >= range.minimum && number <= range.maximum) return true;
    if (!switch_) {
        return fail("Argument[%d] <%s> is not in range.  It must be between %d and %d.\n", place, name,
                    range.minimum, range.maximum);
    }
    return fail("Argument[%d] <%s> is not in range for the switch \"%s\". It must be between %d and %d.\n",
                place, name, switchName_, range.minimum, range.maximum);
}

bool Matcher::refuseExtension(const std::string& valid) {
    if (!switch_) {
        return fail(
            "Argument \"%s\" has an invalid extension.  The valid extension is \"%s\".  If your file name "
            "has more than one \".\" in it you must explicitly enter the full file name with its "
            "extension.\n",
            word(), valid);
    }
    return fail(
        "Argument \"%s\" has an invalid extension for the switch \"%s\". The valid extension is \"%s\".  If "
        "your file name has more than one \".\" in it you must explicitly enter the full file name with its "
        "extension.\n",
        word(), switchName_, valid);
}

bool Matcher::operator()(const UsageKeywords& keywords) {
    const std::string all = keywords.joined(true);
    // Only the end is checked, not atArgument, so a keyword may look like a switch.
    if (atEnd()) return fail("Missing a keyword argument.  You must specify: \"%s\".\n", all);
    if (std::ranges::find(keywords.words, word(), &UsageKeywords::Word::text) == keywords.words.end()) {
        // switch_ is set only while its arguments are matched, so there is a last one to look at.
        // The comparison by address asks whether these very keywords are it.
        if (switch_ && switch_->arguments.back().as<UsageKeywords>() == &keywords) {
            return fail(
                "Switch \"%s\" has invalid value. Argument[%d] \"%s\" needs to match one of these keywords: "
                "\"%s\".\n",
                switchName_, next_ + 1, word(), all);
        }
        return fail("Argument[%d] \"%s\" needs to match one of these keywords: \"%s\".\n", next_ + 1, word(),
                    all);
    }
    acceptArgument(word(), std::nullopt, false);
    return true;
}

void Matcher::acceptArgument(const std::string& text, std::optional<std::string> name, bool inRange) {
    // A switch's argument gets a number whenever it reads as one, another argument only when its
    // variable has a range: "7" after a switch carries 7, but as a plain argument without a range
    // just its text.
    const bool numeric = inRange || (switch_ && isNumber(text));
    UT_CMDARGINFO argument(text, std::move(name), numeric ? std::optional(numberOf(text)) : std::nullopt,
                           next_);
    if (switch_) {
        result_.switches.back().add(std::move(argument));
    } else {
        result_.arguments.push_back(std::move(argument));
    }
    // Comes last, because the argument's index had to be read from next_ before it moves.
    accept();
}

void Matcher::accept() {
    taken_[next_] = true;
    ++result_.understood;
    while (!atEnd() && taken_[next_]) ++next_;
}

}  // namespace

CommandLineMatch matchCommandLine(const std::vector<std::string>& words, const UsageForm& form) {
    return Matcher(words, form).match();
}

}  // namespace Port
