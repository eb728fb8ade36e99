// Reading a BSDL file beside reading its lines.
#include "engine/bsdl/BsdlReader.h"

#include <benchmark/benchmark.h>

#include <fstream>
#include <string>

#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "tests/support/TestFolder.h"

namespace {

// One folder serves the whole run. Each call of deviceWith writes big.bsd there anew, so a
// benchmark has to write its own file before its loop starts, as a file left by another may have a
// different number of cells.
const platform::TestFolder folder;

// A device with a boundary register of so many cells, one a line.
std::string deviceWith(std::int64_t cells) {
    // Cells count from 0, so the highest number is one less than the count: 2000 cells give D the
    // range 0 to 1999. Each cell also names this last cell as the one that controls it.
    const std::string last = std::to_string(cells - 1);
    std::string text = R"(entity BIG is
generic (PHYSICAL_PIN_MAP : string := "BGA");
port (TCK, TDI, TMS : in bit; TDO : out bit; D : inout bit_vector (0 to )" +
                       last + R"());
use STD_1149_1_2001.all;
attribute PIN_MAP of BIG : entity is PHYSICAL_PIN_MAP;
constant BGA : PIN_MAP_STRING := "TCK : A1, TDI : A2, TMS : A3, TDO : A4";
attribute TAP_SCAN_IN of TDI : signal is true;
attribute INSTRUCTION_LENGTH of BIG : entity is 6;
attribute BOUNDARY_LENGTH of BIG : entity is )" +
                       std::to_string(cells) + R"(;
attribute BOUNDARY_REGISTER of BIG : entity is
)";
    for (std::int64_t cell = 0; cell < cells; ++cell) {
        const std::string number = std::to_string(cell);
        text += "    \"" + number + " (BC_2, D(" + number + "), output3, X, " + last + ", 1, Z)";
        // The register is one VHDL string in pieces. All cells but the last end in a comma inside
        // the quotes and an & that joins the next piece; the last one closes the attribute with a
        // semicolon.
        text += cell + 1 < cells ? ",\" &\n" : "\";\n";
    }
    return folder.write("big.bsd", text + "end BIG;\n");
}

void readLines(benchmark::State& state) {
    const std::string path = deviceWith(state.range(0));
    for (auto _ : state) {
        // Opened inside the loop, so that the yardstick pays for opening the file too.
        std::ifstream file(path);
        std::string line;
        while (std::getline(file, line)) benchmark::DoNotOptimize(line.data());
    }
}
BENCHMARK(readLines)->Name("yardstick: lines")->Arg(2000)->Arg(20000)->Unit(benchmark::kMicrosecond);

void readDevice(benchmark::State& state) {
    Port_MsgDispatcher::disable();
    const std::string path = deviceWith(state.range(0));
    for (auto _ : state) {
        const BsdlReader::Holder device(BsdlReader::CreateBsdlReader(path));
        // A read that came out short would look fast, so the length is compared with the number of
        // cells written.
        if (device->getBscanRegLength() != state.range(0)) state.SkipWithError("not read");
    }
}
BENCHMARK(readDevice)->Arg(2000)->Arg(20000)->Unit(benchmark::kMicrosecond);

void readAgain(benchmark::State& state) {
    const std::string path = deviceWith(20000);
    // Held during the whole loop, so each pass asks for a file that already has a reader. In
    // readDevice no holder outlives its pass.
    const BsdlReader::Holder first(BsdlReader::CreateBsdlReader(path));
    for (auto _ : state) {
        const BsdlReader::Holder device(BsdlReader::CreateBsdlReader(path));
        benchmark::DoNotOptimize(device.get());
    }
}
BENCHMARK(readAgain)->Unit(benchmark::kMicrosecond);

void askForAllPorts(benchmark::State& state) {
    // Written and read before the loop, so that only the questions are timed.
    const BsdlReader::Holder device(BsdlReader::CreateBsdlReader(deviceWith(state.range(0))));
    const int count = static_cast<int>(device->getNumberLogicalPorts());
    for (auto _ : state) {
        for (int i = 0; i < count; ++i) benchmark::DoNotOptimize(device->getLogicalPort(i));
    }
}
BENCHMARK(askForAllPorts)->Arg(2000)->Arg(20000)->Unit(benchmark::kMicrosecond);

}  // namespace
