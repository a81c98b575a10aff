#pragma once

#include "client/ciphers/BlockCipher.h"

namespace Quillmark::Encrypto
{
/// AES with a key and an initial vector that are cut from the texts in `Secrets`.
class SymmetryEncrypt
{
public:
    Engine::Bytes Encrypto(const Engine::Bytes &aBytIn) const;
    /// Gives the text, in UTF-8. Throws `CipherError`.
    std::string Decrypto(const Engine::Bytes &aBytIn) const;

    /// The texts as bytes: the first ones, or filled up with blanks.
    std::string GetLegalKey() const;
    std::string GetLegalIV() const;

    std::string Key;

    SymmetryEncrypt();

private:
    BlockCipher Cipher() const;
};
}
