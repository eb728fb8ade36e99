#include "tests/board/configuration/SampleDesign.h"

#include <algorithm>
#include <stdexcept>
#include <string>
#include <string_view>

#include "tests/board/Generation.h"

namespace board {
namespace {

// Writes configuration packets and keeps the running check on the way.
class Stream {
public:
    Stream(const Generation& generation, std::uint32_t seed)
        : generation_(generation), seed_(seed), check_(generation.check) {}

    void word(std::uint32_t word) {
        for (unsigned shift = generation_.wordBits; shift > 0;) bytes_.push_back(word >> (shift -= 8) & 0xFF);
    }
    // Dummy words and the sync word.
    void synchronise() {
        word(~0u);
        if (generation_.syncBits > generation_.wordBits) word(generation_.syncWord >> 16);
        word(generation_.syncWord);
        check_.reset();
        idle();
    }
    void idle() { word(isWide() ? 0x20000000 : 0x2000); }

    // One word, or two where a register is wider than a word.
    void write(std::uint32_t address, std::uint32_t value, unsigned words = 1) {
        word(isWide() ? 0x30000000 | address << 13 | words : 0x3000 | address << 5 | words);
        if (words == 2) payload(address, value >> 16);
        payload(address, value);
    }
    void command(std::uint32_t command) {
        write(generation_.registers.command, command);
        if (command == kResetCheck) check_.reset();
    }
    void writeCheck() {
        const std::uint32_t value = check_.value();
        const RunningCheck before = check_;
        write(0, value, isWide() ? 1 : 2);
        if (!generation_.checkTakesItself) check_ = before;
    }
    // The check without a header that the early generations expect behind frame data.
    void writeLooseCheck() {
        word(check_.value());
        check_.reset();
    }
    void writeFrames(std::uint32_t first, std::uint32_t count, unsigned frameWords) {
        const std::uint32_t address = generation_.registers.frameIn, words = (count + 1) * frameWords;
        if (isWide()) {
            word(0x30000000 | address << 13);
            word(0x50000000 | words);
        } else {
            word(0x5000 | address << 5);
            word(words >> 16);
            word(words);
        }
        for (std::uint32_t frame = first; frame < first + count; ++frame) {
            for (unsigned i = 0; i < frameWords; ++i) payload(address, sampleWord(frame, i, seed_));
        }
        for (unsigned i = 0; i < frameWords; ++i) payload(address, 0);
    }

    static constexpr std::uint32_t kResetCheck = 7;
    std::vector<std::uint8_t> take() { return std::move(bytes_); }

private:
    bool isWide() const { return generation_.wordBits == 32; }
    void payload(std::uint32_t address, std::uint32_t value) {
        word(value);
        check_.feed(address, isWide() ? value : value & 0xFFFF);
    }

    const Generation& generation_;
    std::uint32_t seed_;
    RunningCheck check_;
    std::vector<std::uint8_t> bytes_;
};

constexpr unsigned kLastWithLooseCheck = 3;
// Of a design with columns of block RAMs, which take the other frame writes.
constexpr std::uint32_t kLogicWrites = 2, kColumnFrames = 64;

// How many frame writes the first generation splits a design into, which tells its families apart.
unsigned frameWrites(const DeviceType& type) {
    if (type.algorithm != 1) return 1;
    return type.family == 3 ? 4 : type.family == 5 ? 8 : 16;
}

// Length, text and a zero that the length counts.
void appendField(std::vector<std::uint8_t>& file, std::string_view text) {
    file.push_back(0);
    file.push_back(static_cast<std::uint8_t>(text.size() + 1));
    file.insert(file.end(), text.begin(), text.end());
    file.push_back(0);
}

}  // namespace

std::uint32_t sampleWord(std::uint32_t frame, unsigned index, std::uint32_t seed) {
    return (frame + 1) * 0x9E3779B1 + index * 0x10001 + seed * 0x01000193;
}

Signature sampleSignature(const DeviceType& type, std::uint32_t seed) {
    const Generation* const generation = findGeneration(type.algorithm);
    const std::uint32_t mask = generation && generation->wordBits == 16 ? 0xFFFF : ~0u;
    Signature signature;
    for (unsigned i = 0; i < signature.size(); ++i) signature[i] = sampleWord(0, i, seed) & mask;
    return signature;
}

std::vector<std::uint8_t> sampleStream(const DeviceType& type, std::uint32_t frames, BlockRamColumns columns,
                                       std::uint32_t seed) {
    const Generation* const generation = findGeneration(type.algorithm);
    if (!generation) throw std::invalid_argument(std::string(type.name) + " cannot be configured");
    const Generation::Registers& registers = generation->registers;
    const unsigned wordsOf32Bits = 32 / generation->wordBits;
    Stream stream(*generation, seed);
    stream.synchronise();
    stream.command(Stream::kResetCheck);
    if (registers.frameLength != Generation::kNone) stream.write(registers.frameLength, type.frameWords - 1);
    if (registers.identification != Generation::kNone) {
        stream.write(registers.identification, type.idcode, wordsOf32Bits);
    }
    stream.write(registers.frameAddress, 0, wordsOf32Bits);
    stream.command(1);
    const bool hasColumns = type.algorithm == 1 && columns == BlockRamColumns::With;
    const std::uint32_t writes = hasColumns ? kLogicWrites : frameWrites(type);
    for (std::uint32_t i = 0, done = 0; i < writes; ++i) {
        const std::uint32_t count = (frames - done) / (writes - i);
        stream.writeFrames(done, count, type.frameWords);
        done += count;
        if (type.algorithm <= kLastWithLooseCheck) stream.writeLooseCheck();
    }
    for (std::uint32_t column = 0; column < frameWrites(type) - writes; ++column) {
        stream.write(registers.frameAddress, blockRamColumnAddress(column));
        stream.writeFrames(blockRamColumnAddress(column), kColumnFrames, type.frameWords);
        stream.writeLooseCheck();
    }
    stream.writeCheck();
    stream.command(5);
    stream.writeCheck();
    for (int i = 0; i < 4; ++i) stream.idle();
    return stream.take();
}

std::vector<std::uint8_t> sampleBitFile(const DeviceType& type, std::uint32_t frames, BlockRamColumns columns,
                                        std::uint32_t seed) {
    const std::vector<std::uint8_t> stream = sampleStream(type, frames, columns, seed);
    std::vector<std::uint8_t> file;
    appendField(file, "\x0F\xF0\x0F\xF0\x0F\xF0\x0F\xF0");
    file.insert(file.end(), {0, 1, 'a'});
    appendField(file, "sample");
    file.push_back('b');
    appendField(file, type.name);
    file.push_back('c');
    appendField(file, "2024/01/01");
    file.push_back('d');
    appendField(file, "00:00:00");
    file.push_back('e');
    for (int shift = 24; shift >= 0; shift -= 8) {
        file.push_back(static_cast<std::uint8_t>(stream.size() >> shift));
    }
    file.insert(file.end(), stream.begin(), stream.end());
    return file;
}

}  // namespace board
