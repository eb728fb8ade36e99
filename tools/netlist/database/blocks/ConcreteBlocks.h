#pragma once

#include <concepts>
#include <utility>

#include "tools/netlist/database/blocks/BlockSides.h"
#include "tools/netlist/database/blocks/RN_NONPRIMITIVE.h"
#include "tools/netlist/database/blocks/RN_PRIMITIVE.h"

namespace netlist {

// A whole block: the half that says in which tree it stands, joined with the half that has its pins.
template <class Side, class Part, RN_BLOCK_TYPE Type>
class DORVEL_API JoinedBlock : public Side, public Part {
public:
    RN_BLOCK_TYPE get_block_type() const final { return Type; }
    RN_BLOCK* get_block() const final { return const_cast<JoinedBlock*>(this); }
    RN_PRIMITIVE* get_primitive() const final { return partIfItIs<RN_PRIMITIVE>(); }
    RN_NONPRIMITIVE* get_nonprimitive() const final { return partIfItIs<RN_NONPRIMITIVE>(); }
    std::uint16_t get_pin_count() const final { return Part::get_pin_count(); }
    RN_PIN* get_pin(std::uint16_t index) const final { return Part::get_pin(index); }

    bool check(const RN_DESIGN* design) const final {
        const bool sideIsSound = Side::check(design);
        return Part::check() && sideIsSound;
    }
    using Side::dump;
    void write(UT_PTRFILE* file) const final {
        Side::write(file);
        Part::write(file);
    }

private:
    friend RN_DESIGN;
    friend HierarchyReader;

    template <class... Arguments>
    JoinedBlock(int tag, Name name, Arguments&&... forPins)
        : Side(tag, std::move(name)), Part(std::forward<Arguments>(forPins)...) {}

    template <class Asked>
    Asked* partIfItIs() const {
        if constexpr (std::same_as<Asked, Part>) return const_cast<JoinedBlock*>(this);
        return nullptr;
    }

    void dumpPins(Port::Stream& out, std::uint8_t level, bool properties) const final {
        Part::dump(out, level, properties);
    }
};

}  // namespace netlist

class DORVEL_API RN_LOGBLOCK final
    : public netlist::JoinedBlock<RN_BASELOGBLOCK, RN_NONPRIMITIVE, RN_LOGICAL_BLOCK> {
public:
    using JoinedBlock::JoinedBlock;
    RN_COUNTED();

private:
    ~RN_LOGBLOCK() override = default;
};

class DORVEL_API RN_LOGPRIM final
    : public netlist::JoinedBlock<RN_BASELOGBLOCK, RN_PRIMITIVE, RN_LOGICAL_PRIMITIVE> {
public:
    using JoinedBlock::JoinedBlock;
    RN_COUNTED();

private:
    ~RN_LOGPRIM() override = default;
};

class DORVEL_API RN_PHYSBLOCK final
    : public netlist::JoinedBlock<RN_BASEPHYSBLOCK, RN_NONPRIMITIVE, RN_PHYSICAL_BLOCK> {
public:
    using JoinedBlock::JoinedBlock;
    RN_COUNTED();

private:
    ~RN_PHYSBLOCK() override = default;
};

class DORVEL_API RN_PHYSPRIM final
    : public netlist::JoinedBlock<RN_BASEPHYSBLOCK, RN_PRIMITIVE, RN_PHYSICAL_PRIMITIVE> {
public:
    using JoinedBlock::JoinedBlock;
    RN_COUNTED();

private:
    ~RN_PHYSPRIM() override = default;
};
