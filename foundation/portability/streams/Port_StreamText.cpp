// The text side of Port::Stream: line, string and token readers, formatted output.
#include <algorithm>
#include <array>
#include <cerrno>
#include <charconv>
#include <cstring>
#include <string_view>

#include "foundation/portability/detail/ByteSet.h"
#include "foundation/portability/detail/stream_imp.h"
#include "foundation/portability/streams/Port_Stream.h"
#include "foundation/portability/text/Port_String.h"
#include "foundation/portstd/Port_WideText.h"

namespace Port {
namespace {

constexpr char kTokenEnds[] = "\0\t\n\r ";

// The first character of a key text belongs to it even if it is zero.
ByteSet keySet(const char* keys) { return ByteSet({keys, 1 + std::strlen(keys + 1)}); }

bool isSpace(int byte) { return byte == ' ' || (byte >= '\t' && byte <= '\r'); }

// False at the end of the input.
bool skipSpace(std::istream& input) {
    while (isSpace(input.peek())) input.get();
    return !input.eof();
}

// A carriage return and a line feed end a token together.
void finishLineEnd(std::istream& input, char last) {
    if (last == '\r' && input.peek() == '\n') input.get();
}

template <class Reader>
int readInto(StringBase<char>& target, Reader read) {
    std::string text;
    read(text);
    target = text;
    return static_cast<int>(target.size());
}

}  // namespace

int Stream::readline(char* buffer, int size) {
    const Reading reading(*imp_);
    if (size <= 0 || !imp_->canRead()) return 0;
    std::istream& input = *imp_->input;
    const char before = *buffer;
    input.getline(buffer, size);
    int count = static_cast<int>(input.gcount());
    if (input.eof()) {
        if (count == 0) *buffer = before;
        return count;
    }
    if (input.fail()) {  // the line is longer
        input.clear();
        return count;
    }
    // `count` includes the line feed.
    if (count > 1 && buffer[count - 2] == '\r') buffer[--count - 1] = '\0';
    return count;
}

int Stream::readline(std::string& line) {
    const Reading reading(*imp_);
    line.clear();
    if (!imp_->canRead()) return 0;
    std::getline(*imp_->input, line);
    if (!line.empty() && line.back() == '\r') line.pop_back();
    if (const auto zero = line.find('\0'); zero != std::string::npos) line.resize(zero);
    return static_cast<int>(line.size());
}

int Stream::readstring(char* buffer, int size) {
    const Reading reading(*imp_);
    if (size <= 0 || !imp_->canRead()) return 0;
    std::istream& input = *imp_->input;
    input.getline(buffer, size, '\0');
    if (!input.eof()) input.clear();
    return static_cast<int>(std::strlen(buffer));
}

int Stream::readstring(std::string* text) {
    const Reading reading(*imp_);
    text->clear();
    if (!imp_->canRead()) return 0;
    std::getline(*imp_->input, *text, '\0');
    return static_cast<int>(text->size());
}

int Stream::readline(StringBase<char>& line) {
    return readInto(line, [this](std::string& text) { readline(text); });
}

int Stream::readstring(StringBase<char>* text) {
    return readInto(*text, [this](std::string& read) { readstring(&read); });
}

int Stream::readtoken(StringBase<char>* token) {
    return readInto(*token, [this](std::string& read) { readtoken(&read); });
}

int Stream::readkey(unsigned char* buffer, std::size_t size, const char* keys) {
    const Reading reading(*imp_);
    if (!imp_->canRead()) return 0;
    const ByteSet ends = keySet(keys);
    std::size_t count = 0;
    while (count + 1 < size && imp_->input->get(reinterpret_cast<char&>(buffer[count]))) {
        if (ends.has(static_cast<char>(buffer[count++]))) break;
    }
    return static_cast<int>(count);
}

int Stream::readtoken(char* buffer, int size) {
    const Reading reading(*imp_);
    if (size <= 0) return 0;
    *buffer = '\0';
    if (!imp_->canRead() || !skipSpace(*imp_->input)) return 0;
    const int count =
        readkey(reinterpret_cast<unsigned char*>(buffer), static_cast<std::size_t>(size), kTokenEnds);
    if (count == 0) return 0;
    const char last = buffer[count - 1];
    const int length = keySet(kTokenEnds).has(last) ? count - 1 : count;
    buffer[length] = '\0';
    finishLineEnd(*imp_->input, last);
    return length;
}

int Stream::readtoken(std::string* token) {
    const Reading reading(*imp_);
    token->clear();
    if (!imp_->canRead() || !skipSpace(*imp_->input)) return 0;
    const ByteSet ends = keySet(kTokenEnds);
    for (char next; imp_->input->get(next); token->push_back(next)) {
        if (!ends.has(next)) continue;
        finishLineEnd(*imp_->input, next);
        break;
    }
    return static_cast<int>(token->size());
}

int Stream::peekkey(unsigned char* buffer, std::size_t size, const char* keys) {
    const Reading reading(*imp_);
    if (!isRandomAccess() || geteof() || size == 0) return 0;
    const auto end = buffer + peek(buffer, size);
    const ByteSet wanted = keySet(keys);
    const auto found =
        std::find_if(buffer, end, [&](unsigned char byte) { return wanted.has(static_cast<char>(byte)); });
    return static_cast<int>(found == end ? size + 1 : static_cast<std::size_t>(found - buffer) + 1);
}

int Stream::peekstring(unsigned char* buffer, std::size_t size, const char* text) {
    const Reading reading(*imp_);
    if (!isRandomAccess() || geteof() || size == 0) return 0;
    const std::string_view ahead(reinterpret_cast<const char*>(buffer),
                                 static_cast<std::size_t>(peek(buffer, size)));
    const auto found = ahead.find(text);
    return static_cast<int>(found == ahead.npos ? size + 1 : found + std::strlen(text));
}

Stream& Stream::operator<<(int value) { return print(value); }
Stream& Stream::operator<<(unsigned value) { return print(value); }
Stream& Stream::operator<<(short value) { return print(value); }
Stream& Stream::operator<<(unsigned short value) { return print(value); }
Stream& Stream::operator<<(std::int64_t value) { return print(value); }
Stream& Stream::operator<<(std::uint64_t value) { return print(value); }
Stream& Stream::operator<<(long long value) { return print(value); }
Stream& Stream::operator<<(unsigned long long value) { return print(value); }
Stream& Stream::operator<<(float value) { return print(value); }
Stream& Stream::operator<<(double value) { return print(value); }
Stream& Stream::operator<<(std::ostream& (*manipulator)(std::ostream&)) { return print(manipulator); }
Stream& Stream::operator<<(std::ios_base& (*manipulator)(std::ios_base&)) { return print(manipulator); }

Stream& Stream::operator<<(char value) {
    write(value);
    return *this;
}

Stream& Stream::operator<<(unsigned char value) {
    write(value);
    return *this;
}

Stream& Stream::operator<<(const char* text) {
    write(reinterpret_cast<const unsigned char*>(text), std::strlen(text));
    return *this;
}

Stream& Stream::operator<<(const void* address) {
    std::array<char, 17> digits{};
    std::to_chars(digits.begin(), digits.end(), reinterpret_cast<std::uintptr_t>(address), 16);
    return *this << digits.data();
}

template <class Value>
Stream& Stream::print(Value value) {
    const Writing writing(*imp_);
    if (writing) *imp_->output << value;
    return *this;
}

Stream& Stream::manipulate(const std::function<void(std::ostream&)>& change) {
    const Writing writing(*imp_);
    if (writing) change(*imp_->output);
    return *this;
}

Stream& Stream::endl(Stream& stream) { return stream << '\n'; }

Stream& Stream::flush(Stream& stream) {
    stream.flush();
    return stream;
}

void Stream::flush() {
    const Writing writing(*imp_);
    if (writing) writing->flush();
}

int Stream::flush(bool) {
    flush();
    return 0;
}

void Stream::writeline(const char* text) { *this << text << '\n'; }
void Stream::writewideline(const wchar_t* text) { writeline(toUtf8(text).c_str()); }
void Stream::writestring(const char* text) {
    write(reinterpret_cast<const unsigned char*>(text), std::strlen(text) + 1);
}
void Stream::writetoken(const char* text) { *this << text << ' '; }

}  // namespace Port
