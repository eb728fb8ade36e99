#include "foundation/thread/Port_ThrMutex.h"

#include <benchmark/benchmark.h>

#include <mutex>

// The yardstick is std::mutex: at most 1.3 times its time while nobody else wants the lock.
namespace {

template <class Lock>
void lockAndUnlock(benchmark::State& state) {
    Lock lock;
    for (auto _ : state) {
        lock.lock();
        benchmark::ClobberMemory();
        lock.unlock();
    }
}
BENCHMARK(lockAndUnlock<Port_ThrMutex>);
BENCHMARK(lockAndUnlock<std::mutex>);

}  // namespace
