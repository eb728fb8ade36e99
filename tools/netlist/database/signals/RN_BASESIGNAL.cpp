/*
 * Keeps the connections that a signal owns and answers questions by walking them. A connection
 * stores just a block and a pin index, so its pin is looked up anew through the block each time.
 * Creating and deleting here changes only the signal's list; the ties that pins hold are changed
 * by the callers, and find_conn reads those ties to get from a pin back to its connection.
 */
#include "tools/netlist/database/signals/RN_BASESIGNAL.h"

#include <tuple>

#include "tools/netlist/database/blocks/BlockSides.h"
#include "tools/netlist/database/blocks/RN_PIN.h"
#include "tools/netlist/database/detail/Dumping.h"
#include "tools/netlist/database/detail/TextBuffer.h"

using namespace netlist;

namespace {

// The last item only keeps sorted dumps the same where a global signal reaches blocks of one name.
auto connectionKey(const RN_CONN* conn) {
    const RN_BLOCK* const block = conn->get_block();
    return std::tuple<std::string_view, std::string_view, std::string>(
        orEmpty(block->get_name()), orEmpty(conn->get_pin()->get_name()), block->get_hiername());
}

}  // namespace

RN_PIN* RN_CONN::get_pin() const { return block_->get_pin(index_); }

// Frees the connections without visiting their pins, so ties that point to them have to be undone
// by then.
RN_BASESIGNAL::~RN_BASESIGNAL() {
    for (const RN_CONN* const conn : conns_) delete conn;
}

RN_CONN* RN_BASESIGNAL::create_conn(RN_BLOCK* block, std::uint16_t index) {
    auto* const conn = new RN_CONN(block, index);
    conns_.l_append(conn);
    return conn;
}

bool RN_BASESIGNAL::delete_conn(RN_CONN* conn) {
    // Removal doubles as the membership test: a connection of another signal is reported and not
    // deleted.
    if (!expect(conns_.l_remove(conn), RN_NOT_A_MEMBER)) return false;
    delete conn;
    return true;
}

// Starts from the pin's ties instead of searching the signal's whole list. A null block or an
// index without a pin gives null.
RN_CONN* RN_BASESIGNAL::find_conn(const RN_BLOCK* block, std::uint16_t index) const {
    const RN_PIN* const pin = block ? block->get_pin(index) : nullptr;
    if (!pin) return nullptr;
    const auto isAsked = [&](const RN_CONN* conn) { return conn->block_ == block && conn->index_ == index; };
    for (const RN_PIN::Tie& tie : pin->ties_) {
        // Membership is tested before isAsked reads through the pointer.
        if (tie.signal == this && conns_.l_find(tie.conn) && isAsked(tie.conn)) return tie.conn;
    }
    // No pin knows of the copies that RN_BLOCK::create_global_siglist makes.
    return isglobal() ? conns_.find_if(isAsked) : nullptr;
}

// Global signals are answered first, because the code below needs an owner. Once USER_SIGNAL is
// added, the answer stays true even if the connection that led to it goes, as long as the owner is
// a user block.
bool RN_BASESIGNAL::is_user() {
    if (isglobal()) return true;
    if (!owner_->is_user_block()) return false;
    if (find_prop("USER_SIGNAL")) return true;
    const auto reachesUser = [&](const RN_CONN* conn) {
        return conn->block_ != owner_ && conn->block_->is_user_block();
    };
    if (!conns_.find_if(reachesUser)) return false;
    create_prop("USER_SIGNAL", RN_PROP_NODATA);
    return true;
}

std::uint8_t RN_BASESIGNAL::get_depth() const { return owner_ ? owner_->get_depth() : 0; }

const char* RN_BASESIGNAL::get_hiername() const {
    static TextBuffer buffer;
    const std::string scope = owner_ ? owner_->hierarchicalName(nullptr) : "";
    const char* const own = orEmpty(get_name());
    return buffer.hold(scope.empty() ? own : joinedNames(scope, own));
}

void RN_BASESIGNAL::dump(Port::Stream& out, std::uint8_t level, bool properties) const {
    RN_OBJECT::dump(out, level, properties);
    for (const RN_CONN* const conn : inDumpOrder(conns_.elements(), connectionKey)) {
        out << Indent{level} << "   " << conn->block_->get_id_string();
        if (rn_env->get_dump_sort()) {
            out << ", pin " << orEmpty(conn->get_pin()->get_name()) << '\n';
        } else {
            out << ", pin number " << conn->index_ << '\n';
        }
    }
}
