#pragma once

#include <cstdint>
#include <exception>
#include <new>
#include <source_location>

#include "hostaccess/api/HvScanio.h"

// Inside the libraries a step that fails throws its code; at their exported functions it goes into a record.
namespace hostaccess {

struct Failure {
    std::int32_t code;
    std::source_location where;
};

[[noreturn]] inline void fail(std::int32_t code,
                              std::source_location where = std::source_location::current()) {
    throw Failure{code, where};
}

inline void require(bool condition, std::int32_t code,
                    std::source_location where = std::source_location::current()) {
    if (!condition) fail(code, where);
}

// Notes a code when the record holds none, and an error also in place of a warning.
void record(HvScanioStatus& status, std::int32_t code,
            std::source_location where = std::source_location::current());

// Does the work unless the record, which may be null, holds an error, and records what it fails with.
template <class Work>
void attempt(HvScanioStatus* status, Work work) {
    const auto note = [status](const Failure& failure) {
        if (status) record(*status, failure.code, failure.where);
    };
    if (status && status->code < 0) return;
    try {
        work();
    } catch (const Failure& failure) {
        note(failure);
    } catch (const std::bad_alloc&) {
        note({HVSCANIO_OUT_OF_MEMORY, std::source_location::current()});
    } catch (const std::exception&) {
        note({HVSCANIO_NOT_POSSIBLE, std::source_location::current()});
    }
}

// What the work fails with, or 0.
template <class Work>
std::int32_t codeOf(Work work) {
    HvScanioStatus status = HVSCANIO_FRESH_STATUS;
    attempt(&status, work);
    return status.code;
}

// The code that a function leaves in a fresh record, its last argument.
template <class Function, class... Arguments>
std::int32_t codeOfCall(Function function, Arguments... arguments) {
    HvScanioStatus status = HVSCANIO_FRESH_STATUS;
    function(arguments..., &status);
    return status.code;
}

// Takes the second step also when the first one fails. When both do, the first failure counts.
template <class First, class Second>
void inAnyCase(First first, Second second) {
    try {
        first();
    } catch (...) {
        attempt(nullptr, second);
        throw;
    }
    second();
}

}  // namespace hostaccess
