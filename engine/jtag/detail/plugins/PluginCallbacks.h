#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "engine/api/PelPlugin.h"

namespace PelRT {

// What every plug-in gets to speak to its session and to the trace log.
const PelPluginCallbacks& engineCallbacks();

// What a plug-in says of its troubles while this thread makes a call to it, which lasts as long as the
// object. Many reasons go into the trace log only.
class PluginComplaint {
public:
    PluginComplaint() : outer_(std::exchange(current_, this)) {}
    ~PluginComplaint();
    PluginComplaint(const PluginComplaint&) = delete;
    PluginComplaint& operator=(const PluginComplaint&) = delete;

    // Whether the session has got an error message, and what the trace log has: the gravest text, of several
    // the last.
    bool isTold() const { return isTold_; }
    const std::string& logged() const { return logged_; }

    // These tell of the present call. Without one nothing happens.
    static void told();
    static void log(std::uint32_t level, const std::string& text);
    static constexpr std::uint32_t kLeastLevel = 2;  // texts of higher ones tell of no trouble

private:
    static inline thread_local PluginComplaint* current_ = nullptr;

    PluginComplaint* outer_;
    bool isTold_ = false;
    std::string logged_;
    std::uint32_t level_ = kLeastLevel;
};

}  // namespace PelRT
