#include <thread>

#include "engine/api/PelFpga.h"
#include "engine/api/PelKbus.h"
#include "engine/api/PelKnob.h"
#include "platform/network/Socket.h"
#include "platform/process/DynamicLibrary.h"
#include "tests/fuzz/formats.h"
#include "tests/support/remote/PacketText.h"

namespace {

using platform::DynamicLibrary;
using platform::kNoTimeout;

std::span<const std::uint8_t> asBytes(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

// Answers a request for a session, then any request with the same bytes as if they were for it, and hangs up.
void serveOnce(platform::ListeningSocket& listener, std::string answer) {
    platform::Socket client = listener.accept(kNoTimeout);
    const auto sequence = [&] {
        std::uint32_t head[2] = {};
        client.receive(head, sizeof head, kNoTimeout);
        std::string rest(head[0] - sizeof head, 0);
        client.receive(rest.data(), rest.size(), kNoTimeout);
        return head[1];
    };
    remote::PacketWriter packet;
    packet.beginAnswer(sequence(), 0, remote::PEL_PACKET_REPLY);
    packet.u32(0);
    packet.u32(1);
    const std::string session = joined(packet.finish());
    client.send(session.data(), session.size(), kNoTimeout);

    const std::uint32_t number = sequence();
    std::uint32_t size = 8;
    for (std::size_t at = 0; size >= 8 && at + 8 <= answer.size(); at += size) {
        answer.copy(reinterpret_cast<char*>(&size), sizeof size, at);
        answer.replace(at + 4, 4, reinterpret_cast<const char*>(&number), 4);
    }
    client.send(answer.data(), answer.size(), kNoTimeout);
    client.finishSending();
}

// The client libraries export the engine's names, so the program doesn't link them.
struct ClientLibraries {
    DynamicLibrary jtag = DynamicLibrary::load(DORVEL_LIBRARIES "/libPelJtagClient.so");
    DynamicLibrary fpga = DynamicLibrary::load(DORVEL_LIBRARIES "/libPelFpgaClient.so");
    DynamicLibrary knob = DynamicLibrary::load(DORVEL_LIBRARIES "/libPelKnobClient.so");
    DynamicLibrary kbus = DynamicLibrary::load(DORVEL_LIBRARIES "/libPelKbusClient.so");
};

void ignoreMessage(std::uint32_t, std::uint32_t, const char*) {}
std::uint32_t ignoreProgress(std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t) { return 1; }

void look(const ClientLibraries& client, std::uint32_t session) {
    char name[4], bypass[2];
    std::uint32_t length = 0;
    client.jtag.function<decltype(PelJtag_db_lookupDevice)>("PelJtag_db_lookupDevice")(
        session, "", name, sizeof name, &length, bypass, sizeof bypass);
}

void configure(const ClientLibraries& client, std::uint32_t session) {
    std::uint32_t result = 0;
    client.fpga.function<decltype(PelFpga_configureDevice)>("PelFpga_configureDevice")(
        session, 0, "bit", 0, nullptr, 0, &result, ignoreProgress);
}

void measure(const ClientLibraries& client, std::uint32_t session) {
    const std::uint32_t addresses[3] = {}, modes[3] = {};
    std::uint32_t data[3] = {};
    client.fpga.function<decltype(PelFpga_runSysMonCommandSequence)>("PelFpga_runSysMonCommandSequence")(
        session, 0, addresses, data, modes, 3);
}

void readSignals(const ClientLibraries& client, std::uint32_t session) {
    const PEL_CORE_REF core{};
    auto map = client.jtag.function<decltype(PelContainer_hashmapCStr_new)>("PelContainer_hashmapCStr_new")();
    client.knob.function<decltype(PelKnob_readValues)>("PelKnob_readValues")(session, &core, &map);
    client.jtag.function<decltype(PelContainer_hashmapCStr_delete)>("PelContainer_hashmapCStr_delete")(map);
}

void readWords(const ClientLibraries& client, std::uint32_t session) {
    const PEL_SLAVE_REF slave{};
    char text[5];
    client.kbus.function<decltype(PelKbus_read)>("PelKbus_read")(session, &slave, 0, 1, text);
}

void listChoices(const ClientLibraries& client, std::uint32_t session) {
    const PEL_SLAVE_REF slave{};
    auto map = client.jtag.function<decltype(PelContainer_hashmapCStr_new)>("PelContainer_hashmapCStr_new")();
    auto list = client.jtag.function<decltype(PelContainer_vectorCStr_new)>("PelContainer_vectorCStr_new")();
    client.kbus.function<decltype(PelKbus_getParameterChoices)>("PelKbus_getParameterChoices")(
        session, &slave, &map, &list);
    client.jtag.function<decltype(PelContainer_vectorCStr_delete)>("PelContainer_vectorCStr_delete")(list);
    client.jtag.function<decltype(PelContainer_hashmapCStr_delete)>("PelContainer_hashmapCStr_delete")(map);
}

constexpr void (*kCalls[])(const ClientLibraries&, std::uint32_t) = {look,        configure, measure,
                                                                     readSignals, readWords, listChoices};

}  // namespace

// What a server sends for each of the calls. Clients ignore the session of an answer, so that it can number
// them.
std::vector<std::string> replySeeds() {
    remote::PacketWriter packet;
    const auto reply = [&](std::uint32_t call) {
        packet.beginAnswer(0, call, remote::PEL_PACKET_REPLY);
        packet.u32(0);
    };
    reply(0);
    packet.bytes(asBytes("name"));
    packet.u32(6);
    packet.bytes(asBytes("11"));
    const std::string found = joined(packet.finish());

    packet.beginAnswer(0, 1, PEL_MSG_INFO);
    packet.text("message");
    std::string configured = joined(packet.finish());
    packet.beginAnswer(0, 1, remote::PEL_PACKET_PROGRESS);
    for (const std::uint32_t value : {3, 2, 1}) packet.u32(value);
    configured += joined(packet.finish());
    reply(1);
    packet.u32(1);
    configured += joined(packet.finish());

    const std::uint32_t data[] = {1, 2, 3};
    reply(2);
    packet.words(data);
    const std::string measured = joined(packet.finish());

    reply(3);
    packet.bytes(asBytes({"a\0001\0b\0002\0", 8}), remote::PEL_ARG_HASH_MAP);
    const std::string signals = joined(packet.finish());

    reply(4);
    packet.bytes(asBytes({"ABCD", 5}));
    const std::string words = joined(packet.finish());

    reply(5);
    packet.bytes(asBytes({"On\0Off", 7}), remote::PEL_ARG_VECTOR);
    return {found, configured, measured, signals, words, joined(packet.finish())};
}

void readReply(std::string_view bytes, const char*) {
    static const ClientLibraries& client = *new ClientLibraries;
    static auto listener = platform::ListeningSocket::open(0, platform::ListeningSocket::Peers::ThisMachine);
    const std::string port = "port=" + std::to_string(listener.port());
    const char* const arguments[] = {port.c_str()};
    std::thread server([&] { serveOnce(listener, std::string(bytes)); });
    std::uint32_t session = 0;
    client.jtag.function<decltype(PelJtag_session_create)>("PelJtag_session_create")(ignoreMessage, 1,
                                                                                     arguments, &session);
    const std::size_t call = bytes.size() > 8 ? static_cast<std::uint8_t>(bytes[8]) : 0;
    kCalls[call % std::size(kCalls)](client, session);
    server.join();
}
