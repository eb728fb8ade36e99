/*
 * Puts requests together from whatever the socket has and sends answers as far as the client takes
 * them, keeping the rest. receive() first collects the size field, reports Begun, and then fills
 * memory_ until the request is complete; finishRequest() has to follow before the next one. Any
 * failure sets hasFailed_, which stays set and stops further sending.
 */
#include "remote/server/ClientConnection.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <new>

#include "remote/protocol/Packet.h"

namespace {

constexpr std::uint32_t kSizeField = 4;
constexpr std::uint32_t kSmallestRequest = 21;  // with a name of one character and no argument
// Without a session there is little to ask for.
constexpr std::uint32_t kLargestWithoutSession = 1'000'000;
constexpr std::uint32_t kKeptMemory = 64 * 1024;  // for the next request
// Then the other clients have their turn.
constexpr std::uint32_t kMostAtOnce = 256 * 1024;
constexpr std::size_t kMostUnsent = remote::kLargestPacket + 16'000'000;

}  // namespace

ClientConnection::ClientConnection(platform::Socket socket) : socket_(std::move(socket)) {
    using std::chrono_literals::operator""s;
    const platform::Socket::Peer peer = socket_.peer();
    client.host = peer.host;
    client.port = std::to_string(peer.port);
    client.isThisMachine = peer.isThisMachine;
    // A machine that vanishes gives back its cables, whether or not an answer is on its way.
    socket_.keepAlive(60s, 10s, 3);
    socket_.limitUntaken(90s);
}

// received_ includes the four bytes of the size. After WrongSize no memory was prepared for the
// request, so dropInput() or finishRequest() must come before the next call.
ClientConnection::Input ClientConnection::receive() {
    if (received_ < kSizeField) return receiveSize();
    const std::uint32_t before = received_;
    while (received_ < size_ && received_ - before < kMostAtOnce) {
        const std::size_t count = receiveSome(memory_.data() + received_, size_ - received_);
        // Nothing more has arrived, unless receiveSome() found the connection broken.
        if (count == 0) return hasFailed_ ? Input::Closed : Input::Unfinished;
        received_ += static_cast<std::uint32_t>(count);
    }
    return received_ == size_ ? Input::Complete : Input::Unfinished;
}

ClientConnection::Input ClientConnection::receiveSize() {
    // The bytes go straight into size_, in the machine's own order, and may come one at a time
    // over several calls.
    auto* const size = reinterpret_cast<std::uint8_t*>(&size_);
    received_ += static_cast<std::uint32_t>(receiveSome(size + received_, kSizeField - received_));
    if (hasFailed_) return Input::Closed;
    if (received_ < kSizeField) return Input::Unfinished;
    const std::uint32_t largest = client.sessions.empty() ? kLargestWithoutSession : remote::kLargestPacket;
    if (size_ < kSmallestRequest || size_ > largest) return Input::WrongSize;
    if (memory_.size() < size_) memory_ = platform::LazyMemory(std::max(size_, kKeptMemory));
    if (memory_.size() < size_) return Input::Closed;  // there is no memory for it
    // request() shows the packet from its beginning, size field included.
    std::memcpy(memory_.data(), size, kSizeField);
    return Input::Begun;
}

void ClientConnection::finishRequest() {
    received_ = size_ = 0;
    if (memory_.size() > kKeptMemory) memory_ = {};
}

void ClientConnection::dropInput() {
    finishRequest();
    std::uint8_t scrap[16 * 1024];
    std::size_t dropped = 0;
    // The count starts at 1 only to enter the loop, which ends when nothing is left or 256 KiB are
    // gone.
    for (std::size_t count = 1; count > 0 && dropped < kMostAtOnce; dropped += count) {
        count = receiveSome(scrap, sizeof scrap);
    }
}

void ClientConnection::send(std::span<const std::span<const std::uint8_t>> parts) {
    sendRest();
    for (const std::span<const std::uint8_t> part : parts) {
        // A part goes to the socket only when nothing is waiting, or it would overtake older
        // bytes. If 60 of 100 bytes are taken, 40 are kept and the following parts queue behind
        // them.
        const auto rest = part.subspan(unsent() == 0 ? sendSome(part) : 0);
        if (unsent() + rest.size() > kMostUnsent) hasFailed_ = true;
        if (hasFailed_) return;
        try {
            unsent_.insert(unsent_.end(), rest.begin(), rest.end());
        } catch (const std::bad_alloc&) {
            hasFailed_ = true;  // half an answer is of no use to the client
        }
    }
}

void ClientConnection::sendRest() {
    if (unsent() > 0) sent_ += sendSome(std::span(unsent_).subspan(sent_));
    if (unsent() > 0 && !hasFailed_) return;
    // clear() would keep the capacity, which memory() counts.
    std::vector<std::uint8_t>().swap(unsent_);  // with its memory
    sent_ = 0;
}

std::size_t ClientConnection::receiveSome(void* data, std::size_t size) {
    const std::size_t count = socket_.receiveSome(data, size, platform::Timeout::zero());
    // With a timeout of zero, ETIMEDOUT just means that nothing is there yet.
    if (count == 0 && socket_.error() != ETIMEDOUT) hasFailed_ = true;
    traffic_ += count;
    return count;
}

std::size_t ClientConnection::sendSome(std::span<const std::uint8_t> bytes) {
    // Leaves lastSending_ as the last real attempt set it.
    if (hasFailed_) return 0;
    lastSending_.wanted = bytes.size();
    hasFailed_ = !socket_.sendSome(bytes, &lastSending_.taken);
    lastSending_.error = socket_.error();
    traffic_ += lastSending_.taken;
    return lastSending_.taken;
}
