#pragma once

#include <string>
#include <vector>

#include "engine/bsdl/DataRecord.h"
#include "platform/Export.h"

// In-system configuration (IEEE 1532) from the inside out: data records stand in loop blocks, these in the
// blocks of a flow; a procedure is a row of flows, and an action a row of procedures.
//
// A query for an index that isn't there throws DorCommNS::OutOfRangeException.

// The name of a flow, procedure or action for one register: "PROGRAM_ARRAY" for PROGRAM(ARRAY). Without a
// register it is the name alone.
inline std::string iscName(const std::string& name, const std::string& registerName) {
    return registerName.empty() ? name : name + '_' + registerName;
}

// Records that are repeated together, until their captured data is as expected.
struct LoopBlock {
    void dump() const;

    int min = 0;
    int max = 0;  // 0 for records outside a loop
    std::vector<DataRecord> records;
};

struct BSDLBlock {
    void dump() const;

    std::string name;     // "INITIALIZE", "REPEAT" or "TERMINATE"
    int repeatCount = 0;  // how often the loops run one after the other; 0 is once
    std::vector<LoopBlock> loops;
};

class DORVEL_API Flow {
public:
    explicit Flow(const std::string& name, const std::string& registerName = "")
        : name_(iscName(name, registerName)), register_(registerName) {}

    const std::string& getName() const { return name_; }
    const std::string& getRegister() const { return register_; }

    int getNumberBlocks() const { return static_cast<int>(blocks_.size()); }
    const BSDLBlock* getBlock(int index) const;
    void addBlock(BSDLBlock block) { blocks_.push_back(std::move(block)); }

    // The marks EXIT_ON_ERROR and UNPROCESSED that the file gives a flow.
    bool getExitOnError() const { return exitOnError_; }
    void setExitOnError(bool exit) { exitOnError_ = exit; }
    bool getUnprocessed() const { return unprocessed_; }
    void setUnprocessed(bool unprocessed) { unprocessed_ = unprocessed; }

    // Shows the flow as status messages. The dump functions of the other classes do the same.
    void dump() const;

private:
    std::string name_;
    std::string register_;
    std::vector<BSDLBlock> blocks_;
    bool exitOnError_ = false;
    bool unprocessed_ = false;
};

// A row of flows, which belong to others.
class DORVEL_API Procedure {
public:
    enum OPTION_SPEC { NOT_SPECIFIED = 0, OPTIONAL = 1, RECOMMENDED = 2 };

    explicit Procedure(const std::string& name, const std::string& registerName = "")
        : name_(iscName(name, registerName)) {}

    const std::string& getName() const { return name_; }

    int getNumberFlows() const { return static_cast<int>(flows_.size()); }
    const Flow* getFlow(int index) const;
    void addFlow(const Flow* flow) { flows_.push_back(flow); }

    OPTION_SPEC getOptionSpecification() const { return option_; }
    void setOptionSpecification(OPTION_SPEC option) { option_ = option; }
    bool isProprietary() const { return proprietary_; }
    void setProprietary() { proprietary_ = true; }

    void dump() const;

private:
    std::string name_;
    std::vector<const Flow*> flows_;
    OPTION_SPEC option_ = NOT_SPECIFIED;
    bool proprietary_ = false;
};

// A row of procedures, which belong to others.
class DORVEL_API IscAction {
public:
    explicit IscAction(const std::string& name, const std::string& registerName = "")
        : name_(iscName(name, registerName)) {}

    const std::string& getName() const { return name_; }

    int getNumberProcedures() const { return static_cast<int>(procedures_.size()); }
    const Procedure* getProcedure(int index) const;
    void addProcedure(const Procedure* procedure) { procedures_.push_back(procedure); }

    bool isProprietary() const { return proprietary_; }
    void setProprietary() { proprietary_ = true; }

    void dump() const;

private:
    std::string name_;
    std::vector<const Procedure*> procedures_;
    bool proprietary_ = false;
};
