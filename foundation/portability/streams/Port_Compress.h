#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "foundation/portability/streams/Port_FileDesc.h"
#include "foundation/streams/DesCipher.h"
#include "platform/Export.h"

// Packs bytes into records that describe themselves, compressed and, if asked for, enciphered and written
// as text, and opens them again. A file of records holds one behind the other.
//
// Where something is wrong, a message says what, and the answer is 0. One thread at a time uses an object.
class DORVEL_API Port_Compress {
public:
    // Makes records of version 3.2, without cipher and text. Throws ksl::iostreams::key_error when the
    // installation has no keys.
    Port_Compress();
    // Does the same, and calls configure(this, userData) unless that is null.
    Port_Compress(void (*configure)(Port_Compress* compress, void* userData), void* userData);
    Port_Compress(const Port_Compress&) = default;
    Port_Compress& operator=(const Port_Compress&) = default;
    virtual ~Port_Compress();

    // The version of the records to make, 3.0 to 3.8 or 8.0, which decides on the cipher. UnCompress sets it
    // to that of the record that it opens.
    void SetVersion(unsigned int major, unsigned int minor);
    unsigned int GetMajorVersion() const { return major_; }
    unsigned int GetMinorVersion() const { return minor_; }
    // Whether records are enciphered, and whether they are written as text.
    void SetCompressFlags(unsigned char encrypt, unsigned char mime);
    unsigned char GetEncryptFlag() const { return encrypts_; }
    unsigned char GetMimeFlag() const { return mime_; }

    // For the versions 3.1 to 3.8 a key is a text of 16 hexadecimal digits and `length` doesn't count; for
    // 3.0 it is up to 1024 bytes. Version 8.0 takes the key that was set for another one.
    void SetKey(const unsigned char* key, unsigned int length);
    // Takes the installation's key again.
    void ResetKey();
    void SetIV(const unsigned char* hexadecimal);
    // Sets other characters for the text form. Each table has 128 entries: one gives the character of a
    // value, the other the value of a character. Without arguments it is the usual base64.
    void MimeReset(const unsigned char* encodeTable, const unsigned char* decodeTable);
    void MimeReset();

    // Makes one record and answers its size. `out` needs the room that GetSizeofCompressedBuffer tells.
    std::uint64_t Compress(unsigned char* out, std::uint64_t outSize, const unsigned char* in,
                           std::uint64_t inSize);
    // Opens one record and answers the number of plain bytes.
    std::uint64_t UnCompress(unsigned char* out, std::uint64_t outSize, const unsigned char* record,
                             std::uint64_t recordSize);

    // Writes data of any size as records; the answer is the size of all records.
    std::uint64_t Write(Port::FileDesc file, const unsigned char* data, std::uint64_t size);
    // Reads whole records as long as they fit. A message tells of the first one that doesn't; the next Read
    // begins with it.
    std::uint64_t Read(Port::FileDesc file, unsigned char* out, std::uint64_t outSize);

    // These are the cipher of the records, which changes the data itself; a derived class may bring its own.
    virtual void Encrypt(unsigned char* data, std::uint64_t size);
    virtual void Decrypt(unsigned char* data, std::uint64_t size);
    std::uint64_t MimeEncode(unsigned char* out, std::uint64_t outSize, const unsigned char* in,
                             std::uint64_t inSize);
    std::uint64_t MimeDecode(unsigned char* out, std::uint64_t outSize, const unsigned char* in,
                             std::uint64_t inSize);

    // These read or, with GetHeaderData, write the header of a record: the 24 bytes at its start. For other
    // bytes the answer is 0.
    static unsigned char IsDorvelZipFormat(const unsigned char* header);
    static unsigned char IsMimeEncoded(const unsigned char* header);
    static unsigned char IsEncrypted(const unsigned char* header);
    static std::uint64_t GetNumUnCompressedBytes(const unsigned char* header);
    static std::uint64_t GetNumCompressedBytes(const unsigned char* header);
    static void GetVersion(const unsigned char* header, char* out);  // "3.2", or empty
    static std::uint64_t GetNumHeaderBytes() { return 24; }
    static std::uint64_t GetHeaderSize(const unsigned char*) { return GetNumHeaderBytes(); }
    static void GetHeaderData(unsigned int major, unsigned int minor, unsigned char encrypt,
                              unsigned char mime, std::uint64_t plainCount, std::uint64_t storedCount,
                              unsigned char* out);

    // The size of a buffer that has room for the record of `size` bytes, and of one for what a record holds.
    static std::uint64_t GetSizeofCompressedBuffer(std::uint64_t size, unsigned char compressed,
                                                   unsigned char encrypted, unsigned char mime);
    static std::uint64_t GetSizeofUnCompressedBuffer(const unsigned char* record, unsigned char compressed,
                                                     unsigned char encrypted, unsigned char mime);

    // These read records in a file, from its present position on. Those marked with (*) begin at the start of
    // the file, and those with a parameter `rewind` do if it is set. Messages name `caller`; there are none
    // when it is null.
    enum READ_STATUS { InvalidRecord, EndOfFile, RecordRead };
    static READ_STATUS GetHeader(Port::FileDesc file, unsigned char* header, const char* caller);
    // Reads the bytes behind that header, at most GetDataBufferSize(), and answers their number; 0 when they
    // aren't all there.
    static std::uint64_t GetData(Port::FileDesc file, unsigned char* out, const unsigned char* header,
                                 const char* caller);
    // These point `header` and `data` into a buffer of GetDataBuffer().
    static READ_STATUS GetFirstRecord(Port::FileDesc file, unsigned char*& header,
                                      unsigned char*& data);  // (*)
    static READ_STATUS GetNextRecord(Port::FileDesc file, unsigned char*& header, unsigned char*& data);
    static std::int64_t GetNumRecords(Port::FileDesc file);             // (*) -1 when one is damaged
    static std::uint64_t GetNumUnCompressedBytes(Port::FileDesc file);  // (*) up to a damaged one
    static std::uint64_t GetNumCompressedBytes(Port::FileDesc file);    // all that the file holds
    static void GetVersion(Port::FileDesc file, char* out);
    static unsigned char IsDorvelZipFormat(Port::FileDesc file, unsigned char rewind);
    static unsigned char IsMimeEncoded(Port::FileDesc file, unsigned char rewind);
    static unsigned char IsEncrypted(Port::FileDesc file, unsigned char rewind);

    // One of the thread's four buffers, in turn; each has room for any record that Write makes. All
    // functions that read or make records use them.
    static unsigned char* GetDataBuffer();
    static constexpr std::uint64_t GetDataBufferSize() { return 68648; }

    // The versions of this class and of the compressing library.
    static const char* GetVersion();

private:
    static constexpr std::uint64_t base64Size(std::uint64_t size) {
        const std::uint64_t characters = (size * 4 + 3) / 3;
        return characters - characters % 4 + 4;
    }

    struct Problem;
    using Table = std::array<unsigned char, 128>;
    using Cipher = ksl::iostreams::DesCipher;

    Problem pack(unsigned char* out, std::uint64_t outSize, const unsigned char* in, std::uint64_t inSize,
                 std::uint64_t& size);
    Problem unpack(unsigned char* out, std::uint64_t outSize, const unsigned char* record,
                   std::uint64_t recordSize, std::uint64_t& size);
    void crypt(std::span<unsigned char> data, Cipher::Direction direction) const;

    std::vector<unsigned char> key_;  // of version 3.0
    Cipher cipher_;
    Cipher::Block vector_;
    unsigned int major_ = 3;
    unsigned int minor_ = 2;
    Table encodeTable_;
    Table decodeTable_;
    bool encrypts_ = false;
    bool mime_ = false;
};
