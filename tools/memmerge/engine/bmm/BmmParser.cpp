#include "tools/memmerge/engine/bmm/BmmParser.h"

#include <optional>
#include <unordered_set>

#include "platform/bytes/Letters.h"
#include "tools/memmerge/engine/bitstream/BitFile.h"
#include "tools/memmerge/engine/bmm/Phrases.h"
#include "tools/memmerge/engine/files/FileNames.h"
#include "tools/memmerge/engine/mapping/BitLaneLookupTable.h"
#include "tools/memmerge/engine/mapping/Layout.h"
#include "tools/memmerge/engine/text/Paths.h"

namespace memmerge {
namespace {

constexpr Result kError = Result::BadDefinition;

constexpr const char* kMemoryWords[] = {"RAMB4",  "RAMB8",  "RAMB9",  "RAMB16", "RAMB18",
                                        "RAMB32", "RAMB36", "MEMORY", "GRID",   "COMBINED"};
constexpr const char* kOtherWords[] = {
    "ADDRESS_MAP",
    "END_ADDRESS_MAP",
    "ADDRESS_BLOCK",
    "END_ADDRESS_BLOCK",
    "ADDRESS_SPACE",
    "END_ADDRESS_SPACE",
    "ADDRESS_TEMPLATE",
    "END_ADDRESS_TEMPLATE",
    "ADDRESS_RANGE",
    "END_ADDRESS_RANGE",
    "BUS_BLOCK",
    "END_BUS_BLOCK",
    "BYTE_ADDRESSING",
    "INDEX_ADDRESSING",
    "WORD_ADDRESSING",
    "DEFINE_MEMORY_TYPE",
    "ADDRESS_INSTANCE",
    "LOC",
    "PLACED",
    "OUTPUT",
    "INPUT",
    "INIT",
};

struct FileClause {
    std::string_view word;
    std::string BitLaneType::*file;
};
constexpr FileClause kFileClauses[] = {{"INPUT", &BitLaneType::inputFile},
                                       {"OUTPUT", &BitLaneType::outputFile},
                                       {"INIT", &BitLaneType::initFile}};

constexpr MEMORYType kGenericMemoryType = {.name = "MEMORY", .code = kGenericMemory, .widths = {8, 16, 32}};

// What the inputs of one mapping share.
struct Build {
    AddressMappingType& mapping;
    std::optional<BitLaneLookupTable> locations = {};  // with a device
    std::unordered_map<const AddressMapType*, std::unordered_set<std::string>> instanceNames = {};
    std::uint64_t laneCount = 0;
    bool hasStatements = false;
};

// Reads one input. Each function begins at the first token of its statement.
class BmmParser {
public:
    BmmParser(Build& build, TokenStream& in) : build_(build), mapping_(build.mapping), in_(in) {
        memoryWords_.names.insert(std::begin(kMemoryWords), std::end(kMemoryWords));
        otherWords_.names.insert(std::begin(kOtherWords), std::end(kOtherWords));
        for (const ProcessorWord& processor : kProcessorWords) otherWords_.names.insert(processor.word);
    }

    void parseBmmStatements() {
        const auto memoryWords = in_.withKeywords(memoryWords_);
        const auto otherWords = in_.withKeywords(otherWords_);
        for (in_.advance(); !token().isEnd();) {
            build_.hasStatements = true;
            parseStatement();
        }
    }

private:
    const Token& token() const { return in_.token(); }
    bool isAtSpace() const { return token().isOneOf({"ADDRESS_SPACE", "ADDRESS_BLOCK"}); }
    bool isAtMemoryWord() const {
        return token().type == TokenType::Keyword && memoryWords_.names.contains(token().text);
    }
    // An earlier input may have defined it.
    bool isAtMemoryType() const {
        return isAtMemoryWord() ||
               (token().type == TokenType::Identifier && mapping_.userMemoryType(token().text));
    }

    Token takeName(const char* expected) {
        if (token().type != TokenType::Identifier) in_.unexpected(expected);
        return in_.take();
    }

    void expectEnd(std::initializer_list<std::string_view> words, const char* expected) {
        if (!token().isOneOf(words)) in_.refuse(kError, Message::MissingKeyword, expected);
        in_.advance();
        in_.expectTerminator();
    }

    std::uint32_t readSingleNumber(Message whenRange) {
        const Place place = token().place;
        const BracketRange range = readBracketRange(in_);
        if (range.first != range.second) failAt(place, kError, whenRange);
        return range.first;
    }

    void parseStatement() {
        if (token().is("DEFINE_MEMORY_TYPE")) return parseMemoryTypeDefinition();
        if (token().is("ADDRESS_MAP")) return parseAddressMap();
        if (isAtSpace()) return parseAddressSpace(defaultMap());
        if (token().is("ADDRESS_TEMPLATE")) return parseAddressSpace(mapping_.templateMap);
        if (token().is("ADDRESS_INSTANCE")) return parseAddressInstance(defaultMap());
        in_.unexpected(
            "DEFINE_MEMORY_TYPE, ADDRESS_INSTANCE, ADDRESS_TEMPLATE, ADDRESS_MAP, or ADDRESS_SPACE");
    }

    AddressMapType& addMap(AddressMapType map, const Place& place) {
        const auto shown = [](const AddressMapType& m) {
            return m.isNamed() ? m.name.c_str() : "Null named";
        };
        if (const AddressMapType* const other = mapping_.mapByProcessorId(map.processorId)) {
            failAt(place, kError, Message::DuplicateMapId, map.processorId, shown(map), shown(*other));
        }
        return mapping_.addMap(std::move(map));
    }

    AddressMapType& defaultMap() {
        AddressMapType* const map = mapping_.mapByName("");
        return map ? *map : addMap({}, token().place);
    }

    void parseMemoryTypeDefinition() {
        in_.advance();
        const bool isRepeated =
            isAtMemoryWord() && mapping_.userMemoryType(token().text) && !token().is("MEMORY");
        if (isRepeated) listError(Message::DuplicateSymbol, token().text);
        const Token name = isRepeated ? in_.take() : takeName("DEFINE_MEMORY_TYPE memory name");
        memoryWords_.names.insert(name.text);

        MEMORYType type{.name = {}, .code = kUserMemory};
        const Place sizePlace = token().place;
        type.dataBits = std::uint64_t{readSingleNumber(Message::IllegalDeviceSize)} * 8;
        if (type.dataBits == 0) {
            failAt(sizePlace, kError, Message::UnexpectedSymbol, "0", "DEFINE_MEMORY_TYPE memory size value");
        }
        for (std::int32_t& width : type.widths) {
            if (!token().isNumber() && &width != &type.widths.front()) break;
            if (!token().isNumber() || token().value < 1 || token().value > INT32_MAX) {
                in_.unexpected("DEFINE_MEMORY_TYPE memory bus width value");
            }
            width = static_cast<std::int32_t>(in_.take().value);
        }
        in_.expectTerminator();
        const MEMORYType* const earlier = mapping_.userMemoryType(name.text);
        const bool isKnown = earlier && earlier->dataBits == type.dataBits && earlier->widths == type.widths;
        if (!isRepeated && !isKnown) mapping_.addMemoryType(name.text, type);
    }

    void parseAddressMap() {
        in_.advance();
        const Token name = takeName("ADDRESS_MAP name");
        if (mapping_.isNameTaken(name.text)) failAt(name.place, kError, Message::DuplicateName, name.text);
        const auto* const processor = std::ranges::find_if(
            kProcessorWords, [this](const ProcessorWord& p) { return token().is(p.word); });
        if (processor == std::end(kProcessorWords)) {
            in_.refuse(kError, Message::IllegalToken, "proccesor type keyword (PPC405)");
        }
        in_.advance();
        if (token().type != TokenType::Integer)
            in_.refuse(kError, Message::IllegalToken, "numeric proccesor ID value");
        const auto id = static_cast<std::uint32_t>(truncated(token().value));
        AddressMapType& map = addMap({name.text, processor->type, id}, token().place);
        for (in_.advance(); isAtSpace();) parseAddressSpace(map);
        expectEnd({"END_ADDRESS_MAP"}, "END_ADDRESS_MAP");
    }

    AddressSpaceDefType newAddressSpace(AddressMapType& map, const Token& name) const {
        const std::string fullName = map.isNamed() ? map.name + '.' + name.text : name.text;
        const bool isTaken = &map == &mapping_.templateMap ? mapping_.templateByName(fullName) != nullptr
                                                           : mapping_.isNameTaken(fullName);
        if (isTaken) failAt(name.place, kError, Message::DuplicateName, fullName);
        return {&map, fullName};
    }

    void parseAddressSpace(AddressMapType& map) {
        const bool isTemplate = &map == &mapping_.templateMap;
        in_.advance();
        AddressSpaceDefType space = newAddressSpace(map, takeName("ADDRESS_SPACE name"));
        if (!isAtMemoryType()) in_.unexpected("ADDRESS_SPACE memory type");
        const Token memoryWord = in_.take();
        space.wordAddressing = token().isOneOf({"INDEX_ADDRESSING", "WORD_ADDRESSING"});
        if (space.wordAddressing || token().is("BYTE_ADDRESSING")) in_.advance();
        readBounds(space, isTemplate);
        if (memoryWord.is("COMBINED")) {
            parseAddressRanges(space);
        } else {
            if (!token().is("BUS_BLOCK")) in_.refuse(kError, Message::IllegalToken, "BUS_BLOCK");
            parseRange(space, memoryWord, space.endAddress + 1 - space.startAddress);
        }
        const std::string_view ownEnd = isTemplate ? "END_ADDRESS_TEMPLATE" : "END_ADDRESS_SPACE";
        expectEnd({"END_ADDRESS_SPACE", "END_ADDRESS_BLOCK", ownEnd}, "END_ADDRESS_BLOCK");
        layoutAddressSpace(space);
        mapping_.addSpace(std::move(space));
    }

    void readBounds(AddressSpaceDefType& space, bool isTemplate) {
        const Place place = token().place;
        const BracketRange bounds = readBracketRange(in_);
        if (!isTemplate) {
            space.startAddress = std::min(bounds.first, bounds.second);
            space.endAddress = std::max(bounds.first, bounds.second);
            return;
        }
        if (bounds.first != bounds.second || bounds.first == 0)
            failAt(place, kError, Message::IllegalDeviceSize);
        space.endAddress = bounds.first - 1;
    }

    void parseAddressRanges(AddressSpaceDefType& space) {
        in_.expect("ADDRESS_RANGE");
        do {
            if (!isAtMemoryType()) {
                in_.refuse(kError, Message::IllegalToken,
                           "memory type keyword (RAMB4, RAMB16, RAMB18, RAMB32, RAMB36, GRID, COMBINED, "
                           "MEMORY) after "
                           "ADDRESS_RANGE keyword");
            }
            parseRange(space, in_.take(), 0);
            expectEnd({"END_ADDRESS_RANGE"}, "END_ADDRESS_RANGE");
        } while (in_.takeIf("ADDRESS_RANGE"));
    }

    const MEMORYType& memoryType(const Token& word) const {
        if (word.is("MEMORY")) return kGenericMemoryType;
        const DeviceTableType* const device = mapping_.device;
        const MEMORYType* type = mapping_.userMemoryType(word.text);
        if (!type) {
            type = device ? findMemoryTypeByName(device->family.memoryTypes, word.text)
                          : findGeneralMemoryType(word.text);
        }
        if (!type)
            failAt(word.place, kError, Message::UnknownMemoryType, word.text,
                   device ? device->name() : "(null)");
        return *type;
    }

    // A range of MEMORY has the size that is given here.
    void parseRange(AddressSpaceDefType& space, const Token& memoryWord, std::uint64_t size) {
        AddressRangeDefType range{&memoryType(memoryWord)};
        MEMORYType* const ownType =
            memoryWord.is("MEMORY") ? &mapping_.addMemoryType("MEMORY", kGenericMemoryType) : nullptr;
        if (ownType) range.memoryType = ownType;
        const std::uint64_t lanesBefore = build_.laneCount;
        const auto modes = in_.withModes(kRootMark);
        do {
            in_.expect("BUS_BLOCK");
            range.busBlocks.push_back(parseBitLanes(space, *range.memoryType));
            expectEnd({"END_BUS_BLOCK"}, "END_BUS_BLOCK");
        } while (token().is("BUS_BLOCK"));
        if (ownType) ownType->dataBits = size / (build_.laneCount - lanesBefore) * 8;
        space.ranges.push_back(std::move(range));
    }

    BusBlockType parseBitLanes(const AddressSpaceDefType& space, const MEMORYType& type) {
        BusBlockType block;
        std::vector<Place> constraints;
        do {
            block.lanes.push_back(parseBitLane(space, type, constraints.emplace_back()));
        } while (token().type == TokenType::Identifier || token().isOneOf({"/", "*/"}));
        for (std::size_t i = 0; i < block.lanes.size(); ++i) {
            if (build_.locations && block.lanes[i].isLocated())
                build_.locations->place(block.lanes[i], constraints[i]);
        }
        return block;
    }

    // False when the map has a lane of this name already.
    bool enterLane(const AddressSpaceDefType& space, const std::string& name) {
        if (++build_.laneCount > kMostLanes)
            in_.refuse(kError, Message::UnexpectedKeyword, "there are too many bit lanes");
        return build_.instanceNames[space.map].insert(name).second;
    }

    BitLaneType parseBitLane(const AddressSpaceDefType& space, const MEMORYType& rangeType,
                             Place& constraint) {
        const Place place = token().place;
        InstancePath path = readInstancePath(in_, PathUse::Lane);
        if (!enterLane(space, path.text)) failAt(place, kError, Message::DuplicateInstance, space.name);
        BitLaneType lane{std::move(path.text), path.isAbsolute, &rangeType};
        if (isAtMemoryType()) {
            const MEMORYType& own = memoryType(in_.take());
            if (own.code != kGenericMemory || rangeType.code != kGenericMemory) lane.memoryType = &own;
        }
        readBits(lane);
        if (token().is("[")) readBracketRange(in_);  // the words of the device: a lane always has all
        while (parseClause(lane, constraint)) continue;
        in_.expectTerminator();
        return lane;
    }

    void readBits(BitLaneType& lane) {
        const Place place = token().place;
        const BracketRange bits = readBracketRange(in_);
        lane.firstBit = static_cast<std::int32_t>(bits.first);
        lane.lastBit = static_cast<std::int32_t>(bits.second);
        if (lane.lowBit() < 0)
            failAt(place, kError, Message::IllegalToken, std::to_string(lane.lowBit()), "bit number");
    }

    bool parseClause(BitLaneType& lane, Place& constraint) {
        if (token().isOneOf({"LOC", "PLACED"})) {
            constraint = token().place;
            parseConstraint(lane);
            return true;
        }
        const auto* const clause =
            std::ranges::find_if(kFileClauses, [this](const FileClause& c) { return token().is(c.word); });
        if (clause == std::end(kFileClauses)) return false;
        in_.advance();
        if (!token().is("=")) in_.unexpected("=");
        lane.*clause->file = readPath(in_);
        return true;
    }

    void parseConstraint(BitLaneType& lane) {
        if (!lane.memoryType->isBlockRam()) {
            in_.refuse(kError, Message::UnexpectedKeyword,
                       "LOC/PLACED constraints aren't allowed in MEMORY defined ADDRESS_BLOCKs");
        }
        lane.locKind = in_.take().is("LOC") ? Constraint::Loc : Constraint::Placed;
        in_.expect("=");
        const ParsedLocation parsed = readLocation(token().text);
        if (!parsed.location) in_.refuse(kError, parsed.error, parsed.expected);
        lane.location = *parsed.location;
        in_.advance();
    }

    void parseAddressInstance(AddressMapType& map) {
        in_.advance();
        const AddressSpaceDefType* const model =
            token().type == TokenType::Identifier ? mapping_.templateByName(token().text) : nullptr;
        if (!model) in_.unexpected("ADDRESS_TEMPLATE template name");
        in_.advance();
        AddressSpaceDefType space = newAddressSpace(map, takeName("ADDRESS_INSTANCE instance name"));
        const auto modes = in_.withModes(kRootMark);
        space.startAddress = readSingleNumber(Message::IllegalInstanceBase);
        space.endAddress = space.startAddress + model->endAddress;
        space.wordAddressing = model->wordAddressing;
        if (token().isOneOf({"/", "*/"})) in_.unexpected("absolute instance path");
        std::string prefix = readInstancePath(in_, PathUse::Prefix).text;
        if (!prefix.ends_with('/')) prefix += '/';
        in_.expectTerminator();

        space.ranges = model->ranges;
        for (BitLaneType* const lane : space.lanes()) {
            lane->name.insert(0, prefix);
            in_.charge(lane->name.size() + lane->inputFile.size() + lane->outputFile.size() +
                       lane->initFile.size());
            lane->absolutePath = false;
            lane->locKind = Constraint::None;
            if (!enterLane(space, lane->name))
                fail(kError, Message::DuplicateTemplateInstance, lane->name, space.name);
        }
        layoutAddressSpace(space);
        mapping_.addSpace(std::move(space));
    }

    Build& build_;
    AddressMappingType& mapping_;
    TokenStream& in_;
    KeywordTable memoryWords_, otherWords_;
};

void parseBmmFile(Build& build, const std::string& name, const std::string& startText) {
    InputFile file = openTextFile(name, "bmm");
    const std::string opened = file.name;
    const bool isEmpty = file.content.empty();
    TokenStream in(std::move(file), startText);
    BmmParser(build, in).parseBmmStatements();
    if (!isEmpty && build.hasStatements) return;
    listWarning(Message::EmptyFile, opened, "BMM");
    throw Failure{Result::EmptyFile};
}

void parseBmmText(Build& build, const std::string& text) {
    constexpr const char* kName = "BMMInfo.bmm";
    listDebug("BMM Info results.\n\n" + text);
    TokenStream in(kName, text);
    BmmParser(build, in).parseBmmStatements();
    if (!build.hasStatements) fail(Result::EmptyFile, Message::EmptyFile, kName, "BMM");
}

// Whoever opens a file warns of its extension.
std::string nameOfMapping(const std::vector<BmmEntry>& entries) {
    const auto named = std::ranges::find(entries, BmmEntry::Name, &BmmEntry::kind);
    if (named != entries.end()) return composeFileName(named->text, "bmm");
    if (entries.empty() || entries.front().kind == BmmEntry::Text) return "Auto_Generated.bmm";
    const fileSpecType parts(entries.front().text);
    return parts.compose(platform::equalWithoutCase(parts.extension, "bmm") ? "+bmm" : "bmm");
}

std::string asName(std::string text) {
    std::ranges::replace_if(
        text, [](char c) { return !isWordCharacter(c) && c != '-'; }, '_');
    if (text.starts_with('-')) text.front() = '_';
    return platform::isDigit(text.front()) ? '_' + text : text;
}

}  // namespace

std::unique_ptr<AddressMappingType> buildBmmMapping(const CmdOptionsType& options) {
    if (options.bmmFiles.empty() && !options.generatesMapping) {
        if (options.wantsDump) return nullptr;
        fail(Result::FileError, Message::NoBmmFiles);
    }
    const DeviceTableType* device = options.device;
    if (!device && !options.bitInput.empty()) device = openBitFile(options.bitInput).device;
    auto mapping = std::make_unique<AddressMappingType>(nameOfMapping(options.bmmFiles), device);
    mapping->generatesMaps = options.generatesMapping;
    Build build{*mapping};
    if (device) build.locations.emplace(*device);
    for (const BmmEntry& entry : options.bmmFiles) {
        if (entry.kind == BmmEntry::File) parseBmmFile(build, entry.text, options.defineText);
        if (entry.kind == BmmEntry::Text) parseBmmText(build, entry.text);
    }
    return mapping;
}

AddressSpaceDefType& generateSpaceForSegment(AddressMappingType& mapping, const std::string& fileName,
                                             std::uint32_t start, std::uint64_t size) {
    constexpr std::uint32_t kFirstId = 100;
    const fileSpecType file(fileName);
    std::string name;
    std::uint32_t id = 0;
    do {
        name = asName(Port::formatted("%s_%s_%ld", file.baseName, file.extension, mapping.generatedCount));
        id = kFirstId + mapping.generatedCount++;
    } while (mapping.isNameTaken(name) || mapping.mapByProcessorId(id));

    size = std::min(size, kAddressCount - start);
    const MEMORYType& type = mapping.addMemoryType(
        "memory_" + name, {.name = {}, .code = kUserMemory, .dataBits = size * 8, .widths = {8}});
    AddressMapType& map = mapping.addMap({name, ProcessorType::ConfigProm, id, true});
    AddressSpaceDefType space{&map, name + '.' + name, false, start, start + size - 1};
    const BitLaneType lane{"device_" + name + "_0", false, &type, 7, 0};
    space.ranges.push_back({&type, {BusBlockType{{lane}}}});
    layoutAddressSpace(space);
    return mapping.addSpace(std::move(space));
}

}  // namespace memmerge
