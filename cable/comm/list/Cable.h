#pragma once

#include <list>
#include <string>
#include <string_view>

#include "cable/support/Settings.h"
#include "platform/Export.h"

namespace DorCommNS {

// A USB cable in a list of cables. Texts that are too long for the database file are cut.
class DORVEL_API Cable {
public:
    enum Flag : unsigned {
        kWithoutSerialNumber = 1,
        kOnlyInDatabase = 4,  // no cable has answered for it
    };
    static constexpr std::size_t kLongestName = 31, kLongestAlias = 255;

    // The first port is 1.
    int getPortNumber() const { return portNumber_; }
    void setPortNumber(int number) { portNumber_ = number; }
    // The host of its cable server; empty for a cable of this machine.
    const char* getHostName() const { return hostName_.c_str(); }
    void setHostName(const char* name) { hostName_ = cut(name, kLongestName); }
    // The electronic serial number.
    const char* getESN() const { return serialNumber_.c_str(); }
    void setESN(const char* number) { serialNumber_ = cut(number, kLongestName); }
    // A sum of the values of Flag.
    unsigned getFlags() const { return flags_; }
    void setFlags(unsigned flags) { flags_ = flags; }

    // The names that users gave it; the texts belong to the record.
    void addAlias(const char* alias) { aliases_.push_back(cut(alias, kLongestAlias)); }
    std::list<const char*> getAliasList() const {
        std::list<const char*> texts;
        for (const std::string& alias : aliases_) texts.push_back(alias.c_str());
        return texts;
    }

private:
    static std::string cut(const char* text, std::size_t most) {
        return std::string(std::string_view(orEmpty(text)).substr(0, most));
    }

    int portNumber_ = 0;
    std::string hostName_, serialNumber_;
    std::list<std::string> aliases_;
    unsigned flags_ = 0;
};

}  // namespace DorCommNS
