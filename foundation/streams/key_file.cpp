/*
 * Finds a named key in a text file whose lines read "name hexadecimal-digits". key_of() has
 * keyFileText() read the file through the path that keyFilePath() picks, takes the first fitting
 * line and lets bytesOf() turn its digits into bytes. Nothing is cached: each lookup reads the
 * file again, so a changed file counts from the next call on.
 */
#include "foundation/streams/key_file.h"

#include <charconv>
#include <cstdlib>
#include <filesystem>
#include <sstream>

#include "foundation/streams/detail/KeyFile.h"
#include "platform/files/FileContent.h"
#include "platform/process/DynamicLibrary.h"

namespace ksl::iostreams {
namespace {

constexpr std::uint64_t kLargestFile = 1 << 20;

// secure_getenv answers null in a program that runs with raised privileges, and an empty value
// counts as unset. Otherwise the library's own place decides: /opt/x/lib/a/libk.so leads to
// /opt/x/data/streams.keys.
std::string keyFilePath() {
    if (const char* chosen = ::secure_getenv("DORVEL_KEYS"); chosen && *chosen) return chosen;
    static const char inThisLibrary = 0;
    const auto folder = std::filesystem::path(platform::libraryPathOf(&inThisLibrary)).parent_path();
    return (folder / "../../data/streams.keys").lexically_normal();
}

// "1f0a" gives the bytes 0x1f and 0x0a. A pair such as "4g" stops the parser after one digit, and
// the whole key comes back empty.
std::vector<std::uint8_t> bytesOf(const std::string& hexadecimal) {
    std::vector<std::uint8_t> bytes(hexadecimal.size() / 2);
    const char* digits = hexadecimal.data();
    for (auto& byte : bytes) {
        if (std::from_chars(digits, digits + 2, byte, 16).ptr != digits + 2) return {};
        digits += 2;
    }
    return bytes;
}

}  // namespace

std::string keyFileText() {
    const auto path = keyFilePath();
    auto text = platform::fileContent(path, kLargestFile);
    if (!text) throw key_error("The key file \"" + path + "\" can't be read.");
    return *std::move(text);
}

std::vector<std::uint8_t> key_of(const std::string& name) {
    std::istringstream lines(keyFileText());
    for (std::string line; std::getline(lines, line);) {
        // The space belongs to the comparison, so that a name doesn't match a longer one that
        // begins with it.
        if (!line.starts_with(name + ' ')) continue;
        // A line whose digits can't be read is passed over; a later line with the same name may
        // still serve.
        if (auto key = bytesOf(line.substr(name.size() + 1)); !key.empty()) return key;
    }
    throw key_error("The key file \"" + keyFilePath() + "\" has no \"" + name + "\".");
}

}  // namespace ksl::iostreams
