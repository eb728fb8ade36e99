#pragma once

#include <cstdint>
#include <memory>

#include "platform/Export.h"

// The classes whose names begin with BwUtil_ merge programs into the memories that a memory map describes.
// All of them are handles: a copy shares its state with the original. They are for one thread at a time, and
// they tell what went wrong through the message managers of the process, as status lines.

class BwUtil_BramSpace;
struct BwUtil_BramMapping_impl;

// A function that is told how far a long operation is. An answer other than 0 stops the operation.
using BwUtil_Message_Callback = std::int32_t (*)(std::uint32_t percent, const char* text);

// The memory map of one BMM file on one device.
class DORVEL_API BwUtil_BramMapping {
public:
    enum BwUtil_Results : std::int32_t {
        kCatalogueWritten = -2,  // an option file or text asked for the list of messages
        kEndOfData = -1,         // a bitstream ends too early
        kSuccess = 0,
        kFileError = 1,  // can't be found, read or written, or has no name
        kBadData = 2,
        kBadDefinition = 3,  // an error in a memory map, an unexpected symbol, a null argument
        kNoAddressSpace = 4,
        kNoMoreBrams = 5,  // or no more INIT strings, or a location without "RAMB"
        kLocationIsFixed = 6,
        kOutOfRoom = 7,  // of memory, or data runs out of its address space
        kNoMoreMemories = 7,
        kUnknownDevice = 8,  // or a bitstream that doesn't fit the device
        kUnknownFormat = 10,
        kUnknownName = 11,
        kNotLocated = 12,  // no block RAMs, or some without a location
        kNoStartAddress = 13,
        kBadOption = 14,
        kStopped = 15,  // the callback has stopped the operation
        kNoMoreProcessors = 16,
        kEmptyFile = 17,
        kNoBootAddress = 18,
        kUnknownTag = 19,
        kPreprocessorError = 21,
    };

    // Single bits, so that a set of them is a mask. An address space has the type of its first range.
    enum BwUtil_Mem_Types : std::uint32_t {
        kRamb4 = 0x0001,
        kRamb8 = 0x0002,   // and RAMB9
        kRamb16 = 0x0004,  // and RAMB18
        kRamb32 = 0x0008,  // and RAMB36
        kMemory = 0x1000,
        kUserDefined = 0x8000,  // by DEFINE_MEMORY_TYPE

        kBlockRams = 0x000F,
        kExternalMemories = 0xF000,
        kAllTypes = 0x7FFFFFFF,
    };

    enum BwUtil_Processor_Type : std::uint32_t {
        kPpc405 = 1,
        kHalyard = 2,
        kBollard = 4,
        kPpc440 = 8,
        kConfigProm = 256,
    };

    // Two values for the `count` of GetAddressSpace().
    static constexpr std::int32_t kAllSpaces = -1;
    static constexpr std::int32_t kNextSpace = 0;

    BwUtil_BramMapping();
    ~BwUtil_BramMapping();
    BwUtil_BramMapping(const BwUtil_BramMapping&) = default;
    BwUtil_BramMapping& operator=(const BwUtil_BramMapping&) = default;

    // Reads a memory map for a part, in place of the map that was open. After a failure none is open.
    BwUtil_Results OpenBramMapping(const char* partName, const char* bmmFileName);
    std::uint32_t CountMappingSpaces() const;

    // Selects address spaces: all of them (kAllSpaces), the next one (kNextSpace), or those that `count`
    // names of spaces or maps stand for. Where `names` is null, a positive `count` selects the space with
    // this number, counted from 1. The selection belongs to this object and lives until the next is asked
    // for; `space` is null after a failure.
    BwUtil_Results GetAddressSpace(std::int32_t count, const char* const* names, BwUtil_BramSpace*& space);
    // Makes the space with this number, counted from 1, the next one.
    BwUtil_Results ResetNextAddressSpace(std::uint32_t index);

    // Unless `writeAnnotatedFile` is 0, writes the map with its present locations: "name_bd.bmm" beside
    // "name.bmm". The mapping stays open, whatever the name of this function says.
    BwUtil_Results CloseBramMapping(unsigned char writeAnnotatedFile);

private:
    std::shared_ptr<BwUtil_BramMapping_impl> impl_;
};
