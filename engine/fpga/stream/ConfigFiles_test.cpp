#include "engine/fpga/stream/ConfigFiles.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>

namespace PelRT {
namespace {

using namespace std::string_literals;

std::span<const std::uint8_t> bytes(const std::string& text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

// The stream in a file, or why there is none.
std::string read(const std::function<Pel_ByteBuffer(std::span<const std::uint8_t>)>& reader,
                 const std::string& file) {
    try {
        Pel_ByteBuffer stream = reader(bytes(file));
        return {stream.ptr(), stream.getSize()};
    } catch (const ConfigFileError& error) {
        return error.what();
    }
}

struct Case {
    std::string file, result;
};

TEST(BitFile, GivesItsStreamInTheOrderOfAShift) {
    const std::string header = "\0\x09\x0F\xF0\x0F\xF0\x0F\xF0\x0F\xF0\0\0\x01"s + "a\0\x04top\0"s +
                               "b\0\x07"
                               "6tlx75\0"s +
                               "c\0\x0B"
                               "2024/01/01\0"s +
                               "d\0\x09"
                               "12:00:00\0"s +
                               "e"s;
    const std::string data = "\x0F\xAA\x99\x01"s;
    const Case cases[] = {
        {header + "\0\0\0\x04"s + data, "\xF0\x55\x99\x80"s},
        {header + "\0\0\0\x04"s + data + "\x1A", "\xF0\x55\x99\x80"s},
        {header + "\0\0\0\0"s, ""},
        {header + "\0\0\0\x03"s + data, "More configuration data bits in file than declared in header"},
        {header + "\0\0\0\x04"s + data + "\x1A\x1A",
         "More configuration data bits in file than declared in header"},
        {header + "\0\0\0\x05"s + data, "Bad configuration data."},
        {header + "\xFF\xFF\xFF\xFF"s + data, "Bad configuration data."},
        {header, "Bad configuration data."},
        {"", "Bad configuration data."},
        {"\xFF\xFF"s + header, "Bad configuration data."},
        {"\0\x02gz"s + header, "Bad configuration file header data."},
        {"\0\0"s + header, "Bad configuration file header data."},
    };
    for (const Case& test : cases) EXPECT_EQ(read(readBitFile, test.file), test.result) << test.file.size();
}

TEST(McsFile, GivesTheImageOfAProm) {
    const std::string end = ":00000001FF\n";
    const Case cases[] = {
        {":03000000AA995566\n" + end, "\xAA\x99\x55"},
        {":02000300aa9900\r\n:0100000012ED\r\n" + end + "nonsense", "\x12\0\0\xAA\x99"s},
        {":020000020001F9\n:010000007700\n" + end, std::string(16, '\0') + "\x77"},
        {":020000040000FA\n:0400000312345678\n:04000005123456780A\n:010000007700\n" + end, "\x77"},
        {end, ""},
        {":0100000012ED\n", "Bad configuration data."},
        {":0200000012ED", "Bad configuration data."},
        {":0100", "Bad configuration data."},
        {"", "Bad configuration data."},
        {"\n\n:0100000G12ED\n" + end, "Input error in mcs-file:  line:3 - Bad Syntax"},
        {"\n:02000000121x00\n" + end, "Input error in mcs-file:  line:2 - Bad Syntax"},
        // 4 GB up.
        {":02000004FFFFFC\n:01FFFF0012ED\n" + end, "Bad configuration data."},
    };
    const auto reader = [](std::span<const std::uint8_t> file) { return readMcsFile(file, 1 << 20); };
    for (const Case& test : cases) EXPECT_EQ(read(reader, test.file), test.result) << test.file;
}

TEST(RbtFile, GivesItsBitsInTheirOrder) {
    const std::string lines(49, '\n');
    const Case cases[] = {
        {"ASCII design\nBits:      16\n10000000\n00000011\n", "\x01\xC0"},
        {"bits: 24\r\n1010\t1010 11110000\r\n0000\n1111\x1A"
         "ignored",
         "\x55\x0F\xF0"},
        {"Part: x\nBITS:+8 \n10000000\xFF"
         "ignored",
         "\x01"},
        {lines + "Bits: 8\n10000000", "\x01"},
        {"Bits: 8\n10000000\0ignored"s, "\x01"},
        {"", ""},
        {lines + "\nBits: 8\n10000000",
         "Input error in rbt-file:  line:51 - Cannot find 'bit count' declaration."},
        {"Bits: 12\n100000000000", "Input error in rbt-file:  line:1 - Unexpectant end-of-file."},
        {"Bits: 9000000000000\n10000000\n", "Input error in rbt-file:  line:2 - Unexpectant end-of-file."},
        {"\nBits: 8\n10000000\n10000000",
         "Input error in rbt-file:  line:3 - More data bits in file than declared in header"},
        {"Bits: 16\n10000000\n1000200", "Input error in rbt-file:  line:2 - Bad Syntax at char'2'."},
        {"Bits: -8\n10000000", "Input error in rbt-file:  line:1 - Bad 'bit count'."},
        {"Bits: 99999999999999999999\n1", "Input error in rbt-file:  line:1 - Bad 'bit count'."},
    };
    for (const Case& test : cases) EXPECT_EQ(read(readRbtFile, test.file), test.result) << test.file;
}

}  // namespace
}  // namespace PelRT
