#pragma once

#include "client/ciphers/BlockCipher.h"

namespace Quillmark::Utils
{
/// Digests and ciphers of texts and byte arrays. Texts are in UTF-8.
class CryptoUtility
{
public:
    /// The MD5 digest as 32 lower-case hexadecimal digits.
    static std::string Md5Sum(const Engine::Bytes &aBytes);
    static std::string Md5Sum(std::string_view aStrToEncrypt);

    /// DES. The key, of 8 bytes, is the initial vector too. After any error the result is what came out before it.
    static Engine::Bytes DesEncrypt(const Engine::Bytes &aToEncrypt, std::string_view aKey);
    static Engine::Bytes DesDecrypt(const Engine::Bytes &aToDecrypt, std::string_view aKey);

    /// AES with a password: the texts are made into Base64 and back. The salt has 8 characters or more. Throw
    /// `std::invalid_argument` for what can't be used, and `CipherError` for another password.
    static std::string RijndaelEncrypt(std::string_view aPlainText, std::string_view aKey, std::string_view aSalt);
    static std::string RijndaelDecrypt(std::string_view aCipherText, std::string_view aKey, std::string_view aSalt);
    static BlockCipher NewRijndaelManaged(std::string_view aKey, std::string_view aSalt);
    static bool IsBase64String(std::string_view aBase64String);

    /// A text cipher of our own, for characters that are not far from the key's; others throw `std::invalid_argument`.
    /// It hides a text from a glance, and no more.
    static std::string VernamEncrypt(std::string_view aPlain, std::string_view aKey);
    static std::string VernamDecrypt(std::string_view aCipher, std::string_view aKey);

    /// The steps of that cipher. The alphabet has a symbol for each 6-bit number, and one for all above.
    static constexpr std::string_view BASE64 = "q7RzK2mXbV9cLwY4tGj0HsEaPn5uDfSx8iWoQeC3lTkZ1vBrNyA6gMdUJhFpIO+/=";
    static std::string DecToBin(int32_t aValue, int32_t aLength);
    static int32_t BinToDec(std::string_view aBinary);
    static char GetB64FromN(int32_t aN);
    static int32_t GetNFromB64(char16_t aSymbol);
};
}

class MD5Helper
{
public:
    static std::string EncryptString(std::string_view aStr) { return Quillmark::Utils::CryptoUtility::Md5Sum(aStr); }
};
