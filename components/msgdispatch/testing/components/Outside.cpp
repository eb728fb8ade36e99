/*
 * Registers two small components with the factory when the library's entry is called. Sender makes
 * a file of a message channel: start() writes the port as its first line and send() appends to it,
 * so host and port have to be set before start(). Services answers a control text with a number.
 */
#include <cstdint>
#include <fstream>

#include "components/msgdispatch/OutsideComponents.h"
#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/components/CitP_TFactory.h"

namespace {

// "Sends" to the file that is given as the host.
class Sender final : public CommonI::TComponent<UtilI::IMessageSender, UtilI::IMessageChannel> {
public:
    static constexpr Port::DUID ClassId = UtilI::IMessageSender::ClassId;

    void setPort(std::uint32_t port) override { port_ = port; }
    void setHost(const Port::StringBase<char>& host) override { host_ = host; }
    // Opening without app empties the file, so nothing of an earlier start remains.
    void start() override { std::ofstream(host_.c_str()) << "port " << port_ << '\n'; }
    void send(const Port::StringBase<char>& element) override {
        std::ofstream(host_.c_str(), std::ios::app) << element;
    }

private:
    std::uint32_t port_ = 0;
    Port::StringBase<char> host_;
};

class Services final : public CommonI::TComponent<UtilI::ISharedServices> {
public:
    int control(const Port::StringBase<char>& text) override { return text == "do it" ? 1 : 0; }
};

}  // namespace

extern "C" DORVEL_API std::uint64_t InstFactoryEntry() {
    CitP::TFactory<Sender>::Register();
    CitP::TFactory<Services>::Register();
    return 1;
}
