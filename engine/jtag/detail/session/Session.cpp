#include "engine/jtag/detail/session/Session.h"

#include <chrono>
#include <future>

#include "engine/jtag/TargetCall.h"
#include "engine/jtag/detail/ExceptionText.h"
#include "engine/jtag/detail/session/ChainUse.h"
#include "engine/jtag/detail/session/Target.h"
#include "engine/util/Pel_Util.h"

namespace PelRT {
namespace {

using namespace std::chrono_literals;

constexpr char kNoDeviceList[] =
    "Problem loading the idcode.lst file.  Check to make sure that this file was installed correctly.  "
    "If changes were made to the file, check that the entries are valid.\n";

// Tells the caller why he gets no session: `message`, or the reason itself.
template <class Make>
auto orTell(PelJtagMessageFunc function, const char* message, Make make) -> decltype(make()) {
    try {
        return make();
    } catch (...) {
        MessageSink{0, function}.send(
            PEL_MSG_ERROR, message ? message : currentExceptionText("PelJtag_session_create").c_str());
        throw;
    }
}

DeviceDB installedDevices(const std::vector<std::string>& arguments) {
    if (const std::string folder = Pel_Util::findKey(arguments, "datadir"); !folder.empty()) {
        Pel_Util::setUserDataDirPath(folder);
    }
    DeviceDB devices;
    devices.init();
    return devices;
}

}  // namespace

Session::Session(std::uint32_t handle, PelJtagMessageFunc function, const std::vector<std::string>& arguments)
    : messages_(std::make_shared<MessageSink>(MessageSink{handle, function})),
      hostMessages_(Pel_Util::findKey(arguments, "suppress_port_msgman").empty() ? messages_ : nullptr),
      devices_(orTell(function, kNoDeviceList, [&] { return installedDevices(arguments); })),
      plugins_(orTell(function, nullptr, [] { return SharedPlugins(); })) {}

Session::~Session() = default;

std::shared_ptr<Target> Session::target() const {
    {
        const std::lock_guard lock(targetMutex_);
        if (target_) return target_;
    }
    return TargetCall::keptTarget(*this);  // nobody opens another one while that call is at work
}

void Session::setTarget(std::shared_ptr<Target> target) {
    const std::lock_guard lock(targetMutex_);
    target_ = std::move(target);
}

std::uint32_t Session::closeTarget() {
    std::shared_ptr<Target> target;
    std::shared_future<std::uint32_t> end;
    {
        const std::lock_guard lock(targetMutex_);
        target.swap(target_);
        if (target) end = closing_ = target->closing();
    }
    if (!target) return PELJTAG_SUCCESS;
    target.reset();
    const auto isAtWork = [this] {
        const Callback waitsForNobody;
        return !ChainUse(chain_).isAllowed();
    };
    // A question can have a message function of the user wait for this thread.
    constexpr std::chrono::seconds kLongestQuestion(1);
    const bool waits = Callback::running() == 0 && !isAtWork();
    const bool hasEnded = end.wait_for(waits ? kLongestQuestion : 0s) == std::future_status::ready;
    return hasEnded ? end.get() : PELJTAG_SUCCESS;
}

bool Session::isClosingTarget() const {
    const std::lock_guard lock(targetMutex_);
    return !target_ && closing_.valid() && closing_.wait_for(0s) != std::future_status::ready;
}

std::shared_ptr<CallsAtWork> Session::calls() const {
    const std::lock_guard lock(targetMutex_);
    return calls_;
}

void Session::discard(std::shared_ptr<void> object, std::shared_ptr<CallsAtWork>& own) {
    const auto later = std::make_shared<CallsAtWork>();
    std::shared_ptr<CallsAtWork> before = later;
    {
        const std::lock_guard lock(targetMutex_);
        calls_->later = later;
        calls_->discarded = std::move(object);
        calls_.swap(before);
    }
    own = later;
}

void Session::setPluginSearchPath(const std::string& path) {
    pluginSearchPath_ = path;
    plugins().refreshTargetList();
}

}  // namespace PelRT
