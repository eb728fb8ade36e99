/*
 * Hands damaged device lists and plug-in descriptors to the engine through its C interface. Each
 * input gets a session of its own, which is destroyed when the reader returns. For descriptors, a
 * temporary folder holds a link to a working plug-in with the damaged text beside it, and an
 * environment variable leads the engine there.
 */
#include <cstdlib>
#include <filesystem>

#include "engine/api/PelJtag.h"
#include "tests/fuzz/formats.h"
#include "tests/support/TestFolder.h"
#include "tests/support/recorder/RecordedTarget.h"

namespace {

// Owns an engine session. It can't be copied, since two owners would destroy the same handle.
class Session {
public:
    Session() {
        if (PELJTAG_FAILED(PelJtag_session_create([](auto, auto, auto) {}, 0, nullptr, &handle_)))
            std::abort();
    }
    ~Session() { PelJtag_session_destroy(handle_); }
    Session(const Session&) = delete;
    Session& operator=(const Session&) = delete;

    operator std::uint32_t() const { return handle_; }

private:
    std::uint32_t handle_ = 0;
};

// A plug-in that works, but for its descriptor.
class DescribedPlugin {
public:
    DescribedPlugin() {
        // Comes first because creating a link doesn't create the folders above it.
        folder_.write(kBase + ".xml", "");
        std::filesystem::create_symlink(recorderPath() + "/plugins/Test/recorder/recorder.so",
                                        folder_ / (kBase + ".so"));
        setenv("DOR_PEL_PLUGIN_PATH", folder_.path().c_str(), 1);
    }
    void describe(std::string_view text) { folder_.write(kBase + ".xml", std::string(text)); }

private:
    static inline const std::string kBase = "plugins/Test/described/described";

    platform::TestFolder folder_;
};

}  // namespace

std::vector<std::string> deviceListSeeds() {
    return {
        "# made up\nXXXX_0000011_000110000_001100100001  6  3 0  one # the first\n"
        "xxxx00000110001100000011001000X1,65535,3,1,two\r\n\n"};
}

void readDeviceList(std::string_view bytes, const char* path) {
    const Session session;
    PelJtag_db_addDeviceData(session, path, bytes.data(), static_cast<std::uint32_t>(bytes.size()));
    // The first code fits both seed lines when their x is taken as either bit; the others are far
    // too short.
    for (const char* const code : {"00000000011000110000001100100001", "1", ""}) {
        // The seeds' names, one and two, just fill four bytes with their terminator, so a longer
        // name meets the size limit.
        char name[4];
        char bypass[4];
        std::uint32_t irLength = 0;
        PelJtag_db_lookupDevice(session, code, name, sizeof name, &irLength, bypass, sizeof bypass);
    }
}

std::vector<std::string> pluginDescriptorSeeds() {
    // By the rules of XML the second name reads two<, joined from text, a character reference and
    // a CDATA section. With its terminator it needs five bytes, one more than readPluginDescriptor
    // offers.
    const std::string plugin =
        "<PelPlugin a='1'><targetname>one</targetname><!-- or -->"
        "<targetname>tw&#x6F;<![CDATA[<]]></targetname></PelPlugin>\n";
    return {"<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n" + plugin,
            "<!DOCTYPE PelPlugin [<!ENTITY e \"two\">]>\n" + plugin};
}

void readPluginDescriptor(std::string_view bytes, const char*) {
    static DescribedPlugin plugin;
    plugin.describe(bytes);
    // Created after the descriptor is written, so that the engine meets this input and not the one
    // before.
    const Session session;
    std::uint32_t targets = 0;
    PelJtag_session_getTargetCount(session, &targets);
    for (std::uint32_t i = 0; i < targets; ++i) {
        char xml[100];
        char name[4];
        PelJtag_session_getTargetByIndex(session, i, xml, sizeof xml, name, sizeof name, nullptr, 0);
    }
}
