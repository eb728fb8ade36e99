/*
 * Keeps the one installed dispatcher of the process behind a mutex and hands out counted pointers
 * to it, so a caller can finish its work while another thread takes the dispatcher out. When
 * installed() comes back empty, ask() in the header calls noticeNone(), which writes its line at
 * most once.
 */
#include "foundation/portability/messages/Port_MsgDispatcher.h"

#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <string>

namespace {

struct Layer {
    std::mutex mutex;
    CommonI::RefCountPtr<UtilI::IMessageDispatcher> dispatcher;
    std::string reasonForNone = "the program must include Port_StartUp.h once";
    bool noticeGiven = false;
};

// Never destroyed: other threads may still issue messages while the process ends.
Layer& layer() {
    static auto& layer = *new Layer;
    return layer;
}

}  // namespace

void Port_MsgDispatcher::initialize(UtilI::IMessageDispatcher* dispatcher) {
    // Declared before the guard and so destroyed after it: the old dispatcher is let go with the
    // mutex free. Were it to issue a message while ending, it would otherwise lock the mutex a
    // second time.
    CommonI::RefCountPtr<UtilI::IMessageDispatcher> exchanged(dispatcher);
    const std::lock_guard guard(layer().mutex);
    std::swap(layer().dispatcher, exchanged);
    layer().noticeGiven = true;  // whoever calls after the dispatcher's end needs no notice
}

void Port_MsgDispatcher::finalize(UtilI::IMessageDispatcher* dispatcher) {
    CommonI::RefCountPtr<UtilI::IMessageDispatcher> removed;
    const std::lock_guard guard(layer().mutex);
    // A dispatcher that has already been replaced must not take out its successor.
    if (layer().dispatcher.get() == dispatcher) std::swap(layer().dispatcher, removed);
}

CommonI::RefCountPtr<UtilI::IMessageDispatcher> Port_MsgDispatcher::installed() {
    const std::lock_guard guard(layer().mutex);
    return layer().dispatcher;
}

int Port_MsgDispatcher::getExitVal() {
    const auto dispatcher = installed();
    return dispatcher ? dispatcher->getExitVal() : -1;
}

void Port_MsgDispatcher::exit(int status) {
    if (const auto dispatcher = installed()) dispatcher->exit(status);
    // Reached without a dispatcher or when its exit returns.
    std::exit(exitStatus(status));
}

void Port_MsgDispatcher::noticeNone() {
    const std::lock_guard guard(layer().mutex);
    if (std::exchange(layer().noticeGiven, true)) return;
    std::fprintf(stderr, "*** Messages are not shown, because no message dispatcher is installed: %s ***\n",
                 layer().reasonForNone.c_str());
}

void Port_MsgDispatcher::explainNone(const std::string& reason) {
    const std::lock_guard guard(layer().mutex);
    layer().reasonForNone = reason;
}
