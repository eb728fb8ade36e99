// Has another thread use a cable and a device's description while the process ends. What they need has to
// last until the very end.
#include <openssl/crypto.h>

#include <cstdint>
#include <cstdlib>
#include <thread>

#include "engine/api/PelJtag.h"
#include "engine/bsdl/BsdlReader.h"

namespace {

std::uint32_t session = 0;
BsdlReader* device = nullptr;

void require(std::uint32_t status) {
    if (status != 0) std::_Exit(1);
}

void openCable() {
    require(PelJtag_target_open(session, "auto", nullptr, 0, nullptr, nullptr));
    require(PelJtag_target_lock(session, 1000, nullptr));
}

void openAgain() {
    require(::OPENSSL_init_crypto(0, nullptr) == 1 ? 0 : 1);  // false once it has taken itself down
    require(PelJtag_target_close(session));
    openCable();
    require(device->getInstructionLength() == 5 ? 0 : 1);
    device->removeReader();
}

}  // namespace

int main() {
    // Is called when all is gone that has come into being since.
    std::atexit([] { std::thread(openAgain).join(); });
    require(PelJtag_session_create(nullptr, 0, nullptr, &session));
    openCable();
    device = BsdlReader::CreateBsdlReader("2b100");
}
