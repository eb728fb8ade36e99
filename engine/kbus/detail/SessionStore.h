#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <utility>

#include "engine/jtag/Sessions.h"

namespace PelRT {

// Objects that each session keeps under keys of its own, until it ends. There is one store for each pair of
// types. Sessions may use it on different threads.
template <class Key, class Value>
class SessionStore final : private SessionMessageListener {
public:
    // Never destroyed: a thread may still work with a session while the process ends.
    static SessionStore& getInstance() {
        static SessionStore& store = *new SessionStore;
        return store;
    }

    // Null when there is none.
    std::shared_ptr<Value> find(std::uint32_t session, const Key& key) {
        const std::lock_guard lock(mutex_);
        const auto entry = values_.find({sessionOf(session), key});
        return entry == values_.end() ? nullptr : entry->second;
    }

    // Takes the place of what the key had.
    void add(std::uint32_t session, const Key& key, std::shared_ptr<Value> value) {
        const std::lock_guard lock(mutex_);
        values_[{sessionOf(session), key}] = std::move(value);
    }

    void remove(std::uint32_t session, const Key& key) {
        const std::lock_guard lock(mutex_);
        values_.erase({sessionOf(session), key});
    }

private:
    SessionStore() { addSessionMessageListener(this); }

    void sessionCreated(std::uint32_t) override {}
    void sessionDestroyed(std::uint32_t session) override {
        const std::lock_guard lock(mutex_);
        std::erase_if(values_, [&](const auto& entry) { return entry.first.first == session; });
    }

    std::mutex mutex_;
    std::map<std::pair<std::uint32_t, Key>, std::shared_ptr<Value>> values_;
};

}  // namespace PelRT
