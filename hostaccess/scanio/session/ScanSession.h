#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "hostaccess/common/OwnerList.h"
#include "hostaccess/scanio/session/Design.h"

namespace hostaccess {

// Fails with HVSCANIO_BAD_VERSION for designs that are older than the register protocol.
void checkBitstreamVersion(std::uint32_t version);

// A design that is to be in the device, and who wants it there.
struct DesignRequest {
    Resource resource;
    std::uint32_t signatureAddress;
    Signature signature;
    ControlAddresses addresses;
    std::uint32_t version;
    bool isForced;
    std::string_view owner;
    std::span<const std::uint8_t> data;
};

// One user scan chain and the references that share it: the first one opens it, the last one closes it.
// Functions fail with HVSCANIO_NO_SUCH_REFERENCE for a reference that is not open. One thread at a time.
class ScanSession {
public:
    // `bind` is called whenever a first reference is opened, and again while there is no server.
    explicit ScanSession(std::function<Engine()> bind) : bind_(std::move(bind)) {}

    // Nothing changes when it fails.
    std::uint32_t open(const Resource& resource);

    struct Opened {
        std::uint32_t reference;
        bool wasDownloaded;
    };
    // Opens a reference and downloads the design unless the device has it. When other references stand in the
    // way of that, `blockers` receives their owners, if it isn't null. Other control addresses than
    // those which they use fail with HVSCANIO_NOT_POSSIBLE.
    Opened openAndDownload(const DesignRequest& request, HvScanioOwnerList* blockers);

    // The reference is gone also when this fails. Only the last one resets.
    void close(std::uint32_t reference, bool resets);
    // Closes all references, without a reset and without a word of what fails.
    void clear();

    void lookUp(std::uint32_t reference) const;
    Design& design(std::uint32_t reference);

    void setOwner(std::uint32_t reference, std::string_view owner);
    // Of the references that have told theirs.
    std::vector<std::string> owners() const;
    bool isShared() const { return owners_.size() > 1; }

private:
    struct Connection {
        Connection(const Engine& engine, const Resource& resource) : chain(engine, resource) {}

        UserChain chain;
        Design design{chain};
    };

    void connect(const Resource& resource);
    std::uint32_t addReference();
    void drop(std::uint32_t reference);
    bool provide(const DesignRequest& request, HvScanioOwnerList* blockers);

    std::function<Engine()> bind_;
    std::optional<Connection> connection_;         // while there are references
    std::map<std::uint32_t, std::string> owners_;  // by reference
    std::uint32_t lastReference_ = 0;
};

}  // namespace hostaccess
