// Writes the configuration of a board with one 4tlx25 into a vector file, for a programmer or a test system
// to play later.
//
//     write_vectors DESIGN FILE
//
// The extension of FILE chooses the format: .svf, .dsvf or .stapl.
#include <PelFpga.h>
#include <PelJtag.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

static uint32_t session;

// A name with an unknown extension is told as information, so that is shown, too.
static void showMessage(uint32_t handle, uint32_t type, const char* text) {
    (void)handle;
    if (type == PEL_MSG_DEBUG) return;
    const size_t length = strlen(text);  // not every text ends its line
    fprintf(stderr, "%s%s", text, length > 0 && text[length - 1] == '\n' ? "" : "\n");
}

static void must(uint32_t status, const char* step) {
    if (!PELJTAG_FAILED(status)) return;
    fprintf(stderr, "Could not %s.\n", step);
    PelJtag_session_destroy(session);
    exit(EXIT_FAILURE);
}

int main(int argc, char** argv) {
    const int asksForHelp = argc == 2 && (strcmp(argv[1], "-h") == 0 || strcmp(argv[1], "--help") == 0);
    if (argc != 3) {
        fputs("Usage: write_vectors DESIGN FILE.svf|FILE.dsvf|FILE.stapl\n", asksForHelp ? stdout : stderr);
        return asksForHelp ? 0 : 2;
    }
    char file[4200];
    snprintf(file, sizeof file, "file=%s", argv[2]);
    const char* const arguments[] = {file};
    must(PelJtag_session_create(showMessage, 0, NULL, &session), "begin a session");
    must(PelJtag_target_open(session, "dorvel_file", NULL, 1, arguments, NULL), "open the file");
    // DSVF has to split scans as long as these; the other formats ignore it.
    must(PelJtag_target_setOption(session, "device_type", "fpga"), "choose the kind of device");

    // A file answers nothing, so the chain can't be detected.
    must(PelJtag_target_lock(session, 0, NULL), "lock the file");
    must(PelJtag_tap_setDeviceCount(session, 1), "describe the chain");
    must(PelJtag_tap_setIRLength(session, 0, 10), "describe the chain");
    must(PelJtag_tap_setDeviceIdcode(session, 0, "00100001011000011001001100100001"), "describe the chain");

    // The device may run another design when the file is played. The player can't see when that has gone, so
    // it waits for as long as it may take.
    const uint8_t jprogram[] = {0xCB, 0x03};
    must(PelJtag_tap_shiftDeviceIR(session, 0, PELJTAG_SHIFT_WRITE, PELJTAG_RUN_TEST_IDLE, NULL, 10, jprogram,
                                   NULL, NULL, NULL),
         "clear the device");
    must(PelJtag_target_waitTime(session, 100000), "clear the device");

    uint32_t result;
    must((uint32_t)PelFpga_configureDeviceWithFile(session, 0, argv[1], 0, &result, NULL),
         "write the design");
    must(PelJtag_target_close(session), "finish the file");
    PelJtag_session_destroy(session);
    printf("%s configures the device.\n", argv[2]);
    return EXIT_SUCCESS;
}
