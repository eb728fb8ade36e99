/*
 * Connects Stream to the files, containers and standard streams behind it. The access bits choose
 * a reader or a writer when a file is opened, and the result is kept in a stream_imp that copies
 * share, so a move by one copy shows in the others. Getting a new file means replacing imp_ in
 * this one object. Outcomes are left in errno, so nothing that may change it belongs between an
 * operation and the caller's geterror().
 */
#include "foundation/portability/streams/Port_Stream.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <iostream>

#include "foundation/portability/detail/stream_imp.h"
#include "foundation/streams/chain_builders.h"
#include "foundation/streams/file_source.h"

namespace Port {
namespace {

namespace chains = ksl::iostreams;

constexpr auto kReading = std::ios_base::in | std::ios_base::binary;
constexpr auto kWriting = std::ios_base::out | std::ios_base::binary | std::ios_base::trunc;
constexpr auto kAppending =
    std::ios_base::out | std::ios_base::binary | std::ios_base::app | std::ios_base::ate;

using Builder = stream_imp::Output::builder;

template <class Version>
Builder container() {
    return Version(kWriting);
}

constexpr Stream::Access kVersionField = 0xfffff0;
constexpr struct {
    Stream::Access field;
    Builder (*builder)();
} kVersions[] = {
    {Stream::Version33, &container<chains::dp_version33>},
    {Stream::Version37, &container<chains::dp_version37>},
    {0x40, &container<chains::dp_version37>},
    {0x50, &container<chains::dp_version37>},
    {0x60, &container<chains::dp_version37>},
    {Stream::Version38, &container<chains::dp_version38>},
    {Stream::Version50, &container<chains::dp_version50>},
    {Stream::Version60, &container<chains::dp_version60>},
    {Stream::Version61, &container<chains::dp_version61>},
    {Stream::Version62, &container<chains::dp_version62>},
    {Stream::Version51, &container<chains::dp_version51>},
    {Stream::Version64, &container<chains::dp_version64>},
};

// Goes on with what is in the file, and begins a container where there is nothing.
void appendCompressed(const chains::location& file, stream_imp::Output& stream) {
    chains::device::file_source existing(file, kReading);
    if (existing.seek(0, std::ios_base::end) > 0) {
        chains::dp_autodetect{kAppending}(file, stream);
    } else {
        chains::dp_version37{kAppending}(file, stream);
    }
}

// How an access that doesn't read writes; empty when it means nothing.
Builder writerFor(Stream::Access access) {
    // AppendCompressed is 14, the bits of Write, Append and Compressed together, so it has to be
    // compared as a whole and before Append is tested; 6 goes on to the next line.
    if (access == Stream::AppendCompressed) return appendCompressed;
    if (access & Stream::Append) return chains::dp_autodetect(kAppending);
    // The whole field has to match, since the numbers share bits: 0x70 contains 0x10 and 0x20. So
    // 0x22 gives 0x20 and Version37, while 0x0A leaves a field of 0, matches nothing and goes on
    // to Compressed. Version80 isn't in the table and is found by its bit below.
    for (const auto& version : kVersions) {
        if ((access & kVersionField) == version.field) return version.builder();
    }
    if (access & Stream::Version80) return container<chains::dp_version80>();
    if (access & Stream::Compressed) return container<chains::dp_version37>();
    if (access & Stream::Write) return chains::basic_file(kWriting);
    return {};
}

// ownInput and ownOutput keep alive what is opened here; the plain pointers beside them may also
// point to streams that belong to the process. An access without a meaning, such as 0, gives a
// stream with neither.
std::shared_ptr<stream_imp> openFile(const chains::location& file, Stream::Access access, int descriptor) {
    auto stream = std::make_shared<stream_imp>(access, descriptor);
    if (access & Stream::Read) {
        stream->ownInput = std::make_unique<stream_imp::Input>(file, chains::dp_autodetect(kReading));
        stream->input = stream->ownInput.get();
    } else if (const auto builder = writerFor(access)) {
        stream->ownOutput = std::make_unique<stream_imp::Output>(file, builder);
        stream->output = stream->ownOutput.get();
    }
    return stream;
}

// The bytes of std::cin, also after a signal has interrupted it.
class StandardInput final : public std::streambuf {
    // There is no buffer here: each byte is taken from the one of std::cin when it is asked for,
    // so nothing is lost to code that reads std::cin directly.
    int_type underflow() override { return next(&std::streambuf::sgetc); }
    int_type uflow() override { return next(&std::streambuf::sbumpc); }
    std::streamsize xsgetn(char* to, std::streamsize size) override {
        std::streamsize done = 0;
        do {
            errno = 0;
            // A signal may cut a read short. If 4 of 10 bytes came, the next round asks for the
            // other 6 behind them.
            done += std::cin.rdbuf()->sgetn(to + done, size - done);
        } while (isInterrupted(done < size));
        return done;
    }

    static int_type next(int_type (std::streambuf::*take)()) {
        int_type next;
        do {
            errno = 0;
            next = (std::cin.rdbuf()->*take)();
        } while (isInterrupted(next == traits_type::eof()));
        return next;
    }
    // Callers set errno to 0 before they read, otherwise an old EINTR would turn the real end of
    // the input into an endless loop. After a success errno is cleared, so that leftovers don't
    // look like an error.
    static bool isInterrupted(bool isAtEnd) {
        if (!isAtEnd) errno = 0;
        if (errno != EINTR) return false;
        std::clearerr(stdin);
        return true;
    }
};

std::istream& standardInput() {
    // Never destroyed, so that it still works for code that runs while the process exits. Streams
    // on descriptor 0 share it and its state.
    static auto& input = *new std::istream(new StandardInput);
    input.tie(std::cin.tie());  // what was printed shows before somebody waits for the answer
    return input;
}

std::shared_ptr<stream_imp> standardStream(int descriptor, Stream::Access access) {
    auto stream = std::make_shared<stream_imp>(access, descriptor);
    if (descriptor == 0) stream->input = &standardInput();
    if (descriptor == 1) stream->output = &std::cout;
    if (descriptor == 2) stream->output = &std::cerr;
    return stream;
}

// A new stream's error number says only whether it can be used.
void reportOpening(const stream_imp& stream) {
    const bool failed = (stream.input && !stream.input->good()) || (stream.output && !stream.output->good());
    errno = failed ? EIO : 0;
}

// Brings an input back to the position and the state that it had.
class InputPlace {
public:
    // The state is saved before clear(), which is needed because tellg() answers -1 on a failed
    // stream.
    explicit InputPlace(std::istream& input) : input_(input), state_(input.rdstate()) {
        input.clear();
        position_ = input.tellg();
    }
    InputPlace(const InputPlace&) = delete;
    ~InputPlace() {
        input_.clear();
        if (input_.tellg() != position_) input_.seekg(position_);
        input_.clear(state_);
    }
    std::streampos position() const { return position_; }

private:
    std::istream& input_;
    std::ios_base::iostate state_;
    std::streampos position_;
};

bool move(stream_imp& stream, std::int64_t offset, std::ios_base::seekdir way) {
    if (stream.output) {
        const Writing writing(stream);
        return stream.isOnFile() && !writing->seekp(offset, way).fail();
    }
    errno = 0;
    if (!stream.isOnFile()) return false;
    const std::ios_base::iostate state = stream.input->rdstate();
    // seekg does nothing on a failed stream, so the state has to be cleared before a move can
    // succeed.
    stream.input->clear();
    if (stream.input->seekg(offset, way).fail()) {
        stream.input->clear(state);  // it can go on where it was
        return false;
    }
    const Reading reading(stream);
    stream.input->peek();  // a move to the end shows at once
    return true;
}

}  // namespace

Stream::Stream(const char* path, Access access) : imp_(openFile(path, access, -1)) { reportOpening(*imp_); }

Stream::Stream(int descriptor, Access access, int) : Stream(access) {
    // The duplicate gets a number from 3 up. A lower one, free because a standard stream was
    // closed, would be taken for that standard stream by set_fid.
    set_fid(descriptor > 2 ? ::fcntl(descriptor, F_DUPFD_CLOEXEC, 3) : descriptor);
}

Stream::Stream(Access access, int) : imp_(std::make_shared<stream_imp>(access)) { errno = 0; }

Stream::Stream(const Stream& other) : imp_(other.imp_) { errno = 0; }

Stream::~Stream() {
    flush();
    if (imp_->observer) imp_->observer(this);
}

void Stream::reset() {
    errno = 0;
    imp_ = std::make_shared<stream_imp>(imp_->access);
}

void Stream::set_fid(int descriptor) {
    imp_ = descriptor >= 0 && descriptor <= 2 ? standardStream(descriptor, imp_->access)
                                              : openFile(descriptor, imp_->access, descriptor);
    reportOpening(*imp_);
}

void Stream::set_filename(const char* path) {
    // A stream that doesn't read keeps its file, and the error number then speaks of that one.
    if (imp_->access & Read) imp_ = openFile(path, imp_->access, -1);
    reportOpening(*imp_);
}

// The observer is part of the shared state, so it stays with the old file when this object gets a
// new one.
void Stream::set_delete_observer(DeleteObserver observer) { imp_->observer = std::move(observer); }

int Stream::geterror() const { return errno; }
void Stream::clearerror() { errno = 0; }
Stream::Access Stream::get_access() const { return imp_->access; }
int Stream::getfid() const { return imp_->descriptor; }
bool Stream::isRandomAccess() const { return imp_->isOnFile(); }
bool Stream::is_compressed() const { return !imp_->tag().empty(); }
bool Stream::geteof() const { return !imp_->canRead(); }

std::string Stream::get_dp_version() const {
    std::string version = imp_->tag();
    if (version.empty()) return "00";
    std::erase_if(version, [](unsigned char c) { return c < '0' || c > '9'; });
    return version;
}

char Stream::get_huf_version() const { return get_dp_version().c_str()[0]; }

char Stream::get_pak_version() const {
    const auto version = get_dp_version();
    return version.size() > 1 ? version[1] : '\0';
}

void Stream::write(const unsigned char* data, std::size_t size) {
    const Writing writing(*imp_);
    if (writing) writing->write(reinterpret_cast<const char*>(data), static_cast<std::streamsize>(size));
}

void Stream::swrite(const unsigned char* data, std::size_t size) {
    const std::string reversed(std::make_reverse_iterator(data + size), std::make_reverse_iterator(data));
    write(reinterpret_cast<const unsigned char*>(reversed.data()), size);
}

// Turns the value around, which puts the most significant byte first on a little-endian machine:
// 0x0102 lies in memory as 02 01 and is written as 01 02. StreamNumber keeps the size within the 8
// bytes.
void Stream::writeNumber(const void* value, std::size_t size) {
    std::array<char, sizeof(std::uint64_t)> bytes;
    const auto first = static_cast<const char*>(value);
    std::reverse_copy(first, first + size, bytes.data());
    const Writing writing(*imp_);
    if (writing) writing->write(bytes.data(), static_cast<std::streamsize>(size));
}

std::int64_t Stream::read(unsigned char* data, std::size_t size) {
    const Reading reading(*imp_);
    if (!imp_->canRead() || size == 0) return 0;
    imp_->input->read(reinterpret_cast<char*>(data), static_cast<std::streamsize>(size));
    return imp_->input->gcount();
}

std::int64_t Stream::sread(unsigned char* data, std::size_t size) {
    const auto count = read(data, size);
    std::reverse(data, data + count);
    return count;
}

// Where only 01 02 are left for a four-byte value, they become 02 01 in its two low bytes, which
// makes 0x0102 if it was 0 before. The upper bytes keep what the caller had in them.
int Stream::readNumber(void* value, std::size_t size) {
    return static_cast<int>(sread(static_cast<unsigned char*>(value), size));
}

std::int64_t Stream::peek(unsigned char* data, std::size_t size) {
    const Reading reading(*imp_);
    // Looking ahead takes an ownInput, which the standard streams don't have.
    if (!imp_->ownInput || !imp_->canRead() || size == 0) return 0;
    return imp_->ownInput->look_ahead(reinterpret_cast<char*>(data), static_cast<std::streamsize>(size));
}

std::int64_t Stream::speek(unsigned char* data, std::size_t size) {
    const auto count = peek(data, size);
    std::reverse(data, data + count);
    return count;
}

int Stream::skip(int size) {
    const Reading reading(*imp_);
    if (!imp_->canRead() || size <= 0) return 0;
    return static_cast<int>(imp_->input->ignore(size).gcount());
}

bool Stream::setfoffset(std::int64_t offset) { return move(*imp_, offset, std::ios_base::beg); }
bool Stream::seekstart() { return move(*imp_, 0, std::ios_base::beg); }
bool Stream::seekend() { return move(*imp_, 0, std::ios_base::end); }

std::int64_t Stream::getfoffset() const {
    if (!imp_->isOnFile()) return -1;
    if (imp_->output) return imp_->output->tellp();
    // The temporary puts the state back at the end of the statement, so asking also works at the
    // end of the input and doesn't hide that it was reached.
    return InputPlace(*imp_->input).position();
}

std::int64_t Stream::getsize() const {
    if (!imp_->isOnFile() || !imp_->input || imp_->input->fail()) return -1;
    const InputPlace place(*imp_->input);
    // The answer is computed before place is destroyed and moves the input back.
    return imp_->input->seekg(0, std::ios_base::end).tellg();
}

namespace {

// A type is known by its address, and its index is its number; a copy of one equals none of the
// three and gives -1. The order matters, as FileDesc::lseek hands the index to the system as
// SEEK_SET, SEEK_CUR or SEEK_END.
std::array<SeekType, 3> seekTypes;

}  // namespace

SeekType& SeekType::SeekSet() { return seekTypes[0]; }
SeekType& SeekType::SeekCurr() { return seekTypes[1]; }
SeekType& SeekType::SeekEnd() { return seekTypes[2]; }
SeekType& SeekType::IntToSeek(int number) { return seekTypes[number == 1 || number == 2 ? number : 0]; }

int SeekType::SeekToInt() const {
    const auto found =
        std::find_if(seekTypes.begin(), seekTypes.end(), [this](auto& type) { return EqualTo(type); });
    return found == seekTypes.end() ? -1 : static_cast<int>(found - seekTypes.begin());
}

}  // namespace Port
