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
    // These two are left out of the file while they are empty.
    void setIdcode(const std::string& code);
    void setUsercode(const std::string& code);
    // Also gives BYPASS an opcode of ones, and a capture pattern that is unknown but perhaps for the "01" at
    // its end. At first the length is 4, with "01".
    void setInstructionLength(std::uint32_t length, bool captureEndsIn01);
    void setInstructionCapture(const std::string& pattern);
    // Only BYPASS is written.
    void setProgramInstruction(const std::string& instruction, const std::string& opcode);
    void setBscanRegLength(std::uint32_t length);

    // Replaces the file. Always 1: a file that can't be written throws DorCommNS::FileAccessErrorException.
    int write(const std::string& fileName);

private:
    std::unique_ptr<BsdlStorage> model_;
};
