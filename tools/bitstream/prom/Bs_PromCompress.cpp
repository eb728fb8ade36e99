/*
 * Packs PROM data into literal and copy packets by searching the preceding 256 input bytes at each
 * step. Compress() passes the first 256 bytes on as literals, then takes packet after packet, and
 * near a boundary fills up to it and starts over with 256 fresh literals. Literals collect in a
 * queue that is flushed before a copy, at a boundary and at the end, so that the output keeps the
 * order of the input.
 */
#include "tools/bitstream/prom/Bs_PromCompress.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "platform/bytes/BitOrder.h"
#include "tools/bitstream/detail/Messages.h"
#include "tools/bitstream/prom/BS_PROM.h"

namespace {

constexpr int kHistory = 256;
constexpr int kLongestPacket = 128, kShortestCopy = 3;
constexpr int kLiteral = -1;
// So near to a boundary only literals are written, which can end exactly on it.
constexpr int kApproach = 20;

struct Match {
    const std::uint8_t* source = nullptr;
    int length = 0;
};

// Compares eight bytes at a time while that many are left, so it never reads beyond `most`. This
// counts on little-endian order, where the lowest set bit of x ^ y lies in the first unequal byte:
// 0x50000 has 16 zero bits below it, hence 2 more equal bytes.
int commonLength(const std::uint8_t* a, const std::uint8_t* b, int most) {
    int length = 0;
    for (std::uint64_t x, y; length + 8 <= most; length += 8) {
        std::memcpy(&x, a + length, sizeof x);
        std::memcpy(&y, b + length, sizeof y);
        if (x != y) return length + std::countr_zero(x ^ y) / 8;
    }
    while (length < most && a[length] == b[length]) ++length;
    return length;
}

// The first of the longest repetitions of `wanted` that lie wholly within `history`, if it has more than
// `least` bytes. A better one than the best so far has to agree in the byte behind that, which is what is
// searched.
Match longestMatch(std::span<const std::uint8_t> history, std::span<const std::uint8_t> wanted, int least) {
    Match best;
    const std::uint8_t* const end = history.data() + history.size();
    for (const std::uint8_t* next = history.data(); least < std::ssize(wanted) && least < end - next;
         ++next) {
        const void* const found = std::memchr(next + least, wanted[least], end - next - least);
        if (!found) break;
        // The hit is the byte at offset `least` of a candidate: with `least` 2, a hit at offset 10
        // makes offset 8 the candidate.
        next = static_cast<const std::uint8_t*>(found) - least;
        const int length =
            commonLength(next, wanted.data(), static_cast<int>(std::min(std::ssize(wanted), end - next)));
        if (length <= least) continue;
        best = {next, length};
        least = length;
    }
    return best;
}

}  // namespace

bool Bs_PromCompress::Compress(BS_PROM* image, std::int64_t boundary) {
    if (boundary < 1) {
        BS_MESSAGE.issueError("Invalid compression boundary %d.\n", boundary);
        return false;
    }
    set_prom(image, boundary);
    CBQueue queue;
    takeLiterals(queue, kHistory);
    while (position_ < input_.size()) {
        takeBestPacket(queue);
        const std::int64_t pending = queue.empty() ? 0 : std::ssize(queue) + 1;
        // A step adds at most 2 bytes to this sum, so with a boundary of 1024 it first exceeds
        // 1004 at 1005 or 1006 and can't jump over the boundary.
        if ((out_.getnumbytes() + pending) % boundary_ > boundary_ - kApproach) meetBoundary(queue);
    }
    flush(queue);
    // Dropped before setdata() replaces the data that this view looks at.
    input_ = {};
    image->setdata(&out_);
    image->settleend();
    return true;
}

void Bs_PromCompress::set_prom(BS_PROM* image, std::int64_t boundary) {
    input_ = image->data.bytes();
    position_ = 0;
    boundary_ = boundary;
    out_ = {};
    out_.reserve(input_.size());
}

int Bs_PromCompress::getMCSByte(std::uint8_t& byte) {
    if (position_ >= input_.size()) return 0;
    byte = input_[position_++];
    return 1;
}

void Bs_PromCompress::encodeWrite(CBQueue* queue, std::uint8_t byte, int run, int position) {
    if (run >= 0 || queue->size() >= kLongestPacket) flush(*queue);
    if (run < 0) queue->push_back(byte);
    if (run <= 0) return;
    // Lengths 3 to 128 become 130 to 255 while literal packets begin with 0 to 127, so the top
    // bit, before the reversal, tells them apart.
    const std::uint8_t packet[] = {
        platform::reversedByte(static_cast<std::uint8_t>(run + kLongestPacket - 1)),
        platform::reversedByte(static_cast<std::uint8_t>(position))};
    out_.addbytes(packet);
}

void Bs_PromCompress::flush(CBQueue& queue) {
    if (queue.empty()) return;
    out_.addbyte(platform::reversedByte(static_cast<std::uint8_t>(queue.size() - 1)));
    out_.addbytes(queue);
    queue.clear();
}

void Bs_PromCompress::takeLiterals(CBQueue& queue, std::int64_t count) {
    for (std::uint8_t byte; count > 0 && getMCSByte(byte); --count) encodeWrite(&queue, byte, kLiteral, 0);
}

// A copy is put off by a byte when the next one begins a longer copy.
void Bs_PromCompress::takeBestPacket(CBQueue& queue) {
    // Needs 256 bytes already taken, or the subtraction would wrap; Compress() sees to that.
    const auto history = input_.subspan(position_ - kHistory, kHistory);
    const auto wanted =
        input_.subspan(position_, std::min<std::size_t>(kLongestPacket, input_.size() - position_));
    const Match match = longestMatch(history, wanted, kShortestCopy - 1);
    if (!match.source || longestMatch(history.subspan(1), wanted.subspan(1), match.length).source)
        return takeLiterals(queue, 1);
    // The place counts from the start of the whole input: offset 300 is place 44.
    encodeWrite(&queue, 0, match.length, static_cast<int>((match.source - input_.data()) % kHistory));
    position_ += match.length;
}

void Bs_PromCompress::meetBoundary(CBQueue& queue) {
    flush(queue);
    // The control byte takes one of these: at 1006 of 1024 bytes 18 remain, which 17 literals
    // fill.
    const std::int64_t remaining = boundary_ - out_.getnumbytes() % boundary_;
    if (remaining < 2)
        BS_MESSAGE.issueFatal(bitimage::kFailure, "CompByte Boundary remainder [%ld]\n", remaining);
    takeLiterals(queue, remaining - 1);
    flush(queue);
    // From here on copies find only bytes from behind the boundary.
    takeLiterals(queue, kHistory);
}
