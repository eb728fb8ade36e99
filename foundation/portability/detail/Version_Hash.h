#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/portability/text/Port_String.h"

namespace Port {

// The dated facts of a release file, newest first under each key; among equal dates the one that was
// added first.
class Version_Hash {
public:
    using String = StringBase<char>;

    void AddEntry(std::string_view key, std::int64_t time, const String& value);
    void Empty() { entries_.clear(); }

    String getValue(std::string_view key, std::string_view date) const;
    String getOldestValue(std::string_view key) const;
    std::vector<String> getValueList(std::string_view key) const;

private:
    using Values = std::multimap<std::int64_t, String, std::greater<>>;
    const Values& valuesOf(std::string_view key) const;

    std::map<std::string, Values, std::less<>> entries_;
};

// Reads lines such as "Sat Dec 26 04:33:21 UTC 2026::version=12.1" and leaves out all others. Of facts
// with one date the last line is the newest.
Version_Hash parseReleaseFile(const std::vector<std::string>& lines);

}  // namespace Port
