#include "tools/bitstream/generator/BS_TESSEL.h"

#include "foundation/portability/commandline/UT_CMDARGS.h"
#include "tools/bitstream/testing/Samples.h"

namespace {

class PromGeneratorObject : public samples::InFolder {};

TEST_F(PromGeneratorObject, MayRunTwice) {
    folder.write("c.raw", "abc");
    const char* const words[] = {"tessel", "-w", "-g", "board:lab", "-data_file", "up", "0", "c.raw"};
    const UT_CMDARGS commandLine(std::size(words), words, BS_TESSEL::getcmdformat(), nullptr, 0);
    BS_TESSEL generator(&commandLine);
    generator.loadOptionsData(nullptr);
    EXPECT_TRUE(generator.setGeneralOption("revision", "7"));
    for (int run = 0; run < 2; ++run) {
        EXPECT_EQ(generator.makeprom(), 0) << said();
        EXPECT_THAT(folder.read("c.cfi"),
                    testing::HasSubstr("OPTION board:lab\nGENERAL_OPTION revision:7\n"));
    }
}

}  // namespace
