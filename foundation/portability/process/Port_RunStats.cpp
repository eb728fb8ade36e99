/*
 * Tells an optional statistics writer, made by the component factory, that the program starts or
 * ends. The three public functions differ only in the writer's method they hand to tellWriter,
 * which checks the switch, loads the library and creates a writer for this one call. When the
 * library can't be loaded the switch goes off, so later calls return at once and don't try again.
 */
#include "foundation/portability/process/Port_RunStats.h"

#include <atomic>

#include "foundation/portability/components/CitP_Factory.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/files/Port_File.h"

namespace Port::RunStats {
namespace {

using Writer = UtilI::IRunStatisticsWriter;

std::atomic<bool>& enabled() {
    // The environment is read only once, at the first call; changing the variable after that has
    // no effect.
    static std::atomic<bool> enabled = !Port_Env::GetEnv("DORVEL_RUNSTATS_OFF");
    return enabled;
}

StringBase<char> programName() {
    const std::string file(File::get_exe_filename().GetTail());
    // Cuts off the last extension: "tool.exe" becomes "tool". Without a dot, rfind gives npos and
    // the whole name stays.
    return file.substr(0, file.rfind('.'));
}

void tellWriter(auto tell) {
    if (!enabled()) return;
    if (!CitP::Factory::LoadLibraryFactory("libRunMetrics", CitP::Factory::Optional)) {
        enabled() = false;
    } else if (const auto writer = CitP::Factory::CreateInstanceRef(Writer::ClassId).query<Writer>()) {
        tell(*writer, programName());
    }
}

}  // namespace

void Start() {
    tellWriter([](Writer& writer, const auto& program) { writer.RecordStart(program); });
}

void Record() {
    tellWriter([](Writer& writer, const auto& program) { writer.RecordFinish(program); });
}

void RecordWithError(UtilI::IRunStatisticsErrorCode code) {
    tellWriter([=](Writer& writer, const auto& program) { writer.RecordError(program, code); });
}

}  // namespace Port::RunStats
