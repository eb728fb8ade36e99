/*
 * Writes seeds through four output chains, then reads damaged files back through the chain that
 * detects the format by itself. The seeds use a temporary file of their own; the reader works on
 * the file at its path.
 */
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <string>

#include "foundation/streams/chain_builders.h"
#include "tests/fuzz/formats.h"

using namespace ksl::iostreams;

// Three small blocks of every cipher.
std::vector<std::string> containerSeeds() {
    const int writing = std::ios::trunc;
    const filtering_stream<output>::builder writers[] = {dp_version37(writing), dp_version33(writing),
                                                         dp_version50(writing), dp_hybrid_version(writing)};
    char path[] = "/tmp/fuzz.XXXXXX";
    ::close(::mkstemp(path));
    std::vector<std::string> seeds;
    for (const auto& writer : writers) {
        // The unnamed stream is destroyed at the semicolon, which completes the file before the
        // next line opens it.
        filtering_stream<output>(path, writer) << "one" << std::flush << "two" << std::flush << "three";
        std::ifstream file(path, std::ios::binary);
        seeds.emplace_back(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>());
    }
    ::unlink(path);
    return seeds;
}

void readContainer(std::string_view, const char* path) {
    filtering_stream<input> stream(path, dp_autodetect(std::ios::in | std::ios::binary));
    const std::string text{std::istreambuf_iterator<char>(stream), {}};
    // A stream in a failed state ignores seeks, so the state is cleared first.
    stream.clear();
    stream.seekg(0, std::ios::end).seekg(5).get();
    filtering_stream<output>(path, dp_autodetect(std::ios::app | std::ios::ate)) << "more";
}
