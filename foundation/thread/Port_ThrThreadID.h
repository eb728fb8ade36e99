#pragma once

#include <cstdint>
#include <memory>

#include "platform/Export.h"

// Names one thread. An id is never given to a second thread, also after the first has ended.
class DORVEL_API Port_ThrThreadID {
public:
    // The id of the calling thread.
    static std::unique_ptr<Port_ThrThreadID> getID();

    bool operator==(const Port_ThrThreadID&) const = default;

private:
    explicit Port_ThrThreadID(std::uint64_t number) : number_(number) {}
    std::uint64_t number_;
};
