#pragma once

#include <cstdint>
#include <iosfwd>
#include <string>

#include "engine/jtag/IDCode.h"
#include "engine/jtag/Pel_DeviceData.h"
#include "platform/Export.h"

namespace PelRT {

// What a database knows of one device; valid until the database is cleared.
class DORVEL_API DeviceRecord {
public:
    // Throws Pel_Exception for null.
    explicit DeviceRecord(const Pel_OneDeviceData* entry);

    std::uint32_t getIRLen() const { return static_cast<std::uint32_t>(entry_->getIRLength()); }
    std::uint32_t getFamilyType() const { return static_cast<std::uint32_t>(entry_->getFamilyType()); }
    std::uint32_t getFamilySubType() const { return static_cast<std::uint32_t>(entry_->getSubType()); }
    const std::string& getDeviceName() const { return entry_->getName(); }
    bool isUserList() const { return entry_->isUserEntry(); }

private:
    const Pel_OneDeviceData* entry_;
};

// The devices that one session knows: the installed list and what the user adds. What Pel_DeviceData refuses
// is a Pel_Exception here.
class DORVEL_API DeviceDB {
public:
    // Reads idcode.lst of the engine's data folder.
    void init();
    // Add the devices of a list, from a file or from its text; `fileName` then stands for the text in
    // messages.
    void read(const std::string& fileName, bool isUserList);
    void read(const std::string& fileName, std::istream& text, bool isUserList);
    void clear() { devices_.resetEntries(); }

    bool knows(const IDCode& code) const { return find(code) != nullptr; }
    // Throws Pel_Exception for a code that it doesn't know.
    DeviceRecord getRecord(const IDCode& code) const { return DeviceRecord(find(code)); }

private:
    const Pel_OneDeviceData* find(const IDCode& code) const;

    Pel_DeviceData devices_;
};

}  // namespace PelRT
