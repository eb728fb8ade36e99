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
    // Where the files go that clients have targets write.
    std::string outputFolder = ".";
};

inline constexpr char kServerTemplate[] =
    "pel_server [-port <portnumber>] [-password <password>] [-l <logfile>] [--exit_on_session_end] "
    "[--multiclient] [--intstyle  kem | zorun | silent ]";

// Puts the switches into the case that the template has; what they are given stays as it was typed.
void lowerSwitches(int argc, char** argv);

// Throws std::runtime_error when a value can't be used.
ServerSettings readServerOptions(const UT_CMDARGS& commandLine);

// Takes the password out of the words, which every user of the machine can list.
void hidePassword(int argc, char** argv);
