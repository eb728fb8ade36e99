#include "cable/support/transport/TamborPipe.h"

#include <cerrno>
#include <filesystem>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/thread/WorkLimit.h"
#include "platform/files/RuntimeFolder.h"

namespace DorCommNS {

TamborPipe::TamborPipe(std::int32_t mode, const char* path) : Transport(mode), name_(path ? path : "") {
    name_.erase(0, name_.find_last_of("/\\") + 1);
}

// Empty when there is no safe place for it.
std::string TamborPipe::socketFile() const {
    const std::string folder = platform::privateRuntimeFolder();
    return folder.empty() || name_.empty() || name_[0] == '.' ? "" : folder + '/' + name_;
}

bool TamborPipe::initializeSocketInClient() {
    setClientSocketFd(platform::Socket::connectLocal(socketFile(), Port::WorkLimit::mayGoOn));
    return getClientSocketFd().isOpen();
}

bool TamborPipe::initializeSocketInServer() {
    namespace fs = std::filesystem;
    const std::string file = socketFile();
    const platform::Socket other = platform::Socket::connectLocal(file);
    if (other.isOpen() || other.error() == EAGAIN) return true;
    // The file of a server that was killed.
    std::error_code ignored;
    if (other.error() == ECONNREFUSED && fs::is_socket(file, ignored)) fs::remove(file, ignored);
    listener_ = platform::ListeningSocket::openLocal(file);
    listenersOwner_ = platform::OwnerProcess();
    if (listener_.isOpen()) fs::permissions(file, fs::perms::owner_read | fs::perms::owner_write, ignored);
    return listener_.isOpen();
}

bool TamborPipe::waitForClient() {
    if (!getClientSocketFd().isOpen()) setClientSocketFd(listener_.accept(timeLeft()));
    return getClientSocketFd().isOpen();
}

void TamborPipe::close() {
    getClientSocketFd().close();
    if (!listener_.isOpen()) return;
    std::error_code ignored;
    if (listenersOwner_.isThisOne()) std::filesystem::remove(socketFile(), ignored);
    listener_ = {};
}

void TamborPipe::tell(Failure failure, int error) const {
    switch (failure) {
        case Failure::Read:
            PORT_MESSAGE("Pel").issueStatus("ReadFile failed: %d\n", error);
            return PORT_MESSAGE("Pel").issueStatus(" read : %d\n", error);
        case Failure::Write:
            PORT_MESSAGE("Pel").issueStatus("WriteFile failed: %d\n", error);
            return PORT_MESSAGE("Pel").issueStatus(" write : %d\n", error);
        case Failure::WriteString:
            return PORT_MESSAGE("Pel").issueStatus("PelSocket::writeString error.\n");
    }
}

}  // namespace DorCommNS
