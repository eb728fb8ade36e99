#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

// One connection of a client, from its beginning to its end.
struct ClientRecord {
    std::string host;  // dotted address
    std::string port;  // the client's own, in decimal
    bool isThisMachine = true;
    std::vector<std::uint32_t> sessions;  // that were created over this connection, in ascending order
    bool wasAdmitted = false;
    unsigned wrongPasswords = 0;
    // Gets the answer to its request and no further one.
    bool isDismissed = false;
};

// Decides who may begin a session, and remembers who has one.
class Admission {
public:
    Admission(std::string password, bool isMultiClient)
        : password_(std::move(password)), isMultiClient_(isMultiClient) {}

    // Why the client may not begin a session; nothing when it may. Either text is null when it didn't send
    // one.
    std::optional<std::string> refuse(ClientRecord& client, const char* password, const char* version) const;

    void sessionBegan(ClientRecord& client, std::uint32_t session);
    void sessionEnded(ClientRecord& client, std::uint32_t session);
    void clientLeft(const ClientRecord& client);
    bool isOfAnother(std::uint32_t session, const ClientRecord& client) const;

    bool hasPassword() const { return !password_.empty(); }

private:
    using Owner = std::pair<std::string, std::string>;  // host and port: two connections are two clients

    static Owner ownerOf(const ClientRecord& client) { return {client.host, client.port}; }

    std::string password_;
    bool isMultiClient_;
    std::map<std::uint32_t, Owner> sessions_;
};
