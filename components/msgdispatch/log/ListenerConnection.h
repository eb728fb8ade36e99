#pragma once

#include <string>

#include "components/msgdispatch/OutsideComponents.h"
#include "foundation/portability/components/CommonI_IRefCount.h"
#include "foundation/portability/text/Port_String.h"

// Forwards messages to a listener, on another port or machine, while it is on. Messages are dropped where the
// installation has no sender for them.
class ListenerConnection {
public:
    // What is set behind the first forwarded message comes too late.
    void turnOn(bool on) { isOn_ = on; }
    void setPort(std::uint32_t port) { port_ = port; }
    void setHost(const char* host) { host_ = host; }

    bool isOn() const { return isOn_; }
    void send(const std::string& element);
    void close();

private:
    void open();

    bool isOn_ = false;
    std::uint32_t port_ = 0;
    Port::StringBase<char> host_ = "localhost";
    CommonI::RefCountPtr<UtilI::IMessageSender> sender_;
    CommonI::RefCountPtr<UtilI::IMessageChannel> channel_;
};
