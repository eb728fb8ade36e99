#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <vector>

#include "platform/Export.h"

// The files of a command-line tool: those that its user names, each in the slot that the tool has for it,
// and those whose names follow from another slot, its master, by another extension.
//
//     Util_FNameGroup files(2, 1, true);
//     files.define("src", files.MatchExtension, files.NoMaster);
//     files.define("obj", files.MatchExtension, 0);
//     files.define("map", 0, 0);
//     files.add("dir/top.src");
//     files.check();       // -1: nothing is missing
//     files.get_fname(2);  // "dir/top.map"
//
// Definitions that make no sense end the process, as do questions before check().
class DORVEL_API Util_FNameGroup {
public:
    // How a slot takes and makes names.
    enum : unsigned {
        MatchExtension = 1,  // takes no file with another extension
        AddExtension = 2,    // completes the name of a file without one
        BaseNameOnly = 8,    // leaves the folder of the master out
    };
    // The user must name the file of this slot.
    static constexpr unsigned short NoMaster = 65535;

    // The first slots take files from the command line, the others never do. `ordered` ones take them one
    // after the other, otherwise each file goes to the first free slot for its extension.
    Util_FNameGroup(unsigned short commandLineSlots, unsigned short applicationSlots, unsigned char ordered);

    // Describes the next slot. A null extension stands for none; names are made with the first one.
    void define(const char* extension, unsigned flags, unsigned short master) {
        define(&extension, 1, flags, master);
    }
    void define(const char* const* extensions, unsigned short count, unsigned flags, unsigned short master);

    // What became of a file that was added.
    enum {
        Accepted = -1,
        WrongExtension = -3,    // for the next slot
        SlotsFilled = -4,       // all that take its extension
        UnknownExtension = -5,  // no slot takes it
        TooManyFiles = -6,
    };
    int add(const char* file);

    // Makes the names that are missing. -1, or the first slot for which the user should have named a file.
    int check();

    const char* get_fname(unsigned short slot) const;
    // Whether the group has made or completed the name.
    bool is_derived(unsigned short slot) const;
    bool is_writable(unsigned short slot) const;
    bool file_exist(unsigned short slot) const;
    bool files_equal(unsigned short a, unsigned short b) const;
    void dump() const {}

private:
    struct Slot {
        std::vector<std::string> extensions;  // with their dots, "" for none; no entry before define()
        unsigned flags = 0;
        unsigned short master = NoMaster;
        std::optional<std::string> name;
        bool isDerived = false;
    };

    // Each ends the process with the complaint when there is no such slot.
    void checkIndex(std::size_t slot, const char* complaint) const;
    const Slot& slotAt(unsigned short slot, const char* complaint) const;
    // A slot for a file with this extension, or the answer of add() when there is none.
    int findNext(const std::string& extension) const;
    int findFree(const std::string& extension) const;
    void derive(std::size_t slot);

    const std::size_t commandLineSlots_;
    const bool isOrdered_;
    std::vector<Slot> slots_;
    std::size_t defined_ = 0;
    std::size_t filled_ = 0;  // in order
    bool isChecked_ = false;
};
