#pragma once

#include <list>
#include <string>

#include "cable/comm/DorComm.h"
#include "cable/comm/list/Cable.h"
#include "platform/Export.h"

namespace DorCommNS {

// Finds the USB cables of a host, and their names in a database file. That has a line for each cable, and
// comments that begin with '#':
//
//     00000012345601, ,bench,left board
//
// These are its serial number, the host of its cable server or a blank, and any number of names.
class DORVEL_API MultipleCableManager {
public:
    using CableList = std::list<Cable*>;

    MultipleCableManager() = default;
    ~MultipleCableManager() { deleteCableList(&cables_); }

    // Looks for the cables of a cable server, or of this machine when the name is null or empty. The list has
    // those that answer, in the order of their ports, and behind them those that only the database knows.
    // Cables that another client keeps locked are left out, and when none answers the list stays as it was.
    // It belongs to this object.
    CableList* enumerateCables(const char* serverName);

    // Makes the LED of one cable blink or stop: of that with the serial number `esn`, or else of that at the
    // port, from 0 on.
    bool blinkLED(bool on, int port, const char* esn, const char* serverName);

    void setCDBFileName(const char* path) { databasePath_ = orEmpty(path); }
    // The object through which this one reaches the cables, and which it keeps.
    DorComm* getCommProxy() { return &facade_; }
    bool setCallbackFunction(ProgressFunction function);
    bool callCallbackFunction(Callback& record) { return progress_.callFunction(record); }

    // Replaces the database file, whole or not at all, by the cables that have a serial number. Refuses a
    // name with a comma, which would come back as two.
    bool saveCableList(const CableList* cables);

    // Appends the records of a database file, which the caller frees with deleteCableList().
    static bool readCableList(const char* path, CableList* cables);
    static void displayCableList(const CableList* cables, const char* title);
    static void deleteCableList(CableList* cables);
    // The record stays in the list; null when there is none of this serial number and host.
    static Cable* findCableFromList(const char* esn, const char* host, const CableList* cables);
    // The first name of a cable, or an empty text. `alias` has room for Cable::kLongestAlias and a zero.
    static void getAlias(const char* path, const char* esn, const char* host, char* alias);
    // Whether the file can be written, if the mode is "w", or else read. When it can't, a message says why.
    static bool canAccess(const char* path, const char* mode);

private:
    bool openQuickly(int port, const char* serverName);
    std::list<Cable> scan(const char* serverName);
    Cable describeOpenCable(int port, const char* serverName);
    void merge(const std::list<Cable>& found);

    CableList cables_;
    DorComm facade_;
    std::string databasePath_;
    CallbackFunction progress_;
};

}  // namespace DorCommNS
