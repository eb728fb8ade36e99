#pragma once

#include "tools/netlist/database/signals/RN_BASESIGNAL.h"

// A wire on one level of the hierarchy. A local signal reaches pins of its owner from inside and pins of the
// owner's children from outside; a global one those of the roots from inside and all others from outside.
// The design makes, connects and deletes signals.
class DORVEL_API RN_SIGNAL final : public RN_BASESIGNAL {
public:
    RN_COUNTED();

    RN_NETWORK* get_network() const { return network_; }
    // Its network gives up a name that it was given.
    void set_name(const char* name) override;
    // For messages: the name in quotes and the network's tag. Valid until the next call.
    const char* get_id_string() const;

    // Whether it has this owner, and each pin that it reaches knows of it. A global signal needs a name.
    bool check(const RN_BLOCK* owner) const;
    void dump(Port::Stream& out, std::uint8_t level, bool properties) const;
    void write(UT_PTRFILE* file) const;

private:
    friend RN_BLOCK;
    friend RN_DESIGN;
    friend RN_NETWORK;
    friend netlist::HierarchyReader;

    explicit RN_SIGNAL(Name name) : RN_BASESIGNAL(nullptr, std::move(name)) {}
    ~RN_SIGNAL() override = default;

    // How often a global signal was renamed; a design's index of their names is stale after that.
    static std::uint64_t globalRenames_;

    RN_NETWORK* network_ = nullptr;
    std::uint32_t placeInScope_ = 0;
    std::uint32_t placeInNetwork_ = 0;
};
