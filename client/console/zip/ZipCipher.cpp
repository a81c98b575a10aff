/*
 * The traditional stream cipher of zip archives: the password stirs three keys, which give a mask
 * for each byte and then move on by its plain value, so bytes must pass in order.
 */
#include "client/console/zip/ZipCipher.h"

#include <zlib.h>

static uint32_t Sum(uint32_t aSum, uint8_t aByte) { return get_crc_table()[(aSum ^ aByte) & 0xFF] ^ aSum >> 8; }

ZipCipher::ZipCipher(std::string_view aPassword)
{
    for (const char letter : aPassword) Turn(uint8_t(letter));
}

void ZipCipher::Encrypt(std::span<uint8_t> aBytes)
{
    for (uint8_t &byte : aBytes)
    {
        // Kept because the keys need the plain byte, which the next line overwrites.
        const uint8_t plain = byte;
        byte ^= Mask();
        Turn(plain);
    }
}

void ZipCipher::Decrypt(std::span<uint8_t> aBytes)
{
    for (uint8_t &byte : aBytes) Turn(byte ^= Mask());
}

void ZipCipher::Turn(uint8_t aPlain)
{
    mKeys[0] = Sum(mKeys[0], aPlain);
    mKeys[1] = (mKeys[1] + (mKeys[0] & 0xFF)) * 134775813 + 1;
    mKeys[2] = Sum(mKeys[2], uint8_t(mKeys[1] >> 24));
}

uint8_t ZipCipher::Mask() const
{
    const uint32_t key = (mKeys[2] | 2) & 0xFFFF;
    return uint8_t(key * (key ^ 1) >> 8);
}
