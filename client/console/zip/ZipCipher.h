#pragma once

#include <cstdint>
#include <span>
#include <string_view>

/// How zip archives are locked that any program can open with the password. It keeps the curious out, and nobody else.
class ZipCipher
{
public:
    /// So many bytes, the last of which tells whether the password is right, come before an entry's own.
    static constexpr size_t HEAD = 12;

    explicit ZipCipher(std::string_view aPassword);
    void Encrypt(std::span<uint8_t> aBytes);
    void Decrypt(std::span<uint8_t> aBytes);

private:
    void Turn(uint8_t aPlain);
    uint8_t Mask() const;

    uint32_t mKeys[3] = {0x12345678, 0x23456789, 0x34567890};
};
