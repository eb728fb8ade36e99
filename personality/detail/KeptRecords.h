#pragma once

#include <map>
#include <memory>
#include <string>

#include "foundation/thread/Port_ThrGuard.h"
#include "foundation/thread/Port_ThrMutex.h"

// Records that were read once and stay for the rest of the process. For any thread; the first record that
// is kept under a key is that of all.
template <class Record>
class KeptRecords {
public:
    using Pointer = std::shared_ptr<const Record>;

    Pointer find(const std::string& key) const {
        const Port_ThrGuard guard(kept_.mutex);
        const auto found = kept_.records.find(key);
        return found == kept_.records.end() ? nullptr : found->second;
    }
    Pointer keep(const std::string& key, const Pointer& record) {
        const Port_ThrGuard guard(kept_.mutex);
        return kept_.records.emplace(key, record).first->second;
    }

private:
    struct Kept {
        Port_ThrMutex mutex;
        std::map<std::string, Pointer> records;
    };
    // Never destroyed: other threads may still ask while the process ends.
    Kept& kept_ = *new Kept;
};
