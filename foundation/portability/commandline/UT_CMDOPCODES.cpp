/*
 * Holds a usage template in parsed form and writes it out in two ways: as the usage line for the
 * user and as a list of opcodes for the template's author. The constructor has the text parsed
 * into info_ and reports the faults; usage() and dumpops() only read the result. Each output has a
 * visitor with one call operator for each kind of part, which goes down into nested parts by
 * visiting them with itself. What is hidden is missing from the usage line but stays in the list,
 * marked as secret.
 */
#include "foundation/portability/commandline/UT_CMDOPCODES.h"

#include "foundation/portability/detail/UsageTemplate.h"
#include "foundation/portability/messages/Port_MsgManData.h"

namespace Port {
namespace {

// The parts as the user reads them. What is hidden is the empty text.
class UsageText {
public:
    std::string of(const UsageParts& parts) const {
        std::string text;
        for (const UsagePart& part : parts) append(text, part.visit(*this));
        return text;
    }
    std::string of(const std::vector<UsageSwitch>& switches) const {
        std::string text;
        for (const UsageSwitch& part : switches) append(text, (*this)(part));
        return text;
    }

    // At most one suffix is shown, a range before extensions before a default extension. The range
    // is written from its numbers, so <m:-5,+5> reads <m:-5,5>.
    std::string operator()(const UsageVariable& variable) const {
        if (variable.hidden) return "";
        std::string text = '<' + variable.name;
        if (const auto& range = variable.range) {
            text += ':' + std::to_string(range->minimum) + ',' + std::to_string(range->maximum);
        } else if (!variable.extensions.empty()) {
            text += '[' + joined(variable.extensions) + ']';
        } else if (!variable.defaultExtension.empty()) {
            text += '<' + variable.defaultExtension + '>';
        }
        return text + '>';
    }
    std::string operator()(const UsageKeywords& keywords) const { return keywords.joined(false); }
    std::string operator()(const UsageOption& option) const { return bracketed('[', option.parts, ']'); }
    std::string operator()(const UsageRepeat& repeat) const { return bracketed('{', repeat.parts, '}'); }
    // A hidden switch takes its arguments and the switches nested in it along, as they are never
    // visited.
    std::string operator()(const UsageSwitch& part) const {
        if (part.hidden) return "";
        std::string text = joined(part.names);
        append(text, of(part.arguments));
        return part.repeatable ? '{' + text + '}' : '[' + text + ']';
    }

private:
    // Puts a blank only between two texts that aren't empty, so a hidden part leaves no double
    // blank behind.
    static void append(std::string& text, const std::string& more) {
        if (!text.empty() && !more.empty()) text += ' ';
        text += more;
    }
    // Hidden as a whole when it begins with something hidden.
    std::string bracketed(char open, const UsageParts& parts, char close) const {
        // [&<y> <z>] therefore shows nothing, rather than [<z>]. The test for empty parts has to
        // come first, because front() needs an element.
        if (!parts.empty() && parts.front().visit(*this).empty()) return "";
        return open + of(parts) + close;
    }
};

// The parts as a list of opcodes, each of them and each operand on a line of its own.
class OpcodeList {
public:
    const std::vector<std::string>& lines() const { return lines_; }

    // `parts` may be arguments or switches; the overloads of addAll() tell them apart.
    void add(const char* begin, const auto& parts, const char* end) {
        lines_.emplace_back(begin);
        addAll(parts);
        lines_.emplace_back(end);
    }

    void operator()(const UsageVariable& variable) {
        if (variable.hidden) lines_.emplace_back("OP_SECRETARG");
        lines_.emplace_back("OP_VAR");
        addLiteral(variable.name);
        if (const auto& range = variable.range) {
            // Operands count as lines as well: <n:1,16> takes eight, from OP_VAR, OP_LITERAL, n
            // and OP_RANGE to two OP_NUMBER lines, each followed by its number.
            lines_.insert(lines_.end(), {"OP_RANGE", "OP_NUMBER", std::to_string(range->minimum), "OP_NUMBER",
                                         std::to_string(range->maximum)});
        } else if (!variable.extensions.empty()) {
            lines_.emplace_back("OP_SUFFIX");
            addLiteral(joined(variable.extensions));
        } else if (!variable.defaultExtension.empty()) {
            lines_.emplace_back("OP_VARSUFFIX");
            // Only the opening '<' is kept as a mark: <f<.x>> gives the operand <.x.
            addLiteral('<' + variable.defaultExtension);
        }
    }
    void operator()(const UsageKeywords& keywords) {
        lines_.emplace_back("OP_KEY");
        for (const auto& word : keywords.words) {
            // The mark belongs to the one word after it; the other words of the same list stay
            // visible.
            if (word.hidden) lines_.emplace_back("OP_SECRETARG");
            addLiteral(word.text);
        }
        lines_.emplace_back("OP_ENDKEY");
    }
    void operator()(const UsageOption& option) { add("OP_OPTION", option.parts, "OP_ENDOPTION"); }
    void operator()(const UsageRepeat& repeat) { add("OP_REPEAT", repeat.parts, "OP_ENDREPEAT"); }
    void operator()(const UsageSwitch& part) {
        // A switch inside another part is wrapped as an option of its own. Its OP_REPEAT, if there
        // is one, has no closing opcode: OP_ENDSWITCH ends both.
        if (part.nested) lines_.emplace_back("OP_OPTION");
        lines_.emplace_back(part.hidden ? "OP_SECRETSW" : "OP_SWITCH");
        if (part.repeatable) lines_.emplace_back("OP_REPEAT");
        lines_.emplace_back("OP_KEY");
        for (const std::string& name : part.names) addLiteral(name);
        add("OP_ENDKEY", part.arguments, "OP_ENDSWITCH");
        if (part.nested) lines_.emplace_back("OP_ENDOPTION");
    }

private:
    void addAll(const UsageParts& parts) {
        for (const UsagePart& part : parts) part.visit(*this);
    }
    void addAll(const std::vector<UsageSwitch>& switches) {
        for (const UsageSwitch& part : switches) (*this)(part);
    }
    void addLiteral(const std::string& text) {
        lines_.emplace_back("OP_LITERAL");
        lines_.push_back(text);
    }

    std::vector<std::string> lines_;
};

// Where each form begins in a list of opcodes.
std::vector<int> list(OpcodeList& opcodes, const std::vector<UsageForm>& forms, auto UsageForm::*member) {
    std::vector<int> offsets;
    for (const UsageForm& form : forms) {
        // Taken before add(), so the offset is the index of the form's OP_GROUP line. A first
        // group without parts takes two lines, and the second then begins at 2.
        offsets.push_back(static_cast<int>(opcodes.lines().size()));
        opcodes.add("OP_GROUP", form.*member, "OP_ENDGROUP");
    }
    return offsets;
}

void show(const char* title, const OpcodeList& opcodes) {
    PORT_MESSAGE("Portability").issueStatus("%s", title);
    // The line is passed as an operand and not as the format, so a '%' in a name is printed as it
    // stands.
    for (const std::string& line : opcodes.lines()) PORT_MESSAGE("Portability").issueStatus("%s\n", line);
}

// Without a handler the first fault ends the process.
void report(const UsageFault& fault, const char* text, CmdargErrHandler* handler) {
    if (handler) return handler->TemplateError(fault.message.c_str());
    PORT_MESSAGE("Portability")
        .issueFatal(19, "%s  Error at fmtstr[%d]=\"%c\".  fmtstr = \"%s\"\n", fault.message,
                    static_cast<int>(fault.position), *text ? text[fault.position] : ' ', text);
}

}  // namespace

CmdargErrHandler::~CmdargErrHandler() = default;

}  // namespace Port

UT_CMDOPCODES::UT_CMDOPCODES(const char* fmtstr) : UT_CMDOPCODES(fmtstr, nullptr) {}

// The handler lives only until construction ends; it hears of faults in the template and of
// nothing later. A null template is read as an empty one.
UT_CMDOPCODES::UT_CMDOPCODES(const char* fmtstr, std::unique_ptr<Port::CmdargErrHandler> handler) {
    const char* const text = fmtstr ? fmtstr : "";
    std::vector<Port::UsageFault> faults;
    info_ = std::make_unique<UT_OPCODEINFO>(Port::parseUsageTemplate(text, faults));
    for (const Port::UsageFault& fault : faults) Port::report(fault, text, handler.get());
}

// Defined here because the header only declares UT_OPCODEINFO, and unique_ptr needs the whole type
// to delete it.
UT_CMDOPCODES::~UT_CMDOPCODES() = default;

// Rests on the parser leaving no forms behind after a fault.
bool UT_CMDOPCODES::iserror() const { return info_->forms.empty(); }

std::string UT_CMDOPCODES::usage() const {
    const Port::UsageText shown;
    const auto& forms = info_->forms;
    const bool several = forms.size() > 1;
    std::string text = "Usage: " + info_->command + ' ';
    for (const Port::UsageForm& form : forms) {
        if (several) text += " (";
        text += shown.of(form.switches);
        // Parts the switches from the arguments, unless a blank is there already. For "cmd (a) |
        // (b)" the text after " (" gets one although there are no switches, which gives "Usage:
        // cmd  ( a) | ( b) ".
        if (!text.ends_with(' ')) text += ' ';
        text += shown.of(form.arguments);
        // Compares addresses, not contents, so two equal forms aren't both taken for the last.
        if (several) text += &form == &forms.back() ? ") " : ") |";
    }
    return text;
}

// Switches and arguments go into separate lists, so the two offsets of a form count from different
// beginnings.
void UT_CMDOPCODES::dumpops() const {
    Port::OpcodeList switches, arguments;
    const auto switchOffsets = Port::list(switches, info_->forms, &Port::UsageForm::switches);
    const auto argumentOffsets = Port::list(arguments, info_->forms, &Port::UsageForm::arguments);
    Port::show("Switch OPs are:\n", switches);
    Port::show("Arg OPs are:\n", arguments);
    const int count = static_cast<int>(info_->forms.size());
    PORT_MESSAGE("Portability").issueStatus("Number of grps = %d\n", count);
    PORT_MESSAGE("Portability").issueStatus("Grp arg and sw offsets are:\n");
    for (int i = 0; i < count; ++i) {
        PORT_MESSAGE("Portability")
            .issueStatus("arggrpoff[%d]=%d     swgrpoff[%d]=%d\n", i, argumentOffsets[i], i,
                         switchOffsets[i]);
    }
}
