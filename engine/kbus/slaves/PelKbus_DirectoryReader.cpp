/*
 * Looks up the line of a CSV directory that fits a slave type and driver version. The header is
 * parsed first, because it tells in which columns the type and the version range stand. The lines
 * are then tried from the top, and the first that fits is copied into the result by column name.
 */
#include "engine/kbus/slaves/PelKbus_DirectoryReader.h"

#include <algorithm>
#include <optional>
#include <string_view>

#include "engine/kbus/detail/Abort.h"
#include "engine/kbus/detail/CsvFile.h"
#include "engine/util/Pel_Util.h"
#include "platform/bytes/Letters.h"

namespace PelRT {
namespace {

struct Header {
    Fields names;
    // Places of the columns that choose a line.
    std::size_t slaveType, lowestVersion, highestVersion;

    // A line needs more fields than this number before its three key columns can be read.
    std::size_t lastKey() const { return std::max({slaveType, lowestVersion, highestVersion}); }
};

// Works on its own copy of the line, which it lowers in place. A name that isn't found gets the
// place names.size(), so one look at the largest place shows whether any of the three is missing:
// with five columns the valid places are 0 to 4, and 5 means missing.
std::optional<Header> parseHeader(std::string line) {
    constexpr std::size_t kFewestColumns = 5;
    std::ranges::transform(line, line.begin(), platform::lower<char>);
    const Fields names = fieldsOf(line);
    const auto placeOf = [&](std::string_view name) {
        return static_cast<std::size_t>(std::ranges::find(names, name, Pel_Util::trimWhitespace) -
                                        names.begin());
    };
    Header header{names, placeOf("slave_type"), placeOf("pel_drv_ver_min"), placeOf("pel_drv_ver_max")};
    if (names.size() < kFewestColumns || header.lastKey() == names.size()) return std::nullopt;
    return header;
}

bool isLineFor(const Header& header, const Fields& fields, std::int32_t slaveType, std::int32_t version) {
    constexpr int kAnyBase = 0;
    const auto number = [&](std::size_t column) { return leadingInteger(fields[column], kAnyBase); };
    // The field count has to be tested first, since number() indexes without a check. Both ends of
    // the version range are included.
    return fields.size() > header.lastKey() && number(header.slaveType) == slaveType &&
           number(header.lowestVersion) <= version && version <= number(header.highestVersion);
}

}  // namespace

bool PelKbus_DirectoryReader::getEntry(std::uint32_t session, const std::string& fileName,
                                       std::uint32_t slaveType, std::uint32_t driverVersion,
                                       TextMap& result) {
    const auto lines = linesOfFile(fileName);
    if (!lines) abortCall(session, "Unable to open " + fileName);
    const std::optional<Header> header = parseHeader(lines->front());
    if (!header) abortCall(session, "Unable to parse header of CSV file: " + fileName);

    for (auto line = lines->begin() + 1; line != lines->end(); ++line) {
        const Fields fields = fieldsOf(*line);
        if (!isLineFor(*header, fields, static_cast<std::int32_t>(slaveType),
                       static_cast<std::int32_t>(driverVersion))) {
            continue;
        }
        // Of two columns with one name the left one counts.
        for (std::size_t column = std::min(header->names.size(), fields.size()); column-- > 0;) {
            // A line shorter than the header leaves its last columns without an entry: with six
            // names and four fields, columns 3 to 0 are stored. Fields beyond the header are
            // dropped.
            result[header->names[column]] = fields[column];
        }
        return true;
    }
    return false;
}

}  // namespace PelRT
