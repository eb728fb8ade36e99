#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// What the files that describe slaves have in common: a header line, then lines of fields between commas.
namespace PelRT {

using Fields = std::vector<std::string>;

// Without their line ends; a file that is empty has one empty line. Nothing when the file can't be read.
std::optional<std::vector<std::string>> linesOfFile(const std::string& fileName);

// Every comma separates, also one between quotes.
Fields fieldsOf(std::string_view line);

// The integer with which a text begins, kept within 32 bits with sign; 0 when there is none. With base 0 the
// text tells its base, as in C.
std::int32_t leadingInteger(const std::string& text, int base = 10);

// A line behind the header.
struct CsvLine {
    std::uint32_t number;  // the header has 1
    std::string_view text;
    Fields fields;  // without quotes around them
};

struct CsvFormat {
    const char* cannotOpen;  // the message, before the name of the file
    const char* lineEnd;     // behind the message that quotes a bad line
};

// Hands each line to `parseLine` and answers the header. A line is bad when that answers false, or throws a
// std::logic_error with the reason; then Pel_AbortException is thrown, and for a file that can't be read a
// std::logic_error. Either way the session has been told.
std::string readCsvFile(std::uint32_t session, const std::string& fileName, const CsvFormat& format,
                        const std::function<bool(const CsvLine&)>& parseLine);

}  // namespace PelRT
