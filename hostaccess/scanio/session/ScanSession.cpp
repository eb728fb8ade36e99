#include "hostaccess/scanio/session/ScanSession.h"

#include <algorithm>
#include <thread>
#include <utility>

#include "hostaccess/common/Patience.h"
#include "hostaccess/common/Status.h"

namespace hostaccess {
namespace {

constexpr std::uint32_t kOldestVersion = 2;
constexpr std::string_view kUnknownOwner = "Unknown;";

}  // namespace

void checkBitstreamVersion(std::uint32_t version) {
    require(version >= kOldestVersion, HVSCANIO_BAD_VERSION);
}

std::uint32_t ScanSession::open(const Resource& resource) {
    if (!connection_) connect(resource);
    require(resource == connection_->chain.resource(), HVSCANIO_NOT_POSSIBLE);
    try {
        return addReference();
    } catch (...) {
        if (owners_.empty()) connection_.reset();
        throw;
    }
}

// Tries for a while, as the server may just have been started. That of another program ends with it, at any
// time, and gives the next one its full time once.
void ScanSession::connect(const Resource& resource) {
    constexpr std::chrono::seconds kTimeForServer{5};
    constexpr std::chrono::milliseconds kPause{10};
    Patience patience(kTimeForServer);
    for (bool wasLost = false; !connection_;) {
        try {
            connection_.emplace(bind_(), resource);
        } catch (const ServerLost& lost) {
            if (lost.hadSession && !std::exchange(wasLost, true)) patience = Patience(kTimeForServer);
            if (patience.isOver()) throw;
            std::this_thread::sleep_for(kPause);
        }
    }
}

// References count up from the handle of the engine's session. Handles repeat, or lie close together, so the
// count never goes back: a closed reference must not come to stand for somebody else's.
std::uint32_t ScanSession::addReference() {
    std::uint32_t reference = lastReference_ + 1;
    if (owners_.empty()) reference = std::max(reference, connection_->chain.session());
    while (reference == 0 || owners_.contains(reference)) ++reference;
    owners_.emplace(reference, kUnknownOwner);
    return lastReference_ = reference;
}

ScanSession::Opened ScanSession::openAndDownload(const DesignRequest& request, HvScanioOwnerList* blockers) {
    const std::uint32_t reference = open(request.resource);
    try {
        const bool wasDownloaded = provide(request, blockers);
        setOwner(reference, request.owner);
        return {reference, wasDownloaded};
    } catch (...) {
        attempt(nullptr, [&] { drop(reference); });
        throw;
    }
}

// Whether it took a download. All reasons to refuse come before the first change that others would notice.
bool ScanSession::provide(const DesignRequest& request, HvScanioOwnerList* blockers) {
    Design& design = connection_->design;
    const bool needsDownload =
        request.isForced || !design.hasSignature(request.signatureAddress, request.signature);
    checkBitstreamVersion(request.version);
    if (needsDownload && isShared()) {
        if (blockers) blockers->texts = owners();
        fail(HVSCANIO_SESSION_SHARED);
    }
    // One design has one set of addresses, and the others would stop and reset through the wrong one.
    require(design.controlAddresses().value_or(request.addresses) == request.addresses,
            HVSCANIO_NOT_POSSIBLE);
    design.setControlAddresses(request.addresses);
    if (needsDownload) design.download(request.data);
    return needsDownload;
}

void ScanSession::close(std::uint32_t reference, bool resets) {
    Design& closing = design(reference);
    const auto reset = [&] {
        if (resets && !isShared() && closing.controlAddresses()) closing.reset();
    };
    inAnyCase(reset, [&] { drop(reference); });
}

void ScanSession::clear() {
    owners_.clear();
    connection_.reset();
}

void ScanSession::drop(std::uint32_t reference) {
    owners_.erase(reference);
    if (owners_.empty()) inAnyCase([this] { connection_->chain.close(); }, [this] { connection_.reset(); });
}

void ScanSession::lookUp(std::uint32_t reference) const {
    require(owners_.contains(reference), HVSCANIO_NO_SUCH_REFERENCE);
}

Design& ScanSession::design(std::uint32_t reference) {
    lookUp(reference);
    return connection_->design;
}

void ScanSession::setOwner(std::uint32_t reference, std::string_view owner) {
    lookUp(reference);
    owners_[reference] = owner;
}

std::vector<std::string> ScanSession::owners() const {
    std::vector<std::string> texts;
    for (const auto& [reference, owner] : owners_) {
        if (owner != kUnknownOwner) texts.push_back(owner);
    }
    return texts;
}

}  // namespace hostaccess
