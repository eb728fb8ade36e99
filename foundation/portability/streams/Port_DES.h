#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "foundation/streams/DesCipher.h"
#include "platform/Export.h"

// The Data Encryption Standard over buffers of any length. Set the key, call InitKeySchedule, then
// encipher and decipher as often as you like, also in place. The last `size` modulo 8 bytes are copied as
// they are.
class DORVEL_API Port_DES {
public:
    enum DES_MODE { ECB, CBC };

    static std::unique_ptr<Port_DES> Create();

    virtual ~Port_DES() = default;
    virtual std::unique_ptr<Port_DES> Clone() const = 0;

    // SetKey and SetIV replace the first `length` bytes of key and vector, or all of them when there are
    // more. A new key counts from the next InitKeySchedule() on.
    virtual void SetKey(const unsigned char* key, unsigned length) = 0;
    virtual void ClrKey() = 0;
    virtual void SetIV(const unsigned char* vector, unsigned length) = 0;
    virtual void ClrIV() = 0;
    // In the mode CBC each call continues the chain of the one before. After this call, each begins anew from
    // the vector.
    virtual void DisableBlockChainingFix() = 0;
    virtual void SetMode(DES_MODE mode) = 0;  // CBC at first
    virtual void InitKeySchedule() = 0;
    virtual void Encrypt(unsigned char* out, const unsigned char* in, std::uint64_t size) = 0;
    virtual void Decrypt(unsigned char* out, const unsigned char* in, std::uint64_t size) = 0;
    virtual void SetDebug() {}  // does nothing

    // Writes up to `count` bytes from hexadecimal digits. A digit too many becomes a byte of its own.
    static void CvtHex2Bin(unsigned char* out, unsigned count, const char* hexadecimal);
    // Prints 16 published examples with their results; the answer is how many failed.
    static int SelfTest();
};

// Enciphers with one to six keys in turn, and deciphers with every second one; three keys make triple DES.
class DORVEL_API Port_DESMultiple : public Port_DES {
public:
    static std::unique_ptr<Port_DESMultiple> Create();

    // SetKey takes all keys, one behind the other. At first there are three, and the first one enciphers.
    virtual void SetNumKeys(unsigned count, bool startWithDecrypt) = 0;

    static int SelfTest() { return 0; }
};
