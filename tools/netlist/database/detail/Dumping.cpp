/*
 * Writes the pieces that dump lines are made of: indentation, headings, quoted texts and the
 * identification of an object.
 */
#include "tools/netlist/database/detail/Dumping.h"

#include "foundation/portability/text/dorform.h"
#include "tools/netlist/database/objects/Name.h"

namespace netlist {

Port::Stream& operator<<(Port::Stream& out, Indent indent) {
    // Without an environment the default increment applies. At level 2, an increment of 3 gives 6
    // blanks.
    const std::size_t increment = rn_env ? rn_env->get_indent_incr() : RN_ENVIRONMENT::kDefaultIndent;
    return out << std::string(indent.level * increment, ' ').c_str();
}

Port::Stream& operator<<(Port::Stream& out, Heading heading) {
    const Indent indent{heading.level};
    return out << indent << "***************************************\n" << indent;
}

Port::Stream& operator<<(Port::Stream& out, Quoted quoted) {
    return out << '"' << orEmpty(quoted.text) << '"';
}

std::string identification(const char* name, const void* address, char letter, int tag) {
    constexpr std::size_t kLongestName = 2031;  // leaves room for the quotes and any tag
    const bool diffable = rn_env->get_dump_diffable();
    // Name "A", letter B and tag 7 give "A" (B7), or just "A" when diffable.
    const std::string suffix = diffable ? "" : dorform(" (%c%d)", letter, tag);
    if (name) return dorform("\"%s\"%s", std::string(name).substr(0, kLongestName), suffix);
    if (diffable) return kUnnamed;
    // Only the low 32 bits of the address are shown, so on 64-bit platforms two objects may print
    // the same one.
    return dorform("(0x%x)%s", static_cast<std::uint32_t>(reinterpret_cast<std::uintptr_t>(address)), suffix);
}

}  // namespace netlist
