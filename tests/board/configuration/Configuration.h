#pragma once

#include <chrono>
#include <cstdint>
#include <optional>

#include "tests/board/DeviceType.h"
#include "tests/board/Faults.h"
#include "tests/board/Generation.h"
#include "tests/board/Instruction.h"
#include "tests/board/Journal.h"
#include "tests/board/configuration/ConfigurationOutput.h"
#include "tests/board/configuration/FrameMemory.h"
#include "tests/board/configuration/PacketReader.h"

namespace board {

// The configuration logic of one device: takes packets, checks them, keeps the frames and starts the
// design. It accepts what silicon would: frames only behind a write command and, where the generation has
// one, the right identification code; a start only when no check failed.
class Configuration : private PacketHandler {
public:
    Configuration(const DeviceType& type, const Generation& generation, const Faults& faults, const Say& say);

    DataRegister& input() { return input_; }
    DataRegister& output() { return output_; }

    // What the instruction register captures. The memory needs a moment to clear: two captures, or a
    // longer while in Run-Test/Idle; or time, if it clears slowly.
    std::uint32_t captureInstruction();
    void loadInstruction(Instruction instruction);
    // Clocks spent in Run-Test/Idle and in Shift-DR. They drive a start or a shutdown.
    void idle(unsigned clocks);
    void shifting(unsigned clocks);
    // Adds to the time of the clock on the wall.
    void pass(std::chrono::nanoseconds time) { clearAt_ -= time; }

    void loadFromProm() { wasAskedToStart_ = isConfigured_ = true; }
    bool isConfigured() const { return isConfigured_; }
    // How often DONE has gone high since the power came.
    unsigned starts() const { return starts_; }
    std::uint32_t status() const;
    const FrameMemory& frames() const { return frames_; }

private:
    class Input : public DataRegister {
    public:
        explicit Input(Configuration& owner) : owner_(owner) {}
        void capture() override;
        std::uint64_t shift(std::uint64_t in, unsigned clocks) override;
        void shiftWords(std::span<std::uint64_t> words) override;
        bool nextBit() const override { return false; }

    private:
        Configuration& owner_;
    };

    void synchronised() override;
    bool takesLooseWord(std::uint32_t word) override;
    void beginWrite(std::uint32_t address, std::uint32_t words) override;
    void write(std::span<const std::uint32_t> words) override;
    void endWrite() override;
    void read(std::uint32_t address, std::uint32_t words) override;

    void clear();
    bool isClear();
    bool clearsByClocks() const { return !faults_.neverClears && !faults_.clearsSlowly; }
    void finishClearing();
    void command(std::uint32_t value);
    void identify(std::uint32_t code);
    void beginFrames(std::uint32_t words);
    void endFrames();
    void compareCheck(std::uint32_t found, std::uint32_t expected);
    std::uint32_t expectedCheck() const;
    void clockSequence(unsigned clocks);
    void start();
    void setConfigured(bool configured);

    const DeviceType& type_;
    const Generation& generation_;
    const Faults& faults_;
    const Say& say_;
    PacketReader packets_;
    FrameMemory frames_;
    RunningCheck check_;
    Input input_{*this};
    ConfigurationOutput output_;

    // The write that is going on.
    std::uint32_t address_ = 0;
    std::uint32_t words_ = 0;  // how many it has
    std::uint32_t value_ = 0;  // its words so far, the last one lowest
    std::uint32_t storedFrames_ = 0;

    // A check without header may follow frame data in the same scan; 16-bit words bring it in halves.
    bool isBehindFrames_ = false;
    std::optional<std::uint32_t> looseHalf_;

    std::uint32_t command_ = 0;
    std::uint32_t options_ = 0;
    std::uint32_t frameAddress_ = 0;
    bool isIdentified_ = false;
    bool hasCheckError_ = false;
    bool hasIdentificationError_ = false;
    bool wasAskedToStart_ = false;
    bool isConfigured_ = false;
    unsigned starts_ = 0;

    unsigned capturesUntilClear_ = 0;
    unsigned clocksUntilClear_ = 0;
    std::chrono::steady_clock::time_point clearAt_;  // when it clears slowly
    Instruction instruction_ = Instruction::Bypass;
    unsigned sequenceClocks_ = 0;  // spent with this instruction
};

}  // namespace board
