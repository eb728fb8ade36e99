// What the reader answers about in-system configuration.
#include "engine/bsdl/BsdlReader.h"
#include "engine/bsdl/detail/BsdlStorage.h"
#include "foundation/portability/messages/Port_MsgManData.h"

bool BsdlReader::hasISCInfo() const { return model().hasIscInfo; }

// The pointer leads to the string in the model; the caller doesn't own it and must not free it.
const char* BsdlReader::getPinBehavior() const { return model().pinBehavior.c_str(); }

bool BsdlReader::iscStatus() const { return model().iscStatus; }

const char* BsdlReader::getBlankUserCode() const { return model().blankUserCode.c_str(); }

int BsdlReader::getDisableReadBit() const { return model().disableBits.readBit; }

// The answer can be -1, as the test of in-system configuration shows, so check it before using it
// as a bit position.
int BsdlReader::getDisableProgramBit() const { return model().disableBits.programBit; }

int BsdlReader::getDisableEraseBit() const { return model().disableBits.eraseBit; }

int BsdlReader::getDisableKeyMsb() const { return model().disableBits.keyMsb; }

int BsdlReader::getDisableKeyLsb() const { return model().disableBits.keyLsb; }

std::vector<std::string> BsdlReader::getActionList() const { return model().isc.actionNames(); }

bool BsdlReader::hasAction(std::string_view action) const {
    return model().isc.findAction(action) != nullptr;
}

// Joins both parts with an underscore and looks up the whole: "READ" and "ARRAY" ask for
// "READ_ARRAY". "READ" alone doesn't find that action.
bool BsdlReader::hasAction(const std::string& action, const std::string& registerName) const {
    return hasAction(action + '_' + registerName);
}

// False for an action that isn't in the file as well, so ask hasAction first where the difference
// matters.
bool BsdlReader::isActionPropiertary(std::string_view name) const {
    const IscAction* const action = model().isc.findAction(name);
    return action && action->isProprietary();
}

bool BsdlReader::isProcedurePropiertary(std::string_view name) const {
    const Procedure* const procedure = model().isc.findProcedure(name);
    return procedure && procedure->isProprietary();
}

// A procedure has one option specification, so it can't be optional and recommended at once. An
// unknown name is neither.
bool BsdlReader::isProcedureOptional(std::string_view name) const {
    const Procedure* const procedure = model().isc.findProcedure(name);
    return procedure && procedure->getOptionSpecification() == Procedure::OPTIONAL;
}

bool BsdlReader::isProcedureRecommended(std::string_view name) const {
    const Procedure* const procedure = model().isc.findProcedure(name);
    return procedure && procedure->getOptionSpecification() == Procedure::RECOMMENDED;
}

void BsdlReader::dumpAction(std::string_view name) const {
    const IscAction* const action = model().isc.findAction(name);
    if (action) {
        action->dump();
    } else {
        // An unknown action is only reported, not thrown, so a caller can't tell from the call
        // whether anything was dumped.
        PORT_MESSAGE("Pel").issueInfo("No such action in bsdl file %s\n", model().bsdlName);
    }
}

int BsdlReader::getNumberDataRecords(std::string_view action) const {
    return model().isc.getNumberDataRecords(action);
}

// The walk's position lives in the model and not in the caller's DataRecordPlace. A fresh place
// therefore doesn't start again; only this call does. Holders of the same file share one reader,
// and with it this position.
void BsdlReader::rewind() { model().isc.rewind(); }

// Null ends the walk, and stays the answer until rewind. An action that isn't known gives null
// too.
const DataRecord* BsdlReader::getNext1532DataRecord(std::string_view action, DataRecordPlace& place) {
    return model().isc.getNext1532DataRecord(action, place);
}

const DataRecord* BsdlReader::getDataRecordByIndex(int index, std::string_view action,
                                                   DataRecordPlace& place) {
    return model().isc.getDataRecordByIndex(index, action, place);
}
