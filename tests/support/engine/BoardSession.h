#pragma once

#include <cstdint>
#include <cstdlib>
#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/api/PelJtag.h"
#include "tests/board/Server.h"

// A session of the engine on a simulated board of its own, whose devices run their designs and whose chain
// has been scanned.
class BoardSession {
public:
    // Devices by their names on the board, nearest to TDI first.
    explicit BoardSession(const std::vector<const char*>& devices, const board::Faults& faults = {},
                          unsigned hubChain = 1)
        : board_({.devices = typesOf(devices),
                  .hubChain = hubChain,
                  .areConfigured = true,
                  .faults = faults,
                  .steps = [this](std::string_view step) { steps_.emplace_back(step); }}),
          server_(std::in_place, board_, 0, board::VirtualCable::Options{.faults = faults}, nullptr) {
        unsetenv("DOR_PEL_DATADIR");
        unsetenv("DOR_PEL_PLUGIN_PATH");
        must(PelJtag_session_create(note, 0, nullptr, &handle_));
        const std::string host = "host=127.0.0.1:" + std::to_string(server_->port());
        const char* const argv[] = {host.c_str()};
        must(PelJtag_target_open(handle_, "dorvel_dvc", nullptr, 1, argv, nullptr));
        lock();
        must(PelJtag_tap_autodetectChain(handle_, PELJTAG_SCAN_DEFAULT));
        must(PelJtag_target_unlock(handle_));
        messages.clear();
    }
    ~BoardSession() { PelJtag_session_destroy(handle_); }
    BoardSession(const BoardSession&) = delete;
    BoardSession& operator=(const BoardSession&) = delete;

    operator std::uint32_t() const { return handle_; }

    void disconnect() { server_.reset(); }
    void lock() const { must(PelJtag_target_lock(handle_, 0, nullptr)); }

    // Shifts and moves that the board was asked for, each a journey there and back.
    std::uint64_t exchanges() { return server_->exchanges(); }

    // Commands that the debug cores of a device have been given.
    std::uint64_t coreCommands(std::size_t device) {
        return server_->betweenExchanges([&] { return board_.device(device).hub().coreCommands(); });
    }

    // What the devices did since the last call, in the board's words.
    std::vector<std::string> steps() {
        return server_->betweenExchanges([this] { return std::exchange(steps_, {}); });
    }

    // Called with each message of a session, after it was noted.
    static inline std::function<void(std::uint32_t handle)> onMessage;

    // What the last session was told since then: types and texts.
    static inline std::vector<std::pair<std::uint32_t, std::string>> messages;

private:
    static void must(std::uint32_t status) {
        if (PELJTAG_FAILED(status)) {
            throw std::runtime_error("no session on the board: " +
                                     (messages.empty() ? "" : messages.back().second));
        }
    }

    static std::vector<board::DeviceType> typesOf(const std::vector<const char*>& names) {
        std::vector<board::DeviceType> types;
        for (const char* const name : names) types.push_back(*board::findDeviceType(name));
        return types;
    }

    static void note(std::uint32_t handle, std::uint32_t type, const char* text) {
        messages.emplace_back(type, text);
        if (onMessage) onMessage(handle);
    }

    std::vector<std::string> steps_;
    board::Board board_;
    std::optional<board::Server> server_;
    std::uint32_t handle_ = 0;
};
