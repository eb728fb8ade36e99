/*
 * Reads help maps into sections kept by key and turns a topic, index word or free text into places
 * to open. readFile takes a file's lines and hands them to beginSection, readInclude or
 * readStatement; an include leads back into readFile, and the nested files fill the same entries_.
 * The lookups pass a row of candidate sections to collectTargets, which takes the first that
 * exists and resolves its files on this machine or else to a web address. A map has to be read
 * before a lookup can find anything in it.
 */
#include "gui/appfw/help/detail/Gq_HelpMap.h"

#include <algorithm>
#include <optional>
#include <string_view>

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/files/Port_FileName.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "gui/appfw/basics/Gq_DataFileLocator.h"
#include "gui/appfw/basics/Gq_String.h"
#include "gui/appfw/help/detail/WebAddresses.h"
#include "gui/appfw/settings/detail/SettingsFile.h"

namespace {

using String = Gq_HelpMap::String;
using View = std::string_view;

constexpr char kBlanks[] = " \t";
constexpr char kNotFound[] = "topic_not_found";

String trimmed(View text) { return String(text).Trim(kBlanks); }

std::vector<String> wordsOf(const String& text, const char* separators) {
    std::vector<String> words;
    for (Port_Range range; text.NextTokenRange(range, separators);) words.push_back(text.Extract(range));
    return words;
}

// Sections and lookups both build their keys here, which is what makes them meet: "[ topic   two
// \t words ]" and a search for "two   words" under "topic" both give "topic two words". Case is
// kept, so "Early" doesn't find "early".
String keyOf(const String& text, const char* separators) {
    String key;
    for (const String& word : wordsOf(text, separators)) key += key.empty() ? word : String(" ") + word;
    return key;
}

String firstWordOf(const String& text) {
    const auto words = wordsOf(text, kBlanks);
    return words.empty() ? String() : words.front();
}

// readFiles_ is filled and asked with paths in this form, so that one file reached by different
// relative paths counts as the same.
String absolute(const String& path) { return Port::FileName(path.c_str()).GetAbsolutePath(true); }

// All at once, so that no file stays open while others are included.
std::optional<std::vector<String>> linesOf(const String& path) {
    if (!Port::File::isfile(path.c_str()) || !Port::File::canread(path.c_str())) {
        PORT_MESSAGE("GuiUtilities")
            .issueError("Cannot read file %s . Please check the installation\n", path);
        return std::nullopt;
    }
    Port::Stream* const stream = Port::File::open(path.c_str(), Port::Stream::Read, false);
    if (!stream) return std::nullopt;
    std::vector<String> lines;
    // With the outer blanks gone, readFile can tell an indented section or include by its first
    // character.
    for (String line; line.ReadLine(stream);) lines.push_back(trimmed(line));
    Port::File::close(stream);
    return lines;
}

void readStatement(const String& line, Gq_HelpMapEntry& section) {
    const View text = line;
    const std::size_t equals = text.find('=');
    // A statement needs something on both sides of its first '='. "file=" and "=file" are passed
    // over, while "file = a=b" gives "a=b".
    if (equals == View::npos || equals == 0 || equals == text.size() - 1) return;
    // Only the beginning of the line is compared, so "files = c" counts as a file too. A later
    // type replaces the earlier one; files and titles add up.
    if (text.starts_with("type")) {
        const auto words = wordsOf(line, " \t=");
        // The '=' is a separator here, so "type = URL" splits into "type" and "URL". For "type=="
        // only one word is left and the type becomes empty, which kindOf takes for a page.
        section.type = words.size() > 1 ? words[1] : String();
    } else if (text.starts_with("file")) {
        section.files.push_back(trimmed(text.substr(equals + 1)));
    } else if (text.starts_with("title")) {
        section.titles.push_back(trimmed(text.substr(equals + 1)));
    }
}

Gq_HelpMap::Kind kindOf(const String& type) {
    if (type.Compare("url", Port::StringCompare::IgnoreCase) == 0) return Gq_HelpMap::Kind::Url;
    if (type.Compare("acrobat", Port::StringCompare::IgnoreCase) == 0) return Gq_HelpMap::Kind::Pdf;
    return Gq_HelpMap::Kind::Page;
}

}  // namespace

bool Gq_HelpPreference::isAlwaysGoToWeb() const {
    // Being set is what counts for the variable, so a value of 0 turns this on as well.
    return Port_Env::GetEnv("DOR_GUI_HELP_ALWAYS_TO_WEB") ||
           gui::toolkitSettings().readBoolEntry("AlwayOnWeb");
}

String Gq_HelpPreference::getUrlPrefix() const {
    if (const char* location = Port_Env::GetEnv("DOR_GUI_HELP_WEB_LOCATION")) return location;
    return Gq_String::convert(gui::toolkitSettings().readEntry("HelpUrlPrefix"));
}

bool Gq_HelpMap::readFile(const String& path) {
    const auto lines = linesOf(path);
    if (!lines) return false;
    // Noted before the lines are handled: when two maps include each other, the inner include
    // finds the outer file here and stops instead of recursing without end.
    readFiles_.insert(absolute(path));

    // Null before the first section and inside a skipped one, so statements there are dropped. An
    // include leaves it alone, and statements after the include still go to the section before it.
    // The pointer survives the entries that the include adds, because a std::map doesn't move its
    // elements.
    Gq_HelpMapEntry* section = nullptr;
    for (const String& line : *lines) {
        if (line[0] == '[') {
            section = beginSection(line);
        } else if (line[0] == '#') {
            readInclude(line);
        } else if (section) {
            readStatement(line, *section);
        }
    }
    // Set after the includes, which set it too, so the folder of the outermost map remains. A path
    // without '/' gives an empty folder, since rfind's npos plus 1 is 0.
    folder_ = View(path).substr(0, View(path).rfind('/') + 1);
    read_ = true;
    return true;
}

Gq_HelpMapEntry* Gq_HelpMap::beginSection(const String& line) {
    const String key = keyOf(line, " \t[]");
    if (key.empty()) return nullptr;
    const auto [entry, isNew] = entries_.try_emplace(key);
    // A key that is already there yields null, so the repeated section can't add files to the
    // first one.
    return isNew ? &entry->second : nullptr;
}

// A name that isn't found is passed over, so "# some words" serves as a comment.
void Gq_HelpMap::readInclude(const String& line) {
    const std::size_t blank = View(line).find_first_of(kBlanks);
    if (blank == View::npos) {
        PORT_MESSAGE("GuiUtilities").issueInternal("include statement %s does not have space\n", line);
        return;
    }
    const String name = trimmed(View(line).substr(blank));
    if (name.empty()) {
        PORT_MESSAGE("GuiUtilities").issueInternal("include statement %s does not have filename\n", line);
        return;
    }
    const String path = Gq_DataFileLocator::findHelpMapFile(name);
    // The result is not passed on: an included map that can't be read doesn't make the including
    // one fail.
    if (!path.empty() && !readFiles_.contains(absolute(path))) readFile(path);
}

const Gq_HelpMapEntry* Gq_HelpMap::findEntry(const String& prefix, const String& text) const {
    // An empty prefix leaves only a leading blank, which keyOf drops, so the text alone becomes
    // the key.
    const auto found = entries_.find(keyOf(prefix + " " + text, kBlanks));
    return found == entries_.end() ? nullptr : &found->second;
}

Gq_HelpMap::Found Gq_HelpMap::lookupTopic(const String& text) const {
    Found found =
        collectTargets({findEntry("topic", text), findEntry("topic", kNotFound), findEntry({}, kNotFound)});
    // The titles are not shortened along with the targets.
    if (found.targets.size() > 1) found.targets.resize(1);
    return found;
}

Gq_HelpMap::Found Gq_HelpMap::lookupIndex(const String& text) const {
    return collectTargets({findEntry("index", text), findEntry({}, text), findEntry("index", kNotFound),
                           findEntry({}, kNotFound)});
}

Gq_HelpMap::Found Gq_HelpMap::lookupAny(const String& text) const {
    // For "errors 42" without a section of its own, [errors topic_not_found] is asked before the
    // general [topic_not_found].
    return collectTargets(
        {findEntry({}, text), findEntry(firstWordOf(text), kNotFound), findEntry({}, kNotFound)});
}

bool Gq_HelpMap::hasKey(const String& text) const {
    // The general topic_not_found is left out on purpose of the question: with it, each text would
    // count as known.
    return findEntry({}, text) || findEntry(firstWordOf(text), kNotFound);
}

Gq_HelpMap::Found Gq_HelpMap::collectTargets(std::initializer_list<const Gq_HelpMapEntry*> candidates) const {
    // The candidates are pointers, and identity makes the search stop at the first that isn't
    // null. A section found without files yields no targets; the later candidates are not asked
    // instead.
    const auto* const entry = std::ranges::find_if(candidates, std::identity());
    if (entry == candidates.end()) return {};

    const Kind kind = kindOf((*entry)->type);
    Found found{{}, (*entry)->titles};
    for (const String& value : (*entry)->files) {
        const String location = kind == Kind::Url ? value : resolveLocalFile(value);
        // An empty location means that the document isn't to be had here. Its kind then becomes
        // Url whatever the section says, so a PDF from the web goes to the browser.
        found.targets.push_back(location.empty() ? Target{buildWebUrl(value), Kind::Url}
                                                 : Target{location, kind});
    }
    return found;
}

String Gq_HelpMap::resolveLocalFile(const String& value) const {
    if (Gq_HelpPreference().isAlwaysGoToWeb()) return {};
    const View text = value;
    const String name = text.substr(0, text.find('#'));
    // The name ends at the first '#' and the anchor starts at the last: "installed.html#x#i"
    // becomes "installed.html" and "#i".
    const View anchor = name.size() == text.size() ? View() : text.substr(text.rfind('#'));

    String path = Gq_DataFileLocator::findDocFile(name);
    if (path.empty() && Port::File::canread((folder_ + name).c_str())) path = folder_ + name;
    return path.empty() ? path : path + anchor;
}

String Gq_HelpMap::buildWebUrl(const String& value) const {
    // The user's prefix goes before the one in the map's [prefix helpurl], and that before the
    // built-in address. The value is joined on without a separator, so a prefix has to bring its
    // own '/'.
    String prefix = Gq_HelpPreference().getUrlPrefix();
    const Gq_HelpMapEntry* own = findEntry("prefix", "helpurl");
    if (prefix.empty() && own && !own->files.empty()) prefix = own->files.front();
    if (prefix.empty()) prefix = String(gui::web::kDocumentation) + "/documents/dorvel10/";
    return prefix + value;
}
