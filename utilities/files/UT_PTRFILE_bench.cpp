// Reads a million objects and more that point at each other, beside reading the same numbers alone. Twice the
// objects take twice the work, and a little more time where they outgrow the processor's caches.
#include <benchmark/benchmark.h>

#include <vector>

#include "foundation/portability/files/Port_File.h"
#include "tests/support/TestFolder.h"
#include "utilities/files/UT_PTRFILE.h"

namespace {

constexpr int kObjects = 2'000'000;

struct Object {
    void* next;
    void* partner;  // far away
};

// Each object leaves three numbers: its own, that of the next one in a ring, and that of its
// partner. 7919 shares no factor with the counts used here, so each object is the partner of
// exactly one. With 500,000 objects, object 100 gets 791,900 % 500,000 = 291,900.
void write(const std::string& path, std::size_t count) {
    std::vector<Object> objects(count);
    UT_PTRFILE file(Port::Stream::Write);
    Port::File::open(path, &file, true);
    for (std::size_t i = 0; i < count; ++i) {
        for (const std::size_t other : {i, (i + 1) % count, i * 7919 % count}) file.writeptr(&objects[other]);
    }
}

void readNumbers(benchmark::State& state) {
    const platform::TestFolder folder;
    write(folder / "file", kObjects);
    for (auto _ : state) {
        Port::Stream* const file = Port::File::open(folder / "file", Port::Stream::Read, false);
        // Three numbers per object make 6,000,000 reads, as many as readObjects does at its
        // largest count.
        for (int i = 0; i < 3 * kObjects; ++i) benchmark::DoNotOptimize(file->readuint32());
        Port::File::close(file);
    }
}
BENCHMARK(readNumbers)->Name("yardstick: read the numbers alone");

void writeObjects(benchmark::State& state) {
    const platform::TestFolder folder;
    for (auto _ : state) write(folder / "file", static_cast<std::size_t>(state.range()));
}
BENCHMARK(writeObjects)->Arg(kObjects / 4)->Arg(kObjects / 2)->Arg(kObjects);

void readObjects(benchmark::State& state) {
    const platform::TestFolder folder;
    const auto count = static_cast<std::size_t>(state.range());
    write(folder / "file", count);
    for (auto _ : state) {
        std::vector<Object> objects(count);
        // Each pass needs a fresh reader, because a number that is registered again for another
        // object ends the process.
        UT_PTRFILE file(Port::Stream::Read);
        Port::File::open(folder / "file", &file, false);
        for (Object& object : objects) {
            void* number;
            file.readptr(number);
            file.registerptr(number, &object);
            for (void** field : {&object.next, &object.partner}) {
                file.readptr(*field);
                // The field already holds the number just read. Except for the last object, whose
                // next is the first, `next` names an object that is not registered yet, so the
                // field waits until it is.
                file.fixptr(field);
            }
        }
        if (file.checkptrs()) state.SkipWithError("objects are missing");
    }
}
BENCHMARK(readObjects)->Arg(kObjects / 4)->Arg(kObjects / 2)->Arg(kObjects);

}  // namespace
