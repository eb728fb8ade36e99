/*
 * Checks the writer in two ways: its text against a full copy of what is expected, and its file by
 * reading it back with BsdlReader. The first pins down layout and defaults, so any change to the
 * writer's text has to be made here as well. The second shows which of the values that were set
 * arrive in the file.
 */
#include "engine/bsdl/BsdlWriter.h"

#include <gtest/gtest.h>

#include "cable/support/exception/TamborException.h"
#include "engine/bsdl/BsdlReader.h"
#include "tests/support/TestFolder.h"

namespace {

// The raw string needs the delimiter BSDL because the text itself contains a parenthesis followed
// by a quote, as in "BYPASS (1111)", which would end a plain one.
constexpr char kExpected[] = R"BSDL(entity generated_ABC is

generic (PHYSICAL_PIN_MAP : string := "D_PACKAGE");

port (TCK: in bit; TDI: in bit; TDO: out bit; TMS: in bit);

use STD_1149_1_2001.all;
attribute Component_Conformance of ABC : entity is "STD_1149_1_2001";

attribute PIN_MAP of ABC : entity is PHYSICAL_PIN_MAP;

constant D_PACKAGE:PIN_MAP_STRING := "TCK : 1," & "TDI : 2," & "TDO : 3," & "TMS : 4";
attribute Tap_Scan_In of TDI: signal is true;
attribute Tap_Scan_Mode of TMS: signal is true;
attribute Tap_Scan_Out of TDO: signal is true;
attribute Tap_Scan_Clock of TCK: signal is (6.0e06, BOTH);

attribute Instruction_Length of ABC: entity is 4;
attribute Instruction_Opcode of ABC: entity is "BYPASS (1111)";
attribute Instruction_Capture of ABC: entity is "XX01";
attribute Boundary_Length of ABC: entity is 1;
attribute Boundary_Register of ABC: entity is "0 (BC_1, *, control, 0)";

end ABC;
)BSDL";

TEST(BsdlWriter, WritesADeviceOfWhichOnlyTheNameIsKnown) {
    const platform::TestFolder folder;
    BsdlWriter writer;
    writer.setCompName("ABC");
    EXPECT_EQ(writer.write(folder / "abc.bsd"), 1);
    EXPECT_EQ(folder.read("abc.bsd"), kExpected);
    // The folder "none" doesn't exist and the writer doesn't create it, so opening the file fails.
    EXPECT_THROW(writer.write(folder / "none/abc.bsd"), DorCommNS::FileAccessErrorException);
}

TEST(BsdlWriter, WritesWhatTheReaderReads) {
    const platform::TestFolder folder;
    BsdlWriter writer;
    writer.setCompName("ABC");
    writer.setIdcode("00010001000100010001000100010001");
    writer.setUsercode("XXXX");
    // Without a known ending the capture pattern is all X, eight of them here, and BYPASS gets
    // eight ones.
    writer.setInstructionLength(8, false);
    // Kept by the writer but not written, so the reader counts no opcodes for it below.
    writer.setProgramInstruction("EXTEST", "0");
    writer.setBscanRegLength(7);
    writer.write(folder / "abc.bsd");

    const BsdlReader::Holder device(BsdlReader::CreateBsdlReader(folder / "abc.bsd"));
    // The entity is written as "generated_ABC"; the reader gives its name in capitals.
    EXPECT_STREQ(device->getCompName(), "GENERATED_ABC");
    EXPECT_STREQ(device->getIdcode(), "00010001000100010001000100010001");
    EXPECT_STREQ(device->getUsercode(), "XXXX");
    EXPECT_STREQ(device->getInstructionOpcode("BYPASS"), "11111111");
    EXPECT_STREQ(device->getInstructionCapture(), "XXXXXXXX");
    EXPECT_EQ(device->getNumberInstructionOpcode("EXTEST"), 0);
    EXPECT_EQ(device->getBscanRegLength(), 7);
}

}  // namespace
