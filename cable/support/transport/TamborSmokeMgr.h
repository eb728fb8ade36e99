#pragma once

#include <string>

#include "foundation/portstd/Port_Printf.h"
#include "platform/files/OutputFile.h"

namespace DorCommNS {

// The record of a smoke test: a new file that is open as long as the object lives.
class TamborSmokeMgr {
public:
    explicit TamborSmokeMgr(const char* fileName)
        : file_(fileName ? fileName : "", platform::OutputFile::Start::Empty) {}

    // Writes a text, formatted as by printf, and answers whether anything has reached the file.
    bool smokeStatus(const char* format, const auto&... values) {
        const std::string text = Port::formatted(format, values...);
        file_.write(text);
        return file_.flush() && !text.empty();
    }

    // These change nothing.
    bool open(const char*) { return true; }
    bool close() { return true; }

private:
    platform::OutputFile file_;
};

}  // namespace DorCommNS
