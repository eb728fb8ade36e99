#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/bsdl/detail/IscTables.h"
#include "engine/bsdl/detail/PortTable.h"

enum class CellFunction { Input, Output2, Output3, Control, ControlR, Internal, Clock, Bidir, ObserveOnly };
enum class SafeValue { Zero, One, Any };
enum class DisableResult { Z, Weak0, Weak1, Pull0, Pull1, Keeper };

struct BoundaryCell {
    bool controls() const { return function == CellFunction::Control || function == CellFunction::ControlR; }

    int number = -1;
    std::string cellName;  // its type, such as "BC_1"
    std::string portName;  // "*" for none
    CellFunction function = CellFunction::Input;
    SafeValue safeValue = SafeValue::Zero;
    int controlCell = -1;  // -1 for none; the two below are of use with one only
    bool disableValue = false;
    DisableResult disableResult = DisableResult::Z;
};

struct RegisterAccess {
    std::string name;
    std::uint32_t length = 0;  // 0 for the standard's own registers, whose length it gives elsewhere
    std::vector<std::string> instructions;
};

// What a BSDL file says about a device. Names and texts are as in the file, but in upper case.
//
// A lookup that finds nothing says so in a message; where it answers no empty text, it then throws
// DorCommNS::DataNotFoundException for a name and DorCommNS::OutOfRangeException for a number.
class BsdlStorage {
public:
    // Reads the file that resolveFileName() finds for the name. Null when it can't be opened;
    // DorCommNS::BSDLReaderException when it is no BSDL.
    static std::unique_ptr<BsdlStorage> read(const std::string& name);

    // A name "generated_X" also names the file X, if it has no name yet.
    void setCompName(const std::string& name);
    // Gives the instructions' length and what follows from it: a BYPASS opcode of ones, and a capture pattern
    // that is unknown but perhaps for the "01" at its end.
    void setInstructionLength(std::uint32_t length, bool captureEndsIn01);
    // Pins in the order of the port's signals, which begin with its left bound.
    void addPinMapList(const std::string& port, const std::vector<std::string>& pins);
    void addRegisterAccess(RegisterAccess access);

    // Control cells without a port get that of the first cell that they control.
    void assignControlCellPorts();

    int getNumberInstructionOpcode(std::string_view instruction) const;
    const std::string& getInstructionOpcodeByIndex(std::string_view instruction, int index) const;
    std::string getLogicalPort(int index) const;
    std::string portBitName(std::string_view port, int index) const;
    const std::string& getPhysicalPortName(std::string_view logicalName) const;

    // The number of the cell at this place of the boundary register, counted from TDO.
    int getBscanCell(int index) const;
    // Of several cells with one number, the first; likewise among registers of one name.
    const BoundaryCell& findCell(int number) const;
    const BoundaryCell& findCellWithFunction(int number, CellFunction function) const;
    const RegisterAccess& getRegister(std::uint32_t index) const;
    const RegisterAccess& findRegister(std::string_view name) const;
    // The register between TDI and TDO while the instruction is active; empty for an unknown one.
    std::string getRegisterByOperation(const std::string& instruction) const;

    std::uint32_t getEmbeddedTapIRLength(int index) const;
    // Valid as long as the model; empty for an unknown TAP or instruction.
    const char* getTapOpcode(int tap, std::string_view instruction) const;
    const char* getTapIdcode(int tap) const;
    std::vector<std::string> getTapInstructions(int tap) const;

    // Show the tables as status messages.
    void dumpCells() const;
    void dumpPorts() const;
    void dumpPinMap() const;
    void dumpIsc() const { isc.dump(); }

    template <class Value>
    using ByName = std::map<std::string, Value, std::less<>>;

    std::string bsdlName;  // the file's name without its folders
    std::string fullName;
    std::string compName;
    std::string idcode;
    std::string usercode;
    std::string instructionCapture;
    std::string defaultPinMap;
    std::string pinMapName;
    std::string tckFrequency;  // in Hz, as written
    std::uint32_t bscanRegLength = 0;
    std::uint32_t instructionLength = 0;
    ByName<std::vector<std::string>> instructions;  // their opcodes
    PortTable ports;
    ByName<std::string> pinMap;  // from a port's signal to its pin
    std::vector<RegisterAccess> registers;
    std::multimap<int, BoundaryCell> cells;

    // In-system configuration.
    bool hasIscInfo = false;
    bool iscStatus = false;  // whether it is implemented
    std::string pinBehavior;
    std::string blankUserCode;
    IscDisableBits disableBits;
    IscTables isc;

    // Embedded TAPs.
    std::vector<std::uint32_t> embeddedTapIRLengths;
    int tapAccessCode = 0;
    ByName<std::string> tapOpcodes;  // "EFPGA_2_SAMPLE" is SAMPLE of TAP 2
    std::map<int, std::string> tapIdcodes;
    int numberCores = 0;  // one more than the highest TAP with an opcode
};
