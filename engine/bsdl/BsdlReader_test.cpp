/*
 * Reads small BSDL files through BsdlReader and checks its answers, its messages and its
 * exceptions. Most tests write the sample text into a folder of their own, create a reader and
 * compare what it says with what the sample holds. Others write the same path again, because
 * readers are shared by path and a newer file is read again into the reader that is already in
 * use. The fixture's clock makes that work: its write method gives each file a later time than the
 * one before. The last tests search for a file by part name and use the reader from several
 * threads.
 */
#include "engine/bsdl/BsdlReader.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

#include "cable/support/exception/TamborException.h"
#include "tests/support/SampleBsdl.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestMessages.h"

using DorCommNS::DataNotFoundException;
using DorCommNS::OutOfRangeException;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

using Holder = BsdlReader::Holder;

class BsdlReaderTest : public testing::Test {
protected:
    // A file that is newer than the last one written.
    std::string write(const std::string& text) {
        const std::string path = folder.write("sample.bsd", text);
        // Sets the time by hand, one second on for each write. Two writes in quick succession
        // could otherwise get the same time, and the reader would take the second file for the one
        // it knows.
        std::filesystem::last_write_time(path, newest += std::chrono::seconds(1));
        return path;
    }
    // Swaps the eight characters of the first "AB12_DIP" for the name and leaves the rest of the
    // sample as it is. If the sample lost that text, find would give npos and replace would throw
    // std::out_of_range.
    static std::string renamed(const std::string& name) {
        std::string text = kSampleBsdl;
        return text.replace(text.find("AB12_DIP"), 8, name);
    }

    const platform::TestFolder folder;
    std::filesystem::file_time_type newest = std::filesystem::file_time_type::clock::now();
};

TEST_F(BsdlReaderTest, KnowsTheDevice) {
    const Holder device(BsdlReader::CreateBsdlReader(write(kSampleBsdl)));
    EXPECT_STREQ(device->getCompName(), "AB12_DIP");
    EXPECT_STREQ(device->getBsdlName(), "sample.bsd");
    EXPECT_EQ(device->getFullName(), folder / "sample.bsd");
    EXPECT_STREQ(device->getIdcode(), "XXXX0001001000110100000010101011");
    EXPECT_STREQ(device->getUsercode(), "XXXXXXXXXXXXXXXXXXXXXXXXXXXXXXX1");
    EXPECT_STREQ(device->getTckFrequency(), "10.0E6");

    EXPECT_EQ(device->getInstructionLength(), 4);
    EXPECT_STREQ(device->getInstructionCapture(), "XX01");
    EXPECT_STREQ(device->getInstructionOpcode("EXTEST"), "0000");
    EXPECT_EQ(device->getNumberInstructionOpcode("BYPASS"), 2);
    // BYPASS has two opcodes. Without an index the first is given, "0111"; "1111" is at index 1,
    // and index 2 is past the end.
    EXPECT_STREQ(device->getInstructionOpcode("BYPASS"), "0111");
    EXPECT_STREQ(device->getInstructionOpcodeByIndex("BYPASS", 1), "1111");
    EXPECT_THROW(device->getInstructionOpcodeByIndex("BYPASS", 2), OutOfRangeException);
    // Instruction names are matched with their case here. The count answers 0 for an unknown name,
    // while asking for the opcode itself throws.
    EXPECT_EQ(device->getNumberInstructionOpcode("bypass"), 0);
    EXPECT_THROW(device->getInstructionOpcode("bypass"), DataNotFoundException);
}

TEST_F(BsdlReaderTest, ReadsWhatTheEditorsOfAllSystemsWrite) {
    for (const std::string end : {"\r\n", "\r"}) {
        std::string text = kSampleBsdl;
        // The search goes on behind the inserted text. "\r\n" contains a "\n" itself: a line end
        // at 10 becomes two characters at 10 and 11, and the search resumes at 12. Resuming at 10
        // would find the same "\n" for ever.
        for (std::size_t at = 0; (at = text.find('\n', at)) != text.npos; at += end.size()) {
            text.replace(at, 1, end);
        }
        // Puts the UTF-8 byte order mark in front and a Ctrl-Z, the old DOS end-of-file mark,
        // behind; the reader has to pass over both.
        const Holder device(BsdlReader::CreateBsdlReader(write("\xEF\xBB\xBF" + text + '\x1A')));
        EXPECT_EQ(device->getInstructionLength(), 4);
    }
}

TEST_F(BsdlReaderTest, KnowsTheRegisters) {
    const Holder device(BsdlReader::CreateBsdlReader(write(kSampleBsdl)));
    EXPECT_EQ(device->getNumberRegisters(), 2);
    EXPECT_STREQ(device->getRegister(0), "BYPASS");
    EXPECT_EQ(device->getRegisterLength(0u), 1);
    EXPECT_EQ(device->getRegisterLength("ISC_DATA"), 16);
    EXPECT_THAT(device->getRegisterInstructions("ISC_DATA"), ElementsAre("SAMPLE", "ISC_READ"));
    EXPECT_EQ(device->getRegisterByOperation("SAMPLE"), "ISC_DATA");
    // Found in lower case, unlike the opcode of "bypass" in KnowsTheDevice.
    EXPECT_EQ(device->getRegisterByOperation("bypass"), "BYPASS");
    // An instruction without a register gives an empty string, not an exception.
    EXPECT_EQ(device->getRegisterByOperation("EXTEST"), "");
    EXPECT_THROW(device->getRegister(2), OutOfRangeException);
    // The boundary register isn't among the two registers counted above; it has its own questions,
    // which follow.
    EXPECT_THROW(device->getRegisterLength("BOUNDARY"), DataNotFoundException);

    EXPECT_EQ(device->getBscanRegLength(), 5);
    EXPECT_EQ(device->getBscanCell(4), 4);
    EXPECT_EQ(device->getBscanCellLogicalPortName(4), "CLOCK");
    // "*" is how BSDL marks a cell that belongs to no port.
    EXPECT_EQ(device->getBscanCellLogicalPortName(3), "*");
    EXPECT_THROW(device->getBscanCell(5), OutOfRangeException);
    EXPECT_THROW(device->getBscanCellLogicalPortName(5), OutOfRangeException);
}

TEST_F(BsdlReaderTest, KnowsThePins) {
    const Holder device(BsdlReader::CreateBsdlReader(write(kSampleBsdl)));
    EXPECT_STREQ(device->getDefaultPinMap(), "DIP16");
    EXPECT_STREQ(device->getPinMap(), "DIP16");
    std::vector<std::string> pins;
    for (int i = 0; i < static_cast<int>(device->getNumberLogicalPorts()); ++i) {
        const std::string port = device->getLogicalPort(i);
        pins.push_back(port + '=' + device->getPhysicalPortName(port));
    }
    // Ports come sorted by name, but the bits of a vector keep an order of their own: D runs down
    // from 2 to 0 and Q up from 0 to 1. That makes 13 ports, so 12 is the last index and 13
    // throws.
    EXPECT_THAT(pins, ElementsAre("CLOCK=6", "D(2)=11", "D(1)=12", "D(0)=13", "GND=8", "Q(0)=A1", "Q(1)=B2",
                                  "TCK=1", "TDI=2", "TDO=5", "TMS=3", "TRST=4", "VCC=16"));
    EXPECT_THROW(device->getLogicalPort(13), OutOfRangeException);
    EXPECT_THROW(device->getPhysicalPortName("D(3)"), DataNotFoundException);
}

TEST_F(BsdlReaderTest, KnowsEmbeddedTaps) {
    const Holder device(BsdlReader::CreateBsdlReader(write(kSampleBsdl)));
    EXPECT_EQ(device->getNumberEmbeddedTaps(), 2);
    EXPECT_EQ(device->getEmbeddedTapIRLength(1), 8);
    EXPECT_THROW(device->getEmbeddedTapIRLength(2), OutOfRangeException);
    EXPECT_EQ(device->getTapAccessCode(), 37);
    EXPECT_EQ(device->getNumberCores(), 2);
    EXPECT_STREQ(device->getTapOpcode(1, "SAMPLE"), "FACE");
    // A core without the instruction, or without an idcode, answers with an empty string. Only an
    // index out of range throws, as for the second question about the length of an embedded TAP.
    EXPECT_STREQ(device->getTapOpcode(0, "SAMPLE"), "");
    EXPECT_STREQ(device->getTapIdcode(1), "0X01");
    EXPECT_STREQ(device->getTapIdcode(0), "");
    EXPECT_THAT(device->getTapInstructions(1), ElementsAre("IDCODE", "SAMPLE"));
}

TEST_F(BsdlReaderTest, KnowsInSystemConfiguration) {
    const Holder device(BsdlReader::CreateBsdlReader(write(kSampleBsdl)));
    EXPECT_TRUE(device->hasISCInfo());
    EXPECT_STREQ(device->getPinBehavior(), "HIGHZ");
    EXPECT_FALSE(device->iscStatus());
    // One side is a std::string, so the characters are compared and not the pointers.
    EXPECT_EQ(device->getBlankUserCode(), std::string(32, '1'));
    EXPECT_EQ(device->getDisableReadBit(), 7);
    EXPECT_EQ(device->getDisableProgramBit(), -1);
    EXPECT_EQ(device->getDisableEraseBit(), 5);
    EXPECT_EQ(device->getDisableKeyMsb(), 4);
    EXPECT_EQ(device->getDisableKeyLsb(), 0);

    EXPECT_THAT(device->getActionList(), ElementsAre("READ_ARRAY", "TEST"));
    EXPECT_TRUE(device->hasAction("READ", "ARRAY"));
    // The name has to match as a whole; the start of "READ_ARRAY" isn't enough.
    EXPECT_FALSE(device->hasAction("READ"));
    EXPECT_TRUE(device->isActionPropiertary("TEST"));
    EXPECT_FALSE(device->isActionPropiertary("READ_ARRAY"));
    EXPECT_TRUE(device->isProcedurePropiertary("PROC_READ_ARRAY"));
    // Being proprietary and being optional are separate properties, and this procedure has both.
    EXPECT_TRUE(device->isProcedureOptional("PROC_READ_ARRAY"));
    EXPECT_TRUE(device->isProcedureRecommended("PROC_ENABLE"));
    EXPECT_FALSE(device->isProcedureRecommended("PROC_MISSING"));
}

TEST_F(BsdlReaderTest, WalksThroughTheDataRecordsOfAnAction) {
    const Holder device(BsdlReader::CreateBsdlReader(write(kSampleBsdl)));
    DataRecordPlace place;
    std::vector<std::string> records;
    // Each call fills in the place and moves the walk on by one record; null ends the loop.
    while (const DataRecord* record = device->getNext1532DataRecord("READ_ARRAY", place)) {
        records.push_back(place.flow + ' ' + place.block + ' ' + std::to_string(place.loopIndex) + ' ' +
                          record->getInstruction());
    }
    // The loop index is the position of a record inside the REPEAT block, not the number of the
    // pass: ISC_READ is 0 and ISC_STEP is 1 both times. Outside that block it stays 0, even for
    // the second record of TERMINATE.
    EXPECT_THAT(records, ElementsAre("FLOW_ENABLE INITIALIZE 0 ISC_ENABLE",       //
                                     "FLOW_READ_ARRAY INITIALIZE 0 ISC_ADDRESS",  //
                                     "FLOW_READ_ARRAY REPEAT 0 ISC_READ",         //
                                     "FLOW_READ_ARRAY REPEAT 1 ISC_STEP",         //
                                     "FLOW_READ_ARRAY REPEAT 0 ISC_READ",         //
                                     "FLOW_READ_ARRAY REPEAT 1 ISC_STEP",         //
                                     "FLOW_READ_ARRAY TERMINATE 0 ISC_POLL",      //
                                     "FLOW_READ_ARRAY TERMINATE 0 ISC_DONE"));
    // The count includes the repeated records, as the walk does: one to enable, one to initialize,
    // two passes of two, and two to terminate make 8.
    EXPECT_EQ(device->getNumberDataRecords("READ_ARRAY"), 8);
    // The place still describes the last record after the walk has ended, with the loop bounds of
    // the REPEAT block before it.
    EXPECT_EQ(place.procedure, "PROC_READ_ARRAY");
    EXPECT_EQ(place.registerName, "ARRAY");
    EXPECT_EQ(place.loopMin, 1);
    EXPECT_EQ(place.loopMax, 5);
    EXPECT_EQ(device->getNext1532DataRecord("READ_ARRAY", place), nullptr) << "until it is rewound";
    device->rewind();
    EXPECT_NE(device->getNext1532DataRecord("READ_ARRAY", place), nullptr);
    EXPECT_EQ(device->getNext1532DataRecord("READ", place), nullptr);
}

TEST_F(BsdlReaderTest, SharesOneReaderOfAFile) {
    const std::string path = write(kSampleBsdl);
    Holder first(BsdlReader::CreateBsdlReader(path));
    const Holder second(BsdlReader::CreateBsdlReader(path));
    EXPECT_EQ(first, second);
    // Giving up one holder must not take the reader away from the other.
    first.reset();
    EXPECT_STREQ(second->getCompName(), "AB12_DIP");
}

TEST_F(BsdlReaderTest, ReadsAChangedFileAgainForAll) {
    const Holder first(BsdlReader::CreateBsdlReader(write(kSampleBsdl)));
    // Keeps the bare pointer across the reload. The reader now answers from the new file, yet the
    // old string must still be there to compare with at the end.
    const char* const name = first->getCompName();
    const Holder second(BsdlReader::CreateBsdlReader(write(renamed("CD34"))));
    // The reload happens inside the shared reader, so an earlier holder sees the new device
    // without asking for it again.
    EXPECT_EQ(first, second);
    EXPECT_STREQ(first->getCompName(), "CD34");
    EXPECT_STREQ(name, "AB12_DIP") << "what was asked before stays valid";
}

TEST_F(BsdlReaderTest, KeepsWhatItKnewWhenTheFileGetsDamaged) {
    const Holder device(BsdlReader::CreateBsdlReader(write(kSampleBsdl)));
    // Newer than the sample, so it has to be read, but the text breaks off after "generic".
    const std::string path = write("entity CD34 is generic");
    EXPECT_THROW(BsdlReader::CreateBsdlReader(path), DorCommNS::BSDLReaderException);
    // If the failed read had noted the time of the file, this second call would find nothing
    // changed and return the old device without an exception.
    EXPECT_THROW(BsdlReader::CreateBsdlReader(path), DorCommNS::BSDLReaderException)
        << "it isn't taken as read";
    EXPECT_STREQ(device->getCompName(), "AB12_DIP");
    EXPECT_EQ(device->getNumberLogicalPorts(), 13);
    // Once the file is whole again, the reader recovers, and the holder from before the damage
    // gets the new name.
    const Holder mended(BsdlReader::CreateBsdlReader(write(renamed("CD34"))));
    EXPECT_STREQ(device->getCompName(), "CD34");
}

TEST_F(BsdlReaderTest, SaysWhereAFileIsWrong) {
    const struct {
        std::string text;
        const char* said;
    } cases[] = {
        {"entity A is\nport",
         "INFO:Pel - syntax error at line 2\n"
         "INFO:Pel - Expected \"GENERIC\", but found \"PORT\".\n"},
        {"entity A is generic (PHYSICAL_PIN_MAP : string := \n\"7 7\");",
         "INFO:Pel - syntax error at line 2 at or near '7 7'\n"
         "INFO:Pel - Expected a name, but found \"7\".\n"},
        {std::string(1, '\0'),
         "INFO:Pel - Illegal character   (/000) at line 1 in BSDL description.\n"
         "INFO:Pel - syntax error at line 1\n"
         "INFO:Pel - Expected \"ENTITY\", but found an illegal character.\n"},
        {"entity A\n\n$",
         "INFO:Pel - Illegal character $ (/044) at line 3 in BSDL description.\n"
         "INFO:Pel - syntax error at line 3\n"
         "INFO:Pel - Expected \"IS\", but found an illegal character.\n"},
    };
    for (const auto& [text, said] : cases) {
        const std::string path = write(text);
        // Made anew for each case after the file is written, so it collects the messages of this
        // one read.
        const Port::TestMessages messages;
        EXPECT_THROW(BsdlReader::CreateBsdlReader(path), DorCommNS::BSDLReaderException);
        EXPECT_EQ(messages.text(), "INFO:Pel - \nReading " + path + "...\n" + said);
    }
}

TEST_F(BsdlReaderTest, TellsOfItsReadersAndOfChangedFiles) {
    const Holder first(BsdlReader::CreateBsdlReader(write(kSampleBsdl)));
    const std::string path = first->getFullName();
    // Starts to listen after the first reader exists, so that the message about its first read
    // isn't in the text.
    const Port::TestMessages messages;
    // The content is the same and only the time is newer, which is enough to count as changed.
    const Holder second(BsdlReader::CreateBsdlReader(write(kSampleBsdl)));
    EXPECT_THAT(messages.text(),
                StartsWith("WARNING:Pel - File " + path +
                           " has been changed on disk. Currently there is a "
                           "copy of the older version in use, Tambor will reload the bsdl file in this "
                           "instance.\n"));
    // The number in the message is that of the holders so far: one before the second call, two
    // before this one.
    const Holder third(BsdlReader::CreateBsdlReader(write(kSampleBsdl)));
    EXPECT_THAT(messages.text(),
                HasSubstr("there are 2 copies of the older version in use, Tambor will reload the bsdl "
                          "file in these 2 instances.\n"));
    BsdlReader::dumpBsdlMap();
    // The three holders share one entry, whose key is the full path.
    EXPECT_THAT(messages.text(), EndsWith("\nRef count = 3 Key = " + path + "\n"));
}

TEST_F(BsdlReaderTest, FindsTheFileOfAPart) {
    // The working directory belongs to the whole process, so it is put back at the end for the
    // tests that follow.
    const auto before = std::filesystem::current_path();
    folder.write("ab12_cd.bsd", kSampleBsdl);
    folder.write("EF56.bsd", kSampleBsdl);
    std::filesystem::create_directory(folder / "gh78.bsd");
    std::filesystem::current_path(folder.path());
    // Asked from the system instead of taken from the folder, as the two can be spelled
    // differently where the path contains a symbolic link.
    const std::string here = std::filesystem::current_path();
    // The file is found although its name is in lower case and has an underscore for the dash.
    // EF56 is found with its capitals, and a name that is a path already is kept as it was given.
    EXPECT_EQ(Holder(BsdlReader::CreateBsdlReader("AB12-CD"))->getFullName(), here + "/ab12_cd.bsd");
    EXPECT_EQ(Holder(BsdlReader::CreateBsdlReader("EF56"))->getFullName(), here + "/EF56.bsd");
    EXPECT_EQ(Holder(BsdlReader::CreateBsdlReader("./EF56.bsd"))->getFullName(), "./EF56.bsd");
    EXPECT_THROW(BsdlReader::CreateBsdlReader("gh78"), DorCommNS::FileNotExistException) << "a folder";
    EXPECT_THROW(BsdlReader::CreateBsdlReader("EF56.bsd.bsd"), DorCommNS::FileNotExistException);
    std::filesystem::current_path(before);
}

TEST_F(BsdlReaderTest, FindsTheInstalledFileOfAPart) {
    std::vector<std::thread> threads;
    // The bare name, the one in capitals with a prefix, and the one with a package behind it all
    // lead to the same file. Each is asked for in a thread of its own, so the searches can
    // overlap.
    for (const char* const name : {"4tlx25", "DQ4TLX25", "dq4tlx25-fg484"}) {
        // Captures the name by value, since the loop variable is gone by the time the thread may
        // run.
        threads.emplace_back([name] {
            const Holder device(BsdlReader::CreateBsdlReader(name));
            EXPECT_THAT(device->getFullName(), EndsWith("/tornel4/data/4tlx25.bsd"));
            EXPECT_EQ(device->getInstructionLength(), 10);
            EXPECT_STREQ(device->getIdcode(), "XXXX0001011000011001001100100001");
            EXPECT_STREQ(device->getInstructionOpcode("CFG_IN"), "1111000101");
        });
    }
    for (std::thread& thread : threads) thread.join();
    EXPECT_THROW(BsdlReader::CreateBsdlReader("dq4tlx26"), DorCommNS::FileNotExistException);
    // The name of a folder on the way to the file doesn't count as a part.
    EXPECT_THROW(BsdlReader::CreateBsdlReader("tornel4"), DorCommNS::FileNotExistException);
}

TEST_F(BsdlReaderTest, ServesManyThreadsWhileTheFileChanges) {
    const std::string path = write(kSampleBsdl);
    std::vector<std::thread> threads;
    for (int thread = 0; thread < 4; ++thread) {
        threads.emplace_back([&] {
            for (int i = 0; i < 50; ++i) {
                const Holder device(BsdlReader::CreateBsdlReader(path));
                // Both versions of the file agree on this opcode and on the last of the 13 ports,
                // so the answers hold whichever one is current. The device name differs between
                // them and is therefore not checked here.
                EXPECT_STREQ(device->getInstructionOpcode("BYPASS"), "0111");
                EXPECT_EQ(device->getLogicalPort(12), "VCC");
            }
        });
    }
    for (int i = 0; i < 20; ++i) {
        // In one step, so that nobody reads half a file.
        folder.write("new.bsd", renamed("CD34"));
        // The time is set before the rename, so the file appears under its path with its new time
        // already on it.
        std::filesystem::last_write_time(folder / "new.bsd", newest += std::chrono::seconds(1));
        std::filesystem::rename(folder / "new.bsd", path);
    }
    // The threads use path by reference, so they have to end before it does.
    for (std::thread& thread : threads) thread.join();
}

}  // namespace
