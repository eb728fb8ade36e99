/*
 * Keeps flows, procedures and actions and delivers the data records of an action in the order in
 * which they are to run. getNext1532DataRecord() walks with one counter per level in next_, while
 * seek() computes the place of a record from the block sizes. getDataRecordByIndex() chooses
 * between them and remembers its last answer. The walk's position isn't tied to an action's name,
 * so rewind() has to come before walking through another action.
 */
#include "engine/bsdl/detail/IscTables.h"

#include <algorithm>
#include <cstdint>
#include <limits>

#include "engine/bsdl/detail/Entry.h"
#include "foundation/portability/messages/Port_MsgManData.h"

namespace {

std::int64_t recordsInOnePass(const BSDLBlock& block) {
    std::int64_t records = 0;
    // Each loop counts once, whatever its `min` and `max` say.
    for (const LoopBlock& loop : block.loops) records += static_cast<std::int64_t>(loop.records.size());
    return records;
}

std::int64_t recordsOf(const BSDLBlock& block) {
    // A block without a count has 0 and still runs once. Two records with a count of 3 make 6.
    return recordsInOnePass(block) * std::max(block.repeatCount, 1);
}

// Calls `use` with each block of an action and the procedure and flow it stands in, until that answers true.
template <class Use>
void eachBlock(const IscAction& action, Use use) {
    // Procedures, flows and blocks come in the same order as in the walk, which seek() needs to
    // agree with it. Repetitions are left to the caller.
    for (int p = 0; p < action.getNumberProcedures(); ++p) {
        const Procedure& procedure = *action.getProcedure(p);
        for (int f = 0; f < procedure.getNumberFlows(); ++f) {
            const Flow& flow = *procedure.getFlow(f);
            for (int b = 0; b < flow.getNumberBlocks(); ++b) {
                if (use(procedure, flow, *flow.getBlock(b))) return;
            }
        }
    }
}

DataRecordPlace placeOf(const Procedure& procedure, const Flow& flow, const BSDLBlock& block, int loopIndex) {
    // The index isn't checked here; the callers have already found a record in that loop.
    const LoopBlock& loop = block.loops[loopIndex];
    return {
        procedure.getName(), flow.getName(), flow.getRegister(), block.name, loopIndex, loop.min, loop.max};
}

}  // namespace

void IscTables::add(Flow flow) { add(flows_, std::move(flow)); }

void IscTables::add(Procedure procedure) { add(procedures_, std::move(procedure)); }

void IscTables::add(IscAction action) {
    // The name is noted before the action is moved away.
    actionNames_.push_back(action.getName());
    add(actions_, std::move(action));
}

int IscTables::getNumberDataRecords(std::string_view name) const {
    const IscAction* const action = findAction(name);
    if (!action) return 0;
    constexpr std::int64_t kMost = std::numeric_limits<int>::max();
    std::int64_t records = 0;
    eachBlock(*action, [&](const Procedure&, const Flow&, const BSDLBlock& block) {
        // The sum is held at the largest int, and reaching it ends the counting early, so the cast
        // below can't overflow.
        records = std::min(records + recordsOf(block), kMost);
        return records == kMost;
    });
    return static_cast<int>(records);
}

const IscAction* IscTables::actionToWalk(std::string_view name) const {
    const IscAction* const action = findAction(name);
    if (!action) PORT_MESSAGE("Pel").issueInfo("Action %s is not found.\n", std::string(name));
    return action;
}

void IscTables::rewind() {
    next_ = {};
    hasMore_ = true;
    lastIndex_ = -1;
}

const DataRecord* IscTables::getNext1532DataRecord(std::string_view name, DataRecordPlace& place) {
    const IscAction* const action = actionToWalk(name);
    if (!action || !hasMore_) return nullptr;
    const Procedure& procedure = *action->getProcedure(next_[ProcedureLevel]);
    const Flow& flow = *procedure.getFlow(next_[FlowLevel]);
    const BSDLBlock& block = *flow.getBlock(next_[Block]);
    // A block without loops or a loop without records throws here, before any counter has moved.
    const LoopBlock& loop = entry(block.loops, next_[Loop]);
    const DataRecord& record = entry(loop.records, next_[Record]);
    place = placeOf(procedure, flow, block, next_[Loop]);

    // From the innermost level to the outermost: record, loop, repetition, block, flow, procedure.
    // The order must match the levels that index next_.
    const std::array<int, Levels> counts = {static_cast<int>(loop.records.size()),
                                            static_cast<int>(block.loops.size()),
                                            block.repeatCount,
                                            flow.getNumberBlocks(),
                                            procedure.getNumberFlows(),
                                            action->getNumberProcedures()};
    // Works like an odometer: levels at their end go back to 0, and the next one moves up. With
    // "REPEAT 3 (R0 ...)(R1 ...)", R0 is followed by the second loop, and after R1 the loop
    // returns to 0 and the repetition rises to 1. A repeat count of 0 is at its end at once, hence
    // one pass.
    int level = 0;
    while (level < Levels && next_[level] >= counts[level] - 1) next_[level++] = 0;
    if (level < Levels) {
        ++next_[level];
    } else {
        // All counters are back at 0 now; without this flag the walk would start over.
        hasMore_ = false;
    }
    return &record;
}

const DataRecord* IscTables::getDataRecordByIndex(int index, std::string_view name, DataRecordPlace& place) {
    if (index == lastIndex_) {
        // No step is taken; the name is looked up so that an unknown action is still reported.
        if (!actionToWalk(name)) return nullptr;
    } else if (index <= lastIndex_ + 1) {
        // This is one step of the walk, also for an index below the last one. To go back, call
        // rewind() first.
        lastRecord_ = getNext1532DataRecord(name, lastPlace_);
        ++lastIndex_;
    } else {
        const IscAction* const action = actionToWalk(name);
        // Seeking leaves next_ alone. If it throws, the last index and record stay as they were.
        lastRecord_ = action ? seek(index, *action, lastPlace_) : nullptr;
        lastIndex_ = index;
    }
    if (lastRecord_) place = lastPlace_;
    return lastRecord_;
}

const DataRecord* IscTables::seek(int index, const IscAction& action, DataRecordPlace& place) const {
    const DataRecord* found = nullptr;
    std::int64_t left = index;
    eachBlock(action, [&](const Procedure& procedure, const Flow& flow, const BSDLBlock& block) {
        // Whole blocks are skipped with all their repetitions: index 6 passes the 6 records of the
        // first block and arrives at the next with 0 left. An empty block is skipped, too, so the
        // division below never has a divisor of 0.
        if (left >= recordsOf(block)) {
            left -= recordsOf(block);
            return false;
        }
        // Folds the repetitions into one pass: with 2 records in a pass, index 5 becomes 1. What
        // is left is below the size of a pass, so the loop below ends within the block.
        left %= recordsInOnePass(block);
        int loop = 0;
        while (std::cmp_greater_equal(left, block.loops[loop].records.size())) {
            left -= static_cast<std::int64_t>(block.loops[loop++].records.size());
        }
        found = &block.loops[loop].records[static_cast<std::size_t>(left)];
        place = placeOf(procedure, flow, block, loop);
        return true;
    });
    if (!found) throw DorCommNS::OutOfRangeException(PORT_ORIGIN("Pel"));
    return found;
}

void IscTables::dump() const {
    for (const auto& [name, flow] : flows_.byName) flow->dump();
    for (const auto& [name, procedure] : procedures_.byName) procedure->dump();
    for (const auto& [name, action] : actions_.byName) action->dump();
}
