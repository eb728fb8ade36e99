#pragma once

#include <map>
#include <set>
#include <vector>

#include "foundation/portability/text/Port_String.h"

// Whether help comes from the web, and from where. Read afresh at each call: the environment, else the
// settings.
class Gq_HelpPreference {
public:
    bool isAlwaysGoToWeb() const;
    Port::StringBase<char> getUrlPrefix() const;
};

// One section of a help map.
struct Gq_HelpMapEntry {
    Port::StringBase<char> type;
    std::vector<Port::StringBase<char>> files;
    std::vector<Port::StringBase<char>> titles;
};

// Tells where the help for a topic is. A map file:
//
//     #include common             reads data/helpmap/common.map, unless that has been read
//     [topic file-open]           or [index WORDS], or [WORDS]; the first section of a key holds
//     type = url                  or acrobat for PDF; anything else is a page for the browser
//     file = menus.html#open      any number of these, each with its
//     title = Opening files
//
// A document that is not on this machine is looked for on the web.
class Gq_HelpMap {
public:
    using String = Port::StringBase<char>;

    enum class Kind { Url, Pdf, Page };
    struct Target {
        String location;
        Kind kind;
    };
    struct Found {
        std::vector<Target> targets;
        std::vector<String> titles;
    };

    // False, with a message, when the file can't be read.
    bool readFile(const String& path);
    void readInclude(const String& line);
    bool isRead() const { return read_; }

    // The section "PREFIX TEXT", however many blanks are between its words; null when there is none.
    const Gq_HelpMapEntry* findEntry(const String& prefix, const String& text) const;
    // These fall back on the sections named topic_not_found. Of a topic only the first target counts.
    Found lookupTopic(const String& text) const;
    Found lookupIndex(const String& text) const;
    Found lookupAny(const String& text) const;
    bool hasTopic(const String& text) const { return findEntry("topic", text); }
    bool hasIndex(const String& text) const { return findEntry("index", text); }
    bool hasKey(const String& text) const;

private:
    // Null for a section that is to be skipped.
    Gq_HelpMapEntry* beginSection(const String& line);
    // Of the first of these sections that exists.
    Found collectTargets(std::initializer_list<const Gq_HelpMapEntry*> candidates) const;
    String resolveLocalFile(const String& value) const;
    String buildWebUrl(const String& value) const;

    String folder_;  // with its last '/'
    bool read_ = false;
    std::map<String, Gq_HelpMapEntry> entries_;
    std::set<String> readFiles_;
};
