// The file, all numbers signed and their most significant byte first:
//
//     version 2 and revision 0 of this format, version and revision of the data    1 byte each
//     number of segments                                                           2 bytes
//     where the directory begins                                                   4 bytes
//     zeros up to byte 128, then the segments' bytes, then the directory
//
// The directory has for each segment its name with a zero, and in 4 bytes each where it begins, its size,
// type and value.
#include "utilities/files/UT_IFILE.h"

#include <sys/stat.h>

#include <array>
#include <cstring>
#include <limits>
#include <utility>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "platform/ByteReader.h"

namespace {

constexpr unsigned char kVersion = 2;
constexpr unsigned char kRevision = 0;
// Has to fit the signed 2 bytes of the header, which end at 32767.
constexpr int kMostSegments = 32760;
constexpr std::size_t kLongestName = 255;
constexpr std::int32_t kHeaderSize = 128;

// Differs from that of another file, and of other content in this one.
std::array<std::int64_t, 5> stateOf(const Port::Stream& stream) {
    struct stat now {};
    ::fstat(stream.getfid(), &now);
    const auto device = static_cast<std::int64_t>(now.st_dev), file = static_cast<std::int64_t>(now.st_ino);
    // Device and inode tell of a replaced file, size and modification time of one that was
    // rewritten in place.
    return {device, file, now.st_size, now.st_mtim.tv_sec, now.st_mtim.tv_nsec};
}

}  // namespace

UT_IFILE::UT_IFILE() = default;

// Writes no directory: without unload() the header of a created file keeps its zeros, and load()
// meets version 0.
UT_IFILE::~UT_IFILE() {
    if (fileName_ && access_ == Port::Stream::Write) {
        PORT_MESSAGE("Utilities")
            .issueWarning("UT_IFILE destroyed but file \"%s\" not closed.\n", *fileName_);
    }
}

bool UT_IFILE::load(const char* path) {
    begin(path, Port::Stream::Read);
    if (!openStream(false)) {
        openerror();
        return false;
    }
    if (readHeader() && pause()) return true;
    // Drops the segments read so far but keeps fileName_, so unload() is still due.
    clear();
    return false;
}

bool UT_IFILE::create(const char* path) {
    begin(path, Port::Stream::Write);
    if (!openStream(true)) {
        openerror();
        return false;
    }
    // Reserves the header's place. The zeros stay until writeDirectory() replaces them at the very
    // end.
    constexpr std::array<unsigned char, kHeaderSize> noHeader{};
    stream_->write(noHeader.data(), noHeader.size());
    end_ = kHeaderSize;
    // Has to come before endWriting(), whose fail() takes it back; the other way round a lost
    // header would be forgotten.
    writable_ = true;
    return endWriting();
}

void UT_IFILE::begin(const char* path, Access access) {
    const std::string name = path ? path : "";
    if (fileName_) {
        PORT_MESSAGE("Utilities")
            .issueWarning(access == Port::Stream::Read
                              ? "File \"%s\" was not closed before file \"%s\" was opened\n"
                              : "File \"%s\" was not closed before file \"%s\" was created\n",
                          *fileName_, name);
    }
    clear();
    fileName_ = name;
    access_ = access;
    // The data version and revision go too, so setdataversion() and setdatarevision() have to
    // follow create().
    version_ = revision_ = dataVersion_ = dataRevision_ = 0;
}

// byName_ and current_ point into directory_ and have to go with it. fileName_ stays, because
// begin() and unload() treat it differently.
void UT_IFILE::clear() {
    stream_.reset();
    directory_.clear();
    byName_.clear();
    next_ = 0;
    writable_ = false;
    current_ = nullptr;
}

bool UT_IFILE::openStream(bool overwrite) {
    // Only create() asks to overwrite. resume() must not, since the segments written so far are in
    // the file.
    stream_.reset(Port::File::open(*fileName_, access_, overwrite));
    return stream_ != nullptr;
}

bool UT_IFILE::pause() {
    if (keepsOpen_ || !stream_) return true;
    // Taken while the stream is still open, as fstat() needs its descriptor. endWriting() flushes
    // first; bytes written out later would change size and time, and resume() would refuse the
    // object's own file.
    state_ = stateOf(*stream_);
    return closeStream();
}

// Servers and quotas may tell only now that something written was lost.
bool UT_IFILE::closeStream() {
    // release() gives up ownership before the close, so that the deleter doesn't close the stream
    // a second time.
    return !stream_ || Port::File::close(stream_.release()) || fail(std::strerror(Port::File::geterror()));
}

// What is known of the segments holds only for the file that was left.
bool UT_IFILE::resume() {
    if (stream_) return true;
    if (!openStream(false)) return fail(std::strerror(Port::File::geterror()));
    if (stateOf(*stream_) == state_) return true;
    // A stream left here would make the next resume() answer true for the changed file.
    stream_.reset();
    return fail("it has been changed meanwhile");
}

bool UT_IFILE::readHeader() {
    std::array<unsigned char, kHeaderSize> header;
    const auto size = stream_->read(header.data(), header.size());
    platform::ByteReader in(header.data(), static_cast<std::size_t>(size));
    version_ = in.u8();
    revision_ = in.u8();
    if (in.failed()) {
        PORT_MESSAGE("Utilities").issueError("Cannot get version from file \"%s\".\n", *fileName_);
        return false;
    }
    if (version_ != kVersion) {
        version_mismatch(version_);
        return false;
    }
    // Only the version decides whether the file can be read; with another revision reading goes
    // on.
    if (revision_ != kRevision) revision_mismatch(revision_);
    dataVersion_ = in.u8();
    dataRevision_ = in.u8();
    // The cast keeps the sign: the bytes FF 02 become -254, not 65282, and the check below refuses
    // them.
    const auto count = static_cast<std::int16_t>(in.u16BigEndian());
    const auto directory = static_cast<std::int32_t>(in.u32BigEndian());
    if (count < 0 || count > kMostSegments) {
        PORT_MESSAGE("Utilities")
            .issueFatal(1, "Bad number of segments found\n   numsegs=%d.  Cannot load file %s\n", count,
                        *fileName_);
    }
    if (readDirectory(count, directory)) return true;
    PORT_MESSAGE("Utilities").issueError("File \"%s\" is damaged: parts of it are missing.\n", *fileName_);
    return false;
}

// On failure the entries read so far remain in directory_; load() clears them.
bool UT_IFILE::readDirectory(int count, std::int32_t offset) {
    const std::int64_t fileSize = stream_->getsize();
    if (offset < kHeaderSize || offset > fileSize || !stream_->setfoffset(offset)) return false;
    for (int i = 0; i < count; ++i) {
        std::array<unsigned char, kLongestName + 2> name;
        const int length = stream_->readkey(name.data(), name.size(), "\0");
        // The name was cut off by the end of the file, or is too long for the buffer.
        if (length == 0 || name[length - 1] != 0) return false;
        UT_IFILEDIR& segment = directory_.emplace_back();
        segment.name_ = reinterpret_cast<const char*>(name.data());
        for (std::int32_t* field : {&segment.offset_, &segment.size_, &segment.type_, &segment.data_}) {
            if (stream_->read(*field) != sizeof *field) return false;
        }
        // Subtracting in 64 bits avoids the overflow that adding two large 32-bit numbers could
        // bring. In a file of 1000 bytes a segment at 900 may have up to 100; one at 1100 leaves
        // -100, which no size satisfies.
        const bool isInFile =
            segment.offset_ >= 0 && segment.size_ >= 0 && segment.size_ <= fileSize - segment.offset_;
        if (!isInFile) return false;
        // Of several entries with one name the last wins here; the others are still found by
        // index.
        byName_[segment.name_] = &segment;
    }
    return true;
}

bool UT_IFILE::unload() {
    if (!fileName_) {
        PORT_MESSAGE("Utilities").issueError("No file is open to unload.\n");
        return false;
    }
    const bool done = access_ == Port::Stream::Read || writeDirectory();
    // The file is given up even when writing failed, so a second unload() finds none open.
    clear();
    fileName_.reset();
    return done;
}

// The header comes last, so that a file that lacks something has none.
bool UT_IFILE::writeDirectory() {
    // The answer can be ignored: a failure clears writable_, and openToWrite() below then refuses.
    if (current_) enddataseg();
    const std::int16_t count = getnumsegs();
    if (!openToWrite(end_)) return false;
    for (const UT_IFILEDIR& segment : directory_) {
        stream_->writestring(segment.name_.c_str());
        for (const std::int32_t field : {segment.offset_, segment.size_, segment.type_, segment.data_}) {
            stream_->write(field);
        }
    }
    // The directory is flushed and checked for errors before the first byte of the header is
    // replaced.
    if (!endWriting() || !openToWrite(0)) return false;
    for (const unsigned char byte : {kVersion, kRevision, dataVersion_, dataRevision_}) stream_->write(byte);
    stream_->write(count);
    // Writing the directory didn't move end_, so it still tells where the directory begins.
    stream_->write(end_);
    // With the cache on endWriting() leaves the file open, and only closeStream() learns whether
    // the close succeeds.
    return endWriting() && closeStream();
}

// False after an earlier failure, too, which was told then.
bool UT_IFILE::openToWrite(std::int32_t offset) {
    if (!writable_ || !resume()) return false;
    return stream_->setfoffset(offset) || fail(std::strerror(stream_->geterror()));
}

bool UT_IFILE::endWriting() {
    stream_->flush();
    // The results of the single writes aren't looked at; the stream is asked for its error here,
    // once per step.
    if (const int error = stream_->geterror()) return fail(std::strerror(error));
    return pause();
}

// Always answers false, so that callers can return it directly. Clearing writable_ makes each
// later openToWrite() give up without another message.
bool UT_IFILE::fail(const char* reason) {
    const char* const work = access_ == Port::Stream::Read ? "read" : "written";
    PORT_MESSAGE("Utilities").issueError("File \"%s\" can't be %s: %s.\n", *fileName_, work, reason);
    writable_ = false;
    return false;
}

std::int16_t UT_IFILE::getnumsegs() const {
    if (directory_.size() > kMostSegments) {
        PORT_MESSAGE("Utilities").issueFatal(1, "Too many segments found <%d>\n", directory_.size());
    }
    return static_cast<std::int16_t>(directory_.size());
}

bool UT_IFILE::fill(UT_IFILESEGINFO& info, const UT_IFILEDIR* segment) {
    if (segment) {
        static_cast<UT_IFILEDIR&>(info) = *segment;
    } else {
        info.name_.clear();
    }
    return segment != nullptr;
}

UT_IFILEDIR* UT_IFILE::find(const char* name) const {
    const auto found = name ? byName_.find(name) : byName_.end();
    return found == byName_.end() ? nullptr : found->second;
}

bool UT_IFILE::getseginfo(int index, UT_IFILESEGINFO& info) {
    const int count = getnumsegs();
    // An index out of range leaves the search at the start, so the next getnextseginfo() answers
    // the first segment.
    next_ = 0;
    if (index < 0 || index >= count) return fill(info, nullptr);
    next_ = static_cast<std::size_t>(index);
    return getnextseginfo(info);
}

bool UT_IFILE::getseginfo(const char* name, UT_IFILESEGINFO& info) const { return fill(info, find(name)); }

bool UT_IFILE::getnextseginfo(UT_IFILESEGINFO& info) {
    // At the end next_ stays where it is, and further calls keep answering false until
    // resetseginfo() or a search by index.
    return fill(info, next_ < directory_.size() ? &directory_[next_++] : nullptr);
}

Port::Stream* UT_IFILE::putdataseg(const char* name, int type, int data) {
    // The open segment has to end first, because that moves end_ to where the new one begins.
    if (access_ != Port::Stream::Write || (current_ && !enddataseg()) || !openToWrite(end_)) return nullptr;
    // A known name keeps its entry and its index, but its bytes go to the end of the file. After
    // "old" at 128, a new text of 5 bytes for the same name begins at 131 and end_ becomes 136;
    // the 3 old bytes stay in the file, and no entry points to them.
    current_ = find(name);
    if (!current_) current_ = newfdir(name, type, data);
    if (!current_) return nullptr;
    current_->offset_ = end_;
    current_->size_ = 0;
    current_->type_ = type;
    current_->data_ = data;
    return stream_.get();
}

UT_IFILEDIR* UT_IFILE::newfdir(const char* name, int type, int data) {
    if (!name || std::strlen(name) > kLongestName) return nullptr;
    // A deque leaves its elements in place when it grows at the end, which keeps the pointers in
    // byName_ and current_ valid. A vector would move them.
    UT_IFILEDIR& segment = directory_.emplace_back();
    segment.name_ = name;
    // With size 0 the entry passes the check in readDirectory(), even if nothing is ever written
    // for it.
    segment.offset_ = end_;
    segment.type_ = type;
    segment.data_ = data;
    return byName_[segment.name_] = &segment;
}

bool UT_IFILE::enddataseg() {
    if (access_ == Port::Stream::Read) {
        // Noted before pause(), which may close the stream. For a loaded file the answer tells
        // whether there was anything to end.
        const bool wasOpen = stream_ != nullptr;
        return pause() && wasOpen;
    }
    if (!current_) return false;
    // Cleared before anything can fail, so that no segment is ended twice.
    UT_IFILEDIR& segment = *std::exchange(current_, nullptr);
    const std::int64_t end = stream_->getfoffset();
    if (end > std::numeric_limits<std::int32_t>::max()) return fail("it would be larger than 2 GB");
    // A segment at 131 whose stream stands at 136 gets size 5. If the caller moved the stream to
    // before the segment, it stays empty and the next one begins at the same place.
    if (end >= segment.offset_) {
        segment.size_ = static_cast<std::int32_t>(end) - segment.offset_;
        end_ = static_cast<std::int32_t>(end);
    }
    return endWriting();
}

Port::Stream* UT_IFILE::getdataseg(const char* name, int type, UT_IFILESEGINFO* info) {
    // Segments of a file that is being created can't be read back; the answer is null.
    const UT_IFILEDIR* const segment = access_ == Port::Stream::Read ? find(name) : nullptr;
    if (!segment || (type != -1 && type != segment->type_)) return nullptr;
    // Filled before the file is opened again, so `info` can be set although the answer is null.
    if (info) fill(*info, segment);
    if (!resume()) return nullptr;
    return stream_->setfoffset(segment->offset_) ? stream_.get() : nullptr;
}

void UT_IFILE::version_mismatch(unsigned char version) {
    PORT_MESSAGE("Utilities")
        .issueFatal(2,
                    "Incompatible versions. Version %d does not match current version %d for file \"%s\".\n",
                    version, kVersion, *fileName_);
}

void UT_IFILE::revision_mismatch(unsigned char revision) {
    PORT_MESSAGE("Utilities")
        .issueWarning("Revision %d does not match current revision %d for file \"%s\".\n", revision,
                      kRevision, *fileName_);
}

void UT_IFILE::openerror() {
    const auto message = PORT_MESSAGE("Utilities");
    if (access_ == Port::Stream::Write) {
        // issueFatal() ends the process, so a file for output doesn't get to the message below.
        message.issueFatal(4, "Unable to open file \"%s\" for output.\n", *fileName_);
    }
    message.issueFatal(3, "Unable to open file \"%s\" for input.\n", *fileName_);
}
