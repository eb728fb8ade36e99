#pragma once

#include <span>
#include <string_view>

#include "engine/bsdl/detail/BsdlStorage.h"
#include "engine/bsdl/detail/BsdlTokens.h"

// An attribute of the entity and what its value says. The reading functions throw UnexpectedToken.
struct BsdlAttribute {
    std::string_view name;
    void (*read)(BsdlTokens& in, BsdlStorage& model);  // null for a text that is only for people
    bool isNumber = false;                             // the value is a number; others are strings
    bool isOptional = false;                           // among those that come in a fixed order
};

void readDefaultPinMap(BsdlTokens& in, BsdlStorage& model);
void readPinMap(BsdlTokens& in, BsdlStorage& model);

extern const BsdlAttribute kConformance;
extern const BsdlAttribute kPortGrouping;
extern const BsdlAttribute kCompliancePatterns;
extern const std::span<const BsdlAttribute> kInstructionAttributes;
extern const std::span<const BsdlAttribute> kBoundaryAttributes;
extern const BsdlAttribute kRunBist;
extern const BsdlAttribute kInTest;
extern const std::span<const BsdlAttribute> kEmbeddedTapAttributes;
