#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/streams/Port_Stream.h"
#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

// What a file knows of one of its segments.
class UT_IFILEDIR {
public:
    const char* getname() const { return name_.c_str(); }
    Port::StringBase<char> getName() const { return name_; }
    int gettype() const { return type_; }
    int getdata() const { return data_; }

protected:
    friend class UT_IFILE;
    std::string name_;
    std::int32_t offset_ = 0, size_ = 0, type_ = 0, data_ = 0;
};

// What a file knows of one of its segments, as a copy that belongs to the caller.
class UT_IFILESEGINFO : public UT_IFILEDIR {
public:
    int getsize() const { return size_; }
    void setdata(int data) { data_ = data; }
};

// A file of named segments: bytes of the caller's, each with a type number and a value that mean something
// to the caller. It holds up to 32760 of them in 2 GB.
//
//     file.create(path);
//     file.putdataseg("fast", 1, 0)->writeint32(5);
//     file.enddataseg();
//     return file.unload();
//
// A created file is complete when unload() has answered true; until then nobody can load it. Where load(),
// create(), enddataseg() or unload() answer false, a message has said why. One thread at a time uses an
// object.
class DORVEL_API UT_IFILE {
public:
    using Access = Port::Stream::Access;

    UT_IFILE();
    virtual ~UT_IFILE();
    UT_IFILE(const UT_IFILE&) = delete;
    UT_IFILE& operator=(const UT_IFILE&) = delete;

    bool load(const char* path);
    // Replaces an existing file.
    bool create(const char* path);
    bool unload();

    // Without the cache the file is open only while a segment is written or read. When another program has
    // changed or replaced it meanwhile, a message says so, and there are no more segments.
    void setfilecache(bool on) { keepsOpen_ = on; }
    // Null while no file is open; one that couldn't be opened counts until unload().
    const char* getfname() const { return fileName_ ? fileName_->c_str() : nullptr; }
    Port::StringBase<char> getFName() const { return fileName_.value_or(""); }
    Access getaccess() const { return access_; }
    unsigned char getversion() const { return version_; }
    unsigned char getrevision() const { return revision_; }
    // These two are the caller's.
    unsigned char getdataversion() const { return dataVersion_; }
    unsigned char getdatarevision() const { return dataRevision_; }
    void setdataversion(unsigned char version) { dataVersion_ = version; }
    void setdatarevision(unsigned char revision) { dataRevision_ = revision; }

    // The segments in the order in which they were first put. Where these answer false, the name is empty
    // and the rest of `info` as it was.
    std::int16_t getnumsegs() const;
    // After a search by index getnextseginfo() goes on from there. A search by name finds the last segment of
    // that name.
    bool getseginfo(int index, UT_IFILESEGINFO& info);
    bool getseginfo(const char* name, UT_IFILESEGINFO& info) const;
    bool getnextseginfo(UT_IFILESEGINFO& info);
    void resetseginfo() { next_ = 0; }

    // The stream at the start of a new segment, which ends where the stream stands at enddataseg(). One with
    // a name that is in the file already takes that one's place. Null for a name of more than 255 bytes.
    virtual Port::Stream* putdataseg(const char* name, int type, int data);
    bool enddataseg();
    // The stream at the start of a segment; only getsize() bytes belong to it. Null when there is none of
    // this name and type; type -1 stands for any, `info` may be null.
    Port::Stream* getdataseg(const char* name, int type, UT_IFILESEGINFO* info);
    // A new, empty segment without any data.
    UT_IFILEDIR* newfdir(const char* name, int type, int data);

    // What happens when a file has another format version or revision than this class, or can't be opened.
    // At first only another revision is no more than a warning; the others end the process with 2 to 4.
    // load() and create() answer false when an own handler returns.
    virtual void version_mismatch(unsigned char version);
    virtual void revision_mismatch(unsigned char revision);
    virtual void openerror();

private:
    struct Close {
        void operator()(Port::Stream* stream) const { Port::File::close(stream); }
    };

    void begin(const char* path, Access access);
    void clear();
    bool openStream(bool overwrite);
    // Close the file, where it isn't kept open, and open it again.
    bool pause();
    bool resume();
    bool closeStream();
    bool readHeader();
    bool readDirectory(int count, std::int32_t offset);
    bool writeDirectory();
    bool openToWrite(std::int32_t offset);
    bool endWriting();
    bool fail(const char* reason);
    static bool fill(UT_IFILESEGINFO& info, const UT_IFILEDIR* segment);
    UT_IFILEDIR* find(const char* name) const;

    std::optional<std::string> fileName_;
    Access access_ = Port::Stream::Read;
    unsigned char version_ = 0, revision_ = 0, dataVersion_ = 0, dataRevision_ = 0;
    std::deque<UT_IFILEDIR> directory_;
    std::map<std::string, UT_IFILEDIR*, std::less<>> byName_;
    std::size_t next_ = 0;  // for getnextseginfo()
    bool keepsOpen_ = true;
    std::unique_ptr<Port::Stream, Close> stream_;
    std::array<std::int64_t, 5> state_{};  // of the file when it was closed

    // Of a file that is being created.
    bool writable_ = false;  // nothing that was written got lost
    std::int32_t end_ = 0;   // where the next segment begins
    UT_IFILEDIR* current_ = nullptr;
};
