/*
 * Keeps one master for each session, device and user scan chain in a store that the sessions
 * share, and finds masters by asking the cores of a chain for their status. getTransaction takes
 * the known master or has scanBus search for one, reset its bus and store it, so a bus found this
 * way has been reset before its first use. Masters are handed out as shared pointers: one that is
 * replaced or removed lives on for a caller that still holds it.
 */
#include "engine/kbus/bus/PelKbus_BusList.h"

#include <stdexcept>
#include <string>
#include <utility>

#include "engine/core/Pel_Core.h"
#include "engine/core/Pel_CoreComm.h"
#include "engine/kbus/bus/PelKbus_QuorlTransaction.h"
#include "engine/kbus/detail/SessionStore.h"

namespace PelRT {
namespace {

// By device and user scan chain.
using Masters = SessionStore<std::pair<std::uint32_t, std::uint32_t>, PelKbus_Transaction>;

// Null when no core is a master, or the first one has no slaves.
PelKbus_BusList::Master searchMaster(std::uint32_t session, std::uint32_t deviceIndex,
                                     std::uint32_t userChain) {
    const std::uint32_t coreCount = Pel_CoreComm::getCoreCount(session, deviceIndex, userChain);
    for (std::uint32_t index = 0; index < coreCount; ++index) {
        const PEL_CORE_REF core{deviceIndex, userChain, index};
        PEL_CORE_INFO info;
        Pel_ByteBuffer status;
        Pel_CoreComm::getCoreStatus(session, core, &info, status, Pel_CoreComm::CORE_STATUS_WORD_BITLEN);
        if (info.core_type != Pel_Core::CORE_TYPE_KBUS) continue;
        const std::uint32_t slaves = PelKbus_QuorlTransaction::maxSlavesOf(status);
        return slaves == 0 ? nullptr : std::make_shared<PelKbus_QuorlTransaction>(core, slaves);
    }
    return nullptr;
}

}  // namespace

PelKbus_BusList::Master PelKbus_BusList::findTransaction(std::uint32_t session, std::uint32_t deviceIndex,
                                                         std::uint32_t busHandle) {
    return Masters::getInstance().find(session, {deviceIndex, busHandle});
}

void PelKbus_BusList::addTransaction(std::uint32_t session, std::uint32_t deviceIndex,
                                     std::uint32_t busHandle, Master master) {
    Masters::getInstance().add(session, {deviceIndex, busHandle}, std::move(master));
}

void PelKbus_BusList::removeTransaction(std::uint32_t session, std::uint32_t deviceIndex,
                                        std::uint32_t busHandle) {
    Masters::getInstance().remove(session, {deviceIndex, busHandle});
}

std::uint32_t PelKbus_BusList::scanBus(std::uint32_t session, std::uint32_t deviceIndex,
                                       std::uint32_t busHandle) {
    if (Pel_CoreComm::isCardmateDevice(session, deviceIndex)) return 0;
    // The search comes before the removal, so that an exception while the cores are read leaves
    // the old entry in place.
    const Master master = searchMaster(session, deviceIndex, busHandle);
    removeTransaction(session, deviceIndex, busHandle);
    if (!master) return 0;
    // At this point the old entry is gone and the new one not yet stored, so after a reset that
    // throws, the next getTransaction scans again.
    master->resetBus(session);
    addTransaction(session, deviceIndex, busHandle, master);
    return master->getMaxSlaves();
}

PelKbus_BusList::Master PelKbus_BusList::getTransaction(std::uint32_t session, std::uint32_t deviceIndex,
                                                        std::uint32_t busHandle) {
    if (const Master known = findTransaction(session, deviceIndex, busHandle)) return known;
    scanBus(session, deviceIndex, busHandle);
    // To scanBus a missing bus is no error, just a 0, so the list is asked once more and the
    // exception is left to this method.
    if (const Master found = findTransaction(session, deviceIndex, busHandle)) return found;
    throw std::logic_error("Invalid Kbus Bus Device:" + std::to_string(deviceIndex) +
                           ", user chain number/bus:" + std::to_string(busHandle) + ".");
}

}  // namespace PelRT
