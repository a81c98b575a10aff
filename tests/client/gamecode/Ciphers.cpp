#include "client/gamecode/CryptoUtility.h"
#include "client/gamecode/SymmetryEncrypt.h"

#include <gtest/gtest.h>

using Engine::Bytes;
using Quillmark::CipherError;
using Quillmark::Encrypto::SymmetryEncrypt;
using Crypto = Quillmark::Utils::CryptoUtility;

namespace
{
Bytes ToBytes(std::string_view aText) { return {aText.begin(), aText.end()}; }
}

TEST(Digests, AreThoseOfTheStandard) // RFC 1321
{
    for (const auto &[text, digest] : {std::pair("", "d41d8cd98f00b204e9800998ecf8427e"),
                                       {"abc", "900150983cd24fb0d6963f7d28e17f72"},
                                       {"message digest", "f96b697d7cb7938d525a2f31aaf161d0"}})
    {
        EXPECT_EQ(Crypto::Md5Sum(text), digest);
        EXPECT_EQ(Crypto::Md5Sum(ToBytes(text)), digest);
        EXPECT_EQ(MD5Helper::EncryptString(text), digest);
    }
}

TEST(Ciphers, OfDesGiveWhatCameBeforeAnError)
{
    const Bytes text = ToBytes("Now is the time for all good ships");
    Bytes code = Crypto::DesEncrypt(text, "8 bytes!");
    EXPECT_EQ(code.size(), 40);
    EXPECT_EQ(Crypto::DesDecrypt(code, "8 bytes!"), text);
    code.pop_back();
    EXPECT_EQ(Crypto::DesDecrypt(code, "8 bytes!"), Bytes(text.begin(), text.begin() + 32));
    EXPECT_EQ(Crypto::DesEncrypt(text, "7 bytes"), Bytes());
}

TEST(Ciphers, WithAPassword)
{
    const std::string text = "Zoë 船\n", code = Crypto::RijndaelEncrypt(text, "pass", "saltsalt");
    EXPECT_EQ(Crypto::RijndaelDecrypt(" " + code + "\n", "pass", "saltsalt"), text);
    EXPECT_THROW(Crypto::RijndaelDecrypt(code, "Pass", "saltsalt"), CipherError);

    const auto faultOf = [](auto aFunction, const char *aText, const char *aSalt) -> std::string
    {
        try
        {
            return aFunction(aText, "pass", aSalt);
        }
        catch (const std::invalid_argument &error)
        {
            return error.what();
        }
    };
    EXPECT_EQ(faultOf(Crypto::RijndaelEncrypt, "", "saltsalt"), "text is missing");
    EXPECT_EQ(faultOf(Crypto::RijndaelEncrypt, "a", ""), "salt is missing");
    EXPECT_EQ(faultOf(Crypto::RijndaelEncrypt, "a", "salt"), "salt must have 8 characters or more");
    EXPECT_EQ(faultOf(Crypto::RijndaelDecrypt, "", "saltsalt"), "cipherText is missing");
    EXPECT_EQ(faultOf(Crypto::RijndaelDecrypt, "abcde", "saltsalt"),
              "The cipherText input parameter is not base64 encoded");

    for (const char *good : {"", "abcd", " ab+/ ", "ab==", "a==="}) EXPECT_TRUE(Crypto::IsBase64String(good)) << good;
    for (const char *bad : {"abcde", "====", "a=bc", "ab-_", "ab c"}) EXPECT_FALSE(Crypto::IsBase64String(bad)) << bad;
}

TEST(Ciphers, WithTheBuildsOwnKey)
{
    SymmetryEncrypt cipher;
    EXPECT_EQ(cipher.Key.size(), 64);
    EXPECT_EQ(cipher.GetLegalKey(), cipher.Key.substr(0, 32));
    EXPECT_EQ(cipher.GetLegalIV().size(), 16);
    const Bytes code = cipher.Encrypto(ToBytes("Zoë"));
    EXPECT_EQ(cipher.Decrypto(code), "Zoë");
    cipher.Key = "kë";
    EXPECT_EQ(cipher.GetLegalKey(), "k?" + std::string(30, ' '));
    EXPECT_THROW(cipher.Decrypto(code), CipherError);
}

TEST(Ciphers, OfOurOwnForTexts)
{
    EXPECT_EQ(Crypto::VernamEncrypt("", "key"), "");
    EXPECT_EQ(Crypto::VernamEncrypt("a", "key").size(), 2);
    for (const char *text : {"a", "Hello, sailor!", "船船", "⛵"})
    {
        const std::string key = uint8_t(text[0]) >= 0x80 ? text : "key";
        EXPECT_EQ(Crypto::VernamDecrypt(Crypto::VernamEncrypt(text, key), key), text);
    }
    // 'A' xor 'B' is 3, and with the key's length 4: 0000 0100. The groups' symbols stand at 0 * 4 + 0 and 4 * 4 + 1.
    EXPECT_EQ(Crypto::VernamEncrypt("A", "B"), (std::string{Crypto::BASE64[0], Crypto::BASE64[17]}));
    EXPECT_THROW(Crypto::VernamEncrypt("船", "key"), std::invalid_argument);
    EXPECT_THROW(Crypto::VernamEncrypt("a", ""), std::invalid_argument);

    EXPECT_EQ(Crypto::DecToBin(5, 4), "0101");
    EXPECT_EQ(Crypto::DecToBin(-5, 4), "0000");
    EXPECT_EQ(Crypto::BinToDec("0101"), 5);
    EXPECT_EQ(Crypto::GetB64FromN(99), Crypto::BASE64.back());
    EXPECT_EQ(Crypto::GetNFromB64('!'), -1);
}
