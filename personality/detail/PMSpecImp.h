#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "personality/PM_DEVKEY.h"
#include "personality/PM_SPEC.h"

// What stands behind a PM_SPEC; PM_SPEC.h says what the operations of the same names do. PMPicImp adds the
// levels below the module.
class PMSpecImp {
public:
    explicit PMSpecImp(PM_PARTNAME_BINDING binding);
    PMSpecImp(const PMSpecImp& other);
    PMSpecImp& operator=(const PMSpecImp&) = delete;
    virtual ~PMSpecImp();

    bool verify_and_set_pm(const char* pm, bool set);
    virtual bool set_pm(const char* pm);
    virtual bool isvalid(bool quiet, bool flag);
    bool isvalidpmname(const char* name, bool quiet) const;
    // Unbinds the module. Friends and lists stay.
    virtual void clear();
    void clear_friends() { friends_.clear(); }

    const std::string& pm() const { return pm_; }
    int depth() const { return depth_; }
    bool isunsupported() const { return unsupported_; }
    bool admitsUnsupported() const { return use_unsupported_; }
    const std::string& pmprefix() const { return pmprefix_; }
    const std::vector<std::string>& friends() const { return friends_; }
    // Null without definition data.
    const PM_DEVKEY* defdata() const { return defdata_ ? &*defdata_ : nullptr; }
    PM_DEVKEY* defdata() { return defdata_ ? &*defdata_ : nullptr; }

    // Lists.
    virtual void make_list(const char* key, const char* value, bool with_base_mode);
    const DARRAY_NAME& get_list(bool display) const;
    void clear_list() { setList({}); }
    std::string GetName() const;

    // Files. Empty texts where there is none.
    virtual std::string get_levelname(int level, int index, int internal_index) const;
    // Looks for a file in a folder of all installations, such as "/tornel4/data/". `first` is the first
    // internal name of a device to try.
    virtual std::string find_datafile(int level, const std::string& folder, const std::string& name,
                                      int first) const;
    std::string GetDatafileName(int level, const std::string& name, bool search, int index) const;
    std::vector<std::string> getdatafiles(const std::string& name) const;
    std::string gethelpfilename(int level, const std::string& name, bool search, int index) const;
    std::string getexecfilename(int level, const std::string& name, bool search) const;
    std::string getdllfilename(const std::string& name) const;
    // A copy of the text that lives as long as this object; null for an empty one.
    const char* keep(const std::string& path) const;

    virtual void printme(const char* label) const;

protected:
    // Loads the definition file of a module, with what it takes from its friends if asked. Nothing when it
    // can't be used; `report` says why.
    std::optional<PM_DEVKEY> load_defdata(bool follow_friends, bool report, bool optional);

    // Replaces the list of names.
    void setList(std::vector<std::string> names);

    std::string pm_;
    std::string pmprefix_;
    std::vector<std::string> friends_;  // nearest first
    std::optional<PM_DEVKEY> defdata_;
    std::map<std::string, std::string> listed_aliases_;  // display names of the listed modules
    int depth_ = 0;
    int validity_ = -1;  // -1 not known yet
    bool use_unsupported_;
    bool unsupported_ = false;
    bool report_errors_ = true;
    bool optional_defdata_ = false;  // a missing definition file doesn't end the process

private:
    std::string folderOf(const std::string& module, bool isUnsupported) const;

    bool probing_ = false;
    std::vector<std::string> names_;
    mutable std::vector<std::string> displayNames_;
    mutable std::optional<DARRAY_NAME> lists_[2];  // by names and by display names
    mutable std::set<std::string> paths_;
};
