/*
 * Looks up the parts of a configuration by index and shows them as status messages. A flow owns
 * its blocks, so its dump goes down through blocks and loops to the records; procedures and
 * actions merely point to their parts and list them by name. The lookups go through entry(), which
 * turns down an index that isn't there.
 */
#include "engine/bsdl/Flow.h"

#include "engine/bsdl/detail/Entry.h"
#include "foundation/portability/messages/Port_MsgManData.h"

void LoopBlock::dump() const {
    PORT_MESSAGE("Pel").issueStatus("LoopBlock:\n");
    for (const DataRecord& record : records) record.dump();
}

void BSDLBlock::dump() const {
    PORT_MESSAGE("Pel").issueStatus("Block: %s\n", name);
    PORT_MESSAGE("Pel").issueStatus("Repeat count: %d\n", repeatCount);
    for (const LoopBlock& loop : loops) loop.dump();
}

// The address of an element in the vector: a later addBlock() may move the blocks and leave it
// dangling.
const BSDLBlock* Flow::getBlock(int index) const { return &entry(blocks_, index); }

void Flow::dump() const {
    PORT_MESSAGE("Pel").issueStatus("Flow: %s\n", name_);
    if (exitOnError_) PORT_MESSAGE("Pel").issueStatus("Exit_On_Error is on.\n");
    if (unprocessed_) PORT_MESSAGE("Pel").issueStatus("Unprocessed is on.\n");
    for (const BSDLBlock& block : blocks_) block.dump();
}

const Flow* Procedure::getFlow(int index) const { return entry(flows_, index); }

void Procedure::dump() const {
    PORT_MESSAGE("Pel").issueStatus("Procedure: %s %s\n", name_, proprietary_ ? "Proprietary" : "");
    for (const Flow* flow : flows_) PORT_MESSAGE("Pel").issueStatus("%s\n", flow->getName());
}

const Procedure* IscAction::getProcedure(int index) const { return entry(procedures_, index); }

void IscAction::dump() const {
    PORT_MESSAGE("Pel").issueStatus("Action: %s %s\n", name_, proprietary_ ? "Proprietary" : "");
    for (const Procedure* procedure : procedures_) {
        PORT_MESSAGE("Pel").issueStatus("%s\n", procedure->getName());
    }
}
