/*
 * Reads filter files into a table of rules and translates properties by looking them up there.
 * add_file() works through a queue of files; while one is parsed, the parser calls
 * add_filter_file(), which queues an included file, and begin_filter(), which makes rules for the
 * table. map_prop() and dump() then just read the table. The parser's input and status are
 * globals, so a file is finished before the next is opened, and an included file is read after the
 * whole of the one that names it.
 */
#include "tools/netlist/utilities/filters/Rnl_PropFilter.h"

#include <algorithm>
#include <filesystem>

#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/UT_STR.h"
#include "personality/PM_SPEC.h"
#include "tools/netlist/database/RN_STATUS.h"
#include "tools/netlist/utilities/filters/FilterParser.h"
#include "tools/netlist/utilities/filters/detail/Rnl_PropMap.h"

using namespace netlist;

namespace {

constexpr std::size_t kStarsInDump = 61;

// The parser's file for as long as this lives.
class ParserInput {
public:
    explicit ParserInput(const std::string& path) {
        // A folder can be opened too, and a device may never end.
        std::error_code error;
        // With an error code this doesn't throw; a path that can't be examined is neither a file
        // nor a pipe and leaves the input null.
        const std::filesystem::file_status status = std::filesystem::status(path, error);
        const bool mayBeRead = is_regular_file(status) || is_fifo(status);
        RnlPropFilt_yyin = mayBeRead ? std::fopen(path.c_str(), "rb") : nullptr;
    }
    ~ParserInput() {
        // The global is set to null as it is closed, so that nothing finds a closed file in it.
        if (RnlPropFilt_yyin) std::fclose(std::exchange(RnlPropFilt_yyin, nullptr));
    }
    ParserInput(const ParserInput&) = delete;
    ParserInput& operator=(const ParserInput&) = delete;

    explicit operator bool() const { return RnlPropFilt_yyin != nullptr; }
};

Rnl_PropFiltStatus failure(Rnl_PropFiltStatus status, const char* format, const std::string& file) {
    PORT_MESSAGE(kApplication).issueError(format, file);
    return status;
}

// What the last definition of the name says, or the name itself.
const char* substituted(const char* name, const Rnl_PropFiltDataArray& definitions) {
    // The search runs from the back, where add_filter_file() puts the newest definitions, so the
    // nearest include wins. The name found isn't looked up again: with A = B and B = C, A becomes
    // B.
    const auto found = std::find_if(definitions.rbegin(), definitions.rend(), [&](const auto& definition) {
        return UT_STR::ICompare(definition.external.c_str(), name) == 0;
    });
    return !name || found == definitions.rend() ? name : found->internal.c_str();
}

}  // namespace

Rnl_PropFilter::Rnl_PropFilter(const char* file, Rnl_PropFiltStatus* status, PM_SPEC* module,
                               Direction direction)
    : direction_(direction),
      ownModule_(module ? nullptr : std::make_unique<PM_SPEC>()),
      module_(module ? module : ownModule_.get()) {
    // add_file() writes to the status when there is a fault, so success has to stand there first.
    if (status) *status = PROPFILT_OK;
    add_file(file, status);
}

// It stands here because the header merely declares PM_SPEC and Rnl_PropMap, and their unique_ptrs
// need the complete types to delete them.
Rnl_PropFilter::~Rnl_PropFilter() = default;

// Files are read level by level: if main includes a and b, and a includes c, the order is main, a,
// b, c. Of rules with equal weight the first one read is tried first, so this order decides
// between them.
void Rnl_PropFilter::add_file(const char* file, Rnl_PropFiltStatus* status) {
    if (!file) return;
    unread_ = {File{file}};
    while (!unread_.empty()) {
        current_ = std::move(unread_.front());
        unread_.pop_front();
        const Rnl_PropFiltStatus result = readCurrentFile();
        // A fault doesn't stop the queue; the remaining files are still read, and a later fault
        // overwrites the status of an earlier one.
        if (result != PROPFILT_OK && status) *status = result;
    }
    // Definitions and circles belong to one call. The next add_file() starts without them and may
    // read the same files again.
    current_ = {};
    circular_.clear();
}

std::string Rnl_PropFilter::locate(const std::string& name) const {
    if (Port::File::exist(name)) return Port::FilePath(name).text();
    const char* const path = module_->getdatafilename(1, name.c_str(), true, -1);
    if (!path)
        PORT_MESSAGE(kApplication).issueFatal(kExitCode, "Unable to locate property filter file %s.\n", name);
    return path;
}

// The files of a circle are remembered. A dozen that all include each other would else be read in every
// order, a hundred million times.
bool Rnl_PropFilter::includesItself(const std::string& path) {
    // If the path isn't among the includers, the range is empty and nothing is added. With the
    // includers main, a, b and the path a, both a and b are remembered, but not main. From then on
    // b is refused too, even where main includes it directly.
    circular_.insert(std::ranges::find(current_.includers, path), current_.includers.end());
    return circular_.contains(path);
}

Rnl_PropFiltStatus Rnl_PropFilter::readCurrentFile() {
    const std::string path = locate(current_.name);
    std::error_code error;
    if (!std::filesystem::exists(path, error))
        return failure(PROPFILT_MISSING, "Property filter file %s does not exist for read.\n", current_.name);
    // Links and detours such as "./" are resolved, so that a file has one name in the list of
    // includers however it is reached.
    std::string truePath = std::filesystem::canonical(path, error);
    if (error) truePath = path;  // a pipe without a name, such as /dev/fd/63
    if (includesItself(truePath)) {
        return failure(PROPFILT_LOAD_ERROR, "property filter file '%s' includes itself\n", path);
    }
    // This comes after the check, or the file would find itself there, and before the parse,
    // because add_filter_file() copies current_ for the files included.
    current_.includers.push_back(truePath);

    const ParserInput input(path);
    if (!input) return failure(PROPFILT_OPEN_ERROR, "cannot open input file %s\n", path);
    // The status is global; a complaint about an earlier file would otherwise count against this
    // one.
    RnlPropFiltParserStatus = 0;
    RnlPropFilt_yyinit();
    if (parseFilterFile(this) != 0) {
        return failure(PROPFILT_LOAD_ERROR, "parse of property filter file '%s' failed\n", path);
    }
    // The parser can get through a file despite a complaint, such as one about a string that is
    // too long, so its result alone doesn't tell. The stream has to be asked before `input` closes
    // it.
    if (RnlPropFiltParserStatus != 0 || std::ferror(RnlPropFilt_yyin)) {
        return failure(PROPFILT_LOAD_ERROR, "load of property filter file '%s' failed\n", path);
    }
    return PROPFILT_OK;
}

void Rnl_PropFilter::add_filter_file(const char* file, const Rnl_PropFiltDataArray* definitions) {
    // The copy brings along the definitions and includers of the current file, which already
    // include that file itself.
    File& included = unread_.emplace_back(current_);
    included.name = orEmpty(file);
    if (definitions) std::ranges::copy(*definitions, std::back_inserter(included.definitions));
}

void Rnl_PropFilter::begin_filter(const char* ext_name, const char* ext_type, const char* int_name,
                                  const char* int_type, const Rnl_PropFiltDataArray* values,
                                  const char* exclusive, const char* replace) {
    const bool replaces = saysTrue(replace, "Override value %s interpretted as FALSE.\n");
    Rnl_PropMap::Statement statement{{ext_name, ext_type}, {int_name, int_type}, values, exclusive, replaces};
    const bool imports = direction_ == EXTERNAL_TO_RNL;
    // A reference into the statement, so that the twin below gets the substituted name too. Just
    // the name that is looked up is substituted: the external one on import, the internal one on
    // export.
    const char*& sourceName = (imports ? statement.external : statement.internal).name;
    sourceName = substituted(sourceName, current_.definitions);

    auto rule = std::make_unique<Rnl_PropMap>(statement, imports);
    // An external netlist may give any value as a text.
    const bool needsTwin = imports && rule->source().type != RN_PROP_STRING;
    addRule(std::move(rule));
    // On import, "X INTEGER Y INTEGER TRUE" thus gives one rule for X as an integer and one for X
    // as a string, and both 4 and "4" become Y = 4.
    statement.external.typeWord = "STRING";
    if (needsTwin) addRule(std::make_unique<Rnl_PropMap>(statement, imports));
}

Rnl_PropFilter::Key Rnl_PropFilter::keyOf(const char* name, RN_PROP_TYPE type) {
    Key key(orEmpty(name), type);
    UT_STR::Upper(key.first.data());
    return key;
}

// They stand in the order in which they are tried.
void Rnl_PropFilter::addRule(std::unique_ptr<Rnl_PropMap> rule) {
    auto& rivals = rules_[keyOf(rule->source().name.c_str(), rule->source().type)];
    // The weights fall from front to back, and a new rule goes behind those of its own weight.
    // With 2, 1, 1 in the list, another 2 is put in second place and another 1 at the end.
    const auto place = std::ranges::upper_bound(rivals, rule->weight(), std::greater(), &Rnl_PropMap::weight);
    rivals.insert(place, std::move(rule));
}

bool Rnl_PropFilter::map_prop(const RN_PROPERTY* property, RN_PROPERTY*& result) const {
    result = nullptr;
    const auto found =
        property ? rules_.find(keyOf(property->get_name(), property->get_type())) : rules_.end();
    if (found == rules_.end()) return false;
    for (const auto& rule : found->second) {
        auto [translation, isFinal] = rule->apply(*property);
        // A rule whose answer isn't final passes the property on to the next one. A final answer
        // may still be without a translation.
        if (!isFinal) continue;
        result = translation.release();
        return rule->replaces();
    }
    // No rule had a final answer, so the last one tried decides while the result stays null. The
    // list has at least one rule, since addRule() makes it and fills it in one go.
    return found->second.back()->replaces();
}

void Rnl_PropFilter::dump(Port::Stream& out) const {
    out << (direction_ == EXTERNAL_TO_RNL ? "Filtering from external to RNL\n"
                                          : "Filtering from RNL to external\n");
    // This counts pairs of name and type, not rules: rivals share an entry, while a rule and its
    // string twin have two.
    out << "\nDumping the map tree: " << rules_.size() << " entries\n";
    for (const auto& [key, rivals] : rules_) {
        out << '\n' << std::string(kStarsInDump, '*').c_str() << '\n' << "Dumping prop array\n";
        for (const auto& rule : rivals) rule->dump(out);
    }
    out.flush();
}
