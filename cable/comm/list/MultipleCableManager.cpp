/*
 * Scans the sixteen USB ports through one DorComm object and joins the cables that answer with the
 * records of a comma-separated file. A scan opens a port, reads the serial number while the cable
 * is open, and closes it before the next port. Then merge() looks up each find by serial number
 * and host, takes over the record's names, and appends the records that no cable matched. The
 * lists hold plain pointers to cables made with new, so whoever owns a list must empty it with
 * deleteCableList(). Reading and saving share one line format, which parseRecord() and recordOf()
 * must keep in step.
 */
#include "cable/comm/list/MultipleCableManager.h"

#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <optional>
#include <set>
#include <sstream>

#include "cable/support/Messages.h"
#include "platform/files/FileContent.h"
#include "platform/files/FileReplacement.h"

namespace DorCommNS {
namespace {

constexpr int kPorts = 16;
constexpr int kLockWait = 3;  // seconds
constexpr std::uint64_t kLargestDatabase = 16 << 20;
constexpr char kRule[] = "=======================================================\n";
// A blank and not an empty text, because parseRecord() drops empty fields: from "A,,bench" it
// would take bench as the host.
constexpr char kLocalHost[] = " ";
constexpr char kHeading[] =
    "# Cable Database File\n"
    "# Format:\n"
    "# ESN,HostName,CableName1,CableName2...\n"
    "#  - Set HostName to ' ' (SPACE Character) if the cable is connected locally.\n";

// Nothing for a comment and for a line without fields.
std::optional<Cable> parseRecord(std::string line) {
    // Lines are split at '\n' alone, so a file with "\r\n" leaves a '\r' that would otherwise
    // become part of the last name.
    if (line.ends_with('\r')) line.pop_back();
    if (line.starts_with('#')) return std::nullopt;
    Cable cable;
    int count = 0;
    std::istringstream fields(line);
    for (std::string field; std::getline(fields, field, ',');) {
        // Empty fields don't advance the count, so "C,far,,spare" gives the host far and the
        // single name spare. A line of nothing but commas ends with count 0 and yields no record.
        if (field.empty()) continue;
        if (count == 0) cable.setESN(field.c_str());
        if (count == 1 && field != kLocalHost) cable.setHostName(field.c_str());
        if (count > 1) cable.addAlias(field.c_str());
        ++count;
    }
    return count > 0 ? std::optional(cable) : std::nullopt;
}

std::string recordOf(const Cable& cable) {
    std::string line =
        std::string(cable.getESN()) + ',' + (*cable.getHostName() ? cable.getHostName() : kLocalHost);
    for (const char* const alias : cable.getAliasList()) line += std::string(",") + alias;
    // A line end in a name would make a record of its rest.
    std::ranges::replace(line, '\n', ' ');
    return line + '\n';
}

// The records of a database file, for the length of a scope.
struct Database {
    // The result is dropped on purpose: when the file is missing or unreadable the list is just
    // empty, and callers go on as if no cable were known.
    explicit Database(const char* path) { MultipleCableManager::readCableList(path, &cables); }
    // A copy would hold the same pointers, and both destructors would delete them.
    Database(const Database&) = delete;
    ~Database() { MultipleCableManager::deleteCableList(&cables); }

    MultipleCableManager::CableList cables;
};

}  // namespace

MultipleCableManager::CableList* MultipleCableManager::enumerateCables(const char* serverName) {
    // The scan returns its own list, so cables_ is still untouched when nothing is found and the
    // earlier result can stay.
    const std::list<Cable> found = scan(orEmpty(serverName));
    if (!found.empty()) merge(found);
    return &cables_;
}

bool MultipleCableManager::openQuickly(int port, const char* serverName) {
    facade_.setCableOption("fast_open", "true");
    const bool isOpen =
        facade_.setCable("USB2", port, TamborNS::kDefaultSpeed, TamborNS::MODE_BS, true, serverName, false);
    // Switched off again whether or not the open succeeded, so that later opens through
    // getCommProxy() don't inherit it.
    facade_.setCableOption("fast_open", "false");
    return isOpen;
}

std::list<Cable> MultipleCableManager::scan(const char* serverName) {
    const auto report = [this](Callback::Status status, int done) {
        Callback record(status, done, kPorts);
        callCallbackFunction(record);
    };
    CABLE_MESSAGE.issueStatus("Enumerating cables. Please wait.\n");
    // Without this option the ports are taken to be filled from the first on, and the first one
    // that neither opens nor is locked ends the scan. With it, all sixteen are tried.
    const bool portsHaveGaps = isTrue(facade_.getCableOption("class_driver_enabled"));
    std::list<Cable> found;
    report(Callback::kStart, 0);
    for (int port = 0; port < kPorts; ++port) {
        report(Callback::kStep, port + 1);
        if (openQuickly(port, serverName)) {
            found.push_back(describeOpenCable(port, serverName));
            // The same facade_ serves the next port, so this cable is released first;
            // describeOpenCable() has to run before that.
            facade_.close(false);
        } else if (facade_.isAlreadyLocked()) {
            CABLE_MESSAGE.issueStatus("%s\n\n", kRule);
            // The 2 belongs to the text: port 0 is reported as usb21, port 1 as usb22.
            CABLE_MESSAGE.issueStatus("Cable is already locked in port usb2%d.\n", port + 1);
            CABLE_MESSAGE.issueStatus(kRule);
        } else if (!portsHaveGaps) {
            break;
        }
    }
    // Reports the full count even when the loop stopped early, so a progress display still reaches
    // its end.
    report(Callback::kEnd, kPorts);
    return found;
}

Cable MultipleCableManager::describeOpenCable(int port, const char* serverName) {
    Cable cable;
    cable.setPortNumber(port + 1);
    cable.setHostName(serverName);
    CABLE_MESSAGE.issueStatus(kRule);
    CABLE_MESSAGE.issueStatus("Found cable - > ");
    cable.setESN(facade_.getCableOption("electronic_sn"));
    if (*cable.getESN()) {
        CABLE_MESSAGE.issueStatus("ESN = %s.\n", cable.getESN());
        cable.addAlias("Not Named");
    } else {
        CABLE_MESSAGE.issueStatus("No ESN.\n");
        cable.setFlags(Cable::kWithoutSerialNumber);
        cable.addAlias("Legacy Cable");
    }
    CABLE_MESSAGE.issueStatus(kRule);
    return cable;
}

void MultipleCableManager::merge(const std::list<Cable>& found) {
    // Pointers into the list that an earlier enumerateCables() returned are invalid from here on.
    deleteCableList(&cables_);
    const Database database(databasePath_.c_str());
    std::set<const Cable*> answered;
    for (const Cable& cable : found) {
        // Cables without a serial number can't be told apart, so they are never looked up and keep
        // the name from the scan.
        const bool isKnowable = !(cable.getFlags() & Cable::kWithoutSerialNumber);
        const Cable* const record =
            isKnowable ? findCableFromList(cable.getESN(), cable.getHostName(), &database.cables) : nullptr;
        // May insert null for a cable without a record. That is harmless, as the database list
        // holds no null pointers.
        answered.insert(record);
        // Copies, because the records are deleted with `database` at the end of this function. The
        // record wins over the scan, including its spelling of the serial number; its port is
        // still 0, hence the next line.
        cables_.push_back(new Cable(record ? *record : cable));
        cables_.back()->setPortNumber(cable.getPortNumber());
    }
    for (const Cable* const record : database.cables) {
        if (answered.contains(record)) continue;
        cables_.push_back(new Cable(*record));
        cables_.back()->setFlags(record->getFlags() | Cable::kOnlyInDatabase);
        // The place in the list, counted from 1, and not a port that was seen: behind three cables
        // that answered, the first such record gets 4.
        cables_.back()->setPortNumber(static_cast<int>(cables_.size()));
    }
}

bool MultipleCableManager::blinkLED(bool on, int port, const char* esn, const char* serverName) {
    if (*orEmpty(esn)) facade_.setCableOption("electronic_sn", esn);
    if (!openQuickly(port, serverName)) return false;
    // The LED is set only if the lock is obtained within kLockWait; the close below runs in either
    // case.
    const bool isDone = facade_.lock(kLockWait) && facade_.setCableOption("blink_led", textOf(on));
    facade_.close(false);
    return isDone;
}

bool MultipleCableManager::setCallbackFunction(ProgressFunction function) {
    progress_.setFunction(function);
    return true;
}

bool MultipleCableManager::saveCableList(const CableList* cables) {
    if (!canAccess(databasePath_.c_str(), "w")) return false;
    std::string text = kHeading;
    for (const Cable* const cable : *cables) {
        if (cable->getFlags() & Cable::kWithoutSerialNumber) continue;
        const std::string record = recordOf(*cable);
        // A proper record has one comma before the host and one before each name, so two names
        // make three. A comma inside any field raises the count. Returning here leaves the old
        // file as it was, since nothing is written until the whole text is ready.
        if (std::cmp_not_equal(std::ranges::count(record, ','), 1 + cable->getAliasList().size())) {
            CABLE_MESSAGE.issueStatus("The cable database can't hold a name with a comma: %s", record);
            return false;
        }
        text += record;
    }
    if (platform::replaceFile(databasePath_, text)) return true;
    CABLE_MESSAGE.issueStatus("Error opening %s cdb file.\n", databasePath_);
    return false;
}

bool MultipleCableManager::readCableList(const char* path, CableList* cables) {
    if (!canAccess(path, "r")) return false;
    const std::optional<std::string> text = platform::fileContent(path, kLargestDatabase);
    if (!text) {
        CABLE_MESSAGE.issueStatus("Error opening cdb file for reading.\n");
        return false;
    }
    std::istringstream lines(*text);
    for (std::string line; std::getline(lines, line);) {
        if (const std::optional<Cable> cable = parseRecord(line)) cables->push_back(new Cable(*cable));
    }
    return true;
}

void MultipleCableManager::displayCableList(const CableList* cables, const char* title) {
    if (cables->empty()) return;
    const Port_MsgManData message = CABLE_MESSAGE;
    message.issueStatus("%s.\n", orEmpty(title));
    message.issueStatus("Number of cables =%d.\n", cables->size());
    for (const Cable* const cable : *cables) {
        message.issueStatus("Port =%2d,", cable->getPortNumber());
        message.issueStatus(" ESN = [%s],", cable->getESN());
        message.issueStatus(" Host = [%s],", cable->getHostName());
        message.issueStatus(" Flags = [0x%04X]", cable->getFlags());
        for (const char* const alias : cable->getAliasList()) message.issueStatus(", %s", alias);
        message.issueStatus("\n");
    }
}

void MultipleCableManager::deleteCableList(CableList* cables) {
    for (const Cable* const cable : *cables) delete cable;
    cables->clear();
}

// Ignores case and takes a null host as the empty one, which means this machine. The host is part
// of the key, so one serial number on two hosts is two records; among equal ones the first wins.
Cable* MultipleCableManager::findCableFromList(const char* esn, const char* host, const CableList* cables) {
    const auto found = std::ranges::find_if(*cables, [&](const Cable* cable) {
        return equalWithoutCase(cable->getESN(), orEmpty(esn)) &&
               equalWithoutCase(cable->getHostName(), orEmpty(host));
    });
    return found != cables->end() ? *found : nullptr;
}

void MultipleCableManager::getAlias(const char* path, const char* esn, const char* host, char* alias) {
    const Database database(path);
    const Cable* const cable = findCableFromList(esn, host, &database.cables);
    const std::list<const char*> aliases = cable ? cable->getAliasList() : std::list<const char*>();
    // Must copy before `database` goes, as the text belongs to its record. addAlias() has cut the
    // name to 255 characters, so at most 256 bytes are written with the zero.
    std::strcpy(alias, aliases.empty() ? "" : aliases.front());
}

bool MultipleCableManager::canAccess(const char* path, const char* mode) {
    if (!*orEmpty(path)) return false;
    const bool writes = std::string_view(orEmpty(mode)) == "w";
    // A missing file is no obstacle to writing, since saving creates it. Whether its folder exists
    // shows only when saveCableList() replaces the file.
    if (::access(path, F_OK) != 0) {
        if (!writes) CABLE_MESSAGE.issueStatus("CDB file not found.\n");
        return writes;
    }
    if (::access(path, writes ? W_OK : R_OK) == 0) return true;
    CABLE_MESSAGE.issueStatus("Cannot open %s for %s.\n", path, writes ? "writing" : "reading");
    return false;
}

}  // namespace DorCommNS
