/* Drives the first chain that a target offers, with nothing but the installed header and library:
 *     ChainTour <target type> [key=value ...]
 */
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

#include "PelJtag.h"

static void printMessage(uint32_t handle, uint32_t type, const char* text) {
    printf("session %#x, message %#x: %s", handle, type, text);
}

/* Ends the program when a call fails; the session's message has told why. */
static void must(uint32_t status, const char* what) {
    if (!PELJTAG_FAILED(status)) return;
    printf("%s failed with %#x\n", what, status);
    exit(1);
}
#define MUST(call) must(call, #call)

static void listTargets(uint32_t session) {
    uint32_t count = 0;
    MUST(PelJtag_session_getTargetCount(session, &count));
    for (uint32_t i = 0; i < count; ++i) {
        char target[64], plugin[64];
        MUST(PelJtag_session_getTargetByIndex(session, i, NULL, 0, target, sizeof target, plugin,
                                              sizeof plugin));
        printf("target type %s of plug-in %s\n", target, plugin);
    }
}

static void describeDevice(uint32_t session, uint32_t index) {
    char idcode[33], name[64];
    uint32_t irLength = 0;
    MUST(PelJtag_tap_getDeviceIdcode(session, index, idcode, sizeof idcode));
    MUST(PelJtag_db_lookupDevice(session, idcode, name, sizeof name, &irLength, NULL, 0));
    printf("device %u: %s is a %s with an instruction register of %u bits\n", index, idcode,
           *name ? name : "stranger", irLength);
}

/* Puts all devices into bypass, so that the chain only delays what goes through it. */
static void shiftThroughBypass(uint32_t session, uint32_t devices) {
    uint8_t ones[64];
    const uint8_t in[4] = {0x78, 0x56, 0x34, 0x12};
    uint8_t out[4] = {0};
    uint32_t irLength = 0, irBits = 0;
    memset(ones, 0xFF, sizeof ones);
    for (uint32_t i = 0; i < devices; ++i) {
        MUST(PelJtag_tap_getIRLength(session, i, &irLength));
        irBits += irLength;
    }
    MUST(PelJtag_tap_shiftChainIR(session, PELJTAG_SHIFT_WRITE, PELJTAG_RUN_TEST_IDLE, NULL, irBits, ones,
                                  NULL, NULL, NULL));
    MUST(PelJtag_tap_shiftChainDR(session, PELJTAG_SHIFT_READWRITE, PELJTAG_RUN_TEST_IDLE, NULL, 32, in, out,
                                  NULL, NULL));
    printf("12345678 comes back as %02x%02x%02x%02x\n", out[3], out[2], out[1], out[0]);
}

int main(int argc, char** argv) {
    uint32_t session = 0, other = 0, devices = 0, lock = 0;
    char version[128];
    if (argc < 2) return 2;
    MUST(PelJtag_session_getAPIVersion(NULL, version, sizeof version));
    MUST(PelJtag_session_create(printMessage, 0, NULL, &session));
    MUST(PelJtag_session_create(printMessage, 0, NULL, &other));
    printf("%s, sessions %#x and %#x\n", version, session, other);
    listTargets(other);
    MUST(PelJtag_session_destroy(other));

    MUST(PelJtag_target_open(session, argv[1], NULL, (uint32_t)argc - 2, (const char* const*)argv + 2, NULL));
    MUST(PelJtag_target_lock(session, 1000, &lock));
    MUST(PelJtag_tap_autodetectChain(session, PELJTAG_SCAN_DEFAULT));
    MUST(PelJtag_tap_getDeviceCount(session, &devices));
    for (uint32_t i = 0; i < devices; ++i) describeDevice(session, i);
    shiftThroughBypass(session, devices);
    MUST(PelJtag_target_unlock(session));
    MUST(PelJtag_target_close(session));
    MUST(PelJtag_session_destroy(session));
    return 0;
}
