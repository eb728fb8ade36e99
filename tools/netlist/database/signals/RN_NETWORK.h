#pragma once

#include "tools/netlist/database/signals/RN_SIGNAL.h"

// One electrical net: the signals of all levels that meet at the pins of blocks. The design merges and splits
// networks as connections come and go, so a pointer to one holds only until the next such change.
class DORVEL_API RN_NETWORK final : public RN_INSTANCE {
public:
    RN_COUNTED();

    // The hierarchical name of its highest signal, unless it was given a name. A given name lasts until one
    // of its signals comes, goes or is renamed, and files don't keep it.
    const char* get_name() const override;

    const BLIST_RN_SIGNAL& signals() const { return signals_; }
    std::uint32_t get_signal_count() const { return signals_.get_count(); }
    void create_signal_iter(BLIST_ITER_RN_SIGNAL*& iterator) const;
    static void delete_signal_iter(BLIST_ITER_RN_SIGNAL* iterator) { delete iterator; }
    // The signal that lies nearest to the root; the first where several do.
    RN_SIGNAL* get_highest_signal() const;

    // Whether it has the property USER_NET or a user signal. The answer is remembered by adding that
    // property.
    bool is_user();
    bool isclipped() const { return find_prop("CLIPPED") != nullptr; }
    // Answer the first constant 0 or 1 that the network reaches; null when there is none.
    RN_PRIMITIVE* iszero() const;
    RN_PRIMITIVE* isone() const;

    bool check() const;
    // With `full` each signal is dumped, not just named.
    void dump(Port::Stream& out, std::uint8_t level, bool full, bool properties) const;
    void write(UT_PTRFILE* file) const;

private:
    friend RN_DESIGN;
    friend netlist::HierarchyReader;

    explicit RN_NETWORK(int tag) : RN_INSTANCE(tag, Name()) {}
    ~RN_NETWORK() override = default;

    // Takes the signal out of the network that it was in.
    void add_signal(RN_SIGNAL* signal);
    void remove_signal(RN_SIGNAL* signal);
    void forgetName();

    std::uint32_t place_ = 0;
    BLIST_RN_SIGNAL signals_{&RN_SIGNAL::placeInNetwork_};  // doesn't own them
    // The signal is remembered, not its text: that changes with every block above it.
    mutable const RN_SIGNAL* namesake_ = nullptr;
    mutable Name derivedName_;
};
