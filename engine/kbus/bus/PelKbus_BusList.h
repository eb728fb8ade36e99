#pragma once

#include <cstdint>
#include <memory>

#include "engine/kbus/bus/PelKbus_Transaction.h"
#include "platform/Export.h"

namespace PelRT {

// The masters of the buses that the sessions work with, each until its bus is scanned again or its session
// ends. Sessions may use the list on different threads, and have the lock of their target when they do.
class DORVEL_API PelKbus_BusList {
public:
    using Master = std::shared_ptr<PelKbus_Transaction>;

    PelKbus_BusList() = delete;

    // The master of this bus; null when the list has none.
    static Master findTransaction(std::uint32_t session, std::uint32_t deviceIndex, std::uint32_t busHandle);
    static void addTransaction(std::uint32_t session, std::uint32_t deviceIndex, std::uint32_t busHandle,
                               Master master);
    static void removeTransaction(std::uint32_t session, std::uint32_t deviceIndex, std::uint32_t busHandle);

    // Looks for the first master among the cores of the user scan chain and resets its bus. Answers the
    // number of slaves, 0 where there is no bus. A bus whose reset fails is not kept.
    static std::uint32_t scanBus(std::uint32_t session, std::uint32_t deviceIndex, std::uint32_t busHandle);

    // Scans the bus unless it is known. Throws std::logic_error where there is none.
    static Master getTransaction(std::uint32_t session, std::uint32_t deviceIndex, std::uint32_t busHandle);
};

}  // namespace PelRT
