#pragma once

#include <memory>
#include <utility>

#include "platform/Export.h"
#include "utilities/staticreaders/Sfp_ACD.h"

class StaticAcdReadImp;

// Keyed data files (".acd") hold what the system knows about device families, cables and the like, as
// blocks of entries:
//
//     # A comment up to the end of the line.
//     ::                              a block for every reader
//     FAMILY = tornel;                blanks go, but for "quoted text" and (parentheses)
//     RANGES = C,I;                   a list, to be read by fields; ':', ',' and '|' separate fields,
//     SPEEDS = 4,100 : 5,133;         at most two of them in one entry
//     NOTE   = "two words";;          a second ';' ends the block
//     3B500E:PK100::                  only for readers that have the search key "3b500e:pk100"
//     RANGES = C;;                    the longest search key wins; of equal ones the first entry
//
// A ';' always ends an entry, also in quotes and comments. A mistake in a file ends the process with a
// message that names file and line.
//
// When the environment variable DOR_PEL_JTPAPI names a file, that one is read in front of every
// "pel_jtpapi.acd", and so on for other names; its entries win over those of equal blocks.
//
// A reader and its copies may be used by several threads, as long as none adds entries while another
// goes through them or keeps a value's place. Texts that are answered as pointers live as long as a
// reader of the file.
class DORVEL_API StaticAcdRead {
public:
    using Text = Port::StringBase<char>;
    using Iterator = Sfp_ACD::Iterator;
    using Entry = Sfp_ACD::Entry;

    // Opens `file`, whatever its extension as ".acd". `searchkeys` ends with a null; without them only
    // the blocks for every reader count.
    //   quiet     a missing file makes an invalid reader instead of ending the process
    //   deferred  parsing waits for Decode(), so that ReadFile() can add more files
    //   shared    take the file as another shared reader with the same name and keys has parsed it;
    //             PM_DEVKEY_CACHE=NO lets each parse it anew. `comparename` is that name, otherwise it
    //             is made from the file's.
    StaticAcdRead(const char* file, const char* comparename, const char* const* searchkeys, bool quiet,
                  bool deferred, bool shared);

    // Appends a file to the text that waits for Decode(). False for the reader's own file, for one that
    // can't be read, and after parsing.
    bool ReadFile(const char* path);
    // Whether any file was loaded that waits for Decode().
    bool IsLoaded() const;
    // Parses what was loaded, once.
    bool Decode();

    // An invalid reader has no entries.
    bool IsValid() const;
    const char* getlocation() const;
    const char* getcomparename() const;
    // The number of search keys as they were given, 1 without a list; and of different ones, with the
    // empty one of the blocks for every reader.
    short getnsearchkeys() const;
    unsigned size() const;
    int getnumkeys() const;

    // The value of a key, null when the file has none. Keys have their case.
    const char* getkeyeddata(const char* key) const;

    // One field of a value or text: split at the first character of `sep1`, of which part `index1` is
    // taken, and that split at `sep2`. Without separators it is the whole text. Blanks around it are
    // dropped; it is empty when there is no such field.
    Text GetStringByKey(const char* key, const char* sep1 = nullptr, short index1 = 0,
                        const char* sep2 = nullptr, short index2 = 0) const;
    Text GetStringByString(const char* text, const char* sep1, short index1, const char* sep2,
                           short index2) const;
    static Text GetStringFromString(const char* text, char sep1, short index1, char sep2, short index2);

    // How many fields there are: of a text split at `sep1`, 0 when it has no `sep1`; and the most that one
    // of them has when split at `sep2`. With `sep2` empty fields don't count.
    std::pair<short, short> GetMaxIndex(const char* key, char sep1, char sep2) const;
    std::pair<short, short> GetMaxIndexByString(const char* text, char sep1, char sep2) const;
    static std::pair<short, short> GetMaxIndexFromString(const char* text, char sep1, char sep2);

    // How many fields there are, also empty ones. With `sep1` alone `count1` receives those of the text;
    // with both, `count1` names one of them and `count2` receives the number of its parts.
    void getmaxindex(const char* key, const char* sep1, short& count1, const char* sep2, short& count2) const;
    void getmaxindexbystring(const char* text, const char* sep1, short& count1, const char* sep2,
                             short& count2) const;

    Iterator begin() const;
    Iterator end() const;
    // Adds an entry for all who share the file, unless the key is there. Answers the key's entry and
    // whether it is new.
    std::pair<Iterator, bool> insert(const Entry& entry);
    // Adds an entry that is given as "KEY=value". A text without '=' ends the process.
    void sortaddnewkey(const char* text);

    // A reader with its own copy of the entries, for adding some that others must not see.
    StaticAcdRead detached() const;

    // Shows all entries as status messages; with a file's name only when its switch is set (Switches.h).
    void dump(const char* file) const;

private:
    explicit StaticAcdRead(std::shared_ptr<StaticAcdReadImp> file) : file_(std::move(file)) {}

    std::shared_ptr<StaticAcdReadImp> file_;
};
