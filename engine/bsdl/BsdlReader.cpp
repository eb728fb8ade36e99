#include "engine/bsdl/BsdlReader.h"

#include <algorithm>
#include <limits>
#include <map>
#include <mutex>

#include "engine/bsdl/detail/BsdlFile.h"
#include "engine/bsdl/detail/BsdlStorage.h"
#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/messages/Port_MsgManData.h"

namespace {

// The readers in use, by the paths of their files. No message is issued under the lock, as its receiver may
// ask for a reader himself.
struct Cache {
    std::mutex lock;
    std::map<std::string, std::unique_ptr<BsdlReader>> readers;
};

// Never destroyed: readers may outlive all other static objects.
Cache& cache() {
    static auto& cache = *new Cache;
    return cache;
}

void warnOfChange(const std::string& path, std::uint32_t copies) {
    if (copies == 1) {
        PORT_MESSAGE("Pel").issueWarning(
            "File %s has been changed on disk. Currently there is a copy of the older version in use, Tambor "
            "will reload the bsdl file in this instance.\n",
            path);
    } else {
        PORT_MESSAGE("Pel").issueWarning(
            "File %s has been changed on disk. Currently there are %u copies of the older version in use, "
            "Tambor will reload the bsdl file in these %u instances.\n",
            path, copies, copies);
    }
}

}  // namespace

BsdlReader::BsdlReader(std::unique_ptr<BsdlStorage> model, const std::string& fullName, FileTime date)
    : fullName_(fullName) {
    setModel(std::move(model), date);
}

BsdlReader::~BsdlReader() = default;

void BsdlReader::setModel(std::unique_ptr<BsdlStorage> model, FileTime date) {
    model_ = model.get();
    models_.push_back(std::move(model));
    date_ = date;
}

BsdlReader* BsdlReader::CreateBsdlReader(const std::string& name) {
    const std::string path = resolveFileName(name);
    std::error_code ignored;
    const FileTime date = std::filesystem::last_write_time(path, ignored);

    auto& [lock, readers] = cache();
    Holder reader;
    std::uint32_t copies = 0;
    {
        const std::lock_guard guard(lock);
        if (const auto found = readers.find(path); found != readers.end()) {
            reader.reset(found->second.get());
            copies = reader->count_++;
            if (reader->date_ == date) return reader.release();
        }
    }
    if (reader) warnOfChange(path, copies);
    auto model = BsdlStorage::read(path);

    const std::lock_guard guard(lock);
    if (reader) {
        if (model) reader->setModel(std::move(model), date);
        return reader.release();
    }
    if (!model) return nullptr;
    auto& entry = readers[path];
    if (entry) {
        // Another thread has read the file meanwhile.
        ++entry->count_;
    } else {
        entry.reset(new BsdlReader(std::move(model), path, date));
    }
    return entry.get();
}

void BsdlReader::removeReader() {
    std::unique_ptr<BsdlReader> last;
    {
        auto& [lock, readers] = cache();
        const std::lock_guard guard(lock);
        if (count_ != 1) {
            --count_;
            return;
        }
        const auto found = readers.find(fullName_);
        if (found != readers.end()) {
            last = std::move(found->second);
            readers.erase(found);
            return;
        }
    }
    PORT_MESSAGE("Pel").issueInfo("Already deleted this object %s!\n", fullName_);
}

void BsdlReader::dumpBsdlMap() {
    Port_MsgManData::debugStub("Dumping map contents:\n");
    std::vector<std::pair<std::string, std::uint32_t>> counts;
    {
        auto& [lock, readers] = cache();
        const std::lock_guard guard(lock);
        for (const auto& [path, reader] : readers) counts.emplace_back(path, reader->count_);
    }
    for (const auto& [path, count] : counts) {
        PORT_MESSAGE("Pel").issueStatus("Ref count = %d Key = %s\n", count, path);
    }
}

const char* BsdlReader::getCompName() const { return model().compName.c_str(); }

const char* BsdlReader::getBsdlName() const { return model().bsdlName.c_str(); }

const char* BsdlReader::getIdcode() const { return model().idcode.c_str(); }

const char* BsdlReader::getUsercode() const { return model().usercode.c_str(); }

const char* BsdlReader::getTckFrequency() const { return model().tckFrequency.c_str(); }

std::uint32_t BsdlReader::getInstructionLength() const { return model().instructionLength; }

const char* BsdlReader::getInstructionCapture() const { return model().instructionCapture.c_str(); }

const char* BsdlReader::getInstructionOpcode(std::string_view instruction) const {
    return getInstructionOpcodeByIndex(instruction, 0);
}

int BsdlReader::getNumberInstructionOpcode(std::string_view instruction) const {
    return model().getNumberInstructionOpcode(instruction);
}

const char* BsdlReader::getInstructionOpcodeByIndex(std::string_view instruction, int index) const {
    return model().getInstructionOpcodeByIndex(instruction, index).c_str();
}

std::uint32_t BsdlReader::getNumberRegisters() const {
    return static_cast<std::uint32_t>(model().registers.size());
}

const char* BsdlReader::getRegister(std::uint32_t index) const {
    return model().getRegister(index).name.c_str();
}

std::uint32_t BsdlReader::getRegisterLength(std::uint32_t index) const {
    return model().getRegister(index).length;
}

std::uint32_t BsdlReader::getRegisterLength(std::string_view name) const {
    return model().findRegister(name).length;
}

std::vector<std::string> BsdlReader::getRegisterInstructions(std::string_view name) const {
    return model().findRegister(name).instructions;
}

std::string BsdlReader::getRegisterByOperation(const std::string& instruction) const {
    return model().getRegisterByOperation(instruction);
}

std::uint32_t BsdlReader::getBscanRegLength() const { return model().bscanRegLength; }

int BsdlReader::getBscanCell(int index) const { return model().getBscanCell(index); }

std::string BsdlReader::getBscanCellLogicalPortName(int cell) const {
    return model().findCell(cell).portName;
}

std::uint32_t BsdlReader::getNumberLogicalPorts() const {
    return static_cast<std::uint32_t>(
        std::min<std::int64_t>(model().ports.numberOfBits(), std::numeric_limits<int>::max()));
}

std::string BsdlReader::getLogicalPort(int index) const { return model().getLogicalPort(index); }

std::string BsdlReader::getPhysicalPortName(std::string_view logicalName) const {
    return model().getPhysicalPortName(logicalName);
}

const char* BsdlReader::getDefaultPinMap() const { return model().defaultPinMap.c_str(); }

const char* BsdlReader::getPinMap() const { return model().pinMapName.c_str(); }

int BsdlReader::getNumberEmbeddedTaps() const {
    return static_cast<int>(model().embeddedTapIRLengths.size());
}

int BsdlReader::getEmbeddedTapIRLength(int index) const { return model().getEmbeddedTapIRLength(index); }

int BsdlReader::getTapAccessCode() const { return model().tapAccessCode; }

const char* BsdlReader::getTapOpcode(int tap, std::string_view instruction) const {
    return model().getTapOpcode(tap, instruction);
}

const char* BsdlReader::getTapIdcode(int tap) const { return model().getTapIdcode(tap); }

std::vector<std::string> BsdlReader::getTapInstructions(int tap) const {
    return model().getTapInstructions(tap);
}

int BsdlReader::getNumberCores() const { return model().numberCores; }
