#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "platform/Export.h"

namespace DorCommNS {

// The words of a command line, in the shape that a program's main function takes.
class DORVEL_API CommandSet {
public:
    // Begins with room for so many, and grows.
    explicit CommandSet(std::int32_t capacity = 8);

    // Splits a line at white space outside of double quotation marks. A line that begins with white space has
    // an empty first word. Null for a line without words and for a comment, which begins with '#'. Throws
    // DataMismatchException, after a message, when a quotation doesn't end.
    static std::unique_ptr<CommandSet> string2CommandSet(const char* line);

    void addCommand(const char* text) { words_.emplace_back(text ? text : ""); }
    void addCommand(std::int32_t value) { words_.push_back(std::to_string(value)); }
    // Throws OutOfRangeException when there is no such word.
    void resetCommand(std::int32_t index, const char* text);

    std::int32_t getNumberCommands() const { return static_cast<std::int32_t>(words_.size()); }
    // The words, and a null behind the last one. They are valid until the set changes.
    const char* const* getCommands();
    // Null when there is no such word.
    const char* getCommand(std::int32_t index) const;
    // Shows the words in an info message. Does nothing unless `asInfo`.
    void printCommands(bool asInfo) const;

    // These add 1 to each position of a device in the line, or take 1 off: users count positions from 1,
    // programs from 0. Positions are the words from "-p" or "-position" to the next one that begins with '-'.
    // Decrementing ends, with a message and false, at one that is 0 or no number.
    bool incrementPositions() { return addToPositions(1); }
    bool decrementPositions() { return addToPositions(-1); }

private:
    bool addToPositions(int step);

    std::vector<std::string> words_;
    std::vector<const char*> pointers_;
};

}  // namespace DorCommNS
