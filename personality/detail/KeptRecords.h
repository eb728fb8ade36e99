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
        const Port_ThrGuard guard(mutex_);
        const auto found = records_.find(key);
        return found == records_.end() ? nullptr : found->second;
    }
    Pointer keep(const std::string& key, const Pointer& record) {
        const Port_ThrGuard guard(mutex_);
        return records_.emplace(key, record).first->second;
    }

private:
    mutable Port_ThrMutex mutex_;
    std::map<std::string, Pointer> records_;
};
