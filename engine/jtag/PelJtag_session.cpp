#include "engine/api/PelJtag.h"

#include "engine/jtag/Sessions.h"
#include "engine/jtag/detail/ExportedCall.h"
#include "engine/jtag/detail/TraceText.h"
#include "engine/util/Version.h"

using namespace PelRT;

namespace {

constexpr std::uint32_t kVersionTextSize = 128;

// The digits of the release as a hexadecimal number of at least four: 12.1 is 0x12100, 3.4 is 0x3400.
std::uint32_t versionNumber() {
    std::uint32_t number = 0;
    for (const char* digit = getVersionNumber(); *digit; ++digit) {
        if (*digit != '.') number = number << 4 | static_cast<std::uint32_t>(*digit - '0');
    }
    return number < 0x1000 ? number << 8 : number;
}

}  // namespace

std::uint32_t PelJtag_session_getAPIVersion(std::uint32_t* version, char* versionStr,
                                            std::uint32_t versionLen) {
    Logger::logger.startLogging();
    return exported("PelJtag_session_getAPIVersion", 0, [&](ExportedCall&) {
        if (version) *version = versionNumber();
        if (versionLen < kVersionTextSize) {
            Logger::logger.printLog(1, "PelJtag_session_getAPIVersion() -  versionLen is too small\n");
            return PELJTAG_FAILURE;
        }
        copyText(std::string("Version ") + getVersionWithBuildNumber(), versionStr, kVersionTextSize);
        return PELJTAG_SUCCESS;
    });
}

std::uint32_t PelJtag_session_create(PelJtagMessageFunc msgFunc, std::uint32_t argc, const char* const* argv,
                                     std::uint32_t* handle) {
    Logger::logger.startLogging();
    return exported("PelJtag_session_create", 0, [&](ExportedCall& call) {
        if (!handle) return PELJTAG_INVALID_ARGUMENT;
        *handle = 0;
        Logger::logger.printLog(3, "PelJtag_session_create() argc=%u\n", argc);
        for (std::uint32_t i = 0; i < argc; ++i) {
            if (!argv || !argv[i]) {
                MessageSink{0, msgFunc}.send(
                    PEL_MSG_ERROR, "Invalid argument provided.  The argv argument cannot be NULL.\n");
                return PELJTAG_INVALID_ARGUMENT;
            }
            Logger::logger.printLog(3, "PelJtag_session_create() argv[%u]:%s\n", i,
                                    withoutPassword(argv[i]).c_str());
        }
        const std::uint32_t status = createSession(msgFunc, argc, argv, handle);
        if (!PELJTAG_FAILED(status)) call.returning("handle=%u", *handle);
        return status;
    });
}

std::uint32_t PelJtag_session_destroy(std::uint32_t handle) {
    return exported("PelJtag_session_destroy", handle, [](ExportedCall& call) {
        call.arguments();
        return destroySession(call.handle());
    });
}

std::uint32_t PelJtag_session_sendMessage(std::uint32_t handle, std::uint32_t msgType, const char* msg) {
    return exported("PelJtag_session_sendMessage", handle, [&](ExportedCall& call) {
        const std::int32_t level = msgType == PEL_MSG_ERROR || msgType == PEL_MSG_WARNING ? 1 : 2;
        Logger::logger.printLog(level, "PelJtag_session_sendMessage() handle=%u, msgType=%s: %s", handle,
                                messageTypeName(msgType).c_str(), textOrNull(msg));
        call.require(msg, "msg");
        call.session().sendMessage(msgType, msg);
        return PELJTAG_SUCCESS;
    });
}

std::uint32_t PelJtag_session_setPluginSearchPath(std::uint32_t handle, const char* path) {
    return exported("PelJtag_session_setPluginSearchPath", handle, [&](ExportedCall& call) {
        call.arguments(", path=%s", textOrNull(path));
        call.require(path, "path");
        call.session().setPluginSearchPath(path);
        return PELJTAG_SUCCESS;
    });
}

std::uint32_t PelJtag_session_getPluginSearchPath(std::uint32_t handle, char* path, std::uint32_t pathsize) {
    return exported("PelJtag_session_getPluginSearchPath", handle, [&](ExportedCall& call) {
        call.arguments(", pathsize=%u", pathsize);
        call.require(path, "path");
        const std::string& stored = call.session().pluginSearchPath();
        if (pathsize <= stored.size()) return PELJTAG_FAILURE;
        stored.copy(path, stored.size());
        path[stored.size()] = '\0';
        call.returning("path=%s", path);
        return PELJTAG_SUCCESS;
    });
}

std::uint32_t PelJtag_session_refreshTargetList(std::uint32_t handle) {
    return exported("PelJtag_session_refreshTargetList", handle, [](ExportedCall& call) {
        call.arguments();
        call.session().plugins().refreshTargetList();
        return PELJTAG_SUCCESS;
    });
}

std::uint32_t PelJtag_session_getTargetCount(std::uint32_t handle, std::uint32_t* count) {
    return exported("PelJtag_session_getTargetCount", handle, [&](ExportedCall& call) {
        call.arguments();
        call.require(count, "count");
        *count = call.session().plugins().getTargetCount();
        call.returning("count=%u", *count);
        return PELJTAG_SUCCESS;
    });
}

std::uint32_t PelJtag_session_getTargetXMLSizeByIndex(std::uint32_t handle, std::uint32_t targetIdx,
                                                      std::uint32_t* xmlBufSize) {
    return exported("PelJtag_session_getTargetXMLSizeByIndex", handle, [&](ExportedCall& call) {
        call.arguments(", targetIdx=%u", targetIdx);
        call.require(xmlBufSize, "xmlBufSize");
        *xmlBufSize = call.session().plugins().getXMLSizeByIndex(targetIdx);
        call.returning("xmlBufSize=%u", *xmlBufSize);
        return PELJTAG_SUCCESS;
    });
}

std::uint32_t PelJtag_session_getTargetByIndex(std::uint32_t handle, std::uint32_t targetIdx, char* xmlBuf,
                                               std::uint32_t xmlBufLen, char* targetName,
                                               std::uint32_t targetNameLen, char* pluginName,
                                               std::uint32_t pluginNameLen) {
    return exported("PelJtag_session_getTargetByIndex", handle, [&](ExportedCall& call) {
        call.arguments(", targetIdx=%u, xmlBufLen=%u, targetNameLen=%u, pluginNameLen=%u", targetIdx,
                       xmlBufLen, targetNameLen, pluginNameLen);
        std::string target;
        std::string plugin;
        if (PELJTAG_FAILED(
                call.session().plugins().getTargetByIndex(targetIdx, xmlBuf, xmlBufLen, target, plugin))) {
            call.refuse(PELJTAG_FAILURE,
                        "There is no target type with the index " + std::to_string(targetIdx) + ".\n");
        }
        copyText(target, targetName, targetNameLen);
        copyText(plugin, pluginName, pluginNameLen);
        if (targetName && targetNameLen > 0) call.returning("targetName=%s", targetName);
        if (pluginName && pluginNameLen > 0) call.returning("pluginName=%s", pluginName);
        return PELJTAG_SUCCESS;
    });
}
