#include "components/msgdispatch/Port_XmlErrHandler.h"

#include <algorithm>

#include "foundation/portability/messages/Port_MsgManData.h"

namespace {

// What the name of a file tells of it.
constexpr struct {
    const char* part;
    const char* warning;
} kFiles[] = {
    {".dmsg", "The message file \"%s\" is corrupt, therefore all message will be marked as new.\n"},
    {".filter",
     "The message filter file \"%s\" is corrupt, therefore messages will not be filtered. To resolve this "
     "issue, please remove the corrupt file from your project directory and recreate your filters.\n"},
    {"", "The data file <%s> is corrupt.\n"},
};

}  // namespace

void warnOfDamagedXml(const std::string& path, int line) {
    const auto file =
        std::ranges::find_if(kFiles, [&](const auto& row) { return path.find(row.part) != path.npos; });
    PORT_MESSAGE("UtilitiesC").issueWarning(file->warning, path + ':' + std::to_string(line));
}
