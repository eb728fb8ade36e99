/*
 * Measures what a warning costs on its way through the dispatcher: bare, with a log that has
 * grown, and with many filters, besides the reading of a large catalogue. Dispatcher swaps a fresh
 * component in for the installed one for the length of a benchmark, with a manager that discards
 * the text, so the time is the dispatcher's own. The catalogue is put on the search path before
 * the benchmarks start.
 */
#include "components/msgdispatch/UtilC_CMessageDispatcher.h"

#include <benchmark/benchmark.h>

#include <cstdio>
#include <cstdlib>
#include <string>

#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "tests/support/TestFolder.h"

// Warnings through the dispatcher, one for each turn, beside a line printed to nowhere.
namespace {

// Has a catalogue for the application "Bench" in the installation.
struct Catalogue {
    Catalogue() {
        folder.write("msg/usenglish/Bench.msg",
                     "7\nFile %s has no line %d.\nDatei !%1! hat keine Zeile !%2!.\n;;\n");
        // Put in front of the installation's own folders; DORVEL must be set, since its value is
        // appended.
        setenv("DORVEL", (folder.path() + ';' + getenv("DORVEL")).c_str(), 1);
    }
    platform::TestFolder folder;
};
const Catalogue catalogue;

class SilentManager : public Port_MsgManDefault {
public:
    SilentManager() : Port_MsgManDefault(nullptr) {}
    // Takes the message and does nothing, so that formatting and output aren't measured.
    void msgWarning(const Origin&, const char*, Arguments) override {}
};

// A dispatcher of its own in place of the process's.
class Dispatcher {
public:
    Dispatcher() {
        component_->removeMsgMan(component_->getDefaultMsgMan());
        component_->addMsgMan(&manager_);
        // warn goes to the installed dispatcher, so this one must be installed.
        Port_MsgDispatcher::initialize(component_.get());
    }
    ~Dispatcher() { Port_MsgDispatcher::initialize(usual_.get()); }

private:
    // Declared first so that it is destroyed last: the component holds its plain pointer.
    SilentManager manager_;
    const CommonI::RefCountPtr<UtilI::IMessageDispatcher> usual_ = Port_MsgDispatcher::installed();
    const CommonI::RefCountPtr<UtilI::IMessageDispatcher> component_ =
        CommonI::RefCountPtr<UtilI::IMessageDispatcher>::Adopt(new UtilC::CMessageDispatcher);
};

void warn(int number) { PORT_MESSAGE("Bench").issueWarning("File %s has no line %d.", "a.txt", number); }

void yardstickFprintf(benchmark::State& state) {
    std::FILE* const nowhere = std::fopen("/dev/null", "w");
    int number = 0;
    for (auto _ : state) {
        std::fprintf(nowhere, "File %s has no line %d.\n", "a.txt", ++number);
        // Sends each line off at once instead of filling a buffer.
        std::fflush(nowhere);
    }
    std::fclose(nowhere);
}
BENCHMARK(yardstickFprintf);

void Warning(benchmark::State& state) {
    const Dispatcher dispatcher;
    int number = 0;
    for (auto _ : state) warn(++number);
}
BENCHMARK(Warning);

// The range is the number of messages that were logged before.
void LoggedWarning(benchmark::State& state) {
    const platform::TestFolder folder;
    const Dispatcher dispatcher;
    Port_MsgDispatcher::turnOnXmlMsg((folder / "log").c_str());
    for (int i = 0; i < state.range(0); ++i) warn(i);
    int number = 0;
    for (auto _ : state) warn(++number);
}
// The fixed number of turns lets both runs add the same 100,000 messages, so that they differ just
// in the length of the log before.
BENCHMARK(LoggedWarning)->Arg(0)->Arg(1'000'000)->Iterations(100'000);

// The range is the number of filters for other messages.
void FilteredWarning(benchmark::State& state) {
    std::string filters = "<filters>";
    for (int i = 0; i < state.range(0); ++i) {
        // warn issues message 7, so this filter would match; a range of 10 thus gives nine
        // filters.
        if (i != 7)
            filters +=
                "<filter task=\"app\" file=\"Bench\" type=\"warning\" num=\"" + std::to_string(i) + "\"/>";
    }
    const platform::TestFolder folder;
    const Dispatcher dispatcher;
    Port_MsgDispatcher::turnOnFiltering(folder.write("a.filter", filters + "</filters>").c_str(), "app");
    int number = 0;
    for (auto _ : state) warn(++number);
}
BENCHMARK(FilteredWarning)->Arg(10)->Arg(10'000);

void CatalogueOf10000Messages(benchmark::State& state) {
    std::string text = "MSG_BY_NUM\n";
    for (int i = 0; i < 10'000; ++i) {
        const std::string number = std::to_string(i);
        text += number + "\nFile %s has no line " + number +
                " of %d.\\n\nDatei !%1! hat keine Zeile !%2!.\\n\n;;\n";
    }
    for (auto _ : state) {
        // A new one for each turn, so that reading starts from nothing.
        Port_SsInfo catalogue;
        int badLine = 0;
        benchmark::DoNotOptimize(catalogue.read(text, badLine));
    }
}
BENCHMARK(CatalogueOf10000Messages)->Unit(benchmark::kMillisecond);

}  // namespace
