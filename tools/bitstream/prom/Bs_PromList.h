#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"
#include "tools/bitstream/bitfile/BitstreamTypes.h"

// A kind of configuration PROM.
class DORVEL_API Bs_PromDevice {
public:
    // `widths` are the numbers of bits in which it can hand out a configuration.
    Bs_PromDevice(const Port::StringBase<char>& name, std::int32_t size, VOLTS voltage, int banks,
                  const std::int32_t* widths, int widthCount);

    // The name, in capitals.
    Port::StringBase<char> getname() const { return name_; }
    // The size in bytes.
    std::int32_t getsize() const { return size_; }
    VOLTS getvoltage() const { return voltage_; }
    // The number of blocks that can hold different revisions of a design.
    int getnumbanks() const { return banks_; }
    int numconfigwidths() const { return static_cast<int>(widths_.size()); }
    // For an index that doesn't exist there is an error message, and the answer is BS_WIDTH_SERIAL.
    BS_DATAWIDTH getconfigwidth(int index) const;
    // Whether one of its widths is a single bit.
    bool isserial() const;
    void Dbg() const {}

private:
    Port::StringBase<char> name_;
    std::int32_t size_;
    VOLTS voltage_;
    int banks_;
    std::vector<std::int32_t> widths_;
};

// The PROMs of the installation; "data/proms.acd" there tells how they are described.
class DORVEL_API Bs_PromList {
public:
    // Adds the PROMs that the device data of this name describe; "" stands for "proms". False when the list
    // is still empty, or when a record was passed over because it is incomplete or repeats a name.
    bool load(const Port::StringBase<char>& name);
    void unload() { devices_.clear(); }

    int getnumproms() const { return static_cast<int>(devices_.size()); }
    // These answer null when there is no such PROM. Names are compared in any case.
    const Bs_PromDevice* getprom(int index) const;
    const Bs_PromDevice* find(const Port::StringBase<char>& name) const;

private:
    std::vector<std::unique_ptr<Bs_PromDevice>> devices_;
};

class BS_PROMDEVICE;
using DARRAY_BS_PROMDEVICEPTR = std::vector<std::unique_ptr<BS_PROMDEVICE>>;

// An older and smaller view of the same data.
class DORVEL_API BS_PROMDEVICE {
public:
    BS_PROMDEVICE(const char* name, std::int32_t size, bool serial, VOLTS voltage)
        : name(name), size(size), voltage(voltage), serial(serial) {}

    // Reads the PROMs that the device data of this name describe; null stands for "proms". Incomplete records
    // are passed over, and names come in capitals.
    static std::unique_ptr<DARRAY_BS_PROMDEVICEPTR> load(const char* name);
    // Answers the first PROM of this name, compared in any case, or null. It belongs to the list.
    static BS_PROMDEVICE* find(const DARRAY_BS_PROMDEVICEPTR* list, const char* name);
    static void unload(std::unique_ptr<DARRAY_BS_PROMDEVICEPTR>& list) { list.reset(); }

    std::string name;
    std::int32_t size;
    VOLTS voltage;
    bool serial;  // whether its interface is a serial one
};
