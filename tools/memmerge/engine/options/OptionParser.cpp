#include "tools/memmerge/engine/options/OptionParser.h"

#include "platform/bytes/Letters.h"
#include "tools/memmerge/engine/bmm/BmmInfo.h"
#include "tools/memmerge/engine/messages/CatalogueFiles.h"
#include "tools/memmerge/engine/text/Paths.h"
#include "tools/memmerge/engine/text/TokenStream.h"

namespace memmerge {
namespace {

constexpr Result kError = Result::BadOption;

struct Flag {
    char letter;
    std::uint32_t bit;
};
constexpr Flag kDumpLetters[] = {{'a', kHeadlessDump}, {'b', kBriefDump}, {'e', kExtendedDump},
                                 {'p', kParityDump},   {'r', kRawDump},   {'u', kUsedOnlyDump}};
constexpr Flag kMessageLetters[] = {
    {'s', kStatusMessages},        {'i', kInfoMessages},  {'w', kWarningMessages}, {'e', kErrorMessages},
    {'x', kInternalErrorMessages}, {'f', kFatalMessages}, {'d', kDebugMessages}};

struct Output {
    char letter;
    const char* word;
    std::string CmdOptionsType::*name;
};
constexpr Output kOutputs[] = {
    {'u', "UCF", &CmdOptionsType::ucfOutput},   {'v', "Verilog", &CmdOptionsType::verilogOutput},
    {'h', "VHDL", &CmdOptionsType::vhdlOutput}, {'m', "MEM", &CmdOptionsType::memOutput},
    {'b', "BIT", &CmdOptionsType::bitOutput},   {'p', "BMM", &CmdOptionsType::bmmOutput},
    {'d', "DMP", &CmdOptionsType::dumpOutput},
};

// Hands each letter to `apply` with its row of the table, which has it in lower case.
template <class Row>
void applyLetters(const char* option, const std::string& letters, const Place& place,
                  std::span<const Row> table, const char* shownSet, auto apply) {
    for (std::size_t i = 0; i < letters.size(); ++i) {
        const auto row = std::ranges::find(table, platform::lower(letters[i]), &Row::letter);
        if (row == table.end()) failAt(place, kError, Message::IllegalLetter, option, letters, shownSet);
        if (letters.find(letters[i]) < i) failAt(place, kError, Message::DuplicateLetter, option, letters);
        apply(*row, letters[i] != row->letter);
    }
}

void setBit(std::uint32_t& word, std::uint32_t bit, bool on) { word = on ? word | bit : word & ~bit; }

std::int32_t printProgress(std::uint32_t percent, const char* text) {
    listing().print("%s %ld%%\n", text, percent);
    return 0;
}

// Each option's function begins at the option's word and leaves the token behind its arguments.
class OptionParser {
public:
    OptionParser(TokenStream& in, CmdOptionsType& options)
        : in_(in), options_(options), words_(in.withKeywords(keywords())) {
        in_.setModes(kNoJoining);
    }

    // From the present token on. False when there is no option.
    bool parseOptions() {
        const bool hasOptions = !token().isEnd();
        while (!token().isEnd()) {
            const auto option =
                std::ranges::find_if(table(), [this](const Option& o) { return token().is(o.word); });
            if (option == table().end()) in_.unexpected("a command switch", kError);
            option->read(*this);
        }
        return hasOptions;
    }

private:
    struct Option {
        std::string_view word;
        void (*read)(OptionParser&);
    };

    // Each word before those that it begins with.
    static std::span<const Option> table() {
        using P = OptionParser;
        static constexpr Option kOptions[] = {
            {"-bd", [](P& p) { p.readDataFile(); }},
            {"-md", [](P& p) { p.readDataFile(); }},
            {"-bx", [](P& p) { p.readMemPath(); }},
            {"-bf", [](P& p) { compileBmmInfo(p.in_, p.options_); }},
            {"-mf", [](P& p) { compileBmmInfo(p.in_, p.options_); }},
            {"-bm", [](P& p) { addBmmFile(p.options_, readPath(p.in_)); }},
            {"-mm", [](P& p) { addBmmFile(p.options_, readPath(p.in_)); }},
            {"-bt", [](P& p) { p.options_.bitInput = readPath(p.in_); }},
            {"-log", [](P& p) { setLogFile(p.options_, readPath(p.in_)); }},
            {"-d", [](P& p) { p.readDump(); }},
            {"-f", [](P& p) { p.readFile(); }},
            {"-h", [](P& p) { p.readHelp(); }},
            {"-intstyle", [](P& p) { p.readStyle(); }},
            {"-i", [](P& p) { p.set(p.options_.ignoresUndefinedRanges, true); }},
            {"-a", [](P& p) { p.options_.loadsInitFiles = p.readSwitch("a"); }},
            {"-o", [](P& p) { p.readOutput(); }},
            {"-pp", [](P& p) { p.options_.preprocessFile = readPath(p.in_); }},
            {"-pg", [](P& p) { p.set(p.options_.progress, &printProgress); }},
            {"-p", [](P& p) { p.readPart(); }},
            {"-q", [](P& p) { p.readClasses(); }},
            {"-u", [](P& p) { p.set(p.options_.writesUnusedSpaces, true); }},
            {"-w", [](P& p) { p.readSwitch("w"); }},  // files are overwritten in any case
            {"-I", [](P& p) { p.readIncludeFolders(); }},
            {"-D", [](P& p) { p.readDefinition(); }},
            {"-msgc", [](P& p) { p.writeCatalogue(writeMessageSourceFile); }},
            {"-msg", [](P& p) { p.writeCatalogue(writeMessageFile); }},
        };
        return kOptions;
    }

    static const KeywordTable& keywords() {
        static const KeywordTable words = [] {
            KeywordTable made;
            for (const Option& option : table()) made.options.push_back(option.word);
            return made;
        }();
        return words;
    }

    const Token& token() const { return in_.token(); }
    bool isAtIdentifier() const { return token().type == TokenType::Identifier; }
    bool isAt(std::string_view word) const { return isAtIdentifier() && token().text == word; }
    bool isBehindArguments() const { return token().isEnd() || token().isOption() || token().is("-"); }
    [[noreturn]] void refuse(Message message, const auto&... values) const {
        failAt(token().place, kError, message, values...);
    }

    template <class Value>
    void set(Value& field, Value value) {
        field = value;
        in_.advance();
    }

    // `missing` follows the message about what stands there instead.
    std::string readFileName(Message missing) {
        if (std::optional<std::string> name = tryPath(in_)) return std::move(*name);
        listErrorAt(token().place, Message::IllegalPathStart, token().shown());
        if (missing == Message::MissingDataFile && !isBehindArguments()) throw Failure{Result::FileError};
        refuse(missing);
    }

    void readDataFile() { options_.dataFiles.push_back(readClauses(readFileName(Message::MissingDataFile))); }

    void readMemPath() {
        const std::optional<std::string> path = tryPath(in_);
        if (!path && !isBehindArguments()) in_.refuse(Result::FileError, Message::IllegalPathStart);
        options_.memPaths.push_back(readClauses(path.value_or(".")));
    }

    BDSwitchDataType readClauses(std::string file) {
        BDSwitchDataType data{std::move(file)};
        while (!isBehindArguments()) {
            if (isAt("boot")) {
                if (std::exchange(data.boots, true)) refuse(Message::SecondBoot);
                data.bootAddress = readAddress();
            } else if (isAt("start")) {
                if (data.startAddress) refuse(Message::SecondStart);
                data.startAddress = readAddress();
            } else if (isAt("tag")) {
                if (!data.tags.empty()) refuse(Message::SecondTagList);
                data.tags = readTags();
            } else {
                refuse(Message::UnknownDataClause, token().shown());
            }
        }
        return data;
    }

    std::optional<std::uint32_t> readAddress() {
        in_.advance();
        if (!token().isNumber()) return std::nullopt;
        if (token().value < 0 || token().value > UINT32_MAX)
            in_.refuse(kError, Message::IllegalToken, "32-bit address");
        return static_cast<std::uint32_t>(in_.take().value);
    }

    // A command line has a name with a '-' in quotes.
    bool isAtTag() const {
        return token().type == TokenType::String ||
               (isAtIdentifier() && !isAt("tag") && !isAt("boot") && !isAt("start"));
    }

    std::vector<std::string> readTags() {
        in_.advance();
        if (!isAtTag()) refuse(Message::MissingTag);
        std::vector<std::string> tags;
        while (isAtTag()) {
            std::string& name = tags.emplace_back(in_.take().text);
            if (!in_.takeIf(".")) continue;
            if (!isAtIdentifier()) refuse(Message::MissingTag);
            name += '.' + in_.take().text;
        }
        return tags;
    }

    void readDump() {
        set(options_.wantsDump, true);
        if (!isAtIdentifier()) return;
        applyLetters<Flag>(
            "-d", token().text, token().place, kDumpLetters, "aAbBeErRuUpP",
            [this](const Flag& flag, bool isCapital) { setBit(options_.dumpFlags, flag.bit, !isCapital); });
        in_.advance();
    }

    void readClasses() {
        in_.advance();
        if (!isAtIdentifier()) return;
        setMessageClasses(options_, token().text, token().place);
        in_.advance();
    }

    void readOutput() {
        in_.advance();
        if (token().isEnd()) refuse(Message::MissingOutputLetters);
        const Token letters = token();
        setOutputs(options_, letters.text, readFileName(Message::MissingOutputName), letters.place);
    }

    void readPart() {
        in_.advance();
        setPartName(options_, token().shown(), token().place);
        in_.advance();
    }

    bool readSwitch(const char* option) {
        constexpr std::string_view kOn[] = {"on", "yes", "true"}, kOff[] = {"off", "no", "false"};
        const auto modes = in_.withModes(kLiteralTruth);
        in_.advance();
        if (isBehindArguments()) return true;
        const bool isOn = std::ranges::count(kOn, token().text) > 0;
        if (!isOn && std::ranges::count(kOff, token().text) == 0)
            refuse(Message::IllegalSwitch, option, token().text);
        in_.advance();
        return isOn;
    }

    void readStyle() {
        in_.advance();
        if (isBehindArguments()) refuse(Message::MissingStyle);
        if (!isAt("silent") && !isAt("kem") && !isAt("zorun")) refuse(Message::IllegalStyle, token().text);
        setMessageFilter(options_.messageFilter = 0);
        in_.advance();
    }

    void readFile() {
        const Place place = token().place;
        readOptionFile(options_, readPath(in_), place);
    }

    void readHelp() {
        for (in_.advance(); isAtIdentifier();) options_.helpWords.push_back(in_.take().text);
        throw Failure{Result::NothingToDo};
    }

    void readIncludeFolders() {
        for (std::string& folder : readFolders(in_)) options_.includeFolders.push_back(std::move(folder));
        setIncludePath(options_.includeFolders);
    }

    void readDefinition() {
        in_.advance();
        if (!isAtIdentifier()) return;
        std::string line = "#define " + in_.take().text;
        if (token().is("=")) {
            bool hasBegun = false, isInQuotes = false;
            const auto ends = [&](const Token& next) {
                if (next.isBlank()) return hasBegun && (!isInQuotes || next.endsLine());
                hasBegun = true;
                isInQuotes ^= next.is("\"");
                return false;
            };
            line += ' ' + in_.collectText(ends).text;
            in_.skipBlanks();
        }
        options_.defineText += line + '\n';
    }

    void writeCatalogue(void (*write)(const std::string&)) {
        write(readPath(in_));
        throw Failure{Result::CatalogueWritten};
    }

    TokenStream& in_;
    CmdOptionsType& options_;
    const Setting<std::vector<const KeywordTable*>> words_;
};

void parseAll(TokenStream& in, CmdOptionsType& options) {
    OptionParser parser(in, options);
    in.advance();
    parser.parseOptions();
}

bool isFileNameDue(std::span<const char* const> before) {
    constexpr std::string_view kBeforeFile[] = {"-bd",  "-md", "-bx", "-bm",  "-mm",  "-bt",
                                                "-log", "-f",  "-pp", "-msg", "-msgc"};
    const bool followsOutputLetters = before.size() > 1 && before.last(2).front() == std::string_view("-o");
    return followsOutputLetters || std::ranges::count(kBeforeFile, before.back()) > 0;
}

std::string writtenFolders(const std::string& list) {
    std::string text;
    for (std::size_t start = 0; start <= list.size();) {
        const std::string folder = list.substr(start, list.find_first_of(":;", start) - start);
        text += (start == 0 ? "" : ";") + writtenPath(folder);
        start += folder.size() + 1;
    }
    return text;
}

// The name of a file or folder stands for itself, whatever signs it has.
std::string writtenArgument(const std::string& argument, std::span<const char* const> before) {
    if (!argument.starts_with('-')) {
        if (isFileNameDue(before)) return writtenPath(argument);
        if (before.back() == std::string_view("-I")) return writtenFolders(argument);
    }
    const bool isPlain = std::ranges::all_of(argument, [](char c) { return c > ' ' && c <= '~'; }) &&
                         argument.find('-', 1) == argument.npos;
    return isPlain ? argument : quotedPath(argument);
}

}  // namespace

void parseCommandOptions(const std::string& text, CmdOptionsType& options) {
    options = {};
    TokenStream in("cmdString", text);
    OptionParser parser(in, options);
    options.commandPath = readPath(in);
    if (!parser.parseOptions()) throw Failure{Result::NothingToDo};
    finishBmmInfo(options);
    if (!options.generatedBmmText.empty())
        listDebug("Combined BMM info.\n\n" + options.generatedBmmText + '\n');
    if (options.preprocessFile.empty() && options.bmmFiles.empty() && !options.wantsDump &&
        options.dataFiles.empty()) {
        fail(kError, Message::MissingBmmFile);
    }
}

void parseOptionText(const std::string& text, CmdOptionsType& options) {
    TokenStream in("cmdString", text);
    parseAll(in, options);
}

std::string joinCommandArguments(std::span<const char* const> arguments) {
    if (arguments.empty()) return {};
    const std::string_view program = arguments.front();
    std::string text = writtenPath(std::string(program.substr(program.rfind('/') + 1)));
    for (std::size_t i = 1; i < arguments.size(); ++i)
        text += ' ' + writtenArgument(arguments[i], arguments.first(i));
    return text;
}

void addBmmFile(CmdOptionsType& options, const std::string& name) {
    if (name == "*") {
        options.generatesMapping = true;
    } else {
        options.bmmFiles.push_back({BmmEntry::File, name});
    }
}

void setPartName(CmdOptionsType& options, const std::string& name, const Place& place) {
    const DeviceTableType* const device = isOneWord(name) ? lookupDeviceTable(name) : nullptr;
    if (!device) failAt(place, kError, Message::UnsupportedDevice, name);
    options.partName = name;
    options.device = device;
}

void setOutputs(CmdOptionsType& options, const std::string& letters, const std::string& name,
                const Place& place) {
    if (letters.empty()) failAt(place, kError, Message::MissingOutputLetters);
    if (name.empty()) failAt(place, kError, Message::MissingOutputName);
    applyLetters<Output>("-o", letters, place, kOutputs, "uUvVhHmMbBpPdD", [&](const Output& output, bool) {
        if (!(options.*output.name).empty()) failAt(place, kError, Message::SecondOutputName, output.word);
        options.*output.name = name;
    });
}

void setMessageClasses(CmdOptionsType& options, const std::string& letters, const Place& place) {
    // The letters before a refused one count, but can't hide the message about it.
    const Result result = resultOf([&] {
        applyLetters<Flag>(
            "-q", letters, place, kMessageLetters, "sSiIwWeE",
            [&](const Flag& flag, bool isCapital) { setBit(options.messageClasses, flag.bit, isCapital); });
    });
    setMessageFilter(options.messageFilter = options.messageClasses);
    if (result != Result::Success) throw Failure{result};
}

void setLogFile(CmdOptionsType& options, const std::string& name) {
    options.logFile = name;
    nameLogFile(name);
}

void readOptionFile(CmdOptionsType& options, const std::string& name, const Place& place) {
    if (!options.optionFile.empty()) failAt(place, kError, Message::SecondOptionFile);
    options.optionFile = name;
    InputFile file = openTextFile(name, "opt");
    if (file.content.empty()) fail(Result::EmptyFile, Message::EmptyFile, file.name, "option");
    TokenStream in(std::move(file));
    if (resultOf([&] { parseAll(in, options); }) != Result::Success)
        failAt(place, kError, Message::OptionFileError, name);
}

void addBmmInfo(CmdOptionsType& options, const std::string& statements) {
    TokenStream in("cmdString", statements);
    in.setModes(kNoJoining);
    compileBmmInfo(in, options);
}

bool isOneWord(std::string_view text) {
    const auto belongs = [](char c) { return isWordCharacter(c) || c == '-' || c == '.'; };
    return !text.empty() && !text.starts_with('-') && std::ranges::all_of(text, belongs);
}

}  // namespace memmerge
