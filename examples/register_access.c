/* Downloads a design over a USB cable, works with its registers, and starts, stops and resets it.
 *     simboard --design=sample.bit
 *     simboard --cable=usb --registers=2 -- register_access sample.bit
 * No debug server has to run: the library starts one, which ends with the program. Link with -lHvScanio, and
 * with -rdynamic so that the library finds GxHost_resizeArray below. */
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

#include "HvScanio.h"

/* The sample design of the simulated board: its device, its user scan chain, and its registers. */
#define IDCODE 0x1619321
#define POSITION 0
#define USER_INSTRUCTION 0x3C3
#define BITSTREAM_VERSION 2
#define SCRATCH_REGISTER 0x10
#define QUEUE_REGISTER 0x100
#define SIGNATURE_REGISTER 0x1FF0
#define CONTROL_REGISTER 0x1FF4
#define RESET_REGISTER 0x1FF8
static const uint32_t signature[4] = {0x9E3779B1, 0x9E3879B2, 0x9E3979B3, 0x9E3A79B4};

/* Calls do nothing once the record holds an error, so it is enough to look at it now and then. */
static HvScanioStatus status = HVSCANIO_FRESH_STATUS;

static void stopOnError(const char* what) {
    if (status.code >= 0) return;
    fprintf(stderr, "%s failed with %d in %s:%d\n", what, status.code, status.source, status.line);
    exit(1); /* the library closes what is open */
}

/* The one function of a graphical host that this program has to play: block reads ask it for their memory. */
int32_t GxHost_resizeArray(int32_t elementType, int32_t dimensions, void*** handle, int32_t count) {
    if (elementType != GXHOST_UINT32 || dimensions != 1) return HVSCANIO_BAD_ARGUMENT;
    void* block = realloc(**handle, sizeof(struct GxHostWordBlock) + (size_t)count * sizeof(uint32_t));
    if (!block) return HVSCANIO_OUT_OF_MEMORY;
    **handle = block;
    return 0;
}

static uint8_t* readFile(const char* path, uint32_t* length) {
    FILE* file = fopen(path, "rb");
    const int64_t size = file && fseek(file, 0, SEEK_END) == 0 ? ftell(file) : -1;
    uint8_t* data = size > 0 && size <= UINT32_MAX ? malloc((size_t)size) : NULL;
    if (!data || fseek(file, 0, SEEK_SET) != 0 || fread(data, (size_t)size, 1, file) != 1) {
        fprintf(stderr, "cannot read %s\n", path);
        exit(1);
    }
    fclose(file);
    *length = (uint32_t)size;
    return data;
}

static uint32_t openDesign(const char* path) {
    uint32_t length, reference;
    uint8_t* data = readFile(path, &length);
    HvScanio_OpenAndDownload_WithStatus(IDCODE, POSITION, USER_INSTRUCTION, SIGNATURE_REGISTER, signature,
                                        RESET_REGISTER, CONTROL_REGISTER, BITSTREAM_VERSION, 0, "the example",
                                        data, length, &reference, NULL, &status);
    free(data);
    stopOnError("opening");
    puts(status.code == HVSCANIO_NO_DOWNLOAD_NEEDED ? "the device holds this design already"
                                                    : "downloaded the design");
    status.code = HVSCANIO_SUCCESS; /* a warning would stay */
    return reference;
}

static void printScratchRegister(uint32_t reference, const char* when) {
    uint32_t value;
    HvScanio_Read32_WithStatus(reference, SCRATCH_REGISTER, &value, &status);
    stopOnError("reading a register");
    printf("%sregister 0x%X holds 0x%08X\n", when, SCRATCH_REGISTER, value);
}

static void useQueue(uint32_t reference) {
    enum { COUNT = 5 };
    static const uint32_t primes[COUNT] = {2, 3, 5, 7, 11};
    struct GxHostWordBlock* sent = malloc(sizeof *sent + sizeof primes);
    struct GxHostWordBlock* received = NULL;
    if (!sent) exit(1);
    for (sent->count = 0; sent->count < COUNT; ++sent->count)
        sent->elements[sent->count] = primes[sent->count];

    HvScanio_WriteBig_WithStatus(reference, QUEUE_REGISTER, &sent, &status);
    HvScanio_ReadBig_WithStatus(reference, QUEUE_REGISTER, COUNT, &received, &status);
    stopOnError("using the queue");
    printf("the queue gives back");
    for (int32_t i = 0; i < received->count; ++i) printf(" %u", received->elements[i]);
    printf("\n");
    free(sent);
    free(received);
}

static void printState(uint32_t reference, const char* when) {
    uint8_t running;
    HvScanio_ReadStatusReg_WithStatus(reference, &running, NULL, &status);
    stopOnError("running the design");
    printf("%s the design %s\n", when, running ? "runs" : "stands still");
}

int main(int count, char** arguments) {
    const int asksForHelp =
        count == 2 && (strcmp(arguments[1], "-h") == 0 || strcmp(arguments[1], "--help") == 0);
    if (count != 2 || asksForHelp) {
        fputs("Usage: register_access DESIGN.bit\n", asksForHelp ? stdout : stderr);
        return asksForHelp ? 0 : 2;
    }
    /* The second time the signature shows that the design is there. */
    HvScanio_Close_WithStatus(openDesign(arguments[1]), 0, &status);
    stopOnError("closing");
    const uint32_t reference = openDesign(arguments[1]);

    HvScanio_Write32_WithStatus(reference, SCRATCH_REGISTER, 0x12345678, &status);
    printScratchRegister(reference, "");
    useQueue(reference);

    HvScanio_StartVI_WithStatus(reference, &status);
    printState(reference, "after the start");
    HvScanio_StopVI_WithStatus(reference, &status);
    printState(reference, "after the stop");
    HvScanio_Reset_WithStatus(reference, &status);
    printScratchRegister(reference, "after the reset ");

    HvScanio_Close_WithStatus(reference, 0, &status);
    stopOnError("closing");
    return 0;
}
