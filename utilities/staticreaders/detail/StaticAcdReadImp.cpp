/*
 * Reads one keyed data file into a table of entries. The constructor gathers text in source_, that
 * of an override file ahead of the main file's, and then parses and dumps it, unless it is
 * deferred. In that case readFile() can append more files before decode() turns the text into
 * entries. decode() gives up source_, which ends the phase of reading: readFile() then refuses,
 * and a second decode() ends the process.
 */
#include "utilities/staticreaders/detail/StaticAcdReadImp.h"

#include <algorithm>

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/files/Port_FileName.h"
#include "foundation/portability/files/UT_PATH.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portstd/Letters.h"
#include "foundation/thread/Port_ThrGuard.h"
#include "foundation/thread/Port_ThrMutex.h"
#include "utilities/staticreaders/Switches.h"

namespace {

std::string inCapitals(std::string text) {
    std::ranges::transform(text, text.begin(), &Port::upper<char>);
    return text;
}

std::string withoutExtension(std::string path) {
    // The dot in front of the extension goes too: in "lib/cells.acd" the extension starts at 10,
    // so 9 characters stay, "lib/cells".
    if (const char* extension = UT_PATH::GetExt(path.c_str(), nullptr)) {
        path.resize(static_cast<std::size_t>(extension - path.c_str()) - 1);
    }
    return path;
}

}  // namespace

SearchKeys StaticAcdReadImp::searchKeysOf(KeyList list) {
    // The empty key is always in the set, and keys that differ only in case become one.
    SearchKeys keys{""};
    for (; list && *list; ++list) keys.insert(inCapitals(*list));
    return keys;
}

StaticAcdReadImp::StaticAcdReadImp(const char* file, const std::string& compareName, KeyList searchKeys,
                                   bool quiet, bool deferred)
    : compareName_(compareName), searchKeys_(searchKeysOf(searchKeys)) {
    // source_ stays unset here, so readFile() refuses and decode() ends the process.
    if (!file) return;
    const std::string root = withoutExtension(file);
    if (*file) location_ = root + ".acd";
    name_ = UT_PATH::GetTail(location_.c_str(), nullptr);
    // Counts the keys as the caller gave them, so "net" and "NET" are 2 here but one in
    // searchKeys_. Without a list the count stays 1.
    if (searchKeys) {
        givenSearchKeys_ = 0;
        while (searchKeys[givenSearchKeys_]) ++givenSearchKeys_;
    }
    source_.emplace();
    const bool required = !quiet && !deferred;
    // For "lib/cells.acd" the variable is DOR_CELLS.
    const std::string variable = "DOR_" + inCapitals(UT_PATH::GetTail(root.c_str(), nullptr));
    const char* const overridePath = Port_Env::GetTrustedEnv(variable.c_str());
    // An override adds to the main file instead of replacing it. It is loaded first because its
    // text has to stand in front, and a required main file must exist even so.
    const bool overridden = overridePath && loadOverride(overridePath);
    const bool loaded = loadMainFile(required);
    if (!loaded && !overridden) {
        // A required file that doesn't exist has already ended the process in loadMainFile(), so
        // the message below is for one that exists but can't be read.
        if (required) {
            PORT_MESSAGE("StaticReaders")
                .issueFatal(91, "Unable to load file or override file \"%s\".\n", file);
        }
        return;
    }
    if (deferred) return;
    decode();
    dump(file);
}

bool StaticAcdReadImp::loadOverride(const char* path) {
    PORT_MESSAGE("StaticReaders").issueWarning("ACD file override for file %s\n", path);
    if (!Port::File::exist(path) || !source_->load(path)) {
        PORT_MESSAGE("StaticReaders").issueFatal(19, "ACD file override for file %s failed.\n", path);
    }
    return true;
}

bool StaticAcdReadImp::loadMainFile(bool required) {
    if (!location_.empty() && Port::File::exist(location_)) return source_->load(location_.c_str());
    if (required) {
        PORT_MESSAGE("StaticReaders").issueFatal(19, "ACD file %s does not exists\n", location_);
    }
    return false;
}

bool StaticAcdReadImp::readFile(const char* path) {
    const Port_ThrGuard guard(lock_);
    // The main file is not taken a second time under the same path.
    if (!source_ || location_ == path) return false;
    if (location_.empty()) location_ = path;
    return source_->load(path);
}

bool StaticAcdReadImp::decode() {
    const Port_ThrGuard guard(lock_);
    if (!source_) PORT_MESSAGE("StaticReaders").issueFatal(19, "No buffer to decode.\n");
    parseAcd(*source_, searchKeys_, entries_);
    // Frees the text, which is no longer needed, and marks the file as parsed.
    source_.reset();
    valid_ = true;
    return true;
}

void StaticAcdReadImp::dump(const char* file) const {
    const auto show = [](const char* format, auto... values) {
        PORT_MESSAGE("StaticReaders").issueStatus(format, values...);
    };
    if (!valid_) return show("File is invalid.\n");
    // With a file name the dump appears only if the variable for that name is set; with null it
    // always does.
    if (file) {
        const std::string name(Port::FileName(file).GetBase());
        const std::string variable = std::string(DataSwitches::kDumpEntries) + '_' + inCapitals(name);
        if (!Port_Env::GetEnv(variable.c_str())) return;
    }
    // One lock for the dumps of all objects, so that their lines don't mix.
    static Port_ThrMutex oneAtATime;
    const Port_ThrGuard guard(oneAtATime);
    const std::string rule(52, '=');
    show("%s\n", rule);
    show("==> %s is located at %s\n", name_, location_);
    show("==> comparename = %s \n", compareName_);
    show("==> It has %d searchkey%s:\n", givenSearchKeys_, givenSearchKeys_ == 1 ? "" : "s");
    int index = 0;
    for (const std::string& key : searchKeys_) {
        show("==>   %d - %s\n", index++, key.empty() ? "*" : key.c_str());
    }
    show("%s\n==> Following %d field%s validated :\n", rule, static_cast<int>(entries_.size()),
         entries_.size() == 1 ? " is" : "s are");
    for (const auto& [entry, weight] : entries_) show("<%s> == <%s>\n", entry.first, entry.second);
    show("%s\n", rule);
}
