/* Finds the debug cores of a chain and drives a virtual I/O core, with nothing but the installed headers and
 * libraries:
 *     KnobTour <target type> [key=value ...]
 */
#include <stdio.h>
#include <stdlib.h>

#include "PelKnob.h"

/* Handed to the session when it is created, so that the library's messages appear among the
   program's own output. */
static void printMessage(uint32_t handle, uint32_t type, const char* text) {
    printf("session %#x, message %#x: %s\n", handle, type, text);
}

/* Ends the program when a call fails; the session's message has told why. */
static void must(uint32_t status, const char* what) {
    /* A failure ends the program at once, without destroying the session or freeing maps; that is
       left to the end of the process. */
    if (!PELJTAG_FAILED(status)) return;
    printf("%s failed with %#x\n", what, status);
    exit(1);
}
/* The call is also turned into text, so a failure prints the very expression that failed. */
#define MUST(call) must((uint32_t)(call), #call)

/* Prints the cores of a device and gives the place of its first virtual I/O core. */
static int listCores(uint32_t session, uint32_t device, PEL_CORE_REF* knob) {
    /* Set anew for each core by the query below, before it is read. */
    uint32_t count = 0, isKnob = 0;
    int found = 0;
    MUST(PelCore_getCoreCount(session, device, 1, &count));
    printf("device %u has %u debug cores:", device, count);
    for (uint32_t i = 0; i < count; ++i) {
        const PEL_CORE_REF core = {device, 1, i};
        PEL_CORE_INFO info;
        MUST(PelCore_getCoreStatus(session, &core, &info, NULL, 0));
        MUST(PelKnob_isKnobCore(session, &core, &isKnob));
        printf(" type %u%s", info.core_type, isKnob ? " (virtual I/O)" : "");
        /* Only the first match is kept, but the loop goes on so that all cores are printed.
           Without a match *knob is never written, and the caller must go by the result. */
        if (!isKnob || found) continue;
        *knob = core;
        found = 1;
    }
    printf("\n");
    return found;
}

/* Sends a map with a single entry, so the other outputs are not named in the write. The name must
   have been defined for the core before. */
static void writeOne(uint32_t session, const PEL_CORE_REF* core, const char* name, const char* value) {
    PEL_CSTR_HASH_MAP values = PelContainer_hashmapCStr_new();
    PelContainer_hashmapCStr_setCStr(values, name, value);
    MUST(PelKnob_writeValues(session, core, &values));
    PelContainer_hashmapCStr_delete(values);
}

static void show(uint32_t session, const PEL_CORE_REF* core, const char* what) {
    PEL_CSTR_HASH_MAP values = PelContainer_hashmapCStr_new();
    MUST(PelKnob_readValues(session, core, &values));
    printf("%s: switches %s, up %s, down %s; pulse %s, up %s\n", what,
           PelContainer_hashmapCStr_getCStr(values, "switches"),
           PelContainer_hashmapCStr_getCStr(values, "switches.activity_up"),
           PelContainer_hashmapCStr_getCStr(values, "switches.activity_down"),
           PelContainer_hashmapCStr_getCStr(values, "pulse"),
           PelContainer_hashmapCStr_getCStr(values, "pulse.sync_activity_up"));
    /* Deleted only after printf() has used the texts that were taken from the map. */
    PelContainer_hashmapCStr_delete(values);
}

int main(int argc, char** argv) {
    const uint32_t lowFour[] = {0, 1, 2, 3};
    uint32_t session = 0, devices = 0;
    PEL_CORE_REF core;
    /* Also keeps argc - 2 below from wrapping round to a huge count when no target type is given. */
    if (argc < 2) return 2;
    MUST(PelJtag_session_create(printMessage, 0, NULL, &session));
    /* What follows the target type is passed on as it stands; with no such arguments the count is
       0. */
    MUST(PelJtag_target_open(session, argv[1], NULL, (uint32_t)argc - 2, (const char* const*)argv + 2, NULL));
    MUST(PelJtag_target_lock(session, 1000, NULL));
    MUST(PelJtag_tap_autodetectChain(session, PELJTAG_SCAN_DEFAULT));
    MUST(PelJtag_tap_getDeviceCount(session, &devices));
    for (uint32_t device = 0; device < devices; ++device) {
        /* Skips devices without a virtual I/O core, for which core would be unset or still that of
           an earlier device. */
        if (!listCores(session, device, &core)) continue;
        MUST(PelKnob_initCore(session, &core));
        /* The names used by writeOne() and show() are defined here first. Both buses take bits 0
           to 3, of the outputs and of the inputs. */
        MUST(PelKnob_defineBus(session, &core, "leds", PELKNOB_ASYNC_OUTPUT, lowFour, 4));
        MUST(PelKnob_defineBus(session, &core, "switches", PELKNOB_ASYNC_INPUT, lowFour, 4));
        MUST(PelKnob_defineSignal(session, &core, "pulse", PELKNOB_SYNC_OUTPUT, 0));
        /* The same name once more, now for the input, so "pulse" can be both sent and read back. */
        MUST(PelKnob_defineSignal(session, &core, "pulse", PELKNOB_SYNC_INPUT, 0));
        writeOne(session, &core, "leds", "05");
        show(session, &core, "leds lit");
        /* From 05 to 06 bit 0 goes off, bit 1 comes on and bit 2 stays. Where the design leads the
           LEDs back to the switches, the next reading can thus show activity both up and down. */
        writeOne(session, &core, "leds", "06");
        writeOne(session, &core, "pulse.pulsetrain", "00010000");
        show(session, &core, "leds changed, a pulse sent");
    }
    MUST(PelJtag_session_destroy(session));
    /* Also reached when no device had a virtual I/O core; 1 stands for a failed call and 2 for a
       missing target type. */
    return 0;
}
