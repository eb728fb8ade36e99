#pragma once

#include <chrono>
#include <cstdint>
#include <string>

#include "remote/protocol/Packet.h"

class UT_CMDARGS;

// What the command line and the environment ask of the server.
struct ServerSettings {
    std::uint16_t port = remote::kUsualPort;
    std::string password;  // empty: clients need none
    std::string logFile;   // empty: the server shows its notes on the standard output
    bool isMultiClient = false;
    bool exitsOnSessionEnd = false;
    // Serves other machines also without a password.
    bool isOpen = false;
    // How long a client may stall in the middle of a request, or with an answer to take.
    std::chrono::milliseconds patience = std::chrono::seconds(30);
    // How long one call may clock or wait, while all other clients wait for it.
    std::chrono::milliseconds longestWork = std::chrono::seconds(60);
    // How long a call goes on although its client has left: he may have closed only his sending side, and
    // wait for the reply.
    std::chrono::milliseconds shortCall = std::chrono::seconds(1);
    // Where the files go that clients have targets write.
    std::string outputFolder = ".";
};

inline constexpr char kServerTemplate[] =
    "pel_server [-port <portnumber>] [-password <password>] [-l <logfile>] [--exit_on_session_end] "
    "[--multiclient] [--intstyle  kem | zorun | silent ]";

// Puts the switches into the case that the template has; what they are given stays as it was typed.
void lowerSwitches(int argc, char** argv);

// Takes the password out of the words, which every user of the machine can list, and in which one that begins
// with '-' would count as a switch. Stars stay in its place.
std::string takePassword(int argc, char** argv);

// `password` is what was taken out before. Throws std::runtime_error when a value can't be used.
ServerSettings readServerOptions(const UT_CMDARGS& commandLine, const std::string& password);
