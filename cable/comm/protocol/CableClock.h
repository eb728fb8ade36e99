#pragma once

#include <list>
#include <map>
#include <optional>
#include <string>

#include "cable/ports/JtpPeripheral.h"
#include "platform/Export.h"

namespace DorCommNS {

// The speeds of a cable in hertz, each with the code that sets its clock to it.
class DORVEL_API CableClock {
public:
    // The environment variable may name a code that is taken whatever speed is asked for.
    explicit CableClock(const char* codeSetting) : codeSetting_(codeSetting) {}

    // Reads the list of pel_jtpapi.acd whose key is `family` and this revision. Where there is none,
    // `onUnknown` says so and the default revision's list is taken. False, with a message, when that is
    // missing too.
    bool load(const std::string& family, int revision, int defaultRevision, void (*onUnknown)());

    // Sets the clock of a cable that is being opened, and says so. Answers the speed that it has then;
    // nothing, with the ErrorCode, when it can't be had.
    std::optional<int> start(JtpPeripheral& peripheral, int speed, const std::string& cableName);
    // Sets the clock of an open cable, which keeps its `current` speed when the new one can't be had. Answers
    // the new speed, or nothing.
    std::optional<int> change(JtpPeripheral& peripheral, int speed, int current,
                              const std::string& cableName);

    // The code for a speed. Nothing, with a message, for a speed that isn't in the list.
    std::optional<int> codeOf(int speed, const std::string& cableName) const;
    // The highest speed that isn't above this one, or else the lowest; 0 without a list.
    int nearest(int speed) const;
    // Does what Communications::getSpeedTable() promises.
    bool list(std::list<int>& speeds, int maxSpeed) const;

private:
    int overridden(int speed) const;

    const char* codeSetting_;
    std::map<int, int> codes_;
};

}  // namespace DorCommNS
