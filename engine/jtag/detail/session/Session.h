#pragma once

#include <cstdint>
#include <future>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "engine/jtag/DeviceDB.h"
#include "engine/jtag/detail/plugins/PluginManager.h"
#include "engine/jtag/detail/session/ChainUse.h"
#include "engine/jtag/detail/session/HostMessages.h"
#include "engine/jtag/detail/session/MessageSink.h"

namespace PelRT {

class Target;

// Held by the calls of a session that have begun since an object was discarded, and by way of `later` by
// those before them.
struct CallsAtWork {
    std::shared_ptr<CallsAtWork> later;
    std::shared_ptr<void> discarded;  // which these calls may still use
};

// What the engine holds for one caller: where his messages go, the devices he knows and his one target.
// One thread at a time, except for messages, the target and the chain.
class Session {
public:
    // Arguments are texts "key=value"; these keys count, in any case:
    //   suppress_port_msgman  any value: no messages of the host layer
    //   datadir               the engine's data folder, for the whole process
    // Throws Pel_Exception after a message, with handle 0, that says what is missing.
    Session(std::uint32_t handle, PelJtagMessageFunc function, const std::vector<std::string>& arguments);
    // Unlocks and closes the target.
    ~Session();
    Session(const Session&) = delete;
    Session& operator=(const Session&) = delete;

    std::uint32_t handle() const { return messages_->handle; }
    void sendMessage(std::uint32_t type, const std::string& text) const {
        messages_->send(type, text.c_str());
    }

    // Null while no target is open. Whoever works on it holds it, for a message or progress function may
    // close it meanwhile. The steps of a TargetCall find the one that it holds.
    std::shared_ptr<Target> target() const;
    // Only while no target is open.
    void setTarget(std::shared_ptr<Target> target);
    // Answers how the target closes, or a success at once when calls at work leave that to their end. What
    // other threads merely ask the target delays this for a moment.
    std::uint32_t closeTarget();
    // Whether calls at work still keep the last one from closing.
    bool isClosingTarget() const;

    // What a call holds until it ends.
    std::shared_ptr<CallsAtWork> calls() const;
    // Destroys an object when the calls that are at work have ended, but for the one that holds `own`.
    void discard(std::shared_ptr<void> object, std::shared_ptr<CallsAtWork>& own);
    Chain& chain() { return chain_; }

    PluginManager& plugins() const { return *plugins_; }
    // Only kept for the caller: the folder of the plug-ins does not change.
    const std::string& pluginSearchPath() const { return pluginSearchPath_; }
    void setPluginSearchPath(const std::string& path);

    DeviceDB& devices() { return devices_; }

private:
    std::shared_ptr<const MessageSink> messages_;
    HostMessages hostMessages_;
    DeviceDB devices_;
    SharedPlugins plugins_;
    std::string pluginSearchPath_;
    Chain chain_;
    mutable std::mutex targetMutex_;  // never held while a target closes
    std::shared_ptr<Target> target_;
    std::shared_future<std::uint32_t> closing_;  // of the last one that was closed
    std::shared_ptr<CallsAtWork> calls_ = std::make_shared<CallsAtWork>();
};

}  // namespace PelRT
