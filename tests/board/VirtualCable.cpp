/*
 * Serves one client of the virtual-cable protocol: serve() collects a command up to its colon, and
 * answer() reads what belongs to it and replies. Shifts go through the callback, with buffers
 * sized once for the largest vector offered. A false result anywhere, from a lost connection or a
 * broken rule, ends the session.
 */
#include "tests/board/VirtualCable.h"

#include <algorithm>
#include <string>
#include <utility>

namespace board {
namespace {

// The lengths of "shift:" and "getinfo:", colon included.
constexpr std::size_t kShortestCommand = 6;
constexpr std::size_t kLongestCommand = 8;
constexpr std::uint32_t kTinyVector = 16;

}  // namespace

VirtualCable::VirtualCable(platform::Socket& client, const Options& options, Shift shift, Say say)
    : client_(client), options_(options), shift_(std::move(shift)), say_(std::move(say)) {
    // Has to come before the buffers are sized, and also changes what getinfo offers and what a
    // shift may ask for.
    if (options_.faults.tinyVectors) options_.vectorBytes = kTinyVector;
    sent_.resize(2 * std::size_t{options_.vectorBytes});
    received_.resize(options_.vectorBytes);
}

void VirtualCable::serve() {
    for (std::string command(kShortestCommand, '\0');
         client_.receive(command.data(), command.size(), platform::kNoTimeout);
         command.resize(kShortestCommand)) {
        // Goes on byte by byte, because binary data can follow the colon at once and must stay in
        // the socket for the handler. Without a colon it stops at eight characters, and answer()
        // then refuses the text.
        for (char next; command.back() != ':' && command.size() < kLongestCommand; command += next) {
            if (!client_.receive(&next, 1, platform::kNoTimeout)) return;
        }
        if (!answer(command)) return;
    }
}

bool VirtualCable::answer(std::string_view command) {
    if (command == "shift:") return answerShift();
    if (command == "getinfo:") {
        const std::string info =
            text("simboard_v1.%d:%u\n", options_.offersClose ? 1 : 0, options_.vectorBytes);
        return reply(info.data(), info.size());
    }
    if (command == "settck:") {
        std::uint32_t period;
        // The period is echoed as it came and has no effect on the board.
        return client_.receive(&period, sizeof period, platform::kNoTimeout) && reply(&period, sizeof period);
    }
    if (command == "close:") {
        const std::uint8_t supported = options_.offersClose ? 1 : 0;
        return reply(&supported, sizeof supported);
    }
    say_("the client sent an unknown command; hanging up");
    return false;
}

bool VirtualCable::answerShift() {
    std::uint32_t clocks;
    if (!client_.receive(&clocks, sizeof clocks, platform::kNoTimeout)) return false;
    // Rounded up in 64 bits: in 32 bits, 0xFFFFFFFF + 7 would wrap to 6, give 0 bytes and pass the
    // check below.
    const std::uint64_t bytes = (std::uint64_t{clocks} + 7) / 8;
    if (bytes > options_.vectorBytes) {
        say_(text("the client wants to shift %u bits, more than the %u that were offered; hanging up", clocks,
                  8 * options_.vectorBytes));
        return false;
    }
    if (!client_.receive(sent_.data(), 2 * bytes, platform::kNoTimeout)) return false;
    // TDI follows directly after the TMS bytes that were received, not at the middle of sent_.
    shift_(sent_.data(), sent_.data() + bytes, received_.data(), clocks);
    // A reply of five bytes is cut after two. One of a single byte has no middle and goes out
    // whole.
    if (options_.faults.closesInMidReply && bytes > 1) {
        reply(received_.data(), bytes / 2);
        say_("hanging up in the middle of a reply, as asked for");
        return false;
    }
    return reply(received_.data(), bytes);
}

bool VirtualCable::reply(const void* data, std::size_t size) {
    // At least 1, so that the step is never zero; an empty reply sends nothing and succeeds.
    const std::size_t piece = options_.faults.repliesInSingleBytes ? 1 : std::max<std::size_t>(size, 1);
    for (std::size_t done = 0; done < size; done += piece) {
        if (!client_.send(static_cast<const std::uint8_t*>(data) + done, piece, platform::kNoTimeout))
            return false;
    }
    return true;
}

}  // namespace board
