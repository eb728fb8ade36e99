#include <gmock/gmock.h>

#include <cstdlib>

#include "cable/support/transport/DataBuffer.h"
#include "cable/support/transport/TamborPortMux.h"
#include "cable/support/transport/TamborSmokeMgr.h"
#include "tests/support/TestConsole.h"
#include "tests/support/TestFolder.h"

namespace DorCommNS {
namespace {

using namespace std::chrono_literals;
using namespace std::string_literals;

constexpr std::int32_t kServer = 0;
const std::string kFramedValues = "\x04\x03\x02\x01\x01\0\0\0\0\x03\0\0\0abc"s;

void writeValues(auto& out) {
    out.writeInt(0x01020304);
    out.writeBool(true);
    out.writeString(nullptr);
    out.writeString("abc");
}

class Transports : public ::testing::Test {
protected:
    void SetUp() override {
        ::setenv("XDG_RUNTIME_DIR", folder_.path().c_str(), 1);
        ::setenv("DOR_TAMBOR_ENV_CABLE_SERVER_BIND_ADDRESS", "127.0.0.1", 1);
        ASSERT_TRUE(server_.initialize());
    }

    const TestConsole console_;
    const platform::TestFolder folder_;
    TamborSocket server_{kServer, nullptr, 0};
};

TEST(DataBuffer, FramesValuesAndGivesThemBack) {
    DataBuffer buffer(4);
    writeValues(buffer);
    EXPECT_EQ(std::string(buffer.getBuffer(), buffer.getBuffer() + buffer.getLength()), kFramedValues);
    DataBuffer copy = buffer;
    copy.reset();
    EXPECT_EQ(copy.readInt(), 0x01020304);
    EXPECT_TRUE(copy.readBool());
}

TEST_F(Transports, CarryTheSameBytesOverSocketAndPipe) {
    TamborPipe serverPipe(kServer, "tambor0"), pipe(Transport::kClient, R"(\\.\pipe\tambor0)");
    TamborSocket socket(Transport::kClient, "localhost", server_.port());
    ASSERT_TRUE(serverPipe.initialize() && pipe.initialize() && serverPipe.waitForClient() &&
                socket.initialize());
    server_.setClientSocketFd(server_.acceptClient(nullptr));
    TamborPortMux path(false);
    path.setSocketHandle(&socket);
    path.setPipeHandle(&pipe);

    for (Transport* const far : std::initializer_list<Transport*>{&server_, &serverPipe}) {
        path.selectPipe(far == &serverPipe);
        writeValues(path);
        std::string received(kFramedValues.size(), ' ');
        far->limitTime(60s);
        ASSERT_TRUE(far->readSocket(received.data(), static_cast<std::int32_t>(received.size())));
        EXPECT_EQ(received, kFramedValues);

        far->writeSocket("\x03\x02\x04\x03\x02\x01", 6);
        bool odd = false, even = true;
        std::int32_t number = 0;
        EXPECT_TRUE(path.readBool(&odd) && path.readBool(&even) && path.readInt(&number) == 4);
        EXPECT_EQ(std::tuple(odd, even, number), std::tuple(true, false, 0x01020304));
    }
}

TEST_F(Transports, FailOnAPeerThatLeavesOrSaysNothing) {
    for (const bool leaves : {true, false}) {
        TamborSocket socket(Transport::kClient, "127.0.0.1", server_.port());
        ASSERT_TRUE(socket.initialize());
        platform::Socket far = server_.acceptClient(nullptr);
        server_.write(far, "\x01\x02", 2);
        if (leaves) far.close();
        socket.limitTime(leaves ? 60s : 20ms);
        std::int32_t value = 7;
        EXPECT_EQ(console_.shownBy([&] { EXPECT_EQ(socket.readInt(socket.getClientSocketFd(), &value), 0); }),
                  " recv() failed: " + std::to_string(leaves ? ECONNRESET : ETIMEDOUT) + "\n");
        EXPECT_EQ(value, 0);
        EXPECT_FALSE(socket.getClientSocketFd().isOpen());
    }
}

TEST_F(Transports, TellOnceThatNobodyListens) {
    // The server listens at the one address that it was given.
    TamborSocket socket(Transport::kClient, "127.0.0.2", server_.port());
    EXPECT_EQ(console_.shownBy([&] { EXPECT_FALSE(socket.connectToServer()); }),
              " connect() failed: " + std::to_string(ECONNREFUSED) + "\n");
}

TEST_F(Transports, HaveOneServerOfAPipeAndReplaceADeadOne) {
    TamborPipe client(Transport::kClient, "pipe"), first(kServer, "pipe");
    EXPECT_FALSE(client.initialize());
    EXPECT_TRUE(std::filesystem::is_empty(folder_ / "dorvel"));
    platform::ListeningSocket::openLocal(folder_ / "dorvel/pipe");
    ASSERT_TRUE(first.initialize());
    EXPECT_TRUE(TamborPipe(kServer, "pipe").initialize());
    EXPECT_TRUE(client.initialize());
    first.close();
    EXPECT_TRUE(std::filesystem::is_empty(folder_ / "dorvel"));
}

TEST_F(Transports, LetForkedChildrenServe) {
    // A child for each client, and one that takes its clients itself.
    for (const bool isAccepted : {true, false}) {
        TamborSocket client(Transport::kClient, "127.0.0.1", server_.port());
        ASSERT_TRUE(client.initialize());
        platform::Socket far;
        if (isAccepted) far = server_.acceptClient(nullptr);
        const auto serves = [&] {
            if (!isAccepted) far = server_.acceptClient(nullptr);
            return !client.getClientSocketFd().isOpen() && server_.writeInt(far, 7) == 4;
        };
        ASSERT_EXIT(std::_Exit(serves() ? 0 : 1), ::testing::ExitedWithCode(0), "");
        far.close();
        std::int32_t value = 0, none = 0;
        EXPECT_EQ(client.readInt(client.getClientSocketFd(), &value), 4);
        EXPECT_EQ(value, 7);
        EXPECT_EQ(client.readInt(client.getClientSocketFd(), &none), 0) << "somebody still has it open";
    }
    TamborPipe pipe(kServer, "pipe");
    ASSERT_TRUE(pipe.initialize());
    EXPECT_EXIT((pipe.close(), std::_Exit(0)), ::testing::ExitedWithCode(0), "");
    EXPECT_TRUE(TamborPipe(Transport::kClient, "pipe").initialize());
}

TEST_F(Transports, MakeNoPipeWhereOthersCouldGetAtIt) {
    std::filesystem::create_directory(folder_ / "dorvel");
    std::filesystem::permissions(folder_ / "dorvel", std::filesystem::perms::all);
    EXPECT_FALSE(TamborPipe(kServer, "pipe").initialize());
}

TEST(TamborSmokeMgr, TellsWhetherItHasWritten) {
    const platform::TestFolder folder;
    EXPECT_TRUE(TamborSmokeMgr(folder.write("record", "old").c_str()).smokeStatus("%d cables", 2));
    EXPECT_EQ(folder.read("record"), "2 cables");
    EXPECT_FALSE(TamborSmokeMgr((folder / "no/record").c_str()).smokeStatus("text"));
}

}  // namespace
}  // namespace DorCommNS
