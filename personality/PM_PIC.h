#pragma once

#include "personality/PM_SPEC.h"

class PMPicImp;

// Identifies a programmable part by vendor:family:device:package:speed. The family is a personality module,
// which knows the devices, packages and speed grades that there are.
//
//     const PM_PIC part("dq3b500e-4pk100", true, PM_BINDING_SUPPORTED_ONLY);
//     const char* reason = "";
//     if (part.geterrorstatus(reason) != 0) refuse(reason);
//
// As a PM_SPEC it stands for the family's module and has three more levels of files: 2 those of the device,
// under its internal names, 3 of the package, 4 of the speed. What was said there about names from outside,
// texts and threads holds here, too.
class DORVEL_API PM_PIC : public PM_SPEC {
public:
    using Text = Port::StringBase<char>;

    // Takes a part's name apart and finds the family that knows it; an unknown one leaves the object empty.
    // With `report` geterrorstatus() tells what was wrong.
    // Name the binding by its constant: a plain 0 is a null text, and chooses the other constructor.
    PM_PIC(const char* partname, bool report, PM_PARTNAME_BINDING binding);
    // The part of a family, which may be given as "vendor:family"; null texts are left out. Messages say
    // what doesn't fit together. A family that isn't installed ends the process.
    explicit PM_PIC(const char* family = nullptr, const char* part = nullptr, const char* speed = nullptr);
    PM_PIC(const PM_PIC& other);
    ~PM_PIC() override;

    // Each of these sets one level of the part, clears those below it, and answers whether it could be set. A
    // family and a device must be known to the installation. Packages and speed grades are taken as they
    // come: isvalid() tells whether they exist.
    using PM_SPEC::set_pm;
    bool set_pm(const char* name, bool report);
    bool set_arch(const char* name) { return set_pm(name); }
    bool set_part(const char* part);  // device and package from one text
    bool set_device(const char* name);
    bool set_package(const char* name);
    bool set_speed(const char* name);
    // Takes the first device, package and speed in place of those that are missing. Without any in the
    // installation the process ends.
    bool fill_defaults();

    // How much of the part is set: 0 nothing, 1 family, 2 device, 3 package, 4 speed.
    using PM_SPEC::get_depth;
    // These answer null where nothing is set.
    const char* get_arch() const { return get_pm(); }
    const char* get_arch_friend(int index) const { return get_pm_friend(index); }
    const char* get_vendor() const;
    const char* get_family() const;
    const char* get_device() const;
    const char* get_package() const;
    const char* get_speed() const;  // with its leading '-'

    // The names under which the installation keeps the device's files.
    int get_num_idnames() const;
    const char* get_internal_device(int index) const;

    // Two flags of the device's speed data, which are known once make_list() has listed the speeds: whether
    // there is the minimum speed "-0", and one that is only kept for callers.
    bool get_minspd() const;
    bool get_411spd() const;
    void set_minspd(bool mark);
    void set_411spd(bool mark);

    // The part's name in different forms, "dq3b500e-4pk100", "3b500epk100" and "3b500epk100-4"; empty when
    // something is missing.
    Text getDatabookName() const;
    Text get_part() const;
    Text get_partname() const;

    // Which level of the part's name was wrong: 1 family, 2 device, 3 package, 4 speed, or 0 for none. `text`
    // receives what stood there, and stays as it was when that was nothing. Where a level is missing
    // altogether, getpicstatus() names it, and geterrorstatus() answers 0 and forgets it.
    int getpicstatus(const char*& text) const;
    int geterrorstatus(const char*& text) const;
    // Whether the part's name was found, or else the family is installed with its devices.
    bool IsValid() const;
    // Whether both have the same levels set, with the same names.
    bool operator==(const PM_PIC& other) const;

    // Devices are named by their external name, with or without its prefix, or an internal one.
    bool matches_device(const char* name) const;
    // The first internal name of a device; "NO_INTERNAL_DEVICE_NAME" when it is unknown.
    Text find_internal_device(const char* name) const;
    // The external name; empty when it is unknown.
    Text find_external_device(const char* name) const;

    // Lists what can be set next: families ("vendor:family", which the constructor takes), devices, packages
    // or speeds. The filter works on families only; as a key "PHYSICAL" or "LOGICAL" stands for that
    // SUPPORT_MODE.
    using PM_SPEC::make_list;
    // Lists the macro files of the family.
    void make_macrolist();

    // Whether everything is set and valid down to the package or, with `tospeed`, the speed.
    bool isvalid(bool tospeed, bool quiet) { return PM_SPEC::isvalid(tospeed, quiet); }
    // Whether the bound family knows these names; unless quiet, a message explains a false.
    bool isvaliddevicename(const char* device, bool quiet) const;
    bool isvalidpackagename(const char* package, bool quiet) const;
    bool isvalidspeedname(const char* speed, bool quiet) const;
    bool isvalidpartname(const char* part, bool quiet) const;
    // Also tells the device and the package of which the name consists.
    bool isvalidpartname(const char* part, Text& device, Text& package, bool quiet) const;
    // Whether any family knows the part. `module` receives the family's module.
    bool isvalidpartname(const Text& part, Text& module, bool quiet) const;

    // The group of devices within the family to which this one belongs: the letters that stand for it in the
    // device's name, and the group's name.
    Text GetSubFamilySpecifier() const;
    Text GetSubFamily() const;
    // Appends the temperature ranges of the family; false when it names none. get_range() is the range of
    // this part's speed grade.
    bool getsupportedranges(std::vector<Text>& ranges) const;
    Text get_range() const;

protected:
    explicit PM_PIC(std::unique_ptr<PMPicImp> imp);

private:
    PMPicImp& pic() const;
};
