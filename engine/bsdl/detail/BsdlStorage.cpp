/*
 * Fills and searches the model of one device. The setters derive what a text leaves open, such as
 * the BYPASS opcode, the capture pattern and the ports of control cells; the lookups search the
 * same public tables, which the model's users may also fill directly. Order matters in places:
 * ports must be known before pins are mapped to their signals, and the cells before control cells
 * get their ports. References and pointers from lookups point into the tables and last only while
 * the entry is unchanged.
 */
#include "engine/bsdl/detail/BsdlStorage.h"

#include <algorithm>

#include "engine/bsdl/detail/Entry.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portstd/Port_Text.h"

using DorCommNS::DataNotFoundException;
using DorCommNS::OutOfRangeException;

namespace {

constexpr const char* kBypass = "BYPASS";

// The final '_' keeps TAPs apart: "EFPGA_1_" is no prefix of "EFPGA_12_SAMPLE".
std::string tapPrefix(int tap) { return "EFPGA_" + std::to_string(tap) + '_'; }

}  // namespace

void BsdlStorage::setCompName(const std::string& name) {
    const std::string generated = "generated_";
    // The comparison ignores case. A name shorter than the prefix yields a shorter piece and
    // doesn't match, so the substr() below stays within the name. "generated_AB12" gives the file
    // name "AB12", while `compName` keeps the whole.
    if (bsdlName.empty() && Port::stricmp(name.substr(0, generated.size()).c_str(), generated.c_str()) == 0) {
        bsdlName = name.substr(generated.size());
    }
    compName = name;
}

// Replaces earlier opcodes of BYPASS and an earlier capture pattern, so a more exact pattern has
// to be set afterwards.
void BsdlStorage::setInstructionLength(std::uint32_t length, bool captureEndsIn01) {
    instructionLength = length;
    instructions[kBypass] = {std::string(length, '1')};
    instructionCapture.assign(length, 'X');
    const std::string_view end = captureEndsIn01 ? "01" : "XX";
    // An instruction shorter than the ending keeps the ending's last characters: length 4 gives
    // "XX01", length 1 gives "1" and length 0 an empty pattern.
    const std::size_t known = std::min<std::size_t>(length, end.size());
    instructionCapture.replace(length - known, known, end.substr(end.size() - known));
}

// The names come from `ports`, so the port must be there already. A later assignment to the same
// name wins, which leaves the pin with the lowest index.
void BsdlStorage::addPinMapList(const std::string& port, const std::vector<std::string>& pins) {
    // Backwards, so that a port which has fewer signals than pins keeps the first ones.
    for (int i = static_cast<int>(pins.size()) - 1; i >= 0; --i) pinMap[portBitName(port, i)] = pins[i];
}

void BsdlStorage::addRegisterAccess(RegisterAccess access) {
    // The bypass register has one bit by the standard, so a missing length can be filled in here.
    if (access.name == kBypass && access.length == 0) access.length = 1;
    registers.push_back(std::move(access));
}

// Needs the complete cells, as a control cell may have a higher number than those it controls.
// They are visited by rising number: if cells 3 and 5 are controlled by cell 1, it gets the port
// of cell 3. With that it is no longer free, so cell 5 changes nothing.
void BsdlStorage::assignControlCellPorts() {
    for (const auto& [number, cell] : cells) {
        const auto [first, last] = cells.equal_range(cell.controlCell);
        const auto free = std::find_if(first, last, [](const auto& candidate) {
            return candidate.second.controls() && candidate.second.portName == "*";
        });
        if (free != last) free->second.portName = cell.portName;
    }
}

int BsdlStorage::getNumberInstructionOpcode(std::string_view instruction) const {
    const auto found = instructions.find(instruction);
    return found == instructions.end() ? 0 : static_cast<int>(found->second.size());
}

// The reference is to the string in `instructions`. A new call of setInstructionLength() ends the
// life of one for BYPASS.
const std::string& BsdlStorage::getInstructionOpcodeByIndex(std::string_view instruction, int index) const {
    const auto found = instructions.find(instruction);
    if (found == instructions.end()) {
        PORT_MESSAGE("Pel").issueWarning("Can't find such instruction %s\n", std::string(instruction));
        throw DataNotFoundException(PORT_ORIGIN("Pel"));
    }
    const auto& opcodes = found->second;
    if (index < 0 || std::cmp_greater_equal(index, opcodes.size())) {
        PORT_MESSAGE("Pel").issueInfo("Index %d is larger than the vector size %d.\n", index, opcodes.size());
        throw OutOfRangeException(PORT_ORIGIN("Pel"));
    }
    return opcodes[index];
}

std::string BsdlStorage::getLogicalPort(int index) const {
    if (index < 0 || index >= ports.numberOfBits()) {
        PORT_MESSAGE("Pel").issueInfo("Index %d is out of range.\n", index);
        throw OutOfRangeException(PORT_ORIGIN("Pel"));
    }
    return ports.bitName(index);
}

// An unknown port is no error here: it gives an empty name without a message.
std::string BsdlStorage::portBitName(std::string_view port, int index) const {
    const LogicalPort* const found = ports.find(port);
    return found ? found->bitName(index) : "";
}

const std::string& BsdlStorage::getPhysicalPortName(std::string_view logicalName) const {
    const auto found = pinMap.find(logicalName);
    if (found == pinMap.end()) {
        PORT_MESSAGE("Pel").issueInfo("Can't find logical port %s\n", std::string(logicalName));
        throw DataNotFoundException(PORT_ORIGIN("Pel"));
    }
    return found->second;
}

// Place and number are the same, so this only checks the range. It doesn't tell whether `cells`
// has an entry for the number.
int BsdlStorage::getBscanCell(int index) const {
    if (std::cmp_less(index, 0) || std::cmp_greater_equal(index, bscanRegLength)) {
        throw OutOfRangeException(PORT_ORIGIN("Pel"));
    }
    return index;
}

const BoundaryCell& BsdlStorage::findCell(int number) const {
    // find() may give any of several cells with one number, lower_bound() gives the first one
    // added. It stops at the next higher number if there is none: with cells 2 and 4, a search for
    // 3 ends at 4, hence the comparison of the key.
    const auto found = cells.lower_bound(number);
    if (found == cells.end() || found->first != number) {
        PORT_MESSAGE("Pel").issueInfo("Can't find cell %d in Boundary Scan Register.\n", number);
        throw OutOfRangeException(PORT_ORIGIN("Pel"));
    }
    return found->second;
}

// Tells cells apart that share a number. An unknown number gives an empty range and so ends in the
// same exception as a function that none of them has.
const BoundaryCell& BsdlStorage::findCellWithFunction(int number, CellFunction function) const {
    const auto [first, last] = cells.equal_range(number);
    const auto found =
        std::find_if(first, last, [&](const auto& cell) { return cell.second.function == function; });
    if (found == last) {
        PORT_MESSAGE("Pel").issueStatus("No such cell %d with the function specified %d.\n", number,
                                        function);
        throw DataNotFoundException(PORT_ORIGIN("Pel"));
    }
    return found->second;
}

const RegisterAccess& BsdlStorage::getRegister(std::uint32_t index) const {
    if (index >= registers.size()) {
        PORT_MESSAGE("Pel").issueInfo("Index %d is out of range.\n", index);
        throw OutOfRangeException(PORT_ORIGIN("Pel"));
    }
    return registers[index];
}

const RegisterAccess& BsdlStorage::findRegister(std::string_view name) const {
    const auto found = std::ranges::find(registers, name, &RegisterAccess::name);
    if (found == registers.end()) {
        PORT_MESSAGE("Pel").issueInfo("Can't find this register %s\n", std::string(name));
        throw DataNotFoundException(PORT_ORIGIN("Pel"));
    }
    return *found;
}

std::string BsdlStorage::getRegisterByOperation(const std::string& instruction) const {
    // Answered before the search, so BYPASS needs no entry in `registers` and may be in any case.
    // Other instructions must match exactly.
    if (Port::stricmp(instruction.c_str(), kBypass) == 0) return kBypass;
    const auto found = std::ranges::find_if(registers, [&](const RegisterAccess& access) {
        return std::ranges::find(access.instructions, instruction) != access.instructions.end();
    });
    if (found != registers.end()) return found->name;
    PORT_MESSAGE("Pel").issueInfo("Can't find operation %s in any register\n", instruction);
    return "";
}

std::uint32_t BsdlStorage::getEmbeddedTapIRLength(int index) const {
    return entry(embeddedTapIRLengths, index);
}

// The pointer is to the string in the map, so it survives new entries but not a change of this
// one.
const char* BsdlStorage::getTapOpcode(int tap, std::string_view instruction) const {
    const auto found = tapOpcodes.find(tapPrefix(tap).append(instruction));
    if (found != tapOpcodes.end()) return found->second.c_str();
    PORT_MESSAGE("Pel").issueInfo("Instruction is not found in tap %d", tap);
    return "";
}

const char* BsdlStorage::getTapIdcode(int tap) const {
    const auto found = tapIdcodes.find(tap);
    if (found != tapIdcodes.end()) return found->second.c_str();
    PORT_MESSAGE("Pel").issueInfo("Idcode is not found in tap %d", tap);
    return "";
}

std::vector<std::string> BsdlStorage::getTapInstructions(int tap) const {
    const std::string prefix = tapPrefix(tap);
    std::vector<std::string> names;
    // The map is sorted, so names with this prefix stand together from lower_bound() on, and the
    // first other name ends the loop. The result is in the order of the map; a TAP without opcodes
    // gives an empty list and no message.
    for (auto opcode = tapOpcodes.lower_bound(prefix);
         opcode != tapOpcodes.end() && opcode->first.starts_with(prefix); ++opcode) {
        names.push_back(opcode->first.substr(prefix.size()));
    }
    return names;
}
