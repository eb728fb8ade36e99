/*
 * Converts between hex text, byte strings and bit streams, builds bit files and PROM images from
 * them, and sets up the surroundings of a test. Byte strings are the common form: most helpers
 * make or take them, and streamOf leads from them to the streams that imagesOf loads. InFolder and
 * Setting change the working directory and the environment, which belong to the whole process; one
 * puts the old directory back at its end, the other removes its variable.
 */
#pragma once

#include <gmock/gmock.h>

#include <cstdlib>
#include <filesystem>
#include <memory>
#include <random>
#include <string>
#include <string_view>

#include "tests/support/TestFolder.h"
#include "tests/support/TestMessages.h"
#include "tools/bitstream/prom/BS_PROM.h"

// What the tests of bit files and PROM files share. Bytes are kept in strings.
namespace samples {

using namespace std::string_literals;

// "AA 55", blanks as one likes.
inline std::string fromHex(std::string digits) {
    std::erase(digits, ' ');
    std::string bytes;
    // Two digits make one byte, so their number should be even: a single last digit is read as a
    // byte of its own.
    for (std::size_t i = 0; i < digits.size(); i += 2)
        bytes += static_cast<char>(std::stoi(digits.substr(i, 2), nullptr, 16));
    return bytes;
}

inline std::string randomBytes(std::size_t size, unsigned seed = 1) {
    std::mt19937 random(seed);
    std::string bytes(size, 0);
    // Only the low 8 bits of each draw are kept. The sequence of mt19937 is fixed by the standard,
    // so a seed gives the same bytes on every platform.
    for (char& byte : bytes) byte = static_cast<char>(random());
    return bytes;
}

inline std::string withBitsReversed(std::string bytes) {
    for (char& byte : bytes) {
        int reversed = 0;
        // Bit 0 changes places with bit 7, bit 1 with bit 6 and so on: 0x01 becomes 0x80. Doing it
        // twice gives the old bytes back.
        for (int bit = 0; bit < 8; ++bit) reversed |= (byte >> bit & 1) << (7 - bit);
        byte = static_cast<char>(reversed);
    }
    return bytes;
}

inline BS_BITSTREAM streamOf(std::string_view bytes) {
    BS_BITSTREAM stream;
    stream.addbuffer(std::ssize(bytes), reinterpret_cast<const std::uint8_t*>(bytes.data()));
    return stream;
}
inline std::string bytesOf(const BS_BITSTREAM& stream) {
    return {stream.bytes().begin(), stream.bytes().end()};
}
inline std::string digitsOf(const BS_BITSTREAM& stream) {
    std::string digits;
    for (std::int64_t i = 0; i < stream.getnumbits(); ++i) digits += stream.getbit(i) ? '1' : '0';
    return digits;
}

// A file in the tagged form.
inline std::string bitFile(const std::string& design, const std::string& part, const std::string& bytes,
                           const std::string& date = "2010/06/28") {
    // The highest byte comes first: number(300, 2) gives 01 2C.
    const auto number = [](std::size_t value, int size) {
        std::string digits;
        while (size-- > 0) digits += static_cast<char>(value >> 8 * size);
        return digits;
    };
    // The length counts the closing zero byte as well, so "ab" is stored with length 3.
    const auto field = [&](char tag, const std::string& text) {
        return tag + number(text.size() + 1, 2) + text + '\0';
    };
    // Unlike the text fields, the data behind 'e' has a length of four bytes and no closing zero.
    return fromHex("0009 0FF00FF00FF00FF000 0001") + field('a', design) + field('b', part) +
           field('c', date) + field('d', "09:07:05") + 'e' + number(bytes.size(), 4) + bytes;
}

struct Load {
    std::int64_t start;
    std::string bytes;
    bool up = true;
};

inline DARRAY_BS_PROMPTR imagesOf(BS_PROMFORMAT format, const std::vector<Load>& loads) {
    DARRAY_BS_PROMPTR images;
    for (const Load& load : loads) {
        BS_PROM& image = *images.emplace_back(BS_PROM::create(format, load.up, load.start));
        image.setdata(streamOf(load.bytes));
        image.settleend();
    }
    return images;
}

// Messages are broken into lines wherever the console likes.
inline std::string inOneLine(std::string text) {
    std::ranges::replace(text, '\n', ' ');
    // The test holds for two blanks only, so other doubled characters stay. Line ends must already
    // be blanks here, or a line end beside a blank would leave two.
    text.erase(std::ranges::unique(text, [](char a, char b) { return a == ' ' && b == ' '; }).begin(),
               text.end());
    return text;
}

// A test that works in an empty folder of its own and hears the messages.
class InFolder : public testing::Test {
protected:
    InFolder() { std::filesystem::current_path(folder.path()); }
    // This body runs before the members are destroyed, so the process has left the folder by the
    // time its object goes.
    ~InFolder() override { std::filesystem::current_path(before_); }

    // Since the last question.
    std::string said() {
        // heard_ counts the raw text already handed out, so it has to grow by the length before
        // inOneLine shortens it.
        const std::string text = messages_.text().substr(heard_);
        heard_ += text.size();
        return inOneLine(text);
    }

    const platform::TestFolder folder;

private:
    // Set before the constructor's body changes the directory, so it holds the one to return to.
    const std::filesystem::path before_ = std::filesystem::current_path();
    Port::TestMessages messages_;
    std::size_t heard_ = 0;
};

// An environment variable, as long as the object lives.
class Setting {
public:
    // An existing value is overwritten. Only the pointer to the name is kept, so the name must
    // outlive the object, as a literal does.
    Setting(const char* name, const char* value) : name_(name) { ::setenv(name, value, 1); }
    ~Setting() { ::unsetenv(name_); }
    // A copy would remove the variable at its own end, while the first object still lives.
    Setting(const Setting&) = delete;

private:
    const char* name_;
};

}  // namespace samples
