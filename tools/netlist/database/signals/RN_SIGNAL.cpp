/*
 * Renames, identifies, checks and dumps the signals of the hierarchy, relying on the network that
 * each belongs to. Renaming and identification read network_ without a test, so the signal must be
 * in a network by then.
 */
#include "tools/netlist/database/signals/RN_SIGNAL.h"

#include "tools/netlist/database/NetDb.h"
#include "tools/netlist/database/detail/Dumping.h"
#include "tools/netlist/database/detail/TextBuffer.h"

using namespace netlist;

std::uint64_t RN_SIGNAL::globalRenames_ = 0;

void RN_SIGNAL::set_name(const char* name) {
    RN_OBJECT::set_name(name);
    // Only a given name has to go: a derived one is built from the signal's current name at each
    // call.
    network_->set_name(nullptr);
    if (isglobal()) ++globalRenames_;
}

const char* RN_SIGNAL::get_id_string() const {
    static TextBuffer buffer;
    return buffer.hold(identification(get_name(), this, 'N', network_->get_tag()));
}

bool RN_SIGNAL::check(const RN_BLOCK* owner) const {
    bool sound = expect(get_owner() == owner, RN_SIGNAL_CHECK_FAILED);
    for (const RN_CONN* const conn : conns()) {
        const RN_BLOCK* const block = conn->get_block();
        const RN_PIN* const pin = conn->get_pin();
        if (!expect(pin, RN_SIGNAL_CHECK_FAILED)) return false;
        const bool inside = RN_DESIGN::is_inside(block, this);
        sound &= expect(inside || isglobal() || block->get_parent() == get_owner(), RN_SIGNAL_CHECK_FAILED);
        // A pin has a signal on each side. From inside its block it must know this one as child
        // signal, from outside as parent signal.
        sound &= expect((inside ? pin->get_child_signal() : pin->get_parent_signal()) == this,
                        RN_SIGNAL_CHECK_FAILED);
    }
    // The name is tested first, so that its failure is reported even when `sound` is already
    // false.
    return expect(!isglobal() || get_name(), RN_SIGNAL_CHECK_FAILED) && sound;
}

void RN_SIGNAL::dump(Port::Stream& out, std::uint8_t level, bool properties) const {
    out << Heading{level} << "Dumping signal " << get_id_string() << '\n';
    RN_BASESIGNAL::dump(out, level, properties);
}
