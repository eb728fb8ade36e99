/*
 * Makes and recovers the random key of a hybrid container. Both directions go through one function
 * that reads the key pair anew and runs the given OpenSSL operation on it, encryption for wrapping
 * and decryption for unwrapping. A failed wrap throws, while a failed unwrap is answered with an
 * empty key.
 */
#include "foundation/streams/detail/Hybrid.h"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rand.h>
#include <openssl/rsa.h>

#include <algorithm>
#include <memory>
#include <span>

#include "foundation/streams/detail/KeyFile.h"
#include "foundation/streams/key_file.h"

namespace ksl::iostreams::filter {
namespace {

template <auto Free>
struct Freeing {
    void operator()(auto* object) const { Free(object); }
};
using KeyPair = std::unique_ptr<EVP_PKEY, Freeing<EVP_PKEY_free>>;
using Operation = std::unique_ptr<EVP_PKEY_CTX, Freeing<EVP_PKEY_CTX_free>>;
using Memory = std::unique_ptr<BIO, Freeing<BIO_free>>;

constexpr std::size_t kSessionKey = 32;

KeyPair keyPair() {
    const auto text = keyFileText();
    // The BIO reads from text without copying it, so text has to outlive it.
    const Memory memory(BIO_new_mem_buf(text.data(), static_cast<int>(text.size())));
    // The PEM reader skips what stands ahead of the BEGIN mark, here the lines with the other
    // keys.
    KeyPair pair(PEM_read_bio_PrivateKey(memory.get(), nullptr, nullptr, nullptr));
    if (!pair) throw key_error("The key file has no key pair for hybrid containers.");
    return pair;
}

// Optimal asymmetric encryption padding with SHA-256; empty when it fails.
std::vector<std::uint8_t> run(decltype(EVP_PKEY_encrypt_init) init, decltype(EVP_PKEY_encrypt) crypt,
                              std::span<const std::uint8_t> data) {
    const KeyPair pair = keyPair();
    const Operation operation(EVP_PKEY_CTX_new(pair.get(), nullptr));
    std::vector<std::uint8_t> result(static_cast<std::size_t>(EVP_PKEY_get_size(pair.get())));
    std::size_t length = result.size();
    // The padding has to be set before its digest, which OpenSSL accepts only with this padding.
    // length goes in as the room in result and comes out as the bytes used.
    const bool done = init(operation.get()) == 1 &&
                      EVP_PKEY_CTX_set_rsa_padding(operation.get(), RSA_PKCS1_OAEP_PADDING) == 1 &&
                      EVP_PKEY_CTX_set_rsa_oaep_md(operation.get(), EVP_sha256()) == 1 &&
                      crypt(operation.get(), result.data(), &length, data.data(), data.size()) == 1;
    result.resize(done ? length : 0);
    return result;
}

}  // namespace

std::vector<std::uint8_t> makeSessionKey(Block& wrapped) {
    std::vector<std::uint8_t> key(kSessionKey);
    if (RAND_bytes(key.data(), kSessionKey) != 1) throw key_error("The system gives no random bytes.");
    const auto bytes = run(EVP_PKEY_encrypt_init, EVP_PKEY_encrypt, key);
    if (bytes.empty()) throw key_error("The key pair of the key file can't wrap a key.");
    wrapped.plainLength = 0;
    wrapped.size = bytes.size();
    std::ranges::copy(bytes, wrapped.payload());
    return key;
}

std::vector<std::uint8_t> unwrapSessionKey(Block& wrapped) {
    auto key = run(EVP_PKEY_decrypt_init, EVP_PKEY_decrypt, wrapped.bytes());
    // Decryption may succeed on bytes that never were a session key; only a result of 32 bytes
    // passes.
    if (key.size() != kSessionKey) key.clear();
    return key;
}

}  // namespace ksl::iostreams::filter
