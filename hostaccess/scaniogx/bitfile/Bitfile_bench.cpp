/*
 * Measures how fast readBitfile gets through a large bitfile in three layouts of its base64 text,
 * next to OpenSSL's plain decoder.
 */
#include <benchmark/benchmark.h>
#include <openssl/evp.h>

#include <string>
#include <vector>

#include "hostaccess/scaniogx/bitfile/Bitfile.h"
#include "tests/board/design/HostBitfile.h"

// A bitfile with 8 MB of configuration. The yardstick only decodes their text, which it needs in one line.
namespace {

enum Layout { kOneLine, kLines, kLinesWithReferences };

std::string bitfile(Layout layout) {
    const std::string lines =
        board::hostBitfile(board::sampleBitFile(*board::findDeviceType("4tlx25"), 50'000), {}, false);
    // The last layout ends each line in a character reference, which the decoder can't take in
    // whole groups.
    const char* const lineEnd = layout == kOneLine ? "" : layout == kLines ? "\n" : "&#13;\n";
    std::string text = lines.substr(0, lines.find("<Dedudivid>"));
    const std::size_t end = lines.find("</Dedudivid>");
    // Changes the line ends within this one element only.
    for (std::size_t i = text.size(); i < end; ++i) lines[i] == '\n' ? text += lineEnd : text += lines[i];
    return text + lines.substr(end);
}

void yardstickOpenSsl(benchmark::State& state) {
    const std::string text = bitfile(kOneLine);
    const std::size_t begin = text.find('>', text.find("<Dedudivid")) + 1,
                      size = text.find('<', begin) - begin;
    for (auto _ : state) {
        // EVP_DecodeBlock writes 3 bytes for every 4 digits, padding included, so this is the
        // exact size.
        std::vector<std::uint8_t> bytes(size / 4 * 3);
        const auto* const digits = reinterpret_cast<const std::uint8_t*>(&text[begin]);
        if (EVP_DecodeBlock(bytes.data(), digits, static_cast<int>(size)) < 0) state.SkipWithError("failed");
    }
    // Counts digits, not decoded bytes, to be comparable with the rate below, which counts the
    // bitfile's text.
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(size));
}
BENCHMARK(yardstickOpenSsl)->Unit(benchmark::kMillisecond);

void readBitfile(benchmark::State& state, Layout layout) {
    const std::string text = bitfile(layout);
    // c_str() makes the search for the text's end part of the time, as it is when a host passes
    // its bitfile.
    for (auto _ : state) benchmark::DoNotOptimize(hostaccess::readBitfile(text.c_str()));
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(text.size()));
}
BENCHMARK_CAPTURE(readBitfile, oneLine, kOneLine)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(readBitfile, lines, kLines)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(readBitfile, linesWithReferences, kLinesWithReferences)->Unit(benchmark::kMillisecond);

}  // namespace
