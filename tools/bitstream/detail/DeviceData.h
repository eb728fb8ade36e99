#pragma once

#include <memory>
#include <string>
#include <vector>

#include "personality/PM_DEVKEY.h"
#include "personality/PM_PIC.h"

namespace bitimage {

// The part of this name; it has no device when nobody knows it.
PM_PIC identifyPart(const std::string& name);
// What is known of the part's bitstreams; null for an unknown part and one without such data.
std::unique_ptr<PM_DEVKEY> bitstreamDataOf(const PM_PIC& part);
// Data that belong to no family; null or "" names those of the PROMs. A missing file ends the process.
PM_DEVKEY promData(const char* name);

using Fields = std::vector<std::string>;

// A value of the form "a, b, c".
Fields fieldsOf(const PM_DEVKEY& data, const std::string& key);
// A value of the form "a, b : c, d", up to its first empty record. Each has at least `least` fields.
std::vector<Fields> recordsOf(const PM_DEVKEY& data, const std::string& key, std::size_t least);

}  // namespace bitimage
