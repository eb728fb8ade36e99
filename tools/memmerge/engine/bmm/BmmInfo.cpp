#include "tools/memmerge/engine/bmm/BmmInfo.h"

#include <map>
#include <unordered_map>

#include "platform/bytes/Letters.h"
#include "tools/memmerge/engine/bmm/Phrases.h"
#include "tools/memmerge/engine/text/Paths.h"

namespace memmerge {
namespace {

constexpr Result kError = Result::BadDefinition;

const KeywordTable kLetters = {{"p", "a", "t", "j", "s", "f", "e", "c", "b", "w", "x", "m", "i", "n", "h"}};

struct FileSign {
    const char *sign, *clause;
};
constexpr FileSign kFileSigns[] = {{"<", "INPUT"}, {"<<", "INIT"}, {">", "OUTPUT"}};

struct LaneFile {
    const FileSign* kind;
    std::string name;
};

// One block RAM that "c" has described. Its key is bits + words x the width of the space that uses it.
struct Component {
    std::int64_t bits = 0, words = 0;
    std::string text = {};  // as a lane of an "f" range
};

struct Join {
    std::string name, addressing;
    std::uint32_t width;
    std::multimap<std::uint32_t, std::string> parts = {};  // by base address
};

// A space or template while its ranges are read.
struct Space {
    struct Range {
        std::string typeName, busBlocks;
    };

    std::string addressing;  // the letter, if any
    std::uint32_t width = 0;
    std::vector<Range> ranges = {};
    std::uint64_t size = 0;  // in its own addresses

    bool countsWords() const { return addressing == "w" || addressing == "x"; }
};

}  // namespace

struct scratch_BMM_Info {
    struct MemoryType {
        std::string name;
        std::uint64_t bytes;
    };

    std::vector<MemoryType> memoryTypes;
    std::string normalText = {};  // what was read, without references and hierarchy
    std::string hierarchyName = {}, hierarchyPath = "/";
    std::unordered_map<std::string, std::string> references = {};
    std::unordered_map<std::string, std::vector<Component>> components = {};
    std::vector<Join> joins = {};
    std::uint64_t laneCount = 0;
};

namespace {

// Each statement's function begins at its letter.
class InfoCompiler {
public:
    InfoCompiler(TokenStream& in, scratch_BMM_Info& info, std::vector<BmmEntry>& entries)
        : in_(in),
          info_(info),
          entries_(entries),
          letters_(in.withKeywords(kLetters)),
          modes_(in.withModes(kRootMark)) {}

    void compile() {
        struct Statement {
            std::string_view letter;
            void (InfoCompiler::*read)();
        };
        static constexpr Statement kStatements[] = {
            {"n", &InfoCompiler::mfName},
            {"m", &InfoCompiler::mfMemoryType},
            {"i", &InfoCompiler::mfAddressInstance},
            {"p", &InfoCompiler::mfAddressMap},
            {"a", &InfoCompiler::mfAddressSpace},
            {"t", &InfoCompiler::mfAddressTemplate},
            {"j", &InfoCompiler::mfJoin},
            {"e", &InfoCompiler::mfReferenceDefine},
            {"h", &InfoCompiler::mfHierarchy},
            {"c", &InfoCompiler::mfComponent},
        };
        for (in_.advance(); !token().isEnd() && !token().isOption();) {
            const auto* const statement = std::ranges::find_if(
                kStatements, [this](const Statement& s) { return token().is(s.letter); });
            if (statement == std::end(kStatements)) in_.unexpected(kStatementDue);
            (this->*statement->read)();
        }
        finish();
    }

    void compileJoins() {
        for (const Join& join : info_.joins) writeJoin(join);
        finish();
    }

private:
    static constexpr const char* kStatementDue = "BMM info keyword - m, i, c, r, t, p, j, a, s, or f";

    void finish() {
        if (bmmText_.empty()) return;
        listDebug("Compiled -mf command.\n\n" + bmmText_);
        entries_.push_back({BmmEntry::Text, std::move(bmmText_)});
    }

    enum Noted : bool { Unnoted, InNormalText };

    const Token& token() const { return in_.token(); }
    void note(const std::string& text) { info_.normalText += text + ' '; }

    Token take(Noted noted) {
        if (noted) note(token().text);
        return in_.take();
    }
    // Where a name is due, a letter is one.
    std::string takeName(const char* expected, Noted noted) {
        if (!token().isWord()) in_.unexpected(expected);
        return take(noted).text;
    }
    std::uint32_t takeNumber(const char* expected, Noted noted) {
        if (token().type != TokenType::Integer || token().value < 0 || token().value > UINT32_MAX)
            in_.unexpected(expected);
        return static_cast<std::uint32_t>(take(noted).value);
    }
    std::string takeAddressing(Noted noted) {
        return token().isOneOf({"b", "w", "x"}) ? take(noted).text : "";
    }

    // "x.y" gives "x_y".
    std::string readJoinedName(const char* expected) {
        const std::string name = takeName(expected, Unnoted);
        return in_.takeIf(".") ? name + '_' + takeName(expected, Unnoted) : name;
    }

    // What the present "*" stands for.
    const std::string& hierarchyName(
        const char* what = "address space name",
        const char* expected = "An address space name instead of a '*' wild") const {
        if (info_.hierarchyName.empty())
            failAt(token().place, kError, Message::MissingSymbol, what, expected);
        return info_.hierarchyName;
    }

    // A name, or a word that begins with "*". Each further "*" in it begins again with the next outer level
    // of the hierarchy. The present token stays its last one.
    std::string readComponentName() {
        if (token().isWord()) return token().text;
        if (!token().is("*")) in_.unexpected("COMPONENT_INFO 'c' component name");
        std::string name = hierarchyName();
        std::string_view levels = info_.hierarchyPath;
        while (!isBeforeBlank()) {
            in_.advance();
            if (token().is("*")) {
                const std::size_t slash = levels.rfind('/');
                name = levels.substr(slash + 1);
                levels = levels.substr(0, slash);
            } else {
                name += token().text;
            }
        }
        return name;
    }

    bool isBeforeBlank() {
        const std::string_view rest = in_.input().scanner.rest();
        return rest.empty() || rest.find_first_of(" \t\f\r\n") == 0;
    }

    std::vector<LaneFile> readFileClauses() {
        std::vector<LaneFile> files;
        for (;;) {
            const auto* const kind =
                std::ranges::find_if(kFileSigns, [this](const FileSign& s) { return token().is(s.sign); });
            if (kind == std::end(kFileSigns)) return files;
            if (!in_.peek().starts_with('*')) {
                files.push_back({kind, readPath(in_)});
                continue;
            }
            in_.advance();
            files.push_back({kind, readComponentName()});
            in_.advance();
        }
    }

    void mfName() {
        note("n");
        entries_.push_back({BmmEntry::Name, readPath(in_)});
        note(entries_.back().text);
    }

    void mfMemoryType() {
        take(InNormalText);
        const std::string name = takeName("DEFINE_MEMORY_TYPE 'm' memory name", InNormalText);
        const std::uint32_t bytes = takeNumber("DEFINE_MEMORY_TYPE 'm' memory size value", InNormalText);
        bmmText_ += Port::formatted("DEFINE_MEMORY_TYPE %s [0x%X]", name, bytes);
        while (token().isNumber()) bmmText_ += ' ' + take(InNormalText).text;
        bmmText_ += ";\n\n";
        info_.memoryTypes.push_back({name, bytes});
    }

    void mfAddressInstance() {
        in_.advance();
        const std::string model = takeName("ADDRESS_INSTANCE 'i' address template name", Unnoted);
        const std::string name = takeName("ADDRESS_INSTANCE 'i' address instance name", Unnoted);
        const std::uint32_t base = takeNumber("ADDRESS_INSTANCE 'i' instance base address value", Unnoted);
        const InstancePath path = readInstancePath(in_, PathUse::Info);
        bmmText_ += Port::formatted("ADDRESS_INSTANCE %s %s [0x%X] %s%s;\n\n", model, name, base,
                                    path.isAbsolute ? "*/" : "", path.text);
    }

    void mfAddressMap() {
        take(InNormalText);
        const std::string name = takeName("ADDRESS_MAP 'p' address map name", InNormalText);
        const std::string type = takeName("ADDRESS_MAP 'p' processor type name", InNormalText);
        const std::uint32_t id = takeNumber("ADDRESS_MAP 'p' processor ID value", InNormalText);
        bmmText_ += Port::formatted("ADDRESS_MAP %s %s %lu\n", name, type, id);
        while (token().is("a")) mfAddressSpace();
        bmmText_ += "END_ADDRESS_MAP;\n\n";
    }

    void mfAddressSpace() {
        take(InNormalText);
        std::string name;
        if (token().is("*")) {
            name = hierarchyName();
            in_.advance();
        } else {
            name = readJoinedName("ADDRESS_SPACE 'a' address space name");
        }
        note(name);
        Space space{takeAddressing(InNormalText)};
        const std::uint32_t base = takeNumber("ADDRESS_SPACE 'a' memory base address value", InNormalText);
        space.width = takeNumber("ADDRESS_SPACE 'a' bus width size value", InNormalText);
        mfRangeList(space);
        writeAddressSpace(name, base, space);
    }

    void writeAddressSpace(const std::string& name, std::uint32_t base, const Space& space) {
        writeSpace("ADDRESS_SPACE", name, Port::formatted("[0x%X:0x%X]", base, base + space.size - 1), space);
    }

    void mfAddressTemplate() {
        in_.advance();
        const std::string name = takeName("ADDRESS_TEMPLATE 't' template name", Unnoted);
        Space space{takeAddressing(Unnoted)};
        const std::uint32_t size = takeNumber("ADDRESS_TEMPLATE 't' memory size value", Unnoted);
        space.width = takeNumber("ADDRESS_TEMPLATE 't' bus width size value", Unnoted);
        mfRangeList(space);
        writeSpace("ADDRESS_TEMPLATE", name, Port::formatted("[0x%X]", size), space);
    }

    void writeSpace(const char* statement, const std::string& name, const std::string& bounds,
                    const Space& space) {
        const bool isCombined = space.ranges.size() > 1;
        const char* const addressing = space.countsWords()       ? " WORD_ADDRESSING"
                                       : space.addressing == "b" ? " BYTE_ADDRESSING"
                                                                 : "";
        bmmText_ +=
            Port::formatted("%s %s %s%s %s\n", statement, name,
                            isCombined ? "COMBINED" : space.ranges.front().typeName, addressing, bounds);
        for (const Space::Range& range : space.ranges) {
            bmmText_ += isCombined ? "ADDRESS_RANGE " + range.typeName + '\n' + range.busBlocks +
                                         "END_ADDRESS_RANGE;\n"
                                   : range.busBlocks;
        }
        bmmText_ += Port::formatted("END_%s;\n\n", statement);
    }

    void mfRangeList(Space& space) {
        while (token().isOneOf({"s", "f", "e", "h"})) {
            if (token().is("e")) {
                mfReferenceUse();
            } else if (token().is("h")) {
                mfHierarchy();
                if (token().is("e")) break;  // that defines a reference
            } else {
                mfRange(space);
            }
        }
        if (space.ranges.empty()) in_.unexpected("ADDRESS_SPACE 's' keyword");
    }

    scratch_BMM_Info::MemoryType takeMemoryType() {
        if (!token().isWord()) in_.unexpected("ADDRESS_SPACE 's' memory type name");
        const auto own = std::ranges::find_if(info_.memoryTypes, [this](const auto& type) {
            return platform::equalWithoutCase(type.name, token().text);
        });
        const MEMORYType* const blockRam = findGeneralMemoryType(token().text);
        if (!blockRam && own == info_.memoryTypes.end())
            in_.unexpected("ADDRESS_SPACE 's' memory type not defined");
        take(InNormalText);
        return blockRam
                   ? scratch_BMM_Info::MemoryType{std::string(blockRam->name), blockRam->countedBits() / 8}
                   : *own;
    }

    void mfRange(Space& space) {
        const bool isListed = take(InNormalText).is("f");
        const scratch_BMM_Info::MemoryType type = takeMemoryType();
        const std::uint64_t size = takeNumber("ADDRESS_SPACE 's' range byte size value", InNormalText);
        const Place widthPlace = token().place;
        const std::uint32_t width =
            takeNumber("ADDRESS_SPACE 's' address range bus width size value", InNormalText);

        const std::uint64_t lanes = width != 0 && space.width % width == 0 ? space.width / width : 0;
        const std::uint64_t bytes = space.countsWords() ? size * width / 8 : size;
        const std::uint64_t blocks = lanes * type.bytes == 0 ? 0 : bytes / (lanes * type.bytes);
        info_.laneCount += lanes * blocks;
        if (blocks == 0 || info_.laneCount > kMostLanes) {
            failAt(widthPlace, kError, Message::InconsistentRangeWidth, width, space.width);
        }
        const InstancePath path = readInstancePath(in_, PathUse::Info);
        note((path.isAbsolute ? "*/" : "") + path.text);

        std::string text;
        for (std::uint64_t block = 0; block < blocks; ++block) {
            text += "\tBUS_BLOCK\n";
            for (std::uint64_t lane = 0; lane < lanes; ++lane) {
                in_.charge(path.text.size());
                const std::uint64_t high = space.width - 1 - lane * width;
                text += "\t\t" + (isListed ? readListedLane(path, space.width)
                                           : numberedLane(path, block * lanes + lane));
                text += Port::formatted(" [%ld:%ld]", high, high + 1 - width);
                text += readLaneFiles() + ";\n";
            }
            text += "\tEND_BUS_BLOCK;\n";
        }
        space.ranges.push_back({type.name, std::move(text)});
        space.size += size;
    }

    const char* rootMark(bool isAbsolute) const {
        return isAbsolute && info_.hierarchyName.empty() ? "*/" : "";
    }

    std::string numberedLane(const InstancePath& range, std::uint64_t number) const {
        return rootMark(range.isAbsolute) + range.text + std::to_string(number);
    }

    std::string readListedLane(const InstancePath& range, std::uint32_t spaceWidth) {
        if (token().is("c")) mfComponentUse(spaceWidth);
        const InstancePath lane = readInstancePath(in_, PathUse::Info);
        const bool needsSlash = !range.text.empty() && !range.text.ends_with('/');
        const std::string path =
            rootMark(range.isAbsolute && lane.isAbsolute) + range.text + (needsSlash ? "/" : "") + lane.text;
        note(path);
        return path;
    }

    std::string readLaneFiles() {
        std::string clauses;
        for (const LaneFile& file : readFileClauses()) {
            note(file.kind->sign);
            note(file.name);
            clauses += Port::formatted(" %s = %s", file.kind->clause, writtenPath(file.name));
        }
        return clauses;
    }

    void mfHierarchy() {
        in_.advance();
        info_.hierarchyName = readInstancePath(in_, PathUse::Info).text;
        const std::string path = readInstancePath(in_, PathUse::Info).text;
        info_.hierarchyPath = path.empty() ? "/" : path;
    }

    // The following "s", "f" and "e" items, each range with the hierarchy that it stands in.
    std::string collectItems() {
        constexpr unsigned kWordsOfRange = 4;
        std::string text;
        while (token().isOneOf({"s", "f", "e"})) {
            const bool isRange = !token().is("e");
            if (isRange && !info_.hierarchyName.empty())
                text += "h " + info_.hierarchyName + ' ' + info_.hierarchyPath + ' ';
            in_.charge(info_.hierarchyName.size() + info_.hierarchyPath.size());
            text += collectItem(isRange ? kWordsOfRange : 1) + ' ';
        }
        return text;
    }

    // Up to the next statement or item; the first words behind the letter begin neither.
    std::string collectItem(unsigned dueWords) {
        const auto modes = in_.withModes(kBlanks | kLineEnds | kRawEscapes | kLiteralTruth);
        std::string text = token().text;
        bool followsBlank = false;
        for (in_.advance(); !token().isEnd() && !token().isOption(); in_.advance()) {
            const bool beginsWord =
                std::exchange(followsBlank, token().isBlank()) || token().followsHiddenBlank;
            if (token().isBlank()) continue;
            if (beginsWord) {
                if (dueWords == 0 && token().type == TokenType::Keyword && !token().is("c")) break;
                if (dueWords > 0) {
                    --dueWords;
                } else if (token().isOneOf({"c", "<", "<<", ">"})) {
                    dueWords = 1;
                }
                text += ' ';
            }
            text += token().type == TokenType::String ? '"' + token().text + '"' : token().text;
        }
        return text;
    }

    void mfReferenceDefine() {
        in_.advance();
        if (info_.references.contains(token().text)) in_.refuse(kError, Message::DuplicateReference);
        const std::string name = takeName("REFERENCE_INFO 'e' reference name", Unnoted);
        info_.references[name] = collectItems();
    }

    void mfReferenceUse() {
        in_.advance();
        if (!token().isWord()) in_.unexpected("REFERENCE_INFO 'e' reference name");
        const auto reference = info_.references.find(token().text);
        if (reference == info_.references.end()) in_.refuse(kError, Message::UnknownReference);
        in_.pushText("reference.txt", reference->second);
        in_.advance();
    }

    void mfComponent() {
        in_.advance();
        const std::string name = readComponentName();
        in_.advance();
        if (token().is("*")) {
            hierarchyName("component instance name", "A component instance name instead of a '*' wild");
            in_.advance();
        } else {
            if (!token().isWord()) in_.unexpected("COMPONENT_INFO 'c' instance name or '*' wild");
            info_.hierarchyPath = "/";
            info_.hierarchyName = readInstancePath(in_, PathUse::Info).text;
        }
        Component component = readComponentIndex();
        component.text =
            ' ' + (info_.hierarchyPath == "/" ? "" : info_.hierarchyPath + '/') + info_.hierarchyName;
        for (const LaneFile& file : readFileClauses()) {
            component.text += Port::formatted(" %s %s", file.kind->sign, writtenPath(file.name));
        }
        in_.charge(component.text.size());
        info_.components[name].push_back(std::move(component));
    }

    Component readComponentIndex() {
        constexpr const char* kExpected = "COMPONENT_INFO 'c' component instance index or instance range";
        if (!token().is("[")) return {takeNumber(kExpected, Unnoted)};
        const auto bits = static_cast<std::int32_t>(readBracketRange(in_).second);
        if (!token().is("[")) in_.unexpected(kExpected);
        return {bits, static_cast<std::int32_t>(readBracketRange(in_).second)};
    }

    // The lanes that follow are read from the component's block RAMs, the highest key first.
    void mfComponentUse(std::int64_t spaceWidth) {
        in_.advance();
        const std::string name = readComponentName();
        const auto found = info_.components.find(name);
        if (found == info_.components.end()) failAt(token().place, kError, Message::UnknownReference, name);
        std::vector<Component> parts = found->second;
        std::ranges::stable_sort(parts, std::greater(),
                                 [=](const Component& c) { return spaceWidth * c.words + c.bits; });
        std::string text;
        for (const Component& part : parts) text += part.text;
        in_.pushText("reference.txt", text + ' ');
        in_.advance();
    }

    void mfJoin() {
        in_.advance();
        Join join{readJoinedName("ADDRESS_SPACE 'j' address space join name"), takeAddressing(Unnoted), 0};
        const std::uint32_t base = takeNumber("ADDRESS_SPACE 'j' memory base address value", Unnoted);
        join.width = takeNumber("ADDRESS_SPACE 'j' bus width size value", Unnoted);
        auto known = std::ranges::find(info_.joins, join.name, &Join::name);
        if (known == info_.joins.end()) known = info_.joins.insert(known, std::move(join));
        known->parts.emplace_hint(known->parts.lower_bound(base), base, collectItems());
    }

    // A space has no gaps, so only the order of its pieces counts.
    void writeJoin(const Join& join) {
        const std::uint32_t base = join.parts.begin()->first;
        note(Port::formatted("a %s%s 0x%08lX %lu", join.name,
                             join.addressing.empty() ? "" : ' ' + join.addressing, base, join.width));
        Space space{join.addressing, join.width};
        for (const auto& [start, items] : join.parts) {
            if (start != base + space.size)
                listWarning(
                    Message::Verbatim,
                    Port::formatted("The piece of '%s' for 0x%08lX follows the others at 0x%08lX, since "
                                    "an address space has no gaps.",
                                    join.name, start, base + space.size));
            in_.pushText("joinInfo", items);
            in_.advance();
            mfRangeList(space);
            if (!token().isEnd()) in_.unexpected(kStatementDue);
        }
        writeAddressSpace(join.name, base, space);
    }

    TokenStream& in_;
    scratch_BMM_Info& info_;
    std::vector<BmmEntry>& entries_;
    const Setting<std::vector<const KeywordTable*>> letters_;
    const Setting<std::uint32_t> modes_;
    std::string bmmText_;
};

}  // namespace

void compileBmmInfo(TokenStream& in, CmdOptionsType& options) {
    std::shared_ptr<scratch_BMM_Info> info = std::move(options.bmmInfo);
    if (!info) info = std::make_shared<scratch_BMM_Info>();
    InfoCompiler(in, *info, options.bmmFiles).compile();
    options.bmmInfo = std::move(info);
}

void finishBmmInfo(CmdOptionsType& options) {
    const std::shared_ptr<scratch_BMM_Info> info = std::move(options.bmmInfo);
    if (!info) return;
    TokenStream joins("joinInfo", "");
    InfoCompiler(joins, *info, options.bmmFiles).compileJoins();
    options.generatedBmmText += info->normalText;
    options.bmmInfo = std::make_shared<scratch_BMM_Info>(scratch_BMM_Info{std::move(info->memoryTypes)});
}

}  // namespace memmerge
