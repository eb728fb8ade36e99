#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/Export.h"

class BS_BITFILE;

// An option of a bit file with the values that it may take. Values are compared in any case.
class DORVEL_API Bs_Option {
public:
    // The option begins with the value that the owner has, or else with the first legal one. The owner may be
    // null.
    Bs_Option(std::string name, std::vector<std::string> legalValues, BS_BITFILE* owner);

    BS_BITFILE* getOwner() const { return owner_; }
    const char* getOptionName() const { return name_.c_str(); }
    // The value; null while the option has none.
    const char* getOptionValue() const { return value_ ? value_->c_str() : nullptr; }
    int getNumLegalValues() const { return static_cast<int>(legalValues_.size()); }
    // The legal value at this index; null when there is none.
    const char* getLegalValue(int index) const;

    bool isValue(const char* value) const;
    bool isLegalValue(const char* value) const;
    // Sets the value here and in the owner. False, and nothing changes, for a value that is illegal or that
    // the owner refuses.
    bool setOptionValue(const char* value);
    bool isChanged() const { return changed_; }

private:
    BS_BITFILE* owner_;
    std::string name_;
    std::optional<std::string> value_;
    std::vector<std::string> legalValues_;
    bool changed_ = false;
};
