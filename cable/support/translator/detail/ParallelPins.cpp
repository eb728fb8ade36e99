#include "cable/support/translator/detail/ParallelPins.h"

#include <set>

#include "platform/bytes/Letters.h"

namespace translator {

void ParallelPins::readMap(SvfTokenizer& tokens, Report& report) {
    directions_.clear();
    std::set<std::string> names;
    tokens.expect('(');
    while (!tokens.take(')')) {
        const std::string direction = tokens.token();
        const bool isDirection = direction == "in" || direction == "out" || direction == "inout";
        if (!isDirection || !tokens.comesWord()) report.error("Unknown/outdated PIOMAP data format");
        if (const auto [name, isNew] = names.insert(tokens.token()); !isNew) {
            report.warning("[%s] already defined", *name);
            report.error("Invalid PIOMAP data");
        }
        directions_.push_back(direction);
    }
    tokens.expect(';');
}

void ParallelPins::readLevels(SvfTokenizer& tokens, Report& report) const {
    constexpr std::string_view kDriven = "HLZ", kDetected = "UDX";
    if (directions_.empty()) {
        report.warning("No PIOMAP defined; skipping data");
        return tokens.skipStatement();
    }
    tokens.expect('(');
    std::size_t pin = 0;
    for (char level; (level = platform::upper(tokens.character())) != ')'; ++pin) {
        const bool isDriven = kDriven.find(level) != kDriven.npos;
        if (!isDriven && kDetected.find(level) == kDetected.npos) report.error("Unexpected PIO char");
        if (pin == directions_.size()) report.error("PIO char count != count in last PIOMAP (%ld)", pin);
        if (!isDriven && directions_[pin] == "in") report.error("Incorrect input pin data");
        if (isDriven && directions_[pin] == "out") report.error("Incorrect output pin data");
    }
    tokens.expect(';');
}

}  // namespace translator
