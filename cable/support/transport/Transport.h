#pragma once

#include <chrono>
#include <cstdint>
#include <optional>

#include "platform/Export.h"
#include "platform/network/Socket.h"

namespace DorCommNS {

// One end of a connection between a cable server and its client, which carries values as DataBuffer frames
// them. A read waits until all its bytes are there.
//
// A failure is told in a status message and closes the connection, whose bytes would be out of step from then
// on. One thread at a time uses a transport.
class DORVEL_API Transport {
public:
    // The mode of a client's end; every other number is a server's.
    static constexpr std::int32_t kClient = 1;

    virtual ~Transport() = default;

    // All that follows has to be over within this time from now on. With kNoTimeout, as at first, it may take
    // any time.
    void limitTime(platform::Timeout time);

    // The connection of this end. A server puts here the one that it has accepted.
    platform::Socket& getClientSocketFd() { return connection_; }
    void setClientSocketFd(platform::Socket connection) { connection_ = std::move(connection); }

    bool readSocket(void* buffer, std::int32_t count) { return read(connection_, buffer, count); }
    bool writeSocket(const void* data, std::int32_t count) { return write(connection_, data, count); }

    // These use any connection. An integer that is returned is the number of bytes of the value that have
    // passed, which is 0 after a failure, and for an empty text. A value that couldn't be read is 0, too.
    bool read(platform::Socket& connection, void* buffer, std::int32_t count);
    bool write(platform::Socket& connection, const void* data, std::int32_t count);
    std::int32_t readInt(platform::Socket& connection, std::int32_t* value);
    std::int32_t writeInt(platform::Socket& connection, std::int32_t value);
    bool readBool(platform::Socket& connection, bool* value);
    bool writeBool(platform::Socket& connection, bool value);
    std::int32_t writeString(platform::Socket& connection, const char* text);

protected:
    enum class Failure { Read, Write, WriteString };

    explicit Transport(std::int32_t mode) : isClient_(mode == kClient) {}

    bool isClient() const { return isClient_; }
    platform::Timeout timeLeft() const;
    virtual void tell(Failure failure, int error) const = 0;

private:
    bool fail(platform::Socket& connection, Failure failure);

    bool isClient_;
    platform::Socket connection_;
    std::optional<std::chrono::steady_clock::time_point> deadline_;
};

}  // namespace DorCommNS
