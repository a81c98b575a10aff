/*
 * Enciphers bytes with AES-256 and deciphers them to text. Each call builds its cipher anew from
 * Key and the initial vector, so a changed Key counts from the next call on, and data must be
 * deciphered under the Key it was enciphered with.
 */
#include "client/gamecode/SymmetryEncrypt.h"

#include "client/ciphers/Secrets.h"
#include "client/core/Utf16.h"
#include "engine/core/AsText.h"

using namespace Engine;

namespace Quillmark::Encrypto
{
namespace
{
std::string Fit(std::string_view aText, size_t aSize)
{
    std::string text = ToAscii(aText);
    text.resize(aSize, ' ');
    return text;
}
}

SymmetryEncrypt::SymmetryEncrypt() : Key(Secrets::SymmetryKey) {}

// AES-256 takes a key of 32 bytes, and its blocks, like the initial vector, have 16. A key of 20
// characters gets 12 blanks.
std::string SymmetryEncrypt::GetLegalKey() const { return Fit(Key, 32); }
std::string SymmetryEncrypt::GetLegalIV() const { return Fit(Secrets::SymmetryIV, 16); }

BlockCipher SymmetryEncrypt::Cipher() const { return {BlockCipher::EKind::AES_256, GetLegalKey(), GetLegalIV()}; }

Bytes SymmetryEncrypt::Encrypto(const Bytes &aBytIn) const
{
    Bytes result;
    Cipher().Encipher(AsText(aBytIn), result);
    return result;
}

std::string SymmetryEncrypt::Decrypto(const Bytes &aBytIn) const
{
    Bytes text;
    Cipher().Decipher(AsText(aBytIn), text);
    return {text.begin(), text.end()};
}
}
