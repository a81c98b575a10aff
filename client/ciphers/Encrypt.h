#pragma once

#include <cstdint>
#include <filesystem>

/// The cipher of the native library, as the library offers it. `EncryptHelper` is handier.
class Encrypt
{
public:
    static constexpr const char *ENCRYPT_DLL = "native";

    /// Must be the one that the game's data was enciphered with. The library gets it at the first use of this class;
    /// set it before.
    static uint32_t EncryptKey;
    /// Takes the key that a game has in its file "cipher.key", a number; without one, the usual key. Throws
    /// `std::runtime_error` if there is no number in it.
    static void ReadKey(const std::filesystem::path &aFolder);
    static void SetKey(uint32_t aKey);

    /// Give the address and length of library memory, which stays valid until `FreeMemory`.
    static const uint8_t *Coding(const uint8_t *aData, int32_t aLength, int32_t &aResultLength);
    static const uint8_t *Decoding(const uint8_t *aCodingData, int32_t aLength, int32_t &aResultLength);
    static void SafeClear();
    static void FreeMemory();

    /// Deciphers the data in place. Gives the length of the result, which is never longer than the data.
    static int32_t DecodingNoCopy(uint8_t *aCodingData, int32_t aLength);

    /// Enciphers the data in place, from the offset on.
    static void BasicEncrypt(uint8_t *aData, int32_t aLength, int32_t aOffset);
    static void BasicDecrypt(uint8_t *aData, int32_t aLength, int32_t aOffset);
};
