/*
 * Checks the BSDL model after a whole sample text has been parsed into it. The fixture fills a
 * fresh model for each test, so a test may change cells or ports without disturbing the others.
 * The tests then print the tables, look cells up by number and function, and let control cells
 * take over a port.
 */
#include "engine/bsdl/detail/BsdlStorage.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>

#include "cable/support/exception/TamborException.h"
#include "engine/bsdl/detail/BsdlGrammar.h"
#include "foundation/portstd/Letters.h"
#include "tests/support/SampleBsdl.h"
#include "tests/support/TestMessages.h"

namespace {

class BsdlStorageTest : public testing::Test {
protected:
    BsdlStorageTest() {
        std::string text = kSampleBsdl;
        // BsdlTokens compares keywords exactly and its reserved words are in upper case, so the
        // sample is raised to upper case before it is parsed.
        std::ranges::transform(text, text.begin(), Port::upper<char>);
        parseBsdl(text, model);
    }

    BsdlStorage model;
};

TEST_F(BsdlStorageTest, ShowsItsTables) {
    const Port::TestMessages messages;
    model.dumpCells();
    model.dumpPinMap();
    model.dumpPorts();
    model.dumpIsc();
    // The parts are looked for one by one, so neither their order nor what is printed between them
    // is checked.
    for (const char* const part : {
             "Boundary Scan Cell\n"
             "   0 BC_1                 *          INTERNAL   X\n"
             "   1 BC_1                 Q(0)       OUTPUT3    0    3 1 WEAK0     \n"
             "   2 BC_2                 D(0)       BIDIR      X    3 1 Z         \n",
             "Phyiscal Pin Map for DIP16\n"
             "Logical Port         Phyiscal Pin        \n"
             "CLOCK                6                   \n",
             "\nCLOCK\nD(2)\nD(1)\nD(0)\nGND\n",
             "Flow: FLOW_ENABLE\nExit_On_Error is on.\nUnprocessed is on.\nBlock: INITIALIZE\nRepeat count: "
             "0\n"
             "LoopBlock:\nDataRecord\nInstruction:\nISC_ENABLE\n"
             "Update:\nDataExpression\nHex String = 15\nField Size = 6\nWait:\nTCK = 1\n",
             "Wait:\nTCK = 3\nClock =     0.000001\n"
             "Capture:\nDataExpression\nVar=$DATA\nOperator = \"?\"\nField Size = 16\n"
             "CRC is Set\nOST is Set\nInputOutput is Set\nMask:\nDataExpression\nHex String = 00FF\n",
             "Mask:\nDataExpression\nField Size = 8\nOutput is Set\nEmpty mask\n",
             "Procedure: PROC_READ_ARRAY Proprietary\nFLOW_READ_ARRAY\n"
             "Action: READ_ARRAY \nPROC_ENABLE\nPROC_READ_ARRAY\n",
         }) {
        EXPECT_THAT(messages.text(), testing::HasSubstr(part));
    }
}

TEST(PortTable, KeepsTheLaterOfTwoPortsWithOneName) {
    const PortTable ports({{.name = "A"}, {.name = "A", .isVector = true, .left = 1}});
    EXPECT_EQ(ports.numberOfBits(), 2);
}

TEST_F(BsdlStorageTest, GivesControlCellsThePortOfTheFirstCellThatTheyControl) {
    model.assignControlCellPorts();
    // Cells 1 and 2 both name cell 3 as their control cell, as the printed table shows; cell 1
    // comes first, so its Q(0) wins over D(0).
    EXPECT_EQ(model.findCell(3).portName, "Q(0)");
    EXPECT_EQ(model.findCell(0).portName, "*");
}

TEST_F(BsdlStorageTest, FindsACellByItsFunction) {
    // A second cell goes under number 3 beside the control cell. findCell() still answers the
    // control cell, and the function is what leads to the added copy of cell 4.
    model.cells.emplace(3, BoundaryCell{model.findCell(4)});
    EXPECT_EQ(model.findCell(3).function, CellFunction::Control);
    EXPECT_EQ(model.findCellWithFunction(3, CellFunction::Input).portName, "CLOCK");
    EXPECT_THROW(model.findCellWithFunction(3, CellFunction::Clock), DorCommNS::DataNotFoundException);
}

}  // namespace
