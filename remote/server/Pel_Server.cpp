/*
 * Runs one request at a time on the engine and answers it through the socket. dispatch() keeps the
 * request's client, sequence number and session in members, which the senders, the work limit and
 * the engine's callbacks then use. serve() checks who asks and for which session, reads the
 * arguments, lets the command's own check look at them, makes the engine call and sends the reply
 * if it succeeds. Otherwise dispatch() sends a reply with the status alone. Messages and progress
 * go out at once, in packets of their own ahead of the reply.
 */
#include "remote/server/Pel_Server.h"

#include <algorithm>
#include <cstring>

#include "foundation/thread/WorkLimit.h"
#include "remote/server/Commands.h"

using Failure = remote::ArgumentReader::Failure;

namespace {

Pel_Server* theServer = nullptr;

constexpr char kStrangerRefusal[] =
    "This server has no password and serves only programs on its own machine. Start it with -password, "
    "or set DOR_PEL_SERVER_OPEN in its environment.\n";
constexpr std::uint64_t kKeptReply = 16'000'000;  // bytes whose memory stays for the next one
constexpr std::uint64_t kMostOutput = remote::kLargestPacket - 1000;  // what remains is for numbers
// A client without a session may not have given a password yet, so it gets far less memory.
constexpr std::uint64_t kMostOutputWithoutSession = 64 * 1024;

const char* describe(Failure failure) {
    switch (failure) {
        case Failure::Missing:
            return "Pel Server: Reading non-existent argument.";
        case Failure::WrongType:
            return "Pel Server: bad command argument type.";
        default:
            return "Pel Server: damaged command argument.";
    }
}

}  // namespace

Pel_Server::Pel_Server(const ServerSettings& settings, Pel_ServerSocketIF& socket)
    : settings_(settings),
      socket_(socket),
      admission_(settings.password, settings.isMultiClient),
      outputFolder_(settings.outputFolder) {
    theServer = this;
}

Pel_Server::~Pel_Server() { theServer = nullptr; }

void Pel_Server::dispatch(std::span<const std::uint8_t> packet, ClientRecord& client) {
    remote::Request request = remote::readRequest(packet);
    client_ = &client;
    sequence_ = request.sequence;
    session_ = request.session;
    // The call has no end in time unless limitWork() sets one, and the connection isn't looked at
    // before shortCall is over.
    endOfCall_ = Clock::time_point::max();
    nextLook_ = Clock::now() + settings_.shortCall;
    // Stays a failure when serve() throws, so that the client still gets a reply after the
    // message.
    std::uint32_t status = PELJTAG_FAILURE;
    try {
        status = serve(request, client);
    } catch (const CallRefusal& refusal) {
        // A refusal without text sends no message, just the status.
        if (*refusal.what()) sendMessage(PEL_MSG_ERROR, refusal.what());
    } catch (const std::bad_alloc&) {
        sendMessage(PEL_MSG_ERROR, "The server has not enough memory for the call.\n");
    } catch (const std::exception& problem) {
        sendMessage(PEL_MSG_ERROR, problem.what());
    }
    if (PELJTAG_FAILED(status)) sendStatusReply(status);
    if (reply_.size() > kKeptReply) reply_ = {};
    client_ = nullptr;
}

// Sends the reply itself when the call succeeds.
std::uint32_t Pel_Server::serve(remote::Request& request, ClientRecord& client) {
    if (!client.isThisMachine && !admission_.hasPassword() && !settings_.isOpen) {
        client.isDismissed = true;
        throw CallRefusal(kStrangerRefusal);
    }
    if (request.damaged) throw CallRefusal("Pel Server: damaged request.");
    const Command* const command = findCommand(request.name);
    if (!command) {
        // The name comes from the client, so only a limited part of it goes back in the message.
        constexpr std::size_t kLongestName = 1000;
        const std::string name(request.name.substr(0, kLongestName));
        throw CallRefusal("Pel Server - unknown api command: " + name + ".");
    }
    // The search needs client.sessions to be sorted.
    const bool isOwnSession = std::ranges::binary_search(client.sessions, session_);
    // Session 0 means none and suits only commands that need none. With any other number, another
    // client's session gets the same answer as one that doesn't exist.
    if (session_ == 0 ? command->needsSession : !isOwnSession) return PELJTAG_INVALID_HANDLE;

    // Holds until serve() returns, so it covers the engine call. A command without endsWithClient
    // runs to its end even if the client goes.
    const Port::WorkLimit limit([&] { return !command->endsWithClient || mayGoOn(); });
    EngineCall call(*command->function, session_, {serverMessageRouter, serverProgressCallback});
    if (!call.read(request.arguments, command->lengths,
                   client.sessions.empty() ? kMostOutputWithoutSession : kMostOutput)) {
        sendMessage(PEL_MSG_ERROR, describe(request.arguments.failure()));
        sendMessage(PEL_MSG_INFO, ("Current server command: " + std::string(command->name)).c_str());
        return PELJTAG_FAILURE;
    }
    // The arguments are read by now, and an exception from the check leaves before the engine is
    // called.
    if (command->check) command->check(call, *this);
    const std::uint32_t status = (call.*command->call)();
    // Comes before the return on failure, because a destroy is recorded whatever its status, while
    // a create counts only on success.
    keepSessions(command->name, call, status, client);
    if (PELJTAG_FAILED(status)) return status;

    reply_.beginAnswer(sequence_, session_, remote::PEL_PACKET_REPLY);
    reply_.u32(status);
    call.write(reply_);
    socket_.send(reply_.finish());
    return status;
}

void Pel_Server::keepSessions(std::string_view command, EngineCall& call, std::uint32_t status,
                              ClientRecord& client) {
    // The position, among the arguments of PelJtag_session_create, of the handle that the engine
    // gives back.
    constexpr std::size_t kNewHandle = 3;
    if (command == "PelJtag_session_create") {
        if (status == PELJTAG_SUCCESS) admission_.sessionBegan(client, call.number(kNewHandle));
    } else if (command == "PelJtag_session_destroy") {
        admission_.sessionEnded(client, session_);
        // A failed destroy gets here too, for instance with session 0, so where there is a
        // password only an admitted client may end the server.
        const bool mayEndServer = client.wasAdmitted || !admission_.hasPassword();
        if (settings_.exitsOnSessionEnd && mayEndServer) socket_.requestExit();
    }
}

// What a silent cable keeps waiting is given up, but each session has its share of the time.
void Pel_Server::clientClosed(ClientRecord& client) {
    constexpr std::chrono::milliseconds kCleanUp(1000);
    for (const std::uint32_t session : client.sessions) {
        // One second is divided evenly: with 4 sessions each has 250 ms. The loop body runs only
        // when there is a session, so the divisor isn't 0.
        const Port::WorkLimit limit(
            [end = Clock::now() + kCleanUp / client.sessions.size()] { return Clock::now() < end; });
        // Starts as something other than PELJTAG_LOCKED_ME, so that nothing is unlocked when the
        // question fails.
        std::uint32_t lock = PELJTAG_NOTARGET;
        PelJtag_target_getLockStatus(session, &lock);
        if (lock == PELJTAG_LOCKED_ME) PelJtag_target_unlock(session);
        PelJtag_target_close(session);
        PelJtag_session_destroy(session);
    }
    // Told only after the loop, which still walks client.sessions.
    admission_.clientLeft(client);
}

bool Pel_Server::admitSession(const char* password, const char* version) {
    // Needs client_, so this may be called only while a request is being served.
    const std::optional<std::string> refusal = admission_.refuse(*client_, password, version);
    if (refusal) sendMessage(PEL_MSG_ERROR, refusal->c_str());
    return !refusal;
}

bool Pel_Server::mayGoOn() {
    const Clock::time_point now = Clock::now();
    if (now >= endOfCall_) {
        sendMessage(PEL_MSG_ERROR,
                    "The server clocks and waits at most a minute in one call; ask for less at a time.\n");
        return false;
    }
    if (now < nextLook_) return true;
    // After the first look, the connection is looked at no more than once in 10 ms, however often
    // this is asked.
    nextLook_ = now + std::chrono::milliseconds(10);
    return !socket_.isClientGone();
}

void Pel_Server::sendMessage(std::uint32_t type, const char* text) {
    sendMessagePacket(session_, type, text);
}

void Pel_Server::sendMessagePacket(std::uint32_t session, std::uint32_t type, const char* text) {
    // A client can name any type for a message to itself.
    const bool isOtherKind = type == remote::PEL_PACKET_REPLY || type == remote::PEL_PACKET_PROGRESS;
    // Otherwise the client could take the text for its reply or a progress report: type 255, for
    // one, goes out as 32768.
    notice_.beginAnswer(sequence_, session, isOtherKind ? std::uint32_t{PEL_MSG_DEBUG} : type);
    // The closing zero is sent as part of the text; a null text is sent as no bytes at all.
    const std::size_t size = text ? std::strlen(text) + 1 : 0;
    notice_.borrowedBytes({reinterpret_cast<const std::uint8_t*>(text), size});
    socket_.send(notice_.finish());
}

void Pel_Server::sendProgress(std::uint32_t session, std::uint32_t total, std::uint32_t current,
                              std::uint32_t phase) {
    notice_.beginAnswer(sequence_, session, remote::PEL_PACKET_PROGRESS);
    for (const std::uint32_t value : {total, current, phase}) notice_.u32(value);
    socket_.send(notice_.finish());
}

void Pel_Server::sendStatusReply(std::uint32_t status) {
    reply_.beginAnswer(sequence_, session_, remote::PEL_PACKET_REPLY);
    reply_.u32(status);
    socket_.send(reply_.finish());
}

// What the foundation libraries say comes once for each session. Its client gets it once.
void Pel_Server::serverMessageRouter(std::uint32_t session, std::uint32_t type, const char* text) {
    if (!theServer) return;
    const ClientRecord* const client = theServer->client_;
    // Outside dispatch(), as in clientClosed(), client_ is null and the message goes to the socket
    // unfiltered.
    if (client && theServer->admission_.isOfAnother(session, *client)) return;
    theServer->sendMessagePacket(session, type, text);
}

std::uint32_t Pel_Server::serverProgressCallback(std::uint32_t session, std::uint32_t total,
                                                 std::uint32_t current, std::uint32_t phase) {
    constexpr std::uint32_t kGoOn = 1;
    if (theServer) theServer->sendProgress(session, total, current, phase);
    // Progress reports never stop a call; that is left to mayGoOn().
    return kGoOn;
}
