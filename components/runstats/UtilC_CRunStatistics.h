/*
 * Two components over the statistics file, one that counts and one that answers questions. Each
 * object has a RunStatsFile of its own, which settles its path when the component is made. A
 * reader keeps no table between calls, so it sees what the writers of any process have stored by
 * then.
 */
#pragma once

#include "components/runstats/RunStatsFile.h"
#include "foundation/portability/components/CommonI_TRefCountHelper.h"
#include "foundation/portability/process/UtilI_IRunStatistics.h"

namespace UtilC {

class CRunStatisticsWriter final : public CommonI::TComponent<UtilI::IRunStatisticsWriter> {
public:
    bool RecordStart(const Port::StringBase<char>& program) override;
    // False also when no start is on record for this process, as after a finish or error already
    // reported.
    bool RecordFinish(const Port::StringBase<char>& program) override;
    bool RecordError(const Port::StringBase<char>& program, UtilI::IRunStatisticsErrorCode code) override;
    bool RemoveProgram(const Port::StringBase<char>& program) override;
    bool RemoveAll() override;

private:
    RunStatsFile file_;
};

class CRunStatisticsReader final : public CommonI::TComponent<UtilI::IRunStatisticsReader> {
public:
    bool GetReport(Port::StringBase<char>& report) override;
    bool GetProgramNames(Names& names) override;
    bool GetStartCount(const Port::StringBase<char>& program, std::int32_t& count) override;
    bool GetFinishCount(const Port::StringBase<char>& program, std::int32_t& count) override;
    bool GetErrorCount(const Port::StringBase<char>& program, UtilI::IRunStatisticsErrorCode code,
                       std::int32_t& count) override;

private:
    // A file that can't be read counts as an empty one, so the reader reports zeros instead of
    // failing.
    RunStatsTable table() const { return file_.read().value_or(RunStatsTable()); }

    RunStatsFile file_;
};

}  // namespace UtilC
