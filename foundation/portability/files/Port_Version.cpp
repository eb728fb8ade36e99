/*
 * Answers questions about the release from the facts in fileset.txt and forms the lines with which
 * programs introduce themselves. Each question first calls prepare, which reads the file if the
 * flag of its kind is still set, and then ask, which looks into the table under a shared lock.
 * There is one table for all kinds, so a reading for one kind also changes what the others answer.
 */
#include "foundation/portability/files/Port_Version.h"

#include <array>
#include <atomic>
#include <mutex>
#include <shared_mutex>
#include <string>

#include "foundation/portability/detail/Version_Hash.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/files/Port_PathList.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/UT_STR.h"

namespace Port {
namespace {

constexpr const char* kCopyright = "Copyright (c) the Dorvel developers.  All rights reserved.";

// The values index Release::unread and kQuestions is their number. A new kind goes before it and
// needs its own `true` in that array: an element left out starts as false, and its first question
// would not read the file.
enum Question { Value, List, Oldest, kQuestions };

struct Release {
    // Guards the table. The flags are atomic because prepare tests them without the lock.
    std::shared_mutex lock;
    Version_Hash table;
    std::array<std::atomic<bool>, kQuestions> unread = {true, true, true};
};

Release& release() {
    // Never deleted, so destructors of static objects can still ask at the end of the process.
    static auto& release = *new Release;
    return release;
}

std::string findReleaseFile() {
    std::string path;
    // The first folder with a readable file wins, so a personal folder hides the installation.
    // Without any installation GetInstance ends the process.
    for (const auto& folder : DorvelPath::GetInstance()) {
        path = std::string(folder) + "/fileset.txt";
        if (File::canread(path)) return path;
    }
    PORT_MESSAGE("Portability")
        .issueError(
            "There is no readable fileset.txt filename in the list of DIVUDEVI or DORVEL environment "
            "variables\n");
    // This is the last path tried. If it can't be opened, readLines gives no lines, and the
    // questions are answered from what that leaves.
    return path;
}

std::vector<std::string> readLines(const std::string& path) {
    std::vector<std::string> lines;
    Stream* stream = File::open(path, Stream::Read, true);
    while (stream && !stream->geteof()) stream->readline(lines.emplace_back());
    File::close(stream);
    return lines;
}

// Reads the release file when this is the first question of its kind.
void prepare(Question question, const char* filesetPath) {
    Release& current = release();
    if (!current.unread[question]) return;
    // Messages are issued before the table is locked: who shows them may ask for the version.
    const std::string path = filesetPath ? filesetPath : findReleaseFile();
    // Reading and parsing happen outside the lock, so other questions go on with the old table.
    // Two threads may both read the file; the later table then stays.
    Version_Hash table = parseReleaseFile(readLines(path));
    const std::lock_guard guard(current.lock);
    current.table = std::move(table);
    // Cleared only after the table is in place: a thread that finds the flag false must not meet
    // the table from before.
    current.unread[question] = false;
}

// The plain `auto` returns a copy, made while the lock is held. A reference into the table could
// dangle as soon as prepare moves in another one.
template <class Answer>
auto ask(Answer answer) {
    const std::shared_lock guard(release().lock);
    return answer(release().table);
}

const char* given(const char* text) { return text ? text : ""; }

std::string_view takeDigits(std::string_view& text) {
    std::size_t count = 0;
    while (count < text.size() && UT_STR::IsDigit(text[count])) ++count;
    const std::string_view digits = text.substr(0, count);
    text.remove_prefix(count);
    return digits;
}

std::string_view takeDotAndDigits(std::string_view& text) {
    if (!text.starts_with('.')) return {};
    text.remove_prefix(1);
    return takeDigits(text);
}

}  // namespace

Version::String Version::getValue(const char* key, const char* date) {
    prepare(Value, nullptr);
    return ask([&](const Version_Hash& table) { return table.getValue(given(key), given(date)); });
}

Version::String Version::getValueInstall(const char* key, const char* filesetPath) {
    // Forces a reading even if values were asked for before; getValue below then finds the flag
    // cleared and uses this table. The other two flags stay as they are, so a first list question
    // afterwards may replace the table again.
    release().unread[Value] = true;
    prepare(Value, filesetPath);
    return getValue(key);
}

std::vector<Version::String> Version::getValueList(const char* key, const char* filesetPath) {
    prepare(List, filesetPath);
    return ask([&](const Version_Hash& table) { return table.getValueList(given(key)); });
}

Version::String Version::getOldestValue(const char* key) {
    prepare(Oldest, nullptr);
    return ask([&](const Version_Hash& table) { return table.getOldestValue(given(key)); });
}

void Version::ResetCache() {
    // The old table stays until the next question. As all flags are set, each kind then reads the
    // file once more.
    const std::lock_guard guard(release().lock);
    for (auto& unread : release().unread) unread = true;
}

void Version::init(const char* program, const char* programVersion) {
    print(program, programVersion);
    printCopyright();
}

void Version::print(const char* program, const char* programVersion) {
    PORT_MESSAGE("Portability")
        .issueStatus("Release %s - %s %s (%s)\n", getValue("version").c_str(), given(program),
                     given(programVersion), Port_Env::GetPlatformPath());
}

void Version::printCopyright() { PORT_MESSAGE("Portability").issueStatus("%s\n", kCopyright); }

const char* Version::getCopyright() { return kCopyright; }

Version::String Version::toString(const char* program, const char* programVersion) {
    return "Release " + std::string(getValue("version")) + ' ' + given(program) + ' ' +
           given(programVersion) + " (" + Port_Env::GetPlatformPath() + ')';
}

bool Version::splitVersion(const char* text, String& major, String& minor, String& patch) {
    // Each take call removes its piece from the front of `rest`: "3.1.4-beta" gives "3", "1" and
    // "4" and leaves "-beta" unread. The pieces are views into `text`, so it must not belong to
    // one of the three results.
    std::string_view rest = given(text);
    const std::string_view first = takeDigits(rest);
    const std::string_view second = takeDotAndDigits(rest);
    // "3." fails here, before any result is assigned; a missing patch is no failure and gives an
    // empty one.
    if (first.empty() || second.empty()) return false;
    major = first;
    minor = second;
    patch = takeDotAndDigits(rest);
    return true;
}

}  // namespace Port
