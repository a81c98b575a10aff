/*
 * Enciphers and deciphers buffers for C callers in two forms. One puts a 16-byte header before the
 * data, from which CipherOf later makes the matching cipher; the other changes bytes in place with
 * a fixed header that is stored nowhere. Results in new memory go through Keep into a list of the
 * calling thread, so the thread that asked must also free them. Attempt keeps exceptions from
 * reaching C: it logs them and gives a fallback.
 */
#include "native/Failure.h"
#include "native/Log.h"
#include "native/Native.h"
#include "native/cipher/Cipher.h"

#include <cerrno>
#include <cstring>
#include <limits>
#include <openssl/crypto.h>
#include <vector>

using namespace Native;

namespace
{
constexpr int32_t HEADER = sizeof(Cipher::Header);

/// What the calling thread was given and has not freed yet.
thread_local std::vector<std::vector<uint8_t>> results;

uint8_t *Keep(std::vector<uint8_t> aResult, int32_t *aLength)
{
    *aLength = int32_t(aResult.size());
    aResult.reserve(1); // even an empty result has an address
    // When the list grows, the inner vectors move along with their buffers, so addresses given
    // earlier stay valid.
    return results.emplace_back(std::move(aResult)).data();
}

template <class R, class F>
R Attempt(R aOtherwise, F &&aWork) noexcept
{
    try
    {
        return aWork();
    }
    catch (const std::exception &error)
    {
        Log(ELevel::WARNING, error.what());
        return aOtherwise;
    }
}

// The header is written before the data is read, so source and target must not overlap.
void Encipher(const Cipher::Header &aHeader, const uint8_t *aData, size_t aLength, uint8_t *aTarget)
{
    std::memcpy(aTarget, &aHeader, HEADER);
    Cipher(aHeader).Apply(0, aData, aTarget + HEADER, aLength);
}

Cipher CipherOf(const uint8_t *aData, int32_t aLength)
{
    Cipher::Header header;
    if (aLength >= HEADER) std::memcpy(&header, aData, HEADER);
    // A fresh header already bears the valid mark, so data that is too short must be refused by
    // its length: IsValid alone would accept it.
    if (aLength < HEADER || !header.IsValid()) throw Failure(EBADMSG, "data to decipher was never enciphered");
    return Cipher(header);
}

/// From the offset to the data's end, with one key stream for all: there is no room for anything that would tell them
/// apart.
void ApplyInPlace(uint8_t *aData, int32_t aLength, int32_t aOffset)
{
    Attempt(false,
            [&]
            {
                if (aOffset < 0 || aOffset > aLength) throw Failure(EINVAL, "the offset lies outside of the data");
                // The key stream counts from the data's start, not from the offset: byte 100 meets
                // the same stream byte whether the offset is 0 or 100.
                Cipher(Cipher::Header{})
                    .Apply(uint64_t(aOffset), aData + aOffset, aData + aOffset, size_t(aLength - aOffset));
                return true;
            });
}
}

void Encrypt_SetKey(uint32_t aKey) { Cipher::SetKey(aKey); }

uint8_t *Encrypt_Coding(const uint8_t *aData, int32_t aLength, int32_t *aResultLength)
{
    *aResultLength = 0;
    return Attempt<uint8_t *>(nullptr,
                              [&]
                              {
                                  // Leaves room for the header: the longest data has 2147483631
                                  // bytes, and its result just fits int32_t.
                                  if (aLength < 0 || aLength > std::numeric_limits<int32_t>::max() - HEADER)
                                      throw Failure(EINVAL, "data of this length can't be enciphered");
                                  std::vector<uint8_t> result(size_t(aLength) + HEADER);
                                  Encipher(Cipher::Header::Random(), aData, size_t(aLength), result.data());
                                  return Keep(std::move(result), aResultLength);
                              });
}

uint8_t *Encrypt_Decoding(const uint8_t *aData, int32_t aLength, int32_t *aResultLength)
{
    *aResultLength = 0;
    return Attempt<uint8_t *>(nullptr,
                              [&]
                              {
                                  Cipher cipher = CipherOf(aData, aLength);
                                  // 116 bytes give 100; exactly 16 give an empty result, which
                                  // still isn't null.
                                  std::vector<uint8_t> result(size_t(aLength - HEADER));
                                  cipher.Apply(0, aData + HEADER, result.data(), result.size());
                                  return Keep(std::move(result), aResultLength);
                              });
}

int32_t Encrypt_DecodingNoCopy(uint8_t *aData, int32_t aLength)
{
    return Attempt(aLength,
                   [&]
                   {
                       // Throws before any byte has changed, so the fallback, the whole length,
                       // describes untouched data.
                       Cipher cipher = CipherOf(aData, aLength);
                       const int32_t length = aLength - HEADER;
                       cipher.Apply(0, aData + HEADER, aData + HEADER, size_t(length));
                       // The ranges overlap once the result is longer than 16 bytes, which memcpy
                       // doesn't allow.
                       std::memmove(aData, aData + HEADER, size_t(length));
                       return length;
                   });
}

void Encrypt_SafeClear()
{
    // A plain memset before freeing could be optimised away; this call isn't.
    for (auto &result : results) OPENSSL_cleanse(result.data(), result.size());
    results.clear();
}

void Encrypt_FreeMemory() { results.clear(); }

void BasicEncrypt(uint8_t *aData, int32_t aLength, int32_t aOffset) { ApplyInPlace(aData, aLength, aOffset); }
void BasicDecrypt(uint8_t *aData, int32_t aLength, int32_t aOffset) { ApplyInPlace(aData, aLength, aOffset); }

int64_t Encrypt_File(const uint8_t *aContent, int64_t aLength, uint8_t *aResult)
{
    return Attempt<int64_t>(-1,
                            [&]
                            {
                                const auto length = size_t(aLength);
                                Encipher(Cipher::Header::Of(aContent, length), aContent, length, aResult);
                                return aLength + HEADER;
                            });
}
