#pragma once

#include <chrono>
#include <memory>
#include <optional>
#include <vector>

#include "platform/network/Socket.h"
#include "remote/server/Console.h"
#include "remote/server/EventLoop.h"
#include "remote/server/Pel_Server.h"
#include "remote/server/Pel_ServerSocketIF.h"
#include "remote/server/ServerSettings.h"

// Brings the requests of all clients to the server, and its answers back, until the program is to end. No
// client can make the others wait: only the engine can.
class Pel_TclServerSocket : public Pel_ServerSocketIF {
public:
    explicit Pel_TclServerSocket(const ServerSettings& settings);
    ~Pel_TclServerSocket();

    // Serves until the console or a client ends it. `program` is the first word of the command line.
    void run(const char* program);

    void send(Parts packet) override;
    bool isClientGone() const override;
    void requestExit() override { isExiting_ = true; }

private:
    struct Client;

    void openServer();
    void admitConnections();
    void acceptConnection();
    void listenTo(Client& client);
    void receive(Client& client);
    void serve(Client& client);
    // Brings the client what it has not taken yet; until then nobody listens to it.
    void answer(Client& client);
    void expectProgress(Client& client);
    void limitMemory(Client& client);
    template <class Measure>
    bool closeStranger(Measure measure);
    void close(Client& client);
    void closeAll();
    static void onTclExit(void* self);

    ServerSettings settings_;
    Pel_Server server_;
    std::optional<Console> console_;
    bool isExiting_ = false;
    platform::ListeningSocket listener_;
    std::optional<events::Watch> connections_;
    std::optional<events::Timer> pause_;  // in which nobody is admitted
    std::vector<std::unique_ptr<Client>> clients_;
    Client* current_ = nullptr;           // the one that is being served
    std::chrono::milliseconds delay_{0};  // before the body of each request is read
    std::chrono::steady_clock::time_point endOfLongCall_;
};
