/*
 * Gives access to a parsed command line: its switches, their arguments and the arguments that
 * stand alone. The constructor keeps the words as one line and leaves the parsing to UT_CMDCHK,
 * which fills the info that the other methods read. Parts are found by index or by name, and can
 * be put together again as a line or written out as messages.
 */
#include "foundation/portability/commandline/UT_CMDARGS.h"

#include <algorithm>
#include <span>

#include "foundation/portability/commandline/UT_CMDCHK.h"
#include "foundation/portability/detail/CommandLineWord.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/UT_STR.h"

namespace {

constexpr std::int32_t kSmallNumbers = 32767;

// The n-th one of that name, or null.
template <class Item>
const Item* findNamed(std::span<const Item> items, const char* (Item::*nameOf)() const, const char* name,
                      int n) {
    for (const Item& item : items) {
        const char* const itsName = (item.*nameOf)();
        // Only an item with the right name counts n down, because && stops before n-- for the
        // others. So 0 finds the first of that name and 1 the second; a null name finds nothing.
        if (name && itsName && UT_STR::Compare(itsName, name) == 0 && n-- == 0) return &item;
    }
    return nullptr;
}

template <class Item>
const Item& at(std::span<const Item> items, int index, const char* otherwise) {
    // A bad index is a fatal error here, whereas a name that isn't found, or a bad index into a
    // switch's own arguments, just gives null.
    if (index < 0 || index >= static_cast<int>(items.size())) {
        PORT_MESSAGE("Portability").issueFatal(19, otherwise);
    }
    return items[index];
}

// As one would type it in a command file.
std::string quoted(std::string text) {
    // The search goes on behind the doubled quote, or it would find the same one for ever. The
    // text say "hi" becomes "say ""hi""", with the outer quotes added because of the blank.
    for (auto quote = text.find('"'); quote != text.npos; quote = text.find('"', quote + 2))
        text.insert(quote, 1, '"');
    return text.find(' ') == text.npos ? text : '"' + text + '"';
}

}  // namespace

std::string Port::commandLineOf(int argc, const char* const* argv) {
    std::string line;
    for (int i = 0; i < argc; ++i) {
        // A null entry counts as an empty word, which still gets its blank in front.
        const std::string word = argv[i] ? argv[i] : "";
        if (i > 0) line += ' ';
        // Any white space, also a tab, brings quotes around the word; quotes inside it stay
        // single.
        line += std::ranges::any_of(word, UT_STR::IsSpace) ? '"' + word + '"' : word;
    }
    return line;
}

std::int16_t UT_CMDARGINFO::getargnum() const {
    const std::int32_t number = getargnum32();
    // Tested before the cast, which would drop the upper bits and turn 65537 into 1.
    if (number >= kSmallNumbers || number <= -kSmallNumbers - 1) {
        PORT_MESSAGE("Portability").issueFatal(19, "getargnum: value out of bounds\n");
    }
    return static_cast<std::int16_t>(number);
}

const UT_CMDARGINFO* UT_CMDSWINFO::getarg(int index) const {
    return index >= 0 && index < getnumargs() ? &arguments_[index] : nullptr;
}

const UT_CMDARGINFO* UT_CMDSWINFO::getarg(const char* name, int n) const {
    return findNamed<UT_CMDARGINFO>(arguments_, &UT_CMDARGINFO::getargname, name, n);
}

const char* UT_CMDSWINFO::getargtxt(int index) const {
    const UT_CMDARGINFO* const argument = getarg(index);
    return argument ? argument->getargtxt() : nullptr;
}

std::int32_t UT_CMDSWINFO::getargnum32(int index) const {
    const UT_CMDARGINFO* const argument = getarg(index);
    // A missing argument reads as 0, just like a real zero; getarg tells the two apart.
    return argument ? argument->getargnum32() : 0;
}

std::int16_t UT_CMDSWINFO::getargnum(int index) const {
    const UT_CMDARGINFO* const argument = getarg(index);
    return argument ? argument->getargnum() : 0;
}

UT_CMDARGS::UT_CMDARGS(int argc, const char* const* argv, const UT_CMDOPCODES* opcodes) {
    // Stored before the test, so that the line can be had even when the opcodes are in error and
    // nothing is parsed. The opcodes must not be null.
    info_.commandLine = Port::commandLineOf(argc, argv);
    if (opcodes->iserror()) {
        info_.error = true;
    } else {
        UT_CMDCHK().chkargs(argc, argv, *opcodes, info_);
    }
}

const UT_CMDSWINFO* UT_CMDARGS::getsw(int index) const {
    return &at(switches(), index, "getsw: Switch index out of bounds.\n");
}

const UT_CMDSWINFO* UT_CMDARGS::getsw(const char* name, int n) const {
    return findNamed(switches(), &UT_CMDSWINFO::getswname, name, n);
}

const UT_CMDARGINFO* UT_CMDARGS::getarg(int index) const {
    return &at(arguments(), index, "getarg: Arg index out of bounds.\n");
}

const UT_CMDARGINFO* UT_CMDARGS::getarg(const char* name, int n) const {
    return findNamed(arguments(), &UT_CMDARGINFO::getargname, name, n);
}

// Built from the parsed parts, not from the stored line: all switches come first, then the other
// arguments, with a blank behind each part and so also at the end.
std::string UT_CMDARGS::getcmdline() const {
    std::string line;
    for (const UT_CMDSWINFO& part : switches()) {
        line += part.getswname() + std::string(" ");
        for (int i = 0; i < part.getnumargs(); ++i) {
            // An empty switch argument is left out, as it would add nothing but a second blank.
            if (*part.getargtxt(i)) line += quoted(part.getargtxt(i)) + ' ';
        }
    }
    for (const UT_CMDARGINFO& argument : arguments()) line += quoted(argument.getargtxt()) + ' ';
    return line;
}

void UT_CMDARGS::dump() const {
    const auto show = [](const char* format, auto... values) {
        PORT_MESSAGE("Portability").issueStatus(format, values...);
    };
    show("Dump of UT_CMDARGSIMP object:\n");
    show("Number of switches = %d \n", getnumsw());
    show("Number of args     = %d \n", getnumargs());
    for (int i = 0; i < getnumsw(); ++i) {
        // The loop keeps the index within bounds, so getsw can't raise its fatal error here.
        const UT_CMDSWINFO& part = *getsw(i);
        show("sw[%d]: name=%s \n", i, part.getswname());
        for (int j = 0; j < part.getnumargs(); ++j) {
            show("swarg[%d]: \n", j);
            show("swarg=%s \n", part.getargtxt(j));
        }
        show("\n");
    }
    for (int i = 0; i < getnumargs(); ++i) {
        show("arg[%d]: \n", i);
        show("val=%s \n", getarg(i)->getargtxt());
        show("\n");
    }
}
