#pragma once

#include <string>
#include <string_view>
#include <vector>

// The text of some files, read as one without anything between them. Lines end with a line feed alone, and
// there are no zero bytes.
class AcdSource {
public:
    struct Place {
        std::string file;
        int line;
        std::string text() const { return file + ':' + std::to_string(line); }
    };

    // Appends a file; false, and nothing added, when it can't be read whole.
    bool load(const char* path);

    bool isEmpty() const { return files_.empty(); }
    std::string_view text() const { return text_; }
    // Where in which file a piece of text() begins; blanks at its start don't count.
    Place placeOf(std::string_view piece) const;

private:
    struct File {
        std::string path;
        std::size_t start;
    };

    std::string text_;
    std::vector<File> files_;
};
