#pragma once

#include "engine/bsdl/detail/BsdlAttributes.h"

// The attributes for in-system configuration, in their fixed order.
extern const std::span<const BsdlAttribute> kIscAttributes;
