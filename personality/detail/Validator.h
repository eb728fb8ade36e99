#pragma once

#include <memory>
#include <string>
#include <vector>

#include "utilities/staticreaders/StaticAcdRead.h"

class PMPicImp;

namespace DeviceTraits {

using NameList = std::vector<std::string>;

struct SpdListData {
    NameList names;
    bool minspd = false;
    bool is411spd = false;
};

// Knows from the installed data which devices, packages and speed grades a family has. There is one class
// for each type of architecture. Names compare without regard to case.
class Validator {
public:
    // Belongs to the part that it serves.
    explicit Validator(const PMPicImp& part) : part_(part) {}
    Validator(const Validator&) = delete;
    Validator& operator=(const Validator&) = delete;
    virtual ~Validator();

    // Whether a module that the definition file describes has data for one of its devices.
    bool has_module_data(const StaticAcdRead& definition, const std::string& module) const;
    // The same for the devices that one key lists.
    virtual bool has_data_files(const StaticAcdRead& definition, const char* key,
                                const std::string& module) const;

    virtual bool is_valid_device(const std::string& device) const;
    virtual bool is_valid_package(const std::string& device, const std::string& package) const;
    virtual bool is_valid_speed(const std::string& device, const std::string& speed) const;

    // The names that there are, read once in the process.
    std::shared_ptr<const NameList> devices() const;
    std::shared_ptr<const NameList> packages(const std::string& device) const;
    std::shared_ptr<const SpdListData> speeds(const std::string& device) const;

    // These read the installation: of the part's module, and of its present device.
    virtual NameList build_device_list(bool ns) const;
    NameList build_package_list() const;
    SpdListData build_speed_list() const;

protected:
    const PMPicImp& part() const { return part_; }

private:
    const PMPicImp& part_;
};

// For "FPGA", "CPLD" and "CONFIG"; any other type ends the process with a message.
std::unique_ptr<Validator> make_validator(const std::string& type, const PMPicImp& part);

}  // namespace DeviceTraits
