#pragma once

#include "engine/core/Value.h"

#include <stdexcept>
#include <string>
#include <string_view>

namespace Quillmark
{
/// What can't be deciphered: it is damaged, or was enciphered with another key.
class CipherError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

/// A block cipher in CBC chaining with PKCS#7 padding.
class BlockCipher
{
public:
    enum class EKind : uint8_t
    {
        AES_256,
        DES,
    };

    /// Throws `std::invalid_argument` if the key or the initial vector has not the kind's size.
    BlockCipher(EKind aKind, std::string_view aKey, std::string_view aIV);

    /// The result is added to the output. What came out before an error stays there.
    void Encipher(std::string_view aInput, Engine::Bytes &aOutput) const { Run(true, aInput, aOutput); }
    void Decipher(std::string_view aInput, Engine::Bytes &aOutput) const { Run(false, aInput, aOutput); }

private:
    void Run(bool aEncipher, std::string_view aInput, Engine::Bytes &aOutput) const;

    EKind mKind;
    std::string mKey, mIV;
};
}
