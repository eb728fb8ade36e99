/* Lists the slaves of a debug slave bus, and sets each transceiver with one channel to its lowest line rate.
 *     slave_bus host=NAME:PORT
 * The bus is on the first user scan chain of the first device behind a network virtual cable. */
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

#include "PelKbus.h"

#define DEVICE 0
#define BUS 1
#define SYSTEM_CLOCK "50" /* MHz; the design doesn't know its clocks, so the program tells them */
#define REFERENCE_CLOCK "125"
#define ONE_CHANNEL_TRANSCEIVER 67

static uint32_t session;

static void printError(uint32_t handle, uint32_t type, const char* text) {
    (void)handle;
    /* Other message types are dropped, and these go to stderr, so stdout holds just the list. */
    if (type == PEL_MSG_ERROR || type == PEL_MSG_WARNING) fprintf(stderr, "%s\n", text);
}

/* A call that fails has said why. */
static void must(uint32_t status) {
    if (PELJTAG_FAILED(status)) exit(1);
}

/* The map carries both the question and the answer: line_rate goes in as a key, and after the call
   the same map gives its value. The text is printed before the map is deleted, as it may belong to
   it. */
static void printLineRate(const PEL_SLAVE_REF* slave, const char* when) {
    PEL_CSTR_HASH_MAP request = PelContainer_hashmapCStr_new();
    PelContainer_hashmapCStr_setCStr(request, "line_rate", "");
    PelContainer_hashmapCStr_setCStr(request, "refclk_freq", REFERENCE_CLOCK);
    must(PelKbus_getParameters(session, slave, &request));
    printf("  %s at %s\n", when, PelContainer_hashmapCStr_getCStr(request, "line_rate"));
    PelContainer_hashmapCStr_delete(request);
}

static void setLowestLineRate(const PEL_SLAVE_REF* slave) {
    PEL_CSTR_HASH_MAP request = PelContainer_hashmapCStr_new();
    PEL_CSTR_VECTOR choices = PelContainer_vectorCStr_new();
    PelContainer_hashmapCStr_setCStr(request, "line_rate", "");
    PelContainer_hashmapCStr_setCStr(request, "refclk_freq", REFERENCE_CLOCK);
    must(PelKbus_getParameterChoices(session, slave, &request, &choices));

    const char* lowest = NULL;
    for (uint32_t i = 0; i < PelContainer_vectorCStr_size(choices); ++i) {
        const char* const choice = PelContainer_vectorCStr_getCStr(choices, i);
        printf("  offers %s\n", choice);
        /* Compares numbers, not text, where 10.3125 would come before 2.5. With 10.3125, 2.5 and 5
           on offer, 2.5 replaces 10.3125 and 5 changes nothing. The pointer comes from choices, so
           that vector is kept until the rate is set. */
        if (!lowest || atof(choice) < atof(lowest)) lowest = choice;
    }
    /* Without any choice nothing is set, and the transceiver keeps its rate. */
    if (lowest) {
        /* Reuses the request, which already has the reference clock; the chosen rate and the
           system clock are put in beside it. */
        PelContainer_hashmapCStr_setCStr(request, "line_rate", lowest);
        PelContainer_hashmapCStr_setCStr(request, "sysclk_freq", SYSTEM_CLOCK);
        must(PelKbus_setParameters(session, slave, &request));
    }
    PelContainer_vectorCStr_delete(choices);
    PelContainer_hashmapCStr_delete(request);
}

static void visit(const PEL_SLAVE_REF* slave) {
    PEL_CSTR_HASH_MAP info = PelContainer_hashmapCStr_new();
    PEL_CSTR_HASH_MAP registers = PelContainer_hashmapCStr_new(); /* empty, to get all */
    must(PelKbus_getSlaveInfo(session, slave, &info));
    must(PelKbus_initialize(session, slave));
    must(PelKbus_getRegisters(session, slave, &registers));
    /* The type comes as text in the info map. A slave of any type but 67 is just listed with its
       number of registers. */
    const int type = atoi(PelContainer_hashmapCStr_getCStr(info, "slave_type"));
    printf("slave %u: type %d, %u registers\n", slave->slaveIndex, type,
           PelContainer_hashmapCStr_size(registers));
    if (type == ONE_CHANNEL_TRANSCEIVER) {
        printLineRate(slave, "runs");
        setLowestLineRate(slave);
        printLineRate(slave, "now runs");
    }
    PelContainer_hashmapCStr_delete(registers);
    PelContainer_hashmapCStr_delete(info);
}

int main(int argc, char** argv) {
    const int asksForHelp = argc == 2 && (strcmp(argv[1], "-h") == 0 || strcmp(argv[1], "--help") == 0);
    if (argc != 2 || asksForHelp) {
        fputs("Usage: slave_bus host=NAME:PORT\n", asksForHelp ? stdout : stderr);
        return asksForHelp ? 0 : 2;
    }
    must(PelJtag_session_create(printError, 0, NULL, &session));
    /* Passes the program's one argument on as the target's only parameter, which is why main
       insists on exactly one. */
    must(PelJtag_target_open(session, "dorvel_dvc", NULL, 1, (const char* const*)argv + 1, NULL));
    must(PelJtag_target_lock(session, 1000, NULL));
    must(PelJtag_tap_autodetectChain(session, PELJTAG_SCAN_DEFAULT));

    uint32_t count = 0;
    must(PelKbus_getSlaveCount(session, DEVICE, BUS, &count));
    if (count == 0) fputs("The device has no slave bus. Does it run its design?\n", stderr);
    /* The index in the reference is the loop counter itself, running from 0 to count - 1. With no
       slaves the loop does nothing, the session is still closed, and the program ends with 1. */
    for (PEL_SLAVE_REF slave = {DEVICE, BUS, 0}; slave.slaveIndex < count; ++slave.slaveIndex) visit(&slave);
    must(PelJtag_session_destroy(session));
    return count == 0;
}
