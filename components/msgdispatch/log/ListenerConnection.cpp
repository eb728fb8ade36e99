/*
 * Hands message elements to a sender component, which the first send creates, configures and
 * starts; a port or host set later doesn't reach it until close has dropped it.
 */
#include "components/msgdispatch/log/ListenerConnection.h"

#include "foundation/portability/components/CitP_Factory.h"

void ListenerConnection::send(const std::string& element) {
    // Without an installed sender this stays null, and each send tries again.
    if (!sender_) open();
    if (channel_) channel_->send(element);
}

void ListenerConnection::open() {
    CitP::Factory::LoadLibraryFactory("libDipcSender", CitP::Factory::Optional);
    sender_ = CitP::Factory::CreateInstanceRef(UtilI::IMessageSender::ClassId).query<UtilI::IMessageSender>();
    if (!sender_) return;
    sender_->setPort(port_);
    sender_->setHost(host_);
    sender_->start();
    channel_ = sender_.query<UtilI::IMessageChannel>();
}

void ListenerConnection::close() {
    isOn_ = false;
    channel_ = {};
    sender_ = {};
}
