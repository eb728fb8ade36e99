/*
 * Plays one device between its TDI and TDO by pointing `selected_` at the register that the
 * current instruction connects. captureInstruction(), shiftInstruction() and updateInstruction()
 * bring in an instruction; the update decodes it and picks the register, and the data calls then
 * work on that one until the next update or reset. The configuration, if the type has one, hears
 * of instructions, shifts and idle clocks, and decides whether the user chains have a design
 * behind them.
 */
#include "tests/board/Device.h"

#include <utility>

#include "tests/board/Instruction.h"
#include "tests/board/configuration/SampleDesign.h"
#include "tests/board/cores/SlaveBus.h"
#include "tests/board/cores/VirtualIo.h"

namespace board {
namespace {

constexpr std::uint32_t kUsercode = 0x5EED0001;

constexpr std::uint32_t kCardmateAnswer = 0x000007;

// The order makes the core numbers: the slave bus is core 0, virtual I/O core 1.
std::vector<std::unique_ptr<DebugCore>> debugCores(const Say& say) {
    std::vector<std::unique_ptr<DebugCore>> cores;
    cores.push_back(std::make_unique<SlaveBus>(say));
    cores.push_back(std::make_unique<VirtualIo>(say));
    return cores;
}

}  // namespace

// `steps` is moved from first, so the later members take `say_`, which is declared ahead of them
// and thus already set.
Device::Device(const DeviceType& type, const Faults& faults, unsigned hubChain, RegisterOptions registers,
               Say steps, Say details)
    : type_(type),
      faults_(faults),
      say_(std::move(steps)),
      details_(std::move(details)),
      instruction_(type.instructionLength),
      idcode_(32, type.idcode),
      usercode_(32, kUsercode),
      monitor_(say_),
      hubChain_(hubChain),
      hub_(debugCores(say_), faults.hasUnreadableHub, say_),
      registerChain_(registers.chain),
      registers_(registers.autoRuns, faults_, say_),
      emptyChain_(faults.looksLikeCardmate ? kCardmateAnswer : 0) {
    // A type without a generation, such as plain with algorithm 0, keeps `configuration_` empty,
    // which is why its uses are guarded.
    if (const Generation* const generation = findGeneration(type.algorithm)) {
        configuration_.emplace(type_, *generation, faults_, say_);
    }
    reset();
}

void Device::reset() {
    selected_ = registerFor(type_.idcode != 0 ? Instruction::Idcode : Instruction::Bypass);
    if (configuration_) configuration_->loadInstruction(Instruction::Idcode);
}

void Device::captureInstruction() {
    // present() must come before capture(), which copies what was presented. Without a
    // configuration the lowest two bits are 01, as the JTAG standard asks.
    instruction_.present(configuration_ ? configuration_->captureInstruction() : 0b01);
    instruction_.capture();
}

void Device::updateInstruction() {
    const Instruction instruction = decode(instruction_.value(), type_);
    details_("instruction " + std::string(name(instruction)));
    selected_ = registerFor(instruction);
    if (configuration_) configuration_->loadInstruction(instruction);
    // Compares the register and not the instruction: a device without a running design got the
    // empty chain for the same instruction.
    if (selected_ == &hub_) hub_.select();
}

// The design's registers win if both are put on the same chain. Numbers run from 1 to 4, so a
// chain set to 0 matches none. The choice is made when the instruction is updated; a design loaded
// later shows only after the next one.
DataRegister* Device::userChain(unsigned number) {
    if (number == registerChain_) return designRegisters();
    if (number != hubChain_) return &emptyChain_;
    if (configuration_ && configuration_->isConfigured()) return &hub_;
    say_("is asked for its debug cores, but runs no design");
    return &emptyChain_;
}

// Each start of the device brings a fresh design. The one from the PROM has left no frames to ask.
DataRegister* Device::designRegisters() {
    if (!configuration_ || !configuration_->isConfigured()) return &emptyChain_;
    const unsigned starts = configuration_->starts();
    // exchange() stores the new count and answers the old one. The optional is empty at first and
    // so differs even from 0, which makes the first request load the registers; later ones keep
    // their state until the device starts again.
    if (std::exchange(registersStart_, starts) != starts) {
        Signature signature = sampleSignature(type_);
        // With 0 starts the loop is skipped and the sample signature stays.
        for (unsigned i = 0; starts > 0 && i < signature.size(); ++i) {
            signature[i] = configuration_->frames().word(0, i);
        }
        registers_.load(signature);
    }
    return &registers_;
}

// The two configuration cases dereference `configuration_`, so they may only be reached in a
// device that has one. Instructions without a case of their own select BYPASS.
DataRegister* Device::registerFor(Instruction instruction) {
    switch (instruction) {
        case Instruction::Idcode:
            return &idcode_;
        case Instruction::Usercode:
            return &usercode_;
        case Instruction::ConfigurationIn:
            return &configuration_->input();
        case Instruction::ConfigurationOut:
            return &configuration_->output();
        case Instruction::Monitor:
            return &monitor_;
        case Instruction::User1:
            return userChain(1);
        case Instruction::User2:
            return userChain(2);
        case Instruction::User3:
            return userChain(3);
        case Instruction::User4:
            return userChain(4);
        default:
            return &bypass_;
    }
}

std::uint64_t Device::shiftData(std::uint64_t in, unsigned clocks) {
    // The configuration hears of the clocks before the register shifts them.
    if (configuration_) configuration_->shifting(clocks);
    return selected_->shift(in, clocks);
}

void Device::shiftDataWords(std::span<std::uint64_t> words) {
    if (configuration_) configuration_->shifting(64);
    selected_->shiftWords(words);
}

void Device::idle(unsigned clocks) {
    if (configuration_) configuration_->idle(clocks);
}

}  // namespace board
