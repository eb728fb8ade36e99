#pragma once

#include <cstdint>
#include <string>

#include "platform/Export.h"
#include "utilities/staticreaders/StaticAcdRead.h"

class PM_PIC;
class PM_SPEC;

// Keyed access to one data file of a personality module; StaticAcdRead.h describes such files. Of a module
// it takes the blocks for every reader, of a part also those that are headed by its device or by its device
// and package ("3B500E:PK100::").
//
// Copies share the file. A returned text is valid until the same thread has asked for four more, so it can be
// handed in again to take it apart further.
class DORVEL_API PM_DEVKEY {
public:
    using Text = Port::StringBase<char>;
    using Iterator = StaticAcdRead::Iterator;

    // The file is found among the module's data files; without an extension it is an ".acd" file, and for a
    // part "" is the definition file of its family.
    //   quiet     a missing file makes an invalid object instead of ending the process
    //   merge     entries that the file lacks come from the same file of the module's friends
    //   usecache  share the file with all who read it for the same module or part
    PM_DEVKEY(const char* file, const PM_SPEC* module, bool quiet, bool merge, bool usecache);
    PM_DEVKEY(const char* file, const PM_PIC* part, bool quiet, bool merge, bool usecache);
    PM_DEVKEY(const StaticAcdRead& reader, bool usecache) : reader_(reader), usecache_(usecache) {}

    bool get_validity() const { return reader_.IsValid(); }
    const char* getlocation() const { return reader_.getlocation(); }
    bool usecache() const { return usecache_; }
    const StaticAcdRead& reader() const { return reader_; }

    // Values and their fields, as with StaticAcdRead::GetStringByKey; a separator of 0 is absent.
    Text GetStringByKey(const char* key, char sep1 = 0, short index1 = 0, char sep2 = 0,
                        short index2 = 0) const;
    Text GetStringByString(const char* text, char sep1, short index1, char sep2, short index2) const;
    // The value of the key that has "_" and the module's ARCH_NAME behind it.
    Text GetArchStringByKey(const char* key, char sep1, short index1, char sep2, short index2) const;
    // Null when there is no such field or when it is empty.
    const char* getstringbykey(const char* key, const char* sep1 = nullptr, short index1 = 0,
                               const char* sep2 = nullptr, short index2 = 0) const;
    const char* getstringbystring(const char* text, const char* sep1, short index1, const char* sep2,
                                  short index2) const;
    // 0 for a missing field. The Fatal forms end the process instead, as a file without it is unusable.
    std::int32_t GetInt32ByKey(const char* key, const char* sep1 = nullptr, short index1 = 0,
                               const char* sep2 = nullptr, short index2 = 0) const;
    std::int32_t GetInt32ByString(const char* text, const char* sep1, short index1, const char* sep2,
                                  short index2) const;
    std::int32_t GetInt32ByKeyFatal(const char* key, const char* sep1 = nullptr, short index1 = 0,
                                    const char* sep2 = nullptr, short index2 = 0) const;
    std::int32_t GetInt32ByStringFatal(const char* text, const char* sep1, short index1, const char* sep2,
                                       short index2) const;

    // Numbers of fields and the rest of the reader's operations; StaticAcdRead describes them.
    std::pair<short, short> GetMaxIndex(const char* key, char sep1, char sep2) const {
        return reader_.GetMaxIndex(key, sep1, sep2);
    }
    std::pair<short, short> GetMaxIndexByString(const char* text, char sep1, char sep2) const {
        return reader_.GetMaxIndexByString(text, sep1, sep2);
    }
    void getmaxindex(const char* key, const char* sep1, short& count1, const char* sep2,
                     short& count2) const {
        reader_.getmaxindex(key, sep1, count1, sep2, count2);
    }
    void getmaxindex(const char* key, const char* sep1, short& count1) const {
        reader_.getmaxindex(key, sep1, count1, nullptr, count1);
    }
    void getmaxindexbystring(const char* text, const char* sep1, short& count1, const char* sep2,
                             short& count2) const {
        reader_.getmaxindexbystring(text, sep1, count1, sep2, count2);
    }
    // Places for counts that the caller doesn't need. Each thread has its own.
    static constinit thread_local short myret1, myret2;
    short getnsearchkeys() const { return reader_.getnsearchkeys(); }
    unsigned size() const { return reader_.size(); }
    int getnumkeys() const { return reader_.getnumkeys(); }
    Iterator begin() const { return reader_.begin(); }
    Iterator end() const { return reader_.end(); }
    std::pair<Iterator, bool> insert(const StaticAcdRead::Entry& entry) { return reader_.insert(entry); }
    void sortaddnewkey(const char* text) { reader_.sortaddnewkey(text); }
    void dump(const char* file) const { reader_.dump(file); }

private:
    StaticAcdRead reader_;
    bool usecache_;
};

// There is nothing to show of the readers that are shared, so this does nothing.
DORVEL_API void PMDumpDevkeyMgr();
