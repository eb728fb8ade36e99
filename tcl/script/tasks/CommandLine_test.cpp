#include "tcl/script/tasks/CommandLine.h"

#include <gmock/gmock.h>

#include "foundation/portability/components/PortDynamicLib.h"
#include "tcl/script/testing/OtherInstallation.h"
#include "tcl/script/testing/TestTask.h"
#include "tests/support/TestMessages.h"

namespace Script {
namespace {

using testing::HasSubstr;
using Tasks = TclTest;

TEST_F(Tasks, HaveTheirFilesWhereTheirFlavourSays) {
    const auto files = [](TaskFlavor flavor) {
        return GetStubLibraryPath(flavor) + " " + GetStubLibraryName(flavor, "T") + " " +
               GetImplLibraryPath(flavor) + " " + GetImplLibraryName(flavor, "T") + " " +
               GetScriptPath(flavor) + " " + GetScriptPathPm("pm", flavor);
    };
    EXPECT_EQ(files(TaskFlavorGen),
              "lib/linux64 libGenTStub.so lib/linux64 libGenT.so bin/scripts pm/bin/scripts");
    EXPECT_EQ(files(TaskFlavorAdv),
              "lib/linux64 libAdvTStub.so dorvel/lib/linux64 libAdvT.so dorvel/bin/scripts pm/bin/scripts");
    EXPECT_EQ(files(TaskFlavorPlain),
              "dorvel/lib/linux64 libTStub.so dorvel/lib/linux64 libT.so dorvel/bin/scripts pm/bin/scripts");
    EXPECT_EQ(files(TaskFlavor(4)) + files(TaskFlavor(-1)) + GetScriptPathName(TaskFlavor(4), "T"),
              std::string(10, ' '));

    const OtherInstallation installation;
    if (!installation.enter()) return;
    for (const char* const file : {"both.tcl", "both.tbc", "dorvel-tasks.tbc"})
        installation.write(std::string("bin/scripts/") + file, "");
    EXPECT_EQ(GetScriptPathName(TaskFlavorGen, "both"), installation.folder() + "/bin/scripts/both.tcl");
    EXPECT_EQ(GetScriptPathName(TaskFlavorGen, "dorvel-tasks"),
              installation.folder() + "/bin/scripts/dorvel-tasks.tbc");
}

TEST_F(Tasks, AreCarriedOutByALibrary) {
    const OtherInstallation installation;
    if (!installation.enter()) return;
    installation.write("lib/linux64/libGenCount.so", "");
    std::filesystem::copy_file(TEST_LIBRARY, installation.folder() + "/lib/linux64/libGenCount.so",
                               std::filesystem::copy_options::overwrite_existing);
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"Count", "countStarts", "called 0"},
        {"Count", "absent", "libGenCount.so has no function absent"},
        {"Absent", "countStarts", "Unable to find implementation library for task Absent"},
    };
    for (const auto& [name, entry, error] : cases) {
        TestTask task(interp);
        CppCommandLine line(
            name, TaskFlavorGen, false, &task.arguments, entry,
            [](CppCommandLine* called, void (*function)()) {
                called->AppendError(
                    ("called " + std::to_string(reinterpret_cast<int (*)()>(function)())).c_str());
            });
        try {
            EXPECT_EQ(line.CallImplementation(), 1);
        } catch (Port::Exception& exception) {
            line.CatchPortException(exception);
        }
        EXPECT_EQ(line.CallImplementation(), 1) << "and doesn't run with an error";
        EXPECT_THAT(std::string(line.GetError()), testing::EndsWith(error));
    }
    PortDynamicLib* const library = LoadLibrary(TEST_LIBRARY, "InstFactoryEntry", nullptr);
    EXPECT_EQ(LoadLibrary(TEST_LIBRARY, "InstFactoryEntry", nullptr), library);
    EXPECT_EQ(reinterpret_cast<int (*)()>(library->getEntryPoint("countStarts"))(), 1);
}

TEST_F(Tasks, AreCarriedOutByAScript) {
    const OtherInstallation installation;
    if (!installation.enter()) return;
    const std::string path = installation.folder() + "/bin/scripts/Add.tcl";
    const struct {
        const char* script;
        std::string forTcl;
        std::string forNativeCode;
    } cases[] = {
        {"set old $total; incr total [expr {$amount + $step}]", "11 11 10", "11 11 10"},
        {"llength [lsearch -all -exact $auto_path $env(DORVEL_TEST_INSTALLATION)/dorvel/bin/]", "1 10 0",
         "1 10 0"},
        {"string cat many", "many 10 0", "Cannot convert result from Tcl to C++."},
        {"set total 5; error broken",
         "Error evaluating script \"" + path + "\" for task \"Add\": \"broken\". 10 0",
         "Error evaluating script \"" + path + "\" for task \"Add\": \"broken\"."},
    };
    for (const auto& [script, forTcl, forNativeCode] : cases) {
        installation.write("bin/scripts/Add.tcl", script);
        eval("set sum 10; set before 0");
        TestTask fromTcl(interp);
        fromTcl.read("1 sum -old before");
        TclCommandLine("Add", TaskFlavorGen, false, &fromTcl.arguments).CallImplementation();
        const std::string result = Tcl_GetStringResult(interp);
        EXPECT_EQ(result + eval("string cat \" $sum $before\""), forTcl);

        TestTask fromCpp(nullptr);
        int values[] = {1, 10, 0, 0}, answer = 0;
        void* const addresses[] = {values, values + 1, values + 2, values + 3, nullptr};
        fromCpp.arguments.SetCppIntfcArgPtrs(&answer, addresses);
        TclCommandLine line("Add", TaskFlavorGen, true, &fromCpp.arguments);
        const int code = line.CallImplementation();
        EXPECT_EQ(
            code ? std::string(line.GetError())
                 : std::to_string(answer) + ' ' + std::to_string(values[1]) + ' ' + std::to_string(values[3]),
            forNativeCode);
    }
    TestTask task(interp);
    EXPECT_EQ(TclCommandLine("Absent", TaskFlavorGen, false, &task.arguments).CallImplementation(), 1);
    EXPECT_EQ(task.arguments.GetErrorString(), "Cannot find script for task \"Absent\".");
}

TEST_F(Tasks, TellATclCallerWhereTheirScriptFails) {
    const OtherInstallation installation;
    if (!installation.enter()) return;
    installation.write("bin/scripts/Add.tcl", "proc inner {} {\n  error broken\n}\ninner");
    Tcl_CreateObjCommand(
        interp, "add",
        [](void*, Tcl_Interp* caller, int, Tcl_Obj* const[]) {
            TestTask task(caller);
            task.read("1 sum");
            return TclCommandLine("Add", TaskFlavorGen, false, &task.arguments).CallImplementation();
        },
        nullptr, nullptr);
    EXPECT_THAT(eval("set sum 0; catch add message options; dict get $options -errorinfo"),
                testing::MatchesRegex("Error evaluating script .* for task \"Add\": \"broken\"\\.\n"
                                      "broken\n.*\\(procedure \"inner\" line 2\\).*Add.tcl\" line 4\\)\n"
                                      "    invoked from within\n\"add\""));
}

TEST(ScriptTask, PrintsAllForAProgramThatHasNoInterpreter) {
    const OtherInstallation installation;
    if (!installation.enter()) return;
    installation.write("bin/scripts/Add.tcl",
                       "fconfigure stdout -buffering full; puts -nonewline [encoding system]\\u00E9");
    setenv("LC_ALL", "C.UTF-8", 1);
    TestTask task(nullptr);
    int values[] = {1, 10, 0, 0}, answer = 0;
    void* const addresses[] = {values, values + 1, values + 2, values + 3, nullptr};
    task.arguments.SetCppIntfcArgPtrs(&answer, addresses);
    testing::internal::CaptureStdout();
    TclCommandLine("Add", TaskFlavorGen, true, &task.arguments).CallImplementation();
    EXPECT_THAT(testing::internal::GetCapturedStdout(), testing::EndsWith("\nutf-8\xC3\xA9"));
}

TEST_F(Tasks, NeedTheStartScripts) {
    const OtherInstallation installation(true);
    if (!installation.enter()) return;
    installation.write("bin/scripts/Add.tcl", "exit 1");
    TestTask task(interp);
    EXPECT_EQ(TclCommandLine("Add", TaskFlavorGen, false, &task.arguments).CallImplementation(), 1);
    EXPECT_STREQ(Tcl_GetStringResult(interp),
                 "Cannot find Tcl initialization script.Cannot find Dorvel Tcl initialization script.");

    installation.write("bin/scripts/dorvel-tasks.tcl", "error damaged");
    endInterp();
    interp = Tcl_CreateInterp();
    const Port::TestMessages messages;
    EXPECT_EQ(Dorvelpkg_Init(interp), TCL_ERROR);
    EXPECT_THAT(messages.text(), HasSubstr("scripting error was reported: 'damaged'."));
    EXPECT_THAT(eval("package present dorvel"), HasSubstr("not present"));
}

}  // namespace
}  // namespace Script
