#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/network/Socket.h"
#include "platform/process/LazyMemory.h"
#include "remote/server/Admission.h"

// One client's connection. Nothing here waits: a request is put together from what arrives, and what the
// client doesn't take at once stays until it does. Memory grows with the bytes that are there, not with those
// that a client announces.
class ClientConnection {
public:
    enum class Input {
        Unfinished,  // more has to come
        Begun,       // the size of a request has come, receive() goes on with the rest
        Complete,    // request() is whole
        WrongSize,   // no request can have the size() that came
        Closed,      // by the client or by a failure
    };

    explicit ClientConnection(platform::Socket socket);

    ClientRecord client;

    Input receive();
    std::span<const std::uint8_t> request() const { return {memory_.data(), received_}; }
    // Makes ready for the next request.
    void finishRequest();
    // Throws away what has arrived.
    void dropInput();

    // What the request says of its size, and how much of it has come.
    std::uint32_t size() const { return size_; }
    std::uint32_t received() const { return received_; }

    void send(std::span<const std::span<const std::uint8_t>> parts);
    // Goes on with what the client has not taken yet.
    void sendRest();
    std::size_t unsent() const { return unsent_.size() - sent_; }
    // The connection is of no use any more.
    bool hasFailed() const { return hasFailed_; }
    bool isClosedByPeer() const { return socket_.isClosedByPeer(); }
    // What it did last: how many bytes went of how many, and the system error number.
    struct Sending {
        std::size_t taken = 0;
        std::size_t wanted = 0;
        int error = 0;
    };
    const Sending& lastSending() const { return lastSending_; }

    // Bytes that are kept for the client.
    std::size_t memory() const { return received_ + unsent_.capacity(); }
    // Bytes that have come and gone since the beginning.
    std::uint64_t traffic() const { return traffic_; }
    int descriptor() const { return socket_.descriptor(); }

private:
    Input receiveSize();
    std::size_t receiveSome(void* data, std::size_t size);
    std::size_t sendSome(std::span<const std::uint8_t> bytes);

    platform::Socket socket_;
    platform::LazyMemory memory_;  // holds the request
    std::uint32_t size_ = 0;
    std::uint32_t received_ = 0;
    std::vector<std::uint8_t> unsent_;
    std::size_t sent_ = 0;  // of unsent_
    std::uint64_t traffic_ = 0;
    bool hasFailed_ = false;
    Sending lastSending_;
};
