#pragma once

#include <chrono>
#include <cstdint>
#include <span>
#include <string_view>

#include "remote/protocol/PacketWriter.h"
#include "remote/server/Admission.h"
#include "remote/server/OutputFolder.h"
#include "remote/server/Pel_ServerSocketIF.h"
#include "remote/server/ServerSettings.h"

class EngineCall;

// Runs the requests of all clients on the engine, one at a time, and ends a client's sessions with its
// connection. The engine reports messages and progress to functions without an object, so a process has one
// server.
class Pel_Server {
    using Clock = std::chrono::steady_clock;

public:
    Pel_Server(const ServerSettings& settings, Pel_ServerSocketIF& socket);
    ~Pel_Server();
    Pel_Server(const Pel_Server&) = delete;

    // Answers a request with messages, progress reports and exactly one reply.
    void dispatch(std::span<const std::uint8_t> packet, ClientRecord& client);

    // Ends the sessions of a client that has gone, and gives back their cables.
    void clientClosed(ClientRecord& client);

    // For the checks of single commands (Commands.cpp), about the client that is being served.
    bool admitSession(const char* password, const char* version);
    void sendMessage(std::uint32_t type, const char* text);
    // Its clocks and waits end when they take too long.
    void limitWork() { endOfCall_ = Clock::now() + settings_.longestWork; }
    const OutputFolder& outputFolder() const { return outputFolder_; }

private:
    static void serverMessageRouter(std::uint32_t session, std::uint32_t type, const char* text);
    static std::uint32_t serverProgressCallback(std::uint32_t session, std::uint32_t total,
                                                std::uint32_t current, std::uint32_t phase);

    std::uint32_t serve(remote::Request& request, ClientRecord& client);
    // Asked all the time by a call that takes long.
    bool mayGoOn();
    void keepSessions(std::string_view command, EngineCall& call, std::uint32_t status, ClientRecord& client);
    void sendMessagePacket(std::uint32_t session, std::uint32_t type, const char* text);
    void sendProgress(std::uint32_t session, std::uint32_t total, std::uint32_t current, std::uint32_t phase);
    void sendStatusReply(std::uint32_t status);

    ServerSettings settings_;
    Pel_ServerSocketIF& socket_;
    Admission admission_;
    OutputFolder outputFolder_;
    // Of the request that is being served.
    ClientRecord* client_ = nullptr;
    std::uint32_t sequence_ = 0;
    std::uint32_t session_ = 0;
    Clock::time_point endOfCall_;
    Clock::time_point nextLook_;  // for whether the client is still there
    remote::PacketWriter reply_;
    remote::PacketWriter notice_;  // messages and progress, also while a reply is being written
};
