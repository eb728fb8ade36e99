#pragma once

#include <deque>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "tools/netlist/database/objects/RN_PROPERTY.h"

class PM_SPEC;
class Rnl_PropMap;

enum Rnl_PropFiltStatus {
    PROPFILT_MISSING = 0,
    PROPFILT_LOAD_ERROR = 1,
    PROPFILT_OPEN_ERROR = 2,
    PROPFILT_OK = 3,
};

// A value as the external netlist and the database have it; or a name in an included file, and the name that
// it stands for.
struct Rnl_PropFiltData {
    std::string external;
    std::string internal;
};
using Rnl_PropFiltDataArray = std::vector<Rnl_PropFiltData>;

// Translates properties between the names, types and values of an external netlist and those of the database,
// by the rules of filter files; docs/netlists.md has their language.
//
//     Rnl_PropFiltStatus status;
//     Rnl_PropFilter filter("import.filter", &status, nullptr, Rnl_PropFilter::EXTERNAL_TO_RNL);
//     RN_PROPERTY* translated;
//     const bool replaces = filter.map_prop(property, translated);
//
// One thread at a time uses all filters.
class DORVEL_API Rnl_PropFilter {
public:
    enum Direction { EXTERNAL_TO_RNL = 0, RNL_TO_EXTERNAL = 1 };

    // Reads the file, unless that is null. The module, which may be null, is borrowed.
    Rnl_PropFilter(const char* file, Rnl_PropFiltStatus* status, PM_SPEC* module, Direction direction);
    virtual ~Rnl_PropFilter();
    Rnl_PropFilter(const Rnl_PropFilter&) = delete;
    Rnl_PropFilter& operator=(const Rnl_PropFilter&) = delete;

    // Adds the rules of a file and then of those that it includes. A name that is no file as it stands is one
    // of the module's data files; when it isn't that either, the process ends with 2.
    //
    // Messages tell of other faults, and the status of the last one; success leaves it alone. The rules
    // before a fault stay.
    void add_file(const char* file, Rnl_PropFiltStatus* status);

    // `result` becomes the translation, which the caller deletes, or null when there is none. The answer is
    // whether it is meant to replace a property of the same name. A rule that can't take a value of this type
    // ends the process.
    bool map_prop(const RN_PROPERTY* property, RN_PROPERTY*& result) const;

    void dump(Port::Stream& out) const;

    // The parser calls these for the two statements of a filter file. Lists and `exclusive` may be null.
    void add_filter_file(const char* file, const Rnl_PropFiltDataArray* definitions);
    void begin_filter(const char* ext_name, const char* ext_type, const char* int_name, const char* int_type,
                      const Rnl_PropFiltDataArray* values, const char* exclusive, const char* replace);

private:
    struct File {
        std::string name;
        Rnl_PropFiltDataArray definitions = {};   // also those of the files that lead to it
        std::vector<std::string> includers = {};  // the paths of those files
    };
    // The name in capitals, and the type, of the properties that a rule takes.
    using Key = std::pair<std::string, RN_PROP_TYPE>;

    static Key keyOf(const char* name, RN_PROP_TYPE type);
    std::string locate(const std::string& name) const;
    bool includesItself(const std::string& path);
    Rnl_PropFiltStatus readCurrentFile();
    void addRule(std::unique_ptr<Rnl_PropMap> rule);

    const Direction direction_;
    std::unique_ptr<PM_SPEC> ownModule_;
    const PM_SPEC* module_;
    std::map<Key, std::vector<std::unique_ptr<Rnl_PropMap>>> rules_;
    File current_;
    std::deque<File> unread_;
    std::set<std::string> circular_;  // the paths of files that have been found to include themselves
};
