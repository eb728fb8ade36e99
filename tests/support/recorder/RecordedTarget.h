#pragma once

#include <cstdint>
#include <cstdlib>
#include <functional>
#include <map>
#include <string>
#include <vector>

// The recording plug-in stands in for a cable in tests of the engine and of what builds on it. It offers the
// target type "recorder"; a test that opens it with RecordedTarget::argument() sees each call that the engine
// makes, and plays the chain:
//
//     setenv("DOR_PEL_PLUGIN_PATH", recorderPath().c_str(), 1);
//     RecordedTarget cable;
//     cable.onShift = [](const RecordedShift& shift) { … shift.tdo … };
//     const std::string argument = cable.argument();  // one of the arguments of PelJtag_target_open
//
// Opened without that argument it plays two devices whose registers give back what is shifted in.

struct RecordedShift {
    std::string operation;  // "shiftDeviceDR", "readChainIR", …
    std::uint32_t device;   // 0 for shifts through the whole chain
    std::uint32_t bitCount;
    std::uint32_t exitState;
    std::vector<std::uint8_t> tdi;  // what is shifted in, also where the engine gives only a constant
    std::uint8_t* tdo;              // where the answer goes; null for writes
    const std::uint8_t* tdiMask;    // these two only where it both writes and reads
    const std::uint8_t* tdoMask;

    bool isIR() const { return operation.ends_with("IR"); }
};

class RecordedTarget {
public:
    bool isRecording = true;
    // "setPin(2, 1)", "writeDeviceDR(0, 12 bits, tdi 0fff, exit 1)"; texts stand as they are.
    std::vector<std::string> calls;
    // Statuses of operations that shall not succeed, by name.
    std::map<std::string, std::uint32_t> statuses;

    // The devices that a scan finds, and what the engine has set since.
    std::vector<std::uint32_t> idcodes = {0x01619321, 0x042F0321};
    std::vector<std::uint32_t> irLengths = {0, 0};
    std::map<std::string, std::string> options;
    std::uint32_t targetFlags = 0;

    // Answers a shift; without it TDO is TDI.
    std::function<void(const RecordedShift&)> onShift;
    // Answers isConnected(); without it the target is connected.
    std::function<bool()> onQuestion;

    std::string argument() const {
        return "recorder=" + std::to_string(reinterpret_cast<std::uintptr_t>(this));
    }
};

// The folder to name in DOR_PEL_PLUGIN_PATH.
inline std::string recorderPath() { return std::string(std::getenv("DORVEL")) + "/../recorder"; }
