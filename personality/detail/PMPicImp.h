#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "foundation/portability/text/Port_Range.h"
#include "personality/detail/DeviceData.h"
#include "personality/detail/PMSpecImp.h"
#include "personality/detail/Validator.h"

// What stands behind a PM_PIC; PM_PIC.h says what the operations of the same names do.
class PMPicImp : public PMSpecImp {
public:
    // What is to be done with the part: see PicConfig.
    enum class Purpose { Design, Configuration };
    // What of a part's name was wrong.
    enum Status { kFound, kBadModule, kBadDevice, kBadPackage, kBadSpeed };
    // A module that can be had, "vendor:family", and its name.
    struct Family {
        std::string title;
        std::string module;
    };

    PMPicImp(PM_PARTNAME_BINDING binding, Purpose purpose);
    // The copy is there for designing.
    PMPicImp(const PMPicImp& other);
    ~PMPicImp() override;

    // Takes a part's name apart. True when all of it was understood; otherwise the levels that were stay set,
    // and with `report` status() and statusText() say what is wrong. Unless `quiet`, a module with an invalid
    // pattern ends the process.
    bool set_partname(const std::string& partname, bool report, PM_PARTNAME_BINDING binding, bool quiet);
    void set_family_part(const std::string& family, const char* part, const char* speed);
    Status status() const { return status_; }
    const std::string& statusText() const { return statusText_; }
    void resetStatus() { status_ = kFound; }
    // Whether the name was understood or, without one, whether the module has its devices installed.
    bool isInstalled() const;

    // The levels of the part. Names are in small letters, but for the speed.
    bool set_pm(const char* name) override { return set_pm(name, true); }
    bool set_pm(const char* name, bool report);
    bool set_device(const std::string& name);  // false for an unknown one; then there is none
    bool set_package(const std::string& name);
    bool set_speed(const std::string& name);
    bool set_part(const char* part);
    bool fill_defaults();
    void clear() override;

    const std::string& vendor() const { return vendor_; }
    const std::string& family() const { return family_; }
    const std::string& device() const { return levels_.device; }
    const std::vector<std::string>& internalNames() const { return levels_.internalNames; }
    const std::string& package() const { return levels_.package; }
    const std::string& speed() const { return levels_.speed; }
    bool isSame(const PMPicImp& other) const;

    std::string databookName() const;
    std::string part() const;
    std::string partname() const;

    // Names of devices.
    std::string external_device_name(const std::string& name) const;  // empty for an unknown one
    // At least one: "NO_INTERNAL_DEVICE_NAME" when there is none.
    std::vector<std::string> internal_device_names(const std::string& name) const;
    bool matches_device(const std::string& name) const;

    std::string get_levelname(int level, int index, int internal_index) const override;
    std::string find_datafile(int level, const std::string& folder, const std::string& name,
                              int first) const override;

    // What there is.
    void make_list(const char* key, const char* value, bool with_base_mode) override;
    void make_macrolist();
    bool isvalid(bool tospeed, bool quiet) override;
    bool isvaliddevicename(const char* device, bool quiet) const;
    bool isvalidpackagename(const char* package, bool quiet) const;
    bool isvalidspeedname(const char* speed, bool quiet);
    bool isvalidpartname(const char* part, std::string& device, std::string& package, bool quiet) const;
    bool isvalidpartname(const std::string& part, std::string& module, bool quiet) const;

    // What is known of the part.
    std::string GetSubFamilySpecifier() const;
    std::string GetSubFamily() const;
    std::vector<std::string> getsupportedranges() const { return values("RANGES"); }
    std::string get_range() const;
    bool minspd = false;
    bool has411spd = false;

    void printme(const char* label) const override;
    // The blocks of data files that are meant for this part.
    PartKeys partKeys() const;
    // The part's own data once it was needed, until then those of its module.
    const PM_DEVKEY* defdata() const override { return partdata_ ? partdata_.get() : PMSpecImp::defdata(); }

private:
    struct Levels {
        std::string device;  // the external name
        std::string requestedDevice;
        std::vector<std::string> internalNames;
        std::string package;
        std::string speed;
    };

    std::unique_ptr<DeviceTraits::Validator> makeValidator(const std::string& archtype) const;
    void clear_device();
    bool hasPartNameLetter() const;
    void recomputeDepth();
    void load_partdata();

    bool understand(const std::string& name, bool report, PM_PARTNAME_BINDING binding, bool quiet);
    bool findByTable(const std::string& name, bool report);
    bool findBySearch(const std::string& name, bool report, PM_PARTNAME_BINDING binding, bool quiet);
    bool apply_device_match(const std::string& name, bool report, const Port_Range& match);
    void setStatus(bool report, Status status, const std::string& text);

    std::vector<Family> families(const char* key, const char* value, bool with_base_mode, bool with_config);
    bool is_module_supported(const std::string& module) const;
    bool is_disallowed_speed(const std::string& speed);
    std::vector<std::string> nextNames();
    // The fields of a list in the definition data.
    std::vector<std::string> values(const char* key) const;

    const Purpose purpose_;
    Levels levels_;
    std::string vendor_;
    std::string family_;
    std::string partNameLetter_;  // the first letter of devices that part names leave out
    std::string archtype_;
    std::unique_ptr<DeviceTraits::Validator> validator_;
    // By device and package. Callers hold them for as long as the module is bound.
    std::map<std::string, std::shared_ptr<const PM_DEVKEY>> partdataOf_;
    std::shared_ptr<const PM_DEVKEY> partdata_;
    Status status_ = kFound;
    std::string statusText_;
};
