#pragma once

#include <array>
#include <cstdint>

#include "platform/Export.h"
#include "tools/netlist/database/Declarations.h"

// Checks designs against fixed rules, and tells what it finds in warnings and errors.
//
//     Rnl_DRC checker;
//     checker.setCheck(Rnl_DRC::CHECK_NET_DRIVER, Rnl_DRC::STATUS_ERROR);
//     if (checker.run(design) == Rnl_DRC::STATUS_ERROR) return 1;
//
// It changes nothing, but asking whether a network is the user's may add USER_NET and USER_SIGNAL.
class DORVEL_API Rnl_DRC {
public:
    // How severe a rule's findings are, where none switches it off; and the worst that a run has found.
    enum Status : std::uint8_t { STATUS_NONE = 0, STATUS_WARNING = 1, STATUS_ERROR = 2 };

    // The rules. Behind each stands the severity that it has in a new checker.
    enum Check : int {
        CHECK_DESIGN_NAME = 0,     // warning: it has none
        CHECK_BLOCK_NAMES,         // warning: missing, or twice in one block
        CHECK_SIGNAL_NAMES,        // warning: the same
        CHECK_PIN_NAMES,           // error: the same
        CHECK_LOGICAL_EXPANSION,   // warning: an empty block that is neither a primitive nor a TERMINAL
        CHECK_PHYSICAL_EXPANSION,  // none
        CHECK_USER_NET_DRIVER,     // warning: nothing drives or pulls a network of the user's
        CHECK_NET_DRIVER,          // none: the same for all but physical networks
        CHECK_USER_NET_LOAD,       // warning
        CHECK_NET_LOAD,            // none
        CHECK_MULTIPLE_DRIVERS,    // error
        CHECK_ACTIVE_TRISTATE,     // error: a driver beside a three-state one
        CHECK_ACTIVE_PULL,         // warning: a driver beside a pull-up or pull-down, without a pad
        CHECK_PULLUP_PULLDOWN,     // warning
        CHECK_MULTIPLE_PADS,       // error
        CHECK_MULTIPLE_ROOTS,      // none: a network at several pins of the roots
        CHECK_ROOT_PAD_TYPES,      // none: a pad and a root's pin of different directions
    };
    static constexpr int kCheckCount = CHECK_ROOT_PAD_TYPES + 1;

    Rnl_DRC();

    // For a number that is no rule, setCheck() does nothing and getCheck() answers STATUS_NONE.
    void setCheck(Check check, Status severity);
    Status getCheck(Check check) const;

    Status run(RN_DESIGN* design);
    // Checks all designs of a library. From now on the findings of each design, in any run, stand under its
    // name.
    Status run(RN_LIBRARY* library);

    // What the last run has found.
    int getNumWarnings() const { return warnings_; }
    int getNumErrors() const { return errors_; }

private:
    class DesignCheck;

    Status worstFinding() const;

    std::array<Status, kCheckCount> severities_;
    int warnings_ = 0;
    int errors_ = 0;
    bool namesDesigns_ = false;
};
