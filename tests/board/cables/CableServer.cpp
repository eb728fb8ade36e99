#include "tests/board/cables/CableServer.h"

#include <sys/stat.h>

#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <vector>

#include "platform/files/DescriptorWait.h"

namespace board {

using platform::ListeningSocket;

CableServer::CableServer(Board& board, std::mutex& boardMutex, const CableOptions& options, Say complain)
    : cable(board, options, std::move(complain)),
      mutex_(boardMutex),
      listener_(ListeningSocket::open(0, ListeningSocket::Peers::ThisMachine)) {
    if (!listener_.isOpen()) throw std::runtime_error("there is no free port for the cable server");
    if (options.hasLocalSocket) listenLocally();
    thread_ = std::thread([this] { run(); });
}

void CableServer::listenLocally() {
    folder_ = std::filesystem::temp_directory_path() / "simboard.XXXXXX";
    if (::mkdtemp(folder_.data()) && ::mkdir((folder_ + "/dorvel").c_str(), S_IRWXU) == 0) {
        localListener_ = ListeningSocket::openLocal(folder_ + "/dorvel/tambor0");
    }
    if (!localListener_.isOpen()) throw std::runtime_error("cannot make a local socket in " + folder_);
}

CableServer::~CableServer() {
    isStopping_ = true;
    const platform::Socket waking =
        platform::Socket::connect("127.0.0.1", listener_.port(), platform::kNoTimeout);
    thread_.join();
    std::error_code ignored;
    if (!folder_.empty()) std::filesystem::remove_all(folder_, ignored);
}

std::map<std::string, std::string> CableServer::environment() const {
    std::map<std::string, std::string> variables = {
        {"DOR_TAMBOR_ENV_CABLE_SERVER_NAME", text("127.0.0.1:%u", listener_.port())}};
    if (!folder_.empty())
        variables.insert({{"DOR_TAMBOR_ENV_USE_NAMED_PIPES", "true"}, {"XDG_RUNTIME_DIR", folder_}});
    return variables;
}

void CableServer::run() {
    while (!isStopping_) {
        std::vector<platform::WaitingDescriptor> waiting;
        for (const Client& client : clients_) waiting.push_back({client.socket.descriptor(), true, false});
        for (const auto* listener : {&listener_, &localListener_})
            waiting.push_back({listener->descriptor(), true, false});
        platform::waitForDescriptors(waiting, platform::kNoTimeout);

        auto state = waiting.begin();
        clients_.remove_if([&](Client& client) { return state++->in && !serve(client); });
        for (ListeningSocket* const listener : {&listener_, &localListener_}) {
            platform::Socket socket = state++->in ? listener->accept({}) : platform::Socket();
            if (socket.isOpen()) clients_.push_back({std::move(socket), listener == &localListener_});
        }
    }
}

bool CableServer::serve(Client& client) {
    const std::lock_guard lock(mutex_);
    const bool isServed = cable.serve(client.socket);
    localRequests += isServed && client.isLocal;
    return isServed;
}

}  // namespace board
