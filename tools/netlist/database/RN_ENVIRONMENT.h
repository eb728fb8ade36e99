#pragma once

#include <memory>

#include "tools/netlist/database/Declarations.h"
#include "tools/netlist/database/RN_STATUS.h"
#include "utilities/containers/UT_BLIST.h"

class PM_SPEC;
class UT_NCH_CACHE;

using BLISTS_ITER_RN_DESIGN = BlockListIteratorOf<RN_DESIGN, UT_BLISTS>;
using BLISTS_ITER_RN_LIBRARY = BlockListIteratorOf<RN_LIBRARY, UT_BLISTS>;

// What a caller expects of a design. Both kinds grow alike.
enum RN_DESIGN_SIZE : std::uint32_t { RN_SMALL_DESIGN = 0, RN_LARGE_DESIGN = 1 };

enum RN_FILE_TYPE : std::uint8_t {
    RN_DESIGN_FILE = 0,
    RN_LIBRARY_FILE = 1,
    RN_CUT_FILE = 255,  // one that ends before it says what it is
};

// The environment that exists, or null.
extern DORVEL_API RN_ENVIRONMENT* rn_env;

// The root of the netlist database: it owns the designs and libraries, keeps their names and reports what
// goes wrong. There is one at a time, before any other object, and one thread at a time uses it and all that
// is in it.
//
//     RN_ENVIRONMENT environment;
//     UT_PTRFILE file(Port::Stream::Read);
//     Port::File::open("counter.rnl", &file, false);
//     RN_DESIGN* design = environment.create_design(&file, false);
class DORVEL_API RN_ENVIRONMENT {
public:
    // A function that is called in place of the messages; `unit` and `line` say where in the library the
    // status arose.
    using StatusHandler = void (*)(RN_STATUS code, const char* unit, int line);
    static constexpr std::uint8_t kDefaultIndent = 3;

    // A given cache is borrowed, and must be one that keeps copies of its texts. Without one, names may have
    // 65535 characters.
    explicit RN_ENVIRONMENT(UT_NCH_CACHE* cache = nullptr, StatusHandler handler = nullptr);
    ~RN_ENVIRONMENT();
    RN_ENVIRONMENT(const RN_ENVIRONMENT&) = delete;
    RN_ENVIRONMENT& operator=(const RN_ENVIRONMENT&) = delete;
    // Makes an environment, which the caller deletes; null when memory has run out.
    static RN_ENVIRONMENT* BuildMe();
    static RN_ENVIRONMENT* GetInstance() { return rn_env; }

    UT_NCH_CACHE* get_namecache() const { return names_; }
    // For the end of a run: gives up the whole model without visiting it. Afterwards the environment can only
    // be destroyed.
    void flush_memory();

    // Status.

    // The worst status so far: the first code of the most severe class that was reported.
    RN_STATUS get_status() const { return status_; }
    // Records a status and reports it. RN_STATUS.h says which ones end the process.
    void set_status(RN_STATUS code, const char* unit, int line);
    // Reports the recorded status again.
    void check_status(const char* unit, int line) const;
    static void dflt_status_handler(RN_STATUS code, const char* unit, int line);

    // Designs. Those that belong to libraries are not among them.

    RN_DESIGN* create_design(const char* name, RN_DESIGN_SIZE size);
    bool delete_design(RN_DESIGN* design);
    // The first one of this name; null finds one without a name.
    RN_DESIGN* find_design(const char* name, bool case_sensitive);
    std::uint32_t get_design_count() const { return designs_.get_count(); }
    void create_design_iter(BLISTS_ITER_RN_DESIGN*& iterator);
    static void delete_design_iter(BLISTS_ITER_RN_DESIGN* iterator) { delete iterator; }

    // Libraries.

    RN_LIBRARY* create_library(const char* name, bool case_sense);
    bool delete_library(RN_LIBRARY* library);
    RN_LIBRARY* find_library(const char* name);  // with regard to case
    std::uint32_t get_library_count() const { return libraries_.get_count(); }
    void create_library_iter(BLISTS_ITER_RN_LIBRARY*& iterator);
    static void delete_library_iter(BLISTS_ITER_RN_LIBRARY* iterator) { delete iterator; }
    // Gives `into` each name of `from` that it lacks, as an alias or as a copy of the design. Of two designs
    // whose names differ only in case, a library that doesn't regard it gets the first, with RN_BAD_NAME.
    void merge_libs(RN_LIBRARY* into, RN_LIBRARY* from);
    // Reads the library files of this name that the module has, its friends, and all modules in common, and
    // merges them into the first. Null when there is none; one that can't be read ends the process.
    RN_LIBRARY* build_library(const PM_SPEC* module, const char* name);

    // Files, which the caller opens and closes; they are read and written where they stand.
    //
    // A damaged or cut file is RN_INVALID_DATA: where a handler returns from that, the answer is null and
    // nothing of the file is left. What is no netlist, one of a later version or of the other type, and a
    // design whose names don't fit their check value end the process.

    // With `top_only` just the design's name and properties, if the file is of version 2.11 or later.
    RN_DESIGN* create_design(UT_PTRFILE* file, bool top_only);
    RN_LIBRARY* create_library(UT_PTRFILE* file);
    // False, with the status RN_WRITE_FAILED, when not everything reached the file. A library in which two
    // designs have one name, as set_case_sense() lets names be compared, is refused with RN_BAD_NAME.
    bool write_design(UT_PTRFILE* file, RN_DESIGN* design);
    bool write_library(UT_PTRFILE* file, RN_LIBRARY* library);
    // Tell whether a file is a netlist, and of which type. Both go back to the start of the file.
    static bool is_rnl_file(Port::Stream* stream);
    RN_FILE_TYPE get_file_type(UT_PTRFILE* file);
    // The minor version of the file that was read last; -1 before the first.
    int get_read_minorver() const { return readMinorVersion_; }

    // Dumps. Every object prints itself behind `level` times the increment of blanks.

    std::uint8_t get_indent_incr() const { return indent_; }
    void set_indent_incr(std::uint8_t blanks) { indent_ = blanks; }
    char* build_indent_buf(std::uint8_t level) const;  // the caller frees it with delete[]
    // Whether dumps leave out tags, addresses, times and versions, so that equal netlists give equal texts.
    bool get_dump_diffable() const { return dumpDiffable_; }
    void set_dump_diffable(bool diffable) { dumpDiffable_ = diffable; }
    // Whether dumps are sorted by names, instead of following the order of creation.
    bool get_dump_sort() const { return dumpSorted_; }
    void set_dump_sort(bool sorted) { dumpSorted_ = sorted; }

    // Writes the whole environment to `out`. With `with_names` the names in its cache follow as status
    // messages; the last two arguments ask for the contents of libraries and designs.
    void dump(Port::Stream& out, std::uint8_t level, bool with_stats, bool with_names, bool full_libraries,
              bool full_designs);
    // Writes how many objects of each class live, with a nominal size for each.
    static void dump_stats(Port::Stream& out, std::uint8_t level);

private:
    friend netlist::FileReader;

    std::unique_ptr<UT_NCH_CACHE> ownNames_;
    UT_NCH_CACHE* names_;
    BlockListOf<RN_DESIGN, UT_BLISTS> designs_;
    BlockListOf<RN_LIBRARY, UT_BLISTS> libraries_;
    StatusHandler handler_;
    RN_STATUS status_ = RN_NO_STATUS;
    int readMinorVersion_ = -1;
    bool dumpDiffable_ = false;
    bool dumpSorted_ = false;
    std::uint8_t indent_ = kDefaultIndent;
};
