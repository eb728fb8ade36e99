#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace memmerge {

// What a write to a configuration register means for one who copies or explains a stream.
enum class RegisterKind : std::uint8_t {
    Unrecognized,
    Check,
    FrameAddress,
    FrameData,
    Silent,  // read only: a packet has no data
    DaisyChain,
    Command,
    Control,
    Control1,
    Mask,
    Options,
    Options1,
    MultiFrame,
    FrameLength,
    Identification,
    BootAddress,
    Timer,
    ReadbackCheck,
    Generic,
};

struct ConfigRegister {
    const char* name;
    RegisterKind kind;
};

// Some bits of a register.
struct ConfigFieldType {
    std::string_view name;
    unsigned high, low;

    constexpr std::uint32_t of(std::uint32_t value) const {
        return value >> low & ((2u << (high - low)) - 1);
    }
};

// The words of a family's configuration logic.
struct Vocabulary {
    unsigned addressBits;                        // that name a register in a packet's header
    std::span<const ConfigRegister> registers;   // by address
    std::span<const char* const> commandNames;   // by code
    std::span<const ConfigFieldType> farFields;  // the block type first
    std::span<const ConfigFieldType> corFields, ctlFields;
    std::span<const ConfigFieldType> cor1Fields = {}, ctl1Fields = {};
};

extern const Vocabulary kTornelVocabulary, kTornel2Vocabulary, kTornel4Vocabulary, kTornel5Vocabulary,
    kTornel6Vocabulary, kBrisca3Vocabulary, kBrisca3aVocabulary, kBrisca6Vocabulary;

// The value of the field with this name; 0 when there is none.
std::uint32_t valueOfField(std::span<const ConfigFieldType> fields, std::string_view name,
                           std::uint32_t value);

// What a field of an option or control register is for.
std::string_view descriptionOfField(std::string_view name);

}  // namespace memmerge
