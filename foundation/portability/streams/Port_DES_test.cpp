/*
 * Checks the ciphers through their public calls alone: known examples, chaining, one to six keys,
 * and hexadecimal input. The helpers take strings by value and work on that copy in place, so a
 * test can still compare with the text it began with. A cipher keeps its chain between calls, so
 * the order of calls within a test matters.
 */
#include "foundation/portability/streams/Port_DES.h"

#include <gtest/gtest.h>

#include <string>

namespace {

// Expects an even number of digits: three would leave room for one byte only.
std::string text(const char* hexadecimal) {
    std::string bytes(std::string_view(hexadecimal).size() / 2, '\0');
    Port_DES::CvtHex2Bin(reinterpret_cast<unsigned char*>(bytes.data()), bytes.size(), hexadecimal);
    return bytes;
}

std::string encrypt(Port_DES& cipher, std::string bytes) {
    const auto data = reinterpret_cast<unsigned char*>(bytes.data());
    cipher.Encrypt(data, data, bytes.size());
    return bytes;
}

std::string decrypt(Port_DES& cipher, std::string bytes) {
    const auto data = reinterpret_cast<unsigned char*>(bytes.data());
    cipher.Decrypt(data, data, bytes.size());
    return bytes;
}

void setKey(Port_DES& cipher, const std::string& key) {
    cipher.SetKey(reinterpret_cast<const unsigned char*>(key.data()), key.size());
    cipher.InitKeySchedule();
}

TEST(PortDes, PassesItsSelfTest) {
    testing::internal::CaptureStdout();
    EXPECT_EQ(Port_DES::SelfTest(), 0);
    EXPECT_NE(testing::internal::GetCapturedStdout().find("Summary: 16 total, 16 passed, 0 failed\n"),
              std::string::npos);
}

TEST(PortDes, ContinuesTheChainUnlessToldOtherwise) {
    const std::string plain = "Now is the time for all rest";
    const auto cipher = Port_DES::Create();
    setKey(*cipher, text("0123456789abcdef"));
    const std::string whole = encrypt(*cipher, plain);
    EXPECT_EQ(whole.substr(24), "rest");

    // The copy is made before the first block is enciphered, so it starts from the cleared vector
    // too.
    cipher->ClrIV();
    const auto copy = cipher->Clone();
    // The first block has a statement of its own, because both calls move the same chain and the
    // operands of + have no fixed order.
    const std::string begin = encrypt(*cipher, plain.substr(0, 8));
    EXPECT_EQ(begin + encrypt(*cipher, plain.substr(8)), whole);
    copy->DisableBlockChainingFix();
    EXPECT_EQ(encrypt(*copy, plain), whole);
    EXPECT_EQ(encrypt(*copy, plain), whole);
    EXPECT_EQ(decrypt(*copy, whole), plain);
}

TEST(PortDes, TakesUpToSixKeys) {
    const std::string plain = "Now is the time for all rest";
    const std::string key = text("0123456789abcdef");
    const auto single = Port_DES::Create();
    setKey(*single, key);
    const auto multiple = Port_DESMultiple::Create();
    // The second key deciphers what the first enciphered, so three equal keys come down to a
    // single pass.
    setKey(*multiple, key + key + key);
    EXPECT_EQ(encrypt(*multiple, plain), encrypt(*single, plain));

    const std::string keys = text(
        "00112233445566778899aabbccddeeff0123456789abcdeffedcba98765432100f1e2d3c4b5a69781122334455667788");
    for (const auto mode : {Port_DES::ECB, Port_DES::CBC}) {
        for (unsigned count = 1; count <= 6; ++count) {
            for (const bool startWithDecrypt : {false, true}) {
                multiple->SetNumKeys(count, startWithDecrypt);
                multiple->SetMode(mode);
                setKey(*multiple, keys);
                // Deciphering has to start from the same vector as enciphering; without both calls
                // of ClrIV, CBC would go on with the chain of the call before.
                multiple->ClrIV();
                const auto enciphered = encrypt(*multiple, plain);
                EXPECT_NE(enciphered.substr(0, 8), plain.substr(0, 8));
                multiple->ClrIV();
                EXPECT_EQ(decrypt(*multiple, enciphered), plain) << count << startWithDecrypt;
            }
        }
    }
}

TEST(PortDes, ReadsHexadecimalKeys) {
    unsigned char bytes[3] = {9, 9, 9};
    Port_DES::CvtHex2Bin(bytes, 3, "aFb");
    EXPECT_EQ(bytes[0], 0xAF);
    EXPECT_EQ(bytes[1], 0x0B);
    EXPECT_EQ(bytes[2], 9);
}

}  // namespace
