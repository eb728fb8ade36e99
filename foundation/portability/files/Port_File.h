#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/portability/files/Port_FileName.h"
#include "foundation/portability/streams/Port_Stream.h"
#include "platform/Export.h"

namespace Port {

// The name of a file as the functions of File take it: a text that separates folders by '/' or '\', or
// a FileName, which stands for its full name. Null and an empty name are the path that no file has.
class DORVEL_API FilePath {
public:
    FilePath(const char* path);
    template <std::convertible_to<std::string_view> Text>
    requires(!std::convertible_to<const Text&, const char*>) FilePath(const Text& path)
        : FilePath(std::string(std::string_view(path)).c_str()) {}
    FilePath(const FileName& name);

    // The name with '/' as its only separator.
    const std::string& text() const { return text_; }
    const char* c_str() const { return text_.c_str(); }

private:
    std::string text_;
};

// Files and folders. Where a function fails, it answers false, null or -1 and leaves the reason in
// geterror(); success leaves that alone unless a function says otherwise. Any thread may call any
// function.
class DORVEL_API File {
public:
    // The error numbers that come from here; all others are the operating system's.
    static constexpr int kNoSuchFile = 2;
    static constexpr int kWrongKind = 13;  // such as a folder where a file is asked; also: not permitted
    static constexpr int kExists = 17;
    static constexpr int kNameTooLong = 38;

    // Why this thread's last failure happened.
    static int geterror();
    static void clearerror();

    // Streams.

    // Opens a file as a new stream, which goes back to close(). Reading also finds members of a zip
    // archive that stands in for a folder. Writing begins at the start of the file; what lies behind the
    // written part stays, unless `overwrite` asks for a new, empty file. That one takes the place of an old
    // one as soon as the stream stands: if the open fails, the old one is still there.
    static Stream* open(const FilePath& path, Stream::Access access, bool overwrite);
    // Attaches a stream that has no file yet and answers it. One that has a file stays as it is; the
    // answer is a copy then, to be closed by itself.
    static Stream* open(const FilePath& path, Stream* stream, bool overwrite);
    // Closes the file. The answer is false when a read failed, or not everything that was written reached the
    // file. A stream that open() has made is deleted; any other lives on without its file.
    static bool close(Stream* stream);

    static Stream& getCout();
    static Stream& getCerr();
    static Stream& getCin();

    // The size of a file's content as a stream delivers it: in a container that is its plain text. `stream`,
    // if not null, is already open on the file.
    static std::int64_t getsize(const FilePath& path, Stream* stream = nullptr);
    // The size in the file system.
    static std::int64_t getsize_noopen(const FilePath& path);

    // Whether a file is a protected container, whether it needs a key, and its version, such as "3.7".
    static bool is_dp_format(const char* path);
    static bool is_dp_format(int descriptor);
    static bool is_dp_encrypted(const char* path);
    static bool is_dp_encrypted(int descriptor);
    static std::string get_dp_version(const char* path);
    static std::string get_dp_version(int descriptor);

    // Answers a name for a new temporary file, written into `buffer`, which must have room for a whole path.
    // Without a buffer the text is valid until this thread asks for the next one.
    static char* tmpnam(char* buffer = nullptr);
    // addtmpnam has the file deleted when the program ends, or answers false when 128 files wait for that
    // already. remtmpnam takes it off that list and leaves the file alone; it answers false when it wasn't
    // there.
    static bool addtmpnam(const char* path);
    static bool remtmpnam(const char* path);
    static void dumpopenfiles() {}  // does nothing
    static FileName get_exe_filename();

    // Questions. A path longer than the system takes gives a warning and the answer false.

    static bool exist(const FilePath& path);
    static bool exist_no_caching(const FilePath& path) { return exist(path); }
    static bool isfile(const FilePath& path);
    static bool isdir(const FilePath& path);
    // A file without any write permission can't be written, not even by the superuser. A missing file
    // can be written when its folder can.
    static bool canread(const FilePath& path);
    static bool canwrite(const FilePath& path);
    static bool canread_dir(const FilePath& path);
    static bool canwrite_dir(const FilePath& path);
    // Tells when the file was last changed, in seconds since 1970.
    static bool getdatetime(const FilePath& path, std::int64_t& time);
    // These write the time of a file's last change, or the given one, as local time: "Thu Jan  1 00:00:00
    // 1970", or "?" when there is no such file. `text` must have room for 26 characters.
    static void asciidatetime(const FilePath& path, char* text);
    static void asciidatetime(const std::int64_t& time, char* text);
    static bool isabsolute(const FilePath& path);
    // Whether two names are equal but for the case of letters and the way their folders are separated.
    static bool namematch(const FilePath& a, const FilePath& b);
    // The first of `count` folders, of which a null one is the last, that holds `name`; null when none does.
    // `out`, if not null, receives the whole path and must have room for it.
    static const char* find(const char* name, const char* const* folders, int count, char* out);
    // The current directory. One that doesn't fit into `size` characters ends the process.
    static void getcwd(char* buffer, short size);
    static StringBase<char> getcwd();

    // Changes. Where a file takes the place of another, the old one is whole until the new one is.

    // Creates the file, or makes now the time of its last change.
    static bool touchfile(const FilePath& path);
    // Makes a new, writable file with the same content, dated now.
    static bool copy(const FilePath& from, const FilePath& to);
    // These copy permissions and date, too. Only the _f form replaces a file that can't be written, and the
    // _v form copies only what differs.
    static bool copy_p(const FilePath& from, const FilePath& to);
    static bool copy_p_f(const FilePath& from, const FilePath& to);
    static bool copy_p_v(const FilePath& from, const FilePath& to);
    // These add the content of a file, or a line, at the end of another file. A protected container takes it
    // into its own form.
    static bool append(const FilePath& from, const FilePath& to);
    static bool appendline(const char* text, const FilePath& path);
    // Removes a file or a link. Only the _f form removes a file that can't be written.
    static bool remove(const FilePath& path);
    static bool remove_f(const FilePath& path);
    // These do the same for a folder with all it holds; links are removed, not followed.
    static bool remove_r(const FilePath& path);
    static bool remove_r_f(const FilePath& path);
    // Replaces the target, in the same file system; geterror() is kNoSuchFile afterwards when there was none.
    static bool rename(const FilePath& from, const FilePath& to);
    // Creates a folder. With `parents` set, those above it are created, too. An existing folder gives false
    // and kExists.
    static bool mkdir(const FilePath& path, bool parents);
    static bool rmdir(const FilePath& path);
    static bool chdir(const FilePath& path);
    // Changes only who may write: with 0x80 in the mode the owner may, without it nobody.
    static bool chmod(const FilePath& path, int mode);
    static bool make_writable(const FilePath& path);

    // makedospath turns every '/' of the text into '\', makeunixpath every '\' into '/'.
    static void makedospath(char* path);
    static void makedospath(StringBase<char>& path);
    static void makeunixpath(char* path);
    static void makeunixpath(StringBase<char>& path);
};

// Finds a file that was named on a system to which the case of letters doesn't matter. The answer is the path
// of `name` below `folder` as it is written or, when there is no such file, in lower case; empty when there
// is neither.
DORVEL_API std::string findWhateverCase(const FilePath& folder, std::string name);

// Each library that uses File holds a static object of this type. The first one chooses the folder for
// temporary files (TEMP, TMP, TMPDIR, /tmp) and ends the process with 19 when none can be written. The last
// one to go closes all streams that write and deletes the files of addtmpnam(), so threads that write must
// have ended by then.
class DORVEL_API FileInit {
public:
    FileInit();
    ~FileInit();
    FileInit(const FileInit&) = delete;
    FileInit& operator=(const FileInit&) = delete;

private:
    static std::int32_t counter;
};

}  // namespace Port
