#pragma once

#include <cstdint>
#include <string>

#include "cable/support/transport/Transport.h"

namespace DorCommNS {

// The transport between two programs of one user on one machine: a local socket in a folder that only he
// can enter (platform/files/RuntimeFolder.h).
class DORVEL_API TamborPipe : public Transport {
public:
    // The pipe's name is what follows the last separator of the path: that of "\\.\pipe\tambor0" is
    // "tambor0".
    TamborPipe(std::int32_t mode, const char* path);
    ~TamborPipe() override { close(); }

    // A client connects. A server makes the pipe, unless another one serves it already: that is success, too.
    bool initialize() { return isClient() ? initializeSocketInClient() : initializeSocketInServer(); }
    bool initializeSocketInClient();
    bool initializeSocketInServer();
    // Waits until a server has a client, and returns at once when it has one already.
    bool waitForClient();
    // Does nothing: a pipe keeps its one connection.
    bool connectToServer() const { return true; }

    // Ends the connection. A server's pipe is gone then.
    void close();
    void deinitialize() { close(); }

private:
    void tell(Failure failure, int error) const override;
    std::string socketFile() const;

    std::string name_;
    platform::ListeningSocket listener_;
    platform::OwnerProcess listenersOwner_;
};

}  // namespace DorCommNS
