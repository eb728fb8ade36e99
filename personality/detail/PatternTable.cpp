#include "personality/detail/PatternTable.h"

#include <map>

#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/files/Port_PathList.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/thread/Port_ThrGuard.h"
#include "foundation/thread/Port_ThrMutex.h"

namespace {

using Expressions = std::map<std::string, std::shared_ptr<const Port_Regexp>>;

Expressions readFiles() {
    Expressions expressions;
    for (const auto& installation : Port::DorvelPath::GetInstance()) {
        const std::string path = std::string(installation) + "/data/patternfile";
        Port::Stream* const file = Port::File::open(path, Port::Stream::Read, false);
        if (!file) continue;
        Port::StringBase<char> text;
        while (text.ReadLine(file)) {
            const std::string line(text);
            const std::size_t equals = line.find('=');
            if (equals == line.npos) continue;
            expressions.emplace(line.substr(equals + 1),
                                std::make_shared<const Port_Regexp>(line.substr(0, equals)));
        }
        if (!Port::File::close(file)) {
            PORT_MESSAGE("DeviceTraits").issueFatal(91, "Unable to read all of %s.\n", path);
        }
    }
    return expressions;
}

struct Table {
    Port_ThrMutex mutex;
    Expressions expressions = readFiles();
};

// Never destroyed: other threads may still ask while the process ends.
Table& table() {
    static auto& table = *new Table;
    return table;
}

}  // namespace

std::vector<PatternTable::Row> PatternTable::rows() {
    const Port_ThrGuard guard(table().mutex);
    std::vector<Row> rows;
    for (const auto& [module, expression] : table().expressions) rows.push_back({module, expression});
    return rows;
}

void PatternTable::learn(const Row& row) {
    const Port_ThrGuard guard(table().mutex);
    table().expressions[row.module] = row.expression;
}
