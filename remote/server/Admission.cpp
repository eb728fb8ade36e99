/*
 * Checks a client's password, its version and, for a server with one client at a time, whether
 * another connection holds a session. The sessions are kept twice, in the client's own record and
 * in a map from session to owner, so sessionBegan() and sessionEnded() change both. clientLeft()
 * clears the map by means of the record.
 */
#include "remote/server/Admission.h"

#include <algorithm>
#include <cstring>
#include <string_view>

#include "foundation/portability/Release.h"

namespace {

constexpr unsigned kMostWrongPasswords = 5;

// Takes equally long however much of the given text is right.
bool isSame(std::string_view secret, std::string_view given) {
    std::size_t differences = secret.size() ^ given.size();
    for (std::size_t i = 0; i < given.size(); ++i) {
        differences |= static_cast<unsigned char>(secret[i % secret.size()] ^ given[i]);
    }
    return differences == 0;
}

}  // namespace

std::optional<std::string> Admission::refuse(ClientRecord& client, const char* password,
                                             const char* version) const {
    // The password comes first, so a client with a wrong one learns nothing about versions.
    if (hasPassword() && !(password && isSame(password_, password))) {
        // The fifth wrong password on a connection dismisses the client; a right one in between
        // doesn't reset the count.
        client.isDismissed = ++client.wrongPasswords >= kMostWrongPasswords;
        return "Server password is incorrect. Cannot open new session";
    }
    if (!version || !*version) {
        return "Client version 7.x is not supported, by server version" DORVEL_RELEASE
               ". Cannot open new session.";
    }
    if (std::strcmp(version, DORVEL_RELEASE) != 0) {
        return std::string("Client version '") + version +
               "' is not supported by Server version '" DORVEL_RELEASE "'. Cannot open new session";
    }
    if (isMultiClient_) return std::nullopt;
    // A client's own sessions don't stand in its way, so one connection may begin several.
    for (const auto& [session, owner] : sessions_) {
        if (owner != ownerOf(client)) {
            return "Server is currently used by client: " + owner.first + ":" + owner.second +
                   "\nCannot open new session";
        }
    }
    return std::nullopt;
}

void Admission::sessionBegan(ClientRecord& client, std::uint32_t session) {
    // Keeps the list ascending and without duplicates.
    const auto place = std::ranges::lower_bound(client.sessions, session);
    if (place == client.sessions.end() || *place != session) client.sessions.insert(place, session);
    client.wasAdmitted = true;
    sessions_[session] = ownerOf(client);
}

void Admission::sessionEnded(ClientRecord& client, std::uint32_t session) {
    std::erase(client.sessions, session);
    sessions_.erase(session);
}

void Admission::clientLeft(const ClientRecord& client) {
    for (const std::uint32_t session : client.sessions) sessions_.erase(session);
}

// False as well for a session that nobody has.
bool Admission::isOfAnother(std::uint32_t session, const ClientRecord& client) const {
    const auto found = sessions_.find(session);
    return found != sessions_.end() && found->second != ownerOf(client);
}
