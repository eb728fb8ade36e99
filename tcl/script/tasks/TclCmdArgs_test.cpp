#include "tcl/script/tasks/TclCmdArgs.h"

#include "tcl/script/testing/TestTask.h"

namespace Script {
namespace {

using Arguments = TclTest;

TEST_F(Arguments, GoFromTclToNativeCodeAndBack) {
    eval("array set table {}");
    const std::pair<const char*, const char*> cases[] = {
        {"1 sum", "11 sum=11"},
        {"1 sum -step -3 -step -2 -old before", "9 sum=9 before=10"},
        {"1", "Argument number error: 2 arguments required; 1 arguments found.\n"},
        {"x absent",
         "Error in required argument \"add\" at index 0: Type Error: value \"x\" does not have the expected "
         "type \"int32\".\n\n"
         "Error in required argument \"total\" at index 1: Variable \"absent\" not found.\n"},
        {"1 sum -add 2",
         "Optional argument name not recognized; argument name=\"-add\".\n"
         "Expected optional argument name preceded by hyphen; found \"2\".\n"},
        {"1 sum -step", "Argument value missing for argument; argument name=\"step\".\n"},
        {"1 sum -old table", "Error in optional argument \"old\": can't set \"table\": variable is array\n"},
    };
    for (const auto& [words, expected] : cases) {
        eval("set sum 10; unset -nocomplain before");
        TestTask task(interp);
        int add = 0, total = 0, step = 0, old = 0, result = 0;
        void* const variables[] = {&add, &total, &step, &old, nullptr};
        task.read(words);
        task.arguments.SetCppArgPtrs(&result, variables);
        task.arguments.SetCppArgs(false);
        old = total;
        result = total += add + step;
        task.arguments.CopyBackCppArgs(false);
        std::string outcome(task.arguments.GetErrorString());
        if (!task.arguments.GetError()) {
            outcome = Tcl_GetStringResult(interp);
            outcome +=
                eval("string cat { sum=} $sum [expr {[info exists before] ? \" before=$before\" : {}}]");
        }
        EXPECT_EQ(outcome, expected);
    }
}

TEST_F(Arguments, GoFromNativeCodeToNativeCode) {
    TestTask task(nullptr);
    int given[] = {1, 10, 2, 0}, result = 0;
    void* const caller[] = {given, given + 1, given + 2, given + 3, nullptr};
    int add = 0, step = 0, answer = 7;
    int *total = nullptr, *old = nullptr;
    void* const implementation[] = {&add, &total, &step, &old, nullptr};
    task.arguments.SetCppIntfcArgPtrs(&result, caller);
    task.arguments.SetCppArgPtrs(&answer, implementation);
    task.arguments.SetCppArgs(true);
    task.arguments.CopyBackCppArgs(true);
    EXPECT_EQ(std::tuple(add, total, step, old, result), std::tuple(1, given + 1, 2, given + 3, 7));

    task.arguments.SetCppArgPtrs(&answer, implementation + 1);
    EXPECT_EQ(task.arguments.GetErrorString(), "Error in number of C++ arguments: expected 4, found 3\n");
}

TEST_F(Arguments, NeedADefaultThatFitsWhenTheyAreLeftOut) {
    const std::pair<const char*, const char*> cases[] = {
        {nullptr, "Default value is required for IN argument, but none was found."},
        {"x",
         "Default value for argument does not have correct type: Type Error: value \"x\" does not have the "
         "expected type \"int32\".\n."},
    };
    for (const auto& [step, message] : cases) {
        eval("set sum 10");
        TestTask task(interp, step);
        int values[4];
        void* const variables[] = {values, values + 1, values + 2, values + 3, nullptr};
        task.read("1 sum");
        EXPECT_EQ(
            task.arguments.GetStringArgValueByName("total") + task.arguments.GetStringArgValueByName("step"),
            "10");
        task.arguments.SetCppArgPtrs(values, variables);
        task.arguments.SetCppArgs(false);
        task.arguments.GetStringArgValueByName("other");
        EXPECT_EQ(task.arguments.GetErrorString(), std::string("Error in optional argument \"step\": ") +
                                                       message +
                                                       "\nThe argument \"other\" does not exist.\n");
    }
}

TEST_F(Arguments, GetTheirExtension) {
    const struct {
        const char *required, *optional, *word, *outcome;
    } cases[] = {
        {nullptr, ".ucf", "design", "design.ucf"},
        {".bit", ".ucf", "design.txt", "design.txt"},
        {nullptr, ".ucf", "a.b/design", "a.b/design.ucf"},
        {".bit|.bin", nullptr, "a.b\\top", "a.b\\top.bit"},
        {".bit|.bin", nullptr, "top.bin", "top.bin"},
        {".bit|.bin", nullptr, "a.b", "Argument does not have required extension \".bit|.bin\"."},
        {".bit|", nullptr, "top.mcs", "top.mcs"},
    };
    const TclTypeBuiltin text("string");
    for (const auto& [required, optional, word, outcome] : cases) {
        TclCmdArgFmtIn format("file", &text, nullptr, required, optional);
        const TclObject given = word;
        String error;
        format.SetArgument(interp, "earlier", error);
        format.SetArgument(interp, given, error);
        EXPECT_STREQ(format.GetArgument() ? format.GetArgument()->GetValue().text().c_str() : error.c_str(),
                     outcome);
        EXPECT_EQ(given.text(), word);
    }
}

}  // namespace
}  // namespace Script
