/*
 * Sends one request at a time to a cable server and takes its reply value by value. ask() fills
 * request_, send() chooses the way and its time limit, and the readers follow the same way. The
 * first failure closes that connection and clears isGood_; later reads then leave the transport
 * alone until the next send().
 */
#include "cable/comm/server/ServerLink.h"

#include "cable/support/ErrorCode.h"
#include "cable/support/Messages.h"
#include "cable/support/bits/Bits.h"

namespace DorCommNS {
namespace {

constexpr std::int32_t kLongestText = 4096;

}  // namespace

bool ServerLink::connect() {
    socket_.limitTime(patience_.connecting);
    return socket_.initialize();
}

void ServerLink::openPipe() {
    if (!pipe_.getClientSocketFd().isOpen() && pipe_.initialize()) path_.setPipeHandle(&pipe_);
}

void ServerLink::add(const OptionalBits& array) {
    const bool isPresent = array.data && array.bits > 0;
    add(isPresent);
    if (isPresent) request_.write(array.data, byteCount(array.bits));
}

void ServerLink::send(Road road, platform::Timeout work) {
    isGood_ = true;
    path_.selectPipe(road == Road::Present && pipe_.getClientSocketFd().isOpen());
    if (road == Road::NewConnection) {
        socket_.limitTime(patience_.connecting);
        if (!socket_.connectToServer(patience_.pause)) return fail();
    }
    // The time for the work is added to the usual patience: 5 seconds of work and 60 of patience
    // allow 65.
    path_.selected()->limitTime(work == platform::kNoTimeout ? work : work + patience_.reply);
    if (!path_.writeSocket(request_.getBuffer(), request_.getLength())) fail();
}

void ServerLink::readBytes(void* data, std::int32_t count) {
    if (isGood_ && !path_.readSocket(data, count)) fail();
}

std::uint8_t ServerLink::readByte() {
    std::uint8_t value = 0;
    readBytes(&value, 1);
    return value;
}

bool ServerLink::readBool() { return readByte() & 1; }

std::int32_t ServerLink::readInt() {
    std::int32_t value = 0;
    if (isGood_ && path_.readInt(&value) == 0) fail();
    return value;
}

std::int32_t ServerLink::readCount(std::int32_t most) {
    const std::int32_t count = readInt();
    // Checked before anything is allocated or read by this number: readText() takes 4096 but
    // refuses 4097 and -1.
    if (count >= 0 && count <= most) return count;
    CABLE_MESSAGE.issueStatus(" The cable server answered with an impossible length, %d.\n", count);
    fail();
    return 0;
}

std::string ServerLink::readText() {
    std::string text(static_cast<std::size_t>(readCount(kLongestText)), '\0');
    readBytes(text.data(), static_cast<std::int32_t>(text.size()));
    return isGood_ ? text : "";
}

void ServerLink::fail() {
    path_.selected()->getClientSocketFd().close();
    isGood_ = failWith(kTransferFailed);
}

}  // namespace DorCommNS
