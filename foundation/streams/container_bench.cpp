/*
 * Times reading, opening and seeking in containers of 32,000,000 plain bytes, beside loops that
 * run zlib, AES or pread alone. The text is made once and shared, so both sides work on the same
 * data. Containers are written to a temporary file, and blocks for the yardsticks packed in
 * memory, before the timed loop begins. Throughput counts plain bytes, not stored ones, which
 * makes the figures comparable.
 */
#include <benchmark/benchmark.h>
#include <fcntl.h>
#include <openssl/evp.h>
#include <unistd.h>
#include <zlib.h>

#include <cstdlib>
#include <random>
#include <string>
#include <vector>

#include "foundation/streams/chain_builders.h"

// Reading containers beside what zlib and the cipher alone take for the same bytes.
namespace {

using namespace ksl::iostreams;

// Has to equal kPlainBlock, where the writer cuts; otherwise the yardsticks would pack pieces of
// another size than a container holds.
constexpr std::size_t kBlock = 64000;
constexpr std::size_t kBlocks = 500;

// Text like that of a data file: words that come back.
const std::string& text() {
    static const std::string text = [] {
        std::minstd_rand random;
        std::string result;
        while (result.size() < kBlock * kBlocks)
            result += "pin_" + std::to_string(random() % 5000) + " : inout bit;\n";
        // The loop overshoots by part of a line. Cutting to an exact multiple of kBlock lets
        // packedBlocks pass kBlock for the last piece too.
        result.resize(kBlock * kBlocks);
        return result;
    }();
    return text;
}

class File {
public:
    explicit File(const filtering_stream<output>::builder& writer) {
        ::close(::mkstemp(path_));
        // The unnamed stream dies at the end of this statement, so its last block is in the file
        // before a benchmark opens it.
        filtering_stream<output>(path_, writer) << text();
    }
    ~File() { ::unlink(path_); }
    const char* path() const { return path_; }

private:
    char path_[32] = "/tmp/container.XXXXXX";
};

std::vector<std::vector<unsigned char>> packedBlocks() {
    std::vector<std::vector<unsigned char>> blocks;
    for (std::size_t at = 0; at < text().size(); at += kBlock) {
        uLongf size = compressBound(kBlock);
        blocks.emplace_back(size);
        // size goes in as the room in the buffer and comes back as the packed length, to which the
        // block is then shrunk.
        compress2(blocks.back().data(), &size, reinterpret_cast<const Bytef*>(text().data() + at), kBlock, 9);
        blocks.back().resize(size);
    }
    return blocks;
}

void yardstickInflate(benchmark::State& state) {
    const bool deciphers = state.range(0) != 0;
    const auto blocks = packedBlocks();
    std::vector<unsigned char> plain(kBlock);
    std::vector<unsigned char> deciphered(compressBound(kBlock));
    const unsigned char key[32] = {}, start[16] = {};
    EVP_CIPHER_CTX* const cipher = EVP_CIPHER_CTX_new();
    EVP_EncryptInit_ex(cipher, EVP_aes_256_ctr(), nullptr, key, start);
    for (auto _ : state) {
        for (const auto& block : blocks) {
            int done = 0;
            // Counter mode does the same work in both directions, so enciphering can stand for
            // deciphering. The result is dropped, and zlib gets the untouched block.
            if (deciphers)
                EVP_EncryptUpdate(cipher, deciphered.data(), &done, block.data(),
                                  static_cast<int>(block.size()));
            uLongf size = kBlock;
            uncompress(plain.data(), &size, block.data(), block.size());
            benchmark::DoNotOptimize(plain.data());
        }
    }
    EVP_CIPHER_CTX_free(cipher);
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * text().size()));
}
BENCHMARK(yardstickInflate)->ArgName("aes")->Arg(0)->Arg(1);

template <class Version>
void Read(benchmark::State& state) {
    const File file{Version(std::ios::trunc)};
    std::vector<char> piece(kBlock);
    for (auto _ : state) {
        filtering_stream<input> stream(file.path(), dp_autodetect(std::ios::in));
        // The 500 pieces divide the text evenly, so the read that fails at the end has no bytes
        // left over.
        while (stream.read(piece.data(), static_cast<std::streamsize>(piece.size())))
            benchmark::DoNotOptimize(piece.data());
    }
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * text().size()));
}
BENCHMARK(Read<dp_version37>);
BENCHMARK(Read<dp_version64>);

void yardstickReadHeaders(benchmark::State& state) {
    const File file{dp_version37(std::ios::trunc)};
    for (auto _ : state) {
        const int descriptor = ::open(file.path(), O_RDONLY);
        char header[24];
        // Evenly spaced places from 0 to 4,990,000 replace those of real headers: this measures
        // the system calls alone.
        for (std::size_t i = 0; i < kBlocks; ++i)
            benchmark::DoNotOptimize(
                ::pread(descriptor, header, sizeof header, static_cast<off_t>(i * 10000)));
        ::close(descriptor);
    }
}
BENCHMARK(yardstickReadHeaders);

// A container is opened without a look at what is in its blocks.
void Open(benchmark::State& state) {
    const File file{dp_version37(std::ios::trunc)};
    for (auto _ : state) filtering_stream<input>(file.path(), dp_autodetect(std::ios::in));
}
BENCHMARK(Open);

void yardstickInflateOneBlock(benchmark::State& state) {
    const auto blocks = packedBlocks();
    std::vector<unsigned char> plain(kBlock);
    std::minstd_rand random;
    for (auto _ : state) {
        const auto& block = blocks[random() % blocks.size()];
        uLongf size = kBlock;
        uncompress(plain.data(), &size, block.data(), block.size());
        benchmark::DoNotOptimize(plain.data());
    }
}
BENCHMARK(yardstickInflateOneBlock);

// One byte from anywhere costs one block.
void Seek(benchmark::State& state) {
    const File file{dp_version37(std::ios::trunc)};
    filtering_stream<input> stream(file.path(), dp_autodetect(std::ios::in));
    std::minstd_rand random;
    // The get() makes sure that a byte is really fetched, even if the move itself loads nothing.
    for (auto _ : state) benchmark::DoNotOptimize(stream.seekg(random() % text().size()).get());
}
BENCHMARK(Seek);

}  // namespace
