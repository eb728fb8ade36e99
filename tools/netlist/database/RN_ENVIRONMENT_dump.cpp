/*
 * Writes the environment as text: its settings, then on request the statistics and the cached
 * names, then libraries and designs. dump_stats() gets its lines from memoryUsage(), which
 * multiplies the live counters of the classes by nominal sizes and adds what the name cache and
 * the lists tell of themselves. dumpAll() serves libraries and designs alike and leaves full
 * printing to the function it is given.
 */
#include <string>

#include "foundation/portability/text/UT_STR.h"
#include "foundation/portability/text/dorform.h"
#include "tools/netlist/database/NetDb.h"
#include "tools/netlist/database/detail/Dumping.h"
#include "tools/netlist/database/detail/FileFormat.h"
#include "tools/netlist/database/detail/ShortLists.h"
#include "utilities/text/UT_NCH_CACHE.h"

using namespace netlist;

namespace {

constexpr std::uint64_t kEnvironmentBytes = 64;

// One row of the statistics before rows are joined. Its share of the bytes is *count times
// nominalBytes: 6 primitive pins at 64 give 384.
struct CountedClass {
    const char* title;  // classes in a row with the same title share a line
    const std::uint32_t* count;
    std::uint64_t nominalBytes;
};

// Rows with one title have to stay next to each other, as memoryUsage() compares a title just with
// the line before. The table holds the addresses of the counters, so the counts are read at the
// time of the call.
constexpr CountedClass kCountedClasses[] = {
    {"Libraries", &RN_LIBRARY::total_count, 56},
    {"Designs", &RN_DESIGN::total_count, 56},
    {"Logical Blocks", &RN_LOGBLOCK::total_count, 96},
    {"Logical Primitives", &RN_LOGPRIM::total_count, 96},
    {"Physical Blocks", &RN_PHYSBLOCK::total_count, 96},
    {"Physical Primitives", &RN_PHYSPRIM::total_count, 96},
    {"Networks", &RN_NETWORK::total_count, 48},
    {"Signals", &RN_SIGNAL::total_count, 56},
    {"Map Signals", &RN_MAPSIGNAL::total_count, 56},
    {"Pins", &RN_PIN::total_count, 56},
    {"Primitive Pins", &RN_PIN_PRIMITIVE::total_count, 64},
    {"Connections", &RN_CONN::total_count, 16},
    {"Properties", &RN_PROPERTY::total_count, 16},
    {"Properties", &RN_PROPERTY_INTEGER::total_count, 24},
    {"Properties", &RN_PROPERTY_FLOAT::total_count, 24},
    {"Properties", &RN_PROPERTY_STRING::total_count, 24},
    {"Properties", &RN_PROPERTY_OBJECT::total_count, 24},
    {"Properties", &RN_PROPERTY_PINREF::total_count, 40},
};

struct Usage {
    std::string_view title;
    std::uint32_t count;
    std::uint64_t bytes;
};

std::vector<Usage> memoryUsage() {
    std::vector<Usage> lines;
    for (const auto& [title, count, nominalBytes] : kCountedClasses) {
        if (lines.empty() || lines.back().title != title) lines.push_back({title, 0, 0});
        lines.back().count += *count;
        lines.back().bytes += *count * nominalBytes;
    }
    // There is no cache to ask without an environment, or after flush_memory() has dropped it.
    if (const UT_NCH_CACHE* const names = rn_env ? rn_env->get_namecache() : nullptr) {
        lines.push_back({"Names", names->get_count(), names->get_total_mem()});
    }
    lines.push_back({"Lists", UT_BLIST::get_total_count(), UT_BLIST::get_total_mem()});
    lines.push_back({"Short Lists", UT_BLISTS::get_total_count(), UT_BLISTS::get_total_mem()});
    // A class without objects gets no line, but a cache or list that still holds memory does, even
    // at a count of 0.
    std::erase_if(lines, [](const Usage& line) { return line.count == 0 && line.bytes == 0; });
    return lines;
}

// The names of the objects or, if `full`, what `dumpOne` prints.
template <class Object, class Dump>
void dumpAll(Port::Stream& out, Indent indent, const char* title, const std::vector<Object*>& objects,
             bool full, Dump dumpOne) {
    // An empty list leaves out the heading as well.
    if (objects.empty()) return;
    out << indent << "Dumping " << objects.size() << ' ' << title << ":\n";
    for (Object* const object : objects) {
        if (full) {
            dumpOne(*object);
        } else {
            out << indent << "   " << orEmpty(object->get_name()) << '\n';
        }
    }
}

}  // namespace

char* RN_ENVIRONMENT::build_indent_buf(std::uint8_t level) const {
    // At the default increment of 3, level 2 gives 6 blanks.
    return UT_STR::Dup(std::string(std::size_t{level} * indent_, ' ').c_str());
}

// Works without an environment too: then its 64 bytes and the names are left out, and the total
// starts at 0.
void RN_ENVIRONMENT::dump_stats(Port::Stream& out, std::uint8_t level) {
    const Indent indent{level};
    std::uint64_t total = rn_env ? kEnvironmentBytes : 0;
    out << indent << "Dumping RNL memory utilization statistics:\n";
    if (rn_env) out << indent << dorform("           RNL Environment       %8d bytes\n", kEnvironmentBytes);
    for (const auto& [title, count, bytes] : memoryUsage()) {
        // The title can go to %s through data() because each one comes from a string literal and
        // so ends in a zero.
        out << indent << dorform("   %7d %-21s %8d bytes\n", count, title.data(), bytes);
        total += bytes;
    }
    out << indent << "   ----------------------------------------------\n";
    out << indent << dorform("           RNL total             %8d bytes\n", total) << Port::Stream::flush;
}

void RN_ENVIRONMENT::dump(Port::Stream& out, std::uint8_t level, bool with_stats, bool with_names,
                          bool full_libraries, bool full_designs) {
    const Indent indent{level};
    out << indent << "\nDumping the entire RNL environment:\n";
    out << indent << "   Own_namecache = " << (ownNames_ ? "TRUE" : "FALSE") << '\n';
    if (handler_) {
        const auto address = reinterpret_cast<std::uintptr_t>(handler_);
        out << indent << dorform("   Status handler function pointer = %x\n", address);
    }
    if (!dumpDiffable_) {
        out << indent << "   File version read = " << kMajorVersion << '.' << readMinorVersion_ << '\n';
    }
    if (with_stats) {
        dump_stats(out, level + 1);
        out << '\n';
    }
    if (with_names) {
        // The names go out as messages and not through `out`, so what is buffered there has to be
        // written first to keep the order.
        out.flush();
        names_->dump(false);
        out << '\n';
    }
    // full_designs reaches the designs inside a library only if full_libraries is set too;
    // otherwise just the library's name is printed.
    dumpAll(out, indent, "libraries", elementsOf(&libraries_), full_libraries,
            [&](RN_LIBRARY& library) { library.dump(out, level + 1, full_designs); });
    dumpAll(out, indent, "designs", elementsOf(&designs_), full_designs,
            [&](RN_DESIGN& design) { design.dump(out, level + 1, true, false, true, true); });
    out << indent << "\nRNL environment dump complete\n" << Port::Stream::flush;
}
