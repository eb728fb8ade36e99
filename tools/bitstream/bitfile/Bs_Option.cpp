#include "tools/bitstream/bitfile/Bs_Option.h"

#include <utility>

#include "tools/bitstream/bitfile/BS_BITFILE.h"
#include "tools/bitstream/detail/Texts.h"

namespace {

// Null when the value is none of them.
const std::string* spellingOf(const char* value, const std::vector<std::string>& legalValues) {
    for (const std::string& legal : legalValues) {
        if (value && bitimage::equalWithoutCase(legal, value)) return &legal;
    }
    return nullptr;
}

}  // namespace

Bs_Option::Bs_Option(std::string name, std::vector<std::string> legalValues, BS_BITFILE* owner)
    : owner_(owner), name_(std::move(name)), legalValues_(std::move(legalValues)) {
    const char* value = owner ? owner->getoption(name_.c_str()) : nullptr;
    if (!value) value = getLegalValue(0);
    if (value) value_ = value;
}

const char* Bs_Option::getLegalValue(int index) const {
    return index >= 0 && index < getNumLegalValues() ? legalValues_[index].c_str() : nullptr;
}

bool Bs_Option::isValue(const char* value) const {
    return value && value_ ? bitimage::equalWithoutCase(*value_, value) : !value && !value_;
}

bool Bs_Option::isLegalValue(const char* value) const { return spellingOf(value, legalValues_) != nullptr; }

bool Bs_Option::setOptionValue(const char* value) {
    const std::string* const legal = spellingOf(value, legalValues_);
    if (!legal || (owner_ && !owner_->setoption(name_.c_str(), value))) return false;
    value_ = *legal;
    changed_ = true;
    return true;
}
