#include "tests/svf/SvfPlayer.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <charconv>
#include <cmath>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

namespace svf {
namespace {

using board::TapState;
using Bits = std::vector<bool>;  // the first one is shifted first

constexpr std::size_t kLongestLine = 256;

// The words, numbers, values in parentheses and semicolons of a text, without its comments.
class Tokens {
public:
    explicit Tokens(std::string_view text) : text_(text) { checkLines(); }

    [[noreturn]] void refuse(const std::string& why) const {
        const auto line =
            1 + std::count(text_.begin(), text_.begin() + static_cast<std::ptrdiff_t>(begin_), '\n');
        throw std::runtime_error("line " + std::to_string(line) + ": " + why);
    }

    // In upper case; empty at the end of the text.
    const std::string& next() {
        token_ = read();
        return token_;
    }
    const std::string& current() const { return token_; }

    bool take(std::string_view word) {
        if (token_ != word) return false;
        next();
        return true;
    }
    void expect(std::string_view word) {
        if (!take(word)) refuse("'" + token_ + "' in place of '" + std::string(word) + "'");
    }

private:
    void checkLines() {
        while (begin_ < text_.size()) {
            const std::size_t end = std::min(text_.find('\n', begin_), text_.size());
            if (end - begin_ > kLongestLine) refuse("too long");
            begin_ = std::min(end + 1, text_.size());
        }
        begin_ = 0;
    }

    void skipBlanksAndComments() {
        while (position_ < text_.size()) {
            const bool comment = text_[position_] == '!' || text_.substr(position_, 2) == "//";
            if (comment)
                position_ = std::min(text_.find('\n', position_), text_.size());
            else if (std::isspace(static_cast<unsigned char>(text_[position_])))
                ++position_;
            else
                return;
        }
    }

    std::string read() {
        skipBlanksAndComments();
        begin_ = position_;
        if (position_ == text_.size()) return "";
        if (text_[position_] == '(') return readValue();
        std::string token;
        while (position_ < text_.size()) {
            const char letter = text_[position_];
            const bool belongs = std::isalnum(static_cast<unsigned char>(letter)) || letter == '.' ||
                                 letter == '+' || letter == '-';
            if (!belongs && !token.empty()) break;
            token += static_cast<char>(std::toupper(static_cast<unsigned char>(letter)));
            ++position_;
            if (!belongs) break;
        }
        return token;
    }

    std::string readValue() {
        const std::size_t end = text_.find(')', position_);
        if (end == std::string_view::npos) refuse("')' is missing");
        std::string value = "(";
        for (const char letter : text_.substr(position_ + 1, end - position_ - 1)) {
            if (std::isspace(static_cast<unsigned char>(letter))) continue;
            if (!std::isxdigit(static_cast<unsigned char>(letter))) refuse("a value that is not hexadecimal");
            value += letter;
        }
        if (value.size() == 1) refuse("an empty value");
        position_ = end + 1;
        return value;
    }

    std::string_view text_;
    std::size_t position_ = 0;
    std::size_t begin_ = 0;  // of the current token
    std::string token_;
};

// What one of the scan commands said last: a later one may leave out all but the length.
struct ScanData {
    std::uint32_t length = 0;
    std::optional<Bits> tdi;
    Bits mask;
    std::optional<Bits> expected;  // of this command only
};

class Player {
public:
    Player(std::string_view text, board::Board& board) : tokens_(text), board_(board) {}

    Played play() {
        while (!tokens_.next().empty()) {
            run();
            if (tokens_.current() != ";") tokens_.refuse("'" + tokens_.current() + "' in place of ';'");
            ++played_.commands;
        }
        return played_;
    }

private:
    void run() {
        static const std::map<std::string, void (Player::*)()> kCommands{
            {"ENDDR", &Player::endDr}, {"ENDIR", &Player::endIr},     {"FREQUENCY", &Player::frequency},
            {"HDR", &Player::pad},     {"HIR", &Player::pad},         {"TDR", &Player::pad},
            {"TIR", &Player::pad},     {"SDR", &Player::scanDr},      {"SIR", &Player::scanIr},
            {"STATE", &Player::moves}, {"RUNTEST", &Player::runTest}, {"TRST", &Player::testReset},
        };
        command_ = tokens_.current();
        const auto found = kCommands.find(command_);
        if (found == kCommands.end()) tokens_.refuse("no command '" + command_ + "'");
        tokens_.next();
        (this->*found->second)();
    }

    void endDr() { endDr_ = stableState(); }
    void endIr() { endIr_ = stableState(); }

    void frequency() {
        if (tokens_.current() == ";") return;
        number();
        tokens_.expect("HZ");
    }

    void testReset() {
        for (const char* mode : {"ON", "OFF", "Z", "ABSENT"}) {
            if (tokens_.take(mode)) return;
        }
        tokens_.refuse("no mode of TRST");
    }

    void pad() { readScan(); }
    void scanDr() { scan("HDR", "TDR", TapState::ShiftDr, endDr_); }
    void scanIr() { scan("HIR", "TIR", TapState::ShiftIr, endIr_); }

    void moves() {
        do {
            const auto state = anyState();
            if (!state) tokens_.refuse("no state '" + tokens_.current() + "'");
            go(*state);
            tokens_.next();
        } while (tokens_.current() != ";");
        if (!isStable(board_.state())) tokens_.refuse("a path that ends in no stable state");
    }

    void runTest() {
        if (const auto state = anyState()) {
            runState_ = endState_ = stableState();
        }
        go(runState_);
        double amount = number();
        if (tokens_.take("TCK")) {
            if (amount != std::floor(amount)) tokens_.refuse("part of a clock");
            for (auto clocks = static_cast<std::uint64_t>(amount); clocks > 0; --clocks) {
                clock(runState_ == TapState::TestLogicReset, false);
            }
            amount = tokens_.current() == ";" || tokens_.current() == "ENDSTATE" ? 0 : number();
            if (amount > 0) tokens_.expect("SEC");
        } else {
            tokens_.expect("SEC");
        }
        const auto microseconds = static_cast<std::uint64_t>(std::llround(amount * 1e6));
        played_.waitedMicroseconds += microseconds;
        board_.wait(std::chrono::microseconds(microseconds));
        if (tokens_.take("MAXIMUM")) {
            number();
            tokens_.expect("SEC");
        }
        if (tokens_.take("ENDSTATE")) endState_ = stableState();
        go(endState_);
    }

    void scan(const char* header, const char* trailer, TapState shiftState, TapState end) {
        ScanData& own = readScan();
        Bits sent, expected, mask;
        for (ScanData* part : {&scans_[header], &own, &scans_[trailer]}) {
            if (part->length == 0) continue;
            const Bits wanted = part->expected.value_or(Bits(part->length));
            const Bits compared = part->expected ? part->mask : Bits(part->length);
            sent.insert(sent.end(), part->tdi->begin(), part->tdi->end());
            expected.insert(expected.end(), wanted.begin(), wanted.end());
            mask.insert(mask.end(), compared.begin(), compared.end());
        }
        if (sent.empty()) return;
        go(shiftState);
        for (std::size_t i = 0; i < sent.size(); ++i) {
            const bool tdo = clock(i + 1 == sent.size(), sent[i]);
            if (mask[i] && tdo != expected[i]) tokens_.refuse("TDO differs at bit " + std::to_string(i));
        }
        go(end);
    }

    ScanData& readScan() {
        ScanData& scan = scans_[command_];
        const double length = number();
        if (length != std::floor(length) || length > 0x7FFFFFFF) tokens_.refuse("no length");
        if (scan.length != static_cast<std::uint32_t>(length)) {
            scan = {static_cast<std::uint32_t>(length), {}, {}, {}};
            scan.mask.assign(scan.length, true);
        }
        scan.expected.reset();
        std::string seen;
        while (tokens_.current() != ";") {
            const std::string parameter = tokens_.current();
            if (seen.find("/" + parameter + "/") != std::string::npos) tokens_.refuse(parameter + " twice");
            seen += "/" + parameter + "/";
            tokens_.next();
            if (parameter == "TDI")
                scan.tdi = value(scan.length);
            else if (parameter == "TDO")
                scan.expected = value(scan.length);
            else if (parameter == "MASK")
                scan.mask = value(scan.length);
            else if (parameter == "SMASK")
                value(scan.length);
            else
                tokens_.refuse("no parameter '" + parameter + "'");
        }
        if (scan.length > 0 && !scan.tdi) tokens_.refuse("a new length without TDI");
        return scan;
    }

    Bits value(std::uint32_t length) {
        const std::string digits = tokens_.current();
        if (digits.empty() || digits[0] != '(') tokens_.refuse("a value in parentheses is missing");
        Bits bits(length);
        for (std::size_t i = 0; i + 1 < digits.size(); ++i) {
            const char* digit = &digits[digits.size() - 1 - i];
            int nibble = 0;
            std::from_chars(digit, digit + 1, nibble, 16);
            for (std::size_t bit = 4 * i; nibble != 0; ++bit, nibble >>= 1) {
                if ((nibble & 1) == 0) continue;
                if (bit >= length) tokens_.refuse("a value with more bits than the length says");
                bits[bit] = true;
            }
        }
        tokens_.next();
        return bits;
    }

    double number() {
        const std::string& token = tokens_.current();
        double value = 0;
        const auto result = std::from_chars(token.data(), token.data() + token.size(), value);
        if (token.empty() || result.ec != std::errc() || result.ptr != token.data() + token.size() ||
            value < 0) {
            tokens_.refuse("'" + token + "' in place of a number");
        }
        tokens_.next();
        return value;
    }

    std::optional<TapState> anyState() const { return stateCalled(tokens_.current()); }

    static bool isStable(TapState state) {
        return state == TapState::TestLogicReset || state == TapState::RunTestIdle ||
               state == TapState::PauseDr || state == TapState::PauseIr;
    }

    TapState stableState() {
        const auto state = anyState();
        if (!state || !isStable(*state)) tokens_.refuse("no stable state '" + tokens_.current() + "'");
        tokens_.next();
        return *state;
    }

    void go(TapState target) { svf::go(board_, target); }
    bool clock(bool tms, bool tdi) { return board_.shift(std::uint64_t{tms}, std::uint64_t{tdi}, 1) != 0; }

    Tokens tokens_;
    board::Board& board_;
    Played played_;
    std::string command_;
    std::map<std::string, ScanData> scans_;
    TapState endDr_ = TapState::RunTestIdle;
    TapState endIr_ = TapState::RunTestIdle;
    TapState runState_ = TapState::RunTestIdle;
    TapState endState_ = TapState::RunTestIdle;
};

}  // namespace

std::optional<TapState> stateCalled(std::string_view word) {
    static constexpr std::array<const char*, 16> kNames{
        "RESET",    "IDLE",     "DRSELECT",  "DRCAPTURE", "DRSHIFT", "DREXIT1", "DRPAUSE", "DREXIT2",
        "DRUPDATE", "IRSELECT", "IRCAPTURE", "IRSHIFT",   "IREXIT1", "IRPAUSE", "IREXIT2", "IRUPDATE"};
    const auto* found = std::ranges::find(kNames, word);
    if (found == kNames.end()) return std::nullopt;
    return static_cast<TapState>(found - kNames.begin());
}

void go(board::Board& board, TapState target) {
    std::map<TapState, std::string> ways{{board.state(), ""}};
    for (std::vector<TapState> reached{board.state()}; !ways.contains(target);) {
        std::vector<TapState> further;
        for (const TapState state : reached) {
            for (const bool tms : {false, true}) {
                const TapState neighbour = board::next(state, tms);
                if (ways.emplace(neighbour, ways[state] + (tms ? '1' : '0')).second)
                    further.push_back(neighbour);
            }
        }
        reached = std::move(further);
    }
    for (const char tms : ways[target]) board.shift(std::uint64_t{tms == '1'}, 0, 1);
}

Played play(std::string_view text, board::Board& board) { return Player(text, board).play(); }

}  // namespace svf
