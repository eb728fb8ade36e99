#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <optional>

#include "tests/board/DataRegister.h"
#include "tests/board/Faults.h"
#include "tests/board/Journal.h"
#include "tests/board/configuration/SampleDesign.h"

namespace board {

struct RegisterOptions {
    unsigned chain = 0;     // the user chain that has them, from 1; 0: none has
    bool autoRuns = false;  // the design runs as soon as it is loaded
};

// The registers of a design for the graphical host, behind a shift register of 45 bits: 32 of data, 2 for the
// operation (1 write, 2 read, 0 none) and 11 for the word address. The first capture after a request shows no
// acknowledge, all further ones its answer: the operation again, or 3 for an error. The design counts reads
// and never time, so it behaves the same on a slow machine.
class DesignRegisters : public DataRegister {
public:
    // Byte addresses.
    static constexpr std::uint32_t kMemory = 0x000;  // 64 words
    static constexpr std::uint32_t kQueue = 0x100;   // writes add, reads take; an error when it is empty
    static constexpr std::uint32_t kRunLength =
        0x104;  // control reads from a start until done; 0: never done
    static constexpr std::uint32_t kComplaints = 0x108;  // bits that every control read shows, too
    static constexpr std::uint32_t kSignature = 0x1FF0;  // four words in turn
    static constexpr std::uint32_t kControl = 0x1FF4;    // write 4: stop, 2: start; read 1: done, 2: running
    static constexpr std::uint32_t kReset = 0x1FF8;      // write 1: clears up to kComplaints; reads 1 once

    DesignRegisters(bool autoRuns, const Faults& faults, const Say& say)
        : autoRuns_(autoRuns), faults_(faults), say_(say) {}

    // Forgets everything.
    void load(const Signature& signature);

    void capture() override;
    std::uint64_t shift(std::uint64_t in, unsigned clocks) override;
    void update() override;
    bool nextBit() const override { return word_ & 1; }

private:
    // What a reset clears.
    struct Data {
        std::array<std::uint32_t, 64> memory{};
        std::deque<std::uint32_t> queue;
        std::uint32_t runLength = 0;
        std::uint32_t complaints = 0;
    };
    struct State {
        Data data;
        Signature signature{};
        unsigned signatureReads = 0;
        std::uint32_t control = 0;
        std::uint32_t readsSinceStart = 0;
        bool isResetting = false;
        std::uint64_t reply = 0;
        bool isBusy = false;
    };

    std::uint32_t* plainRegister(std::uint32_t address);
    // Nothing, or false, for an error.
    std::optional<std::uint32_t> read(std::uint32_t address);
    bool write(std::uint32_t address, std::uint32_t value);
    std::uint32_t readControl();
    bool writeControl(std::uint32_t value);

    bool autoRuns_;
    const Faults& faults_;
    const Say& say_;
    State state_;
    std::uint64_t word_ = 0;
};

}  // namespace board
