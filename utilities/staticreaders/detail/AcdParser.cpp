#include "utilities/staticreaders/detail/AcdParser.h"

#include <algorithm>
#include <array>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portstd/Letters.h"
#include "utilities/staticreaders/detail/Blanks.h"

namespace {

constexpr std::size_t kSeparatorsInOneEntry = 2;

// Characters that need no look as long as they stand behind another of a key or value.
constexpr auto kPlain = [] {
    std::array<bool, 256> plain;
    plain.fill(true);
    for (const char other : std::string_view(" \t\n\v\f\r\"#():,|="))
        plain[static_cast<unsigned char>(other)] = false;
    return plain;
}();
bool isPlain(char c) { return kPlain[static_cast<unsigned char>(c)]; }

// Appends an entry to a text in the form in which it is kept: without comments, quotes and the blanks that
// don't count.
class EntryNormalizer {
public:
    EntryNormalizer(const AcdSource& source, std::string_view raw, std::string& out)
        : source_(source), raw_(raw), out_(out) {}

    void normalize() {
        bool quoted = false;
        bool comment = false;
        char before = 0;
        for (const char* c = raw_.begin(); c != raw_.end(); before = *c++) {
            if (*c == '"') {
                quoted = !quoted;
            } else if (comment) {
                comment = *c != '\n';
            } else if (quoted) {
                if (*c != '\n') out_ += *c;
            } else if (*c == '#') {
                comment = true;
            } else if (isBlank(*c)) {
                if (depth_ != 0) out_ += *c;
            } else if (*c == '(' || *c == ')') {
                depth_ += *c == '(' ? 1 : -1;
                out_ += *c;
            } else {
                check(*c, before);
                const char* const end = std::find_if_not(c + 1, raw_.end(), &isPlain);
                out_.append(c, static_cast<std::size_t>(end - c));
                c = end - 1;
                last_ = *c;
            }
        }
    }

private:
    static bool isSeparator(char c) { return c == ':' || c == ',' || c == '|'; }

    void check(const char& c, char before) {
        if (isSeparator(c)) {
            checkSeparator(c);
        } else if (isBlank(before) && depth_ == 0 && c != '=' && last_ != '=' && !isSeparator(last_)) {
            const auto [file, line] = source_.placeOf({&c, 1});
            PORT_MESSAGE("StaticReaders")
                .issueFatal(33,
                            "acd file <%s> - bad key/value <%s>line %d: invalid delimiter <%c> inside token "
                            "detected.\n",
                            file, std::string(raw_), line, before);
        }
    }

    void checkSeparator(const char& c) {
        if (c == ':' && std::exchange(afterColon_, out_.size() + 1) == out_.size()) {
            const auto [file, line] = source_.placeOf({&c, 1});
            PORT_MESSAGE("StaticReaders")
                .issueFatal(33, "double colon found in key/value <%s>line %d: for acd file <%s>\n",
                            std::string(raw_), line, file);
        }
        if (separators_.find(c) == separators_.npos) separators_ += c;
        if (separators_.size() > kSeparatorsInOneEntry) {
            const auto [file, line] = source_.placeOf({&c, 1});
            PORT_MESSAGE("StaticReaders")
                .issueFatal(33, "illegal character '%c' found in key/value <%s>line %d: for acd file <%s>\n",
                            c, std::string(raw_), line, file);
        }
    }

    const AcdSource& source_;
    std::string_view raw_;
    std::string& out_;
    int depth_ = 0;                       // of parentheses
    char last_ = '=';                     // copied, leaving out parentheses and quoted text
    std::size_t afterColon_ = out_.npos;  // where a second one would be wrong
    std::string separators_;              // the different ones so far
};

class Parser {
public:
    Parser(const AcdSource& source, const SearchKeys& keys, Sfp_ACD::Table& table)
        : source_(source), rest_(source.text()), keys_(keys), table_(table) {}

    void parse() {
        plain_.reserve(rest_.size());  // so that it never moves
        while (const auto qualifier = readQualifier()) readBlock(keys_.find(*qualifier));
        fillTable();
    }

private:
    struct Found {
        std::string_view key, value;
        std::int32_t weight;
    };

    // The text up to and including this place, or all that is left.
    std::string_view take(std::size_t last) {
        const std::string_view taken = rest_.substr(0, last == rest_.npos ? last : last + 1);
        rest_.remove_prefix(taken.size());
        return taken;
    }
    void skipBlanksAndComments() {
        for (;;) {
            rest_.remove_prefix(std::min(rest_.find_first_not_of(kBlanks), rest_.size()));
            if (!rest_.starts_with('#')) return;
            take(rest_.find('\n'));
        }
    }

    std::optional<std::string> readQualifier();
    std::string normalizedQualifier(std::string_view qualifier, std::string_view raw) const;
    void readBlock(SearchKeys::const_iterator selecting);
    void fillTable();

    const AcdSource& source_;
    std::string_view rest_;
    const SearchKeys& keys_;
    Sfp_ACD::Table& table_;
    std::string plain_;  // the entries in their normal form, one behind the other
    std::vector<Found> found_;
};

// The qualifier in front of the next block, "NAME:SUB" of "name : sub::"; nothing at the end of the text.
std::optional<std::string> Parser::readQualifier() {
    skipBlanksAndComments();
    const std::string_view start = rest_;
    std::string qualifier;
    std::string_view piece;
    for (int pieces = 0; !rest_.empty(); ++pieces) {
        const bool afterColon = piece.ends_with(':');
        piece = take(rest_.find_first_of(":\n"));
        if (piece.size() > 1 && pieces >= 2) {
            PORT_MESSAGE("StaticReaders")
                .issueFatal(22, "acd file <%s> has extraneous data <%s> after valid qualifier <%s>\n",
                            source_.placeOf(piece).text(), std::string(piece), qualifier);
        }
        if (piece.find('=') != piece.npos) {
            PORT_MESSAGE("StaticReaders")
                .issueFatal(22,
                            "acd file <%s> has invalid qualifier <%s>. Please check previous key/value for "
                            "invalid termination\n.",
                            source_.placeOf(piece).text(), std::string(piece));
        }
        qualifier += piece;
        if (afterColon && piece == ":") break;
        if (piece.ends_with('\n')) skipBlanksAndComments();
    }
    if (qualifier.size() < 2) return std::nullopt;
    qualifier.resize(qualifier.size() - 2);
    return normalizedQualifier(qualifier, start);
}

std::string Parser::normalizedQualifier(std::string_view qualifier, std::string_view raw) const {
    const auto place = [&] { return source_.placeOf(raw).text(); };
    std::string normal;
    char previous = 0;
    bool inName = false;
    for (const char c : qualifier) {
        if (c == ';' || c == '#') {
            PORT_MESSAGE("StaticReaders")
                .issueFatal(34,
                            "illegal characater '%c' found in qualifier <%s>: for acd file <%s>: - (check "
                            "previous key for illegal termination)\n",
                            c, std::string(qualifier), place());
        }
        if (c == '"') {
            PORT_MESSAGE("StaticReaders")
                .issueWarning("illegal quote found in qualifier <%s> for acd file <%s>\n",
                              std::string(qualifier), place());
        } else if (inName && isBlank(previous) && !isBlank(c) && c != ':') {
            PORT_MESSAGE("StaticReaders")
                .issueFatal(34,
                            "acd file <%s> - bad qualifier <%s>: invalid delimiter <%c> inside token "
                            "detected. Note: ':' is the only allowed delimiter in qualifier. \n",
                            place(), std::string(qualifier), previous);
        }
        previous = c;
        if (isBlank(c)) continue;
        inName = c != ':';
        normal += Port::upper(c);
    }
    return normal;
}

// The entries up to ";;". Those of a block that no key selects are only checked.
void Parser::readBlock(SearchKeys::const_iterator selecting) {
    for (;;) {
        std::string_view raw = take(rest_.find(';'));
        if (raw.empty() || raw == ";") return;
        if (!raw.ends_with(';')) {
            PORT_MESSAGE("StaticReaders")
                .issueFatal(35, "acd file <%s>: - Missing terminator  ';' at the end of the file.\n",
                            source_.placeOf(raw).text());
        }
        raw.remove_suffix(1);
        const std::size_t start = plain_.size();
        EntryNormalizer(source_, raw, plain_).normalize();
        const std::string_view entry = std::string_view(plain_).substr(start);
        if (entry.empty() || selecting == keys_.end()) continue;
        const std::size_t equals = entry.find('=');
        if (equals == entry.npos) {
            PORT_MESSAGE("StaticReaders")
                .issueFatal(22, "acd file <%s> has bad key <%s> without equal sign\n",
                            source_.placeOf(raw).text(), std::string(entry));
        }
        found_.push_back({entry.substr(0, equals), entry.substr(equals + 1),
                          static_cast<std::int32_t>(selecting->size())});
    }
}

// Of the entries with one key the first of the greatest weight counts.
void Parser::fillTable() {
    std::ranges::stable_sort(found_, {}, &Found::key);
    for (auto first = found_.begin(); first != found_.end();) {
        const auto isOther = [&](const Found& entry) { return entry.key != first->key; };
        const auto end = std::find_if(first, found_.end(), isOther);
        const Found& entry = *std::ranges::max_element(first, end, {}, &Found::weight);
        table_.insert(table_.end(), {{entry.key, entry.value}, entry.weight});
        first = end;
    }
}

}  // namespace

void parseAcd(const AcdSource& source, const SearchKeys& keys, Sfp_ACD::Table& table) {
    Parser(source, keys, table).parse();
}
