#pragma once

#include <atomic>
#include <deque>
#include <filesystem>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "platform/network/Socket.h"
#include "tests/board/cables/CableServer.h"
#include "tests/board/cables/ParallelPorts.h"
#include "tests/board/cables/SerialPlug.h"
#include "tests/board/cables/UsbPlug.h"

namespace board {

// Download cables that all lead to one board, and the port on this machine through which the stand-ins of any
// number of programs reach them. It serves them on a thread of its own. The USB bus has a device of somebody
// else, too, which must be left alone.
class CableBay {
public:
    // Whoever touches the board or a cable holds `boardMutex`. Throws std::runtime_error without a port.
    // `complain` hears, under that mutex, what a real cable would not have understood.
    CableBay(Board& board, std::mutex& boardMutex, const std::vector<CableOptions>& cables, Say complain);
    ~CableBay();

    // The variables that a program needs beside the stand-in.
    std::map<std::string, std::string> environment() const;

    // Returns when the cables have done all that was sent to them. Not while holding the mutex.
    void settle() const {
        if (serial_) serial_->settle();
    }

    // Of any cable, the USB and serial ones first, then the server, then the parallel ones.
    CableOptions& options(std::size_t index);
    // The USB and serial cables, in the order in which they were given.
    UsbFirmware& cable(std::size_t index) { return firmware_.at(index); }
    ParallelCable& parallelCable(std::size_t number) { return parallel_.cable(number); }
    // Null when there is none.
    CableServer* server() { return server_.get(); }

private:
    struct Client {
        platform::Socket socket;
        UsbPlug* plug = nullptr;
        UsbPlug::Handle handle = {};
    };

    void plugIn(Board& board, const CableOptions& options);
    void plugIntoUsb(Board& board, const CableOptions& options);
    void run();
    bool serve(Client& client);
    standin::Outcome answer(Client& client, const standin::Request& request);
    void listUsbDevices();
    standin::Outcome openUsb(Client& client, std::uint32_t address);
    void removeLocks() const;

    std::mutex& mutex_;
    Say complain_;
    std::deque<UsbFirmware> firmware_;
    std::deque<UsbPlug> usb_;
    std::unique_ptr<SerialPlug> serial_;
    ParallelPorts parallel_{complain_};
    std::unique_ptr<CableServer> server_;
    platform::ListeningSocket listener_;
    std::list<Client> clients_;
    Bytes data_, reply_;
    std::atomic<bool> isStopping_ = false;
    std::thread thread_;
};

// The variables that make a program load the stand-in of this path.
std::map<std::string, std::string> preloading(const std::filesystem::path& standIn);

}  // namespace board
