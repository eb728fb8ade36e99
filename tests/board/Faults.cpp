/*
 * Lists the faults that can be switched on by name, each with the line that the help shows for it.
 * The command line searches the list for the value of --fault and calls the entry's function on
 * its Faults, which the devices and the cable then consult while they run.
 */
#include "tests/board/Faults.h"

namespace board {
namespace {

// Each function changes one field and leaves the others, so faults can be combined in any order.
// The exception is the first pair, which writes opposite levels to `stuckTdo`. None switches a
// fault off again. Names must be unique, since the search takes the first match, and the help
// prints the entries in this order.
constexpr FaultChoice kChoices[] = {
    {"tdo-low", "TDO always reads 0", [](Faults& faults) { faults.stuckTdo = false; }},
    {"tdo-high", "TDO always reads 1", [](Faults& faults) { faults.stuckTdo = true; }},
    {"never-clear", "INIT_COMPLETE stays low after the configuration was cleared",
     [](Faults& faults) { faults.neverClears = true; }},
    {"slow-clear", "clearing the configuration takes 40 ms, however often the host asks",
     [](Faults& faults) { faults.clearsSlowly = true; }},
    {"other-idcode", "the devices take configurations for another device only: ID_ERROR",
     [](Faults& faults) { faults.expectsOtherIdcode = true; }},
    {"crc-error", "the devices find a CRC error in every configuration",
     [](Faults& faults) { faults.findsCheckError = true; }},
    {"boot-errors", "the boot history tells of a watchdog and a CRC error",
     [](Faults& faults) { faults.showsBootErrors = true; }},
    {"unreadable-hub", "the debug hub's status word makes no sense, so no core is found",
     [](Faults& faults) { faults.hasUnreadableHub = true; }},
    {"cardmate", "the second user chain answers like a Cardmate configuration controller",
     [](Faults& faults) { faults.looksLikeCardmate = true; }},
    {"silent-design", "the design's registers acknowledge nothing",
     [](Faults& faults) { faults.acknowledgesNothing = true; }},
    {"never-runs", "the design doesn't run when it is started",
     [](Faults& faults) { faults.neverRuns = true; }},
    {"endless-reset", "a reset of the design never ends",
     [](Faults& faults) { faults.neverEndsReset = true; }},
    {"hang-up", "closes the connection in the middle of the first shift reply of several bytes",
     [](Faults& faults) { faults.closesInMidReply = true; }},
    {"single-bytes", "sends every reply byte by byte",
     [](Faults& faults) { faults.repliesInSingleBytes = true; }},
    {"tiny-vectors", "offers vectors of 16 bytes, fewer than a client needs",
     [](Faults& faults) { faults.tinyVectors = true; }},
};

}  // namespace

// The span refers to the constant table, so callers may keep it.
std::span<const FaultChoice> faultChoices() { return kChoices; }

}  // namespace board
