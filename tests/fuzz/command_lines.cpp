/*
 * Feeds damaged text to two command line parsers. One compiles a usage template and then checks
 * sample command lines against it; the other loads a file of arguments. The template is taken from
 * memory, while the command file is read from the path that the caller has already written.
 */
#include <memory>

#include "foundation/portability/commandline/UT_CMDCHK.h"
#include "foundation/portability/commandline/UT_CMDFILE.h"
#include "tests/fuzz/formats.h"

namespace {

struct Nobody final : Port::CmdargErrHandler {
    void TemplateError(const char*) override {}
    void CommandLineError(const wchar_t*) override {}
};

}  // namespace

std::vector<std::string> usageTemplateSeeds() {
    return {
        "cmd (<a> [<f[.bit|.rbt]>] {<g<.dat>>} a|&b|c) | ([-p <n:1,10> [-q {-r}]] {-s on|off {<x>}} [--y])",
        "cmd [<a> [<b>]] {[a] [b]} &c|d"};
}

// Also reads some command lines as the template says.
void readUsageTemplate(std::string_view bytes, const char*) {
    const UT_CMDOPCODES opcodes(std::string(bytes).c_str(), std::make_unique<Nobody>());
    opcodes.usage();
    opcodes.dumpops();
    const std::vector<const char*> words = {"-p", "5", "-q",  "-r", "-s", "on", "x",
                                            "-y", "1", "top", "a",  "b",  "d"};
    // Takes the words from the end of the list, so a count of 3 passes a, b and d, and only the
    // count of 13 starts at -p.
    for (std::size_t count = 1; count <= words.size(); ++count) {
        UT_CMDCHK(1).chkargs(static_cast<int>(count), words.data() + words.size() - count, opcodes);
    }
}

std::vector<std::string> commandFileSeeds() {
    return {"-a 1 # comment\n\"two words\"\r\n\ta\"\"b \"x\"\"\"\"y\" \"\"\n"};
}

void readCommandFile(std::string_view, const char* path) {
    UT_CMDFILE file;
    file.load(path, 0);
}
