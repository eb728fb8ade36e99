#pragma once

#include <string>

#include "foundation/portability/components/CitI_IInterface.h"

// What the component library of the tests offers.
class DORVEL_API IGreeter : public CitI::IInterface {
public:
    static constexpr Port::DUID InterfaceId{"{5B8E2C1D-6A0F-4E3B-9C47-1D2A7F60B8E4}"};
    static constexpr Port::DUID SharedClassId{"{0C6F3A92-71BD-4D58-A1E0-93B4C25D7F16}"};
    static constexpr Port::DUID EachClassId{"{E47A1B60-2F9C-4A83-8D15-6B0E9C3F7A52}"};

    virtual std::string greet(const std::string& name) = 0;
    // How many greeters there are.
    virtual int living() = 0;
};
