/*
 * Runs a whole input through OpenSSL in one go, with AES-256 or DES. The constructor checks and
 * keeps the key and initial vector; each Run makes a context of its own from them, so no chaining
 * state passes from one call to the next.
 */
#include "client/ciphers/BlockCipher.h"

#include <memory>
#include <openssl/evp.h>

namespace Quillmark
{
BlockCipher::BlockCipher(EKind aKind, std::string_view aKey, std::string_view aIV) : mKind(aKind), mKey(aKey), mIV(aIV)
{
    // OpenSSL gets bare pointers and reads as many bytes as the cipher needs, so wrong sizes must
    // be stopped here.
    const size_t keySize = aKind == EKind::DES ? 8 : 32, ivSize = aKind == EKind::DES ? 8 : 16;
    if (mKey.size() != keySize) throw std::invalid_argument("the key must have " + std::to_string(keySize) + " bytes");
    if (mIV.size() != ivSize)
        throw std::invalid_argument("the initial vector must have " + std::to_string(ivSize) + " bytes");
    // OpenSSL keeps DES itself in a provider that may be missing. Triple DES, with one key thrice, is the same.
    if (aKind == EKind::DES) mKey += mKey + mKey;
}

void BlockCipher::Run(bool aEncipher, std::string_view aInput, Engine::Bytes &aOutput) const
{
    const auto bytesOf = [](std::string_view aText) { return reinterpret_cast<const uint8_t *>(aText.data()); };
    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX *)> context(EVP_CIPHER_CTX_new(),
                                                                              EVP_CIPHER_CTX_free);
    const EVP_CIPHER *kind = mKind == EKind::DES ? EVP_des_ede3_cbc() : EVP_aes_256_cbc();
    if (!EVP_CipherInit_ex(context.get(), kind, nullptr, bytesOf(mKey), bytesOf(mIV), aEncipher))
        throw CipherError("OpenSSL lacks the cipher");

    const size_t begin = aOutput.size();
    // Leaves room for the padding, which is added even to whole blocks: 16 bytes under AES give
    // 32.
    aOutput.resize(begin + aInput.size() + EVP_MAX_BLOCK_LENGTH);
    uint8_t *output = aOutput.data() + begin;
    int length = 0, rest = 0;
    const bool isWhole = EVP_CipherUpdate(context.get(), output, &length, bytesOf(aInput), int(aInput.size())) &&
                         EVP_CipherFinal_ex(context.get(), output + length, &rest);
    // Cuts the spare room off again; after a failure only what the update wrote stays.
    aOutput.resize(begin + size_t(length) + (isWhole ? size_t(rest) : 0));
    if (!isWhole) throw CipherError("this was not enciphered with that key, or is damaged");
}
}
