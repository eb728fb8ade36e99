/*
 * Numbers threads from 1 up, in the order in which they first ask.
 */
#include "foundation/thread/Port_ThrThreadID.h"

#include <atomic>

std::unique_ptr<Port_ThrThreadID> Port_ThrThreadID::getID() {
    static std::atomic<std::uint64_t> threads = 0;
    // Initialized once in each thread, so later calls find the same number.
    thread_local const std::uint64_t number = ++threads;
    return std::unique_ptr<Port_ThrThreadID>(new Port_ThrThreadID(number));
}
