/*
 * Runs damaged command sequences in one session that stays open for the whole process. Its target
 * is the recorder plug-in, with recording switched off.
 */
#include <cstdio>
#include <cstdlib>
#include <string>

#include "engine/api/PelCore.h"
#include "tests/fuzz/formats.h"
#include "tests/support/recorder/RecordedTarget.h"

namespace {

// A session whose cable takes everything and gives nothing.
std::uint32_t openSession() {
    if (!std::getenv("DORVEL")) {
        std::puts("This format needs the installation's environment: source its settings.sh first.");
        std::exit(2);
    }
    // Set before the session is created, so that the path is there when plug-ins are looked for.
    setenv("DOR_PEL_PLUGIN_PATH", recorderPath().c_str(), 1);
    // Static because the session that is returned outlives this call and its target still refers
    // to the cable.
    static RecordedTarget cable;
    cable.isRecording = false;
    const std::string argument = cable.argument();
    const char* const argv[] = {argument.c_str()};
    const auto ignore = [](std::uint32_t, std::uint32_t, const char*) {};
    std::uint32_t session = 0;
    if (PelJtag_session_create(ignore, 0, nullptr, &session) != PELJTAG_SUCCESS ||
        PelJtag_target_open(session, "recorder", nullptr, 1, argv, nullptr) != PELJTAG_SUCCESS) {
        std::puts("The session doesn't open.");
        std::exit(2);
    }
    return session;
}

}  // namespace

std::vector<std::string> coreCommandSeeds() {
    return {"0 1 2 4 1 C 5", "01 1 0 01 0 0000001a 8F\n01 1 0 02 0 00000004 0",
            "0 3 F 0 1 40 0x0\n1 4 1 3F 1 +9 -1"};
}

void readCoreCommands(std::string_view bytes, const char*) {
    // Opened by the first input only; later ones find the session as the earlier ones left it.
    static const std::uint32_t session = openSession();
    // The size goes along in bits: six bytes are passed as 48.
    std::vector<std::uint8_t> answer(6);
    PelCore_runCoreCommandSequence(session, std::string(bytes).c_str(), answer.data(),
                                   static_cast<std::uint32_t>(8 * answer.size()), nullptr);
}
