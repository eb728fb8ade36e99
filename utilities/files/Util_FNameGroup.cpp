/*
 * Fills a fixed row of slots with file names, first from the command line and then by deriving the
 * rest. define() describes the slots from front to back, add() puts each file into a slot, and
 * check() follows the masters to make the names still missing. The queries work only after
 * check(). Extensions are kept with their dot throughout, so that they compare directly with the
 * tail cut from a name. Misuse ends the process, while mistakes of the tool's user come back as
 * negative answers or as the index of a slot.
 */
#include "utilities/files/Util_FNameGroup.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/files/UT_PATH.h"
#include "foundation/portability/messages/Port_MsgManData.h"

namespace {

constexpr int kExitCode = 2;

// Callers go on as if the condition were false, so they rely on the fatal message not returning.
void refuseIf(bool isWrong, const char* complaint) {
    if (isWrong) PORT_MESSAGE("Utilities").issueFatal(kExitCode, complaint);
}

// Where the extension begins, with its dot.
std::size_t extensionOf(const std::string& file) {
    // GetExt points behind the dot, hence the 1. For "dir.d/top.src" the result is 9. Without an
    // extension it is the length of the name, so cutting there keeps everything and the tail is
    // "".
    const char* const extension = UT_PATH::GetExt(file.c_str(), nullptr);
    return extension ? extension - file.c_str() - 1 : file.size();
}

bool takes(const std::vector<std::string>& extensions, const std::string& extension) {
    // An empty list means that define() has not reached this slot. A slot for files without
    // extension has the entry "" instead.
    refuseIf(extensions.empty(), "Nothing to match, extension types are not set.\n");
    return std::ranges::count(extensions, extension) > 0;
}

}  // namespace

Util_FNameGroup::Util_FNameGroup(unsigned short commandLineSlots, unsigned short applicationSlots,
                                 unsigned char ordered)
    : commandLineSlots_(commandLineSlots),
      isOrdered_(ordered),
      slots_(std::size_t(commandLineSlots) + applicationSlots) {}

void Util_FNameGroup::checkIndex(std::size_t slot, const char* complaint) const {
    if (slot < slots_.size()) return;
    PORT_MESSAGE("Utilities")
        .issueFatal(kExitCode, "Invalid index=%d, Range<0,%d>: %s.\n", slot, slots_.size(), complaint);
}

void Util_FNameGroup::define(const char* const* extensions, unsigned short count, unsigned flags,
                             unsigned short master) {
    const bool isDerived = master != NoMaster;
    // The bits in use add up to 11, so a flag of 4 is refused.
    if (flags & ~(MatchExtension | AddExtension | BaseNameOnly)) {
        PORT_MESSAGE("Utilities").issueFatal(kExitCode, "Invalid flags=%x.\n", flags);
    }
    // Only the range is checked: a master may be defined later than the slots that follow it.
    // Circles come to light in derive().
    if (isDerived) checkIndex(master, "Invalid master file.");
    checkIndex(defined_, "Too many definitions.");
    refuseIf(count == 0, "Size of extension array is zero.\n");
    // Slots are defined in order, so the position alone tells whether this one belongs to the
    // command line.
    if (defined_ >= commandLineSlots_) {
        refuseIf(count != 1, "Application files can have only one extension.\n");
        refuseIf(!isDerived, "Application files must be derived.\n");
    } else if (!isOrdered_) {
        // Without an order the extension is all that can lead a file to its slot.
        refuseIf(!(flags & MatchExtension), "When order is not significant extension must be enforced.\n");
        refuseIf(flags & AddExtension,
                 "When order is not significant and file has to be on command line add extension is an "
                 "invalid flag.\n");
    }
    refuseIf(!isDerived && flags & BaseNameOnly,
             "When file has to be on command line tail only is an invalid flag.\n");

    Slot& slot = slots_[defined_++];
    slot.flags = flags;
    slot.master = master;
    // {"lst", nullptr} becomes {".lst", ""}. The first entry is the one that names are made with.
    std::transform(extensions, extensions + count, std::back_inserter(slot.extensions),
                   [](const char* extension) { return extension ? std::string(".") + extension : ""; });
}

int Util_FNameGroup::add(const char* file) {
    refuseIf(!file, "Adding NULL file.\n");
    std::string name = file;
    // The path is rewritten in place. This comes before the extension is sought and the name
    // stored, so derive() has to look for '/' only.
    Port::File::makeunixpath(name.data());
    const std::string extension = name.substr(extensionOf(name));
    const int found = isOrdered_ ? findNext(extension) : findFree(extension);
    if (found < 0) return found;
    // Only an accepted file uses up its turn; after a refusal the same slot waits for the next
    // file.
    if (isOrdered_) ++filled_;
    Slot& slot = slots_[found];
    if (slot.flags & AddExtension && extension.empty()) {
        name += slot.extensions[0];
        slot.isDerived = true;
    }
    slot.name = name;
    return Accepted;
}

int Util_FNameGroup::findNext(const std::string& extension) const {
    if (filled_ >= commandLineSlots_) return TooManyFiles;
    const Slot& slot = slots_[filled_];
    // A slot that doesn't insist on its extension takes anything. One that does still takes a name
    // without extension if it may complete it.
    const bool isTaken = !(slot.flags & MatchExtension) || (slot.flags & AddExtension && extension.empty()) ||
                         takes(slot.extensions, extension);
    return isTaken ? static_cast<int>(filled_) : WrongExtension;
}

int Util_FNameGroup::findFree(const std::string& extension) const {
    int answer = UnknownExtension;
    for (std::size_t i = 0; i < commandLineSlots_; ++i) {
        if (!takes(slots_[i].extensions, extension)) continue;
        if (!slots_[i].name) return static_cast<int>(i);
        // The search goes on, as a later slot may take the same extension and be free. With two
        // slots for ".v", the third such file gets this answer.
        answer = SlotsFilled;
    }
    return answer;
}

int Util_FNameGroup::check() {
    // Set even when a file turns out to be missing, so the queries then work for the slots that do
    // have names.
    isChecked_ = true;
    for (std::size_t i = 0; i < slots_.size(); ++i) {
        refuseIf(slots_[i].extensions.empty(), "Extension types are not set.\n");
        if (slots_[i].master == NoMaster && !slots_[i].name) return static_cast<int>(i);
    }
    // Each slot without a master has its name by now, which derive() relies on. Names that exist
    // are left alone, whether the user gave them or an earlier call made them.
    for (std::size_t i = 0; i < slots_.size(); ++i) {
        if (!slots_[i].name) derive(i);
    }
    return -1;
}

void Util_FNameGroup::derive(std::size_t index) {
    std::size_t master = slots_[index].master;
    // Climbs to the nearest slot with a name. Only unnamed slots are passed, and those have a
    // master, so NoMaster is never used as an index.
    for (std::size_t steps = 0; !slots_[master].name; master = slots_[master].master) {
        if (master == index) {
            PORT_MESSAGE("Utilities").issueFatal(kExitCode, "Invalid master file chain, index=%d.\n", index);
        }
        // Catches a circle that doesn't include the starting slot. With masters 1, 2, 1 the climb
        // from slot 0 goes 1, 2, 1, 2 and stops at the fourth step, as there are three slots.
        refuseIf(++steps > slots_.size(), "Check Failed.\n");
    }
    Slot& slot = slots_[index];
    std::string name = *slots_[master].name;
    name.resize(extensionOf(name));
    // Without a '/' rfind gives npos, and npos + 1 is 0, so nothing is erased. "dir/top" loses 4
    // characters and becomes "top".
    if (slot.flags & BaseNameOnly) name.erase(0, name.rfind('/') + 1);
    slot.name = name + slot.extensions[0];
    slot.isDerived = true;
}

const Util_FNameGroup::Slot& Util_FNameGroup::slotAt(unsigned short slot, const char* complaint) const {
    checkIndex(slot, complaint);
    refuseIf(!isChecked_, "File Group has not been checked.\n");
    return slots_[slot];
}

const char* Util_FNameGroup::get_fname(unsigned short slot) const {
    const auto& name = slotAt(slot, "Get index out of range.").name;
    // Still possible after a check() that reported a missing file.
    refuseIf(!name, "Get file not initialized.\n");
    return name->c_str();
}

bool Util_FNameGroup::is_derived(unsigned short slot) const {
    return slotAt(slot, "Derived index out of range.").isDerived;
}

bool Util_FNameGroup::is_writable(unsigned short slot) const { return Port::File::canwrite(get_fname(slot)); }

bool Util_FNameGroup::file_exist(unsigned short slot) const { return Port::File::exist(get_fname(slot)); }

bool Util_FNameGroup::files_equal(unsigned short a, unsigned short b) const {
    // Compares the names as text, so two spellings of one path count as different.
    return std::string_view(get_fname(a)) == get_fname(b);
}
