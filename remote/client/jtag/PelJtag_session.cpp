#include <vector>

#include "engine/api/PelJtag.h"
#include "foundation/portability/Release.h"
#include "remote/client/jtag/RemoteCall.h"
#include "remote/client/jtag/detail/Client.h"
#include "remote/client/jtag/detail/ServerAddress.h"

using namespace remote;

namespace {

// The server takes clients of its own release only.
#define PELRT_SERVER_VERSION "PELRT_SERVER_VERSION=" DORVEL_RELEASE

std::uint32_t createSession(PelJtagMessageFunc msgFunc, std::uint32_t argc, const char* const* argv,
                            std::uint32_t* handle) {
    const ServerAddress server = serverAddress(argc, argv);
    Client& client = Client::instance();
    const auto reservation = client.reserve();  // until the session is begun where the connection leads
    if (client.open(msgFunc, server.host, server.port) != PELJTAG_SUCCESS) {
        Pel_clientMessage(0, PEL_MSG_ERROR, "Connection to server failed.\n");
        return PELJTAG_FAILURE;
    }
    std::vector<const char*> arguments(argv, argv + argc);
    arguments.push_back(PELRT_SERVER_VERSION);
    const char* const* const texts = arguments.data();
    const std::uint32_t status = remoteCall("PelJtag_session_create", msgFunc,
                                            static_cast<std::uint32_t>(arguments.size()), texts, handle);
    if (PELJTAG_FAILED(status)) {
        Pel_clientMessage(0, PEL_MSG_ERROR,
                          "Unable to create session, make sure Server and Client versions are the "
                          "same: " PELRT_SERVER_VERSION "\n");
        return status;
    }
    *handle = client.adoptSession(*handle);
    return status;
}

}  // namespace

std::uint32_t PelJtag_session_create(PelJtagMessageFunc msgFunc, std::uint32_t argc, const char* const* argv,
                                     std::uint32_t* handle) {
    if (!handle || (argc > 0 && !argv)) return PELJTAG_INVALID_ARGUMENT;
    *handle = 0;
    return exported(0, [&] { return createSession(msgFunc, argc, argv, handle); });
}

std::uint32_t PelJtag_session_destroy(std::uint32_t handle) {
    Client& client = Client::instance();
    if (client.takeOvertaken(handle)) return PELJTAG_SUCCESS;  // without harm to the one that followed
    const std::uint32_t status = remoteCall("PelJtag_session_destroy", handle);
    client.close(handle);
    return status;
}

std::uint32_t PelJtag_session_sendMessage(std::uint32_t handle, std::uint32_t msgType, const char* msg) {
    if (!msg) return PELJTAG_INVALID_ARGUMENT;
    Pel_clientMessage(handle, msgType, msg);
    return PELJTAG_SUCCESS;
}

std::uint32_t PelJtag_session_getAPIVersion(std::uint32_t* version, char* versionStr,
                                            std::uint32_t versionLen) {
    return remoteCall("PelJtag_session_getAPIVersion", version, versionStr, versionLen);
}

std::uint32_t PelJtag_session_getTargetCount(std::uint32_t handle, std::uint32_t* count) {
    return remoteCall("PelJtag_session_getTargetCount", handle, count);
}

std::uint32_t PelJtag_session_getTargetXMLSizeByIndex(std::uint32_t handle, std::uint32_t targetIdx,
                                                      std::uint32_t* xmlBufSize) {
    return remoteCall("PelJtag_session_getTargetXMLSizeByIndex", handle, targetIdx, xmlBufSize);
}

std::uint32_t PelJtag_session_getTargetByIndex(std::uint32_t handle, std::uint32_t targetIdx, char* xmlBuf,
                                               std::uint32_t xmlBufLen, char* targetName,
                                               std::uint32_t targetNameLen, char* pluginName,
                                               std::uint32_t pluginNameLen) {
    return remoteCall("PelJtag_session_getTargetByIndex", handle, targetIdx, xmlBuf, xmlBufLen, targetName,
                      targetNameLen, pluginName, pluginNameLen);
}
