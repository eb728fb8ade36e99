#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <iosfwd>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/Export.h"

namespace PelRT {

struct CsvLine;

// Some bits of one word, which are a register or a part of it.
struct DORVEL_API RegisterSlice {
    std::string name;  // of the register
    std::uint32_t address;
    std::uint32_t order;  // among the slices of the register: the largest is the most significant
    // The bits of the word that are the least and the most significant one here; either may be the higher.
    // Those from 16 to 31 read as 0 and aren't written.
    std::uint32_t lowEndBit;
    std::uint32_t highEndBit;

    // The next five members have no effect on reading and writing; they are kept to be printed.
    std::string textBeforeAccess;
    bool isReadable;
    bool isWritable;
    std::string textBehindAccess;
    std::string trailingText;  // with its comma

    std::uint32_t width() const;
    // The bit of the word that is bit `index` here.
    std::uint32_t wordBit(std::uint32_t index) const;
};

// A function that reads the word at an address.
using ReadWord = std::function<std::uint32_t(std::uint32_t address)>;
// A function that replaces the word at an address by (word & keptBits) | newBits.
using ChangeWord = std::function<void(std::uint32_t address, std::uint32_t newBits, std::uint32_t keptBits)>;

// A named value of any width in the words of a slave.
struct DORVEL_API Register {
    std::vector<const RegisterSlice*> slices;  // the most significant first
    std::uint32_t width = 0;
    std::uint32_t lowestAddress = UINT32_MAX;
    std::uint32_t highestAddress = 0;

    // Answers the value in upper-case hexadecimal, with a digit for every four bits. Reads a word for each
    // slice.
    std::string read(const ReadWord& readWord) const;
    // Cuts or extends the hexadecimal value to the width, and changes a word for each slice. Throws
    // std::logic_error when the value is empty.
    void write(const std::string& value, const ChangeWord& changeWord) const;
};

// The registers of one type of slave. Behind its header the file has a line for each slice:
//     name, address in hexadecimal, order, low-end bit, high-end bit, any text, r and w, any text, y or n
// A line with n in the last of these is left out.
class DORVEL_API RegisterFile {
public:
    // Throws std::logic_error when the file can't be read, and Pel_AbortException at a bad line. Either way
    // the session has been told.
    RegisterFile(std::uint32_t session, const std::string& fileName);
    RegisterFile(const RegisterFile&) = delete;
    RegisterFile& operator=(const RegisterFile&) = delete;

    const std::unordered_map<std::string, Register>& registers() const { return registers_; }
    // The register of this name; null when there is none, and for the empty name.
    const Register* findRegister(const std::string& name) const;

    // Writes the registers in the form of a register file.
    void print(std::ostream& out) const;

private:
    bool parseLine(const CsvLine& line);
    void collectRegisters();

    std::string header_;
    std::deque<RegisterSlice> slices_;  // in the order of the file
    std::unordered_map<std::string, Register> registers_;
};

}  // namespace PelRT
