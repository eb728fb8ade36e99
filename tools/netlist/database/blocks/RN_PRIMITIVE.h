#pragma once

#include <string>

#include "tools/netlist/database/blocks/PinPart.h"

// Files hold these numbers. Behind each type its pins; "*" marks those of which there are as many as the
// primitive is wide.
enum RN_PRIMITIVE_TYPE : std::uint8_t {
    RN_PRIM_BUF = 0,   // IN OUT
    RN_PRIM_CKBUF,     // IN OUT
    RN_PRIM_AND,       // IN* OUT
    RN_PRIM_OR,        // IN* OUT
    RN_PRIM_XOR,       // IN* OUT
    RN_PRIM_TRI,       // IN OUT CTL
    RN_PRIM_FF,        // IN CLK CE SET RST OUT
    RN_PRIM_LATCH,     // IN CLK SET RST GE OUT
    RN_PRIM_PAD,       // PAD
    RN_PRIM_ONE,       // OUT
    RN_PRIM_ZERO,      // OUT
    RN_PRIM_PULLUP,    // OUT
    RN_PRIM_PULLDOWN,  // OUT
    RN_PRIM_RAM,       // ADR* IN WE OUT
    RN_PRIM_ROM,       // ADR* OUT
    RN_PRIM_RAMS,      // ADR* IN CLK WE OUT
    RN_PRIM_RAMD,      // RADR* WADR* IN CLK WE OUT
    RN_PRIM_MUX,       // INA INB SEL OUT
    RN_PRIM_SFF,       // IN CLK CE SET RST SSET SRST OUT
    // A type that only old files have. It is read as a plain block with the property TERMINAL.
    RN_PRIM_RETIRED = 255,
};

// Stands for the width where a type has none.
constexpr std::uint16_t RN_NO_WIDTH = 0xFFFF;

// The half of a block that makes it a gate, flip-flop, pad or memory: its type and width say which pins it
// has. A width of 1 gives a primitive without any, with the status RN_BAD_PIN.
//
// Names that are answered stay valid until the next call of a function of the same name.
class DORVEL_API RN_PRIMITIVE : public netlist::PinPart {
public:
    RN_PRIMITIVE_TYPE get_prim_type() const { return type_; }
    std::uint16_t get_width() const;
    // Whether a primitive can have this type and width. If not, the status is RN_BAD_PRIMITIVE.
    static bool check_width(RN_PRIMITIVE_TYPE type, std::uint16_t width);

    // The name in libraries, such as "D_AND3" or, by its number of words, "D_RAM16".
    static const char* get_prim_name(RN_PRIMITIVE_TYPE type, std::uint16_t width);
    // The name of this primitive in libraries, which also tells inverters, latches with an enable and the
    // directions of pads apart.
    const char* get_prim_name() const;

    RN_PIN_PRIMITIVE* get_prim_pin(std::uint16_t index) const;
    // The n-th pin of a kind, counted from 0, and its index; null or RN_NO_PIN when there are fewer. With
    // RN_NO_PIN as `n` it is the first.
    RN_PIN_PRIMITIVE* get_prim_pin(RN_PIN_PRIMITIVE_TYPE kind, std::uint16_t n) const;
    std::uint16_t get_prim_index(RN_PIN_PRIMITIVE_TYPE kind, std::uint16_t n) const;
    // Stores the kind of the pin at this index, and as `n` its number among the pins of that kind, or
    // RN_NO_PIN for a kind that is single. Both stay as they are when there is no such pin.
    void get_index_prim(std::uint16_t index, RN_PIN_PRIMITIVE_TYPE& kind, std::uint16_t& n) const;
    // Whether the primitive has as many pins of this kind as it is wide.
    bool is_param_pin(RN_PIN_PRIMITIVE_TYPE kind) const;
    bool is_param_pin(std::uint16_t index) const;
    // The name that the type gives the pin, whatever it is called now. Empty, after RN_BAD_PIN, for none.
    const char* get_prim_pinname(RN_PIN_PRIMITIVE_TYPE kind, std::uint16_t n) const;
    const char* get_prim_pinname(std::uint16_t index) const;

    // Pin i of the first `count` takes the inversion of pin map[i], which must be one of them and of the same
    // kind; else nothing changes.
    bool swap_inversions(const std::uint16_t* map, std::uint16_t count);

    // Whether the pins are those of the type.
    bool check() const;
    void dump(Port::Stream& out, std::uint8_t level, bool properties) const;
    void write(UT_PTRFILE* file) const;

protected:
    RN_PRIMITIVE(RN_PRIMITIVE_TYPE type, std::uint16_t width);
    // Copies the pins of another primitive, without their signals.
    RN_PRIMITIVE(const RN_PRIMITIVE* source, bool withProperties);
    RN_PRIMITIVE(RN_PRIMITIVE_TYPE type, Pins pins) : PinPart(std::move(pins)), type_(type) {}
    ~RN_PRIMITIVE() = default;

private:
    friend netlist::HierarchyReader;

    bool hasPinsOfType() const;

    RN_PRIMITIVE_TYPE type_;
};
