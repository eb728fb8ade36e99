/*
 * Runs the cable list against simulated cables and database files in a temporary folder. The
 * expected texts pin down the exact messages, the printed list and the saved file, so a change of
 * wording or format in the manager shows up here. Messages are collected by a TestMessages object,
 * which has to exist before the calls whose output is checked.
 */
#include "cable/comm/list/MultipleCableManager.h"

#include <gmock/gmock.h>

#include "tests/support/TestFolder.h"
#include "tests/support/TestMessages.h"
#include "tests/support/cables/SimulatedCables.h"

namespace DorCommNS {
namespace {

using testing::HasSubstr;

std::string shown(const MultipleCableManager::CableList* cables) {
    const Port::TestMessages messages;
    MultipleCableManager::displayCableList(cables, "Cables");
    return messages.text();
}

TEST(CableList, MergesWhatAnswersWithTheDatabaseAndSavesIt) {
    SimulatedCables cables({"usb,esn=A", "usb,esn=B", "usb,type=0605"});
    const platform::TestFolder folder;
    const std::string longName(300, 'n');
    MultipleCableManager list;
    // The lines cover one parsing case each: a comment, an empty line, an empty field, a
    // lower-case serial number with "\r\n" and blanks around a name, and a name of 300 characters.
    // The last has the serial number of a connected cable but another host, so it must stay a
    // separate entry. The manager keeps its own copy of the path.
    list.setCDBFileName(
        folder
            .write(
                "cables",
                "# mine\n\n0000000000000C,far,,spare\n0000000000000b, ,left, bench \r\n0000000000000A,far," +
                    longName)
            .c_str());
    const auto* const found = list.enumerateCables("");
    EXPECT_EQ(shown(found),
              "Cables.\nNumber of cables =5.\n"
              "Port = 1, ESN = [0000000000000A], Host = [], Flags = [0x0000], Not Named\n"
              "Port = 2, ESN = [0000000000000b], Host = [], Flags = [0x0000], left,  bench \n"
              "Port = 3, ESN = [], Host = [], Flags = [0x0001], Legacy Cable\n"
              "Port = 4, ESN = [0000000000000C], Host = [far], Flags = [0x0004], spare\n"
              "Port = 5, ESN = [0000000000000A], Host = [far], Flags = [0x0004], " +
                  longName.substr(0, 255) + "\n");
    EXPECT_EQ(cables.counts(1).loopbacks, 2u);

    // The cable without a serial number is missing from the file, while "Not Named" is stored like
    // a name that a user gave.
    EXPECT_TRUE(list.saveCableList(found));
    EXPECT_EQ(folder.read("cables"),
              "# Cable Database File\n# Format:\n# ESN,HostName,CableName1,CableName2...\n"
              "#  - Set HostName to ' ' (SPACE Character) if the cable is connected locally.\n"
              "0000000000000A, ,Not Named\n0000000000000b, ,left, bench \n0000000000000C,far,spare\n"
              "0000000000000A,far," +
                  longName.substr(0, 255) + "\n");
    // `found` is the manager's own list, so this changes the cable that is saved next. Its extra
    // comma must make the save fail with the file unchanged.
    found->front()->addAlias("left, above");
    EXPECT_FALSE(list.saveCableList(found));
    EXPECT_THAT(folder.read("cables"), Not(HasSubstr("above")));

    char alias[Cable::kLongestAlias + 1];
    // Upper-case B finds the record written with b, and the empty host matches the blank in the
    // file.
    MultipleCableManager::getAlias((folder / "cables").c_str(), "0000000000000B", "", alias);
    EXPECT_STREQ(alias, "left");
}

TEST(CableList, SkipsALockedCableAndStopsAtTheFirstEmptyPort) {
    const SimulatedCables cables({"usb", "usb"});
    DorComm holder;
    // The holder keeps the first port locked throughout the test, so the scan can't open it but
    // must still go on to the second.
    ASSERT_TRUE(holder.setCable("USB2", 0, -1, TamborNS::MODE_BS, false, nullptr, false) && holder.lock(0));
    MultipleCableManager list;
    list.getCommProxy()->setCallbackFunction([](Callback&) { return true; });
    const Port::TestMessages messages;
    const auto* const found = list.enumerateCables("");
    ASSERT_EQ(found->size(), 1u);
    EXPECT_EQ(found->front()->getPortNumber(), 2);
    // Port 3 is tried and found empty, which ends the scan, so port 4 must not appear in the
    // messages.
    EXPECT_THAT(messages.text(),
                AllOf(HasSubstr("Cable is already locked in port usb21."), HasSubstr("USB23"),
                      Not(HasSubstr("USB24")), Not(HasSubstr("connection failed"))));
}

TEST(CableList, HasASerialCableOnce) {
    const SimulatedCables cables({"serial"});
    // The list belongs to the temporary manager, which lives until the end of this statement.
    EXPECT_EQ(MultipleCableManager().enumerateCables(nullptr)->size(), 1u);
}

TEST(CableList, BlinksTheCableOfASerialNumber) {
    SimulatedCables cables({"usb,esn=A", "usb,esn=B"});
    const auto led = [&](std::size_t index) {
        return cables.withCable([](auto& cable) { return cable.ledWord; }, index);
    };
    MultipleCableManager list;
    EXPECT_TRUE(list.blinkLED(true, 1, "0000000000000B", ""));
    // Both LEDs in one number: the high part must be 0 for cable A, the low part 0xF0 for cable B.
    EXPECT_EQ(led(0) << 8 | led(1), 0xF0);
    EXPECT_TRUE(list.blinkLED(false, 1, "", ""));
    EXPECT_EQ(led(1), 0);
    // Two cables take ports 0 and 1, so port 2 has nothing to open.
    EXPECT_FALSE(list.blinkLED(true, 2, "", ""));
}

TEST(CableList, SaysWhyADatabaseCannotBeUsed) {
    const platform::TestFolder folder;
    const Port::TestMessages messages;
    MultipleCableManager::CableList cables;
    MultipleCableManager list;
    // No path is set yet, so this fails without a message; the expected text begins with the next
    // failure.
    EXPECT_FALSE(list.saveCableList(&cables));
    list.setCDBFileName((folder / "no/cables").c_str());
    EXPECT_FALSE(list.saveCableList(&cables));
    // The first path doesn't exist. The second is the folder itself, which passes the access check
    // and fails only when its content is read.
    EXPECT_FALSE(list.readCableList((folder / "cables").c_str(), &cables) ||
                 list.readCableList(folder.path().c_str(), &cables));
    EXPECT_EQ(messages.text(), "Error opening " + folder / "no/cables" +
                                   " cdb file.\nCDB file not found.\nError opening cdb file for reading.\n");
}

}  // namespace
}  // namespace DorCommNS
