#include "tests/board/cables/CableBay.h"

#include <cstdlib>
#include <filesystem>
#include <stdexcept>

#include "platform/files/DescriptorWait.h"

namespace board {
namespace {

using namespace standin;

// Invented; the foreign device is of the same maker.
constexpr std::uint16_t kVendor = 0xD0E1, kCableProduct = 0x0C01, kForeignProduct = 0x0F01;
constexpr std::uint8_t kBus = 1, kForeignAddress = 1, kFirstCableAddress = 2;

constexpr std::uint32_t kLargestTransfer = 16 << 20;
constexpr platform::Timeout kPatience = std::chrono::seconds(30);

template <class Value>
std::span<const std::uint8_t> bytesOf(const Value& value) {
    return {reinterpret_cast<const std::uint8_t*>(&value), sizeof value};
}

}  // namespace

CableBay::CableBay(Board& board, std::mutex& boardMutex, const std::vector<CableOptions>& cables,
                   Say complain)
    : mutex_(boardMutex),
      complain_(std::move(complain)),
      listener_(platform::ListeningSocket::open(0, platform::ListeningSocket::Peers::ThisMachine)) {
    if (!listener_.isOpen()) throw std::runtime_error("there is no free port for the cables");
    for (const CableOptions& options : cables) plugIn(board, options);
    thread_ = std::thread([this] { run(); });
}

void CableBay::plugIn(Board& board, const CableOptions& options) {
    if (options.kind == CableKind::Usb || options.kind == CableKind::Serial)
        return plugIntoUsb(board, options);
    if (options.kind != CableKind::Server) return parallel_.add(board, options);
    if (server_) throw std::runtime_error("a program can reach only one cable server");
    server_ = std::make_unique<CableServer>(board, mutex_, options, complain_);
}

void CableBay::plugIntoUsb(Board& board, const CableOptions& options) {
    UsbFirmware& firmware =
        firmware_.emplace_back(board, options, static_cast<unsigned>(firmware_.size()), complain_);
    if (options.kind == CableKind::Usb) {
        usb_.emplace_back(firmware, complain_);
    } else if (!serial_) {
        serial_ = std::make_unique<SerialPlug>(firmware, mutex_, complain_);
    } else {
        throw std::runtime_error("a program can reach only one serial cable");
    }
}

CableBay::~CableBay() {
    isStopping_ = true;
    const platform::Socket waking = platform::Socket::connect("127.0.0.1", listener_.port(), kPatience);
    thread_.join();
    removeLocks();
}

CableOptions& CableBay::options(std::size_t index) {
    if (index < firmware_.size()) return firmware_[index].options;
    index -= firmware_.size();
    if (server_ && index == 0) return server_->cable.options;
    return parallel_.cable(index - (server_ ? 1 : 0)).options;
}

std::map<std::string, std::string> CableBay::environment() const {
    std::map<std::string, std::string> variables = {
        {kPortSetting, std::to_string(listener_.port())},
        {"DOR_TAMBOR_ENV_USB2_IDS", text("%04x:%04x", kVendor, kCableProduct)}};
    if (serial_) {
        variables.emplace("DOR_TAMBOR_USE_CLASS_DRIVER", "true");
        variables.emplace("DOR_TAMBOR_ENV_USB2_COMM_PORT", serial_->path());
    }
    variables.merge(parallel_.environment());
    if (server_) variables.merge(server_->environment());
    return variables;
}

void CableBay::removeLocks() const {
    std::error_code ignored;
    const std::string mine = text(".%u", listener_.port());
    for (const auto& entry : std::filesystem::directory_iterator("/dev/shm", ignored)) {
        const std::string name = entry.path().filename();
        if (name.starts_with(kLockPrefix) && name.ends_with(mine)) std::filesystem::remove(entry, ignored);
    }
}

// Clients are served in the order in which they came, so one that has gone is noticed before its successor.
void CableBay::run() {
    while (!isStopping_) {
        std::vector<platform::WaitingDescriptor> waiting;
        for (const Client& client : clients_) waiting.push_back({client.socket.descriptor(), true, false});
        waiting.push_back({listener_.descriptor(), true, false});
        platform::waitForDescriptors(waiting, platform::kNoTimeout);

        auto state = waiting.begin();
        for (auto client = clients_.begin(); client != clients_.end();) {
            client = !state++->in || serve(*client) ? std::next(client) : clients_.erase(client);
        }
        if (platform::Socket socket; state->in && (socket = listener_.accept({})).isOpen()) {
            clients_.push_back({std::move(socket)});
        }
    }
}

// False when the client has gone.
bool CableBay::serve(Client& client) {
    Request request;
    bool isThere =
        client.socket.receive(&request, sizeof request, kPatience) && request.sent <= kLargestTransfer;
    if (isThere && data_.size() < request.sent) data_.resize(request.sent);
    isThere = isThere && client.socket.receive(data_.data(), request.sent, kPatience);

    const std::lock_guard lock(mutex_);
    if (isThere) {
        reply_.clear();
        const Reply reply = {answer(client, request), static_cast<std::uint32_t>(reply_.size())};
        isThere = client.socket.send({bytesOf(reply), reply_}, kPatience);
    }
    if (!isThere && client.plug) client.plug->close(client.handle);
    return isThere;
}

Outcome CableBay::answer(Client& client, const Request& request) {
    if (request.call == Call::ListUsb) {
        listUsbDevices();
        return Outcome::Done;
    }
    if (request.call == Call::OpenUsb) return openUsb(client, request.argument);
    if (request.call == Call::DescribeParallel) return parallel_.describe(request.argument, reply_);
    if (request.call == Call::AccessPorts)
        return parallel_.access(std::span(data_).first(request.sent), reply_);
    if (!client.plug) return Outcome::Gone;
    return client.plug->serve(client.handle, request, std::span(data_).first(request.sent), reply_);
}

// The last one first, as nothing promises an order.
void CableBay::listUsbDevices() {
    const auto list = [this](const UsbDescription& device) {
        reply_.insert(reply_.begin(), bytesOf(device).begin(), bytesOf(device).end());
    };
    list({kVendor, kForeignProduct, 512, kBus, kForeignAddress});
    std::uint8_t address = kFirstCableAddress;
    for (const UsbPlug& plug : usb_) {
        list(
            {kVendor, kCableProduct, static_cast<std::uint16_t>(plug.options().packetSize), kBus, address++});
    }
}

Outcome CableBay::openUsb(Client& client, std::uint32_t address) {
    if (address == kForeignAddress) complain_("a device that is no cable is opened");
    if (address - kFirstCableAddress >= usb_.size()) return Outcome::Gone;
    client.plug = &usb_[address - kFirstCableAddress];
    return client.plug->open(client.handle);
}

// LD_PRELOAD is split at blanks, so the folder stands in LD_LIBRARY_PATH, which isn't. AddressSanitizer wants
// to be the first library of a program.
std::map<std::string, std::string> preloading(const std::filesystem::path& standIn) {
    const auto extended = [](const char* name, const std::string& value) {
        const char* const before = std::getenv(name);
        return std::pair(name, before && *before ? std::string(before) + ':' + value : value);
    };
    return {extended("LD_PRELOAD", standIn.filename()), extended("LD_LIBRARY_PATH", standIn.parent_path()),
            extended("ASAN_OPTIONS", "verify_asan_link_order=0")};
}

}  // namespace board
