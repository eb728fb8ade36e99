#pragma once

#include <string>
#include <vector>

#include "platform/Export.h"

// Command-line arguments that are kept in a file: words separated by blanks, tabs and line ends.
//
//     -l run.log  # up to the end of the line
//     "two words" "with a "" quote"
class DORVEL_API UT_CMDFILE {
public:
    UT_CMDFILE() { update(); }
    // Takes the words of a command line, with those of a file in place of each pair "-f FILE".
    UT_CMDFILE(int argc, const char* const* argv);
    UT_CMDFILE(const UT_CMDFILE&) = delete;

    // Reads a file, whose words replace those that are there or, with `append` set, follow them. When that
    // fails the answer is false and a message says why: at a quote without an end, the words in front of it
    // have been taken; otherwise nothing has changed.
    bool load(const char* path, unsigned char append);
    // Writes the words for load() to read, one a line. With `skipfirst` set, the first one is left out.
    // False, after a message, when they can't all be written, as one with a line end.
    bool unload(const char* path, unsigned char skipfirst) const;

    int getargc() const { return static_cast<int>(words_.size()); }
    // Ends with a null; valid until the words change.
    const char* const* getargv() const { return argv_.data(); }
    // False when a file that the constructor was given couldn't be loaded.
    bool loadstat() const { return loaded_; }

private:
    void update();

    std::vector<std::string> words_;
    std::vector<const char*> argv_;
    bool loaded_ = true;
};
