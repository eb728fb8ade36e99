#include "foundation/thread/Port_ThrMutex.h"

#include <benchmark/benchmark.h>

#include <mutex>

#include "foundation/thread/Port_ThrRecursiveLock.h"

// The yardsticks are the standard library's: at most 1.3 times their time while nobody else wants the lock.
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
BENCHMARK(lockAndUnlock<std::mutex>)->Name("yardstick: std::mutex");
BENCHMARK(lockAndUnlock<Port_ThrMutex>);
BENCHMARK(lockAndUnlock<std::recursive_mutex>)->Name("yardstick: std::recursive_mutex");
BENCHMARK(lockAndUnlock<Port_ThrRecursiveLock>);

}  // namespace
