/*
 * Runs short texts through TokenStream and compares what a parser would read, from the cutting of
 * tokens to runaway text, written output and file names. Many cases go through tokensOf(), which
 * reads a text to its end and answers the tokens or the outcome. Each text gets a stream of its
 * own, so a macro defined in one case isn't known in the next.
 */
#include "tools/memmerge/engine/text/TokenStream.h"

#include "tools/memmerge/engine/testing/EngineTest.h"
#include "tools/memmerge/engine/text/Paths.h"

namespace memmerge {
namespace {

using namespace std::string_literals;

struct Case {
    std::string text, expected;
};

class Preprocessor : public EngineTest {
protected:
    // The tokens between blanks, strings in <>; after a failure or message, the outcome.
    std::string tokensOf(const std::string& text) {
        std::string tokens;
        const std::string outcome = outcomeOf([&] {
            TokenStream in("in", text);
            for (in.advance(); !in.token().isEnd(); in.advance()) {
                const Token& token = in.token();
                tokens += (tokens.empty() ? "" : " ") +
                          (token.type == TokenType::String ? '<' + token.text + '>' : token.text);
            }
        });
        // Even a message without a failure hides the tokens: defining A twice alike gives "0: 85".
        return outcome == "0" ? tokens : outcome;
    }

    void expectTokens(std::initializer_list<Case> cases) {
        for (const Case& c : cases) EXPECT_EQ(tokensOf(c.text), c.expected) << c.text;
    }
};

TEST_F(Preprocessor, CutsTextIntoTokens) {
    expectTokens({
        {"a<<=b<<c<d!~e", "a <<= b << c < d !~ e"},
        {"12L 12Q 1e5 0b101 0n2 1.5.2", "12 L 12Q 1e5 0b101 0n2 1.5 . 2"},
        {"-7 a-7 3-5 - 5", "-7 a-7 3 -5 - 5"},
        {"a /* b /* c */ \n d */ e // f\n g ## h\n */ i", "a e g i"},
        {"a /* \xFF \0 */ b \xFF c"s, "a b \xFF c"},
        {"\"a\\\"\\101\\x4a\\q\" \n \"b\\\nc\" x", "<a\"AJqbc> x"},
        {"a\\\nb \\;", "a b ;"},
        {"#includex # x", "# includex # x"},
        {"TRUE false defined DEFINED", "1 0 defined DEFINED"},
        {"\r\r\n\n\r\n__LINE__ __FILE__", "5 in"},
        {"a /* b", "3: 39"},
        {"\"a\nb\"", "3: 14"},
    });
}

// Each expression begins with a number or a parenthesis, which collectText() reports as
// beginsAsExpression. A #set with other text keeps it, as "#set S abc N" in the macro cases does.
TEST_F(Preprocessor, EvaluatesExpressions) {
    // "1 | 6 ^ 3 & 2" is 1 | (6 ^ 2) = 1 | 4 = 5. Division keeps its fraction, so 7 / 2 * 2 is 7.
    // A leading 0 alone doesn't mean octal: 15 + 5 + 17 = 37. "3 -5" fails because "-5" is a
    // number and no operator stands between the two.
    const Case cases[] = {
        {"1 + 2 * 3", "7"},
        {"(1 + 2) * 3", "9"},
        {"8 - 3 - 2", "3"},
        {"7 / 2 * 2", "7"},
        {"7 % 3", "1"},
        {"1 << 4 + 1", "32"},
        {"-16 >> 2", "-4"},
        {"1 | 6 ^ 3 & 2", "5"},
        {"2 < 3 == 1", "1"},
        {"1 || 0 && 0", "1"},
        {"(!0) + !5", "1"},
        {"1 =~ 1", "0"},
        {"0x12345 & ~0xFFF", "73728"},
        {"0o17 + 0n101 + 017", "37"},
        {"0x1.8 * 2", "3"},
        {"1 / 0", "-9223372036854775808"},
        {"(1 + 2", "3: 81 6"},
        {"1 + 2)", "3: 81 6"},
        {"3 -5", "3: 6 6"},
        {"(!(1))", "3: 6 6"},
        {"1 + x", "3: 6"},
    };
    for (const Case& c : cases) EXPECT_EQ(tokensOf("#set N " + c.text + "\nN"), c.expected) << c.text;
}

TEST_F(Preprocessor, ExpandsMacros) {
    // Inner parentheses keep their commas, so G((1,2),3) has two arguments. A blank before the
    // parenthesis makes P a macro without parameters. R gives "R S"; that R isn't expanded again,
    // and S gives R, hence "R R". N is 3 - 1 = 2 when S takes it and 3 afterwards. "#{ A }" in a
    // body is replaced on definition, so B stays u5 after #undef.
    expectTokens({
        {"#define A B 1 // no\n#define B x\nA", "x 1"},
        {"#define F(x) x + 1\n#define P (x)\nF (2) P", "2 + 1 ( x )"},
        {"#define G(a,b) b a\n#define H(a,b) G(b,a)\nG((1,2),3) H(1,2)", "3 ( 1 , 2 ) 1 2"},
        {"#define F(x) [x]\nF(F(a b))", "[ [ a b ] ]"},
        {"#define R R S\n#define S R\nR", "R R"},
        {"#define Q(x) #x\nQ(a b) \"c\"", "<a bc>"},
        {"#define N 5\n#define P(a) ram##a##_x ab ## cd\nP(N)", "ram5_x abcd"},
        {"#define M 3 - 1\n#set N (M)\n#set S abc N\n#set N (N + 1)\nN S", "3 abc 2"},
        {"#define A 5\n#define B u#{ A }\n#undef A\nB #{ A }", "u5 A"},
        {"#define A 1\n#define A 1\n", "0: 85"},
        {"#define A 1\n#define A 2\n", "21: 84"},
        {"#define 5", "21: 13"},
        {"#define F(1) x", "21: 13"},
        {"#set F(x) 1", "21: 13 13"},
        {"#{ A\n}", "21: 14"},
    });
    for (const auto& [call, reason] : {Case{"G", "opening macro '('"},
                                       {"G(1)", "too few"},
                                       {"G(1,2,3)", "too many"},
                                       {"G(,2)", "missing macro argument"},
                                       {"G(1,2", "closing macro ')'"}}) {
        TokenStream in("in", "#define G(a,b) a\n" + call);
        EXPECT_EQ(resultOf([&] { in.advance(); }), Result::PreprocessorError);
        EXPECT_THAT(messages(), HasSubstr(reason));
    }
}

TEST_F(Preprocessor, RunsTheDirectivesOfFunctions) {
    // F(3) gives "big" and returns; F(2) skips that, sets m to 2 - 1 and gives 1. The m behind the
    // calls stays a name, because what a function sets is gone after it unless it is exported or
    // made global.
    const std::string function =
        "#function F(n)\n#if n > 2\nbig\n#return\n#endif\n#set m (n - 1)\nm\n#endfunction\n";
    expectTokens({
        {function + "F(3) F(2) m", "big 1 m"},
        {function + "#if F(2) == 1\n#set X (F(1) + 7)\nX\n#endif", "7"},
        {"#function F()\n#set A 1\n#set B 2\n#export A\n#endfunction\nF() A B", "1 B"},
        {"#function I()\n#set A 1\n#global A\n#endfunction\n#function O()\nI()\n#endfunction\nO() A", "1"},
        {"#function F()\n#function G()\ng\n#endfunction\n#export G\n#endfunction\nF() G()", "g"},
        {"#function F()\n#global F\n#undef F\nx\n#endfunction\nF()", "x"},
        {"#if 0\n#function F()\n#endfunction\n#endif\nF", "F"},
        {"#set A 0\n#function F()\n#set A 1\n#export A\n#endfunction\nF()", "21: 88"},
        {"#export\n", "21: 8"},
        {"#return", "21: 13"},
        {"#function F()\nx", "21: 82"},
        {"#endfunction", "21: 82"},
    });
}

TEST_F(Preprocessor, FollowsConditionsAndLoops) {
    // In skipped text the inner #ifdef is still counted, so its #else doesn't switch the outer #if
    // on. #continue still takes the step of its #for, and #break leaves i as it is: 1 is passed
    // over, the loop ends at 3, and "end i" gives "end 3".
    expectTokens({
        {"#if 0\n#ifdef A\ndon't\n#else\nb\n#endif\n#elif 1\nc\n#elif 1\nd\n#else\ne\n#endif", "c"},
        {"#define A\n#if defined(A) && !defined B\na\n#endif\n#ifndef (B)\nb\n#endif x", "a b"},
        {"#set i 0\n#while i < 3\ni\n#set i (i + 1)\n#endwhile\nend", "0 1 2 end"},
        {"#for i 0 ; i < 2 ; i (i + 1)\n#for j 0 ; j <= i ; j (j + 1)\ni j,\n#endfor\n#endfor",
         "0 0 , 1 0 , 1 1 ,"},
        {"#for i 0 ; 1 ; i (i + 1)\n#if i == 1\n#continue\n#elif i == "
         "3\n#break\n#else\ni\n#endif\n#endfor\nend i",
         "0 2 end 3"},
        {"#while 0\nx\n#endwhile\ny", "y"},
        {"a\n#pragma output disabled\nb\n#pragma OUTPUT enabled\n#emit c\n#switch d\ne", "a e"},
        {"#error don't\n#warning w\n", "0: 86 86"},
        {"#if x\n#endif", "3: 6"},
        {"#ifdef\n#endif", "21: 8"},
        {"#else", "21: 82"},
        {"#define A 5\n#if #{ defined(A) && !defined B } && defined #{ A }\na\n#endif", "a"},
        {"#if 1\n#else\n#else\n#endif", "21: 83"},
        {"#while 0\n#endif", "21: 83"},
        {"#if 0\n", "21: 82"},
        {"#break", "21: 87"},
        {"#for i 0\n#endfor", "21: 13"},
        {"#pragma trace\n", "3: 11"},
    });
}

TEST_F(Preprocessor, IncludesFilesAlongTheSearchList) {
    folder.write("lib/a.h", "#define A __FILE__\nx");
    folder.write("open.h", "#if 1");
    folder.write("end.h", "#endwhile");
    setIncludePath({"lib/"});
    // "sub/NAME" is found as lib/a.h once NAME is expanded. Conditions and loops have to close in
    // the file that opens them: the #endif behind open.h comes too late, and end.h can't close the
    // #while around it.
    expectTokens({
        {"#define NAME a\n#include <sub/NAME> no\ny", "x y"},
        {"#include \"absent.h\"", "1: 1"},
        {"#include \"/dev/zero\"", "1: 1"},
        {"#include \"\"", "1: 55"},
        {"#include a.h", "21: 11"},
        {"#include <a.h\"", "21: 11"},
        {"#include \"open.h\"\n#endif", "21: 82"},
        {"#while 1\n#include \"end.h\"\n", "21: 82"},
    });
}

TEST_F(Preprocessor, GivesUpTextThatWouldNeverEnd) {
    const Setting<TextLimits> tight(textLimits,
                                    {.loopTurns = 1000, .expandedBytes = 1 << 20, .repeatedBytes = 1 << 20});
    folder.write("self.h", "#include \"self.h\"");
    std::string doubling = "#define M0\n", pasting = "#define P a", calls = "#define F(x) x\n",
                tests = "#if #{ ";
    // M59 stands for 2^59 copies of M0, which is empty: no output grows, only the work does.
    for (int i = 1; i < 60; ++i) doubling += Port::formatted("#define M%d M%d M%d\n", i, i - 1, i - 1);
    for (int i = 0; i < 5000; ++i) pasting += "##a", calls += "F(", tests += "defined ";
    // The last two loops would outgrow 1 << 20 bytes long before 1000 turns: A doubles with each
    // turn, and a body of 100,000 characters passes that size in its 11th.
    for (const std::string& text : {"#include \"self.h\""s, doubling + "M59", pasting + "\nP", calls,
                                    tests + "X }", "#if " + std::string(5000, '('), "#while 1\n#endwhile"s,
                                    "#set A x\n#while 1\n#set A A A\n#endwhile"s,
                                    "#while 1\n//" + std::string(100'000, 'x') + "\n#endwhile"}) {
        EXPECT_EQ(tokensOf(text), "21: 13") << text.substr(0, 40);
    }
}

TEST_F(Preprocessor, WritesItsOutputAndItsTraces) {
    folder.write("in.bmm",
                 "#define F(a,b) a  */b\n  #pragma comments enabled\nF(1,X) \"s\" /* c */\n"
                 "#pragma trace directives, macros\n#info F(X,2)\n#pragma trace tokens\nz");
    nameLogFile("log");
    startLogFile();
    EXPECT_EQ(outcomeOf([] { ParsePreprocessToFile("in", "bmm", "#define X 9\n", "out"); }), "0");
    closeLogFile();
    // X is 9 by the start text, which doesn't count in the line numbers of the traces. The final
    // line end isn't in the file; ParsePreprocessToFile() adds it.
    EXPECT_EQ(folder.read("out.bmm"), "1 */9 \"s\" /* c */\n\nz\n");
    EXPECT_THAT(folder.read("log.wvl"),
                testing::AllOf(HasSubstr("\nTRACE: Directive, file \"in.bmm\", line 5 \"#info F(X,2)\"\n"),
                               HasSubstr("\nTRACE: Macro, file \"in.bmm\", line 5 'F( a, b )' a  */b\n"),
                               HasSubstr("\nTRACE: Macro, file \"in.bmm\", line 5 'X' \"9\"\n"),
                               HasSubstr("\n9 */2\n"),
                               HasSubstr("\nTRACE: Token, file \"in.bmm\", line 7 'z' \"z\"\n")));
}

TEST_F(Preprocessor, ReadsFileNames) {
    const auto pathIn = [this](const std::string& text) {
        std::string path;
        const std::string outcome = outcomeOf([&] {
            TokenStream in("in", text, "#define DIR work\n#define TWO a.mem b\n");
            path = readPath(in);
            path += '|' + in.token().text;
        });
        return outcome == "0" ? path : outcome;
    };
    for (const Case& c : {Case{" dir\\sub/2.x-1.bmm\nnext", "dir/sub/2.x-1.bmm|next"},
                          {"c:/true/x.mem;", "c:/true/x.mem|;"},
                          {"\"my dir\"/../1u.bmm", "my dir/../1u.bmm|"},
                          {"DIR//a // b", "work//a|"},
                          {"TWO", "a.mem|b"},
                          {"*.bmm", "*.bmm|"},
                          {".", ".|"},
                          {"file.", "1: 36"},
                          {"=", "1: 37"}}) {
        EXPECT_EQ(pathIn(c.text), c.expected) << c.text;
    }
    // Written plainly, names like these could be cut, expanded or taken for strings; through
    // writtenPath() they have to come back unchanged, with the semicolon left over.
    for (const std::string name : {"plain/a.mem", "a \"b\";.mem", "-x", "end.", "__LINE__", "a+b#if"}) {
        EXPECT_EQ(pathIn(writtenPath(name) + ";"), name + "|;");
    }
}

}  // namespace
}  // namespace memmerge
