#include <gmock/gmock.h>

#include <cstdio>

#include "tests/support/TestFolder.h"

namespace {

using testing::HasSubstr;

// What a command of the system's shell prints, with dtclsh on its path, and then its exit code.
std::string run(const std::string& command) {
    std::FILE* const pipe =
        ::popen(("PATH=$DORVEL/bin/linux64:$PATH; " + command + " 2>&1; echo \"exit $?\"").c_str(), "r");
    std::string output;
    for (int c; (c = std::fgetc(pipe)) != EOF;) output += static_cast<char>(c);
    ::pclose(pipe);
    return output;
}

TEST(Shell, RunsScriptsAsTclshDoes) {
    const platform::TestFolder folder;
    for (const char* const script : {
             "puts [list $argv0 $argv [info procs ::dorvel::*] [info globals dir]]; exit 3",
             "proc fail {} {foreach x {1} {error broken}}; fail",
             "puts [clock format 0 -timezone :UTC -locale de -format %B][encoding convertto cp1252 a]",
             "puts -nonewline [set file [open $argv0.out w]] unflushed; proc leave {} {exit 4}; leave",
         }) {
        const std::string words = ' ' + folder.write("script", script) + " a 'b c' 'd\\\"e' '[f]'";
        const std::string output = run("dtclsh" + words), written = folder.read("script.out");
        EXPECT_EQ(output, run("tclsh8.6" + words));
        EXPECT_EQ(written, folder.read("script.out"));
    }
}

TEST(Shell, TalksAtATerminal) {
    const platform::TestFolder home;
    home.write(".tclshrc", "set greeting hello");
    const std::string typed =
        home.write("typed", "string cat $greeting-[package require dorvel]-$argv0\nexit 5\n");
    const std::string output = run("HOME=" + home.path() + " script -qec dtclsh /dev/null <" + typed);
    EXPECT_THAT(output,
                HasSubstr("% hello-1.1-" + std::filesystem::canonical(std::getenv("DORVEL")).string() +
                          "/bin/linux64/dtclsh"));
    EXPECT_THAT(output, testing::EndsWith("exit 5\n"));
}

TEST(Shell, FindsItsScriptsInAnyFolderAndLocale) {
    const platform::TestFolder folder;
    const std::string installation = folder / "Zürich";
    std::filesystem::create_directory_symlink(std::filesystem::canonical(std::getenv("DORVEL")),
                                              installation);
    const std::string script = folder.write("script", "package require dorvel; puts [info procs dorvel::l*]");
    for (const std::string locale : {"C", "C.UTF-8"}) {
        EXPECT_EQ(run("LC_ALL=" + locale + " DORVEL=" + installation + " dtclsh " + script),
                  "::dorvel::load_task\nexit 0\n")
            << locale;
    }
}

TEST(Shell, PrintsInOrderOrFails) {
    const platform::TestFolder folder;
    const std::string script =
        folder.write("script", "package require dorvel; Dorvel::Puts a; puts stderr b");
    EXPECT_EQ(run("dtclsh " + script), "ab\nexit 0\n");
    EXPECT_THAT(run("(dtclsh " + script + " >/dev/full)"), HasSubstr("no space left on device"));
}

TEST(Shell, ExplainsItself) {
    EXPECT_THAT(run("dtclsh -H"),
                testing::MatchesRegex("Release .* - dtclsh .*\ndtclsh  +- Invoke.*\ndtclsh -h  +- "
                                      "Print.*optional arguments and exit.\nexit 0\n"));
    EXPECT_EQ(run("echo 'puts $argv' | dtclsh -h x"), "-h x\nexit 0\n");
}

TEST(Shell, DeletesItsNamespacesAtTheExit) {
    EXPECT_EQ(run("echo 'set x 1; trace add variable x unset {puts gone ;#}' | dtclsh"), "gone\nexit 0\n");
}

}  // namespace
