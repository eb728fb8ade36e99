/*
 * Checks how a slave's class and files follow from its type and driver version, which line of a
 * directory is taken, and how slaves find each other along the chain. The fixture builds the text
 * map in which a slave describes itself and hands it straight to the factory, while the failure
 * test goes through PelKbus_initialize. A directory from writeDirectory reaches new slaves only
 * after useFiles has pointed the environment at the test folder.
 */
#include "engine/kbus/slaves/PelKbus_SlaveFactory.h"

#include <filesystem>
#include <typeindex>

#include "engine/core/Pel_CoreList.h"
#include "engine/kbus/slaves/PelKbus_DirectoryReader.h"
#include "engine/kbus/testing/SlaveTest.h"
#include "engine/kbus/transceivers/PelKbus_Zalmet.h"

namespace PelRT {
namespace {

using ::testing::ElementsAre;

class SlaveFactory : public SlaveTest {
protected:
    std::unique_ptr<PelKbus_Slave> create(int type, int version, std::uint32_t index = 0, int step = 0) {
        const TextMap info{{"slave_type", std::to_string(type)},
                           {"pel_drv_ver", std::to_string(version)},
                           {"next_slave", std::to_string(step)}};
        return PelKbus_SlaveFactory::create(session_, {kDevice, kBus, index}, info);
    }
    std::type_index classOf(int type, int version) {
        const auto slave = create(type, version);
        const PelKbus_Slave& object = *slave;
        return typeid(object);
    }
    std::string writeDirectory(const std::string& text) {
        return folder_.write("pelkbus_directory.csv", text);
    }
};

TEST_F(SlaveFactory, HasFilesAndAClassForEachType) {
    for (const int type : {0, 17, 18, 19, 20, 33, 49, 65})
        EXPECT_EQ(classOf(type, 1), typeid(PelKbus_DefaultSlave));
    EXPECT_EQ(classOf(1, 1), typeid(PelKbus_ZalmetT6Qir));
    EXPECT_EQ(classOf(21, 300), typeid(PelKbus_ZalmetT6Qom));
    EXPECT_EQ(classOf(66, 1), typeid(PelKbus_ZalmetT5Qom));
    EXPECT_EQ(classOf(67, 1), typeid(PelKbus_ZalmetT6Qom));
    EXPECT_EQ(classOf(68, 1), typeid(PelKbus_ZalmetB6Qel));
    EXPECT_EQ(classOf(69, 1), typeid(PelKbus_ZalmetT6Qir));

    useFiles("");
    // Above, versions 1 and 300 of these two types gave transceiver classes, so the version counts
    // as well as the type. The directory says R.CSV where useFiles wrote r.csv, and the slave must
    // still be made.
    writeDirectory("slave_type,pel_drv_ver_min,pel_drv_ver_max,registers,\n66,0,9,R.CSV\n21,0,9,r.csv\n");
    EXPECT_EQ(classOf(66, 2), typeid(PelKbus_DefaultSlave));
    EXPECT_EQ(classOf(21, 0), typeid(PelKbus_DefaultSlave));
    folder_.write("sub/Deep.csv", "header\n");
    writeDirectory("slave_type,pel_drv_ver_min,pel_drv_ver_max,registers,\n0,0,9,sub\\Deep.csv\n");
    EXPECT_EQ(classOf(0, 0), typeid(PelKbus_DefaultSlave));
}

TEST_F(SlaveFactory, TakesTheFirstLineOfTheDirectoryThatFits) {
    const std::string file = writeDirectory(
        "Name, PEL_DRV_VER_MAX ,Slave_Type,pel_drv_ver_min,name\r\n"
        "short,9,3\n\n"
        "old,2,3,1\n"
        "octal,010,0x3, 1x,right,beyond\n"
        "huge,99999999999,3,-1\n"
        "blank,1,,1");
    // Version 8 fits 010 read as octal and version 9 no longer does, so it falls to "huge", whose
    // -1 and overlong number must still enclose 0 and 9. The line "short" has no minimum and is
    // passed over, an empty type counts as 0, and the first of the two name columns wins.
    const auto nameFor = [&](std::uint32_t type, std::uint32_t version) {
        TextMap entry;
        return PelKbus_DirectoryReader::getEntry(session_, file, type, version, entry) ? entry["name"]
                                                                                       : "none";
    };
    EXPECT_THAT(
        (Texts{nameFor(3, 2), nameFor(3, 8), nameFor(3, 9), nameFor(3, 0), nameFor(0, 1), nameFor(4, 1)}),
        ElementsAre("old", "octal", "huge", "huge", "blank", "none"));
}

TEST_F(SlaveFactory, LeavesNoSlaveWithoutAGoodDirectory) {
    // A slave exists before the bad directories come, so the last check shows that a failed start
    // also removes the old one.
    initialize(kPlain);
    useFiles("");
    const std::string file = folder_ / "pelkbus_directory.csv";
    const Texts badHeader{"256 Unable to parse header of CSV file: " + file, kAborted};
    const Texts noFile =
        error("No PelKbus register file specified for PelKbus slave type: 0, pel driver version: 1");
    // A header with four fields or a misnamed column is refused. Behind a good header, a line that
    // doesn't fit version 1 or names no register file gives the other message, without an abort.
    const std::pair<const char*, Texts> cases[] = {
        {"", badHeader},
        {"slave_type,pel_drv_ver_min,pel_drv_ver_max,registers\n0,1,1,r.csv", badHeader},
        {"slave_type,pel_drv_ver_min,max,registers,parameters\n0,1,1,r.csv", badHeader},
        {"slave_type,pel_drv_ver_min,pel_drv_ver_max,registers,parameters\n0,2,2,r.csv", noFile},
        {"slave_type,pel_drv_ver_min,pel_drv_ver_max,registers,parameters\n0,1,1,,p.csv", noFile},
    };
    for (const auto& [directory, expected] : cases) {
        writeDirectory(directory);
        EXPECT_EQ(failure(PelKbus_initialize(session_, &kPlain)), expected) << directory;
    }
    std::filesystem::remove(file);
    EXPECT_THAT(failure(PelKbus_initialize(session_, &kPlain)),
                ElementsAre("256 Unable to open " + file, kAborted));
    EXPECT_FALSE(PelKbus_Slave::find(session_, kPlain));
}

TEST_F(SlaveFactory, MakesSlavesThatFindTheirNeighbours) {
    std::vector<PelKbus_Slave*> slaves;
    for (const int step : {2, 1, 1, 0, 7}) {
        auto slave = create(0, 1, static_cast<std::uint32_t>(slaves.size()), step);
        slaves.push_back(slave.get());
        Pel_CoreList::addCore(session_, std::move(slave));
    }
    std::vector<PelKbus_Slave*> next, previous;
    for (const PelKbus_Slave* const slave : slaves) {
        next.push_back(slave->getNextSlave());
        previous.push_back(slave->getPreviousSlave());
    }
    // Slaves 0 and 1 both lead to slave 2, by steps of 2 and 1; asked for its predecessor, slave 2
    // names the nearer one, slave 1. Step 0 ends a chain, and 4 + 7 = 11 is no slave.
    EXPECT_THAT(next, ElementsAre(slaves[2], slaves[2], slaves[3], nullptr, nullptr));
    EXPECT_THAT(previous, ElementsAre(nullptr, nullptr, slaves[1], slaves[2], nullptr));
}

}  // namespace
}  // namespace PelRT
