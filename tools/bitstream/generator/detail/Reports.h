#pragma once

#include <cstdint>
#include <string>

#include "tools/bitstream/generator/detail/Request.h"

// The texts that are written beside a PROM file. `now` is in seconds since 1970.
namespace bitimage {

// One PROM with its share of the images.
struct PlacedProm {
    const DARRAY_BS_PROMPTR* images;  // all of its address space, of which others may have a part, too
    std::int64_t start;
    std::int64_t size;
    std::string device;  // empty unless it can configure serially
    std::string baseName;
    std::uint32_t checksum = 0;
    bool isWritten = false;

    std::int64_t last() const { return start + size - 1; }
    std::string nameWith(const char* extension) const;
    std::string fileName() const { return nameWith(images->front()->getextension()); }
    std::string mapName() const { return nameWith("prm"); }
    std::string signatureName() const { return nameWith("sig"); }
    std::string descriptionName() const { return nameWith("cfi"); }
};

// For people: which file stands where.
std::string mapOf(const PlacedProm& prom, const Request& request, std::int64_t now);
// The checksum, for a programmer to compare with.
std::string signatureOf(const PlacedProm& prom, std::int64_t now);
// For the program that puts the file into the PROM.
std::string descriptionOf(const PlacedProm& prom, const Request& request, int spiWidth, std::int64_t now);

}  // namespace bitimage
