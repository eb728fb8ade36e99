#pragma once

#include <string>
#include <vector>

#include "platform/Export.h"

class Bs_Bitmap;

// One bit of an option in the configuration map. A static one is never changed: it chooses among settings
// that have the same value.
struct option_bits {
    int row = 0;
    int col = 0;
    bool isstatic = false;
};

// How the values of one option stand in a configuration map. Bs_OptionBag makes them from the device data.
class DORVEL_API Bs_Manipulate {
public:
    const char* getname() const { return name_.c_str(); }
    int getnumbits() const { return static_cast<int>(bits_.size()); }
    const option_bits& getbit(int index) const { return bits_.at(index); }

    // Answers the value that the map shows: that of the last setting whose pattern fits. Null when none fits,
    // or when `map` is null.
    const char* getvalue(const Bs_Bitmap* map) const;
    // Writes the first setting of this value that agrees with the map's static bits; the value is compared in
    // any case. False, and the map unchanged, when there is no such setting.
    bool setvalue(Bs_Bitmap* map, const char* value) const;

private:
    friend class Bs_OptionBag;

    struct Setting {
        std::string pattern;  // '0' or '1' for each bit
        std::string value;
    };

    explicit Bs_Manipulate(std::string name) : name_(std::move(name)) {}
    std::string patternIn(const Bs_Bitmap& map) const;
    bool canApply(const Setting& setting, const std::string& present) const;

    std::string name_;
    std::vector<option_bits> bits_;
    std::vector<Setting> settings_;
};
