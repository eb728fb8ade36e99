/*
 * Watches folders through inotify. add() opens the event queue when there is none yet, wait()
 * sleeps in poll() on that queue and on an eventfd, and wake() counts the eventfd up. Neither
 * descriptor blocks, so wait() can try both without asking which one ended its sleep.
 */
#include "platform/files/FolderWatch.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <sys/inotify.h>
#include <unistd.h>

#include <cstdint>
#include <cstring>

namespace platform {
namespace {

constexpr std::uint32_t kChanges = IN_MODIFY | IN_ATTRIB | IN_CREATE | IN_DELETE | IN_MOVED_FROM |
                                   IN_MOVED_TO | IN_DELETE_SELF | IN_MOVE_SELF | IN_ONLYDIR;

// The file or folder that this event tells of; several events of a row often tell of the same one.
void add(std::vector<FolderWatch::Change>& changes, const inotify_event& event, const char* name) {
    // When the system's queue overflowed, the event has the number -1 and no name, which becomes
    // the change of anything in any folder.
    FolderWatch::Change change{event.wd, event.len ? name : ""};
    if (!changes.empty() && changes.back().folder == change.folder && changes.back().name == change.name)
        return;
    changes.push_back(std::move(change));
}

}  // namespace

FolderWatch::FolderWatch() : wakeUp_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}

int FolderWatch::add(const std::string& folder) {
    if (!events_) events_ = Descriptor(inotify_init1(IN_CLOEXEC | IN_NONBLOCK));
    return !events_ ? -1 : inotify_add_watch(events_.number(), folder.c_str(), kChanges);
}

std::vector<FolderWatch::Change> FolderWatch::wait() {
    std::vector<Change> changes;
    alignas(inotify_event) char buffer[1 << 14];
    while (changes.empty()) {
        pollfd sources[] = {{wakeUp_.number(), POLLIN, 0}, {events_.number(), POLLIN, 0}};
        poll(sources, 2, -1);
        std::uint64_t wakes;
        // Reading sets the counter back to 0, so several calls of wake() can end one wait
        // together; file events stay queued for the next.
        if (read(wakeUp_.number(), &wakes, sizeof wakes) > 0) return {};

        const ssize_t size = read(events_.number(), buffer, sizeof buffer);
        // size is -1 when there was nothing to read, and the loop is skipped. len includes the
        // zeros that pad the name, so adding it leads to the next event.
        for (ssize_t at = 0; at < size;) {
            inotify_event event;
            std::memcpy(&event, buffer + at, sizeof event);
            platform::add(changes, event, buffer + at + sizeof event);
            at += static_cast<ssize_t>(sizeof event + event.len);
        }
    }
    return changes;
}

void FolderWatch::wake() {
    const std::uint64_t one = 1;
    [[maybe_unused]] const ssize_t written = write(wakeUp_.number(), &one, sizeof one);
}

}  // namespace platform
