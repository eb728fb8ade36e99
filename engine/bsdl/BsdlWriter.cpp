/*
 * Collects what is known of a device in a BsdlStorage and writes it out as BSDL text. The setters
 * only change the storage; write turns it into text through bsdlOf and puts that into a file. The
 * constructor fills in enough for a file to be written after nothing but a name has been set. The
 * order of the setters matters where one of them also sets what another does.
 */
#include "engine/bsdl/BsdlWriter.h"

#include "cable/support/exception/TamborException.h"
#include "engine/bsdl/detail/BsdlStorage.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portstd/Port_Printf.h"

namespace {

std::string attribute(const char* name, const std::string& entity, const std::string& value) {
    return Port::formatted("attribute %s of %s: entity is %s;\n", name, entity, value);
}

std::string quoted(const std::string& text) { return '"' + text + '"'; }

std::string bsdlOf(const BsdlStorage& device) {
    const std::string& name = device.compName;
    // The values go into the text in the order of the %s marks: name, pin map, name twice, pin
    // map. A new mark needs its value at the same place in the list, and a percent sign in the
    // text would have to be doubled.
    std::string text = Port::formatted(
        R"(entity generated_%s is

generic (PHYSICAL_PIN_MAP : string := "%s");

port (TCK: in bit; TDI: in bit; TDO: out bit; TMS: in bit);

use STD_1149_1_2001.all;
attribute Component_Conformance of %s : entity is "STD_1149_1_2001";

attribute PIN_MAP of %s : entity is PHYSICAL_PIN_MAP;

constant %s:PIN_MAP_STRING := "TCK : 1," & "TDI : 2," & "TDO : 3," & "TMS : 4";
attribute Tap_Scan_In of TDI: signal is true;
attribute Tap_Scan_Mode of TMS: signal is true;
attribute Tap_Scan_Out of TDO: signal is true;
attribute Tap_Scan_Clock of TCK: signal is (6.0e06, BOTH);

)",
        name, device.defaultPinMap, name, name, device.defaultPinMap);
    text += attribute("Instruction_Length", name, std::to_string(device.instructionLength));
    // Only the first opcode is written. BYPASS always has one, as the constructor sets it along
    // with the instruction length.
    text += attribute("Instruction_Opcode", name,
                      quoted("BYPASS (" + device.getInstructionOpcodeByIndex("BYPASS", 0) + ')'));
    text += attribute("Instruction_Capture", name, quoted(device.instructionCapture));
    if (!device.idcode.empty()) text += attribute("Idcode_Register", name, quoted(device.idcode));
    if (!device.usercode.empty()) text += attribute("Usercode_Register", name, quoted(device.usercode));
    text += attribute("Boundary_Length", name, std::to_string(device.bscanRegLength));
    text += attribute("Boundary_Register", name, quoted("0 (BC_1, *, control, 0)"));
    return text + "\nend " + name + ";\n";
}

}  // namespace

BsdlWriter::BsdlWriter() : model_(std::make_unique<BsdlStorage>()) {
    model_->defaultPinMap = "D_PACKAGE";
    model_->bscanRegLength = 1;
    // Gives BYPASS the opcode "1111" and the capture pattern "XX01".
    setInstructionLength(4, true);
}

// Defined here, where BsdlStorage is a complete type; the header only declares it, and the
// unique_ptr couldn't delete it there.
BsdlWriter::~BsdlWriter() = default;

void BsdlWriter::setCompName(const std::string& name) { model_->setCompName(name); }

void BsdlWriter::setBsdlName(const std::string& name) { model_->bsdlName = name; }

void BsdlWriter::setIdcode(const std::string& code) { model_->idcode = code; }

void BsdlWriter::setUsercode(const std::string& code) { model_->usercode = code; }

// Replaces the opcode of BYPASS and the capture pattern, so call it before setInstructionCapture
// and setProgramInstruction, or it undoes them.
void BsdlWriter::setInstructionLength(std::uint32_t length, bool captureEndsIn01) {
    model_->setInstructionLength(length, captureEndsIn01);
}

void BsdlWriter::setInstructionCapture(const std::string& pattern) { model_->instructionCapture = pattern; }

// Takes the place of all opcodes the instruction had.
void BsdlWriter::setProgramInstruction(const std::string& instruction, const std::string& opcode) {
    model_->instructions[instruction] = {opcode};
}

void BsdlWriter::setBscanRegLength(std::uint32_t length) { model_->bscanRegLength = length; }

int BsdlWriter::write(const std::string& fileName) {
    // Overrides a name given to setBsdlName.
    model_->bsdlName = fileName;
    Port::Stream* const file = Port::File::open(fileName, Port::Stream::Write, true);
    if (!file) throw DorCommNS::FileAccessErrorException(PORT_ORIGIN("Pel"));
    *file << bsdlOf(*model_).c_str();
    // Buffered text may reach the disk only now, so a full disk can show up here first.
    if (!Port::File::close(file)) throw DorCommNS::FileAccessErrorException(PORT_ORIGIN("Pel"));
    return 1;
}
