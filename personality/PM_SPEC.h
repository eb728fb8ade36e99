#pragma once

#include <memory>
#include <vector>

#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

class PMSpecImp;
class PM_DEVKEY;

// Whether modules of the unsupported area, "data/unsupported" of an installation, may be bound.
enum PM_PARTNAME_BINDING {
    PM_BINDING_SUPPORTED_ONLY = 0,
    PM_BINDING_WITH_UNSUPPORTED = 1,  // when there is no supported one of that name
    PM_BINDING_DEFAULT = 2,           // as DOR_USE_UNSUPPORTED_PMS says, otherwise supported ones only
};

// Names of personality modules; the texts belong to the object that made the list.
using DARRAY_NAME = std::vector<const char*>;

// A personality module: what is installed for one family of devices, a folder of that name below an
// installation with "data", "help", "bin" and "lib" in it. Its definition file ("tornel4/data/tornel4.acd")
// names it (ARCH_NAME) and the module from which it takes what it lacks (ARCH_FRIEND), its friend. The
// friends of a module are that one, the friend's own friend and so on.
//
// Files are searched along Port::DorvelPath. One that lies in an earlier folder hides that of the
// installation, and a message says so.
//
// Names that come from outside may be given as they are: one with a '/' or the like is never found. A
// returned text is valid as long as the object, a module's name until it is bound anew. One thread at a
// time uses an object.
class DORVEL_API PM_SPEC {
public:
    // Binds the module of this name, whatever its case, or of this display name. One that isn't installed
    // ends the process with a message and exit code 33. "base" stands for what all families share; it has
    // files, but no definition data. Null binds nothing: then files are those that belong to no module.
    explicit PM_SPEC(const char* pm = nullptr, PM_PARTNAME_BINDING binding = PM_BINDING_DEFAULT);
    PM_SPEC(const PM_SPEC& other);
    PM_SPEC& operator=(const PM_SPEC&) = delete;
    virtual ~PM_SPEC();

    // Ends the process when the module isn't installed; `set` binds it as well.
    bool verify_and_set_pm(const char* pm, bool set);
    // Binds another module. False when its definition data can't be used.
    bool set_pm(const char* pm);

    // Whether a module is bound that has definition data; `flag` means nothing here. Of a part, also
    // through a PM_SPEC, the arguments are those of PM_PIC::isvalid.
    bool isvalid(bool quiet, bool flag = false);
    // Whether a module of this name is installed; "self" asks for the bound one.
    bool isvalidpmname(const char* name, bool quiet = true) const;
    // Whether the bound module is one of the unsupported area.
    bool isunsupported() const;

    // The module's name in small letters, null when none is bound.
    const char* get_pm() const;
    // How much is known: 0 nothing or "base", 1 the module; a part has more levels.
    int get_depth() const;
    // The value of PMPREFIX in the module's definition file; empty, not null, when it has none.
    const char* get_pmprefix() const;
    int get_num_friends() const;
    const char* get_pm_friend(int index) const;
    // The entries of the definition file and those that it takes from its friends; null when there are
    // none. They live as long as the module is bound.
    const PM_DEVKEY* get_defdata() const;
    // The module's name for the user; empty when none is bound.
    Port::StringBase<char> GetName() const;

    // Lists the installed modules, those with BASE_MODE=TRUE only on request. With a key only modules whose
    // definition has it, with a value only those that have this one, in any case. A bound object has an
    // empty list.
    void make_list(const char* key, const char* value, bool with_base_mode);
    // The list, sorted, by names or by display names. Valid until it is made again.
    const DARRAY_NAME& get_list(bool display) const;
    const char* const* begin(bool display) const { return get_list(display).data(); }
    const char* const* end(bool display) const { return begin(display) + get_list(display).size(); }
    // The name of the module with this display name; empty when there is none. `build` looks at all
    // installed modules if those met so far don't have it.
    Port::StringBase<char> GetProperName(const char* text, bool build) const;

    // Paths of files. Level 0 are the files that belong to no module, level 1 those of the module; a part
    // has more levels. A name that begins with a dot stands for that of the level with this extension. An
    // `index` from 0 on takes the friend's files in place of the module's.
    //
    // With `search` the file exists; it is looked for with the friends, too, and among those that belong to
    // no module, if `index` is -1. Null or empty when there is none. Without `search` the answer is where
    // the file would be.
    const char* getdatafilename(int level, const char* name, bool search, int index) const;
    Port::StringBase<char> GetDatafileName(int level, const char* name, bool search, int index) const;
    const char* gethelpfilename(int level, const char* name, bool search, int index) const;
    const char* getexecfilename(int level, const char* name, bool search) const;
    // All data files of a name: of the module, of each friend and of no module.
    std::unique_ptr<std::vector<Port::StringBase<char>>> getdatafiles(
        const Port::StringBase<char>& name) const;
    // The module's library of this name, without "lib" and extension. A '*' in the name stands for the
    // highest version in the installation.
    const char* getdllfilename(const char* name) const;

    // Shows module, friends and list as status messages, behind a title.
    void printme(const char* label) const;

protected:
    explicit PM_SPEC(std::unique_ptr<PMSpecImp> imp);
    PMSpecImp& imp() const { return *imp_; }

private:
    friend class PM_DEVKEY;

    std::unique_ptr<PMSpecImp> imp_;
};
