#include "hostaccess/scanio/session/UserChain.h"

#include <algorithm>
#include <array>
#include <bit>
#include <charconv>
#include <cstdlib>
#include <cstring>
#include <utility>
#include <vector>

namespace hostaccess {
namespace {

// The engine's buffers begin with the lowest byte, as words in memory do.
static_assert(std::endian::native == std::endian::little);

constexpr std::uint32_t kMillisecondsForLock = 1000;

constexpr char kCableType[] = "dorvel_vantorusb";
constexpr const char* kCableOptions[] = {"port=USB2", "frequency=3000000"};

constexpr std::uint32_t kNotAvailable = 0x8000FAB4;  // an engine's answer when it lacks the function
constexpr std::uint32_t kIdcodeWithoutVersion = 0x0FFFFFFF;
constexpr std::uint32_t kLongestInstruction = 1 << 16;  // far beyond any device's

void check(std::uint32_t answer, std::int32_t code = HVSCANIO_ENGINE_FAILED,
           std::source_location where = std::source_location::current()) {
    require(answer != kNotAvailable, HVSCANIO_NO_ENGINE, where);
    require(!PELJTAG_FAILED(answer), code, where);
}

// Without a function for them the engine's messages would be printed on the host's output.
void ignoreMessage(std::uint32_t, std::uint32_t, const char*) {}

std::uint32_t createSession(const Engine& engine) {
    const std::string port = std::to_string(kServerPort);
    std::vector<const char*> arguments = {"-server", kServerHost, "-port", port.c_str()};
    const char* const password = std::getenv("DOR_PEL_SERVER_PASSWORD");
    const std::string login = std::string("PASSWORD=") + (password ? password : "");
    if (password) arguments.push_back(login.c_str());

    std::uint32_t session = 0;
    try {
        check(engine.createSession(ignoreMessage, static_cast<std::uint32_t>(arguments.size()),
                                   arguments.data(), &session),
              HVSCANIO_NOT_POSSIBLE);
        return session;
    } catch (const Failure& failure) {
        throw ServerLost{failure, false};
    }
}

}  // namespace

UserChain::UserChain(const Engine& engine) : engine_(engine), session_(createSession(engine)) {}

// The object stands once the other constructor is through, so a failure here ends the session.
UserChain::UserChain(const Engine& engine, const Resource& resource) : UserChain(engine) {
    resource_ = resource;
    try {
        openCable();
        identifyDevice();
        select();
    } catch (const Failure& failure) {
        // Only a server that is gone doesn't end the session.
        std::uint32_t others = 0;
        if (PELJTAG_FAILED(endSession(others))) throw ServerLost{failure, true};
        throw;
    }
}

// A forked copy of the host shares the connection, and must not take the session with it when it ends.
UserChain::~UserChain() {
    if (session_ != 0 && process_.isThisOne()) attempt(nullptr, [this] { close(); });
}

void UserChain::openCable() {
    check(engine_.openTarget(session_, kCableType, nullptr, std::size(kCableOptions), kCableOptions, nullptr),
          HVSCANIO_NO_CABLE);
    std::uint32_t lockStatus = PELJTAG_LOCKED_OTHER;
    const std::uint32_t answer = engine_.lock(session_, kMillisecondsForLock, &lockStatus);
    if (lockStatus != PELJTAG_LOCKED_ME) check(answer);
}

void UserChain::identifyDevice() {
    check(engine_.detectChain(session_, PELJTAG_SCAN_DEFAULT));
    std::uint32_t devices = 0;
    check(engine_.getDeviceCount(session_, &devices));
    require(resource_.position < devices, HVSCANIO_NOT_POSSIBLE);

    std::array<char, 128> digits{};
    check(engine_.getIdcode(session_, resource_.position, digits.data(), digits.size()));
    std::uint32_t idcode = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), idcode, 2);
    require(((idcode ^ resource_.idcode) & kIdcodeWithoutVersion) == 0, HVSCANIO_OTHER_DEVICE);
}

void UserChain::select() {
    const auto loadInstruction = [this] {
        std::uint32_t length = 0;
        check(engine_.getInstructionLength(session_, resource_.position, &length));
        require(length <= kLongestInstruction, HVSCANIO_ENGINE_FAILED);
        require(std::cmp_less_equal(std::bit_width(resource_.instruction | 1), length),
                HVSCANIO_NOT_POSSIBLE);
        std::vector<std::uint8_t> bytes((length + 7) / 8);
        std::memcpy(bytes.data(), &resource_.instruction,
                    std::min(bytes.size(), sizeof resource_.instruction));
        check(engine_.shiftInstruction(session_, resource_.position, PELJTAG_SHIFT_WRITE,
                                       PELJTAG_RUN_TEST_IDLE, nullptr, length, bytes.data(), nullptr, nullptr,
                                       nullptr));
    };
    inAnyCase(loadInstruction, [this] { flush(); });
}

void UserChain::flush() const {
    const std::uint32_t answer = engine_.flush(session_);
    if (answer != PELJTAG_NOTHING_HELD_BACK) check(answer);
}

void UserChain::send(std::uint64_t word, std::uint32_t bits) { shift(PELJTAG_SHIFT_WRITE, word, bits); }

std::uint64_t UserChain::receive(std::uint32_t bits) { return shift(PELJTAG_SHIFT_READ, 0, bits); }

std::uint64_t UserChain::shift(PelJtagShiftMode mode, std::uint64_t word, std::uint32_t bits) {
    auto* const bytes = reinterpret_cast<std::uint8_t*>(&word);
    check(engine_.shiftData(session_, resource_.position, mode, PELJTAG_RUN_TEST_IDLE, nullptr, bits, bytes,
                            bytes, nullptr, nullptr));
    flush();
    return word;
}

void UserChain::configure(std::span<const std::uint8_t> data) {
    const auto load = [&] {
        constexpr std::uint32_t kOptions =
            PELFPGA_PROGRAM | PELFPGA_CHECK_INSTRUCTION_DONE | PELFPGA_CHECK_STATUS_DONE;
        std::uint32_t result = 0;
        const std::int32_t answer =
            engine_.configure(session_, resource_.position, "bit", kOptions, data.data(),
                              static_cast<std::uint32_t>(data.size()), &result, nullptr);
        check(static_cast<std::uint32_t>(answer));
        require(result & (PELFPGA_INSTRUCTION_DONE | PELFPGA_STATUS_DONE), HVSCANIO_NOT_CONFIGURED);
    };
    inAnyCase(load, [this] { select(); });
}

std::uint32_t UserChain::endSession(std::uint32_t& answersBefore) {
    const std::uint32_t session = std::exchange(session_, 0);
    answersBefore = engine_.unlock(session);
    if (PELJTAG_FAILED(answersBefore)) answersBefore = engine_.cleanLocks(session);
    answersBefore |= engine_.closeTarget(session);
    return engine_.destroySession(session);
}

void UserChain::close() {
    std::uint32_t answers = 0;
    const std::uint32_t last = endSession(answers);
    check(answers | last);
}

}  // namespace hostaccess
