#include "hostaccess/api/HvScanio.h"

#include "hostaccess/common/CleanUps.h"
#include "hostaccess/common/OwnerList.h"
#include "hostaccess/common/Shared.h"
#include "hostaccess/common/Status.h"
#include "hostaccess/scanio/HostArrays.h"
#include "hostaccess/scanio/session/ScanSession.h"

using namespace hostaccess;
using std::int32_t, std::uint32_t, std::uint8_t;

namespace {

// The session of the process. One that is in use when the process ends is left to the server to end.
Shared<ScanSession> shared([] { return bindEngine(findInstallation()); });

template <class Work>
void withSession(HvScanioStatus* status, Work work) {
    attempt(status, [&] { shared.use(work); });
}

template <class Work>
void withDesign(uint32_t reference, HvScanioStatus* status, Work work) {
    withSession(status, [&](ScanSession& session) { work(session.design(reference)); });
}

int32_t cleanUp(uint32_t reference);
CleanUps cleanUps(cleanUp);

int32_t cleanUp(uint32_t reference) {
    cleanUps.forget(reference);
    HvScanio_Close_WithStatus(reference, 0, nullptr);
    return 0;
}

int32_t withoutTimeOut(int32_t code) { return code == HVSCANIO_TIMED_OUT ? HVSCANIO_SUCCESS : code; }

// The owners of a session that this reference may download to.
std::vector<std::string> askForDownload(uint32_t reference, int32_t* permitted) {
    std::vector<std::string> owners;
    if (permitted) *permitted = 0;
    shared.use([&](ScanSession& session) {
        session.lookUp(reference);
        require(permitted, HVSCANIO_BAD_ARGUMENT);
        require(!session.isShared(), HVSCANIO_SESSION_SHARED);
        owners = session.owners();
        *permitted = 1;
    });
    return owners;
}

}  // namespace

// Opening and closing

void HvScanio_Open_WithStatus(uint32_t, GxHostString resource, uint32_t* reference, HvScanioStatus* status) {
    withSession(status, [&](ScanSession& session) {
        if (reference) *reference = 0;
        require(resource && *resource, HVSCANIO_BAD_RESOURCE);
        require(reference, HVSCANIO_BAD_ARGUMENT);
        *reference = session.open(parseResource(textOf(resource).c_str()));
    });
}

int32_t HvScanio_Open(uint32_t unused, GxHostString resource, uint32_t* reference) {
    const int32_t code = codeOfCall(HvScanio_Open_WithStatus, unused, resource, reference);
    return code < 0 ? code : codeOf([&] { cleanUps.add(*reference); });
}

void HvScanio_Close_WithStatus(uint32_t reference, uint32_t reset, HvScanioStatus* status) {
    withSession(status, [&](ScanSession& session) { session.close(reference, reset != 0); });
}

int32_t HvScanio_Close(uint32_t reference, uint32_t reset) {
    const int32_t code = codeOfCall(HvScanio_Close_WithStatus, reference, reset);
    if (code == HVSCANIO_NO_SUCH_REFERENCE) return code;
    const int32_t removal = codeOf([&] { cleanUps.remove(reference); });
    return code < 0 ? code : removal;
}

void HvScanio_ConfigureRegisterAddresses_WithStatus(uint32_t reference, uint32_t resetAddress, uint32_t,
                                                    uint32_t controlAddress, HvScanioStatus* status) {
    withDesign(reference, status, [&](Design& design) {
        design.setControlAddresses({.reset = resetAddress, .control = controlAddress});
    });
}

int32_t HvScanio_ConfigureRegisterAddresses(uint32_t reference, uint32_t resetAddress, uint32_t unused,
                                            uint32_t controlAddress) {
    return codeOfCall(HvScanio_ConfigureRegisterAddresses_WithStatus, reference, resetAddress, unused,
                      controlAddress);
}

void HvScanio_ConfigureBitstreamVersion_WithStatus(uint32_t reference, uint32_t version,
                                                   HvScanioStatus* status) {
    withDesign(reference, status, [&](Design&) { checkBitstreamVersion(version); });
}

int32_t HvScanio_ConfigureBitstreamVersion(uint32_t reference, uint32_t version) {
    return codeOfCall(HvScanio_ConfigureBitstreamVersion_WithStatus, reference, version);
}

// Downloading

void HvScanio_OpenAndDownload_WithStatus(uint32_t idcode, uint32_t position, uint32_t instruction,
                                         uint32_t signatureAddress, const uint32_t* signature,
                                         uint32_t resetAddress, uint32_t controlAddress, uint32_t version,
                                         uint8_t force, const char* owner, const uint8_t* data,
                                         uint32_t length, uint32_t* reference, HvScanioOwnerList* owners,
                                         HvScanioStatus* status) {
    withSession(status, [&](ScanSession& session) {
        if (reference) *reference = 0;
        require(signature && owner && data && length > 0 && reference, HVSCANIO_BAD_ARGUMENT);
        const DesignRequest request{.resource = {idcode, position, instruction},
                                    .signatureAddress = signatureAddress,
                                    .signature = Signature(signature, Signature::extent),
                                    .addresses = {.reset = resetAddress, .control = controlAddress},
                                    .version = version,
                                    .isForced = force != 0,
                                    .owner = owner,
                                    .data = {data, length}};
        const ScanSession::Opened opened = session.openAndDownload(request, owners);
        *reference = opened.reference;
        if (status && !opened.wasDownloaded) record(*status, HVSCANIO_NO_DOWNLOAD_NEEDED);
    });
}

void HvScanio_Download_WithStatus(uint32_t reference, const uint8_t* data, uint32_t length,
                                  HvScanioStatus* status) {
    withDesign(reference, status, [&](Design& design) { design.download({data, data ? length : 0}); });
}

int32_t HvScanio_Download(uint32_t reference, GxHostByteArray data) {
    HvScanioStatus status = HVSCANIO_FRESH_STATUS;
    withDesign(reference, &status, [&](Design& design) { design.download(elementsOf(data)); });
    return status.code;
}

void HvScanio_IsItOKToDownload_WithStatus(uint32_t reference, int32_t* permitted, HvScanioOwnerList* owners,
                                          HvScanioStatus* status) {
    attempt(status, [&] {
        std::vector<std::string> texts = askForDownload(reference, permitted);
        if (owners) owners->texts = std::move(texts);
    });
}

int32_t HvScanio_IsItOKToDownload(uint32_t reference, int32_t* permitted, GxHostStringArray owners) {
    return HvScanio_PrepareForDownload(reference, permitted, owners);
}

void HvScanio_PrepareForDownload_WithStatus(uint32_t reference, int32_t* permitted, GxHostStringArray owners,
                                            HvScanioStatus* status) {
    attempt(status, [&] {
        if (owners) store(owners, {});
        const std::vector<std::string> texts = askForDownload(reference, permitted);
        if (owners) store(owners, texts);
    });
}

int32_t HvScanio_PrepareForDownload(uint32_t reference, int32_t* permitted, GxHostStringArray owners) {
    return codeOfCall(HvScanio_PrepareForDownload_WithStatus, reference, permitted, owners);
}

void HvScanio_CleanUpAfterDownload_WithStatus(uint32_t reference, uint32_t keep, GxHostString owner,
                                              HvScanioStatus* status) {
    if (keep) {
        withSession(status, [&](ScanSession& session) { session.setOwner(reference, textOf(owner)); });
    } else {
        attempt(status, [&] { HvScanio_Close(reference, 0); });
    }
}

int32_t HvScanio_CleanUpAfterDownload(uint32_t reference, uint32_t keep, GxHostString owner) {
    return codeOfCall(HvScanio_CleanUpAfterDownload_WithStatus, reference, keep, owner);
}

// Registers

void HvScanio_Read32_WithStatus(uint32_t reference, uint32_t address, uint32_t* value,
                                HvScanioStatus* status) {
    withDesign(reference, status, [&](Design& design) {
        require(value, HVSCANIO_BAD_ARGUMENT);
        *value = design.read(address);
    });
}

int32_t HvScanio_Read32(uint32_t reference, uint32_t address, uint32_t* value) {
    return codeOfCall(HvScanio_Read32_WithStatus, reference, address, value);
}

void HvScanio_Write32_WithStatus(uint32_t reference, uint32_t address, uint32_t value,
                                 HvScanioStatus* status) {
    withDesign(reference, status, [&](Design& design) { design.write(address, value); });
}

int32_t HvScanio_Write32(uint32_t reference, uint32_t address, uint32_t value) {
    return withoutTimeOut(codeOfCall(HvScanio_Write32_WithStatus, reference, address, value));
}

void HvScanio_ReadBig_WithStatus(uint32_t reference, uint32_t address, uint32_t count, GxHostWordArray values,
                                 HvScanioStatus* status) {
    attempt(status, [&] {
        const std::span<uint32_t> words = resizeToZeros(values, count);
        shared.use([&](ScanSession& session) { session.design(reference).readBlock(address, words); });
    });
}

int32_t HvScanio_ReadBig(uint32_t reference, uint32_t address, uint32_t count, GxHostWordArray values) {
    return withoutTimeOut(codeOfCall(HvScanio_ReadBig_WithStatus, reference, address, count, values));
}

void HvScanio_WriteBig_WithStatus(uint32_t reference, uint32_t address, GxHostWordArray values,
                                  HvScanioStatus* status) {
    withDesign(reference, status, [&](Design& design) { design.writeBlock(address, elementsOf(values)); });
}

int32_t HvScanio_WriteBig(uint32_t reference, uint32_t address, GxHostWordArray values) {
    return codeOfCall(HvScanio_WriteBig_WithStatus, reference, address, values);
}

// Running the design

void HvScanio_StartVI_WithStatus(uint32_t reference, HvScanioStatus* status) {
    withDesign(reference, status, [](Design& design) { design.start(); });
}

void HvScanio_StopVI_WithStatus(uint32_t reference, HvScanioStatus* status) {
    withDesign(reference, status, [](Design& design) { design.stop(); });
}

void HvScanio_Reset_WithStatus(uint32_t reference, HvScanioStatus* status) {
    withDesign(reference, status, [](Design& design) { design.reset(); });
}

int32_t HvScanio_Reset(uint32_t reference) { return codeOfCall(HvScanio_Reset_WithStatus, reference); }

void HvScanio_ReadStatusReg_WithStatus(uint32_t reference, uint8_t* running, uint8_t* done,
                                       HvScanioStatus* status) {
    DesignState state;
    withDesign(reference, status, [&](Design& design) {
        state = design.state();
        require(state.error == 0, state.error);
    });
    if (running) *running = state.isRunning;
    if (done) *done = state.isDone;
}
