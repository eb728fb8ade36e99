#include "cable/support/transport/Transport.h"

#include <algorithm>
#include <cerrno>
#include <cstring>

namespace DorCommNS {

using platform::Socket;
using platform::Timeout;

void Transport::limitTime(Timeout time) {
    deadline_.reset();
    if (time != platform::kNoTimeout) deadline_ = std::chrono::steady_clock::now() + time;
}

Timeout Transport::timeLeft() const {
    if (!deadline_) return platform::kNoTimeout;
    return std::max(std::chrono::ceil<Timeout>(*deadline_ - std::chrono::steady_clock::now()),
                    Timeout::zero());
}

bool Transport::read(Socket& connection, void* buffer, std::int32_t count) {
    if (count <= 0) return true;
    return connection.receive(buffer, static_cast<std::size_t>(count), timeLeft()) ||
           fail(connection, Failure::Read);
}

bool Transport::write(Socket& connection, const void* data, std::int32_t count) {
    if (count <= 0) return true;
    return connection.send(data, static_cast<std::size_t>(count), timeLeft()) ||
           fail(connection, Failure::Write);
}

std::int32_t Transport::readInt(Socket& connection, std::int32_t* value) {
    if (read(connection, value, sizeof *value)) return sizeof *value;
    *value = 0;
    return 0;
}

std::int32_t Transport::writeInt(Socket& connection, std::int32_t value) {
    return write(connection, &value, sizeof value) ? sizeof value : 0;
}

bool Transport::readBool(Socket& connection, bool* value) {
    std::uint8_t byte = 0;
    const bool hasCome = read(connection, &byte, 1);
    *value = byte & 1;
    return hasCome;
}

bool Transport::writeBool(Socket& connection, bool value) {
    const std::uint8_t byte = value;
    return write(connection, &byte, 1);
}

std::int32_t Transport::writeString(Socket& connection, const char* text) {
    const auto length = static_cast<std::int32_t>(text ? std::strlen(text) : 0);
    if (writeInt(connection, length) != 0 && write(connection, text, length)) return length;
    tell(Failure::WriteString, connection.error());
    return 0;
}

bool Transport::fail(Socket& connection, Failure failure) {
    // A peer that closes the connection leaves no number of its own.
    tell(failure, connection.error() != 0 ? connection.error() : ECONNRESET);
    connection.close();
    return false;
}

}  // namespace DorCommNS
