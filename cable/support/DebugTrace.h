#pragma once

#include "cable/support/Settings.h"
#include "foundation/portstd/Port_Printf.h"

namespace DorCommNS {

// Tells on the standard output what an object does, if DOR_TAMBOR_TRACE_FLAG was ON when it was made.
class DebugTrace {
public:
    void print(const char* format, const auto&... values) const {
        if (isOn_) Port::printf(format, values...);
    }

private:
    bool isOn_ = settingIs("DOR_TAMBOR_TRACE_FLAG", "ON");
};

}  // namespace DorCommNS
