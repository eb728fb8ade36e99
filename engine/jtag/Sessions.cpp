#include "engine/jtag/Sessions.h"

#include <string_view>
#include <utility>

#include "engine/jtag/IDCode.h"
#include "engine/jtag/detail/ExceptionText.h"
#include "engine/jtag/detail/session/SessionRegistry.h"
#include "engine/jtag/detail/session/Target.h"
#include "engine/util/Pel_Exception.h"

namespace PelRT {

std::uint32_t createSession(PelJtagMessageFunc function, std::uint32_t argc, const char* const* argv,
                            std::uint32_t* handle) {
    return SessionRegistry::instance().create(function, getArgs(argc, argv), *handle);
}

std::uint32_t destroySession(std::uint32_t handle) { return SessionRegistry::instance().destroy(handle); }

std::vector<std::string> getArgs(std::uint32_t argc, const char* const* argv) { return {argv, argv + argc}; }

TargetLimits targetLimitsOf(std::uint32_t handle) {
    constexpr std::pair<std::string_view, TargetLimits> kVectorFiles[] = {
        {"dorvel_file", {.answersNothing = true}},
        {"dorvel_svffile", {.answersNothing = true, .endsEveryScan = true}},
    };
    const std::shared_ptr<Session> session = SessionRegistry::instance().find(handle);
    const std::shared_ptr<Target> target = session ? session->target() : nullptr;
    for (const auto& [type, limits] : kVectorFiles) {
        if (target && target->type() == type) return limits;
    }
    return {};
}

void requireAnswers(std::uint32_t handle) {
    if (!targetLimitsOf(handle).answersNothing) return;
    PelJtag_session_sendMessage(handle, PEL_MSG_ERROR, "A vector file can't tell what a device answers.");
    throw Pel_AbortException();
}

std::uint32_t addDeviceData(std::uint32_t handle, const std::string& fileName, std::istream& text) {
    const std::shared_ptr<Session> session = SessionRegistry::instance().find(handle);
    if (!session) return PELJTAG_FAILURE;
    try {
        session->devices().read(fileName, text, true);
        return PELJTAG_SUCCESS;
    } catch (...) {
        session->sendMessage(PEL_MSG_ERROR, currentExceptionText("PelJtag_db_addDeviceData"));
        return PELJTAG_FAILURE;
    }
}

std::uint32_t addSessionMessageListener(SessionMessageListener* listener) {
    return SessionRegistry::instance().addListener(listener);
}

std::uint32_t removeSessionMessageListener(SessionMessageListener* listener) {
    return SessionRegistry::instance().removeListener(listener);
}

std::uint32_t idcodeLookup(std::uint32_t handle, std::uint32_t idcode, std::string& deviceName,
                           std::uint32_t* irLength, std::uint32_t* familyType, std::uint32_t* familySubType,
                           std::string& bypass, bool* isUserEntry) {
    const std::shared_ptr<Session> session = SessionRegistry::instance().find(handle);
    if (!session) return PELJTAG_FAILURE;
    const Pel_OneDeviceData unknown({}, {}, 0, 0, 0, false);
    const IDCode code(idcode);
    const bool isKnown = session->devices().knows(code);
    const DeviceRecord device = isKnown ? session->devices().getRecord(code) : DeviceRecord(&unknown);
    deviceName = device.getDeviceName();
    if (irLength) *irLength = device.getIRLen();
    if (familyType) *familyType = device.getFamilyType();
    if (familySubType) *familySubType = device.getFamilySubType();
    if (isUserEntry) *isUserEntry = device.isUserList();
    if (isKnown) bypass.assign(irLength ? device.getIRLen() : 0, '1');
    return PELJTAG_SUCCESS;
}

std::uint32_t idcodeLookup(std::uint32_t handle, const std::string& idcode, std::string& deviceName,
                           std::uint32_t* irLength, std::uint32_t* familyType, std::uint32_t* familySubType,
                           std::string& bypass, bool* isUserEntry) {
    return idcodeLookup(handle, IDCode(idcode).getIDCode32(), deviceName, irLength, familyType, familySubType,
                        bypass, isUserEntry);
}

}  // namespace PelRT
