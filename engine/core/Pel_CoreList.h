#pragma once

#include <compare>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "engine/core/Pel_Core.h"
#include "engine/jtag/Sessions.h"
#include "platform/Export.h"

namespace PelRT {

// The objects of all sessions for the cores and bus slaves that they work with. A core and a slave with the
// same numbers don't meet.
//
// Objects last until they are removed or replaced, or their session ends. Sessions may use the list on
// different threads; an object belongs to the thread that works on its session.
class DORVEL_API Pel_CoreList : private SessionMessageListener {
public:
    // Adds an object, in place of one with the same reference.
    static void addCore(std::uint32_t session, std::unique_ptr<Pel_Core> core);

    // Answer the object for a core or a slave; null when there is none.
    static Pel_Core* getCore(std::uint32_t session, const PEL_CORE_REF& ref);
    static Pel_Core* getSlave(std::uint32_t session, const PEL_SLAVE_REF& ref);
    // All slaves of a bus, in the order of their indexes.
    static std::vector<Pel_Core*> getSlaves(std::uint32_t session, std::uint32_t deviceIndex,
                                            std::uint32_t busHandle);

    // Delete the object if there is one.
    static void removeCore(std::uint32_t session, const PEL_CORE_REF& ref);
    static void removeSlave(std::uint32_t session, const PEL_SLAVE_REF& ref);

private:
    struct CoreListItem {
        std::uint32_t session;
        bool isSlave;
        std::uint32_t deviceIndex;
        std::uint32_t userRegNumber;
        std::uint32_t coreIndex;

        CoreListItem(std::uint32_t handle, const PEL_CORE_REF& ref);
        CoreListItem(std::uint32_t handle, const PEL_SLAVE_REF& ref);
        auto operator<=>(const CoreListItem&) const = default;
    };

    Pel_CoreList();
    static Pel_CoreList& getInstance();

    void sessionCreated(std::uint32_t) override {}
    void sessionDestroyed(std::uint32_t handle) override;

    Pel_Core* find(const CoreListItem& item);
    void remove(const CoreListItem& item);

    std::mutex mutex_;  // never held while an object is destroyed
    std::map<CoreListItem, std::unique_ptr<Pel_Core>> cores_;
};

}  // namespace PelRT
