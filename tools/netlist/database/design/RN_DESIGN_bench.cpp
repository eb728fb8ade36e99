// Each operation on a design of 200,000 blocks, with one clock that reaches them all, beside the same on
// 20,000: it should take at most 20 times as long. And reading beside building: at most 3 times as long.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <algorithm>
#include <ctime>
#include <limits>
#include <string>

#include "foundation/portability/files/Port_File.h"
#include "tests/support/TestFolder.h"
#include "tools/netlist/database/NetDb.h"
#include "utilities/files/UT_PTRFILE.h"

namespace {

constexpr int kFew = 20'000;
constexpr int kMany = 200'000;
constexpr int kBlocksOfUnit = 10;
constexpr int kRounds = 4;

enum UnitPin : std::uint16_t { Clock, In, Out };
enum FlipFlopPin : std::uint16_t { Data = 0, FlipFlopClock = 1, Output = 5 };

std::string numbered(const char* stem, int number) { return stem + std::to_string(number); }

RN_BLOCK* createUnit(RN_DESIGN& design, RN_BLOCK* parent, const char* name) {
    RN_LOGBLOCK* const unit = design.create_logblock(parent, 0, name);
    for (const char* pin : {"clock", "in", "out"}) unit->add_pin(RN_PIN_NOTYPE, pin, false);
    return unit;
}

// Fills a block that has the pins of a unit with a chain of links, all on its clock.
template <class MakeLink>
void fillWithChain(RN_DESIGN& design, RN_BLOCK* owner, int length, std::array<std::uint16_t, 3> pins,
                   MakeLink makeLink) {
    RN_SIGNAL* const clock = design.create_signal(owner, "clock");
    RN_SIGNAL* data = design.create_signal(owner, "in");
    design.create_conn(clock, owner, Clock);
    design.create_conn(data, owner, In);
    for (int number = 0; number < length; ++number) {
        RN_BLOCK* const link = makeLink(numbered("u", number).c_str());
        design.create_conn(clock, link, pins[Clock]);
        design.create_conn(data, link, pins[In]);
        data = design.create_signal(owner, numbered("q", number).c_str());
        design.create_conn(data, link, pins[Out]);
    }
    design.create_conn(data, owner, Out);
}

void fillUnit(RN_DESIGN& design, RN_BLOCK* unit) {
    fillWithChain(design, unit, kBlocksOfUnit - 1, {FlipFlopClock, Data, Output}, [&](const char* name) {
        return design.create_logprim(unit, RN_PRIM_FF, RN_NO_WIDTH, name);
    });
}

// A shift register of units, which are shift registers themselves.
struct Workshop {
    explicit Workshop(int blockCount) : blocks(blockCount) {}

    void build(bool filled = true) {
        design = environment.create_design("register", RN_LARGE_DESIGN);
        RN_BLOCK* const top = createUnit(*design, nullptr, "top");
        fillWithChain(*design, top, blocks / kBlocksOfUnit, {Clock, In, Out}, [&](const char* name) {
            RN_BLOCK* const unit = createUnit(*design, top, name);
            if (filled) fillUnit(*design, unit);
            return unit;
        });
    }
    void graft() {
        RN_DESIGN* const source = environment.create_design("unit", RN_SMALL_DESIGN);
        fillUnit(*source, createUnit(*source, nullptr, "unit"));
        for (RN_BLOCK* const unit : units()) design->graft(unit, source, true, false, nullptr, true);
    }
    void flatten() {
        for (RN_BLOCK* const unit : units()) design->eliminate_block(unit, true, false);
    }
    void copy() { environment.create_library("copies", true)->create_design(design); }
    void check() {
        for (const RN_BLOCK* const block : design->blocks()) block->check(design);
        for (const RN_NETWORK* const network : design->networks()) network->check();
    }
    void write() {
        UT_PTRFILE file(Port::Stream::Write);
        Port::File::open(folder / "design", &file, true);
        environment.write_design(&file, design);
    }
    void read() {
        UT_PTRFILE file(Port::Stream::Read);
        Port::File::open(folder / "design", &file, false);
        environment.create_design(&file, false);
    }
    void deleteDesign() { environment.delete_design(design); }
    void deleteBlocks() {
        for (RN_BLOCK* const unit : units()) design->delete_block(unit, nullptr);
    }
    std::vector<RN_BLOCK*> units() const { return design->get_log_root()->children().elements(); }

    const int blocks;
    const platform::TestFolder folder;
    RN_ENVIRONMENT environment;
    RN_DESIGN* design = nullptr;
};

struct Operation {
    const char* name;
    void (*prepare)(Workshop&);
    void (*measured)(Workshop&);
};

void build(Workshop& workshop) { workshop.build(); }

void writeAndDelete(Workshop& workshop) {
    workshop.build();
    workshop.write();
    workshop.deleteDesign();
}

constexpr Operation kBuilding{"build", [](Workshop&) {}, build};
constexpr Operation kReading{"read", writeAndDelete, [](Workshop& workshop) { workshop.read(); }};
constexpr Operation kOperations[] = {
    kBuilding,
    {"graft", [](Workshop& workshop) { workshop.build(false); },
     [](Workshop& workshop) { workshop.graft(); }},
    {"flatten", build, [](Workshop& workshop) { workshop.flatten(); }},
    {"copy", build, [](Workshop& workshop) { workshop.copy(); }},
    {"check", build, [](Workshop& workshop) { workshop.check(); }},
    {"write", build, [](Workshop& workshop) { workshop.write(); }},
    kReading,
    {"delete block by block", build, [](Workshop& workshop) { workshop.deleteBlocks(); }},
    {"delete the design", build, [](Workshop& workshop) { workshop.deleteDesign(); }},
};

// Seconds of the processor.
double timeOf(const Operation& operation, int blocks) {
    Workshop workshop(blocks);
    operation.prepare(workshop);
    const std::clock_t start = std::clock();
    operation.measured(workshop);
    return static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
}

// The quickest of some rounds counts: the first has to fetch its memory from the system, and a large design
// feels it more than a small one when other programs take their share of the processor's caches.
void add(const char* prefix, const Operation& operation, int blocks) {
    const auto measure = [=](benchmark::State& state) {
        double least = timeOf(operation, blocks);
        for (int round = 1; round < kRounds; ++round) least = std::min(least, timeOf(operation, blocks));
        for (auto _ : state) state.SetIterationTime(least);
    };
    const std::string name = prefix + (operation.name + numbered(", blocks: ", blocks));
    benchmark::RegisterBenchmark(name.c_str(), measure)
        ->UseManualTime()
        ->Unit(benchmark::kMillisecond)
        ->Iterations(1);
}

const bool registered = [] {
    // Or else the heap would keep its memory for the next round of a small design, but not of a large one.
    ::mallopt(M_TRIM_THRESHOLD, std::numeric_limits<int>::max());
    ::mallopt(M_MMAP_MAX, 0);
    for (const Operation& operation : kOperations) {
        add("yardstick: ", operation, kFew);
        add("", operation, kMany);
    }
    add("yardstick: ", kBuilding, kMany);
    add("", kReading, kMany);
    return true;
}();

}  // namespace
