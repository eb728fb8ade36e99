// Rnl_Util: the parts that designs are meant for.
#include <algorithm>
#include <string>

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/text/UT_STR.h"
#include "personality/PM_DEVKEY.h"
#include "personality/PM_PIC.h"
#include "tools/netlist/utilities/Rnl_Util.h"
#include "tools/netlist/utilities/detail/Arguments.h"

using namespace netlist;

namespace {

constexpr char kPart[] = "PART";
constexpr char kPhysical[] = "PHYSICAL";
constexpr char kAliases[] = "LIBRARY_ALIAS";

// From 1 on.
constexpr const char* kLevelWords[] = {"architecture", "device", "package", "speed"};
constexpr char kArchitectureLevel = 1;

// Levels count from 1 and the array from 0, so level 3 gives kLevelWords[2], "package". Level 0
// means a usable part and has no word, so a caller must rule it out first.
const char* wordOfLevel(int level) {
    if (level < 1 || level > std::ssize(kLevelWords)) {
        PORT_MESSAGE(kApplication).issueFatal(kExitCode, "unexpected PM_PIC level\n");
    }
    return kLevelWords[level - 1];
}

std::unique_ptr<PM_PIC> partNamed(const char* text) {
    return std::make_unique<PM_PIC>(text, true, PM_BINDING_SUPPORTED_ONLY);
}

// The value is compared without regard to case, and a module without definition data matches
// nothing.
bool moduleSays(const PM_SPEC& module, const char* key, const char* value) {
    const PM_DEVKEY* const data = module.get_defdata();
    return data && UT_STR::ICompare(data->getstringbykey(key), value) == 0;
}

// The names are copied into strings, so they outlive the local list.
std::vector<std::string> modulesWithAliases() {
    PM_SPEC all;
    all.make_list(kAliases, nullptr, true);
    return {all.begin(false), all.end(false)};
}

// The alias list is split at commas: "early,first" gives a count of 2 and the items 0 and 1. The
// module must have definition data, as the pointer to it is followed directly.
bool hasAlias(const std::string& moduleName, const char* alias) {
    const PM_SPEC module(moduleName.c_str());
    const PM_DEVKEY& data = *module.get_defdata();
    short count = 0;
    data.getmaxindex(kAliases, ",", count);
    for (short index = 0; index < count; ++index) {
        const char* const item = data.getstringbykey(kAliases, ",", index);
        if (item && UT_STR::ICompare(item, alias) == 0) return true;
    }
    return false;
}

// Null when no module has it.
const char* moduleWithAlias(const char* alias) {
    // Filled at the first call and kept until the program ends, so the pointer returned from it
    // stays valid. Families that are added after that call aren't seen.
    static const std::vector<std::string> modules = modulesWithAliases();
    const auto found =
        std::ranges::find_if(modules, [&](const auto& module) { return hasAlias(module, alias); });
    return found == modules.end() ? nullptr : found->c_str();
}

// Null, after the complaint, when the text names no part.
std::unique_ptr<PM_PIC> partOf(const RN_OBJECT& object, const char* text, const char* complaint) {
    // Only the error status is asked here. Unlike validate_part, this doesn't go through
    // validate_pic, so a part whose family can't be used still passes.
    auto part = partNamed(text);
    const char* reason = nullptr;
    if (part->geterrorstatus(reason) == 0) return part;
    PORT_MESSAGE(kApplication).issueInternal(complaint, text, orEmpty(object.get_name()));
    return nullptr;
}

// A part without a module name, such as a default-made PM_PIC, is written as "base". Without an
// object or a part nothing changes.
RN_PROPERTY* setLibrary(RN_OBJECT* object, const PM_PIC* part) {
    if (!object || !part) return nullptr;
    return Rnl_Util::replace_prop(object, "LIBRARY", part->get_pm() ? part->get_pm() : "base");
}

// The last usable part of those that were considered.
struct PartChoice {
    // The text as it was offered, since resolve_part stores it in PART unchanged. The part's own
    // name can differ: "dq3b500epk200-4" is named "3b500epk200-4".
    std::string text;
    std::unique_ptr<PM_PIC> part;

    // False, after the complaint, when the object has a PART that isn't usable.
    bool consider(const RN_OBJECT* object, const char* complaint) {
        const char* const offered = object ? object->find_text(kPart) : nullptr;
        // Having no PART is no failure, and an earlier choice stays.
        if (!offered) return true;
        char* reason = nullptr;
        PM_PIC* made = nullptr;
        const int level = Rnl_Util::validate_part(offered, reason, &made);
        // validate_part hands over both the copied reason and the part, even for an unusable part.
        // They get owners before the first return, so neither leaks.
        const std::unique_ptr<char[]> heldReason(reason);
        std::unique_ptr<PM_PIC> heldPart(made);
        if (level != 0) {
            PORT_MESSAGE(kApplication).issueWarning(complaint, wordOfLevel(level), orEmpty(reason));
            // The choice hasn't been touched yet, so the last usable source still counts after an
            // unusable one.
            return false;
        }
        *this = {offered, std::move(heldPart)};
        return true;
    }
};

// Either is null when the design has no such block. The blocks aren't owned.
struct ConfigBlocks {
    RN_BLOCK* ofNetlist = nullptr;
    RN_BLOCK* ofConstraints = nullptr;
};

ConfigBlocks findConfigBlocks(RN_BLOCK* root) {
    ConfigBlocks found;
    // Only the list is freed on return, as the caller goes on using the blocks.
    const std::unique_ptr<BLIST_RN_BLOCK> all(Rnl_Util::find_blk_type(root, "CONFIG"));
    for (RN_BLOCK* const block : *all) {
        // The UCF property tells the two kinds apart. Of several blocks of one kind the last is
        // kept, and only for the UCF kind is there a message.
        if (!block->find_prop("UCF")) {
            found.ofNetlist = block;
        } else if (std::exchange(found.ofConstraints, block)) {
            PORT_MESSAGE(kApplication).issueInternal("more than one UCF CONFIG block\n");
        }
    }
    return found;
}

}  // namespace

// Looks up what follows the colon, or the whole text, first as a module name and then as an alias.
// "Acme:brisca" is passed on whole, but "Acme:early" becomes plain "brisca", because an alias is
// replaced by its module's name. The caller owns the result.
PM_PIC* Rnl_Util::create_picspec(const char* text) {
    if (!text) return nullptr;
    const char* const colon = UT_STR::FindChar(text, ':');
    const char* const family = colon ? colon + 1 : text;
    const char* const known = PM_SPEC().isvalidpmname(family) ? text : moduleWithAlias(family);
    if (!known) return nullptr;
    auto part = std::make_unique<PM_PIC>(known);
    // A part without a vendor is refused, and text with a colon must also have led to a family.
    return part->get_vendor() && (!colon || part->get_family()) ? part.release() : nullptr;
}

// PART decides alone: when it is invalid the result is null and LOG_PICSPEC isn't tried. The
// caller owns the result.
PM_PIC* Rnl_Util::create_picspec(const RN_OBJECT* object, bool) {
    if (const char* const text = needed(object).find_text(kPart)) {
        return partOf(*object, text, "invalid PART property '%s' on RNL object '%s'\n").release();
    }
    const char* const text = object->find_text("LOG_PICSPEC");
    if (!text) return nullptr;
    auto part = partOf(*object, text, "invalid PICSPEC property '%s' on RNL object '%s'\n");
    const char* const speed = object->find_text("LOG_PICSPEED");
    // Without a speed the part is returned as it is. A speed that set_speed refuses gives null,
    // not the part without its speed.
    if (!part || !speed || part->set_speed(speed)) return part.release();
    PORT_MESSAGE(kApplication)
        .issueInternal("invalid PICSPEED property '%s' on RNL object '%s'\n", speed,
                       orEmpty(object->get_name()));
    return nullptr;
}

void Rnl_Util::add_picspec_props(RN_OBJECT* object, const PM_PIC* part, bool) {
    if (object && part) replace_prop(object, kPart, part->get_partname().c_str());
}

RN_PROPERTY* Rnl_Util::add_library_prop(RN_DESIGN* design, const PM_PIC* part) {
    return setLibrary(design, part);
}
RN_PROPERTY* Rnl_Util::add_library_prop(RN_BLOCK* block, const PM_PIC* part) {
    return setLibrary(block, part);
}

const char* Rnl_Util::get_physical_name(const PM_PIC* part) { return part ? part->get_pm() : nullptr; }

// A null module removes the property instead of leaving the old one.
void Rnl_Util::set_physical_prop(RN_BLOCK* block, const char* module) {
    if (!block) return;
    if (module) {
        replace_prop(block, kPhysical, module);
    } else {
        block->delete_prop(kPhysical, false);
    }
}

void Rnl_Util::set_physical_prop(RN_BLOCK* block, const PM_PIC* part) {
    set_physical_prop(block, get_physical_name(part));
}

// No source block means no change, but a source without PHYSICAL removes the property from the
// block.
void Rnl_Util::set_physical_prop(RN_BLOCK* block, const RN_BLOCK* from) {
    if (from) set_physical_prop(block, from->find_text(kPhysical));
}

// A missing name on either side is no match, even when both are missing.
bool Rnl_Util::check_physical_prop(const RN_BLOCK* block, const char* module) {
    const char* const own = block ? block->find_text(kPhysical) : nullptr;
    return own && module && UT_STR::ICompare(own, module) == 0;
}

bool Rnl_Util::check_physical_prop(const RN_BLOCK* block, const PM_PIC* part) {
    return check_physical_prop(block, get_physical_name(part));
}

// A module in base mode counts only while DOR_MAP_BASE_MODE is set, and it must support physical
// mode as well.
bool Rnl_Util::validate_pic(const PM_PIC* part) {
    if (!part) return false;
    if (moduleSays(*part, "BASE_MODE", "TRUE") && !Port_Env::GetEnv("DOR_MAP_BASE_MODE")) return false;
    return moduleSays(*part, "SUPPORT_MODE", "PHYSICAL");
}

// Returns 0 for a usable part, otherwise the level at fault. The caller must free the reason,
// which is null at level 0, and the part, which is handed over at any level.
char Rnl_Util::validate_part(const char* text, char*& reason, PM_PIC** part) {
    auto made = partNamed(orEmpty(text));
    const char* wrong = nullptr;
    auto level = static_cast<char>(made->geterrorstatus(wrong));
    // A well-formed part of an unusable family is reported at level 1, with the module's name as
    // the reason.
    if (level == 0 && !validate_pic(made.get())) {
        level = kArchitectureLevel;
        wrong = made->get_pm();
    }
    reason = level == 0 ? nullptr : UT_STR::Dup(orEmpty(wrong));
    if (part) *part = made.release();
    return level;
}

// Each usable source overrides the one before: the netlist, the CONFIG block without UCF, the one
// with UCF, and last the given text, which is taken without a check.
void Rnl_Util::resolve_part(RN_DESIGN* design, const char* text, PM_PIC** part) {
    if (part) *part = nullptr;
    RN_BLOCK* const root = needed(design).get_log_root();
    // A PART on the root is read only when the design has none.
    RN_OBJECT* const netlist = design->find_text(kPart) ? static_cast<RN_OBJECT*>(design) : root;
    PartChoice choice;
    if (!choice.consider(netlist,
                         "invalid target %s '%s' in source netlist (DNF or EDIF) PART property ignored\n")) {
        // consider fails only for an object that exists, so netlist isn't null here. Without this
        // the unusable PART would stay when no other source replaces it.
        netlist->delete_prop(kPart, false);
    }
    const ConfigBlocks blocks = findConfigBlocks(root);
    choice.consider(blocks.ofNetlist, "invalid target %s '%s' in NCF/netlist PART property ignored\n");
    choice.consider(blocks.ofConstraints, "invalid target %s '%s' in UCF PART property ignored\n");
    if (text) choice = {text, partNamed(text)};

    if (choice.part) replace_prop(design, kPart, choice.text.c_str());
    // The answer is now on the design, so the blocks' own PARTs go, usable or not. The stored text
    // is a copy and doesn't depend on them.
    for (RN_BLOCK* const block : {blocks.ofNetlist, blocks.ofConstraints}) {
        if (block) block->delete_prop(kPart, false);
    }
    if (part) *part = choice.part.release();
}
