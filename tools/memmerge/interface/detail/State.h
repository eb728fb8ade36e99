#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "tools/memmerge/engine/mapping/Selection.h"
#include "tools/memmerge/engine/messages/Listing.h"
#include "tools/memmerge/engine/options/CmdOptions.h"
#include "tools/memmerge/engine/translation/Translation.h"
#include "tools/memmerge/interface/BwUtil_BramSpace.h"
#include "tools/memmerge/interface/BwUtil_External_Memory.h"

// What the handles stand for, as far as one of them looks into another's. Every view shares the mapping, so
// none depends on the order in which they are destroyed.
namespace memmerge {

using SharedMapping = std::shared_ptr<AddressMappingType>;

// Runs an operation of the engine for a caller of the library.
BwUtil_BramMapping::BwUtil_Results publicResultOf(auto operation) {
    return static_cast<BwUtil_BramMapping::BwUtil_Results>(resultOf(operation));
}

// Callers of the library may have data that is meant for other maps, so a file without a place is no failure.
inline void placeDataFiles(const CmdOptionsType& options, Translation translation) {
    for (const std::string& message : translateDataFileOptions(options, std::move(translation)))
        listWarning(Message::Verbatim, message);
}

inline const char* nullIfEmpty(const std::string& text) { return text.empty() ? nullptr : text.c_str(); }

// A text that the caller has to give.
inline std::string required(const char* text) {
    if (!text) throw Failure{Result::BadDefinition};
    return text;
}

// A name that the caller has to give, and may give in quotes.
inline std::string unquoted(const char* name) {
    const std::string text = required(name);
    const bool isQuoted = text.size() > 1 && text.starts_with('"') && text.ends_with('"');
    return isQuoted ? text.substr(1, text.size() - 2) : text;
}

// Texts as an array of pointers.
class NameList {
public:
    NameList() = default;
    NameList(const NameList&) = delete;

    void assign(std::vector<std::string> names) {
        names_ = std::move(names);
        pointers_.clear();
        for (const std::string& name : names_) pointers_.push_back(name.c_str());
    }
    // Answers how many there are.
    std::uint32_t show(const char* const*& names) const {
        names = pointers_.empty() ? nullptr : pointers_.data();
        return static_cast<std::uint32_t>(pointers_.size());
    }

private:
    std::vector<std::string> names_;
    std::vector<const char*> pointers_;
};

// A mapping, or none, and which of its spaces is the next one.
struct SpaceCursor {
    EngineUse engine;
    SharedMapping mapping;
    std::size_t next = 0;

    std::unique_ptr<BwUtil_BramSpace> select(std::uint32_t typeMask, std::int32_t count,
                                             const char* const* names);
    void moveTo(std::uint32_t number);
};

std::unique_ptr<BwUtil_BramSpace> makeSpace(SharedMapping mapping, Selection spaces);

}  // namespace memmerge

struct BwUtil_Parameter_Set_impl {
    // A data file that isn't finished. Its errors are told when it is.
    struct Pending {
        memmerge::BDSwitchDataType data;
        bool hasName = true;
        bool hasSecondStart = false;
    };

    ~BwUtil_Parameter_Set_impl();

    memmerge::EngineUse engine;
    memmerge::CmdOptionsType options;
    std::vector<Pending> pending;
    std::uint32_t dataFileCount = 0;
    std::optional<std::size_t> presentDataFile;
    memmerge::NameList tags;
    std::string infoGroups[3];  // lines for "-mf"; each group may use what those before it define
};

struct BwUtil_BMMMapping_impl : memmerge::SpaceCursor {
    std::optional<memmerge::NameList> names;
};

struct BwUtil_Bram_impl {
    memmerge::SharedMapping mapping;
    memmerge::BitLaneType& lane;
    std::size_t stringCount;
    std::size_t nextString = 0;
    std::string location = {}, logicalType = {}, stringName = {}, stringValue = {};
};

struct BwUtil_External_Memory_impl {
    memmerge::SharedMapping mapping;
    std::uint32_t typeCode, loadAddress;
    const memmerge::TransformRangeType& segment;
};

struct BwUtil_EmbeddedProcessor_impl {
    using Segments = decltype(memmerge::AddressSpaceDefType::transformRanges);

    memmerge::SharedMapping mapping;
    const memmerge::AddressMapType& map;
    memmerge::Selection spaces;  // those in the mask
    std::size_t nextSpace = 0;
    const memmerge::AddressSpaceDefType* space = nullptr;
    Segments::const_iterator nextSegment = {};  // of that one
    std::optional<BwUtil_External_Memory> memory = {};
};
