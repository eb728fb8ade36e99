/*
 * Makes damaged inputs out of seeds and hands them to a format's reader until the count or the
 * time is used up. A generator seeded with the input's number picks the seed and one to six
 * changes, so the same seeds and number give the same bytes. Each input is written to the file
 * before it is read, so that it survives a crash.
 */
#include "tests/fuzz/damage.h"

#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <fstream>
#include <random>

#include "foundation/portability/messages/Port_MsgDispatcher.h"

namespace {

constexpr unsigned kSecondsForOne = 20;

using Random = std::mt19937;

// Gives 0 to limit - 1. A limit of 0 gives 0, which avoids a division by zero.
std::size_t below(Random& random, std::size_t limit) { return limit == 0 ? 0 : random() % limit; }

// Values at which lengths and counts go wrong.
constexpr std::string_view kTokens[] = {
    {"\0\0\0\0", 4},
    {"\xFF\xFF\xFF\xFF", 4},
    {"\x7F\xFF\xFF\xFF", 4},
    {"\xFF\xFF\xFF\x7F", 4},
    {"\0\0\0\x80", 4},
    "-1",
    "0",
    "ffffffff",
    "99999999999999999999",
    "%s%n",
    "\"",
    "\n",
    "(",
    "{",
};

void damageOnce(std::string& bytes, const std::vector<std::string>& seeds, Random& random) {
    // May be the end itself, where insertions still work but no byte can be changed. With 10 bytes
    // and a start of 7, the length is 0 to 3.
    const std::size_t at = below(random, bytes.size() + 1);
    const std::size_t length = below(random, std::min<std::size_t>(bytes.size() - at, 64) + 1);
    switch (below(random, 7)) {
        case 0:
            if (at < bytes.size()) bytes[at] = static_cast<char>(bytes[at] ^ 1 << below(random, 8));
            break;
        case 1:
            if (at < bytes.size()) bytes[at] = static_cast<char>(random());
            break;
        case 2:
            bytes.erase(at, length);
            break;
        case 3:
            bytes.insert(at, bytes.substr(at, length));
            break;
        case 4:
            bytes.resize(at);
            break;
        case 5: {
            const auto token = kTokens[below(random, std::size(kTokens))];
            // Overwrites, and grows the text only at its end: a token of four bytes at 8 of 10
            // replaces two and leaves 12.
            bytes.replace(at, std::min(token.size(), bytes.size() - at), token);
            break;
        }
        case 6: {
            const std::string& other = seeds[below(random, seeds.size())];
            bytes.replace(at, std::string::npos, other, below(random, other.size() + 1), std::string::npos);
            break;
        }
    }
}

}  // namespace

std::string damaged(const std::vector<std::string>& seeds, std::uint32_t number) {
    Random random(number);
    std::string bytes = seeds[below(random, seeds.size())];
    for (std::size_t times = 1 + below(random, 6); times > 0; --times) damageOnce(bytes, seeds, random);
    return bytes;
}

void fuzz(const Format& format, const std::string& path, std::uint32_t first, std::uint32_t count,
          int seconds) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds);
    const auto seeds = format.seeds();
    Port_MsgDispatcher::disable();  // nearly every input is worth an error message
    // The unsigned difference stays right when the number wraps: from 4294967295, a count of 2
    // reads that number and then 0.
    for (std::uint32_t number = first; number - first < count && std::chrono::steady_clock::now() < end;
         ++number) {
        const auto bytes = damaged(seeds, number);
        // The unnamed stream closes at the semicolon, so the file is complete when the reader
        // opens it.
        std::ofstream(path, std::ios::binary) << bytes;
        ::alarm(kSecondsForOne);
        format.read(bytes, path.c_str());
    }
    ::alarm(0);
    ::unlink(path.c_str());
}
