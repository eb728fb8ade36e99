#include "cable/support/transport/TamborSocket.h"

#include <cerrno>
#include <thread>

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/thread/WorkLimit.h"
#include "platform/network/HostLookup.h"

namespace DorCommNS {
namespace {

using namespace std::chrono_literals;

constexpr int kAttempts = 10;
// Notices a machine that is gone while a request may take any time.
constexpr auto kIdleBeforeProbing = 60s;
constexpr auto kBetweenProbes = 10s;
constexpr int kProbes = 3;

void tellFailure(const char* format, int error) {
    PORT_MESSAGE("Pel").issueStatus(format, std::to_string(error));
}

}  // namespace

TamborSocket::TamborSocket(std::int32_t mode, const char* host, std::int32_t port)
    : Transport(mode), host_(host ? host : ""), port_(port) {}

bool TamborSocket::initializeSocketInClient() {
    deinitializeSocketInClient();
    connectError_ = EINVAL;
    if (!hasValidPort()) return false;
    std::string address = host_;
    if (!platform::parseAddress(host_)) {
        const auto found = platform::lookUpHost(host_);
        if (!found || found->addresses.empty()) {
            PORT_MESSAGE("Pel").issueStatus("Unable to resolve server: %s\n", host_);
            connectError_ = EHOSTUNREACH;
            return false;
        }
        address = found->addresses.front();
    }
    auto connection = platform::Socket::connect(address, static_cast<std::uint16_t>(port_), timeLeft(),
                                                Port::WorkLimit::mayGoOn);
    connectError_ = connection.error();
    if (!connection.isOpen()) return false;
    connection.keepAlive(kIdleBeforeProbing, kBetweenProbes, kProbes);
    setClientSocketFd(std::move(connection));
    return true;
}

bool TamborSocket::initializeSocketInServer() {
    const char* const address = Port_Env::GetEnv("DOR_TAMBOR_ENV_CABLE_SERVER_BIND_ADDRESS");
    deinitializeSocketInServer();
    if (hasValidPort())
        listener_ =
            platform::ListeningSocket::open(address ? address : "0.0.0.0", static_cast<std::uint16_t>(port_));
    if (listener_.isOpen()) {
        port_ = listener_.port();
        return true;
    }
    const int error = hasValidPort() ? listener_.error() : EINVAL;
    tellFailure(error == EMFILE || error == ENFILE ? " socket() failed: %s\n" : " bind() failed: %s\n",
                error);
    return false;
}

bool TamborSocket::connectToServer(platform::Timeout pause) {
    deinitializeSocketInClient();
    std::this_thread::sleep_for(pause);
    for (int attempt = 0; attempt < kAttempts; ++attempt) {
        if (initializeSocketInClient()) return true;
        if (timeLeft() == platform::Timeout::zero()) break;
    }
    tellFailure(" connect() failed: %s\n", connectError_);
    return false;
}

platform::Socket TamborSocket::acceptClient(platform::Socket::Peer* peer) {
    platform::Socket client = listener_.accept(timeLeft());
    if (peer) *peer = client.peer();
    return client;
}

void TamborSocket::setBufferCount(std::uint8_t* buffer, std::int32_t count) {
    buffer[0] = static_cast<std::uint8_t>(count);
    buffer[1] = static_cast<std::uint8_t>(count >> 8);
}

void TamborSocket::tell(Failure failure, int error) const {
    constexpr const char* kFormats[] = {" recv() failed: %s\n", " send() failed: %s\n",
                                        " writeString failed: %s.\n"};
    tellFailure(kFormats[static_cast<int>(failure)], error);
}

}  // namespace DorCommNS
