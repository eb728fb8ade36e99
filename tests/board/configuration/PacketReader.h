#pragma once

#include <cstdint>
#include <span>

#include "tests/board/Generation.h"

namespace board {

// What a stream of configuration packets asks for.
class PacketHandler {
public:
    // The sync word was found.
    virtual void synchronised() = 0;
    // A word where a packet's header is due. True: it was none, and the handler has made use of it.
    virtual bool takesLooseWord(std::uint32_t word) = 0;
    // A write to a register, its words in pieces, and its end.
    virtual void beginWrite(std::uint32_t address, std::uint32_t words) = 0;
    virtual void write(std::span<const std::uint32_t> words) = 0;
    virtual void endWrite() = 0;
    virtual void read(std::uint32_t address, std::uint32_t words) = 0;

protected:
    ~PacketHandler() = default;
};

// Finds the configuration packets in a stream of bits: words of 32 or 16 bits, the most significant bit
// first, that count from the last sync word, at whatever bit that stands.
class PacketReader {
public:
    PacketReader(const Generation& generation, PacketHandler& handler)
        : generation_(generation), handler_(handler) {}

    // A new scan begins: what was left unfinished is forgotten, but not that a sync word was seen.
    void restart();
    // Nothing is a packet until the next sync word.
    void desynchronise() { isSynchronised_ = false; }
    // 1 to 64 bits, the first one in bit 0.
    void take(std::uint64_t bits, unsigned count);
    void take(std::span<const std::uint64_t> words);

private:
    std::size_t takePayload(std::span<const std::uint64_t> words);
    void deliver(std::span<const std::uint32_t> words);
    void takeHeader(std::uint32_t word);
    void takeWideHeader(std::uint32_t word);
    bool isWithinSyncWord() const;
    void takeNarrowHeader(std::uint32_t word);
    void begin(std::uint32_t operation, std::uint32_t address, std::uint32_t words);

    const Generation& generation_;
    PacketHandler& handler_;
    bool isSynchronised_ = false;
    std::uint64_t window_ = 0;     // the last bits
    unsigned windowBits_ = 0;      // how many of them belong to the current word
    std::uint32_t payload_ = 0;    // words that the current write still wants
    std::uint32_t address_ = 0;    // of the last short header
    unsigned countWords_ = 0;      // 16-bit words: parts of a long count that are still to come
    std::uint32_t operation_ = 0;  // of the packet that they belong to
    std::uint32_t count_ = 0;
};

}  // namespace board
