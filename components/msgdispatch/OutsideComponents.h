#pragma once

#include "foundation/portability/components/CitI_IInterface.h"
#include "foundation/portability/text/Port_String.h"

// Components that an installation may have besides the system's own. Each library is looked up by its name
// when it is needed.
namespace UtilI {

// Takes messages, each as the XML element that stands in the message log, to a listener.
class DORVEL_API IMessageChannel : public CitI::IInterface {
public:
    static constexpr Port::DUID InterfaceId{"{DB1580CA-F54D-4F08-B179-9C19DA379A3E}"};

    virtual void send(const Port::StringBase<char>& element) = 0;
};

// Connects to the listener; the same component also has the channel. In the library "libDipcSender".
class DORVEL_API IMessageSender : public CitI::IInterface {
public:
    static constexpr Port::DUID InterfaceId{"{D2020D84-EF7C-466B-B772-7A77514BE607}"};
    static constexpr Port::DUID ClassId{"{1CDA53E9-1361-48D5-A45E-A44F42D8BEF6}"};

    virtual void setPort(std::uint32_t port) = 0;
    virtual void setHost(const Port::StringBase<char>& host) = 0;
    virtual void start() = 0;
};

// Takes the texts of IMessageDispatcher::controlMessageProcessing. In the library "libSharedServices".
class DORVEL_API ISharedServices : public CitI::IInterface {
public:
    static constexpr Port::DUID InterfaceId{"{BF2CF11A-4F17-4851-BF24-A31DA3BA1E61}"};
    static constexpr Port::DUID ClassId{"{ED59281D-36F1-4476-A649-294B5DBA7AE9}"};

    virtual int control(const Port::StringBase<char>& text) = 0;  // 1 when it has been done
};

}  // namespace UtilI
