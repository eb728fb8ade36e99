/*
 * Carries out the host's C functions through the one living StandInHost, which its constructor
 * puts into a global pointer and its destructor takes out. Live handles are kept in a set, so a
 * wrong handle ends the process with a message before its memory is touched. The functions change
 * the sets under a mutex.
 */
#include "tests/host/StandInHost.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace {

constexpr std::int32_t kHostError = -2;
constexpr int kRubbish = 0x5A;

StandInHost* host = nullptr;

// A handle is the address of the first member.
struct Handle {
    void* block;
    std::size_t size;
};

void* newBlock(std::size_t size) { return std::memset(std::malloc(size), kRubbish, size); }

[[noreturn]] void complain(const char* complaint) {
    std::fprintf(stderr, "The stand-in host complains: %s\n", complaint);
    std::abort();
}

}  // namespace

StandInHost::StandInHost() { host = this; }

StandInHost::~StandInHost() { host = nullptr; }

void StandInHost::cleanUp() {
    // Goes through a copy, because the set shrinks in the loop and a procedure may take itself out
    // as well; erasing what is gone already does no harm. The mutex is not held here, since a
    // procedure that called the host would then block for ever.
    for (const auto& [reference, procedure] : std::set(cleanUps_)) {
        if (procedure(reference) != 0) complain("a clean-up procedure has failed");
        cleanUps_.erase({reference, procedure});
    }
}

void** StandInHost::newHandle(std::size_t size) {
    if (!givesHandles) return nullptr;
    const std::lock_guard lock(mutex_);
    auto* const handle = new Handle{newBlock(size), size};
    handles_.insert(handle);
    // The caller keeps this address while resize exchanges the block behind it.
    return &handle->block;
}

void StandInHost::dispose(void* handle) {
    const std::lock_guard lock(mutex_);
    // A null pointer or a second return of the same handle is not in the set and ends here.
    if (handles_.erase(handle) == 0) complain("what is given back is no handle");
    std::free(static_cast<Handle*>(handle)->block);
    delete static_cast<Handle*>(handle);
}

std::int32_t StandInHost::resize(std::int32_t elementType, void** handle, std::int32_t count) {
    const std::lock_guard lock(mutex_);
    if (!handles_.contains(handle) || count < 0) complain("a resize makes no sense");
    if (resizeAnswer != 0) return resizeAnswer;
    // The count takes the room of one element.
    const std::size_t size = (elementType == GXHOST_UINT64 ? 8 : 4) * (static_cast<std::size_t>(count) + 1);
    // Three elements of eight bytes take 8 * (3 + 1) = 32 bytes, three of four bytes take 16.
    Handle& old = *reinterpret_cast<Handle*>(handle);
    // A smaller block cuts the content off, a larger one keeps rubbish behind it.
    void* const block = std::memcpy(newBlock(size), old.block, std::min(size, old.size));
    std::free(old.block);
    old = {block, size};
    return 0;
}

bool StandInHost::setCleanUp(GxHostCleanUp procedure, std::uint32_t reference, std::int32_t mode) {
    const std::lock_guard lock(mutex_);
    if (!takesCleanUps) return false;
    if (mode == GXHOST_CLEANUP_REMOVE) return cleanUps_.erase({reference, procedure}) > 0;
    // Registering the same pair again answers false, and so does an unknown mode.
    return mode == GXHOST_CLEANUP_REGISTER && cleanUps_.insert({reference, procedure}).second;
}

void** GxHost_newHandle(std::size_t size) { return host ? host->newHandle(size) : nullptr; }

void GxHost_disposeHandle(void** handle) {
    if (host) host->dispose(handle);
}

std::int32_t GxHost_resizeArray(std::int32_t elementType, std::int32_t dimensions, void*** handle,
                                std::int32_t count) {
    return host && dimensions == 1 ? host->resize(elementType, *handle, count) : kHostError;
}

std::int32_t GxHost_setCleanUp(GxHostCleanUp procedure, std::uint32_t reference, std::int32_t mode) {
    return host && host->setCleanUp(procedure, reference, mode);
}
