/*
 * Plays a STAPL program on a board, straight from its tokens. The check at the end of the text is
 * tested first, then the text is cut into statements, and a survey of them all notes places,
 * variables and the action before the first one runs. From there a loop copies the next statement
 * into rest_, and the handlers take tokens off its front; what they leave is refused. Jumps, calls
 * and loops work by setting line_, the index of the next statement.
 */
#include "tests/stapl/StaplPlayer.h"

#include <algorithm>
#include <cctype>
#include <map>
#include <optional>
#include <stdexcept>
#include <utility>

#include "tests/stapl/Arrays.h"
#include "tests/svf/SvfPlayer.h"

namespace stapl {
namespace {

using board::TapState;
using Bits = std::vector<bool>;
using Statement = std::vector<std::string>;

[[noreturn]] void refuse(const std::string& why) { throw std::runtime_error(why); }

// The program in front of its last line, which has to hold its check.
std::string_view checkedProgram(std::string_view text) {
    // Without such a line npos + 1 wraps to 0: the program is empty, and the whole text is held
    // against its check.
    const std::size_t lastLine = text.rfind("\nCRC ") + 1;
    unsigned check = 0xFFFF;
    for (const char character : text.substr(0, lastLine)) {
        for (int bit = 0; bit < 8 && character != '\r'; ++bit) {
            check = ((character >> bit ^ check) & 1) != 0 ? check >> 1 ^ 0x8408 : check >> 1;
        }
    }
    if (text.substr(lastLine) != board::text("CRC %04X;\n", check ^ 0xFFFF))
        refuse("the CRC is wrong or missing");
    return text.substr(0, lastLine);
}

// A token reaches this far into the text.
std::size_t lengthOfToken(std::string_view text) {
    if (text[0] == '"') return text.find('"', 1) == text.npos ? text.size() : text.find('"', 1) + 1;
    // An array may run over several lines, and its letters include '@' and '_', so only a ',' or
    // ';' ends it.
    if (text[0] == '$' || text[0] == '@') return std::min(text.find_first_of(",;"), text.size());
    if (text.starts_with("<=")) return 2;
    const auto end = std::ranges::find_if(text, [](unsigned char c) { return !std::isalnum(c) && c != '_'; });
    return std::max<std::size_t>(end - text.begin(), 1);
}

// White space comes as tokens of one character that are empty once it is erased, and so drops out,
// as comments do. Strings keep their quotes and blanks.
std::vector<Statement> statementsOf(std::string_view text) {
    std::vector<Statement> statements(1);
    while (!text.empty()) {
        const std::size_t length =
            text[0] == '\'' ? std::min(text.find_first_of("\r\n"), text.size()) : lengthOfToken(text);
        std::string token(text.substr(0, length));
        text.remove_prefix(length);
        if (token[0] != '"') std::erase_if(token, [](unsigned char c) { return std::isspace(c); });
        if (token == ";") {
            statements.emplace_back();
        } else if (!token.empty() && token[0] != '\'') {
            statements.back().push_back(token);
        }
    }
    // Each ';' opens a new statement, so after the last one an empty statement has to be left,
    // which is removed.
    if (!statements.back().empty()) refuse("a ';' is missing");
    statements.pop_back();
    return statements;
}

class Player {
public:
    Player(std::string_view text, board::Board& board)
        : program_(statementsOf(checkedProgram(text))), board_(board) {}

    Played play() {
        for (std::size_t i = 0; i < program_.size(); ++i) survey(i);
        for (line_ = placeOf(action_); !hasEnded_;) {
            // A copy, since taking tokens uses it up and the statement may run again. line_ moves
            // on first, so that a jump can overwrite it and a call can save it.
            rest_ = program_.at(line_++);
            run();
            if (!rest_.empty()) refuse("a stray '" + rest_.front() + "'");
        }
        return played_;
    }

private:
    struct Loop {
        std::size_t start;
        std::int64_t last;
    };

    // A label is cut off first, so that the checks below see the statement's own word. It stands
    // for its own statement, a procedure's name for the one after its head.
    void survey(std::size_t index) {
        Statement& statement = program_[index];
        if (statement.size() > 2 && statement[1] == ":") {
            places_[statement[0]] = index;
            statement.erase(statement.begin(), statement.begin() + 2);
        }
        if (statement.at(0) == "PROCEDURE" && !places_.try_emplace(statement.at(1), index + 1).second)
            refuse("two procedures have one name");
        // The last word of the ACTION statement names the procedure to start in. Without one
        // action_ stays empty, and placeOf refuses it.
        if (statement[0] == "ACTION") action_ = statement.back();
        if (statement[0] == "INTEGER" || statement[0] == "BOOLEAN") variables_[statement.at(1)] = 0;
    }

    void run() {
        static const std::map<std::string, void (*)(Player&)> kStatements{
            {"BOOLEAN", [](Player& self) { self.assign(self.take()); }},
            {"IRSTOP", [](Player& self) { self.irStop_ = self.state(); }},
            {"DRSTOP", [](Player& self) { self.drStop_ = self.state(); }},
            {"PREIR", [](Player& self) { self.preIr_ = self.sizedArray(); }},
            {"POSTIR", [](Player& self) { self.postIr_ = self.sizedArray(); }},
            {"PREDR", [](Player& self) { self.preDr_ = self.sizedArray(); }},
            {"POSTDR", [](Player& self) { self.postDr_ = self.sizedArray(); }},
            {"IRSCAN",
             [](Player& self) { self.scan(self.preIr_, self.postIr_, TapState::ShiftIr, self.irStop_); }},
            {"DRSCAN",
             [](Player& self) { self.scan(self.preDr_, self.postDr_, TapState::ShiftDr, self.drStop_); }},
            {"STATE", [](Player& self) { self.moves(); }},
            {"WAIT", [](Player& self) { self.wait(); }},
            {"IF", [](Player& self) { self.branch(); }},
            {"GOTO", [](Player& self) { self.line_ = self.placeOf(self.take()); }},
            {"CALL",
             [](Player& self) {
                 // line_ already names the statement after the CALL, where ENDPROC goes on.
                 self.returns_.push_back(std::exchange(self.line_, self.placeOf(self.take())));
             }},
            {"ENDPROC", [](Player& self) { self.leaveProcedure(); }},
            {"FOR", [](Player& self) { self.beginLoop(); }},
            {"NEXT", [](Player& self) { self.repeatLoop(); }},
            {"PRINT", [](Player& self) { self.played_.printed.push_back(self.take()); }},
            {"EXIT", [](Player& self) { self.exit(); }},
        };
        const std::string word = take();
        const auto found = kStatements.find(word);
        found == kStatements.end() ? assign(word) : found->second(*this);
    }

    std::string take() {
        if (rest_.empty()) refuse("a statement ends too early");
        std::string token = std::move(rest_.front());
        rest_.erase(rest_.begin());
        return token;
    }
    // A mismatch leaves rest_ as it was. The last term is there to remove the token.
    bool take(std::string_view token) { return !rest_.empty() && rest_.front() == token && !take().empty(); }
    void expect(const std::string& token) {
        if (!take(token)) refuse("'" + token + "' is missing");
    }

    std::size_t placeOf(const std::string& name) const {
        if (!places_.contains(name)) refuse("no label or procedure '" + name + "'");
        return places_.at(name);
    }
    std::int64_t& variable(const std::string& name) {
        if (!variables_.contains(name)) refuse("no variable or statement '" + name + "'");
        return variables_[name];
    }

    std::int64_t operand() {
        if (take("!")) return operand() == 0;
        if (!take("(")) return std::isdigit(rest_.at(0)[0]) ? std::stoll(take()) : variable(take());
        const std::int64_t value = expression();
        expect(")");
        return value;
    }
    // With one operator at most.
    std::int64_t expression() {
        // Longer expressions need parentheses: of 1 + 2 * 3 only 1 + 2 is read, and * 3 stays
        // behind to be refused.
        const std::int64_t left = operand();
        if (take("+")) return left + operand();
        if (take("*")) return left * operand();
        if (take("/")) return left / operand();
        if (take(">")) return left > operand();
        if (take("<=")) return left <= operand();
        return left;
    }

    void assign(const std::string& name) {
        // The reference stays valid while the expression reads other variables, since a std::map
        // doesn't move its elements.
        std::int64_t& value = variable(name);
        expect("=");
        value = expression();
    }
    void branch() {
        const bool holds = expression() != 0;
        expect("THEN");
        // The statement after THEN is the rest of this one. If the condition fails it is dropped
        // unread, or play() would call it stray.
        holds ? run() : rest_.clear();
    }
    void beginLoop() {
        assign(take());
        expect("TO");
        // line_ is the first statement of the body by now. The limit is worked out once, and a
        // second FOR replaces the loop, so loops don't nest.
        loop_ = {line_, expression()};
    }
    void repeatLoop() {
        if (!loop_) refuse("NEXT without FOR");
        if (++variable(take()) <= loop_->last) {
            line_ = loop_->start;
        } else {
            loop_.reset();
        }
    }
    void leaveProcedure() {
        // The action's own procedure was entered without a CALL, so its ENDPROC finds no place to
        // return to; EXIT has to come first.
        if (returns_.empty()) refuse("the action ends without EXIT");
        line_ = returns_.back();
        returns_.pop_back();
    }
    void exit() {
        played_.exitCode = expression();
        hasEnded_ = true;
    }

    TapState state() {
        const std::string word = take();
        const auto state = svf::stateCalled(word);
        if (!state) refuse("no state '" + word + "'");
        return *state;
    }
    void moves() {
        do {
            const TapState target = state();
            // Five clocks with TMS high reach Test-Logic-Reset from whatever state the TAP is in.
            if (target == TapState::TestLogicReset) board_.shift(0b11111, 0, 5);
            svf::go(board_, target);
        } while (!rest_.empty());
    }
    void wait() {
        const bool namesState = svf::stateCalled(rest_.at(0)).has_value();
        svf::go(board_, namesState ? state() : TapState::RunTestIdle);
        if (namesState) expect(",");
        std::int64_t amount = expression();
        if (take("USEC")) {
            board_.wait(std::chrono::microseconds(amount));
            return played_.waitedMicroseconds.push_back(amount);
        }
        // Each cycle keeps the TAP where it is: Test-Logic-Reset needs TMS high for that, the
        // other stable states low.
        expect("CYCLES");
        while (amount-- > 0) board_.shift(std::uint64_t{board_.state() == TapState::TestLogicReset}, 0, 1);
    }

    Bits array(std::size_t size) {
        const std::string literal = take();
        played_.compressedArrays += literal[0] == '@';
        Bits bits = bitsOf(literal);
        // Hexadecimal digits give four bits each, so a 5-bit array written as $1F has 8 bits, of
        // which the lowest 5 stay.
        if (bits.size() < size) refuse("an array is shorter than its scan");
        bits.resize(size);
        return bits;
    }
    Bits sizedArray() {
        const auto size = static_cast<std::size_t>(expression());
        // A size of 0 may stand alone, as in PREIR 0; a larger one needs an array.
        return take(",") || size > 0 ? array(size) : Bits();
    }

    void scan(const Bits& before, const Bits& after, TapState shiftState, TapState stop) {
        const Bits own = sizedArray();
        Bits sent = before, answer;
        sent.insert(sent.end(), own.begin(), own.end());
        sent.insert(sent.end(), after.begin(), after.end());
        svf::go(board_, shiftState);
        for (std::size_t i = 0; i < sent.size(); ++i) {
            // TMS is high with the last bit only, which leaves the shift state as that bit moves.
            answer.push_back(board_.shift(std::uint64_t{i + 1 == sent.size()}, std::uint64_t{sent[i]}, 1) !=
                             0);
        }
        svf::go(board_, stop);
        // The answer is as long as all that was sent: with 4 bits before, 10 own and 2 after, bits
        // 4 to 13 are compared.
        if (take(",")) compare({answer.begin() + before.size(), answer.end() - after.size()});
    }
    void compare(const Bits& answer) {
        expect("COMPARE");
        const Bits expected = array(answer.size());
        expect(",");
        const Bits mask = array(answer.size());
        expect(",");
        // A mismatch doesn't end the run: it leaves 0 in the variable for the program to test.
        // Where the mask is 0 a difference doesn't count.
        std::int64_t& isEqual = variable(take()) = 1;
        for (std::size_t i = 0; i < answer.size(); ++i) isEqual &= !mask[i] || answer[i] == expected[i];
    }

    std::vector<Statement> program_;
    board::Board& board_;
    std::map<std::string, std::size_t> places_;
    std::map<std::string, std::int64_t> variables_;
    std::string action_;
    std::size_t line_ = 0;  // of the next statement
    Statement rest_;        // of the present one
    std::vector<std::size_t> returns_;
    std::optional<Loop> loop_;
    // Kept for later scans until the same statement sets them again.
    Bits preIr_, postIr_, preDr_, postDr_;
    TapState irStop_ = TapState::RunTestIdle, drStop_ = TapState::RunTestIdle;
    bool hasEnded_ = false;
    Played played_;
};

}  // namespace

Played play(std::string_view text, board::Board& board) { return Player(text, board).play(); }

}  // namespace stapl
