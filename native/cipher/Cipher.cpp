/*
 * Lays the key stream of AES-128 in counter mode over data at any offset. SetKey stores one key
 * for the whole process under a mutex, and each Cipher takes it when it is made, so later keys
 * don't touch it. Apply goes on where its last call ended and has MoveTo place the stream anew
 * only after a jump. Check turns failures of the library into exceptions.
 */
#include "native/cipher/Cipher.h"

#include "native/Failure.h"

#include <algorithm>
#include <cerrno>
#include <mutex>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <openssl/sha.h>
#include <optional>

namespace Native
{
namespace
{
using Key = std::array<uint8_t, 16>;

std::mutex mutex;
std::optional<Key> key;

Key TakeKey()
{
    std::lock_guard lock(mutex);
    if (!key) throw Failure(ENOKEY, "the cipher has no key: Encrypt_SetKey must come first");
    return *key;
}

void Check(int aResult)
{
    if (aResult != 1) throw Failure(EIO, "the cipher failed");
}
}

void Cipher::SetKey(uint32_t aKey)
{
    // The number's lowest byte goes first, whatever the machine's byte order: 0x01020304 adds 04
    // 03 02 01.
    std::string seed = "Vesper";
    for (int shift = 0; shift < 32; shift += 8) seed += char(aKey >> shift);
    uint8_t digest[SHA256_DIGEST_LENGTH];
    SHA256(reinterpret_cast<const uint8_t *>(seed.data()), seed.size(), digest);
    std::lock_guard lock(mutex);
    std::copy_n(digest, key.emplace().size(), key->begin());
}

Cipher::Header Cipher::Header::Random()
{
    Header header;
    Check(RAND_bytes(header.Nonce.data(), int(header.Nonce.size())));
    return header;
}

Cipher::Header Cipher::Header::Of(const uint8_t *aContent, size_t aLength)
{
    uint8_t digest[SHA256_DIGEST_LENGTH];
    SHA256(aContent, aLength, digest);
    Header header;
    std::copy_n(digest, header.Nonce.size(), header.Nonce.begin());
    return header;
}

Cipher::Cipher(const Header &aHeader) : mContext(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free), mNonce(aHeader.Nonce)
{
    const Key taken = TakeKey();
    // Cipher and key stay in the context; MoveTo replaces just the start block.
    Check(EVP_EncryptInit_ex(mContext.get(), EVP_aes_128_ctr(), nullptr, taken.data(), nullptr));
    MoveTo(0);
}

void Cipher::MoveTo(uint64_t aOffset)
{
    constexpr uint64_t BLOCK = 16;
    const uint64_t block = aOffset / BLOCK;
    uint8_t start[BLOCK] = {}; // the nonce, and the block's number from the most significant byte
    std::ranges::copy(mNonce, start);
    // Block 258 is 0x0102, so start[15] becomes 2 and start[14] becomes 1.
    for (int i = 0; i < 4; ++i) start[15 - i] = uint8_t(block >> 8 * i);
    Check(EVP_EncryptInit_ex(mContext.get(), nullptr, nullptr, nullptr, start));

    // The stream can only start at a whole block: offset 35 starts at block 2 and uses up 3 bytes.
    uint8_t skipped[BLOCK] = {};
    int length = 0;
    Check(EVP_EncryptUpdate(mContext.get(), skipped, &length, skipped, int(aOffset % BLOCK)));
    mOffset = aOffset;
}

void Cipher::Apply(uint64_t aOffset, const uint8_t *aSource, uint8_t *aTarget, size_t aLength)
{
    if (aOffset != mOffset) MoveTo(aOffset);
    constexpr size_t MOST = 1 << 30; // the library counts in int
    for (size_t done = 0; done < aLength;)
    {
        int length = 0;
        const int count = int(std::min(aLength - done, MOST));
        Check(EVP_EncryptUpdate(mContext.get(), aTarget + done, &length, aSource + done, count));
        done += size_t(count);
    }
    mOffset += aLength;
}
}
