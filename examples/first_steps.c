// The system's main job in one program: finds the devices of a chain, configures the first one, reads back
// how it does, and drives its signals.
//
//     first_steps BOARD DESIGN [KEY=VALUE…]
//
// BOARD is a virtual cable (name:port), a USB cable (USB21) or auto for the first cable that is found, DESIGN
// a configuration file; the rest goes to the session, such as port=50002 for the debug server. The same
// source is built twice: first_steps does its work at the debug server, first_steps_here in the engine that
// is linked to it.
#include <PelContainer.h>
#include <PelFpga.h>
#include <PelJtag.h>
#include <PelKnob.h>
#include <stdbool.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

enum { kDevice = 0, kLineWidth = 50, kNamesInLine = 6 };

static void showMessage(uint32_t session, uint32_t type, const char* text) {
    (void)session;
    if (type != PEL_MSG_ERROR && type != PEL_MSG_WARNING) return;
    const size_t length = strlen(text);  // not every text ends its line
    fprintf(stderr, "  %s%s", text, length > 0 && text[length - 1] == '\n' ? "" : "\n");
}

// Draws a line that grows with the bits that were sent, and ends it when all of them were.
static uint32_t showProgress(uint32_t session, uint32_t total, uint32_t current, uint32_t phase) {
    static int drawn;
    (void)session, (void)phase;
    for (const int wanted = total ? (int)((uint64_t)current * kLineWidth / total) : 0; drawn < wanted;
         ++drawn) {
        fputs(drawn == kLineWidth - 1 ? "#\n" : "#", stdout);
    }
    fflush(stdout);
    return 1;  // go on
}

static bool openCable(uint32_t session, const char* board) {
    const bool isVirtual = strchr(board, ':') != NULL;
    const char* type = isVirtual ? "dorvel_dvc" : strcmp(board, "auto") == 0 ? "auto" : "dorvel_vantorusb";
    char place[1024];
    snprintf(place, sizeof place, "%s=%s", isVirtual ? "host" : "port", board);
    const char* arguments[] = {place, "frequency=6000000"};
    PelJtagTargetInfo cable;
    if (PELJTAG_FAILED(PelJtag_target_open(session, type, NULL, isVirtual ? 1 : 2, arguments, &cable))) {
        if (isVirtual) {
            fprintf(stderr,
                    "No board answers at %s. simboard starts a simulated one,\n"
                    "which serves one program at a time.\n",
                    board);
        }
        return false;
    }
    if (!isVirtual)
        printf("The cable is a %s at %s, with %s.\n\n", cable.full_name, cable.port, cable.frequency);
    return true;
}

static bool findDevices(uint32_t session) {
    uint32_t count = 0;
    if (PELJTAG_FAILED(PelJtag_tap_autodetectChain(session, PELJTAG_SCAN_DEFAULT)) ||
        PELJTAG_FAILED(PelJtag_tap_getDeviceCount(session, &count)) || count == 0) {
        return false;
    }
    printf("Found %u device%s on the scan chain:\n", count, count == 1 ? "" : "s");
    for (uint32_t device = 0; device < count; ++device) {
        char code[33] = "", name[64] = "";
        PelJtag_tap_getDeviceIdcode(session, device, code, sizeof code);
        PelJtag_db_getDeviceNameForIdcode(session, code, name, sizeof name);
        printf("  %u: %s, identification code %08lX\n", device, *name ? name : "unknown",
               strtoul(code, NULL, 2));
    }
    return true;
}

// The status register comes as bits with a name for each; those that are set tell the device's state.
static bool readBack(uint32_t session) {
    uint8_t bits[4] = {0};
    char names[1024] = "";
    uint32_t usercode = 0;
    if (PelFpga_getConfigReg(session, kDevice, bits, 32, names, sizeof names) != PELFPGA_SUCCESS ||
        PelFpga_getUsercode(session, kDevice, &usercode) != PELFPGA_SUCCESS) {
        return false;
    }
    printf("\nRead back: user code %08X, and these bits set in the status register:", usercode);
    unsigned bit = 0, shown = 0;
    for (const char* name = strtok(names, ","); name && bit < 32; name = strtok(NULL, ","), ++bit) {
        if (bits[bit / 8] >> bit % 8 & 1) printf("%s%s", shown++ % kNamesInLine == 0 ? "\n  " : ", ", name);
    }
    printf("\n");
    return true;
}

static bool configure(uint32_t session, const char* design) {
    printf("\nConfiguring device %d with %s:\n", kDevice, design);
    uint32_t result = 0;
    const int32_t status = PelFpga_configureDeviceWithFile(
        session, kDevice, design, PELFPGA_PROGRAM | PELFPGA_CHECK_INSTRUCTION_DONE, &result, showProgress);
    if (status != PELFPGA_SUCCESS) return false;
    if (!(result & PELFPGA_INSTRUCTION_DONE)) {
        fprintf(stderr, "  The device took the data but doesn't start: its DONE stays low.\n");
        readBack(session);  // the status tells why
        return false;
    }
    printf("  It runs its design now.\n");
    return true;
}

static bool driveSignals(uint32_t session) {
    const PEL_CORE_REF core = {kDevice, 1, 1};
    const uint32_t fourBits[] = {0, 1, 2, 3};
    uint32_t isThere = 0;
    if (PelKnob_isKnobCore(session, &core, &isThere) != 0 || !isThere ||
        PelKnob_initCore(session, &core) != 0 ||
        PelKnob_defineBus(session, &core, "leds", PELKNOB_ASYNC_OUTPUT, fourBits, 4) != 0 ||
        PelKnob_defineBus(session, &core, "switches", PELKNOB_ASYNC_INPUT, fourBits, 4) != 0) {
        return false;
    }
    printf("\nDriving signals inside the design (this board wires its leds back to its switches):\n");
    bool isFine = true;
    const char* patterns[] = {"5", "A"};
    for (size_t i = 0; i < 2 && isFine; ++i) {
        PEL_CSTR_HASH_MAP outputs = PelContainer_hashmapCStr_new();
        PEL_CSTR_HASH_MAP inputs = PelContainer_hashmapCStr_new();
        PelContainer_hashmapCStr_setCStr(outputs, "leds", patterns[i]);
        isFine = PelKnob_writeValues(session, &core, &outputs) == 0 &&
                 PelKnob_readValues(session, &core, &inputs) == 0;
        if (isFine) {
            printf("  leds set to %s, switches read %s\n", patterns[i],
                   PelContainer_hashmapCStr_getCStr(inputs, "switches"));
        }
        PelContainer_hashmapCStr_delete(outputs);
        PelContainer_hashmapCStr_delete(inputs);
    }
    return isFine;
}

int main(int argc, char** argv) {
    const bool asksForHelp = argc == 2 && (strcmp(argv[1], "-h") == 0 || strcmp(argv[1], "--help") == 0);
    if (argc < 3) {
        fputs("Usage: first_steps BOARD DESIGN [KEY=VALUE...]\n", asksForHelp ? stdout : stderr);
        return asksForHelp ? 0 : 2;
    }
    setvbuf(stdout, NULL, _IOLBF, 0);  // errors then stand where they happen, also in a file
    uint32_t session = 0;
    if (PELJTAG_FAILED(PelJtag_session_create(showMessage, (uint32_t)argc - 3, (const char* const*)argv + 3,
                                              &session))) {
        fprintf(stderr, "There is no session. The manual's page on messages (docs/messages.md) helps on.\n");
        return 1;
    }

    const bool isFine = openCable(session, argv[1]) &&
                        !PELJTAG_FAILED(PelJtag_target_lock(session, 1000, NULL)) &&  // the chain is ours now
                        findDevices(session) && configure(session, argv[2]) && readBack(session) &&
                        driveSignals(session);
    PelJtag_session_destroy(session);  // also unlocks and closes the target
    return isFine ? 0 : 1;
}
