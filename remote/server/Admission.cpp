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
    if (hasPassword() && !(password && isSame(password_, password))) {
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
    for (const Owner& owner : owners_) {
        if (owner != Owner(client.host, client.port)) {
            return "Server is currently used by client: " + owner.first + ":" + owner.second +
                   "\nCannot open new session";
        }
    }
    return std::nullopt;
}

void Admission::sessionBegan(ClientRecord& client, std::uint32_t session) {
    const auto place = std::ranges::lower_bound(client.sessions, session);
    if (place == client.sessions.end() || *place != session) client.sessions.insert(place, session);
    client.wasAdmitted = true;
    owners_.emplace(client.host, client.port);
}

void Admission::sessionEnded(ClientRecord& client, std::uint32_t session) {
    std::erase(client.sessions, session);
    if (client.sessions.empty()) clientLeft(client);
}

void Admission::clientLeft(const ClientRecord& client) { owners_.erase({client.host, client.port}); }
