/*
 * Runs the separate checking program on an installation and judges its output and exit status,
 * first for the installation that DORVEL names, then for a copy in which one file at a time is cut
 * in half or removed. Other tests try wrong part names, compare the device descriptions with the
 * board that the tests play, and validate small filter files with xmllint.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <bitset>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "engine/bsdl/BsdlReader.h"
#include "personality/PM_PIC.h"
#include "tests/board/DeviceType.h"
#include "tests/board/Instruction.h"
#include "tests/support/TestFolder.h"

namespace {

using std::filesystem::path;

struct Outcome {
    std::string output;
    int status;
};

Outcome check(const path& installation) {
    // The assignment in front holds for this command alone, so a copy can be checked while DORVEL
    // stays as it is in this process. The pipe carries only standard output, hence the redirection
    // of the messages.
    const std::string command = "DORVEL='" + installation.string() + "' '" CHECK_INSTALLATION "' 2>&1";
    std::FILE* const pipe = ::popen(command.c_str(), "r");
    std::string output;
    // An int, so that a byte 0xFF isn't taken for EOF.
    for (int c; (c = std::fgetc(pipe)) != EOF;) output += static_cast<char>(c);
    return {output, WEXITSTATUS(::pclose(pipe))};
}

path installed() { return std::getenv("DORVEL"); }

TEST(InstalledData, KnowsAllItsDevices) {
    const Outcome whole = check(installed());
    EXPECT_EQ(whole.output, "");
    EXPECT_EQ(whole.status, 0);
}

TEST(InstalledData, TellsWhatIsWrongWithAPartsName) {
    // The level tells which piece of the name fails, and the text is that piece: 1 the whole name,
    // 2 the device, 3 the package, 4 the speed grade.
    const struct {
        const char* name;
        int level;
        const char* text;
    } cases[] = {
        {"dq7tlx25-10fg484", 1, "dq7tlx25-10fg484"},
        {"dq4tlx26-10fg484", 2, "dq4tlx26"},
        {"6blx46tfg484", 2, "6blx46t"},
        {"dq4tlx25-10fg485", 3, "fg485"},
        {"4tlx25fg484-13", 4, "-13"},
        {"da4tfx12-10fg320", 4, "-10"},
    };
    for (const auto& [name, level, text] : cases) {
        const PM_PIC part(name, true, PM_BINDING_SUPPORTED_ONLY);
        const char* wrong = "";
        EXPECT_EQ(part.geterrorstatus(wrong), level) << name;
        EXPECT_STREQ(wrong, text) << name;
    }
}

// Each instruction that a device has, with its bits.
std::map<std::string, std::string> playedInstructions(const board::DeviceType& type) {
    std::map<std::string, std::string> instructions;
    for (std::uint32_t code = 0; code < 64; ++code) {
        // Codes differ in their lowest six bits, and all bits above are ones. With an instruction
        // length of 10, code 9 becomes 1111001001.
        const std::string bits =
            std::bitset<32>(~0x3Fu | code).to_string().substr(32 - type.instructionLength);
        const auto instruction = board::decode(std::bitset<32>(bits).to_ulong(), type);
        // Other codes may also decode to Bypass. Only the one with all bits set is kept, as the
        // map has a single entry for each name.
        if (instruction != board::Instruction::Bypass || bits.find('0') == bits.npos)
            instructions[std::string(board::name(instruction))] = bits;
    }
    return instructions;
}

TEST(InstalledData, DescribesDevicesAsTheBoardPlaysThem) {
    for (const board::DeviceType& type : board::deviceTypes()) {
        if (type.idcode == 0) continue;
        const BsdlReader::Holder device(BsdlReader::CreateBsdlReader(std::string(type.name)));
        std::map<std::string, std::string> described;
        // Relies on the instructions being numbered from 0 without gaps up to User4. One added
        // behind it would be missing from this side of the comparison.
        for (int i = 0; i <= static_cast<int>(board::Instruction::User4); ++i) {
            const std::string_view name = board::name(static_cast<board::Instruction>(i));
            if (device->getNumberInstructionOpcode(name) > 0)
                described[std::string(name)] = device->getInstructionOpcode(name);
        }
        EXPECT_EQ(described, playedInstructions(type)) << type.name;
        // The description leaves the version open, so the upper four bits of the idcode are
        // dropped and expected as X.
        EXPECT_EQ("XXXX" + std::bitset<28>(type.idcode).to_string(), device->getIdcode()) << type.name;
    }
}

TEST(InstalledData, HasASchemaForFilterFiles) {
    const platform::TestFolder folder;
    const auto fits = [&](const std::string& filter) {
        return std::system(("xmllint --noout --schema \"$DORVEL/data/xml/Portability/filter.xsd\" " +
                            folder.write("filters.xml", "<filters>" + filter + "</filters>"))
                               .c_str()) == 0;
    };
    EXPECT_TRUE(
        fits("<type_filter task='tessel' type='info'/>"
             "<filter task='tessel' file='Pel' type='error' num='8' filter_op='highlight'>"
             "<arg index='1' match_type='wildcard'>*.bit</arg></filter>"));
    // Without its type attribute the filter must be refused, which shows that the schema is really
    // applied.
    EXPECT_FALSE(fits("<type_filter task='tessel'/>"));
}

// Each file loses its second half, or is missing if it has no content.
TEST(InstalledData, IsNotWholeWithADamagedFile) {
    const platform::TestFolder copy;
    // The iterator below doesn't follow links to directories, so the programs stay undamaged.
    std::filesystem::create_directory_symlink(installed() / "bin", copy / "bin");
    for (const char* const part :
         {"base", "brisca2", "data", "fileset.txt", "lib/linux64/plugins", "msg", "settings.sh"}) {
        create_directories(path(copy / part).parent_path());
        std::filesystem::copy(installed() / part, copy / part, std::filesystem::copy_options::recursive);
    }
    for (const auto& library : std::filesystem::directory_iterator(installed() / "lib/linux64")) {
        if (library.path().extension() != ".so") continue;  // a plug-in looks for them around itself
        create_symlink(library.path(), path(copy / "lib/linux64") / library.path().filename());
    }
    // If the intact copy already had findings, those from damaged files would prove nothing.
    ASSERT_EQ(check(copy.path()).output, "");

    const std::filesystem::recursive_directory_iterator begin(copy.path());
    // Listed completely beforehand, because the loop removes and rewrites files in the same
    // folders.
    for (const auto& file : std::vector<std::filesystem::directory_entry>(begin, {})) {
        const std::string name = file.path().lexically_relative(copy.path());
        const std::string stem = file.path().stem();
        // The check runs once for each damaged file, so one device and one icon stand for their
        // kind. Libraries must be left out: they are links, and writing through one would reach
        // the installation itself.
        const bool isOtherDevice = stem.starts_with("2b") && stem != "2b15";
        const bool isOtherIcon = file.path().extension() == ".xpm" && stem != "gq-back";
        if (!file.is_regular_file() || file.path().extension() == ".so" || isOtherDevice || isOtherIcon)
            continue;
        const std::string content = copy.read(name);
        if (content.empty()) {
            remove(file.path());
        } else {
            copy.write(name, content.substr(0, content.size() / 2));
        }
        const Outcome damaged = check(copy.path());
        EXPECT_THAT(damaged.output, testing::HasSubstr(stem)) << name;
        EXPECT_NE(damaged.status, 0) << name;
        // Brings back a removed file too, so that each run sees a single damaged one.
        copy.write(name, content);
    }
}

}  // namespace
