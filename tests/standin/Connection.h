#pragma once

#include <cstdint>
#include <span>

#include "tests/board/cables/Messages.h"

namespace board::standin {

// A connection to the cables of the board that the environment names. Without one every device is gone.
class Connection {
public:
    Connection();
    ~Connection();
    Connection(const Connection&) = delete;

    // Sends both parts as the request's data, and puts those of the reply into `answer`.
    Reply call(Call call, std::uint32_t argument = 0, std::span<const std::uint8_t> first = {},
               std::span<const std::uint8_t> second = {}, std::span<std::uint8_t> answer = {});

private:
    bool send(std::span<const std::uint8_t> bytes, bool hasMore);
    bool receive(void* data, std::size_t size);

    int socket_ = -1;
};

}  // namespace board::standin
