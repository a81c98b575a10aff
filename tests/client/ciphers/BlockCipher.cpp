/*
 * Enciphers known texts with DES and AES-256 and compares the result with published vectors for
 * cipher block chaining. Only the blocks of the text itself are compared, because padding adds
 * more behind them.
 */
#include "client/ciphers/BlockCipher.h"

#include <gtest/gtest.h>

using Engine::Bytes;
using Quillmark::BlockCipher;

// Takes two digits at a time, so "e5c7" gives 0xE5 and 0xC7. Pass an even number of digits: a
// single last one would become a byte of its own.
static Bytes FromHex(std::string_view aHex)
{
    Bytes bytes;
    for (size_t i = 0; i < aHex.size(); i += 2)
        bytes.push_back(uint8_t(std::stoi(std::string(aHex.substr(i, 2)), nullptr, 16)));
    return bytes;
}

TEST(Ciphers, AreThoseOfTheStandards)
{
    // FIPS 81, table C1, without its padding
    const BlockCipher des(BlockCipher::EKind::DES, "\x01\x23\x45\x67\x89\xAB\xCD\xEF",
                          "\x12\x34\x56\x78\x90\xAB\xCD\xEF");
    Bytes code;
    des.Encipher("Now is the time for all ", code);
    EXPECT_EQ(Bytes(code.begin(), code.begin() + 24), FromHex("e5c7cdde872bf27c43e934008c389c0f683788499a7c05f6"));
    // The text fills three blocks of 8 bytes exactly, and padding still adds a whole one: 24 + 8 =
    // 32.
    EXPECT_EQ(code.size(), 32);

    // NIST SP 800-38A, F.2.5
    const auto toText = [](const Bytes &aBytes) { return std::string(aBytes.begin(), aBytes.end()); };
    const BlockCipher aes(BlockCipher::EKind::AES_256,
                          toText(FromHex("603deb1015ca71be2b73aef0857d77811f352c073b6108d72d9810a30914dff4")),
                          toText(FromHex("000102030405060708090a0b0c0d0e0f")));
    code.clear();
    aes.Encipher(toText(FromHex("6bc1bee22e409f96e93d7e117393172aae2d8a571e03ac9c9eb76fac45af8e51")), code);
    EXPECT_EQ(Bytes(code.begin(), code.begin() + 32),
              FromHex("f58c4c04d6e5f1ba779eabfb5f7bfbd69cfc4e967edb808d679f777bc6702c7d"));
}
