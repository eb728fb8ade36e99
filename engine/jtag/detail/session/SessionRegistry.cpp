#include "engine/jtag/detail/session/SessionRegistry.h"

#include <algorithm>

#include "engine/jtag/TargetCall.h"
#include "engine/jtag/detail/ExceptionText.h"
#include "engine/jtag/detail/session/Target.h"
#include "engine/util/Logger.h"
#include "engine/util/Pel_Util.h"

namespace PelRT {
namespace {

constexpr std::uint32_t kNumberShift = 16;

std::size_t slotOf(std::uint32_t handle) { return handle >> kNumberShift & 0xFF; }

// Decides for the whole process whether plug-ins outlive the last session.
void applyUnloadArgument(const std::vector<std::string>& arguments) {
    const std::string value = Pel_Util::findKey(arguments, "unloadtargetsondestroy");
    if (!value.empty()) SharedPlugins::keepLoaded(Pel_Util::stricmp(value, "false") == 0);
}

}  // namespace

// Never destroyed: sessions that are still open at the end of the process stay as they are.
SessionRegistry& SessionRegistry::instance() {
    static SessionRegistry& registry = *new SessionRegistry;
    return registry;
}

std::uint32_t SessionRegistry::create(PelJtagMessageFunc function, const std::vector<std::string>& arguments,
                                      std::uint32_t& handle) {
    handle = 0;
    const std::size_t slot = takeSlot();
    if (slot == 0) {
        MessageSink{0, function}.send(PEL_MSG_ERROR,
                                      "All 255 sessions are in use.  Destroy one of them first.\n");
        return PELJTAG_FAILURE;
    }
    const auto number = static_cast<std::uint32_t>(slot << kNumberShift);
    std::shared_ptr<Session> session;
    try {
        session = {new Session(number, function, arguments), [this](const Session* ended) { end(ended); }};
    } catch (...) {
        freeSlot(slot);
        Logger::logger.printLog(1, "\n%s", currentExceptionText("PelJtag_session_create").c_str());
        return PELJTAG_FAILURE;
    }
    {
        const std::lock_guard lock(mutex_);
        slots_[slot].session = std::move(session);
        next_ = slot + 1;
    }
    handle = number;
    applyUnloadArgument(arguments);
    for (SessionMessageListener* listener : listeners()) listener->sessionCreated(handle);
    return PELJTAG_SUCCESS;
}

std::uint32_t SessionRegistry::destroy(std::uint32_t handle) {
    // While the session can still be found, so that a plug-in can say why its target doesn't close.
    if (const auto ending = find(handle)) ending->closeTarget();
    std::shared_ptr<Session> session;  // ends behind the lock
    const std::lock_guard lock(mutex_);
    Slot& slot = slots_[slotOf(handle)];
    session.swap(slot.session);
    return slot.taken ? PELJTAG_SUCCESS : PELJTAG_FAILURE;  // also while calls at work keep it from ending
}

void SessionRegistry::end(const Session* session) {
    const std::uint32_t handle = session->handle();
    delete session;
    for (SessionMessageListener* listener : listeners()) listener->sessionDestroyed(handle);
    freeSlot(slotOf(handle));
}

std::shared_ptr<Session> SessionRegistry::find(std::uint32_t handle) const {
    {
        const std::lock_guard lock(mutex_);
        if (const auto& session = slots_[slotOf(handle)].session) return session;
    }
    return TargetCall::keptSession(handle);
}

// The next free slot, going round; 0 when there is none.
std::size_t SessionRegistry::takeSlot() {
    const std::lock_guard lock(mutex_);
    for (std::size_t i = 0; i < slots_.size(); ++i) {
        const std::size_t slot = (next_ + i) % slots_.size();
        if (slot != 0 && !slots_[slot].taken) {
            slots_[slot].taken = true;
            return slot;
        }
    }
    return 0;
}

void SessionRegistry::freeSlot(std::size_t index) {
    const std::lock_guard lock(mutex_);
    slots_[index].taken = false;
}

std::vector<SessionMessageListener*> SessionRegistry::listeners() const {
    const std::lock_guard lock(mutex_);
    return listeners_;
}

std::uint32_t SessionRegistry::addListener(SessionMessageListener* listener) {
    const std::lock_guard lock(mutex_);
    if (std::find(listeners_.begin(), listeners_.end(), listener) != listeners_.end()) return PELJTAG_FAILURE;
    listeners_.push_back(listener);
    return PELJTAG_SUCCESS;
}

std::uint32_t SessionRegistry::removeListener(SessionMessageListener* listener) {
    const std::lock_guard lock(mutex_);
    return std::erase(listeners_, listener) ? PELJTAG_SUCCESS : PELJTAG_FAILURE;
}

}  // namespace PelRT
