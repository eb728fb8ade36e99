/*
 * Prints the parsed model as status messages for a person to read: the boundary cells, the ports
 * and the pin map. Cells get their enumerations turned into words through tables, while ports are
 * written bit by bit. Nothing in the model changes.
 */
#include "engine/bsdl/detail/BsdlStorage.h"
#include "foundation/portability/messages/Port_MsgManData.h"

namespace {

constexpr const char* kFunctions[] = {"INPUT",    "OUTPUT2", "OUTPUT3", "CONTROL",     "CONTROLR",
                                      "INTERNAL", "CLOCK",   "BIDIR",   "OBSVERE_ONLY"};
constexpr char kSafeValues[] = {'0', '1', 'X'};
constexpr const char* kDisableResults[] = {"Z", "WEAK0", "WEAK1", "PULL0", "PULL1", "KEEPER"};

// The value serves as index without a check, so a table needs its texts in the order of the
// enumeration and one for each value.
template <class Texts, class Enumeration>
auto textOf(const Texts& texts, Enumeration value) {
    return texts[static_cast<std::size_t>(value)];
}

}  // namespace

void BsdlStorage::dumpCells() const {
    const auto message = PORT_MESSAGE("Pel");
    message.issueStatus("Boundary Scan Cell\n");
    for (const auto& [number, cell] : cells) {
        const char* const function = textOf(kFunctions, cell.function);
        const char safe = textOf(kSafeValues, cell.safeValue);
        // A negative control cell means that there is none, and the disable value and result then
        // say nothing.
        if (cell.controlCell < 0) {
            message.issueStatus("%4d %-20s %-10s %-10s %c\n", number, cell.cellName, cell.portName, function,
                                safe);
        } else {
            message.issueStatus("%4d %-20s %-10s %-10s %c %4d %c %-10s\n", number, cell.cellName,
                                cell.portName, function, safe, cell.controlCell,
                                cell.disableValue ? '1' : '0', textOf(kDisableResults, cell.disableResult));
        }
    }
}

void BsdlStorage::dumpPorts() const {
    for (const LogicalPort& port : ports.all()) {
        for (int i = 0; i < port.width(); ++i) PORT_MESSAGE("Pel").issueStatus("%s\n", port.bitName(i));
    }
}

void BsdlStorage::dumpPinMap() const {
    const auto message = PORT_MESSAGE("Pel");
    message.issueStatus("Phyiscal Pin Map for %s\n", pinMapName);
    message.issueStatus("%-20s %-20s\n", "Logical Port", "Phyiscal Pin");
    for (const auto& [logicalName, pin] : pinMap) message.issueStatus("%-20s %-20s\n", logicalName, pin);
}
