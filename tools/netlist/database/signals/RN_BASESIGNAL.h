#pragma once

#include "tools/netlist/database/objects/RN_LIST.h"
#include "tools/netlist/database/objects/RN_OBJECT.h"

// Ties a signal to one pin of one block. It belongs to the signal.
class DORVEL_API RN_CONN final {
public:
    RN_CONN(const RN_CONN&) = delete;
    RN_CONN& operator=(const RN_CONN&) = delete;
    RN_COUNTED();

    RN_BLOCK* get_block() const { return block_; }
    std::uint16_t get_index() const { return index_; }
    RN_PIN* get_pin() const;

private:
    friend RN_BASESIGNAL;
    friend RN_NONPRIMITIVE;

    RN_CONN(RN_BLOCK* block, std::uint16_t index) : block_(block), index_(index) {}
    ~RN_CONN() = default;

    RN_BLOCK* block_;
    std::uint32_t place_ = 0;
    std::uint16_t index_;
};

// What signals and map signals share: the block in whose scope they lie, and their connections in the order
// of creation.
class DORVEL_API RN_BASESIGNAL : public RN_OBJECT {
public:
    RN_BLOCK* get_owner() const { return owner_; }  // null for a global signal
    bool isglobal() const { return !owner_; }
    // The depth of the owner in its tree; 0 for a global signal.
    std::uint8_t get_depth() const;
    // The signal's name behind the owner's hierarchical name: "cpu/alu/carry". Never null, at most 2047
    // characters, valid until the next call.
    const char* get_hiername() const;

    // Whether the user drew it: a global signal, or one of a user block that reaches another user block or
    // has the property USER_SIGNAL. The answer is remembered by adding that property.
    bool is_user();

    const BLIST_RN_CONN& conns() const { return conns_; }
    BLIST_RN_CONN* get_conn_list() { return &conns_; }
    std::uint32_t get_conn_count() const { return conns_.get_count(); }
    RN_CONN* find_conn(const RN_BLOCK* block, std::uint16_t index) const;
    void create_conn_iter(BLIST_ITER_RN_CONN*& iterator) const { iterator = new BLIST_ITER_RN_CONN(&conns_); }
    static void delete_conn_iter(BLIST_ITER_RN_CONN* iterator) { delete iterator; }

    void dump(Port::Stream& out, std::uint8_t level, bool properties) const;
    void write(UT_PTRFILE* file) const;

protected:
    RN_BASESIGNAL(RN_BLOCK* owner, Name name) : RN_OBJECT(std::move(name)), owner_(owner) {}
    ~RN_BASESIGNAL() override;

    // These leave the pin alone.
    RN_CONN* create_conn(RN_BLOCK* block, std::uint16_t index);
    bool delete_conn(RN_CONN* conn);

private:
    friend RN_BLOCK;
    friend RN_PIN;
    friend netlist::HierarchyReader;

    RN_BLOCK* owner_;
    BLIST_RN_CONN conns_{&RN_CONN::place_};
};
