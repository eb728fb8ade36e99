#pragma once

#include <atomic>
#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/bsdl/DataRecord.h"
#include "platform/Export.h"

class BsdlStorage;

// What a BSDL file says about a device: IEEE 1149.1, with IEEE 1532 for in-system configuration.
//
//     const BsdlReader::Holder device(BsdlReader::CreateBsdlReader("part.bsd"));
//     if (device) use(device->getInstructionOpcode("BYPASS"));
//
// All names and texts of a file are in upper case here and are compared as they stand. A returned pointer is
// valid as long as the caller holds the reader, but a file that has changed since then gives new answers.
//
// A query for a name that the file doesn't have throws DorCommNS::DataNotFoundException, one for such an
// index or cell DorCommNS::OutOfRangeException, where nothing else is said here.
//
// Any thread may create, ask and remove readers. Only the walk through data records belongs to one at a time.
class DORVEL_API BsdlReader {
public:
    struct Remove {
        void operator()(BsdlReader* reader) const { reader->removeReader(); }
    };
    using Holder = std::unique_ptr<BsdlReader, Remove>;

    // The reader of a file, given by its path or by its part's name ("AB12-CD" for "ab12_cd.bsd" in the
    // working directory or the installation, where the file of the device AB12 will do, too). All who ask for
    // a file share one reader, and each gives it back with removeReader(). A file that has changed is read
    // again, for all of them.
    //
    // Null when the file can't be opened, DorCommNS::FileNotExistException when there is none, and
    // DorCommNS::BSDLReaderException when it is no BSDL; a message then names the line. A reader that others
    // hold keeps what it knew.
    static BsdlReader* CreateBsdlReader(const std::string& name);
    void removeReader();

    // Lists the readers in use as status messages.
    static void dumpBsdlMap();
    static void resetReader() {}
    // The path of the file, as it was found.
    std::string getFullName() const { return fullName_; }

    const char* getCompName() const;  // of the entity
    const char* getBsdlName() const;  // of the file, without its folders
    // The identification code and the user code: 32 characters, "X" where a bit may vary. Of several codes it
    // is the first one; the text is empty when the file has none.
    const char* getIdcode() const;
    const char* getUsercode() const;
    const char* getTckFrequency() const;  // in Hz, as written

    // Instructions. The opcode that the file gives last is the first one here.
    std::uint32_t getInstructionLength() const;
    const char* getInstructionCapture() const;
    const char* getInstructionOpcode(std::string_view instruction) const;
    int getNumberInstructionOpcode(std::string_view instruction) const;  // 0 for an unknown one
    const char* getInstructionOpcodeByIndex(std::string_view instruction, int index) const;

    // The registers to which the file assigns instructions. The length of those that the standard defines is
    // 0, but that of BYPASS is 1.
    std::uint32_t getNumberRegisters() const;
    const char* getRegister(std::uint32_t index) const;
    std::uint32_t getRegisterLength(std::uint32_t index) const;
    std::uint32_t getRegisterLength(std::string_view name) const;
    std::vector<std::string> getRegisterInstructions(std::string_view name) const;
    // The register that an instruction selects; empty for an unknown one.
    std::string getRegisterByOperation(const std::string& instruction) const;

    // The boundary register. Cells are numbered from TDO.
    std::uint32_t getBscanRegLength() const;
    int getBscanCell(int index) const;
    std::string getBscanCellLogicalPortName(int cell) const;  // "*" without a port

    // The signals of all ports, such as "TCK" and "D(7)", in the order of the ports' names, and the pin of
    // each.
    std::uint32_t getNumberLogicalPorts() const;
    std::string getLogicalPort(int index) const;
    std::string getPhysicalPortName(std::string_view logicalName) const;
    const char* getDefaultPinMap() const;
    const char* getPinMap() const;  // the package that has these pins: the default one, or else the last

    // TAPs that are embedded in the device. For an unknown TAP or instruction the text is empty.
    int getNumberEmbeddedTaps() const;
    int getEmbeddedTapIRLength(int index) const;
    int getTapAccessCode() const;
    const char* getTapOpcode(int tap, std::string_view instruction) const;
    const char* getTapIdcode(int tap) const;
    std::vector<std::string> getTapInstructions(int tap) const;
    int getNumberCores() const;  // one more than the highest TAP that has an opcode

    // In-system configuration (IEEE 1532). The places of the security bits are -1 where the file gives none.
    // The questions for an action or procedure answer false for an unknown name.
    bool hasISCInfo() const;
    const char* getPinBehavior() const;
    bool iscStatus() const;  // whether the device implements the ISC status
    const char* getBlankUserCode() const;
    int getDisableReadBit() const;
    int getDisableProgramBit() const;
    int getDisableEraseBit() const;
    int getDisableKeyMsb() const;
    int getDisableKeyLsb() const;
    std::vector<std::string> getActionList() const;
    bool hasAction(std::string_view action) const;
    bool hasAction(const std::string& action, const std::string& registerName) const;
    bool isActionPropiertary(std::string_view action) const;
    bool isProcedurePropiertary(std::string_view procedure) const;
    bool isProcedureOptional(std::string_view procedure) const;
    bool isProcedureRecommended(std::string_view procedure) const;
    void dumpAction(std::string_view action) const;

    // The walk through the data records of an action, in the order in which they are to be shifted,
    // repetitions included; it begins with rewind(). Null after the last one and for an unknown action;
    // `place` is filled for a record only.
    int getNumberDataRecords(std::string_view action) const;
    void rewind();
    const DataRecord* getNext1532DataRecord(std::string_view action, DataRecordPlace& place);
    // The same walk by index: call it for 0, 1, 2 and so on after rewind(). The index of the last call
    // answers the same record again; any other one up to the next goes on with the walk. One further ahead is
    // counted from the action's first record and leaves the walk where it is.
    const DataRecord* getDataRecordByIndex(int index, std::string_view action, DataRecordPlace& place);

private:
    using FileTime = std::filesystem::file_time_type;

    BsdlReader(std::unique_ptr<BsdlStorage> model, const std::string& fullName, FileTime date);
    ~BsdlReader();
    friend std::default_delete<BsdlReader>;

    BsdlStorage& model() const { return *model_; }
    void setModel(std::unique_ptr<BsdlStorage> model, FileTime date);

    // The last of the models, for use without a lock. The earlier ones stay, as other threads may still read
    // them.
    std::atomic<BsdlStorage*> model_ = nullptr;
    std::vector<std::unique_ptr<BsdlStorage>> models_;
    const std::string fullName_;
    FileTime date_;
    std::uint32_t count_ = 1;
};
