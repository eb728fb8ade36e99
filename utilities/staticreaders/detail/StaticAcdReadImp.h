#pragma once

#include <optional>
#include <string>

#include "foundation/thread/Port_ThrRecursiveLock.h"
#include "utilities/staticreaders/Sfp_ACD.h"
#include "utilities/staticreaders/detail/AcdParser.h"

// One keyed data file with what was read in front of it and behind it. All readers that share it use it
// under its lock.
class StaticAcdReadImp {
public:
    using KeyList = const char* const*;  // ends with a null, or is null itself

    // See StaticAcdRead. Without a file name the object stays invalid.
    StaticAcdReadImp(const char* file, const std::string& compareName, KeyList searchKeys, bool quiet,
                     bool deferred);

    static SearchKeys searchKeysOf(KeyList list);

    bool readFile(const char* path);
    bool decode();
    void dump(const char* file) const;

    Port_ThrRecursiveLock& lock() const { return lock_; }
    bool isValid() const { return valid_; }
    bool isLoaded() const { return source_ && !source_->isEmpty(); }
    const std::string& name() const { return name_; }
    const std::string& location() const { return location_; }
    const std::string& compareName() const { return compareName_; }
    const SearchKeys& searchKeys() const { return searchKeys_; }
    short givenSearchKeys() const { return givenSearchKeys_; }
    Sfp_ACD::Table& entries() { return entries_; }

private:
    struct Lock : Port_ThrRecursiveLock {
        Lock() = default;
        Lock(const Lock&) {}  // a copied file has its own
    };

    bool loadOverride(const char* path);
    bool loadMainFile(bool required);

    mutable Lock lock_;
    std::string name_;
    std::string location_;
    std::string compareName_;
    SearchKeys searchKeys_;
    short givenSearchKeys_ = 1;
    std::optional<AcdSource> source_;  // until it is parsed
    Sfp_ACD::Table entries_;
    bool valid_ = false;
};
