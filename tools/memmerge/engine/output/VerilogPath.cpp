/*
 * Rewrites an instance path, name by name, into its dotted Verilog form. A single pass cuts the
 * text at "/" and ".", copies a bracketed index through as it stands, and joins the pieces with
 * dots. A check against the characters and reserved words of the language decides whether a name
 * is written bare or escaped.
 */
#include "tools/memmerge/engine/output/VerilogPath.h"

#include <algorithm>
#include <string_view>

#include "tools/memmerge/engine/text/Token.h"

namespace memmerge {
namespace {

// Of SystemVerilog, which has all of Verilog's, and some that simulators add; each between blanks.
constexpr std::string_view kReservedWords =
    " accept_on alias always always_comb always_ff always_latch and assert assign assume automatic before "
    "begin bind bins binsof bit bool break buf bufif0 bufif1 byte case casex casez cell chandle checker "
    "class clocking cmos config const constraint context continue cover covergroup coverpoint cross "
    "deassign default defparam design disable dist do edge else end endcase endchecker endclass "
    "endclocking endconfig endfunction endgenerate endgroup endinterface endmodule endpackage "
    "endprimitive endprogram endproperty endsequence endspecify endtable endtask enum event eventually "
    "expect export extends extern final first_match for force foreach forever fork forkjoin function "
    "generate genvar global highz0 highz1 if iff ifnone ignore_bins illegal_bins implements implies "
    "import incdir include initial inout input inside instance int integer interconnect interface "
    "intersect join join_any join_none large let liblist library local localparam logic longint "
    "macromodule matches medium modport module nand negedge nettype new nexttime nmos nor noshowcancelled "
    "not notif0 notif1 null or output package packed parameter pmos posedge primitive priority program "
    "property protected pull0 pull1 pulldown pullup pulsestyle_ondetect pulsestyle_onevent pure rand "
    "randc randcase randsequence rcmos real realtime ref reg reject_on release repeat restrict return "
    "rnmos rpmos rtran rtranif0 rtranif1 s_always s_eventually s_nexttime s_until s_until_with scalared "
    "sequence shortint shortreal showcancelled signed small soft solve specify specparam static string "
    "strong strong0 strong1 struct super supply0 supply1 sync_accept_on sync_reject_on table tagged task "
    "this throughout time timeprecision timeunit tran tranif0 tranif1 tri tri0 tri1 triand trior trireg "
    "type typedef union unique unique0 unsigned until until_with untyped use uwire var vectored virtual "
    "void wait wait_order wand weak weak0 weak1 while wildcard wire with within wone wor wreal xnor xor ";

// The blanks put around the name make the search match whole words: "reg" is found in the list,
// "re" is not. An empty name counts as plain, because name[0] is then the terminating null, which
// is no digit, so nothing is written for it.
bool isPlainName(const std::string& name) {
    return std::ranges::all_of(name, isWordCharacter) && !platform::isDigit(name[0]) &&
           kReservedWords.find(' ' + name + ' ') == kReservedWords.npos;
}

}  // namespace

// For "top/my-ram[3]" the first pass has end and next at 3 and writes "top."; the second has end
// at 10 and next at 13, the size, and writes "\my-ram " and then "[3]".
std::string verilogPath(const std::string& path) {
    std::string text;
    for (std::size_t start = 0; start < path.size();) {
        const std::size_t end = std::min(path.find_first_of("/.[", start), path.size());
        // Searching from end leaves the index empty when the name stops at a separator, since next
        // is then equal to end.
        const std::size_t next = std::min(path.find_first_of("/.", end), path.size());
        const std::string name = path.substr(start, end - start);
        // An escaped identifier runs up to the next white space, so without the blank the index or
        // the dot would become part of the name.
        text += isPlainName(name) ? name : '\\' + name + ' ';
        text += path.substr(end, next - end);  // its index
        if (next < path.size()) text += '.';
        // After the last name this is one beyond the size, which ends the loop.
        start = next + 1;
    }
    return text;
}

}  // namespace memmerge
