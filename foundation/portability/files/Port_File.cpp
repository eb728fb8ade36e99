#include "foundation/portability/files/Port_File.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "foundation/portability/detail/FileError.h"
#include "foundation/portability/detail/KeptText.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/messages/Port_PrintError.h"
#include "foundation/streams/chain_builders.h"
#include "foundation/streams/file_source.h"
#include "foundation/streams/key_file.h"
#include "foundation/thread/Port_ThrGuard.h"
#include "foundation/thread/Port_ThrMutex.h"
#include "platform/files/Descriptor.h"
#include "platform/files/FileReplacement.h"
#include "platform/files/RandomName.h"
#include "platform/files/Uninterrupted.h"
#include "platform/process/Fork.h"

namespace Port {

using platform::Descriptor;

thread_local constinit int lastFileError = 0;

namespace {

// Any program that uses this library has the file layer from its start on.
const FileInit thisLibrary;

// The streams that open() made and nobody has closed yet. Never destroyed: streams may outlive all
// other static objects.
struct OpenStreams {
    Port_ThrMutex lock;
    // With the process that writes each, unless it is only read.
    std::map<Stream*, std::optional<platform::OwnerProcess>, std::less<>> streams;
};

OpenStreams& openStreams() {
    static auto& open = *new OpenStreams;
    return open;
}

bool forget(const Stream* stream) {
    OpenStreams& open = openStreams();
    const Port_ThrGuard guard(open.lock);
    const auto found = open.streams.find(stream);
    if (found == open.streams.end()) return false;
    open.streams.erase(found);
    return true;
}

// The rule of Stream: Read wins over all other bits.
bool isReading(Stream::Access access) { return access == 0 || (access & Stream::Read); }

Stream* remember(std::unique_ptr<Stream> stream) {
    stream->set_delete_observer([](const Stream* destroyed) {
        const int error = errno;
        const bool known = forget(destroyed);
        errno = error;
        return known;
    });
    std::optional<platform::OwnerProcess> writer;
    if (!isReading(stream->get_access())) writer.emplace();
    OpenStreams& open = openStreams();
    const Port_ThrGuard guard(open.lock);
    open.streams.emplace(stream.get(), writer);
    return stream.release();
}

struct TemporaryFiles {
    static constexpr std::size_t kMost = 128;
    struct Entry {
        std::string name;
        platform::OwnerProcess owner;  // a forked child leaves its parent's files alone
    };

    Port_ThrMutex lock;
    std::vector<Entry> entries;
    std::string folder;
};

TemporaryFiles& temporaryFiles() {
    static auto& files = *new TemporaryFiles;
    return files;
}

// Empty when there is none to write to.
std::string findTemporaryFolder() {
    for (const char* variable : {"TEMP", "TMP", "TMPDIR"}) {
        const char* folder = Port_Env::GetEnv(variable);
        if (folder && File::canwrite_dir(folder)) return FilePath(folder).text();
    }
    return File::canwrite_dir("/tmp") ? "/tmp" : "";
}

// A pipe keeps its opener waiting until somebody opens the other end.
Descriptor openFile(const FilePath& path, int flags) {
    return Descriptor(platform::uninterrupted([&] { return ::open(path.c_str(), flags | O_CLOEXEC, 0666); }));
}

Descriptor openForReading(const FilePath& path) {
    Descriptor file = openFile(path, O_RDONLY);
    struct stat status;
    if (!file || fstat(file.number(), &status) != 0 || !S_ISDIR(status.st_mode)) return file;
    errno = File::kWrongKind;
    return Descriptor();
}

// Lets `bind` give the stream its file. False, and the stream without one, when it can't use it.
template <class Bind>
bool attach(Stream& stream, Bind bind) {
    try {
        bind();
        const int error = stream.geterror();
        if (error == 0) return true;
        fail(error);
    } catch (const ksl::iostreams::key_error& missing) {
        PORT_MESSAGE("Portability").issueError("%s\n", missing.what());
        fail(File::kWrongKind);
    }
    stream.reset();
    return false;
}

bool attachDescriptor(Stream& stream, Descriptor descriptor) {
    if (!descriptor) return failedCall();
    return attach(stream, [&] { stream.set_fid(descriptor.release()); });
}

bool attachForReading(Stream& stream, const FilePath& path) {
    if (Descriptor file = openForReading(path)) return attachDescriptor(stream, std::move(file));
    const int error = errno;
    if (!ksl::iostreams::device::file_source::is_in_zip(path.c_str())) return fail(error);
    return attach(stream, [&] { stream.set_filename(path.c_str()); });
}

// Gives the stream a new, empty file that takes the place of the old one. Who still reads the old one keeps
// it.
bool attachToNew(Stream& stream, const FilePath& path) {
    platform::FileReplacement file(path.text());
    if (!file.isOpen()) return failedCall();
    if (!attachDescriptor(stream, file.duplicate())) return false;
    if (file.commit()) return true;
    failedCall();
    stream.reset();
    return false;
}

bool attachFile(Stream& stream, const FilePath& path, bool overwrite) {
    const Stream::Access access = stream.get_access();
    if (isReading(access)) return attachForReading(stream, path);
    if (!File::canwrite(path)) return false;
    if (overwrite && !(access & Stream::Append)) return attachToNew(stream, path);
    const int way = (access & Stream::Append) ? O_RDWR | O_APPEND : O_WRONLY;
    return attachDescriptor(stream, openFile(path, way | O_CREAT));
}

Stream& standardStream(Stream::Access access, int descriptor) {
    auto* stream = new Stream(access);
    stream->set_fid(descriptor);
    return *stream;
}

}  // namespace

FilePath::FilePath(const char* path) : text_(path ? path : "") { File::makeunixpath(text_.data()); }

FilePath::FilePath(const FileName& name)
    : FilePath(name.IsEmpty() ? nullptr : FileName(name).MakeNative().c_str()) {}

int File::geterror() { return lastFileError; }
void File::clearerror() { lastFileError = 0; }

Stream* File::open(const FilePath& path, Stream::Access access, bool overwrite) {
    auto stream = std::make_unique<Stream>(access);
    if (!attachFile(*stream, path, overwrite)) return nullptr;
    clearerror();
    return remember(std::move(stream));
}

Stream* File::open(const FilePath& path, Stream* stream, bool overwrite) {
    if (!stream) return nullptr;
    if (stream->getfid() > 0) return remember(std::make_unique<Stream>(*stream));
    if (!attachFile(*stream, path, overwrite)) return nullptr;
    clearerror();
    return stream;
}

bool File::close(Stream* stream) {
    if (!stream) return false;
    int error = 0;
    if (forget(stream)) {
        delete stream;
    } else {
        stream->flush();
        error = stream->geterror();
        stream->reset();
    }
    if (error == 0) error = errno;
    return error == 0 || fail(error);
}

Stream& File::getCout() {
    static Stream& stream = standardStream(Stream::Write, 1);
    return stream;
}

Stream& File::getCerr() {
    static Stream& stream = standardStream(Stream::Write, 2);
    return stream;
}

Stream& File::getCin() {
    static Stream& stream = standardStream(Stream::Read, 0);
    return stream;
}

std::int64_t File::getsize(const FilePath& path, Stream* stream) {
    if (!isfile(path)) return -1;
    if (!stream) {
        stream = open(path, Stream::Read, false);
        const std::int64_t size = stream ? getsize(path, stream) : -1;
        close(stream);
        return size;
    }
    const std::int64_t size = stream->getsize();
    if (size >= 0) return size;
    const std::int64_t position = stream->getfoffset();
    stream->seekend();
    const std::int64_t end = stream->getfoffset();
    stream->setfoffset(position);
    return end;
}

std::int64_t File::getsize_noopen(const FilePath& path) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0) {
        failedCall();
    } else if (!S_ISREG(status.st_mode)) {
        fail(kWrongKind);
    } else {
        return status.st_size;
    }
    return -1;
}

bool File::is_dp_format(const char* path) { return ksl::iostreams::dp::is_dp_format(FilePath(path).c_str()); }
bool File::is_dp_format(int descriptor) { return ksl::iostreams::dp::is_dp_format(descriptor); }
bool File::is_dp_encrypted(const char* path) {
    return ksl::iostreams::dp::is_encrypted(FilePath(path).c_str());
}
bool File::is_dp_encrypted(int descriptor) { return ksl::iostreams::dp::is_encrypted(descriptor); }
std::string File::get_dp_version(const char* path) {
    return ksl::iostreams::dp::get_version(FilePath(path).c_str());
}
std::string File::get_dp_version(int descriptor) { return ksl::iostreams::dp::get_version(descriptor); }

char* File::tmpnam(char* buffer) {
    const std::string prefix = temporaryFiles().folder + "/dor_" + std::to_string(getpid()) + '_';
    const std::string name = platform::randomName(prefix);
    return buffer ? std::strcpy(buffer, name.c_str()) : keepForThread(KeptText::TemporaryName, name);
}

bool File::addtmpnam(const char* path) {
    TemporaryFiles& files = temporaryFiles();
    const Port_ThrGuard guard(files.lock);
    if (!path || files.entries.size() == TemporaryFiles::kMost) return false;
    files.entries.push_back({path, {}});
    return true;
}

bool File::remtmpnam(const char* path) {
    TemporaryFiles& files = temporaryFiles();
    const Port_ThrGuard guard(files.lock);
    auto& entries = files.entries;
    const auto found = path ? std::ranges::find(entries, path, &TemporaryFiles::Entry::name) : entries.end();
    if (found == entries.end()) return false;
    entries.erase(found);
    return true;
}

FileName File::get_exe_filename() {
    std::error_code ignored;
    return std::filesystem::read_symlink("/proc/self/exe", ignored).c_str();
}

constinit std::int32_t FileInit::counter = 0;

FileInit::FileInit() {
    if (counter++ != 0) return;
    temporaryFiles().folder = findTemporaryFolder();
    File::clearerror();
    if (!temporaryFiles().folder.empty()) return;
    PrintError(
        "Environment variable 'TEMP' not defined or points at a non-existant directory or a non-writable "
        "directory.  Please define it to a directory location for temporary files.\n");
    std::exit(19);
}

FileInit::~FileInit() {
    if (--counter != 0) return;
    // A forked child leaves its parent's streams, and what they have yet to write, to its parent. Other
    // threads may still read theirs while the process ends.
    for (const auto& [stream, writer] : std::map(openStreams().streams)) {
        if (writer && writer->isThisOne()) File::close(stream);
    }
    for (const auto& [name, owner] : temporaryFiles().entries) {
        if (owner.isThisOne()) unlink(FilePath(name).c_str());
    }
    temporaryFiles().entries.clear();
}

}  // namespace Port
