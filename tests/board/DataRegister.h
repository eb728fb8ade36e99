#pragma once

#include <cstdint>
#include <span>

namespace board {

// The low `count` bits set, 0 to 64.
constexpr std::uint64_t lowBits(unsigned count) { return count == 0 ? 0 : ~std::uint64_t{0} >> (64 - count); }

// A register between a device's TDI and TDO. Words hold the bits of successive clocks, bit 0 first.
class DataRegister {
public:
    virtual ~DataRegister() = default;
    virtual void capture() = 0;
    // 1 to 64 clocks. Answers the bits that leave the register, the others zero.
    virtual std::uint64_t shift(std::uint64_t in, unsigned clocks) = 0;
    // The same for whole words, 64 clocks each, in their place.
    virtual void shiftWords(std::span<std::uint64_t> words) {
        for (std::uint64_t& word : words) word = shift(word, 64);
    }
    virtual void update() {}
    // The bit that leaves with the next clock, whatever comes in.
    virtual bool nextBit() const = 0;
};

// A register of fixed length, at most 32 bits.
class ShortRegister : public DataRegister {
public:
    explicit ShortRegister(unsigned length, std::uint32_t captured = 0)
        : length_(length), captured_(captured) {}

    std::uint32_t value() const { return value_; }
    // What the next capture takes in.
    void present(std::uint32_t value) { captured_ = value; }

    void capture() override { value_ = captured_; }
    std::uint64_t shift(std::uint64_t in, unsigned clocks) override;
    bool nextBit() const override { return value_ & 1; }

private:
    unsigned length_;
    std::uint32_t captured_;
    std::uint32_t value_ = 0;
};

// A chain with nothing on it: whatever goes in, the same few bits come out, then zeros.
class EmptyChain : public DataRegister {
public:
    explicit EmptyChain(std::uint64_t bits) : bits_(bits) {}

    void capture() override { left_ = bits_; }
    std::uint64_t shift(std::uint64_t, unsigned clocks) override {
        const std::uint64_t out = left_ & lowBits(clocks);
        left_ = clocks == 64 ? 0 : left_ >> clocks;
        return out;
    }
    bool nextBit() const override { return left_ & 1; }

private:
    std::uint64_t bits_;
    std::uint64_t left_ = 0;
};

}  // namespace board
