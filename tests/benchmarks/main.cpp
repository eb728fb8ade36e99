// The program around the benchmarks of every folder. It tells of each how many times as long as its yardstick
// it took. A yardstick is a benchmark whose name begins with that word; it measures those that follow it, up
// to the next one. Where there are several in a row, the one with the same arguments counts.
#include <benchmark/benchmark.h>

#include <cstdio>
#include <map>
#include <string>

namespace {

class Reporter : public benchmark::ConsoleReporter {
public:
    Reporter() : ConsoleReporter(OO_None) {}

    // The machine is not what counts.
    bool ReportContext(const Context& context) override {
        name_field_width_ = context.name_field_width;
        return true;
    }

    void ReportRuns(const std::vector<Run>& runs) override {
        std::vector<Run> shown = runs;
        for (Run& run : shown) {
            const bool isSpread = run.aggregate_name == "stddev" || run.aggregate_name == "cv";
            if (run.error_occurred || isSpread) continue;
            if (isYardstick(run)) {
                remember(run);
            } else {
                compare(run);
            }
        }
        ConsoleReporter::ReportRuns(shown);
    }

private:
    static bool isYardstick(const Run& run) { return run.run_name.function_name.starts_with("yardstick"); }

    // Seconds of one round.
    static double timeOf(const Run& run) {
        const bool byTheClock = !run.run_name.time_type.empty();
        const double time = byTheClock ? run.GetAdjustedRealTime() : run.GetAdjustedCPUTime();
        return time / benchmark::GetTimeUnitMultiplier(run.time_unit);
    }

    void remember(const Run& run) {
        if (measured_) yardsticks_.clear();
        measured_ = false;
        Yardsticks& yardsticks = yardsticks_[run.aggregate_name];
        yardsticks.byArguments[run.run_name.args] = yardsticks.last = timeOf(run);
    }

    void compare(Run& run) {
        measured_ = true;
        if (yardsticks_.empty()) return;
        const auto& [byArguments, last] = yardsticks_[run.aggregate_name];
        const auto same = byArguments.find(run.run_name.args);
        char ratio[40];
        std::snprintf(ratio, sizeof ratio, "%.2f x yardstick",
                      timeOf(run) / (same == byArguments.end() ? last : same->second));
        run.report_label += (run.report_label.empty() ? "" : ", ") + std::string(ratio);
    }

    // How long the present yardsticks took.
    struct Yardsticks {
        std::map<std::string, double> byArguments;
        double last = 0;
    };
    std::map<std::string, Yardsticks> yardsticks_;  // by what was made of repeated runs, such as their median
    bool measured_ = false;
};

}  // namespace

int main(int argc, char** argv) {
    benchmark::Initialize(&argc, argv);
    if (benchmark::ReportUnrecognizedArguments(argc, argv)) return 1;
    Reporter reporter;
    benchmark::RunSpecifiedBenchmarks(&reporter);
    benchmark::Shutdown();
}
