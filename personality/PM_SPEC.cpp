/*
 * Forwards the public calls to a PMSpecImp that each object owns, so that callers don't depend on
 * how modules are bound and files are searched. What remains here is translation: empty names
 * become null, sizes become int, and paths that are handed out as plain pointers are first stored
 * in the implementation.
 */
#include "personality/PM_SPEC.h"

#include "personality/detail/PMSpecImp.h"

using Text = Port::StringBase<char>;

PM_SPEC::PM_SPEC(std::unique_ptr<PMSpecImp> imp) : imp_(std::move(imp)) {}

// Null skips the binding, but an empty name doesn't: it is looked up like any other and ends the
// process.
PM_SPEC::PM_SPEC(const char* pm, PM_PARTNAME_BINDING binding)
    : PM_SPEC(std::make_unique<PMSpecImp>(binding)) {
    if (pm) imp_->verify_and_set_pm(pm, true);
}

// Copies the implementation, not the pointer, so either object can be bound anew without touching
// the other.
PM_SPEC::PM_SPEC(const PM_SPEC& other) : PM_SPEC(std::make_unique<PMSpecImp>(*other.imp_)) {}

// Defined here because unique_ptr needs the complete PMSpecImp to delete it, and the header only
// declares that class.
PM_SPEC::~PM_SPEC() = default;

bool PM_SPEC::verify_and_set_pm(const char* pm, bool set) {
    imp_->verify_and_set_pm(pm, set);
    // A missing module has ended the process by now, so returning at all means success.
    return true;
}

bool PM_SPEC::set_pm(const char* pm) { return imp_->set_pm(pm); }
bool PM_SPEC::isvalid(bool quiet, bool flag) { return imp_->isvalid(quiet, flag); }
bool PM_SPEC::isvalidpmname(const char* name, bool quiet) const { return imp_->isvalidpmname(name, quiet); }
bool PM_SPEC::isunsupported() const { return imp_->isunsupported(); }

const char* PM_SPEC::get_pm() const { return imp_->pm().empty() ? nullptr : imp_->pm().c_str(); }
int PM_SPEC::get_depth() const { return imp_->depth(); }
const char* PM_SPEC::get_pmprefix() const { return imp_->pmprefix().c_str(); }
int PM_SPEC::get_num_friends() const { return static_cast<int>(imp_->friends().size()); }
// The index isn't checked; it must lie from 0 to get_num_friends() - 1.
const char* PM_SPEC::get_pm_friend(int index) const {
    return imp_->friends()[static_cast<std::size_t>(index)].name.c_str();
}
const PM_DEVKEY* PM_SPEC::get_defdata() const { return imp_->defdata(); }
Text PM_SPEC::GetName() const { return imp_->GetName(); }

void PM_SPEC::make_list(const char* key, const char* value, bool with_base_mode) {
    imp_->make_list(key, value, with_base_mode);
}
const DARRAY_NAME& PM_SPEC::get_list(bool display) const { return imp_->get_list(display); }
Text PM_SPEC::GetProperName(const char* text, bool build) const {
    return PMSpecImp::lookup_pm_by_alias(text, build);
}

// The path is a temporary; keep stores it with the object, so the pointer stays good after the
// return.
const char* PM_SPEC::getdatafilename(int level, const char* name, bool search, int index) const {
    return imp_->keep(imp_->GetDatafileName(level, name, search, index));
}
Text PM_SPEC::GetDatafileName(int level, const char* name, bool search, int index) const {
    return imp_->GetDatafileName(level, name, search, index);
}
const char* PM_SPEC::gethelpfilename(int level, const char* name, bool search, int index) const {
    return imp_->keep(imp_->gethelpfilename(level, name, search, index));
}
const char* PM_SPEC::getexecfilename(int level, const char* name, bool search) const {
    return imp_->keep(imp_->getexecfilename(level, name, search));
}
std::unique_ptr<std::vector<Text>> PM_SPEC::getdatafiles(const Text& name) const {
    const auto files = imp_->getdatafiles(std::string(name));
    return std::make_unique<std::vector<Text>>(files.begin(), files.end());
}
const char* PM_SPEC::getdllfilename(const char* name) const { return imp_->keep(imp_->getdllfilename(name)); }

void PM_SPEC::printme(const char* label) const { imp_->printme(label); }
