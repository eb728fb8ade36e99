#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/portability/Port_Range.h"
#include "personality/detail/PMSpecImp.h"
#include "personality/detail/Validator.h"

// What stands behind a PM_PIC; PM_PIC.h says what the operations of the same names do.
class PMPicImp : public PMSpecImp {
public:
    using PMSpecImp::PMSpecImp;
    PMPicImp(const PMPicImp& other);
    ~PMPicImp() override;

    // A new, empty one of the same class.
    virtual std::unique_ptr<PMPicImp> make_blank(PM_PARTNAME_BINDING binding) const;

    // Taking names apart. They answer whether all of the name was known.
    bool set_partname(const std::string& partname, bool report, PM_PARTNAME_BINDING binding, bool quiet);
    void set_family_part(const char* family, const char* part, const char* speed);
    // Whether the bound module is installed with its devices.
    bool check_installation();

    // Levels.
    bool set_pm(const char* name) override { return set_pm(name, true); }
    bool set_pm(const char* name, bool report);
    void clear() override;
    bool set_part(const char* part);
    void set_device(const std::string& name);
    bool set_package(const std::string& name);
    bool set_speed(const std::string& name);
    void clear_device();
    void clear_package();
    void clear_speed();
    bool fill_defaults();

    const std::string& vendor() const { return vendor_; }
    const std::string& family() const { return family_; }
    const std::string& device() const { return device_; }
    const std::string& package() const { return package_; }
    const std::string& speed() const { return speed_; }
    const std::vector<std::string>& internalNames() const { return internalNames_; }

    // Device names.
    std::string external_device_name(const std::string& name) const;  // empty for an unknown one
    std::vector<std::string> internal_device_names(const std::string& name) const;
    std::string internal_device_name(const std::string& name) const;
    bool matches_device(const std::string& name) const;

    // Files and lists.
    std::string get_levelname(int level, int index, int internal_index) const override;
    std::string find_datafile(int level, const std::string& folder, const std::string& name,
                              int first) const override;
    void make_list(const char* key, const char* value, bool with_base_mode) override;
    void make_macrolist();

    // What the family knows.
    bool isvalid(bool tospeed, bool quiet) override;
    bool isvaliddevicename(const char* device, bool quiet) const;
    bool isvalidpackagename(const char* package, bool quiet) const;
    bool isvalidspeedname(const char* speed, bool quiet);
    bool isvalidpartname(const char* part, std::string& device, std::string& package, bool quiet) const;
    bool isvalidpartname(const std::string& part, std::string& module, bool quiet) const;
    bool is_disallowed_speed(const std::string& speed) const;
    std::vector<std::string> supportedRanges() const;
    std::string range() const;
    std::string subFamilySpecifier() const;
    std::string subFamily() const;

    void printme(const char* label) const override;

protected:
    virtual std::unique_ptr<DeviceTraits::Validator> makeValidator(const std::string& archtype) const;

private:
    friend class PM_PIC;

    enum Status { kFound, kNoModule, kBadDevice, kBadPackage, kBadSpeed };

    void set_archtype(std::string type);
    // Takes the definition data of the part itself in place of that of its family.
    void load_partdata();
    void recomputeDepth();

    std::string device_;  // its external name, in small letters like all but the speed
    std::vector<std::string> internalNames_;
    std::string package_;
    std::string speed_;
    std::string vendor_;
    std::string family_;
    std::string partNameLetter_;   // that part names leave out
    std::string requestedDevice_;  // as it was named
    std::string archtype_;
    std::unique_ptr<DeviceTraits::Validator> validator_;
    Status status_ = kFound;
    std::string statusTexts_[5];
    bool minspd_ = false;
    bool is411spd_ = false;
    bool hasPartData_ = false;
};
