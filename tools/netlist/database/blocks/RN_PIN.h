#pragma once

#include <array>

#include "tools/netlist/database/objects/RN_OBJECT.h"

// The direction of a pin. Files hold these numbers.
enum RN_PIN_TYPE : std::uint8_t {
    RN_PIN_NOTYPE = 0,
    RN_PIN_IN = 1,
    RN_PIN_OUT = 2,
    RN_PIN_TRI = 3,  // a three-state output
    RN_PIN_BI = 4,
};

// What a primitive's pin is for, its kind. Files hold these numbers.
enum RN_PIN_PRIMITIVE_TYPE : std::int32_t {
    RN_KIND_ANY = -1,  // for searches
    RN_KIND_IN = 0,
    RN_KIND_OUT,
    RN_KIND_CTL,
    RN_KIND_CLK,
    RN_KIND_CE,
    RN_KIND_SET,
    RN_KIND_RST,
    RN_KIND_PAD,
    RN_KIND_ADR,
    RN_KIND_RADR,
    RN_KIND_WADR,
    RN_KIND_SEL,
    RN_KIND_INA,
    RN_KIND_INB,
    RN_KIND_SSET,
    RN_KIND_SRST,
};

// A pin of a block. It belongs to the block; the design connects it.
class DORVEL_API RN_PIN : public RN_OBJECT {
public:
    RN_PIN() : RN_OBJECT(Name()) {}
    // A copy knows the signals of the original, but they don't know of it.
    explicit RN_PIN(const RN_PIN* source);
    ~RN_PIN() override = default;
    RN_COUNTED();

    // The signal that reaches it from outside the block, the one that goes on inside, and the one that ties
    // logical and physical pins together. Null where there is none.
    RN_SIGNAL* get_parent_signal() const;
    RN_SIGNAL* get_child_signal() const;
    RN_MAPSIGNAL* get_map_signal() const;

    RN_PIN_TYPE get_type() const { return type_; }
    void set_type(RN_PIN_TYPE type) { type_ = type; }
    // Whether the mapping inverts.
    bool get_mapinverted() const { return mapInverted_; }
    void set_mapinverted(bool inverted) { mapInverted_ = inverted; }

    // Copies all but the name. This is for pins that belong to no block: the signals don't learn of it.
    void copy_pin_data(const RN_PIN* source);

    virtual void dump(Port::Stream& out, std::uint8_t level, bool properties) const;
    virtual void write(UT_PTRFILE* file) const;

protected:
    RN_PIN(Name name, RN_PIN_TYPE type) : RN_OBJECT(std::move(name)), type_(type) {}

private:
    friend RN_BASESIGNAL;
    friend RN_DESIGN;
    friend RN_MAPSIGNAL;
    friend RN_NONPRIMITIVE;
    friend netlist::HierarchyReader;

    enum Side { Outside, Inside, Mapping, SideCount };
    // The pin knows the connection too, so that nobody has to search a signal that reaches a million pins.
    struct Tie {
        RN_BASESIGNAL* signal = nullptr;
        RN_CONN* conn = nullptr;
    };

    // These change pin and signal together, and leave networks alone. The first takes a side that is free,
    // and has to be told where the pin is.
    RN_CONN* attach(Side side, RN_BASESIGNAL* signal, RN_BLOCK* block, std::uint16_t index);
    void detach(Side side);

    std::array<Tie, SideCount> ties_;
    RN_PIN_TYPE type_ = RN_PIN_NOTYPE;
    bool mapInverted_ = false;
};

class DORVEL_API RN_PIN_PRIMITIVE final : public RN_PIN {
public:
    RN_PIN_PRIMITIVE() = default;
    explicit RN_PIN_PRIMITIVE(const RN_PIN_PRIMITIVE* source)
        : RN_PIN(source), inverted_(source->inverted_), kind_(source->kind_) {}
    RN_COUNTED();

    RN_PIN_PRIMITIVE_TYPE get_prim_type() const { return kind_; }
    // Whether the primitive inverts what passes the pin.
    bool get_inverted() const { return inverted_; }
    void set_inverted(bool inverted) { inverted_ = inverted; }

    void dump(Port::Stream& out, std::uint8_t level, bool properties) const override;
    void write(UT_PTRFILE* file) const override;

private:
    friend RN_PRIMITIVE;
    friend netlist::HierarchyReader;

    RN_PIN_PRIMITIVE(Name name, RN_PIN_TYPE type, RN_PIN_PRIMITIVE_TYPE kind)
        : RN_PIN(std::move(name), type), kind_(kind) {}

    bool inverted_ = false;
    RN_PIN_PRIMITIVE_TYPE kind_ = RN_KIND_IN;
};
