#include "tools/bitstream/bitfile/Bs_Manipulate.h"

#include "tools/bitstream/bits/Bs_Bitmap.h"
#include "tools/bitstream/detail/Texts.h"

std::string Bs_Manipulate::patternIn(const Bs_Bitmap& map) const {
    std::string pattern;
    for (const option_bits& bit : bits_) pattern += map.get(bit.row, bit.col) ? '1' : '0';
    return pattern;
}

const char* Bs_Manipulate::getvalue(const Bs_Bitmap* map) const {
    if (!map) return nullptr;
    const auto last =
        std::ranges::find(settings_.rbegin(), settings_.rend(), patternIn(*map), &Setting::pattern);
    return last == settings_.rend() ? nullptr : last->value.c_str();
}

bool Bs_Manipulate::canApply(const Setting& setting, const std::string& present) const {
    for (std::size_t i = 0; i < bits_.size(); ++i) {
        if (bits_[i].isstatic && setting.pattern[i] != present[i]) return false;
    }
    return setting.pattern.size() == bits_.size();
}

bool Bs_Manipulate::setvalue(Bs_Bitmap* map, const char* value) const {
    if (!map || !value) return false;
    const std::string present = patternIn(*map);
    for (const Setting& setting : settings_) {
        if (!bitimage::equalWithoutCase(setting.value, value) || !canApply(setting, present)) continue;
        for (std::size_t i = 0; i < bits_.size(); ++i)
            map->set(bits_[i].row, bits_[i].col, setting.pattern[i] == '1');
        return true;
    }
    return false;
}
