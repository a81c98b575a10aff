/*
 * Makes MD5 digests, runs DES and AES through `BlockCipher`, and holds a text cipher built on XOR.
 * Both AES directions get their cipher from `NewRijndaelManaged`, so the same password and salt
 * lead to the same key and initial vector. The text cipher goes from characters to binary digits
 * to symbols of `BASE64`, and back by the same steps in reverse.
 */
#include "client/gamecode/CryptoUtility.h"

#include "client/core/Utf16.h"
#include "engine/coding/Base64.h"
#include "engine/coding/Digest.h"
#include "engine/core/AsText.h"
#include "engine/core/Trimmed.h"

#include <algorithm>
#include <charconv>
#include <openssl/evp.h>

using namespace Engine;

namespace Quillmark::Utils
{
namespace
{
/// Gives what came out before any error.
Bytes RunDes(void (BlockCipher::*aWay)(std::string_view, Bytes &) const, const Bytes &aInput, std::string_view aKey)
{
    // Lives outside the `try`, so what the cipher has added before an error is still returned.
    Bytes output;
    try
    {
        (BlockCipher(BlockCipher::EKind::DES, aKey, aKey).*aWay)(AsText(aInput), output);
    }
    catch (const std::exception &) // callers get what was worked out before the fault
    {
    }
    return output;
}

char16_t Walk(const std::u16string &aKey, size_t aStep)
{
    // The remainder below can't be taken with a length of 0.
    if (aKey.empty()) throw std::invalid_argument("the key is missing");
    return aKey[aStep % aKey.size()];
}
}

std::string CryptoUtility::Md5Sum(const Bytes &aBytes) { return Md5Sum(AsText(aBytes)); }

std::string CryptoUtility::Md5Sum(std::string_view aStrToEncrypt) { return Digest::Of("MD5", aStrToEncrypt); }

Bytes CryptoUtility::DesEncrypt(const Bytes &aToEncrypt, std::string_view aKey)
{
    return RunDes(&BlockCipher::Encipher, aToEncrypt, aKey);
}

Bytes CryptoUtility::DesDecrypt(const Bytes &aToDecrypt, std::string_view aKey)
{
    return RunDes(&BlockCipher::Decipher, aToDecrypt, aKey);
}

std::string CryptoUtility::RijndaelEncrypt(std::string_view aPlainText, std::string_view aKey, std::string_view aSalt)
{
    if (aPlainText.empty()) throw std::invalid_argument("text is missing");
    Bytes cipher;
    NewRijndaelManaged(aKey, aSalt).Encipher(aPlainText, cipher);
    return ToBase64(AsText(cipher));
}

std::string CryptoUtility::RijndaelDecrypt(std::string_view aCipherText, std::string_view aKey, std::string_view aSalt)
{
    if (aCipherText.empty()) throw std::invalid_argument("cipherText is missing");
    // The check allows blanks around the text, so they are trimmed off again before decoding.
    const auto cipher = IsBase64String(aCipherText) ? FromBase64(Trimmed(aCipherText)) : std::nullopt;
    if (!cipher) throw std::invalid_argument("The cipherText input parameter is not base64 encoded");
    Bytes text;
    NewRijndaelManaged(aKey, aSalt).Decipher(*cipher, text);
    return ReadMarked(AsText(text));
}

BlockCipher CryptoUtility::NewRijndaelManaged(std::string_view aKey, std::string_view aSalt)
{
    if (aSalt.empty()) throw std::invalid_argument("salt is missing");
    const std::string salt = ToAscii(aSalt);
    // Counted after the conversion to ASCII, since those are the bytes that go into the key.
    if (salt.size() < 8) throw std::invalid_argument("salt must have 8 characters or more");

    constexpr size_t KEY = 32, IV = 16;
    char derived[KEY + IV];
    // One run gives 48 bytes: the first 32 are the key, the last 16 the initial vector. Changing
    // the rounds, the digest or this split would make texts encrypted earlier unreadable.
    if (!PKCS5_PBKDF2_HMAC_SHA1(aKey.data(), int(aKey.size()), reinterpret_cast<const uint8_t *>(salt.data()),
                                int(salt.size()), 1000, sizeof derived, reinterpret_cast<uint8_t *>(derived)))
        throw std::runtime_error("OpenSSL can't derive a key");
    return {BlockCipher::EKind::AES_256, {derived, KEY}, {derived + KEY, IV}};
}

bool CryptoUtility::IsBase64String(std::string_view aBase64String)
{
    std::string_view text = Trimmed(aBase64String);
    if (text.size() % 4) return false;
    // Takes off up to three padding signs; any further one fails the test below.
    for (int i = 0; i < 3 && text.ends_with('='); ++i) text.remove_suffix(1);
    return std::ranges::all_of(text, [](char aSymbol) { return aSymbol != '=' && GetNFromB64(aSymbol) >= 0; });
}

std::string CryptoUtility::VernamEncrypt(std::string_view aPlain, std::string_view aKey)
{
    const std::u16string plain = ToUtf16(aPlain), key = ToUtf16(aKey);
    std::string bits, cipher;
    // Each UTF-16 unit becomes 8 digits. "A" (65) with the key "k" (107) gives 42 by XOR, plus the
    // key's length 1 makes 43, or 00101011. A sum above 255 makes `DecToBin` throw.
    for (size_t i = 0; i < plain.size(); ++i) bits += DecToBin((plain[i] ^ Walk(key, i)) + int32_t(key.size()), 8);
    // Each 4 digits become one symbol, with its place modulo 4 in the low two bits. 00101011 gives
    // 2 and 11, so the symbols are numbers 8 and 45. The highest is 15 * 4 + 3 = 63, which stays
    // within the 64 symbols.
    for (int32_t i = 0; size_t(i) < bits.size() / 4; ++i)
        cipher += GetB64FromN(BinToDec(std::string_view(bits).substr(size_t(i) * 4, 4)) * 4 + i % 4);
    return cipher;
}

std::string CryptoUtility::VernamDecrypt(std::string_view aCipher, std::string_view aKey)
{
    const std::u16string cipher = ToUtf16(aCipher), key = ToUtf16(aKey);
    std::string bits;
    // Undoes the symbols: (8 - 0) / 4 is 2 and (45 - 1) / 4 is 11, which make 00101011 again.
    for (size_t i = 0; i < cipher.size(); ++i) bits += DecToBin((GetNFromB64(cipher[i]) - int32_t(i % 4)) / 4, 4);
    std::u16string plain;
    for (size_t i = 0; i < bits.size() / 8; ++i)
    {
        const int32_t value = BinToDec(std::string_view(bits).substr(i * 8, 8));
        // The length comes off before the XOR, in reverse of encrypting: 43 - 1 is 42, and 42 XOR
        // 107 is 65, the "A".
        plain += char16_t(Walk(key, i) ^ (value - int32_t(key.size())));
    }
    return FromUtf16(plain);
}

std::string CryptoUtility::DecToBin(int32_t aValue, int32_t aLength)
{
    std::string digits;
    for (; aValue > 0; aValue /= 2) digits.insert(digits.begin(), char('0' + aValue % 2));
    // A longer number would shift all digits after it, and decrypting relies on groups of fixed
    // length.
    if (digits.size() > size_t(aLength))
        throw std::invalid_argument("the binary number " + digits + " is longer than " + std::to_string(aLength));
    return std::string(size_t(aLength) - digits.size(), '0') + digits;
}

int32_t CryptoUtility::BinToDec(std::string_view aBinary)
{
    int32_t number = 0;
    const char *const end = aBinary.data() + aBinary.size();
    const auto [rest, error] = std::from_chars(aBinary.data(), end, number, 2);
    // `from_chars` stops at the first character that is no digit, so the end is compared as well.
    if (error != std::errc() || rest != end)
        throw std::invalid_argument("\"" + std::string(aBinary) + "\" is no binary number of 32 bits");
    return number;
}

// Numbers from 64 on give the last symbol.
char CryptoUtility::GetB64FromN(int32_t aN) { return BASE64[std::min(size_t(aN), BASE64.size() - 1)]; }

int32_t CryptoUtility::GetNFromB64(char16_t aSymbol)
{
    // Checked before narrowing, or U+0141 would be cut to 0x41 and pass for "A".
    const size_t index = aSymbol < 0x80 ? BASE64.find(char(aSymbol)) : BASE64.npos;
    return index == BASE64.npos ? -1 : int32_t(index);
}
}
