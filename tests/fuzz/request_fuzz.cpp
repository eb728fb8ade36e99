#include <cstdlib>
#include <memory>
#include <string>
#include <vector>

#include "engine/kbus/bus/PelKbus_BusList.h"
#include "engine/kbus/bus/PelKbus_QuorlTransaction.h"
#include "remote/protocol/RemoteFunction.h"
#include "remote/server/Pel_Server.h"
#include "tests/fuzz/formats.h"
#include "tests/support/TestFolder.h"
#include "tests/support/recorder/RecordedTarget.h"
#include "tests/support/remote/PacketText.h"

namespace {

constexpr std::uint32_t kSession = 0x5E55;  // stands for the session that the client has then
constexpr std::size_t kSessionPlace = 8;

// The master of two slaves that take everything and read as zeros. With it the requests of the slave bus get
// as far as the arrays that the server lends them.
class IdleMaster : public PelRT::PelKbus_QuorlTransaction {
public:
    IdleMaster() : PelKbus_QuorlTransaction({}, 2) {}

private:
    void runCommand(std::uint32_t, std::uint32_t, bool, PelRT::Pel_ByteBuffer& data,
                    std::uint32_t bitCount) override {
        data.init((bitCount + 7) / 8, 0, 0);
    }
};

// The server for one client, whose target takes everything. The client hears nothing.
class LonelyServer : private Pel_ServerSocketIF {
public:
    void serve(std::string packet) {
        if (client_.sessions.empty()) openSession();
        const std::string_view placeholder(reinterpret_cast<const char*>(&kSession), sizeof kSession);
        if (packet.find(placeholder) == kSessionPlace) {
            packet.replace(kSessionPlace, sizeof kSession,
                           reinterpret_cast<const char*>(&client_.sessions[0]), sizeof kSession);
        }
        dispatch(packet);
    }

private:
    void openSession() {
        cable_.isRecording = false;
        dispatch(request(1, 0, "PelJtag_session_create", 1u, "PELRT_SERVER_VERSION=12.1"));
        if (client_.sessions.empty()) std::abort();
        dispatch(request(1, client_.sessions[0], "PelJtag_target_open", "recorder", 0u, 1u,
                         cable_.argument().c_str()));
        // The buses that the seeds name, by a slave and by themselves.
        PelRT::PelKbus_BusList::addTransaction(client_.sessions[0], 0, 1, std::make_shared<IdleMaster>());
        PelRT::PelKbus_BusList::addTransaction(client_.sessions[0], 2, 2, std::make_shared<IdleMaster>());
    }
    void dispatch(const std::string& packet) {
        server_.dispatch({reinterpret_cast<const std::uint8_t*>(packet.data()), packet.size()}, client_);
    }
    void send(Parts) override {}
    void requestExit() override {}

    static ServerSettings settings(const platform::TestFolder& folder) {
        setenv("DOR_PEL_PLUGIN_PATH", recorderPath().c_str(), 1);
        ServerSettings settings;
        settings.outputFolder = folder.path();
        return settings;
    }

    platform::TestFolder folder_;
    RecordedTarget cable_;
    Pel_Server server_{settings(folder_), *this};
    ClientRecord client_;
};

// An argument of each kind, as a client would send it.
void write(remote::PacketWriter& packet, remote::Parameter parameter) {
    using enum remote::Parameter;
    constexpr std::uint8_t kData[32] = {0x12, 0x34, 0x56, 0x78}, kMap[] = {'l', 'e', 'd', 0, '1', 0};
    constexpr std::uint32_t kWords[] = {1, 2};
    switch (parameter) {
        case Value:
        case Progress:
        case Count:
        case BitCount:
        case Capacity:
        case Length:
        case ErrorStatus:
        case BitsOut:
        case DigitsOut:
            packet.u32(2);
            break;
        case CapacityU8:
            packet.u8(2);
            break;
        case Text:
            packet.text("name");
            break;
        case OptionalText:
            packet.text("ABCD1234");
            break;
        case CoreRef:
        case SlaveRef:
            for (const std::uint32_t field : {0u, 1u, 1u}) packet.u32(field);
            break;
        case Names:
            packet.u32(2);
            [[fallthrough]];
        case Texts:
            packet.text("fname=a");
            packet.text("b");
            break;
        case MapIn:
        case MapInOut:
            packet.bytes(kMap, remote::PEL_ARG_HASH_MAP);
            break;
        case Data:
        case BitsIn:
        case BitsInOut:
        case PatternsIn:
            packet.bytes(kData);
            break;
        case WordsIn:
        case WordsInOut:
            packet.words(kWords);
            break;
        default:
            break;
    }
}

}  // namespace

std::vector<std::string> requestSeeds() {
    std::vector<std::string> seeds;
    for (const remote::RemoteFunction& function : remote::kRemoteFunctions) {
        remote::PacketWriter packet;
        const bool needsSession = function.parameters[0] == remote::Parameter::Session;
        packet.beginRequest(1, needsSession ? kSession : 0, function.name);
        for (const remote::Parameter parameter : function.parameters) write(packet, parameter);
        seeds.push_back(joined(packet.finish()));
    }
    return seeds;
}

void readRequest(std::string_view bytes, const char*) {
    static LonelyServer server;
    server.serve(std::string(bytes));
}
