#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/Export.h"
#include "tools/bitstream/bitfile/Bs_Manipulate.h"
#include "tools/bitstream/bitfile/Bs_Option.h"

class PM_DEVKEY;

// The options of one bit file, and the rules (Bs_Manipulate) by which they stand in its configuration map. A
// search for an index or a name that isn't there answers null; names are compared in any case.
class DORVEL_API Bs_OptionBag {
public:
    int getnumoptions() const { return static_cast<int>(options_.size()); }
    Bs_Option* getoption(int index) const;
    Bs_Option* getoption(const char* name) const;
    void addoption(std::unique_ptr<Bs_Option> option);
    // Adds an option that belongs to no bit file.
    void addoption(std::string name, std::vector<std::string> legalValues);

    int getnummanipulators() const { return static_cast<int>(manipulators_.size()); }
    Bs_Manipulate* getmanipulator(int index) const;
    Bs_Manipulate* getmanipulator(const char* name) const;
    // Reads the rule for the option of this name from the device data. False when they have none, or a
    // malformed one. For two bits at (10, 3) and (10, 4), of which the first is static, they say:
    //
    //     OPTION_NAME = 2,  10, 3,  10, 4,  00, Off,  01, On;
    //     STATIC_NAME = 0;
    bool addmanipulator(const char* name, const PM_DEVKEY* data, BS_BITFILE* owner);

    // Removes everything.
    void empty();

private:
    std::vector<std::unique_ptr<Bs_Option>> options_;
    std::vector<std::unique_ptr<Bs_Manipulate>> manipulators_;
};
