#pragma once

#include <cstdint>

#include "foundation/portability/components/CommonI_IRefCount.h"
#include "foundation/portability/messages/UtilI_IStringContainer.h"
#include "foundation/portability/text/Port_String.h"

// How often each program of the installation was started by this user, and how it ended. The components are
// in the library "libRunMetrics"; programs use them through Port::RunStats.
namespace UtilI {

// How a run ended that didn't finish normally.
enum class IRunStatisticsErrorCode : std::uint32_t {
    Error = 0,
    Fatal = 1,
    Internal = 2,
    Exception = 3,
    Core = 4
};

// Counts runs. `program` is the name of the executable without folder and extension. The answer is whether
// the count has been stored; where the user has no place for it, or other processes keep it for seconds, it
// is not.
class DORVEL_API IRunStatisticsWriter : public CitI::IInterface {
public:
    static constexpr Port::DUID InterfaceId{"{0F421880-0FA0-4E0C-824B-E20551841313}"};
    static constexpr Port::DUID ClassId{"{01D5D03E-A574-4B84-8D20-5BE514653D3B}"};

    virtual bool RecordStart(const Port::StringBase<char>& program) = 0;
    // A process reports one end for each stored start; further ones aren't counted.
    virtual bool RecordFinish(const Port::StringBase<char>& program) = 0;
    virtual bool RecordError(const Port::StringBase<char>& program, IRunStatisticsErrorCode code) = 0;
    virtual bool RemoveProgram(const Port::StringBase<char>& program) = 0;
    virtual bool RemoveAll() = 0;
};

// Answers what was counted; 0 for an unknown program. All operations answer true.
class DORVEL_API IRunStatisticsReader : public CitI::IInterface {
public:
    static constexpr Port::DUID InterfaceId{"{7EF520BA-4772-406D-856B-BFAA9E10CA92}"};
    static constexpr Port::DUID ClassId{"{550D4D35-82BD-44D2-A5BD-61F83CDD014D}"};
    using Names = CommonI::RefCountPtr<IStringContainer>;

    // Writes a table in HTML with a row for each program into `report`, or leaves that alone when there is
    // none.
    virtual bool GetReport(Port::StringBase<char>& report) = 0;
    // Puts the names into the list that `names` points to, in place of what it holds; where `names` is empty,
    // it gets a new list.
    virtual bool GetProgramNames(Names& names) = 0;
    virtual bool GetStartCount(const Port::StringBase<char>& program, std::int32_t& count) = 0;
    virtual bool GetFinishCount(const Port::StringBase<char>& program, std::int32_t& count) = 0;
    virtual bool GetErrorCount(const Port::StringBase<char>& program, IRunStatisticsErrorCode code,
                               std::int32_t& count) = 0;
};

}  // namespace UtilI
