#pragma once

#include <array>
#include <cstddef>
#include <deque>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/bsdl/Flow.h"

// The values of ISC_SECURITY; -1 where the file gives none.
struct IscDisableBits {
    int readBit = -1;
    int programBit = -1;
    int eraseBit = -1;
    int keyMsb = -1;
    int keyLsb = -1;
};

// The flows, procedures and actions of one device, and a walk through the data records of an action.
//
// What was added stays alive, also after another one of the same name took its place in the lookups.
class IscTables {
public:
    IscTables() = default;
    IscTables(const IscTables&) = delete;

    void add(Flow flow);
    void add(Procedure procedure);
    void add(IscAction action);

    // Null for an unknown name.
    const Flow* findFlow(std::string_view name) const { return find(flows_, name); }
    const Procedure* findProcedure(std::string_view name) const { return find(procedures_, name); }
    Procedure* findProcedure(std::string_view name) { return find(procedures_, name); }
    const IscAction* findAction(std::string_view name) const { return find(actions_, name); }

    // In the order of the file; a name that was given twice is there twice.
    const std::vector<std::string>& actionNames() const { return actionNames_; }

    // How many records a walk through the action delivers.
    int getNumberDataRecords(std::string_view action) const;

    // The walk of BsdlReader. An unknown action gives a message, and a part without content throws
    // DorCommNS::OutOfRangeException.
    void rewind();
    const DataRecord* getNext1532DataRecord(std::string_view action, DataRecordPlace& place);
    const DataRecord* getDataRecordByIndex(int index, std::string_view action, DataRecordPlace& place);

    // Shows everything as status messages.
    void dump() const;

private:
    template <class Entry>
    struct Table {
        std::deque<Entry> all;
        std::map<std::string, Entry*, std::less<>> byName;
    };
    template <class Entry>
    static void add(Table<Entry>& table, Entry added) {
        Entry& entry = table.all.emplace_back(std::move(added));
        table.byName[entry.getName()] = &entry;
    }
    template <class Entry>
    static Entry* find(const Table<Entry>& table, std::string_view name) {
        const auto found = table.byName.find(name);
        return found == table.byName.end() ? nullptr : found->second;
    }

    const IscAction* actionToWalk(std::string_view name) const;
    const DataRecord* seek(int index, const IscAction& action, DataRecordPlace& place) const;

    Table<Flow> flows_;
    Table<Procedure> procedures_;
    Table<IscAction> actions_;
    std::vector<std::string> actionNames_;

    // The indices that lead to the next record, the fastest one first.
    enum Level { Record, Loop, Pass, Block, FlowLevel, ProcedureLevel, Levels };
    std::array<int, Levels> next_{};
    bool hasMore_ = true;

    int lastIndex_ = -1;
    const DataRecord* lastRecord_ = nullptr;
    DataRecordPlace lastPlace_;
};
