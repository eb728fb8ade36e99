/*
 * Ties pins to a map signal and keeps three things in step: the pin's Mapping tie, its inverted
 * flag and the remembered connection to the owner's pin. The public methods check their arguments
 * and then go through attach and detach, which check nothing themselves.
 */
#include "tools/netlist/database/signals/RN_MAPSIGNAL.h"

#include "tools/netlist/database/blocks/BlockSides.h"
#include "tools/netlist/database/blocks/RN_PIN.h"
#include "tools/netlist/database/detail/Dumping.h"

using namespace netlist;

// The pin must exist. A connection to the owner's own block is remembered in ownConn_, which
// get_owner_idx reads and delete_mapconn protects.
RN_CONN* RN_MAPSIGNAL::attach(RN_BLOCK* block, std::uint16_t index, bool inverted) {
    RN_PIN* const pin = block->get_pin(index);
    RN_CONN* const conn = pin->attach(RN_PIN::Mapping, this, block, index);
    pin->set_mapinverted(inverted);
    if (block == get_owner()) ownConn_ = conn;
    return conn;
}

void RN_MAPSIGNAL::detach(RN_CONN* conn) {
    if (conn == ownConn_) ownConn_ = nullptr;
    // The pin is fetched first, so that `conn` isn't needed once the tie is undone.
    RN_PIN* const pin = conn->get_pin();
    pin->detach(RN_PIN::Mapping);
    pin->set_mapinverted(false);
}

RN_CONN* RN_MAPSIGNAL::create_mapconn(RN_BASELOGBLOCK* block, std::uint16_t index) {
    if (!expect(block && block->get_phys_parent() == get_owner(), RN_BAD_BLOCK)) return nullptr;
    RN_PIN* const pin = block->get_pin(index);
    if (!expect(pin, RN_BAD_PIN)) return nullptr;
    // Asking again for the same pin returns the connection it has and leaves its inversion alone.
    if (pin->get_map_signal() == this) return find_conn(block, index);
    pin->detach(RN_PIN::Mapping);
    return attach(block, index, false);
}

void RN_MAPSIGNAL::takeLogicalPinsOf(const RN_MAPSIGNAL& other) {
    for (const RN_CONN* const conn : other.conns()) {
        if (conn == other.ownConn_) continue;
        RN_PIN* const pin = conn->get_pin();
        // Read before create_mapconn, because attach resets the flag to false; an inverted pin
        // would otherwise arrive here not inverted.
        const bool inverted = pin->get_mapinverted();
        create_mapconn(static_cast<RN_BASELOGBLOCK*>(conn->get_block()), conn->get_index());
        pin->set_mapinverted(inverted);
    }
}

bool RN_MAPSIGNAL::delete_mapconn(RN_CONN* conn) {
    if (!expect(conn && conn != ownConn_, RN_BAD_CONNECTION)) return false;
    if (!expect(conns().l_find(conn), RN_NOT_A_MEMBER)) return false;
    detach(conn);
    return true;
}

bool RN_MAPSIGNAL::delete_mapconn(RN_BASELOGBLOCK* block, std::uint16_t index) {
    // When nothing is found, the null is reported as RN_BAD_CONNECTION by the other overload.
    return delete_mapconn(find_conn(block, index));
}

// Goes on after most failures so that each is reported, but stops at a missing pin, which the next
// step would read. There must be exactly one connection to the owner: 0 or 2 fail.
bool RN_MAPSIGNAL::check(const RN_BASEPHYSBLOCK* owner) const {
    bool sound = expect(owner && owner == get_owner(), RN_SIGNAL_CHECK_FAILED);
    int toOwner = 0;
    for (const RN_CONN* const conn : conns()) {
        const RN_BLOCK* const block = conn->get_block();
        sound &= expect(block->physical_home() == owner, RN_SIGNAL_CHECK_FAILED);
        if (block == owner) ++toOwner;
        const RN_PIN* const pin = conn->get_pin();
        if (!expect(pin, RN_SIGNAL_CHECK_FAILED)) return false;
        sound &= expect(pin->get_map_signal() == this, RN_SIGNAL_CHECK_FAILED);
    }
    return expect(toOwner == 1, RN_SIGNAL_CHECK_FAILED) && sound;
}

void RN_MAPSIGNAL::dumpName(Port::Stream& out) const {
    if (get_name()) {
        out << Quoted{get_name()} << '\n';
    } else if (rn_env->get_dump_diffable()) {
        // An address differs from run to run and would spoil a comparison of dumps.
        out << kUnnamed << '\n';
    } else {
        out << '(' << this << ")\n";
    }
}

void RN_MAPSIGNAL::dump(Port::Stream& out, std::uint8_t level, bool properties) const {
    out << Heading{level} << "Dumping map signal ";
    dumpName(out);
    RN_BASESIGNAL::dump(out, level, properties);
}
