#pragma once

#include <string>

#include "platform/Export.h"
#include "platform/process/SharedUnits.h"

namespace DorCommNS {

// Keeps the programs of a user off each other at one cable port: as its lock (SHARE), or as the count of its
// clients (COUNT). Nothing waits, and what a program holds is free again when it ends, however it does.
class DORVEL_API Access {
public:
    enum ACCESS_TYPE { SHARE, COUNT };
    static constexpr int kMostClients = 5;

    Access(int id, ACCESS_TYPE kind);
    // Gives a lock back, but leaves a client counted.
    ~Access();

    // The id of a port for the constructor. Ports are "LPT", "USB", "USB2" and "COM" with their numbers; all
    // other names share one id.
    static int generatePortId(const char* portName, int port, ACCESS_TYPE kind);

    // Why the system keeps neither a lock nor a count for this port; empty when it does.
    std::string failure() const;

    // Takes the lock. False when another has it, and when this object has it already, which then keeps it.
    bool lock();
    // Gives the lock back. False when this object doesn't have it.
    bool unlock();

    // A client joins. False when there are too many; it isn't counted then.
    bool decCount();
    // A client leaves. Answers the places that are free then, kMostClients when it was the last; 0, with a
    // message, when there was none.
    int incCount();
    // The number of clients.
    int getNormalizedCount();

private:
    platform::SharedUnits units_;
    bool isLocked_ = false;
    ACCESS_TYPE kind_;
};

}  // namespace DorCommNS
