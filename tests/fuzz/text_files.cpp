/*
 * Provides seeds and readers for encoded text, release lists and settings. The readers work on the
 * file at the given path, leave the bytes argument alone and compare no results: what counts is
 * that every call comes back.
 */
#include <filesystem>

#include "foundation/portability/files/Port_Version.h"
#include "foundation/portability/files/UT_FILEENCODE.h"
#include "platform/settings/SettingsStore.h"
#include "tests/fuzz/formats.h"
#include "tests/support/TestFolder.h"

std::vector<std::string> encodedTextSeeds() {
    const platform::TestFolder folder;
    const std::string path = folder / "file";
    std::vector<std::string> seeds;
    // The same text is a seed twice, once for each value of the encoding switch.
    for (const bool encoded : {false, true}) {
        UT_FILEENCODE text;
        text.writeline("a line\r\n\nkey:value\n");
        text.dump(path.c_str(), encoded);
        seeds.push_back(folder.read("file"));
    }
    return seeds;
}

void readEncodedText(std::string_view, const char* path) {
    UT_FILEENCODE text;
    text.load(path);
    // Twenty bytes are few enough for longer lines and keys to meet the end of the buffer.
    char out[20];
    while (!text.geteof()) {
        text.readline(out, sizeof out);
        text.readkey(out, sizeof out, ":");
    }
}

std::vector<std::string> releaseFileSeeds() {
    // The second value holds "=" and "::" itself, so splitting at the last separator would cut it
    // short.
    return {"Sat Dec 26 04:33:21 UTC 2026::version=12.1\r\nMon Feb  2 10:00:00 GMT 2009::summary= a=b::c \n"};
}

void readReleaseFile(std::string_view, const char* path) {
    Port::Version::getValueInstall("version", path);
    Port::Version::getValueList("summary", path);
}

std::vector<std::string> settingsSeeds() {
    return {
        "\"at the root\" = 12\n[Tool/Window]\n\"\" = \"a \\\"text\\\" with\\n two lines\"\n[tool]\n\"x\" = "
        "0\n"};
}

void readSettings(std::string_view, const char* path) {
    platform::SettingsStore settings(path);
    // The names are asked for in another case than the seed spells them.
    settings.value("tool/window", "");
    settings.valueNames("Tool");
    settings.setValue("", "new", 5u);
    settings.removeKey("tool");
    std::filesystem::remove(path + std::string(".lock"));
}
