#include "engine/kbus/registers/PelKbus_RegisterHandler.h"

#include <algorithm>
#include <memory>
#include <mutex>
#include <unordered_map>

#include "engine/kbus/bus/PelKbus_BusList.h"
#include "engine/kbus/detail/Abort.h"

namespace PelRT {
namespace {

template <class Handler>
struct Registry {
    // Never destroyed: slaves give their handlers back while the process ends.
    static Registry& getInstance() {
        static Registry& registry = *new Registry;
        return registry;
    }

    std::mutex mutex;
    std::unordered_map<std::string, std::unique_ptr<Handler>> handlers;
    std::uint32_t uses = 0;
};

// A copy of all words from the lowest to the highest address of some registers.
struct AddressRangeBuffer {
    std::uint32_t first = UINT32_MAX;
    std::vector<std::uint32_t> words;

    // There is at least one register.
    explicit AddressRangeBuffer(const auto& selection) {
        std::uint32_t last = 0;
        for (const auto& [name, whole] : selection) {
            first = std::min(first, whole->lowestAddress);
            last = std::max(last, whole->highestAddress);
        }
        const std::uint64_t count = std::uint64_t{last} - first + 1;
        PelKbus_Transaction::checkAddresses(first, count);
        words.resize(count);
    }

    std::uint32_t& operator[](std::uint32_t address) { return words[address - first]; }
};

PelKbus_BusList::Master busOf(std::uint32_t session, const PEL_SLAVE_REF& slave) {
    return PelKbus_BusList::getTransaction(session, slave.deviceIndex, slave.busHandle);
}

}  // namespace

void PelKbus_RegisterHandler::readAndPrint(std::uint32_t session, const std::string& fileName,
                                           std::ostream& out) {
    RegisterFile(session, fileName).print(out);
}

PelKbus_RegisterHandler::Selection PelKbus_RegisterHandler::named(std::uint32_t session,
                                                                  const TextMap& registers) const {
    Selection selection;
    for (const auto& [name, value] : registers) {
        const Register* const whole = file_.findRegister(name);
        if (!whole) abortCall(session, "Invalid Register Name: " + name + '\n');
        selection.emplace_back(name, whole);
    }
    return selection;
}

PelKbus_RegisterHandler::Selection PelKbus_RegisterHandler::namedOrAll(std::uint32_t session,
                                                                       const TextMap& registers) const {
    if (!registers.empty()) return named(session, registers);
    Selection all;
    for (const auto& [name, whole] : file_.registers()) all.emplace_back(name, &whole);
    return all;
}

template <class Handler>
const PelKbus_RegisterHandler* SharedRegisterHandlers<Handler>::getRegisterHandler(
    std::uint32_t session, const std::string& fileName) {
    auto& registry = Registry<Handler>::getInstance();
    std::unique_lock lock(registry.mutex);
    if (!registry.handlers.contains(fileName)) {
        lock.unlock();  // reading may call the session's message function
        auto handler = std::make_unique<Handler>(session, fileName);
        lock.lock();
        registry.handlers.try_emplace(fileName, std::move(handler));
    }
    ++registry.uses;
    return registry.handlers.at(fileName).get();
}

template <class Handler>
const PelKbus_RegisterHandler* SharedRegisterHandlers<Handler>::findRegisterHandler(
    const std::string& fileName) {
    auto& registry = Registry<Handler>::getInstance();
    const std::lock_guard lock(registry.mutex);
    const auto entry = registry.handlers.find(fileName);
    return entry == registry.handlers.end() ? nullptr : entry->second.get();
}

template <class Handler>
void SharedRegisterHandlers<Handler>::releaseRegisterHandler(const PelKbus_RegisterHandler*) {
    auto& registry = Registry<Handler>::getInstance();
    const std::lock_guard lock(registry.mutex);
    if (registry.uses > 0) --registry.uses;
    if (registry.uses == 0) registry.handlers.clear();
}

template class SharedRegisterHandlers<PelKbus_DefaultRegisterHandler>;
template class SharedRegisterHandlers<PelKbus_SingleRegisterHandler>;

void PelKbus_DefaultRegisterHandler::getRegisters(std::uint32_t session, const PEL_SLAVE_REF& slave,
                                                  TextMap& registers) const {
    const auto bus = busOf(session, slave);
    const Selection selection = namedOrAll(session, registers);
    if (selection.empty()) return;
    AddressRangeBuffer range(selection);
    bus->burstSlaveRead(session, slave, range.first, true, range.words, nullptr);
    const ReadWord readWord = [&](std::uint32_t address) { return range[address]; };
    for (const auto& [name, whole] : selection) registers[name] = whole->read(readWord);
}

void PelKbus_DefaultRegisterHandler::setRegisters(std::uint32_t session, const PEL_SLAVE_REF& slave,
                                                  const TextMap& registers) const {
    if (registers.empty()) return;
    const auto bus = busOf(session, slave);
    const Selection selection = named(session, registers);
    AddressRangeBuffer range(selection);
    bus->burstSlaveRead(session, slave, range.first, true, range.words, nullptr);
    const ChangeWord changeWord = [&](std::uint32_t address, std::uint32_t newBits, std::uint32_t keptBits) {
        range[address] = (range[address] & keptBits) | newBits;
    };
    for (const auto& [name, whole] : selection) whole->write(registers.at(name), changeWord);
    bus->burstSlaveWrite(session, slave, range.first, true, range.words, nullptr);
}

void PelKbus_SingleRegisterHandler::getRegisters(std::uint32_t session, const PEL_SLAVE_REF& slave,
                                                 TextMap& registers) const {
    const auto bus = busOf(session, slave);
    const ReadWord readWord = [&](std::uint32_t address) {
        return bus->singleSlaveRead(session, slave, address, nullptr);
    };
    for (const auto& [name, whole] : namedOrAll(session, registers)) registers[name] = whole->read(readWord);
}

void PelKbus_SingleRegisterHandler::setRegisters(std::uint32_t session, const PEL_SLAVE_REF& slave,
                                                 const TextMap& registers) const {
    if (registers.empty()) return;
    const auto bus = busOf(session, slave);
    const Selection selection = named(session, registers);
    for (const auto& [name, whole] : selection) PelKbus_Transaction::checkAddresses(whole->highestAddress, 1);
    const ChangeWord changeWord = [&](std::uint32_t address, std::uint32_t newBits, std::uint32_t keptBits) {
        bus->singleSlaveReadModifyWrite(session, slave, address, newBits, keptBits, nullptr);
    };
    for (const auto& [name, whole] : selection) whole->write(registers.at(name), changeWord);
}

}  // namespace PelRT
