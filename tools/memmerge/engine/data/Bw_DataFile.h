#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace memmerge {

struct DataSectionInfo {
    std::uint32_t loadAddress = 0, virtualAddress = 0;
    std::uint32_t byteCount = 0;
    std::uint64_t bitCount = 0;           // less than the bytes hold where a MEM file ends inside one
    const std::uint8_t* bytes = nullptr;  // null when the file has none
    std::string name = {};

    std::span<const std::uint8_t> content() const { return {bytes, bytes ? byteCount : 0}; }
};

// A program or other data for memories. The sections point into it, also after it has been moved.
struct Bw_DataFile {
    Bw_DataFile() = default;
    Bw_DataFile(Bw_DataFile&&) = default;
    Bw_DataFile& operator=(Bw_DataFile&&) = default;

    std::string fileName;  // as it was opened
    std::optional<std::uint32_t> startupAddress;
    std::vector<DataSectionInfo> programSections;  // what is loaded, in the order of the file
    std::vector<DataSectionInfo> sections;         // the named ones of an ELF file
    std::vector<std::uint8_t> image;
};

enum class DataFormat { Elf, HexText, BinaryText };

// By the extension, whatever its case: none, "elf" and "drf"; "mem" and "coe"; "mif". Others are a failure.
DataFormat formatOfDataFile(const std::string& name);

// `startText` is read before a text file, for its macros.
Bw_DataFile readDataFile(const std::string& name, const std::string& startText = {});

}  // namespace memmerge
