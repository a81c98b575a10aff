#pragma once

#include <array>
#include <cstdint>
#include <memory>

struct evp_cipher_ctx_st;

namespace Native
{
/// AES-128 in counter mode: any stretch of the data can be enciphered or deciphered by itself, which is the same work.
/// For one thread at a time.
class Cipher
{
public:
    /// Of this library's key, which everything uses that is made from then on.
    static void SetKey(uint32_t aKey);

    /// What enciphered data begins with: a mark that tells it from other data, and what makes its key stream its own.
    struct Header
    {
        std::array<uint8_t, 4> Mark = MARK;
        std::array<uint8_t, 12> Nonce{};

        bool IsValid() const { return Mark == MARK; }
        static Header Random();
        /// The same for the same content.
        static Header Of(const uint8_t *aContent, size_t aLength);

        static constexpr std::array<uint8_t, 4> MARK{0xE5, 'V', 'c', 0x01};
    };

    /// Throws `Failure` if no key was set.
    explicit Cipher(const Header &aHeader);

    /// The bytes that stand at the offset in the clear data. Source and target may be the same.
    void Apply(uint64_t aOffset, const uint8_t *aSource, uint8_t *aTarget, size_t aLength);

private:
    void MoveTo(uint64_t aOffset);

    std::unique_ptr<evp_cipher_ctx_st, void (*)(evp_cipher_ctx_st *)> mContext;
    std::array<uint8_t, 12> mNonce;
    uint64_t mOffset = 0;
};
static_assert(sizeof(Cipher::Header) == 16);
}
