#include "foundation/portability/streams/Port_Compress.h"

#include <zlib.h>

#include <algorithm>
#include <cstdio>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/portability/detail/RecordHeader.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/streams/Port_DES.h"
#include "foundation/streams/key_file.h"

using ksl::iostreams::DesCipher;
using Port::RecordHeader;
using Block = DesCipher::Block;

namespace {

constexpr std::uint64_t kHeaderSize = RecordHeader::kSize;
constexpr std::uint64_t kPlainPart = 64854;   // how Write cuts its data
constexpr std::uint64_t kMostInText = 48882;  // compressed bytes that a record takes as text
constexpr std::uint64_t kLongestKey = 1024;
constexpr std::string_view kBase64 = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr unsigned char kNotBase64 = 100;

enum class Method { None, Chain, Ecb, Cbc };

// The cipher that the records of a version have.
Method methodOf(unsigned int major, unsigned int minor) {
    constexpr Method kVersion3[] = {Method::Chain, Method::Ecb,  Method::Cbc,  Method::Cbc, Method::None,
                                    Method::None,  Method::None, Method::None, Method::Cbc};
    return major == 3 ? kVersion3[minor] : Method::Cbc;
}

// The cipher of version 3.0, one byte of it: in each block of 8 a byte depends on the one before, and the
// first on the last if there is one. Enciphering goes from the first byte to the last, deciphering back.
void chainByte(std::span<unsigned char> data, std::size_t at, const std::vector<unsigned char>& key) {
    unsigned char other = 0;
    if (at % 8 != 0) {
        other = data[at - 1];
    } else if (at + 7 < data.size()) {
        other = data[at + 7];
    }
    data[at] = static_cast<unsigned char>(data[at] ^ key[at % key.size()] ^ other);
}

void chainBytes(std::span<unsigned char> data, const std::vector<unsigned char>& key,
                DesCipher::Direction direction) {
    const bool forwards = direction == DesCipher::Direction::Encipher;
    for (std::size_t i = 0; i < data.size() && !key.empty(); ++i) {
        chainByte(data, forwards ? i : data.size() - 1 - i, key);
    }
}

// All of it, also to a pipe.
bool writeAll(Port::FileDesc& file, const unsigned char* data, std::uint64_t size) {
    while (size > 0) {
        const std::int64_t count = file.write(data, size);
        if (count <= 0) return false;
        data += count;
        size -= static_cast<std::uint64_t>(count);
    }
    return true;
}

Block fromHexadecimal(const unsigned char* digits) {
    Block block{};
    Port_DES::CvtHex2Bin(block.data(), block.size(), reinterpret_cast<const char*>(digits));
    return block;
}

Block firstBlock(const std::vector<unsigned char>& bytes) {
    Block block{};
    std::copy_n(bytes.begin(), std::min(bytes.size(), block.size()), block.begin());
    return block;
}

}  // namespace

// Why a record can't be made or opened. One that is too long has a size and a limit.
struct Port_Compress::Problem {
    enum Kind { None, TooLong, NoRoom, NoMemory, Damaged, Unknown } kind = None;
    std::uint64_t size = 0;
    std::uint64_t limit = 0;

    static Problem of(int zlibResult) {
        switch (zlibResult) {
            case Z_OK:
                return {};
            case Z_BUF_ERROR:
                return {NoRoom};
            case Z_MEM_ERROR:
                return {NoMemory};
            case Z_DATA_ERROR:
                return {Damaged};
            default:
                return {Unknown};
        }
    }

    void report(const char* function) const {
        constexpr const char* kStars = "************************************************";
        const char* const text = kTexts[kind];
        if (text) PORT_MESSAGE("Portability").issueError(text, kStars, function, limit, size);
    }

private:
    // By kind.
    static constexpr const char* kTexts[] = {
        nullptr,
        "%s\n%s : Maximum ibufsz (%d) exceeded (%d). Reduce your input buffer size and try again.\n",
        "%s\n%s : (Z_BUF_ERROR) not enough room in the output buffer.\n",
        "%s\n%s : (Z_MEM_ERROR) not enough memory.\n",
        "%s\n%s : (Z_DATA_ERROR) input data was corrupted.\n",
        nullptr,
    };
};

Port_Compress::Port_Compress()
    : key_(ksl::iostreams::key_of("record-key")),
      cipher_(firstBlock(key_)),
      vector_(firstBlock(ksl::iostreams::key_of("record-vector"))) {
    MimeReset();
}

Port_Compress::Port_Compress(void (*configure)(Port_Compress*, void*), void* userData) : Port_Compress() {
    if (configure) configure(this, userData);
}

Port_Compress::~Port_Compress() = default;

void Port_Compress::SetVersion(unsigned int major, unsigned int minor) {
    major_ = major == 8 ? 8 : 3;
    minor_ = major_ == 8 || minor > 8 ? 0 : minor;
}

void Port_Compress::SetCompressFlags(unsigned char encrypt, unsigned char mime) {
    encrypts_ = encrypt;
    mime_ = mime;
}

void Port_Compress::SetKey(const unsigned char* key, unsigned int length) {
    if (!key) return;
    if (major_ == 3 && minor_ != 0) {
        const Block block = fromHexadecimal(key);
        key_.assign(block.begin(), block.end());
        cipher_ = DesCipher(block);
    } else if (length <= kLongestKey) {
        key_.assign(key, key + length);
    }
}

void Port_Compress::ResetKey() {
    key_ = ksl::iostreams::key_of("record-key");
    if (minor_ != 0) cipher_ = DesCipher(firstBlock(key_));
}

void Port_Compress::SetIV(const unsigned char* hexadecimal) {
    if (hexadecimal) vector_ = fromHexadecimal(hexadecimal);
}

void Port_Compress::MimeReset(const unsigned char* encodeTable, const unsigned char* decodeTable) {
    std::copy_n(encodeTable, encodeTable_.size(), encodeTable_.begin());
    std::copy_n(decodeTable, decodeTable_.size(), decodeTable_.begin());
}

void Port_Compress::MimeReset() {
    encodeTable_.fill(' ');
    decodeTable_.fill(kNotBase64);
    decodeTable_['='] = 0;
    for (std::size_t value = 0; value < kBase64.size(); ++value) {
        const auto character = static_cast<unsigned char>(kBase64[value]);
        encodeTable_[value] = character;
        decodeTable_[character] = static_cast<unsigned char>(value);
    }
}

std::uint64_t Port_Compress::Compress(unsigned char* out, std::uint64_t outSize, const unsigned char* in,
                                      std::uint64_t inSize) {
    std::uint64_t size = 0;
    pack(out, outSize, in, inSize, size).report("Port_Compress::Compress()");
    return size;
}

std::uint64_t Port_Compress::UnCompress(unsigned char* out, std::uint64_t outSize,
                                        const unsigned char* record, std::uint64_t recordSize) {
    std::uint64_t size = 0;
    unpack(out, outSize, record, recordSize, size).report("Port_Compress::UnCompress()");
    return size;
}

// `size` stays 0 unless there is a record.
Port_Compress::Problem Port_Compress::pack(unsigned char* out, std::uint64_t outSize, const unsigned char* in,
                                           std::uint64_t inSize, std::uint64_t& size) {
    if (!out || !in) return {};
    if (inSize == 0) {
        if (outSize > 0) *out = 0;
        return {};
    }
    if (outSize <= kHeaderSize) return {Problem::Damaged};
    unsigned char* const stored = out + kHeaderSize;
    uLongf storedSize = outSize - kHeaderSize;
    const Problem problem = Problem::of(::compress2(stored, &storedSize, in, inSize, Z_BEST_COMPRESSION));
    if (problem.kind != Problem::None) return problem;

    if (encrypts_) Encrypt(stored, storedSize);
    if (mime_) {
        if (storedSize > kMostInText) return {Problem::TooLong, storedSize, kMostInText};
        unsigned char* const bytes = GetDataBuffer();
        std::copy_n(stored, storedSize, bytes);
        storedSize = MimeEncode(stored, outSize - kHeaderSize, bytes, storedSize);
        if (storedSize == 0) return {Problem::Unknown};  // MimeEncode has said why
    }
    GetHeaderData(major_, minor_, encrypts_, mime_, inSize, storedSize, out);
    size = storedSize + kHeaderSize;
    return {};
}

Port_Compress::Problem Port_Compress::unpack(unsigned char* out, std::uint64_t outSize,
                                             const unsigned char* record, std::uint64_t recordSize,
                                             std::uint64_t& size) {
    if (!out || !record) return {};
    const auto header = recordSize > kHeaderSize ? RecordHeader::read(record) : std::nullopt;
    if (!header) return {Problem::Damaged};
    major_ = header->major;
    minor_ = header->minor;

    const unsigned char* stored = record + kHeaderSize;
    std::uint64_t storedSize = recordSize - kHeaderSize;
    std::vector<unsigned char> bytes;
    if (header->enciphered || header->base64) {
        bytes.assign(stored, stored + storedSize);
        if (header->base64) storedSize = MimeDecode(bytes.data(), bytes.size(), stored, storedSize);
        if (header->enciphered) Decrypt(bytes.data(), storedSize);
        stored = bytes.data();
    }
    uLongf plainSize = outSize;
    const Problem problem = Problem::of(::uncompress(out, &plainSize, stored, storedSize));
    if (problem.kind == Problem::None) size = plainSize;
    return problem;
}

std::uint64_t Port_Compress::Write(Port::FileDesc file, const unsigned char* data, std::uint64_t size) {
    std::uint64_t written = 0;
    for (std::uint64_t done = 0; done < size;) {
        unsigned char* const record = GetDataBuffer();
        std::uint64_t part = std::min(size - done, kPlainPart);
        std::uint64_t recordSize = 0;
        Problem problem;
        for (;; part /= 2) {
            problem = pack(record, GetDataBufferSize(), data + done, part, recordSize);
            if (problem.kind != Problem::TooLong) break;  // what can't be compressed may be so, as a text
        }
        problem.report("Port_Compress::Compress()");
        if (recordSize == 0 || !writeAll(file, record, recordSize)) return 0;
        done += part;
        written += recordSize;
    }
    return written;
}

std::uint64_t Port_Compress::Read(Port::FileDesc file, unsigned char* out, std::uint64_t outSize) {
    constexpr const char* kCaller = "Port_Compress::Read()";
    std::uint64_t total = 0;
    do {
        unsigned char* const record = GetDataBuffer();
        const READ_STATUS status = GetHeader(file, record, kCaller);
        if (status != RecordRead) return status == EndOfFile ? total : 0;
        const std::uint64_t plainSize = GetNumUnCompressedBytes(record);
        if (plainSize > outSize - total) {
            PORT_MESSAGE("Portability")
                .issueError(
                    "Port_Compress::Read() : The buffer size is too small (specified %d, needed %d).\n",
                    outSize, plainSize);
            file.lseek(-static_cast<std::int64_t>(kHeaderSize), SEEK_CUR);
            return total;
        }
        const std::uint64_t storedSize = GetNumCompressedBytes(record);
        if (storedSize == 0) continue;
        std::uint64_t size = 0;
        if (GetData(file, record + kHeaderSize, record, kCaller) != storedSize) return 0;
        const Problem problem = unpack(out + total, outSize - total, record, storedSize + kHeaderSize, size);
        problem.report("Port_Compress::UnCompress()");
        if (problem.kind != Problem::None) return 0;
        total += size;
    } while (total < outSize);
    return total;
}

void Port_Compress::Encrypt(unsigned char* data, std::uint64_t size) {
    crypt({data, size}, Cipher::Direction::Encipher);
}
void Port_Compress::Decrypt(unsigned char* data, std::uint64_t size) {
    crypt({data, size}, Cipher::Direction::Decipher);
}

void Port_Compress::crypt(std::span<unsigned char> data, Cipher::Direction direction) const {
    Block vector = vector_;
    switch (methodOf(major_, minor_)) {
        case Method::None:
            break;
        case Method::Chain:
            chainBytes(data, key_, direction);
            break;
        case Method::Ecb:
            for (; data.size() >= vector.size(); data = data.subspan(vector.size())) {
                std::copy_n(data.begin(), vector.size(), vector.begin());
                std::ranges::copy(cipher_.crypt(vector, direction), data.begin());
            }
            break;
        case Method::Cbc:
            cipher_.chain(data, vector, direction);
            break;
    }
}

std::uint64_t Port_Compress::MimeEncode(unsigned char* out, std::uint64_t outSize, const unsigned char* in,
                                        std::uint64_t inSize) {
    if (!in || !out) return 0;
    if (outSize > 0) *out = 0;
    if (inSize == 0) return 0;
    const std::uint64_t needed = base64Size(inSize);
    if (outSize < needed) {
        PORT_MESSAGE("Portability")
            .issueError("Port_Compress::MimeEncode() obufsz is too small (%d), it should be at least %d.\n",
                        outSize, needed);
        return 0;
    }
    std::uint64_t written = 0;
    for (std::uint64_t at = 0; at < inSize; at += 3) {
        const std::uint64_t count = std::min<std::uint64_t>(inSize - at, 3);
        std::uint32_t bits = 0;
        for (std::uint64_t i = 0; i < 3; ++i) bits = bits << 8 | (i < count ? in[at + i] : 0);
        for (std::uint64_t i = 0; i < 4; ++i) {
            out[written++] = i <= count ? encodeTable_[bits >> (18 - 6 * i) & 0x3F] : '=';
        }
    }
    if (written < outSize) out[written] = 0;
    return written;
}

std::uint64_t Port_Compress::MimeDecode(unsigned char* out, std::uint64_t outSize, const unsigned char* in,
                                        std::uint64_t inSize) {
    if (!in || !out) return 0;
    if (outSize > 0) *out = 0;
    if (inSize == 0) return 0;
    if (outSize < inSize) {
        PORT_MESSAGE("Portability")
            .issueError("Port_Compress::MimeDecode() obufsz is too small (%d), it should be at least %d.\n",
                        outSize, inSize);
        return 0;
    }
    // What is missing in the last group counts as '='.
    const auto characterAt = [&](std::uint64_t at) -> unsigned char { return at < inSize ? in[at] : '='; };
    std::uint64_t written = 0;
    for (std::uint64_t at = 0; at < inSize; at += 4) {
        std::uint32_t bits = 0;
        for (std::uint64_t i = 0; i < 4; ++i) {
            const auto character = characterAt(at + i);
            bits = (bits << 6) + (character < decodeTable_.size() ? decodeTable_[character] : kNotBase64);
        }
        std::uint64_t count = 3;
        if (at + 4 >= inSize)
            while (count > 0 && characterAt(at + count) == '=') --count;
        for (std::uint64_t i = 0; i < count; ++i)
            out[written++] = static_cast<unsigned char>(bits >> (16 - 8 * i));
    }
    if (written < outSize) out[written] = 0;
    return written;
}
