/*
 * Replaces Tcl's notifier with one that waits in the calling thread. Tcl adds and removes
 * descriptors in fileHandlers; waitForEvent waits for these and queues an event for each one that
 * is ready, and Tcl later serves it through handleFileEvent, which looks the handler up again. The
 * map has no lock, so all of this must stay in one thread.
 */
#include "remote/server/Notifier.h"

#include <tcl.h>

#include <map>
#include <vector>

#include "platform/files/DescriptorWait.h"

namespace {

struct FileHandler {
    int mask;
    Tcl_FileProc* call;
    void* data;
};
std::map<int, FileHandler> fileHandlers;

// Tcl knows only the header, which must stay first for the casts between the two types.
struct FileEvent {
    Tcl_Event header;
    int descriptor;
    int ready;
};

int handleFileEvent(Tcl_Event* event, int flags) {
    // With 0 the event stays in the queue for a call that serves file events; with 1 Tcl removes
    // it.
    if (!(flags & TCL_FILE_EVENTS)) return 0;
    const auto& [header, descriptor, ready] = *reinterpret_cast<FileEvent*>(event);
    // The handler may have gone, or changed, since the file was ready.
    const auto found = fileHandlers.find(descriptor);
    if (found != fileHandlers.end() && (found->second.mask & ready)) {
        // A copy, since the callback may delete or replace its own entry in the map.
        const FileHandler handler = found->second;
        handler.call(handler.data, handler.mask & ready);
    }
    return 1;
}

int waitForEvent(const Tcl_Time* limit) {
    std::vector<platform::WaitingDescriptor> files;
    for (const auto& [descriptor, handler] : fileHandlers) {
        files.push_back({descriptor, (handler.mask & TCL_READABLE) != 0, (handler.mask & TCL_WRITABLE) != 0});
    }
    // Rounded up: a wait that ended just short of a timer would find nothing due.
    const auto timeout = limit ? std::chrono::ceil<platform::Timeout>(std::chrono::seconds(limit->sec) +
                                                                      std::chrono::microseconds(limit->usec))
                               : platform::kNoTimeout;
    platform::waitForDescriptors(files, timeout);
    for (const auto& [descriptor, in, out] : files) {
        if (!in && !out) continue;
        // Tcl frees the event itself once it is handled, so the memory must come from Tcl_Alloc.
        auto* const event = reinterpret_cast<FileEvent*>(Tcl_Alloc(sizeof(FileEvent)));
        *event = {{handleFileEvent, nullptr}, descriptor, (in ? TCL_READABLE : 0) | (out ? TCL_WRITABLE : 0)};
        Tcl_QueueEvent(&event->header, TCL_QUEUE_TAIL);
    }
    return 0;
}

}  // namespace

void waitForEventsInThisThread() {
    static Tcl_NotifierProcs notifier = {
        .setTimerProc = [](const Tcl_Time*) {},  // waitForEvent is told how long it may take
        .waitForEventProc = waitForEvent,
        .createFileHandlerProc =
            [](int descriptor, int mask, Tcl_FileProc* call, void* data) {
                fileHandlers[descriptor] = {mask, call, data};
            },
        .deleteFileHandlerProc = [](int descriptor) { fileHandlers.erase(descriptor); },
        .initNotifierProc = []() -> void* { return nullptr; },
        .finalizeNotifierProc = [](void*) {},
        .alertNotifierProc = [](void*) {},  // by other threads, which there aren't
        .serviceModeHookProc = [](int) {},
    };
    Tcl_SetNotifier(&notifier);
}
