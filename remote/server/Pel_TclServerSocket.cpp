#include "remote/server/Pel_TclServerSocket.h"

#include <tcl.h>

#include <cerrno>
#include <string>

#include "engine/api/PelJtag.h"
#include "foundation/portability/process/UT_TIME.h"
#include "remote/protocol/Packet.h"
#include "remote/server/ClientConnection.h"
#include "remote/server/Notifier.h"
#include "remote/server/StandardFiles.h"

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;
using events::Direction;

namespace {

constexpr std::size_t kMostClients = 256;
// For the requests and answers of all clients together: two of the largest, and little for those who have no
// session.
constexpr std::size_t kMostMemory = 1'200'000'000;
constexpr std::size_t kMostStrangersMemory = 100'000'000;

// While a client without a session is in the middle of a request, or has an answer to take, so much has to
// move before the server's patience ends, or the rest.
constexpr std::uint64_t kLeastTraffic = 1'000'000;

constexpr auto kPauseOfAdmission = 1s;

constexpr char kUnreadable[] = "Pel Server - failed reading Client command\n";

std::string brokenRequest(const ClientConnection& connection) {
    const std::string size = std::to_string(connection.size());
    std::string what =
        "readCount!=packetSize, readCount:" + std::to_string(connection.received()) + ", packetSize:" + size;
    if (connection.received() < sizeof connection.size()) what = "failed reading packet totalSize.";
    if (connection.size() > remote::kLargestPacket) what = "packetSize too big:" + size;
    return "Pel_TclServerSocket::getPacket() " + what + "\n";
}

std::string brokenAnswer(const ClientConnection& connection) {
    const ClientConnection::Sending& sending = connection.lastSending();
    const int error = sending.error ? sending.error : ETIMEDOUT;
    Tcl_SetErrno(error);
    return "Pel_TclServerSocket::send() writeCount=" + std::to_string(sending.taken) +
           ", but wanted to write " + std::to_string(sending.wanted) + ".\nError: " + Tcl_ErrnoMsg(error) +
           " (" + std::to_string(error) + " - " + Tcl_ErrnoId() + ")\n";
}

}  // namespace

struct Pel_TclServerSocket::Client {
    explicit Client(platform::Socket socket) : connection(std::move(socket)) {}

    ClientRecord& record() { return connection.client; }
    std::string name() const { return connection.client.host + " on port " + connection.client.port; }

    ClientConnection connection;
    std::optional<events::Watch> watch;
    std::optional<events::Timer> timer;
    // When the timer was set.
    Clock::time_point waitingSince;
    std::uint64_t trafficBefore = 0;
    Clock::time_point lastRequest = Clock::now();
};

Pel_TclServerSocket::Pel_TclServerSocket(const ServerSettings& settings)
    : settings_(settings), server_(settings, *this) {}

Pel_TclServerSocket::~Pel_TclServerSocket() {
    if (!console_) return;
    Tcl_DeleteExitHandler(onTclExit, this);
    closeAll();
    connections_.reset();
    console_.reset();
    Tcl_Finalize();
}

void Pel_TclServerSocket::run(const char* program) {
    waitForEventsInThisThread();
    Tcl_FindExecutable(program);
    Tcl_CreateExitHandler(onTclExit, this);
    console_.emplace(Console::Actions{[this] { requestExit(); }, [this](auto delay) { delay_ = delay; }});
    if (!settings_.logFile.empty() && !standard_files::redirectOutput(settings_.logFile)) {
        console_->show("Pel Server: unable to write the log file " + settings_.logFile + "\n");
    }
    if (console_->initialize()) openServer();
    console_->prompt();
    if (!settings_.exitsOnSessionEnd) console_->listen();
    while (!isExiting_ && !console_->isOver()) events::handleOneEvent();

    constexpr int kTimeToReadLastAnswer = 500;
    if (isExiting_) UT_DELAY::Millidelay(kTimeToReadLastAnswer);
}

void Pel_TclServerSocket::openServer() {
    char version[128] = "";
    PelJtag_session_getAPIVersion(nullptr, version, sizeof version);
    listener_ = platform::ListeningSocket::open(settings_.port, platform::ListeningSocket::Peers::AnyMachine);
    const std::string outcome = listener_.isOpen() ? "Opened server" : "FAILED to open server";
    const std::string why = listener_.isOpen() ? ""
                                               : std::string("  Error: ") + Tcl_ErrnoMsg(listener_.error()) +
                                                     ". Choose another port with -port.\n";
    console_->show("Pel Server " + std::string(version) + "\n\nPel Server: " + outcome +
                   " at port: " + std::to_string(settings_.port) + "\n" + why +
                   "\n  To exit the server, type command 'exit'\n\n");
    if (listener_.isOpen()) admitConnections();
}

void Pel_TclServerSocket::admitConnections() {
    connections_.emplace(listener_.descriptor(), Direction::In, [this] { acceptConnection(); });
}

void Pel_TclServerSocket::acceptConnection() {
    platform::Socket socket = listener_.accept(platform::Timeout::zero());
    // The system lacks a descriptor or memory for whoever calls, and goes on telling that he is there.
    const bool isKeptOutside = !socket.isOpen() && socket.error() != ETIMEDOUT;
    const auto silence = [](const Client& client) { return Clock::now() - client.lastRequest; };
    if ((isKeptOutside || clients_.size() >= kMostClients) && !closeStranger(silence)) {
        if (!isKeptOutside) return;
        connections_.reset();
        pause_.emplace(kPauseOfAdmission, [this] { admitConnections(); });
    }
    if (!socket.isOpen()) return;

    Client& client = *clients_.emplace_back(std::make_unique<Client>(std::move(socket)));
    console_->note("\nPel Server:Opening client connection from " + client.name() + "\n");
    listenTo(client);
}

void Pel_TclServerSocket::listenTo(Client& client) {
    client.watch.emplace(client.connection.descriptor(), Direction::In, [this, &client] { receive(client); });
}

void Pel_TclServerSocket::receive(Client& client) {
    switch (client.connection.receive()) {
        case ClientConnection::Input::Begun:
            if (delay_ == 0ms) return receive(client);
            client.watch.reset();
            client.timer.emplace(delay_, [this, &client] {
                client.timer.reset();
                expectProgress(client);
                listenTo(client);
            });
            return;
        case ClientConnection::Input::Unfinished:
            if (client.connection.received() > 0) expectProgress(client);
            return limitMemory(client);
        case ClientConnection::Input::Complete:
            return serve(client);
        case ClientConnection::Input::WrongSize: {
            const std::string why = brokenRequest(client.connection);
            client.connection.dropInput();
            client.timer.reset();
            console_->note(why);
            console_->note(kUnreadable);
            // A stranger who doesn't speak the protocol, such as a web page, has no second try.
            if (client.record().sessions.empty()) close(client);
            return;
        }
        case ClientConnection::Input::Closed:
            if (client.connection.received() > 0 || !client.record().sessions.empty()) {
                console_->note(brokenRequest(client.connection));
                console_->note(kUnreadable);
            }
            return close(client);
    }
}

void Pel_TclServerSocket::serve(Client& client) {
    const Clock::time_point begin = Clock::now();
    client.timer.reset();
    current_ = &client;
    server_.dispatch(client.connection.request(), client.record());
    current_ = nullptr;
    client.connection.finishRequest();
    client.lastRequest = Clock::now();
    if (client.lastRequest - begin > settings_.patience / 30) endOfLongCall_ = client.lastRequest;
    const bool isDone = client.connection.unsent() == 0 && !client.connection.hasFailed();
    if (!isDone || client.record().isDismissed) answer(client);
}

void Pel_TclServerSocket::answer(Client& client) {
    client.connection.sendRest();
    if (client.connection.hasFailed()) {
        console_->note(brokenAnswer(client.connection));
        return close(client);
    }
    if (client.connection.unsent() > 0) {
        client.watch.emplace(client.connection.descriptor(), Direction::Out,
                             [this, &client] { answer(client); });
        expectProgress(client);
        return limitMemory(client);
    }
    client.timer.reset();
    if (client.record().isDismissed) return close(client);
    listenTo(client);
}

void Pel_TclServerSocket::expectProgress(Client& client) {
    if (client.timer) return;
    client.waitingSince = Clock::now();
    client.trafficBefore = client.connection.traffic();
    client.timer.emplace(settings_.patience, [this, &client] {
        client.timer.reset();
        // Any byte will do from a client with a session, however slow its line is, and where a long call of
        // another one left little time.
        const bool isStranger = client.record().sessions.empty();
        const std::uint64_t least = isStranger && endOfLongCall_ <= client.waitingSince ? kLeastTraffic : 1;
        if (client.connection.traffic() - client.trafficBefore >= least) return expectProgress(client);
        if (client.connection.unsent() > 0) {
            console_->note(brokenAnswer(client.connection));
        } else {
            console_->note(brokenRequest(client.connection));
            console_->note(kUnreadable);
        }
        close(client);
    });
}

void Pel_TclServerSocket::limitMemory(Client& client) {
    std::size_t all = 0, strangers = 0;
    for (const auto& each : clients_) {
        const std::size_t memory = each->connection.memory();
        all += memory;
        if (each->record().sessions.empty()) strangers += memory;
    }
    // One goes at a time: the next bytes show whether it was enough.
    if (strangers > kMostStrangersMemory) {
        closeStranger([](const Client& each) { return each.connection.memory(); });
    } else if (all > kMostMemory) {
        close(client);
    }
}

// Closes the connection without a session of which the measure is greatest. False when all have one.
template <class Measure>
bool Pel_TclServerSocket::closeStranger(Measure measure) {
    Client* chosen = nullptr;
    for (const auto& client : clients_) {
        const bool isStranger = client->record().sessions.empty();
        if (isStranger && (!chosen || measure(*client) > measure(*chosen))) chosen = client.get();
    }
    if (chosen) close(*chosen);
    return chosen;
}

void Pel_TclServerSocket::send(Parts packet) {
    if (current_) current_->connection.send(packet);
}

bool Pel_TclServerSocket::isClientGone() const { return current_ && current_->connection.isClosedByPeer(); }

void Pel_TclServerSocket::close(Client& client) {
    client.watch.reset();
    client.timer.reset();
    current_ = &client;
    server_.clientClosed(client.record());
    current_ = nullptr;
    console_->note("\nPel Server:Closing client connection from " + client.name() + "\n");
    std::erase_if(clients_, [&](const auto& each) { return each.get() == &client; });
}

void Pel_TclServerSocket::closeAll() {
    while (!clients_.empty()) close(*clients_.back());
}

void Pel_TclServerSocket::onTclExit(void* self) { static_cast<Pel_TclServerSocket*>(self)->closeAll(); }
