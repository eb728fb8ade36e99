#pragma once

#include <string>

#include "cable/support/Streamable.h"
#include "platform/Export.h"

namespace DorCommNS {

// One connection: which port, which cable, how fast. A text that was never set is null; one that is answered
// belongs to the record.
class DORVEL_API CableInfo final : public Streamable {
public:
    enum CableType {
        CABLE_NONE,
        CABLE_USB,
        CABLE_COM,
        CABLE_LPT,
        CABLE_NULL,
        CABLE_SVF,  // or DSVF
        CABLE_STAPL,
        CABLE_USB2,
        CABLE_USB2_EMBEDDED,
        CABLE_USB2_SECOND_GENERATION,
    };
    enum Flag : unsigned { kHighSpeed = 1, kNeedsUpdate = 2, kEmbedded = 4, kSecondGeneration = 8 };

    // "USB2", "USB", "COM", "LPT", "NULL" or the name of an output file.
    const char* getPortName() const { return portName_.getString(); }
    void setPortName(const char* name) { portName_.setString(name); }
    // The first port is 0; the number is -1 until it is set.
    int getPortNumber() const { return portNumber_; }
    void setPortNumber(int number) { portNumber_ = number; }
    // The frequency of TCK in hertz.
    int getPortSpeed() const { return portSpeed_; }
    void setPortSpeed(int speed) { portSpeed_ = speed; }
    const char* getCableName() const { return cableName_.getString(); }
    void setCableName(const char* name) { cableName_.setString(name); }
    // The electronic serial number.
    const char* getESN() const { return serialNumber_.getString(); }
    void setESN(const char* number) { serialNumber_.setString(number); }
    const char* getAlias() const { return alias_.getString(); }
    void setAlias(const char* alias) { alias_.setString(alias); }
    const char* getServerName() const { return serverName_.getString(); }
    void setServerName(const char* name) { serverName_.setString(name); }
    // A sum of the values of Flag.
    unsigned getFlags() const { return flags_; }
    void setFlags(unsigned flags) { flags_ = flags; }

    CableType getCableType() const;
    const char* getDisplayCableName() const { return getCableName(); }
    // The port's name with its number as users count, from 1 on: port 0 of "USB2" is "USB21". This text and
    // the next one are valid until the same function is called again.
    const char* getDisplayPortName();
    const char* getCableNameWithoutSpace();

    // The speed as "6000000" and as "6 MHz". Null, with a message, for a speed that no cable has.
    const char* getSpeedString() const { return getSpeedString(portSpeed_); }
    const char* getDisplaySpeedString() const { return getDisplaySpeedString(portSpeed_); }
    static const char* getSpeedString(int speed);
    static const char* getDisplaySpeedString(int speed);
    // The speed that one of these texts stands for; -1, with a message, for any other text.
    static int getSpeedNumber(const char* text);

    // Both take blanks, tabs and line ends out of the text itself, and return it.
    static char* getCableNameWithoutSpace(char* text) { return removeSpace(text); }
    static char* removeSpace(char* text);

    // The kind and the number of the port that has a name such as "LPT2" or "/dev/parport1": "LPT" and 1.
    // Null and -1 when it is no port's name.
    static const char* getPortGenericName(const char* name);
    static int getPortNumber(const char* name);

    // Shows the record in status messages.
    void dump();

    // Only port name, port number, speed and cable name go through the stream.
    void readStream(std::istream& in) override;
    void writeStream(std::ostream& out) const override;

private:
    int portNumber_ = -1;
    int portSpeed_ = 0;
    NetString portName_, cableName_, serialNumber_, alias_, serverName_;
    std::string nameWithoutSpace_, displayPortName_;
    unsigned flags_ = 0;
};

}  // namespace DorCommNS
