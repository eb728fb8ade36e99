#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "personality/PM_DEVKEY.h"
#include "personality/PM_SPEC.h"
#include "personality/detail/Installation.h"

// What stands behind a PM_SPEC; PM_SPEC.h says what the operations of the same names do. PMPicImp adds the
// levels below the module.
class PMSpecImp {
public:
    explicit PMSpecImp(PM_PARTNAME_BINDING binding);
    // A module with the entries of its definition file alone, whatever they say, or without any.
    explicit PMSpecImp(const std::string& module);
    // Without the lists and the texts that were handed out.
    PMSpecImp(const PMSpecImp& other);
    PMSpecImp& operator=(const PMSpecImp&) = delete;
    virtual ~PMSpecImp();

    void verify_and_set_pm(const std::string& pm, bool set);
    virtual bool set_pm(const char* pm);
    virtual bool isvalid(bool quiet, bool flag);
    bool isvalidpmname(const char* name, bool quiet) const;
    // Unbinds the module; friends and lists stay.
    virtual void clear();
    void clear_friends() { friends_.clear(); }

    const std::string& pm() const { return module_.name; }
    const InstalledModule& module() const { return module_; }
    // Nearest first.
    const std::vector<InstalledModule>& friends() const { return friends_; }
    int depth() const { return depth_; }
    bool isunsupported() const { return module_.isUnsupported; }
    // Whether modules of the unsupported area may be bound.
    bool use_unsupported() const { return use_unsupported_; }
    const std::string& pmprefix() const { return pmprefix_; }
    // Null when there is none.
    virtual const PM_DEVKEY* defdata() const { return defdata_ ? &*defdata_ : nullptr; }
    // The whole value of a key of that data; empty when there is none.
    std::string value(const char* key) const;
    std::string GetName() const;

    virtual void make_list(const char* key, const char* value, bool with_base_mode);
    const DARRAY_NAME& get_list(bool display) const;
    void clear_list() { setList({}); }
    static std::string lookup_pm_by_alias(const std::string& displayName, bool build);

    // Files; empty texts where there is none.
    virtual std::string get_levelname(int level, int index, int internal_index) const;
    // Looks for a file in one folder, such as "/tornel4/data/", of all installations. `first` is the first
    // internal name of a device to try.
    virtual std::string find_datafile(int level, const std::string& folder, const std::string& name,
                                      int first) const;
    std::string GetDatafileName(int level, const std::string& name, bool search, int index) const;
    std::vector<std::string> getdatafiles(const std::string& name) const;
    std::string gethelpfilename(int level, const std::string& name, bool search, int index) const;
    std::string getexecfilename(int level, const std::string& name, bool search) const;
    std::string getdllfilename(const std::string& name) const;
    // A copy of a path that lives as long as this object; null for an empty one.
    const char* keep(const std::string& path) const;

    virtual void printme(const char* label) const;

protected:
    // The entries of the definition file and, if asked, those that it takes from its friends. Nothing when
    // the file can't be used; `report` says why.
    std::optional<PM_DEVKEY> load_defdata(bool follow_friends, bool report, bool optional);
    void setList(std::vector<std::string> names);
    // Keeps a display name that the module's definition gives.
    void rememberDisplayName(const PMSpecImp& module);

    InstalledModule module_;
    std::vector<InstalledModule> friends_;
    std::optional<PM_DEVKEY> defdata_;
    std::string pmprefix_;
    std::map<std::string, std::string> listed_aliases_;  // display names of the listed modules
    int depth_ = 0;
    int validity_ = -1;  // -1 not known yet
    bool use_unsupported_;
    bool report_errors_ = true;
    bool optional_defdata_ = false;  // a missing definition file doesn't end the process

private:
    // The module or friend whose files are meant; one without a name for those of no module.
    const InstalledModule& moduleFor(int level, int index) const;
    std::string fileName(int level, const std::string& name, int internal_index) const;

    std::vector<std::string> chain_;  // the modules whose friends led to this one
    std::vector<std::string> names_;
    mutable std::vector<std::string> displayNames_;
    mutable std::optional<DARRAY_NAME> lists_[2];  // of names_ and of displayNames_
    mutable std::set<std::string> paths_;
};
