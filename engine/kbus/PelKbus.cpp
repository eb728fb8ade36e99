#include "engine/api/PelKbus.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/container/StringContainers.h"
#include "engine/core/HexText.h"
#include "engine/core/Pel_CoreList.h"
#include "engine/jtag/TargetCall.h"
#include "engine/kbus/bus/PelKbus_BusList.h"
#include "engine/kbus/slaves/PelKbus_SlaveFactory.h"
#include "engine/util/Pel_ByteBuffer.h"
#include "engine/util/Pel_Exception.h"
#include "engine/util/Pel_NumberUtil.h"

using namespace PelRT;

namespace {

// One call of a function of this library, which knows its name for messages.
class Call {
public:
    Call(TargetCall& call, std::uint32_t handle, const char* function)
        : call_(call), handle_(handle), function_(function) {}

    void lock() const {
        try {
            call_.lock();
        } catch (...) {
            throw Pel_AbortException();  // every failure ends with a message of this library
        }
    }

    void require(bool condition, const char* expression) const {
        if (!condition) refuse(std::string(function_) + "() argument checking failed:" + expression);
    }
    [[noreturn]] void refuse(const std::string& message) const { call_.refuse(message); }

    PelKbus_BusList::Master bus(std::uint32_t deviceIndex, std::uint32_t busHandle) const {
        return PelKbus_BusList::getTransaction(handle_, deviceIndex, busHandle);
    }
    PelKbus_BusList::Master bus(const PEL_SLAVE_REF& slave) const {
        return bus(slave.deviceIndex, slave.busHandle);
    }

    // One that PelKbus_initialize made known.
    PelKbus_Slave& known(const PEL_SLAVE_REF& ref) const {
        if (PelKbus_Slave* const slave = PelKbus_Slave::find(handle_, ref)) return *slave;
        refuse("Data structures not initialized for PelKbus slave " + placeOf(ref, "number/bus") + ".");
    }

    static std::string placeOf(const PEL_SLAVE_REF& ref, const std::string& chain = "number") {
        return "Device:" + std::to_string(ref.deviceIndex) + ", user chain " + chain + ':' +
               std::to_string(ref.busHandle) + ", slave index:" + std::to_string(ref.slaveIndex);
    }

private:
    TargetCall& call_;
    std::uint32_t handle_;
    const char* function_;
};

// Runs the work of a function while the session has the lock of its target.
template <class Work>
std::int32_t locked(std::uint32_t handle, const char* function, Work work) {
    return targetCall(handle, [&](TargetCall& target) {
        const Call call(target, handle, function);
        call.lock();
        work(call);
    });
}

// The same for a function of one slave. The work gets a copy of the reference, for a program may read words
// into the place where it has its own.
template <class Work>
std::int32_t locked(std::uint32_t handle, const char* function, const PEL_SLAVE_REF* slaveRef, Work work) {
    return locked(handle, function, [&](const Call& call) {
        call.require(slaveRef, "slaveRef != 0");
        const PEL_SLAVE_REF slave = *slaveRef;
        work(call, slave);
    });
}

template <class Container>
bool isThere(const Container* container) {
    return container && container->container;
}

TextMap textsOf(const PEL_CSTR_HASH_MAP& map) {
    const PelCstrHashMap::Texts& texts = map.container->texts();
    return {texts.begin(), texts.end()};
}

// Other names stay as they are.
void putInto(PEL_CSTR_HASH_MAP& map, const TextMap& values) {
    PelCstrHashMap::Texts& texts = map.container->change();
    for (const auto& [name, value] : values) texts[name] = value;
}

// What a slave says of itself, in the words from this address on.
constexpr std::uint32_t kSlaveInfoAddress = 0x1FFF0;
constexpr struct {
    const char* name;  // null for a word without a meaning
    bool isVersion = false;
} kSlaveInfoWords[] = {{"slave_type"},   {"pel_drv_ver"},   {"core_type"}, {"cg_ver", true},
                       {"cg_alpha_ver"}, {"eda_ver", true}, {nullptr},     {"next_slave"}};

TextMap describeSlave(std::span<const std::uint32_t> words) {
    TextMap info;
    for (std::size_t i = 0; i < words.size(); ++i) {
        if (!kSlaveInfoWords[i].name) continue;
        const std::string name = kSlaveInfoWords[i].name;
        info[name] = std::to_string(words[i]);
        if (!kSlaveInfoWords[i].isVersion) continue;
        info[name + ".major"] = std::to_string(words[i] >> 8);
        info[name + ".minor"] = std::to_string(words[i] & 0xFF);
        info[name] = info[name + ".major"] + '.' + info[name + ".minor"];
    }
    return info;
}

constexpr std::size_t kDigitsInWord = 4;

// Zeros. More than a slave has are refused before they take any memory.
std::vector<std::uint32_t> roomForWords(std::uint32_t startAddress, std::uint32_t count) {
    if (count > PelKbus_Transaction::ADDRESS_COUNT) PelKbus_Transaction::checkAddresses(startAddress, count);
    return std::vector<std::uint32_t>(count);
}

// The words as one hexadecimal number, whose lowest digits are the first word; and back.
void printWords(std::span<const std::uint32_t> words, char* text) {
    char* digit = text + kDigitsInWord * words.size();
    *digit = '\0';
    for (std::uint32_t word : words) {
        for (std::size_t i = 0; i < kDigitsInWord; ++i, word >>= 4)
            *--digit = Pel_NumberUtil::bin2Hex(word & 0xF);
    }
}
// Answers the hexadecimal number of a text, which may have blanks in front, as so many bytes. Throws for any
// other text: it would become another number in the running design.
Pel_ByteBuffer numberIn(std::string_view text, std::size_t size) {
    const std::string_view digits = text.substr(std::min(text.find_first_not_of(' '), text.size()));
    std::optional<Pel_ByteBuffer> number = bytesOfHexText(digits, size, false);
    if (digits.empty() || !number) throw std::logic_error("Invalid Hex String: " + std::string(text));
    return std::move(*number);
}
void scanWords(const char* text, std::span<std::uint32_t> words) {
    Pel_ByteBuffer number = numberIn(text, kDigitsInWord / 2 * words.size());
    const unsigned char* const bytes = number.uPtr();
    for (std::size_t i = 0; i < words.size(); ++i) words[i] = bytes[2 * i] | bytes[2 * i + 1] << 8;
}

}  // namespace

std::int32_t PelKbus_getSlaveCount(std::uint32_t handle, std::uint32_t deviceIndex, std::uint32_t busHandle,
                                   std::uint32_t* count) {
    return locked(handle, __func__, [&](const Call& call) {
        call.require(count, "count != 0");
        *count = PelKbus_BusList::scanBus(handle, deviceIndex, busHandle);
    });
}

std::int32_t PelKbus_getSlaveHandles(std::uint32_t handle, std::uint32_t deviceIndex, std::uint32_t busHandle,
                                     std::uint32_t* slaveHandles, std::uint32_t count) {
    return locked(handle, __func__, [&](const Call& call) {
        const auto bus = call.bus(deviceIndex, busHandle);
        call.require(slaveHandles && count != 0, "(slaveHandles != 0) && (count != 0)");
        bus->getSlaveHandles({slaveHandles, count});
    });
}

std::int32_t PelKbus_getBusInfo(std::uint32_t handle, std::uint32_t deviceIndex, std::uint32_t busHandle,
                                PEL_CSTR_HASH_MAP* busInfoHash) {
    return locked(handle, __func__, [&](const Call& call) {
        const auto bus = call.bus(deviceIndex, busHandle);
        call.require(isThere(busInfoHash), "busInfoHash != 0");
        putInto(*busInfoHash, bus->getBusInfo(handle));
    });
}

std::int32_t PelKbus_getBusErrorStatus(std::uint32_t handle, std::uint32_t deviceIndex,
                                       std::uint32_t busHandle, std::uint32_t* errorStatus,
                                       std::uint32_t errorStatusLen) {
    return locked(handle, __func__, [&](const Call& call) {
        const auto bus = call.bus(deviceIndex, busHandle);
        call.require(errorStatus && errorStatusLen != 0, "(errorStatus != 0) && (errorStatusLen != 0)");
        bus->getBusErrorStatus(handle, {errorStatus, errorStatusLen});
    });
}

std::int32_t PelKbus_clearBusErrorStatus(std::uint32_t handle, std::uint32_t deviceIndex,
                                         std::uint32_t busHandle) {
    return locked(handle, __func__,
                  [&](const Call& call) { call.bus(deviceIndex, busHandle)->clearBusErrorStatus(handle); });
}

std::int32_t PelKbus_resetBus(std::uint32_t handle, std::uint32_t deviceIndex, std::uint32_t busHandle) {
    return locked(handle, __func__,
                  [&](const Call& call) { call.bus(deviceIndex, busHandle)->resetBus(handle); });
}

std::int32_t PelKbus_broadcastSingleWrite(std::uint32_t handle, std::uint32_t deviceIndex,
                                          std::uint32_t busHandle, std::uint32_t regAddr,
                                          std::uint32_t wrBuffer, std::uint32_t* errorStatus) {
    return locked(handle, __func__, [&](const Call& call) {
        call.bus(deviceIndex, busHandle)->broadcastSingleWrite(handle, regAddr, wrBuffer, errorStatus);
    });
}

std::int32_t PelKbus_getSlaveInfo(std::uint32_t handle, const PEL_SLAVE_REF* slaveRef,
                                  PEL_CSTR_HASH_MAP* slaveInfoHash) {
    return locked(handle, __func__, slaveRef, [&](auto& call, auto& slave) {
        call.require(isThere(slaveInfoHash), "slaveInfoHash != 0");
        std::array<std::uint32_t, std::size(kSlaveInfoWords)> words{};
        call.bus(slave)->burstSlaveRead(handle, slave, kSlaveInfoAddress, true, words, nullptr);
        putInto(*slaveInfoHash, describeSlave(words));
    });
}

std::int32_t PelKbus_resetSlave(std::uint32_t handle, const PEL_SLAVE_REF* slaveRef) {
    return locked(handle, __func__, slaveRef,
                  [&](auto& call, auto& slave) { call.bus(slave)->resetSlave(handle, slave); });
}

std::int32_t PelKbus_testSlaveInterface(std::uint32_t handle, const PEL_SLAVE_REF* slaveRef,
                                        std::uint32_t* result) {
    return locked(handle, __func__, slaveRef, [&](auto& call, auto& slave) {
        const auto bus = call.bus(slave);
        call.require(result, "result != 0");
        *result = bus->testSlaveInterface(handle, slave);
    });
}

std::int32_t PelKbus_disableSlave(std::uint32_t handle, const PEL_SLAVE_REF* slaveRef) {
    return locked(handle, __func__, slaveRef,
                  [&](auto& call, auto& slave) { call.bus(slave)->disableSlave(handle, slave); });
}

std::int32_t PelKbus_enableSlave(std::uint32_t handle, const PEL_SLAVE_REF* slaveRef) {
    return locked(handle, __func__, slaveRef,
                  [&](auto& call, auto& slave) { call.bus(slave)->enableSlave(handle, slave); });
}

std::int32_t PelKbus_singleSlaveRead(std::uint32_t handle, const PEL_SLAVE_REF* slaveRef,
                                     std::uint32_t regAddr, std::uint32_t* buffer,
                                     std::uint32_t* errorStatus) {
    return locked(handle, __func__, slaveRef, [&](auto& call, auto& slave) {
        const auto bus = call.bus(slave);
        call.require(buffer, "buffer != 0");
        *buffer = bus->singleSlaveRead(handle, slave, regAddr, errorStatus);
    });
}

std::int32_t PelKbus_singleSlaveWrite(std::uint32_t handle, const PEL_SLAVE_REF* slaveRef,
                                      std::uint32_t regAddr, std::uint32_t wrBuffer,
                                      std::uint32_t* errorStatus) {
    return locked(handle, __func__, slaveRef, [&](auto& call, auto& slave) {
        call.bus(slave)->singleSlaveWrite(handle, slave, regAddr, wrBuffer, errorStatus);
    });
}

std::int32_t PelKbus_singleSlaveReadModifyWrite(std::uint32_t handle, const PEL_SLAVE_REF* slaveRef,
                                                std::uint32_t regAddr, std::uint32_t wrOrMask,
                                                std::uint32_t wrAndMask, std::uint32_t* errorStatus) {
    return locked(handle, __func__, slaveRef, [&](auto& call, auto& slave) {
        const auto bus = call.bus(slave);
        bus->singleSlaveReadModifyWrite(handle, slave, regAddr, wrOrMask, wrAndMask, errorStatus);
    });
}

std::int32_t PelKbus_singleSlaveWriteAndInspect(std::uint32_t handle, const PEL_SLAVE_REF* slaveRef,
                                                std::uint32_t regAddr, std::uint32_t wrBuffer,
                                                std::uint32_t* rdBuf, std::uint32_t* errorStatus) {
    return locked(handle, __func__, slaveRef, [&](auto& call, auto& slave) {
        const auto bus = call.bus(slave);
        call.require(rdBuf, "rdBuf != 0");
        *rdBuf = bus->singleSlaveWriteAndInspect(handle, slave, regAddr, wrBuffer, errorStatus);
    });
}

std::int32_t PelKbus_burstSlaveRead(std::uint32_t handle, const PEL_SLAVE_REF* slaveRef,
                                    std::uint32_t regAddr, std::uint32_t incAddr, std::uint32_t* buffer,
                                    std::uint32_t numRead, std::uint32_t* errorStatus) {
    return locked(handle, __func__, slaveRef, [&](auto& call, auto& slave) {
        const auto bus = call.bus(slave);
        call.require(buffer && numRead != 0, "(buffer != 0) && (numRead != 0)");
        bus->burstSlaveRead(handle, slave, regAddr, incAddr != 0, {buffer, numRead}, errorStatus);
    });
}

std::int32_t PelKbus_burstSlaveWrite(std::uint32_t handle, const PEL_SLAVE_REF* slaveRef,
                                     std::uint32_t regAddr, std::uint32_t incAddr,
                                     const std::uint32_t* buffer, std::uint32_t numWrite,
                                     std::uint32_t* errorStatus) {
    return locked(handle, __func__, slaveRef, [&](auto& call, auto& slave) {
        const auto bus = call.bus(slave);
        call.require(buffer && numWrite != 0, "(buffer != 0) && (numWrite != 0)");
        bus->burstSlaveWrite(handle, slave, regAddr, incAddr != 0, {buffer, numWrite}, errorStatus);
    });
}

std::int32_t PelKbus_read(std::uint32_t handle, const PEL_SLAVE_REF* slaveRef, std::uint32_t startAddress,
                          std::uint32_t size, char* data) {
    return locked(handle, __func__, slaveRef, [&](auto& call, auto& slave) {
        call.require(data && size != 0, "(data != 0) && (size != 0)");
        std::vector<std::uint32_t> words = roomForWords(startAddress, size);
        printWords(words, data);  // a failure leaves a text too
        const auto bus = call.bus(slave);
        if (size == 1) {
            words[0] = bus->singleSlaveRead(handle, slave, startAddress, nullptr);
        } else {
            bus->burstSlaveRead(handle, slave, startAddress, true, words, nullptr);
        }
        printWords(words, data);
    });
}

std::int32_t PelKbus_write(std::uint32_t handle, const PEL_SLAVE_REF* slaveRef, std::uint32_t startAddress,
                           std::uint32_t size, const char* data) {
    return locked(handle, __func__, slaveRef, [&](auto& call, auto& slave) {
        call.require(data && size != 0, "(data != 0) && (size != 0)");
        call.require(std::strlen(data) == kDigitsInWord * size, "strlen(data) == (size*4)");
        std::vector<std::uint32_t> words = roomForWords(startAddress, size);
        scanWords(data, words);
        const auto bus = call.bus(slave);
        if (size == 1) {
            bus->singleSlaveWrite(handle, slave, startAddress, words[0], nullptr);
        } else {
            bus->burstSlaveWrite(handle, slave, startAddress, true, words, nullptr);
        }
    });
}

std::int32_t PelKbus_initialize(std::uint32_t handle, const PEL_SLAVE_REF* slaveRef) {
    return locked(handle, __func__, slaveRef, [&](auto& call, auto& slave) {
        const auto bus = call.bus(slave);
        if (slave.slaveIndex >= bus->getMaxSlaves()) {
            call.refuse(Call::placeOf(slave) + ", does not have a valid PelKbus slave index.\n");
        }
        Pel_CoreList::removeSlave(handle, slave);
        PelCstrHashMap texts;
        PEL_CSTR_HASH_MAP info{&texts};
        if (PelKbus_getSlaveInfo(handle, &slave, &info) != 0) {
            call.refuse(Call::placeOf(slave) + ", is not a valid PelKbus Slave core.");
        }
        Pel_CoreList::addCore(handle, PelKbus_SlaveFactory::create(handle, slave, textsOf(info)));
    });
}

std::int32_t PelKbus_terminate(std::uint32_t handle, const PEL_SLAVE_REF* slaveRef) {
    return targetCall(handle, [&](TargetCall& target) {
        Call(target, handle, "PelKbus_terminate").require(slaveRef, "slaveRef != 0");
        Pel_CoreList::removeSlave(handle, *slaveRef);
    });
}

std::int32_t PelKbus_getRegisters(std::uint32_t handle, const PEL_SLAVE_REF* slaveRef,
                                  PEL_CSTR_HASH_MAP* registers) {
    return locked(handle, __func__, slaveRef, [&](auto& call, auto& slave) {
        PelKbus_Slave& known = call.known(slave);
        call.require(isThere(registers), "(registers != 0)");
        TextMap values = textsOf(*registers);
        known.getRegisters(values);
        putInto(*registers, values);
    });
}

std::int32_t PelKbus_setRegisters(std::uint32_t handle, const PEL_SLAVE_REF* slaveRef,
                                  PEL_CSTR_HASH_MAP* registers) {
    return locked(handle, __func__, slaveRef, [&](auto& call, auto& slave) {
        PelKbus_Slave& known = call.known(slave);
        call.require(isThere(registers), "(registers != 0)");
        const TextMap values = textsOf(*registers);
        for (const auto& [name, value] : values) numberIn(value, value.size());
        known.setRegisters(values);
    });
}

std::int32_t PelKbus_getParameters(std::uint32_t handle, const PEL_SLAVE_REF* slaveRef,
                                   PEL_CSTR_HASH_MAP* params) {
    return locked(handle, __func__, slaveRef, [&](auto& call, auto& slave) {
        PelKbus_Slave& known = call.known(slave);
        call.require(isThere(params), "(params != 0)");
        TextMap values = textsOf(*params);
        known.getParameters(values);
        putInto(*params, values);
    });
}

std::int32_t PelKbus_setParameters(std::uint32_t handle, const PEL_SLAVE_REF* slaveRef,
                                   PEL_CSTR_HASH_MAP* params) {
    return locked(handle, __func__, slaveRef, [&](auto& call, auto& slave) {
        PelKbus_Slave& known = call.known(slave);
        call.require(isThere(params), "(params != 0)");
        known.setParameters(textsOf(*params));
    });
}

std::int32_t PelKbus_getParameterChoices(std::uint32_t handle, const PEL_SLAVE_REF* slaveRef,
                                         PEL_CSTR_HASH_MAP* params, PEL_CSTR_VECTOR* choices) {
    return locked(handle, __func__, slaveRef, [&](auto& call, auto& slave) {
        PelKbus_Slave& known = call.known(slave);
        call.require(isThere(params) && isThere(choices), "(params != 0) && (choices != 0)");
        choices->container->texts = known.getParameterChoices(textsOf(*params));
    });
}
