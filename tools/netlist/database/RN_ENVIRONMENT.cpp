/*
 * Keeps the lists of designs and libraries of the one environment that rn_env points to, and does
 * lookup, deletion and merging on them. The constructor enters itself in rn_env; the destructor
 * destroys what the lists still hold and then clears that pointer. Deletion takes an object off
 * its list, destroys it and then cleans the name cache. build_library() reads the files in the
 * order that libraryFiles() gives, and merge_libs() adds the later ones to the first, name by name
 * through mergeAlias().
 */
#include "tools/netlist/database/RN_ENVIRONMENT.h"

#include <new>
#include <string>
#include <vector>

#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "personality/PM_SPEC.h"
#include "tools/netlist/database/NetDb.h"
#include "tools/netlist/database/detail/PinsByName.h"
#include "tools/netlist/database/detail/ShortLists.h"
#include "utilities/files/UT_PTRFILE.h"
#include "utilities/text/UT_NCH_CACHE.h"

using namespace netlist;

RN_ENVIRONMENT* rn_env = nullptr;

namespace {

constexpr unsigned kLongestName = 65535;

// What flush_memory() gives up stays reachable from here, so that it isn't taken for a leak.
void setAside(const void* object) {
    // The vector is made with new and never deleted, so what it points to stays reachable even
    // while static objects are destroyed.
    static auto& givenUp = *new std::vector<const void*>;
    givenUp.push_back(object);
}

// If either name is null, the two match just when both are, so compareNames() never gets a null.
bool hasName(const RN_OBJECT* object, const char* name, bool caseSensitive) {
    if (!name || !object->get_name()) return name == object->get_name();
    return compareNames(object->get_name(), name, caseSensitive) == 0;
}

// The order sets the precedence, since merging keeps the names that are already there: the module,
// its friends, then what is common. A path is dropped if it equals the one found just before it,
// not one further back.
std::vector<std::string> libraryFiles(const PM_SPEC& module, const char* name) {
    std::vector<std::string> paths;
    const auto lookAt = [&](const PM_SPEC& place) {
        const char* const path = place.getdatafilename(1, name, true, -1);
        if (path && (paths.empty() || paths.back() != path)) paths.push_back(path);
    };
    lookAt(module);
    for (int index = 0; index < module.get_num_friends(); ++index)
        lookAt(PM_SPEC(module.get_pm_friend(index)));
    lookAt(PM_SPEC());
    return paths;
}

// Does nothing if the alias is taken. A design's own name copies the design; an alias whose design
// name `into` already knows is tied to the design found there, even if that is a different one;
// otherwise the design is copied under the alias.
void mergeAlias(RN_LIBRARY& into, const char* alias, RN_DESIGN& design) {
    if (into.find_design(alias)) return;
    const Name name = design.name();
    if (compareNames(alias, name.text(), into.get_case_sense()) == 0) {
        into.create_design(&design);
    } else if (into.find_design(name.text())) {
        into.alias_design(name.text(), alias);
    } else {
        // The copy takes its name from the design, which therefore bears the alias for the moment
        // and gets its own name back afterwards.
        design.set_name(alias);
        into.create_design(&design);
        design.set_name(name.text());
    }
}

}  // namespace

RN_ENVIRONMENT::RN_ENVIRONMENT(UT_NCH_CACHE* cache, StatusHandler handler)
    : ownNames_(cache ? nullptr : std::make_unique<UT_NCH_CACHE>(false, kLongestName)),
      names_(cache ? cache : ownNames_.get()),
      designs_(kShortListBlock),
      libraries_(kShortListBlock),
      handler_(handler) {
    if (rn_env) report(RN_ENVIRONMENT_EXISTS);
    rn_env = this;
}

RN_ENVIRONMENT::~RN_ENVIRONMENT() {
    for (const RN_DESIGN* const design : elementsOf(&designs_)) Destroy()(design);
    for (const RN_LIBRARY* const library : elementsOf(&libraries_)) Destroy()(library);
    // A borrowed cache outlives the environment, so names that the destroyed objects left in it
    // are cleaned out here; an owned one goes with its member.
    if (names_ && !ownNames_) names_->clean();
    rn_env = nullptr;
}

RN_ENVIRONMENT* RN_ENVIRONMENT::BuildMe() { return new (std::nothrow) RN_ENVIRONMENT; }

// Leaves the lists empty and the cache pointer null, so that the destructor finds nothing to
// destroy or clean.
void RN_ENVIRONMENT::flush_memory() {
    forgetTagCaches(nullptr);
    for (const RN_DESIGN* const design : elementsOf(&designs_)) setAside(design);
    for (const RN_LIBRARY* const library : elementsOf(&libraries_)) setAside(library);
    setAside(ownNames_.release());
    designs_.clear();
    libraries_.clear();
    names_ = nullptr;
}

RN_DESIGN* RN_ENVIRONMENT::create_design(const char* name, RN_DESIGN_SIZE) {
    Owned<RN_DESIGN> design = RN_DESIGN::create(name);
    designs_.l_append(design.get());
    return design.release();
}

bool RN_ENVIRONMENT::delete_design(RN_DESIGN* design) {
    // Removal from the list comes first, so a null or foreign pointer is refused before anything
    // is destroyed.
    if (!expect(designs_.l_remove(design), RN_NOT_A_MEMBER)) return false;
    Destroy()(design);
    names_->clean();
    return true;
}

RN_DESIGN* RN_ENVIRONMENT::find_design(const char* name, bool case_sensitive) {
    return findIn(&designs_, [&](const RN_DESIGN* design) { return hasName(design, name, case_sensitive); });
}

void RN_ENVIRONMENT::create_design_iter(BLISTS_ITER_RN_DESIGN*& iterator) {
    iterator = new BLISTS_ITER_RN_DESIGN(&designs_);
}

RN_LIBRARY* RN_ENVIRONMENT::create_library(const char* name, bool case_sense) {
    Owned<RN_LIBRARY> library(new RN_LIBRARY(name, case_sense));
    stampCreation(*library);
    libraries_.l_append(library.get());
    return library.release();
}

bool RN_ENVIRONMENT::delete_library(RN_LIBRARY* library) {
    if (!expect(libraries_.l_remove(library), RN_NOT_A_MEMBER)) return false;
    Destroy()(library);
    names_->clean();
    return true;
}

RN_LIBRARY* RN_ENVIRONMENT::find_library(const char* name) {
    return findIn(&libraries_, [&](const RN_LIBRARY* library) { return hasName(library, name, true); });
}

void RN_ENVIRONMENT::create_library_iter(BLISTS_ITER_RN_LIBRARY*& iterator) {
    iterator = new BLISTS_ITER_RN_LIBRARY(&libraries_);
}

void RN_ENVIRONMENT::merge_libs(RN_LIBRARY* into, RN_LIBRARY* from) {
    if (!expect(into && from, RN_NOT_A_MEMBER)) return;
    // The result isn't looked at: if the report returns, the merge goes on, and mergeAlias() skips
    // the second of two such names.
    expect(from->namesAreClear(into->get_case_sense()), RN_BAD_NAME);
    for (const RN_LIBALIAS* const alias : from->aliases()) {
        mergeAlias(*into, alias->name.text(), *alias->link->design);
    }
}

RN_LIBRARY* RN_ENVIRONMENT::build_library(const PM_SPEC* module, const char* name) {
    RN_LIBRARY* first = nullptr;
    for (const std::string& path : libraryFiles(module ? *module : PM_SPEC(), name)) {
        UT_PTRFILE file(Port::Stream::Read);
        if (!Port::File::open(path, &file, false)) {
            PORT_MESSAGE(kApplication).issueFatal(kExitCode, "Cannot open library '%s'\n", path);
        }
        RN_LIBRARY* const library = create_library(&file);
        Port::File::close(&file);
        if (!library) PORT_MESSAGE(kApplication).issueFatal(kExitCode, "Cannot read library '%s'\n", path);
        if (first) {
            merge_libs(first, library);
        } else {
            first = library;
        }
    }
    return first;
}
