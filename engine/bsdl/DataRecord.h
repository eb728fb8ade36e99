#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "platform/Export.h"

namespace BsdlParserNS {

// The field of a data record that a query means.
enum FIELD_TYPE : int {
    UPDATE_FIELD = 0,   // what is shifted in
    CAPTURE_FIELD = 1,  // what is shifted out, by its place among the capture fields
    MASK_FIELD = 2,     // which of those bits count
};

// What a data field does with its variable.
enum OPERATOR_TYPE : int {
    OP_NONE = 0,
    OP_PLUS = 1,
    OP_MINUS = 2,
    OP_SHIFT_LEFT = 3,
    OP_SHIFT_RIGHT = 4,
    OP_COMPLEMENT = 5,
    OP_EQUAL = 6,
    OP_INPUT = 7,
};

}  // namespace BsdlParserNS

// The value of one data field, such as "$ADDR+1" or "00FF".
struct DataExpression {
    void dump() const;

    int fieldSize = 0;  // in bits
    std::string var;    // with its "$"
    BsdlParserNS::OPERATOR_TYPE op = BsdlParserNS::OP_NONE;
    int operand = 0;
    std::string hexString;     // a literal, as the file has it
    bool inputOutput = false;  // the value is written "?!"
    bool output = false;       // the value has a "!" in front of it
    bool crc = false;
    bool ost = false;
};

// How long to wait after an instruction: both the clock cycles and the time.
struct WaitItem {
    int tck = 0;
    float time = 0;  // seconds
};

struct CaptureField {
    DataExpression capture;
    std::optional<DataExpression> mask;
};

// One instruction of a configuration flow with the data that goes with it (IEEE 1532).
//
// A query for an index that isn't there throws DorCommNS::OutOfRangeException, one for an unknown kind of
// field DorCommNS::DataMismatchException.
class DORVEL_API DataRecord {
public:
    using FIELD_TYPE = BsdlParserNS::FIELD_TYPE;
    using OPERATOR_TYPE = BsdlParserNS::OPERATOR_TYPE;

    explicit DataRecord(std::string instruction = "") : instruction_(std::move(instruction)) {}

    const std::string& getInstruction() const { return instruction_; }
    // The clock cycles and the seconds to wait after the instruction; both have to pass.
    int getTck() const { return waits_.empty() ? 0 : waits_.front().tck; }
    float getClock() const { return waits_.empty() ? 0 : waits_.front().time; }

    int getNumberUpdateFields() const { return static_cast<int>(updates_.size()); }
    int getNumberCaptureFields() const { return static_cast<int>(captures_.size()); }

    // What a field holds, member by member of DataExpression. For a field without a mask, the mask is as wide
    // as the field and otherwise empty.
    OPERATOR_TYPE getOperator(int index, FIELD_TYPE type) const;
    int getOperand(int index, FIELD_TYPE type) const;
    std::string getVar(int index, FIELD_TYPE type) const;
    std::string getHexString(int index, FIELD_TYPE type) const;
    int getFieldSize(int index, FIELD_TYPE type) const;

    // How the values are marked in the file: the first asks for "?!" at an update field, the others for "!"
    // and "?!" at a captured value, "?!" and "!" at its mask, and for its options CRC and OST.
    bool hasRawUpdateData(int index) const;
    bool hasRawCaptureData(int index) const;
    bool hasExpectedData(int index) const;
    bool hasMaskData(int index) const;
    bool hasMaskedComparedData(int index) const;
    bool hasCRC(int index) const;
    bool hasOST(int index) const;

    // Whether it is the last record of a loop.
    bool isLast() const { return last_; }

    // "+" for OP_PLUS and so on; empty for OP_NONE and what is no operator.
    static std::string operator2String(OPERATOR_TYPE type);

    // Shows the record as status messages.
    void dump() const;

    void addUpdateField(DataExpression field) { updates_.push_back(std::move(field)); }
    void addWait(const WaitItem& wait) { waits_.push_back(wait); }
    void addCaptureField(CaptureField field) { captures_.push_back(std::move(field)); }
    void setLast() { last_ = true; }

private:
    // Null for a mask that isn't there.
    const DataExpression* field(int index, FIELD_TYPE type) const;

    std::string instruction_;
    std::vector<DataExpression> updates_;
    std::vector<WaitItem> waits_;
    std::vector<CaptureField> captures_;
    bool last_ = false;
};

// Where a data record stands in its action.
struct DataRecordPlace {
    std::string procedure;
    std::string flow;
    std::string registerName;  // empty for a flow that is for none
    std::string block;         // "INITIALIZE", "REPEAT" or "TERMINATE"
    int loopIndex = 0;         // the place of its loop block in the block
    int loopMin = 0;
    int loopMax = 0;
};
