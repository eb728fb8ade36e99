#pragma once

#include <cstdint>

namespace memmerge {

// How an operation of the engine ended. Callers of the libraries get these numbers.
enum class Result : std::int32_t {
    CatalogueWritten = -2,
    NothingToDo = -1,  // no option, or a request for help
    EndOfData = -1,    // of a bitstream
    Success = 0,
    FileError = 1,
    BadData = 2,
    BadDefinition = 3,
    NoAddressSpace = 4,
    OutOfRoom = 7,
    UnknownDevice = 8,
    UnknownFormat = 10,
    NotLocated = 12,
    BadOption = 14,
    Stopped = 15,
    EmptyFile = 17,
    NoBootAddress = 18,
    UnknownTag = 19,
    PreprocessorError = 21,
};

// Ends an operation early. Whoever throws it has told the user why; resultOf() catches it.
struct Failure {
    Result result;
};

}  // namespace memmerge
