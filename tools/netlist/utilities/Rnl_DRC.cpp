/*
 * Checks designs for missing or repeated names, unexpanded blocks and networks whose connections
 * are incomplete or in conflict. A run clears the counters and makes a DesignCheck for the design,
 * or one after another for those of a library. That goes through the global signals, then the
 * logical and physical block trees, and then the networks, each judged from one census. A finding
 * is counted in the checker by the severity set for its check, and the worst severity counted is
 * the result. Severities are kept between runs, so they should be set before run is called.
 */
#include "tools/netlist/utilities/Rnl_DRC.h"

#include <unordered_map>

#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "tools/netlist/database/NetDb.h"
#include "tools/netlist/utilities/detail/NetworkCensus.h"

using namespace netlist;

namespace {

constexpr auto kOff = Rnl_DRC::STATUS_NONE;
constexpr auto kWarning = Rnl_DRC::STATUS_WARNING;
constexpr auto kError = Rnl_DRC::STATUS_ERROR;

// In the order of Rnl_DRC::Check.
constexpr std::array<Rnl_DRC::Status, Rnl_DRC::kCheckCount> kDefaultSeverities = {
    kWarning, kWarning, kWarning, kError,   kWarning, kOff,   kWarning, kOff, kWarning,
    kOff,     kError,   kError,   kWarning, kWarning, kError, kOff,     kOff,
};

// The names of one scope.
class NameCounts {
public:
    // True once for a name, however often it comes.
    bool isSecondWithItsName(const RN_OBJECT& object) { return ++counts_[object.name().record()] == 2; }

private:
    // The key is the address of the name's record, so two objects match when they share a record.
    // Callers deal with unnamed objects before they ask.
    std::unordered_map<const UT_NCH_NAME*, int> counts_;
};

const char* sideOf(const RN_BLOCK& block) { return block.is_physical() ? "physical" : "logical"; }

// A root is shown by its own name, or by empty text when it has none; other blocks by their
// hierarchical name.
const char* pathOf(const RN_BLOCK& block) {
    return block.get_parent() ? block.get_hiername() : orEmpty(block.get_name());
}

}  // namespace

// The work on one design. It refers to the checker and the design, so both must outlive it. The
// counts are kept in the checker, which lets them add up over a library.
class Rnl_DRC::DesignCheck {
public:
    DesignCheck(Rnl_DRC& checker, RN_DESIGN& design)
        : checker_(checker), design_(design), headingIsDue_(checker.namesDesigns_) {}

    void run();

private:
    void checkGlobalNames();
    void checkChildNames(const RN_BLOCK& block);
    void checkSignalNames(const RN_BLOCK& block);
    void checkPinNames(const RN_BLOCK& block);
    void checkExpansion(const RN_BLOCK& block);
    void checkEnds(RN_NETWORK& network, const NetworkCensus& census);
    void checkConflicts(const RN_NETWORK& network, const NetworkCensus& census);

    // Counts a finding and says how severe it is.
    Status count(Check check);
    void found(Check check, const char* format, auto... values) {
        // Counted before the message is issued, because count may print the heading that has to
        // stand above it.
        const Status severity = count(check);
        const auto type = severity == STATUS_ERROR ? Port::MsgType::Error : Port::MsgType::Warning;
        PORT_MESSAGE(kApplication).issueErrwarn(type, severity != STATUS_NONE, format, values...);
    }
    // The format takes the kind and the name of the network.
    void foundOn(const RN_NETWORK& network, Check check, const char* format);

    Rnl_DRC& checker_;
    RN_DESIGN& design_;
    // True until the heading has been printed, and false from the start when designs aren't to be
    // named.
    bool headingIsDue_;
};

Rnl_DRC::Status Rnl_DRC::DesignCheck::count(Check check) {
    const Status severity = checker_.getCheck(check);
    // Any value other than these two is treated as off: no heading and no count.
    if (severity != STATUS_WARNING && severity != STATUS_ERROR) return STATUS_NONE;
    // The exchange lets the heading appear once at most, and only for a design with a finding that
    // counts.
    if (std::exchange(headingIsDue_, false)) {
        PORT_MESSAGE(kApplication).issueStatus("\nIn design '%s':\n", orEmpty(design_.get_name()));
    }
    ++(severity == STATUS_ERROR ? checker_.errors_ : checker_.warnings_);
    return severity;
}

void Rnl_DRC::DesignCheck::foundOn(const RN_NETWORK& network, Check check, const char* format) {
    if (checker_.getCheck(check) == STATUS_NONE) return;  // the name needn't be worked out
    // The highest signal says where the network belongs; one without an owner is global.
    const RN_BLOCK* const owner = network.get_highest_signal()->get_owner();
    found(check, format, owner ? sideOf(*owner) : "global", network.get_name());
}

void Rnl_DRC::DesignCheck::run() {
    RN_BLOCK* const logical = design_.get_log_root();
    RN_BLOCK* const physical = design_.get_phys_root();
    if (!design_.get_name()) found(CHECK_DESIGN_NAME, "unnamed design\n");
    // The roots are tested here because checkChildNames looks only at the children of a block.
    if (logical && !logical->get_name()) found(CHECK_BLOCK_NAMES, "logical root block is unnamed\n");
    if (physical && !physical->get_name()) found(CHECK_BLOCK_NAMES, "physical root block is unnamed\n");
    checkGlobalNames();
    // A design may lack either root.
    for (RN_BLOCK* const root : {logical, physical}) {
        if (!root) continue;
        for (const RN_BLOCK* const block : root->subtree()) {
            checkChildNames(*block);
            checkSignalNames(*block);
            checkPinNames(*block);
            checkExpansion(*block);
        }
    }
    for (RN_NETWORK* const network : design_.networks()) {
        // Taken once and used by both checks.
        const NetworkCensus census = takeCensus(*network);
        checkEnds(*network, census);
        checkConflicts(*network, census);
    }
}

void Rnl_DRC::DesignCheck::checkGlobalNames() {
    // Global signals are a scope of their own, so one may share its name with a signal in a block.
    NameCounts names;
    for (const RN_SIGNAL* const signal : design_.global_signals()) {
        if (!signal->get_name()) {
            found(CHECK_SIGNAL_NAMES, "global signal on net '%s' is unnamed\n",
                  signal->get_network()->get_name());
        } else if (names.isSecondWithItsName(*signal)) {
            found(CHECK_SIGNAL_NAMES, "multiple global signals named '%s'\n", signal->get_name());
        }
    }
}

void Rnl_DRC::DesignCheck::checkChildNames(const RN_BLOCK& block) {
    // New for each block, so equal names clash only between children of the same parent.
    NameCounts names;
    for (const RN_BLOCK* const child : block.children()) {
        if (!child->get_name()) {
            // An unnamed block has no name to show, so its pin count helps to find it.
            found(CHECK_BLOCK_NAMES, "found unnamed block with %d pins in block '%s'\n",
                  child->get_pin_count(), pathOf(block));
        } else if (names.isSecondWithItsName(*child)) {
            found(CHECK_BLOCK_NAMES, "multiple blocks named '%s' in block '%s'\n", child->get_name(),
                  pathOf(block));
        }
    }
}

void Rnl_DRC::DesignCheck::checkSignalNames(const RN_BLOCK& block) {
    NameCounts names;
    for (const RN_SIGNAL* const signal : block.signals()) {
        if (!signal->get_name()) {
            // The net's name stands in for the one that the signal lacks.
            found(CHECK_SIGNAL_NAMES, "signal on net '%s' in block '%s' is unnamed\n",
                  signal->get_network()->get_name(), pathOf(block));
        } else if (names.isSecondWithItsName(*signal)) {
            found(CHECK_SIGNAL_NAMES, "multiple signals named '%s' in block '%s'\n", signal->get_name(),
                  pathOf(block));
        }
    }
}

void Rnl_DRC::DesignCheck::checkPinNames(const RN_BLOCK& block) {
    NameCounts names;
    for (std::uint16_t index = 0; index < block.get_pin_count(); ++index) {
        const RN_PIN& pin = *block.get_pin(index);
        if (!pin.get_name()) {
            // The index is all that identifies an unnamed pin.
            found(CHECK_PIN_NAMES, "pin %d on block '%s' is unnamed\n", index, pathOf(block));
        } else if (names.isSecondWithItsName(pin)) {
            found(CHECK_PIN_NAMES, "multiple pins named '%s' on block '%s'\n", pin.get_name(), pathOf(block));
        }
    }
}

// A block is in order when it has contents, is a primitive or is marked TERMINAL; only one with
// none of these is reported.
void Rnl_DRC::DesignCheck::checkExpansion(const RN_BLOCK& block) {
    if (!block.isempty() || block.get_primitive() || block.find_prop("TERMINAL")) return;
    const char* const type = block.find_text("TYPE");
    // Both formats take the same three texts in the same order, so they must be changed together.
    found(block.is_physical() ? CHECK_PHYSICAL_EXPANSION : CHECK_LOGICAL_EXPANSION,
          block.get_parent() ? "%s block '%s' with type '%s' is unexpanded\n"
                             : "%s root block '%s' with type '%s' is unexpanded\n",
          sideOf(block), pathOf(block), type ? type : "**untyped**");
}

void Rnl_DRC::DesignCheck::checkEnds(RN_NETWORK& network, const NetworkCensus& census) {
    constexpr char kNoDriver[] = "%s net '%s' has no driver\n";
    constexpr char kNoLoad[] = "%s net '%s' has no load\n";
    const RN_BLOCK* const owner = network.get_highest_signal()->get_owner();
    // Only logical and global networks need a driver and a load here.
    if (owner && owner->is_physical()) return;
    if (!census.isDriven()) {
        // An undriven user net gives two findings, this one and one under CHECK_USER_NET_DRIVER,
        // so that each can have its own severity.
        foundOn(network, CHECK_NET_DRIVER, kNoDriver);
        // For such a net the note replaces the usual user net message. It goes through found
        // because its format takes only the name, not the kind.
        if (network.find_prop("PHYSONLY")) {
            found(
                CHECK_USER_NET_DRIVER,
                "NOTE: This design contains the undriven net '%s' which you could drive during simulation to "
                "get valid results.\n",
                network.get_name());
        } else if (network.is_user()) {
            foundOn(network, CHECK_USER_NET_DRIVER, kNoDriver);
        }
    }
    if (census.loads == 0) {
        foundOn(network, CHECK_NET_LOAD, kNoLoad);
        if (network.is_user()) foundOn(network, CHECK_USER_NET_LOAD, kNoLoad);
    }
}

// The rows are independent, so one network can have several findings, reported in the order of the
// table. One driver, one pullup and one pulldown without a pad give three: two of
// CHECK_ACTIVE_PULL and one of CHECK_PULLUP_PULLDOWN.
void Rnl_DRC::DesignCheck::checkConflicts(const RN_NETWORK& network, const NetworkCensus& census) {
    const bool driven = census.drivers > 0;
    // A pull beside an active driver is a conflict only on a network without pads.
    const bool drivenWithin = driven && census.pads == 0;
    const struct {
        bool applies;
        Check check;
        const char* format;
    } conflicts[] = {
        {census.drivers > 1, CHECK_MULTIPLE_DRIVERS, "%s net '%s' has multiple drivers\n"},
        {driven && census.tristateDrivers > 0, CHECK_ACTIVE_TRISTATE,
         "%s net '%s' has both active and tristate drivers\n"},
        {drivenWithin && census.pullUps > 0, CHECK_ACTIVE_PULL,
         "%s net '%s' has an active driver and a pullup\n"},
        {drivenWithin && census.pullDowns > 0, CHECK_ACTIVE_PULL,
         "%s net '%s' has an active driver and a pulldown\n"},
        {census.pullUps > 0 && census.pullDowns > 0, CHECK_PULLUP_PULLDOWN,
         "%s net '%s' has both a pullup and a pulldown\n"},
        {census.pads > 1, CHECK_MULTIPLE_PADS, "%s net '%s' has multiple pad connections\n"},
        {census.rootPins > 1, CHECK_MULTIPLE_ROOTS, "%s net '%s' has multiple root connections\n"},
        {census.padContradictsRoot(), CHECK_ROOT_PAD_TYPES,
         "%s net '%s' has conflicting root pin and pad types\n"},
    };
    for (const auto& conflict : conflicts) {
        if (conflict.applies) foundOn(network, conflict.check, conflict.format);
    }
}

// Each checker has its own copy of the defaults, so setCheck on one doesn't affect another.
Rnl_DRC::Rnl_DRC() : severities_(kDefaultSeverities) {}

// A check out of range is ignored, and getCheck gives STATUS_NONE for it.
void Rnl_DRC::setCheck(Check check, Status severity) {
    if (check >= 0 && check < kCheckCount) severities_[check] = severity;
}

Rnl_DRC::Status Rnl_DRC::getCheck(Check check) const {
    return check >= 0 && check < kCheckCount ? severities_[check] : STATUS_NONE;
}

// One error outweighs any number of warnings.
Rnl_DRC::Status Rnl_DRC::worstFinding() const {
    if (errors_ > 0) return STATUS_ERROR;
    return warnings_ > 0 ? STATUS_WARNING : STATUS_NONE;
}

// Without a design the result is STATUS_ERROR although both counts are 0.
Rnl_DRC::Status Rnl_DRC::run(RN_DESIGN* design) {
    warnings_ = errors_ = 0;
    if (!expect(design, RN_BAD_DESIGN)) return STATUS_ERROR;
    DesignCheck(*this, *design).run();
    return worstFinding();
}

Rnl_DRC::Status Rnl_DRC::run(RN_LIBRARY* library) {
    // Cleared once, not for each design, so the result covers the whole library.
    warnings_ = errors_ = 0;
    if (!expect(library, RN_NOT_A_MEMBER)) return STATUS_ERROR;
    // Must come before the loop, as each DesignCheck reads it when it is made.
    namesDesigns_ = true;
    if (library->links().empty()) {
        // This warning doesn't go through count, so an empty library still gives STATUS_NONE.
        PORT_MESSAGE(kApplication)
            .issueWarning("library '%s' has no designs\n", orEmpty(library->get_name()));
    }
    for (const RN_LIBLINK* const link : library->links()) DesignCheck(*this, *link->design).run();
    return worstFinding();
}
