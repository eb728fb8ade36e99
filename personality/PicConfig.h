#pragma once

#include "personality/PM_PIC.h"

namespace DeviceTraits {

// A part that is to be configured, not designed for: FPGAs count as known as soon as their packages are
// installed, also without the data that design tools need.
class DORVEL_API PicConfig : public PM_PIC {
public:
    PicConfig(const char* partname, bool report, PM_PARTNAME_BINDING binding);
    PicConfig(const PicConfig&) = delete;  // a copy is a plain PM_PIC
    ~PicConfig() override;
};

}  // namespace DeviceTraits
