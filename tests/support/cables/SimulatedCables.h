#pragma once

#include <cstdio>
#include <cstdlib>
#include <initializer_list>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "tests/board/cables/CableBay.h"
#include "tests/standin/StandIn.h"

// Sets environment variables, or with null takes them away, for as long as it lives.
class TestSettings {
public:
    TestSettings(std::initializer_list<std::pair<const char*, const char*>> variables = {}) {
        for (const auto& [name, value] : variables) set(name, value);
    }
    ~TestSettings() {
        for (const auto& [name, value] : before_) put(name, value ? value->c_str() : nullptr);
    }
    TestSettings(const TestSettings&) = delete;

    void set(const std::string& name, const char* value) {
        const char* const before = std::getenv(name.c_str());
        before_.emplace(name, before ? std::optional<std::string>(before) : std::nullopt);
        put(name, value);
    }

private:
    static void put(const std::string& name, const char* value) {
        value ? ::setenv(name.c_str(), value, 1) : ::unsetenv(name.c_str());
    }

    std::map<std::string, std::optional<std::string>> before_;
};

// A board with download cables, which are those of this process and of the programs that it starts for as
// long as the object lives. Anything that a cable doesn't understand ends the process.
//
//     SimulatedCables cables({"usb", "usb,packets=64"});
//     PelJtag_target_open(session, "auto", nullptr, 0, nullptr, nullptr);
class SimulatedCables {
public:
    // Cables as `simboard --cable` takes them.
    explicit SimulatedCables(const std::vector<std::string>& cables,
                             board::BoardOptions options = {.devices = {*board::findDeviceType("4tlx25")}})
        : board_(std::move(options)), bay_(board_, mutex_, parsed(cables), complain) {
        for (const auto& variables : {bay_.environment(), board::preloading(cableStandInPath())}) {
            for (const auto& [name, value] : variables) settings_.set(name, value.c_str());
        }
    }

    // Runs `look(board)` or `look(cable)` between two transfers, the only safe time to touch them.
    template <class Look>
    auto withBoard(Look look) {
        bay_.settle();
        const std::lock_guard lock(mutex_);
        return look(board_);
    }
    template <class Look>
    auto withCable(Look look, std::size_t index = 0) {
        bay_.settle();
        const std::lock_guard lock(mutex_);
        return look(bay_.cable(index));
    }

    template <class Look>
    auto withParallelCable(Look look, std::size_t number = 0) {
        const std::lock_guard lock(mutex_);
        return look(bay_.parallelCable(number));
    }
    template <class Look>
    auto withServer(Look look) {
        const std::lock_guard lock(mutex_);
        return look(*bay_.server());
    }

    template <class Look>
    auto withOptions(Look look, std::size_t index = 0) {
        bay_.settle();
        const std::lock_guard lock(mutex_);
        return look(bay_.options(index));
    }

    // From now on, such as "unplug-after=2".
    void change(const char* option, std::size_t index = 0) {
        withOptions([&](board::CableOptions& options) { options.apply(option); }, index);
    }
    // Since the last call.
    board::UsbFirmware::Counts counts(std::size_t index = 0) {
        return withCable([](board::UsbFirmware& cable) { return std::exchange(cable.counts, {}); }, index);
    }

private:
    static std::vector<board::CableOptions> parsed(const std::vector<std::string>& texts) {
        std::vector<board::CableOptions> cables;
        for (const std::string& text : texts) cables.push_back(board::parseCable(text));
        return cables;
    }

    static void complain(std::string_view complaint) {
        std::fprintf(stderr, "The simulated cable complains: %s\n", std::string(complaint).c_str());
        std::abort();
    }

    board::Board board_;
    std::mutex mutex_;
    board::CableBay bay_;
    TestSettings settings_;
};
