#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <iosfwd>
#include <memory>
#include <string>
#include <type_traits>

#include "platform/Export.h"

namespace Port {

template <class T>
class StringBase;
struct stream_imp;

// What a stream reads and writes as one binary value.
template <class T>
concept StreamNumber = (std::integral<T> || std::floating_point<T>)&&sizeof(T) <= 8;

// The system's stream: over a plain file, a member of a zip archive, a protected container (which it
// reads and writes like a plain file) or one of the process's standard streams. Files are usually
// opened and closed with Port::File.
//
// Copies are the same stream: one position, one state. One thread at a time uses it.
//
// Nothing throws but the opening of a container whose keys are missing. Each operation leaves its
// error in the thread's error number, 0 when all went well; ask for it with geterror() before
// anything else happens. Once a read or a write has failed, every later one, flush and the destructor
// report it again. A read that meets the end of the input or a damaged place gives what was there; from
// then on reads give nothing until the stream is moved. A container can't be read from a pipe.
//
// Numbers are stored most significant byte first, in the width of their type.
class DORVEL_API Stream {
public:
    // How to open; callers also pass the numbers themselves. Read wins over all other bits.
    using Access = std::uint32_t;
    enum : Access {
        Read = 1,
        Write = 2,              // from the start; a plain file unless a version or Compressed is added
        Append = 4,             // an existing container goes on in its own version
        Compressed = 8,         // a container without a cipher
        AppendCompressed = 14,  // appends to a container, and begins one where there is no data yet
        Version33 = 0x10,
        Version37 = 0x20,
        Version38 = 0x70,
        Version50 = 0x80,
        Version60 = 0x90,
        Version61 = 0xA0,
        Version62 = 0xB0,
        Version51 = 0xC0,
        Version64 = 0xD0,
        Version80 = 0x100000,
    };
    // Ways to open a descriptor, in numbers of this system's own: open(2) has others.
    static constexpr int ReadFlags = 0x8000;
    static constexpr int WriteFlags = 0x8101;
    static constexpr int AppendFlags = 0x810A;
    static constexpr int Truncate = 0x200;

    using DeleteObserver = std::function<bool(const Stream*)>;

    // geterror() tells right afterwards whether the file could be opened.
    Stream(const char* path, Access access);
    // Works on a duplicate of the descriptor, but on 0, 1 and 2 themselves: those are the standard streams.
    Stream(int descriptor, Access access, int bufferSize);
    // Makes a stream without a file, which it gets by set_fid, set_filename or Port::File::open.
    explicit Stream(Access access, int bufferSize = 0);
    Stream(const Stream& other);
    Stream& operator=(const Stream&) = delete;
    // The thread's error number tells afterwards whether all that was written reached the file.
    virtual ~Stream();

    // These give this object a new file and leave its copies with the old one, the access stays.
    void reset();
    void set_fid(int descriptor);         // takes the descriptor over, also when it can't be used
    void set_filename(const char* path);  // reading streams only

    // The observer is called when this stream or a copy of it is destroyed. There is one for all copies.
    void set_delete_observer(DeleteObserver observer);

    int geterror() const;
    void clearerror();
    Access get_access() const;
    int getfid() const;  // -1 without a descriptor
    bool isRandomAccess() const;
    bool is_compressed() const;
    bool geteof() const;                 // true also for a stream that doesn't read
    std::string get_dp_version() const;  // the two digits of a container, "00" for anything else
    char get_huf_version() const;        // the first of them
    char get_pak_version() const;        // the second

    void write(const unsigned char* data, std::size_t size);
    void swrite(const unsigned char* data, std::size_t size);  // last byte first
    // These answer how many bytes there were. The forms with an s put the last byte first; peek and speek
    // don't move the stream.
    std::int64_t read(unsigned char* data, std::size_t size);
    std::int64_t sread(unsigned char* data, std::size_t size);
    std::int64_t peek(unsigned char* data, std::size_t size);  // 0 on the standard streams
    std::int64_t speek(unsigned char* data, std::size_t size);
    int skip(int size);

    template <StreamNumber T>
    void write(T value) {
        writeNumber(&value, sizeof value);
    }
    // The answer is the number of bytes that were left for the value. When there are fewer than it takes,
    // they become its low end, the first one as the most significant.
    template <StreamNumber T>
    int read(T& value) {
        return readNumber(&value, sizeof value);
    }

    void writebyte(unsigned char value) { write(value); }
    void writechar(char value) { write(value); }
    void writeint8(char value) { write(value); }
    void writeuint8(unsigned char value) { write(value); }
    void writeshort(short value) { write(value); }
    void writeushort(unsigned short value) { write(value); }
    void writeint16(std::int16_t value) { write(value); }
    void writeuint16(std::uint16_t value) { write(value); }
    void writelong(std::int32_t value) { write(value); }
    void writeulong(std::uint32_t value) { write(value); }
    void writeint32(std::int32_t value) { write(value); }
    void writeuint32(std::uint32_t value) { write(value); }
    void writeint64(std::int64_t value) { write(value); }
    void writeuint64(std::uint64_t value) { write(value); }
    void writefloat(float value) { write(value); }
    void writedouble(double value) { write(value); }

    int readbyte(unsigned char& value) { return read(value); }
    int readchar(char& value) { return read(value); }
    int readint8(char* value) { return read(*value); }
    int readuint8(unsigned char* value) { return read(*value); }
    int readshort(short& value) { return read(value); }
    int readushort(unsigned short& value) { return read(value); }
    int readint16(std::int16_t* value) { return read(*value); }
    int readuint16(std::uint16_t* value) { return read(*value); }
    int readint(int& value) { return read(value); }
    int readuint(unsigned& value) { return read(value); }
    int readlong(std::int32_t& value) { return read(value); }
    int readulong(std::uint32_t& value) { return read(value); }
    int readint32(std::int32_t* value) { return read(*value); }
    int readuint32(std::uint32_t* value) { return read(*value); }
    int readint64(std::int64_t* value) { return read(*value); }
    int readuint64(std::uint64_t* value) { return read(*value); }
    int readfloat(float& value) { return read(value); }
    int readdouble(double& value) { return read(value); }

    unsigned char readbyte() { return next<unsigned char>(); }
    char readchar() { return next<char>(); }
    char readint8() { return next<char>(); }
    unsigned char readuint8() { return next<unsigned char>(); }
    short readshort() { return next<short>(); }
    unsigned short readushort() { return next<unsigned short>(); }
    std::int16_t readint16() { return next<std::int16_t>(); }
    std::uint16_t readuint16() { return next<std::uint16_t>(); }
    std::int32_t readlong() { return next<std::int32_t>(); }
    std::uint32_t readulong() { return next<std::uint32_t>(); }
    std::int32_t readint32() { return next<std::int32_t>(); }
    std::uint32_t readuint32() { return next<std::uint32_t>(); }
    std::int64_t readint64() { return next<std::int64_t>(); }
    std::uint64_t readuint64() { return next<std::uint64_t>(); }
    float readfloat() { return next<float>(); }
    double readdouble() { return next<double>(); }

    // Text. The forms with a buffer take its whole size, terminating zero included, and leave the rest
    // of a longer text to the next call; the others take texts of any length. All answer the length.
    //
    // A line ends with a line feed, a carriage return before it is dropped. The form with a buffer
    // counts a consumed line end too, so 0 is the end of the input; for the others geteof() tells an
    // empty last line from the end.
    int readline(char* buffer, int size);
    int readline(std::string& line);
    int readline(std::string* line) { return readline(*line); }
    int readline(StringBase<char>& line);
    int readline(StringBase<char>* line) { return readline(*line); }
    // These read up to a zero byte, which is consumed.
    int readstring(char* buffer, int size);
    int readstring(std::string* text);
    int readstring(StringBase<char>* text);
    // These read up to white space or a zero byte, which is consumed; white space before the token is
    // skipped.
    int readtoken(char* buffer, int size);
    int readtoken(std::string* token);
    int readtoken(StringBase<char>* token);

    // Reads bytes up to and including a key, at most size - 1 and without a terminating zero. The keys are
    // the first character of `keys`, even if that is zero, and all that follow it.
    int readkey(unsigned char* buffer, std::size_t size, const char* keys);
    // These look ahead by up to `size` bytes, for a key or a text, without moving. The answer is how many
    // bytes it takes to have read it, size + 1 when it isn't there, and 0 where a stream can't look ahead.
    int peekkey(unsigned char* buffer, std::size_t size, const char* keys);
    int peekstring(unsigned char* buffer, std::size_t size, const char* text);

    // These write numbers as text, as the manipulators before them say; a char as itself, an address in
    // hexadecimal.
    Stream& operator<<(int value);
    Stream& operator<<(unsigned value);
    Stream& operator<<(short value);
    Stream& operator<<(unsigned short value);
    Stream& operator<<(std::int64_t value);
    Stream& operator<<(std::uint64_t value);
    Stream& operator<<(long long value);
    Stream& operator<<(unsigned long long value);
    Stream& operator<<(float value);
    Stream& operator<<(double value);
    Stream& operator<<(char value);
    Stream& operator<<(unsigned char value);
    Stream& operator<<(const void* address);
    Stream& operator<<(const char* text);
    Stream& operator<<(std::ostream& (*manipulator)(std::ostream&));
    Stream& operator<<(std::ios_base& (*manipulator)(std::ios_base&));
    Stream& operator<<(Stream& (*manipulator)(Stream&)) { return manipulator(*this); }
    // Takes the manipulators of <iomanip>, such as std::setw(8).
    template <class Manipulator>
    requires std::is_aggregate_v<Manipulator> && std::is_class_v<Manipulator> Stream& operator<<(
        Manipulator manipulator) {
        return manipulate([&](auto& output) { output << manipulator; });
    }

    static Stream& endl(Stream& stream);  // doesn't flush
    static Stream& flush(Stream& stream);
    void flush();
    int flush(bool);  // the same; answers 0
    void writeline(const char* text);
    void writewideline(const wchar_t* text);
    void writestring(const char* text);  // with its terminating zero
    void writetoken(const char* text);   // and a blank

    // In a container, positions count the bytes that it delivers. One that is being written can't
    // move: it stays where it is and answers true. Where the answer is false, a reading stream goes on where
    // it was.
    bool setfoffset(std::int64_t offset);
    bool seekstart();
    bool seekend();
    std::int64_t getfoffset() const;  // -1 where there is none
    std::int64_t getsize() const;     // -1 for a stream that doesn't read, and after a failed read

private:
    template <StreamNumber T>
    T next() {
        T value = 0;
        read(value);
        return value;
    }
    void writeNumber(const void* value, std::size_t size);
    int readNumber(void* value, std::size_t size);
    template <class Value>
    Stream& print(Value value);
    Stream& manipulate(const std::function<void(std::ostream&)>& change);

    std::shared_ptr<stream_imp> imp_;
};

// Where a move is counted from: one of the three objects that the functions answer, and compared as
// such.
class DORVEL_API SeekType {
public:
    static SeekType& SeekSet();
    static SeekType& SeekCurr();
    static SeekType& SeekEnd();
    static SeekType& IntToSeek(int number);  // 0, 1, 2; SeekSet for any other

    int SeekToInt() const;  // -1 for an object of one's own
    bool EqualTo(const SeekType& other) const { return this == &other; }
};

}  // namespace Port
