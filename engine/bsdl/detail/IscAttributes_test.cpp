/*
 * Runs single attribute values through the readers of kIscAttributes and checks the records and
 * tables that come out. read() feeds one value to its reader, and recordWith() wraps fields into a
 * flow with a single record. The fixture for the tables builds flows, a procedure and an action,
 * whose records the tests then fetch by index or one after the other. A walk keeps its position in
 * model.isc, so the order of the calls within a test matters.
 */
#include "engine/bsdl/detail/IscAttributes.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "cable/support/exception/TamborException.h"

using namespace BsdlParserNS;
using DorCommNS::DataMismatchException;
using DorCommNS::OutOfRangeException;

namespace {

// Reads the value of one attribute.
void read(const char* attribute, const std::string& value, BsdlStorage& model) {
    BsdlTokens in(value, BsdlSymbols::Isc);
    // The attribute must be in the table and have a reader; neither is checked here.
    std::ranges::find(kIscAttributes, attribute, &BsdlAttribute::name)->read(in, model);
    // Text that the reader leaves over makes the test fail instead of passing unnoticed.
    in.expectEnd();
}

DataRecord recordWith(const std::string& fields) {
    BsdlStorage model;
    read("ISC_FLOW", "F INITIALIZE (I " + fields + ")", model);
    // The fields become "F INITIALIZE (I ...)", so block, loop and record are each the first and
    // sole one. The record is returned as a copy because the model ends here.
    return model.isc.findFlow("F")->getBlock(0)->loops.front().records.front();
}

TEST(DataRecord, AnswersForEachOfItsFields) {
    const DataRecord record =
        recordWith("8:$ADDR<<1, 4:?!, 9:$A=1.5E3 WAIT TCK 1 16:!FF :CRC, 2:$D?!*!7 :CRC:OST, 3:*");
    EXPECT_EQ(record.getInstruction(), "I");
    ASSERT_EQ(record.getNumberUpdateFields(), 3);
    EXPECT_EQ(record.getFieldSize(0, UPDATE_FIELD), 8);
    EXPECT_EQ(record.getVar(0, UPDATE_FIELD), "$ADDR");
    EXPECT_EQ(record.getOperator(0, UPDATE_FIELD), OP_SHIFT_LEFT);
    EXPECT_EQ(record.getOperand(0, UPDATE_FIELD), 1);
    EXPECT_TRUE(record.hasRawUpdateData(1));
    EXPECT_EQ(record.getHexString(2, UPDATE_FIELD), "1.5E3");

    ASSERT_EQ(record.getNumberCaptureFields(), 3);
    EXPECT_EQ(record.getHexString(0, CAPTURE_FIELD), "FF");
    // In "!FF" the "!" in front makes it raw data and not expected data, though the FF is kept as
    // well.
    EXPECT_TRUE(record.hasRawCaptureData(0));
    EXPECT_FALSE(record.hasExpectedData(0));
    EXPECT_TRUE(record.hasCRC(0));
    EXPECT_FALSE(record.hasOST(0));
    EXPECT_EQ(record.getOperator(1, CAPTURE_FIELD), OP_INPUT);
    // In "$D?!" the "!" follows the "?", so it belongs to the input and the field still has
    // expected data.
    EXPECT_TRUE(record.hasExpectedData(1));
    EXPECT_TRUE(record.hasOST(1));

    EXPECT_EQ(record.getHexString(1, MASK_FIELD), "7");
    // The mask is "!7", a "!" with a value behind it; that is masked compared data, not plain mask
    // data.
    EXPECT_TRUE(record.hasMaskedComparedData(1));
    EXPECT_FALSE(record.hasMaskData(1));
    // The first field has no mask, the last one an empty one.
    EXPECT_EQ(record.getFieldSize(0, MASK_FIELD), 16);
    EXPECT_EQ(record.getHexString(0, MASK_FIELD), "");
    EXPECT_FALSE(record.hasMaskedComparedData(0));
    // Field 2 is "3:*", whose mask got its size from the captured data. Field 0 answers 16, the
    // size of its data, without having a mask at all.
    EXPECT_EQ(record.getFieldSize(2, MASK_FIELD), 3);
}

TEST(DataRecord, KnowsHowLongToWait) {
    // The last two rows show the bounds: a lone MIN keeps its own values, while with a MAX the
    // later values replace both.
    const struct {
        const char* wait;
        int tck;
        float time;
    } cases[] = {
        {"TCK 5", 5, 0},
        {"1.5E-3", 0, 1.5e-3f},
        {"TCK 5, 2", 5, 2},
        {"TCK 5, 1.0 MIN", 5, 1},
        {"TCK 5, 1.0 MIN, TCK 7, 3.0 MAX", 7, 3},
    };
    for (const auto& [wait, tck, time] : cases) {
        EXPECT_EQ(recordWith("WAIT " + std::string(wait)).getTck(), tck) << wait;
        EXPECT_EQ(recordWith("WAIT " + std::string(wait)).getClock(), time) << wait;
    }
    EXPECT_THROW(recordWith("WAIT 1.0E999"), UnexpectedToken);
    EXPECT_EQ(DataRecord().getTck(), 0);
}

TEST(DataRecord, RefusesFieldsThatItDoesNotHave) {
    const DataRecord record = recordWith("8:1 WAIT TCK 1");
    EXPECT_THROW(record.getVar(-1, UPDATE_FIELD), OutOfRangeException);
    EXPECT_THROW(record.getVar(1, UPDATE_FIELD), OutOfRangeException);
    // Masks are counted with the capture fields, and this record has none.
    EXPECT_THROW(record.getFieldSize(0, MASK_FIELD), OutOfRangeException);
    EXPECT_THROW(record.hasCRC(0), OutOfRangeException);
    // Index 7 doesn't exist either, so this exception shows that the type of field is judged
    // before the index.
    EXPECT_THROW(record.getOperator(7, static_cast<FIELD_TYPE>(3)), DataMismatchException);
}

TEST(DataRecord, NamesItsOperators) {
    EXPECT_EQ(DataRecord::operator2String(OP_SHIFT_LEFT), "<<");
    EXPECT_EQ(DataRecord::operator2String(OP_NONE), "");
    EXPECT_EQ(DataRecord::operator2String(static_cast<OPERATOR_TYPE>(9)), "");
}

// The action A does FIRST, with R0 and R1 three times, and then SECOND, with R2 and R3.
class IscTablesTest : public testing::Test {
protected:
    // Index 0 to 5 are R0 and R1 in turn, three times; 6 is R2 and 7 is R3. MAX 4 is reported in
    // the place but doesn't multiply the records, so there are 2 * 3 + 2 = 8. The flows have to be
    // read first, then the procedure, then the action, as each looks up the one before.
    IscTablesTest() {
        read("ISC_FLOW",
             "FIRST REPEAT 3 (R0 WAIT TCK 1)(R1 WAIT TCK 1),"
             "SECOND TERMINATE LOOP MIN 1 MAX 4 ((R2 WAIT TCK 1)(R3 WAIT TCK 1))",
             model);
        read("ISC_PROCEDURE", "P = (FIRST, SECOND)", model);
        read("ISC_ACTION", "A = (P)", model);
    }

    // "R1 in FIRST", or "none".
    std::string byIndex(int index) {
        const DataRecord* const found = model.isc.getDataRecordByIndex(index, "A", place);
        return found ? found->getInstruction() + " in " + place.flow : "none";
    }

    BsdlStorage model;
    DataRecordPlace place;
};

TEST_F(IscTablesTest, DeliverRecordsByTheirIndex) {
    EXPECT_EQ(byIndex(0), "R0 in FIRST");
    EXPECT_EQ(byIndex(1), "R1 in FIRST");
    // The same index again delivers the same record without taking a step.
    EXPECT_EQ(byIndex(1), "R1 in FIRST");
    EXPECT_EQ(byIndex(2), "R0 in FIRST");
    // Going one by one keeps the walk in step with the index, so 6 is reached by walking and not
    // by seeking.
    for (int i = 3; i < 6; ++i) byIndex(i);
    EXPECT_EQ(byIndex(6), "R2 in SECOND");
    EXPECT_EQ(byIndex(6), "R2 in SECOND");
    EXPECT_EQ(place.loopMax, 4);
    EXPECT_EQ(byIndex(7), "R3 in SECOND");
    EXPECT_EQ(byIndex(8), "none");
}

TEST_F(IscTablesTest, LookAheadWithoutLeavingTheWalk) {
    // A jump from the start to 7 is sought and leaves the walk at its beginning. Index 8 then
    // follows 7 and so takes the walk's next step, which is its first.
    EXPECT_EQ(byIndex(7), "R3 in SECOND");
    EXPECT_EQ(byIndex(8), "R0 in FIRST") << "the walk's first one";
    model.isc.rewind();
    EXPECT_EQ(byIndex(3), "R1 in FIRST");
    model.isc.rewind();
    // After rewind() index 8 is a jump again, and seeking past the end throws, where walking past
    // it gives "none".
    EXPECT_THROW(byIndex(8), OutOfRangeException);
}

TEST_F(IscTablesTest, CountRecordsWithTheirRepetitions) {
    EXPECT_EQ(model.isc.getNumberDataRecords("A"), 8);
    EXPECT_EQ(model.isc.getNumberDataRecords("B"), 0);
}

TEST_F(IscTablesTest, RefuseToWalkThroughWhatIsEmpty) {
    read("ISC_ACTION", "EMPTY = (MISSING)", model);
    EXPECT_THROW(model.isc.getNext1532DataRecord("EMPTY", place), OutOfRangeException);
    // The failed call hasn't moved the walk, so A starts at its first record.
    EXPECT_EQ(model.isc.getNext1532DataRecord("A", place)->getInstruction(), "R0");
}

TEST_F(IscTablesTest, KeepWhatALaterOneOfTheSameNameReplaces) {
    read("ISC_FLOW", "FIRST", model);
    // The procedure still points to the first flow FIRST, although the name now belongs to one
    // without blocks.
    EXPECT_EQ(byIndex(0), "R0 in FIRST");
    read("ISC_ACTION", "A = (MISSING)", model);
    // Names are listed once for each definition, while a lookup finds the later one.
    EXPECT_EQ(model.isc.actionNames(), (std::vector<std::string>{"A", "A"}));
    EXPECT_EQ(model.isc.getNumberDataRecords("A"), 0);
}

}  // namespace
