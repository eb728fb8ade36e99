#include "engine/knob/PelKnob_Command.h"

#include <string_view>
#include <vector>

#include "engine/core/Pel_CoreComm.h"
#include "engine/util/Pel_NumberUtil.h"
#include "foundation/portstd/Port_Printf.h"

namespace PelRT {
namespace {

// The commands of a virtual I/O core. A write is applied, and activity cleared, by the command behind it.
enum Command : std::uint32_t { WRITE = 1, APPLY = 2, READ = 3, CLEAR_ACTIVITY = 4 };
constexpr std::uint32_t kEndingBits = 4;  // of both

constexpr std::size_t kAsyncInputBits = 4;  // one for each text, and one of no use
constexpr std::size_t kSyncInputBits = 6;
constexpr std::size_t kBitsBehindInputs = 16;

std::string commandText(const PEL_CORE_REF& core, Command command, bool isRead, std::size_t bitCount,
                        const char* data) {
    return Port::formatted("%02x %x %x %02x %d %08x %s", core.deviceIndex, core.userRegNumber, core.coreIndex,
                           std::uint32_t{command}, isRead, static_cast<std::uint32_t>(bitCount), data);
}

// The last input comes first, and of each input the texts from last to first.
void unpack(std::string_view bits, std::size_t bitsOfOne, std::span<std::string> texts) {
    const std::size_t inputs = texts.front().size();
    for (std::size_t i = 0; i < inputs; ++i) {
        const std::string_view input = bits.substr((inputs - 1 - i) * bitsOfOne, bitsOfOne);
        for (std::size_t k = 0; k < texts.size(); ++k) texts[k][i] = input[bitsOfOne - 1 - k];
    }
}

}  // namespace

void PelKnob_Command::init(const PELKNOB_CORE_INFO& info) {
    asyncOutValueBits_.assign(info.async_output_count, '0');
    syncOutPulseTrains_.assign(std::size_t{info.sync_output_count} * TRAIN_STEPS, '0');
    asyncOutEnableBits_.assign(info.async_output_count, '0');
    syncOutEnableBits_.assign(info.sync_output_count, '0');
    for (std::string& text : asyncIn_) text.assign(info.async_input_count, '0');
    for (std::string& text : syncIn_) text.assign(info.sync_input_count, '0');
}

void PelKnob_Command::resetEnables() {
    asyncOutEnableBits_.assign(asyncOutEnableBits_.size(), '0');
    syncOutEnableBits_.assign(syncOutEnableBits_.size(), '0');
}

void PelKnob_Command::sendOutputs(std::uint32_t session, const PEL_CORE_REF& core) const {
    const std::string bits =
        asyncOutValueBits_ + syncOutPulseTrains_ + asyncOutEnableBits_ + syncOutEnableBits_;
    if (bits.empty()) return;
    std::string data;
    Pel_NumberUtil::binStr2HexStr(bits.c_str(), data);
    const std::string text = commandText(core, WRITE, false, bits.size() + 1, data.c_str()) + '\n' +
                             commandText(core, APPLY, false, kEndingBits, "0");
    Pel_CoreComm::commandSequence(session, text.c_str(), nullptr, 0, nullptr);
}

void PelKnob_Command::readInputs(std::uint32_t session, const PEL_CORE_REF& core) {
    const std::size_t syncBits = syncIn_[VALUE].size() * kSyncInputBits;
    const std::size_t asyncBits = asyncIn_[VALUE].size() * kAsyncInputBits;
    if (syncBits + asyncBits == 0) return;
    const std::size_t readBits = syncBits + asyncBits + kBitsBehindInputs;
    const std::string text = commandText(core, READ, true, readBits, "0") + '\n' +
                             commandText(core, CLEAR_ACTIVITY, true, kEndingBits, "0");
    std::vector<unsigned char> answer((readBits + 7) / 8 + 1);
    Pel_CoreComm::commandSequence(session, text.c_str(), answer.data(),
                                  static_cast<std::uint32_t>(8 * answer.size()), nullptr);
    std::string bits;
    Pel_NumberUtil::bin2ReverseBinStr(answer.data(), static_cast<std::uint32_t>(syncBits + asyncBits), bits);
    unpack(std::string_view(bits).substr(0, syncBits), kSyncInputBits, syncIn_);
    unpack(std::string_view(bits).substr(syncBits), kAsyncInputBits, asyncIn_);
}

}  // namespace PelRT
