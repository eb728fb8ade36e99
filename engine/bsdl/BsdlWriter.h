#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "platform/Export.h"

class BsdlStorage;

// Writes the BSDL file of a device of which little more is known than its instruction register: it has the
// four pins of a TAP and one boundary cell.
//
//     BsdlWriter writer;
//     writer.setCompName("PART");
//     writer.setInstructionLength(8, true);
//     writer.write("part.bsd");
class DORVEL_API BsdlWriter {
public:
    BsdlWriter();
    ~BsdlWriter();

    // The entity is called "generated_" and this name.
    void setCompName(const std::string& name);
    void setBsdlName(const std::string& name);
    // Both take a code as BsdlReader gives it. A code that is empty is left out of the file.
    void setIdcode(const std::string& code);
    void setUsercode(const std::string& code);
    // Sets the length of the instruction register, and with it an opcode of ones for BYPASS and a capture
    // pattern of "X", which ends in "01" if that is known. A new writer has the length 4 and the "01".
    void setInstructionLength(std::uint32_t length, bool captureEndsIn01);
    void setInstructionCapture(const std::string& pattern);
    // Sets the opcode of an instruction, but only that of BYPASS is written to the file.
    void setProgramInstruction(const std::string& instruction, const std::string& opcode);
    void setBscanRegLength(std::uint32_t length);

    // Writes the file, in place of an old one. The answer is always 1: a file that can't be written throws
    // DorCommNS::FileAccessErrorException.
    int write(const std::string& fileName);

private:
    std::unique_ptr<BsdlStorage> model_;
};
