#include <cstdio>

#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/components/CitP_TFactory.h"
#include "foundation/portability/process/UtilI_IRunStatistics.h"

namespace {

// Says on standard error what it is told.
class Writer final : public CommonI::TComponent<UtilI::IRunStatisticsWriter> {
public:
    bool RecordStart(const Port::StringBase<char>& program) override { return say("start", program, -1); }
    bool RecordFinish(const Port::StringBase<char>& program) override { return say("finish", program, -1); }
    bool RecordError(const Port::StringBase<char>& program, UtilI::IRunStatisticsErrorCode code) override {
        return say("error", program, static_cast<int>(code));
    }
    bool RemoveProgram(const Port::StringBase<char>&) override { return false; }
    bool RemoveAll() override { return false; }

private:
    static bool say(const char* what, const Port::StringBase<char>& program, int code) {
        return std::fprintf(stderr, "%s %s %d\n", what, program.c_str(), code) > 0;
    }
};

}  // namespace

extern "C" DORVEL_API std::uint64_t InstFactoryEntry() {
    CitP::TFactory<Writer>::Register();
    return 1;
}
