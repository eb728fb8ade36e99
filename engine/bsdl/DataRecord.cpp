/*
 * Answers questions about the fields of one data record and prints it for debugging. The getters
 * go through field, which picks the update, capture or mask expression for an index; they differ
 * in the member they read and in their answer when a capture has no mask. Updates and captures are
 * separate lists, so an index into one says nothing about the other. A mask belongs to its capture
 * and shares its index.
 */
#include "engine/bsdl/DataRecord.h"

#include <iterator>

#include "engine/bsdl/detail/Entry.h"
#include "foundation/portability/messages/Port_MsgManData.h"

using namespace BsdlParserNS;

namespace {

// Indexed by OPERATOR_TYPE, so the order must follow that enum and the last entry must be the one
// for OP_INPUT.
constexpr const char* kOperators[] = {"", "+", "-", "<<", ">>", "~", "=", "?"};

void show(const char* format, const auto&... values) { PORT_MESSAGE("Pel").issueStatus(format, values...); }

}  // namespace

// Prints only what is set. An operand or field size of 0 is left out, so a printed expression
// doesn't show whether a 0 was written in the file.
void DataExpression::dump() const {
    show("DataExpression\n");
    if (!var.empty()) show("Var=%s\n", var);
    if (op != OP_NONE) show("Operator = \"%s\"\n", DataRecord::operator2String(op));
    if (operand != 0) show("Operand = %d\n", operand);
    if (!hexString.empty()) show("Hex String = %s\n", hexString);
    if (fieldSize != 0) show("Field Size = %d\n", fieldSize);
    if (crc) show("CRC is Set\n");
    if (ost) show("OST is Set\n");
    if (output) show("Output is Set\n");
    if (inputOutput) show("InputOutput is Set\n");
}

// Null means one thing only: the capture at this index has no mask. Update and capture fields
// always give an address, which is why hasRawUpdateData and the others that ask for them don't
// check it.
const DataExpression* DataRecord::field(int index, FIELD_TYPE type) const {
    switch (type) {
        case UPDATE_FIELD:
            return &entry(updates_, index);
        case CAPTURE_FIELD:
            return &entry(captures_, index).capture;
        case MASK_FIELD: {
            const auto& mask = entry(captures_, index).mask;
            return mask ? &*mask : nullptr;
        }
    }
    // Reached only with a value that is none of the three field types.
    throw DorCommNS::DataMismatchException(PORT_ORIGIN("Pel"));
}

OPERATOR_TYPE DataRecord::getOperator(int index, FIELD_TYPE type) const {
    const DataExpression* const found = field(index, type);
    return found ? found->op : OP_NONE;
}

int DataRecord::getOperand(int index, FIELD_TYPE type) const {
    const DataExpression* const found = field(index, type);
    return found ? found->operand : 0;
}

std::string DataRecord::getVar(int index, FIELD_TYPE type) const {
    const DataExpression* const found = field(index, type);
    return found ? found->var : "";
}

std::string DataRecord::getHexString(int index, FIELD_TYPE type) const {
    const DataExpression* const found = field(index, type);
    return found ? found->hexString : "";
}

int DataRecord::getFieldSize(int index, FIELD_TYPE type) const {
    const DataExpression* const found = field(index, type);
    // Only a missing mask gets here, so the capture at this index exists and lends its size: a
    // capture of 16 bits without a mask answers 16 for the mask too.
    return found ? found->fieldSize : field(index, CAPTURE_FIELD)->fieldSize;
}

bool DataRecord::hasRawUpdateData(int index) const { return field(index, UPDATE_FIELD)->inputOutput; }

// The same two flags mean different things by field: on a capture, output stands for raw data and
// inputOutput for expected data; on an update, inputOutput stands for raw data.
bool DataRecord::hasRawCaptureData(int index) const { return field(index, CAPTURE_FIELD)->output; }

bool DataRecord::hasExpectedData(int index) const { return field(index, CAPTURE_FIELD)->inputOutput; }

// False without a mask, where a direct look at the flag would go through a null pointer.
bool DataRecord::hasMaskData(int index) const {
    const DataExpression* const mask = field(index, MASK_FIELD);
    return mask && mask->inputOutput;
}

bool DataRecord::hasMaskedComparedData(int index) const {
    const DataExpression* const mask = field(index, MASK_FIELD);
    return mask && mask->output;
}

bool DataRecord::hasCRC(int index) const { return field(index, CAPTURE_FIELD)->crc; }

bool DataRecord::hasOST(int index) const { return field(index, CAPTURE_FIELD)->ost; }

std::string DataRecord::operator2String(OPERATOR_TYPE type) {
    // The range is checked before the table is used, so OP_NONE and values beyond OP_INPUT give an
    // empty string.
    return type > OP_NONE && type <= OP_INPUT ? kOperators[type] : "";
}

void DataRecord::dump() const {
    show("DataRecord\n");
    show("Instruction:\n%s\n", instruction_);
    if (!updates_.empty()) show("Update:\n");
    for (const DataExpression& update : updates_) update.dump();
    if (!waits_.empty()) show("Wait:\n");
    for (const WaitItem& wait : waits_) {
        if (wait.tck != 0) show("TCK = %d\n", wait.tck);
        if (wait.time > 0) show("Clock = %12f\n", wait.time);
    }
    // Without captures there are no masks either, so both headings are left out.
    if (captures_.empty()) return;
    show("Capture:\n");
    for (const CaptureField& field : captures_) field.capture.dump();
    show("Mask:\n");
    for (const CaptureField& field : captures_) {
        // Masks are printed in a second pass after all captures. The line for an empty one keeps
        // the count, so that the third entry here still belongs to the third capture.
        if (field.mask) {
            field.mask->dump();
        } else {
            show("Empty mask\n");
        }
    }
}
