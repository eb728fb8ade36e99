/*
 * Runs a Python script on a file and returns its output, error messages included, so that a
 * failure shows up in the comparison.
 */
#pragma once

#include <cstdio>
#include <string>

// For unit tests: what read_files.py prints about a file.
inline std::string readIndependently(const std::string& format, const std::string& path) {
    const std::string command =
        "python3 \"$DORVEL_SOURCE/utilities/testing/read_files.py\" " + format + " '" + path + "' 2>&1";
    std::FILE* const output = ::popen(command.c_str(), "r");
    std::string text;
    // An int keeps EOF apart from the byte 0xFF.
    for (int c; (c = std::fgetc(output)) != EOF;) text.push_back(static_cast<char>(c));
    ::pclose(output);
    return text;
}
