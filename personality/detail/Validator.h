#pragma once

#include <functional>
#include <string>
#include <vector>

#include "personality/detail/Installation.h"
#include "utilities/staticreaders/StaticAcdRead.h"

class PMPicImp;

namespace DeviceTraits {

using NameList = std::vector<std::string>;

struct SpeedList {
    NameList names;
    bool hasMinimum = false;  // also "-0", the minimum speed
    bool has411 = false;
};

// Knows from the installed data which devices, packages and speed grades the module of a part has. Names
// compare without regard to case.
//
// This class serves CPLDs and FPGAs that are to be configured: all that a device needs is a package file.
class Validator {
public:
    // Belongs to the part that it serves.
    explicit Validator(const PMPicImp& part) : part_(part) {}
    Validator(const Validator&) = delete;
    Validator& operator=(const Validator&) = delete;
    virtual ~Validator();

    // Whether a module has the files of at least one device that its definition lists.
    bool has_module_data(const StaticAcdRead& definition, const std::string& module) const;

    virtual bool is_valid_device(const std::string& device) const;
    // Of the part's present device.
    virtual bool is_valid_package(const std::string& package) const;
    virtual bool is_valid_speed(const std::string& speed) const;

    // All names that there are, of the module and of the part's present device. They are read once in the
    // process and stay.
    const NameList& devices() const;
    const NameList& packages() const;
    const SpeedList& speeds() const;

protected:
    using Names = std::vector<std::string>;  // of one device, see DeviceNames.h

    virtual bool hasFiles(const StaticAcdRead& definition, const std::string& module,
                          const Names& device) const;
    virtual NameList readDevices() const;
    // Whether the module or its friends have a file "name.extension" for one of the names.
    static bool hasFile(const StaticAcdRead& definition, const std::string& module, const Names& device,
                        const std::string& extension);
    std::vector<Names> listedDevices() const;
    const PMPicImp& part() const { return part_; }

private:
    bool readFirst(const InstalledModule& module, const std::string& extension, const char* warning,
                   const std::function<bool(const std::string& path)>& read) const;
    NameList readPackages() const;
    SpeedList readSpeeds() const;

    const PMPicImp& part_;
};

// FPGAs that are designed for: a device also needs the model that design tools work with.
class FPGA_Validator : public Validator {
public:
    using Validator::Validator;

    bool is_valid_device(const std::string& device) const override;

protected:
    bool hasFiles(const StaticAcdRead& definition, const std::string& module,
                  const Names& device) const override;
    NameList readDevices() const override;

private:
    bool hasModel(const Names& device) const;
};

// Configuration PROMs: a device needs no files, and every package and speed will do.
class CONFIG_Validator : public Validator {
public:
    using Validator::Validator;

    bool is_valid_package(const std::string&) const override { return true; }
    bool is_valid_speed(const std::string&) const override { return true; }

protected:
    bool hasFiles(const StaticAcdRead&, const std::string&, const Names&) const override { return true; }
};

}  // namespace DeviceTraits
