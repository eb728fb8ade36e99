#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Port {

// Takes a command apart at white space. What stands between double quotes stays together, and the quotes
// go. False when the last quote has no end; the words are there all the same.
bool splitCommand(std::string_view command, std::vector<std::string>& words);

// The command line of a program to start: a text, as one would type it, or a list of arguments.
class CmdLine {
public:
    explicit CmdLine(const char* text);
    CmdLine(int argc, const char* const argv[]);

    bool isValid() const { return valid_; }
    // For messages only: a list loses its empty arguments, and what separates the others.
    const std::string& text() const { return text_; }
    std::string programName() const;

    // Whether a text has patterns, pipes or redirections.
    bool needsShell() const;
    // What the system starts, the program first. A list is taken exactly as it is.
    std::vector<std::string> arguments() const;

private:
    std::string text_;
    std::vector<std::string> list_;
    bool valid_;
};

// What the user is told when a run has failed with this error number of the system; 0 for none.
std::wstring runFailure(const CmdLine& command, int error);

}  // namespace Port
