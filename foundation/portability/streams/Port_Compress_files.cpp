// The headers of compressed records, and the records of a file.
#include <zlib.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstring>
#include <memory>
#include <string>
#include <utility>

#include "foundation/portability/Release.h"
#include "foundation/portability/detail/RecordHeader.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/streams/Port_Compress.h"

using Port::FileDesc;
using Port::RecordHeader;

namespace {

using HeaderBytes = std::array<unsigned char, RecordHeader::kSize>;

// Answers the number of bytes, fewer only at the end of the file, or -1 for a read that failed.
std::int64_t readAll(FileDesc& file, unsigned char* out, std::uint64_t size) {
    std::uint64_t done = 0;
    while (done < size) {
        const std::int64_t count = file.read(out + done, size - done);
        if (count < 0) return -1;
        if (count == 0) break;
        done += static_cast<std::uint64_t>(count);
    }
    return static_cast<std::int64_t>(done);
}

HeaderBytes readHeader(FileDesc& file, bool rewind) {
    HeaderBytes bytes{};
    if (rewind) file.lseek(0, SEEK_SET);
    readAll(file, bytes.data(), bytes.size());
    return bytes;
}

// Calls visit(header) for each record from the start on. False when a damaged one ended that.
bool forEachRecord(FileDesc& file, auto visit) {
    unsigned char *header, *data;
    auto status = Port_Compress::GetFirstRecord(file, header, data);
    for (; status == Port_Compress::RecordRead; status = Port_Compress::GetNextRecord(file, header, data)) {
        visit(header);
    }
    return status == Port_Compress::EndOfFile;
}

}  // namespace

unsigned char Port_Compress::IsDorvelZipFormat(const unsigned char* header) {
    return RecordHeader::read(header).has_value();
}
unsigned char Port_Compress::IsMimeEncoded(const unsigned char* header) {
    const auto facts = RecordHeader::read(header);
    return facts && facts->base64;
}
unsigned char Port_Compress::IsEncrypted(const unsigned char* header) {
    const auto facts = RecordHeader::read(header);
    return facts && facts->enciphered;
}
std::uint64_t Port_Compress::GetNumUnCompressedBytes(const unsigned char* header) {
    const auto facts = RecordHeader::read(header);
    return facts ? facts->plainSize : 0;
}
std::uint64_t Port_Compress::GetNumCompressedBytes(const unsigned char* header) {
    const auto facts = RecordHeader::read(header);
    return facts ? facts->storedSize : 0;
}
void Port_Compress::GetVersion(const unsigned char* header, char* out) {
    *out = 0;
    if (const auto facts = RecordHeader::read(header))
        std::snprintf(out, 4, "%u.%u", facts->major, facts->minor);
}

void Port_Compress::GetHeaderData(unsigned int major, unsigned int minor, unsigned char encrypt,
                                  unsigned char mime, std::uint64_t plainCount, std::uint64_t storedCount,
                                  unsigned char* out) {
    RecordHeader{major, minor, encrypt != 0, mime != 0, plainCount, storedCount}.write(out);
}

std::uint64_t Port_Compress::GetSizeofCompressedBuffer(std::uint64_t size, unsigned char compressed,
                                                       unsigned char, unsigned char mime) {
    if (compressed) size = (size * 1010 + 999) / 1000 + 36;
    return mime ? base64Size(size) : size;
}

std::uint64_t Port_Compress::GetSizeofUnCompressedBuffer(const unsigned char* record,
                                                         unsigned char compressed, unsigned char,
                                                         unsigned char) {
    if (compressed) return std::max(GetNumUnCompressedBytes(record), GetNumCompressedBytes(record));
    return record ? std::strlen(reinterpret_cast<const char*>(record)) : 0;
}

Port_Compress::READ_STATUS Port_Compress::GetHeader(FileDesc file, unsigned char* header,
                                                    const char* caller) {
    const std::int64_t count = readAll(file, header, RecordHeader::kSize);
    if (count == 0) return EndOfFile;
    if (count == RecordHeader::kSize && IsDorvelZipFormat(header)) return RecordRead;
    if (caller && *caller) {
        PORT_MESSAGE("Portability")
            .issueError(
                count < 0 ? "%s : The file can't be read.\n" : "%s : This is not a DORVEL ZIP file.\n",
                caller);
    }
    return InvalidRecord;
}

std::uint64_t Port_Compress::GetData(FileDesc file, unsigned char* out, const unsigned char* header,
                                     const char* caller) {
    const std::uint64_t size = GetNumCompressedBytes(header);
    if (size <= GetDataBufferSize() - RecordHeader::kSize && std::cmp_equal(readAll(file, out, size), size))
        return size;
    if (caller) PORT_MESSAGE("Portability").issueError("%s : Data corruption error.\n", caller);
    return 0;
}

Port_Compress::READ_STATUS Port_Compress::GetFirstRecord(FileDesc file, unsigned char*& header,
                                                         unsigned char*& data) {
    file.lseek(0, SEEK_SET);
    return GetNextRecord(file, header, data);
}

Port_Compress::READ_STATUS Port_Compress::GetNextRecord(FileDesc file, unsigned char*& header,
                                                        unsigned char*& data) {
    constexpr const char* kCaller = "Port_Compress::GetNextRecord()";
    header = data = nullptr;
    unsigned char* const record = GetDataBuffer();
    const READ_STATUS status = GetHeader(file, record, kCaller);
    if (status != RecordRead) return status;
    header = record;
    data = record + RecordHeader::kSize;
    return GetData(file, data, header, kCaller) == GetNumCompressedBytes(header) ? RecordRead : InvalidRecord;
}

std::int64_t Port_Compress::GetNumRecords(FileDesc file) {
    std::int64_t count = 0;
    return forEachRecord(file, [&](const unsigned char*) { ++count; }) ? count : -1;
}

std::uint64_t Port_Compress::GetNumUnCompressedBytes(FileDesc file) {
    std::uint64_t size = 0;
    forEachRecord(file, [&](const unsigned char* header) { size += GetNumUnCompressedBytes(header); });
    return size;
}

std::uint64_t Port_Compress::GetNumCompressedBytes(FileDesc file) {
    file.lseek(0, SEEK_SET);
    return static_cast<std::uint64_t>(std::max<std::int64_t>(file.lseek(0, SEEK_END), 0));
}

void Port_Compress::GetVersion(FileDesc file, char* out) {
    HeaderBytes header{};
    GetHeader(file, header.data(), "Port_Compress::GetVersion()");
    GetVersion(header.data(), out);
}
unsigned char Port_Compress::IsDorvelZipFormat(FileDesc file, unsigned char rewind) {
    return IsDorvelZipFormat(readHeader(file, rewind).data());
}
unsigned char Port_Compress::IsMimeEncoded(FileDesc file, unsigned char rewind) {
    return IsMimeEncoded(readHeader(file, rewind).data());
}
unsigned char Port_Compress::IsEncrypted(FileDesc file, unsigned char rewind) {
    return IsEncrypted(readHeader(file, rewind).data());
}

unsigned char* Port_Compress::GetDataBuffer() {
    using Buffers = std::array<std::array<unsigned char, GetDataBufferSize()>, 4>;
    thread_local const auto buffers = std::make_unique<Buffers>();
    thread_local std::size_t next = 0;
    return (*buffers)[next++ % buffers->size()].data();
}

const char* Port_Compress::GetVersion() {
    static const std::string text =
        "Port_Compress [" DORVEL_RELEASE "] zlib [" + std::string(::zlibVersion()) + ']';
    return text.c_str();
}
