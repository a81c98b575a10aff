#pragma once

#include "native/cipher/Cipher.h"
#include "native/files/Content.h"

#include <optional>

namespace Native
{
/// An open file as its handle's owner sees it: clear bytes and a position.
class LocalFile
{
public:
    /// Throws `Failure` if the content should be enciphered and isn't, or is too large for positions of 32 bits.
    LocalFile(std::string aName, Content aContent, bool aEnciphered);

    const std::string &Name() const { return mName; }
    int32_t Size() const { return mSize; }
    /// Gives fewer bytes only at the end.
    int32_t Read(uint8_t *aTarget, int32_t aCount);
    /// Gives the new position, which may lie behind the end.
    int32_t Seek(int32_t aOffset, int32_t aOrigin);

    void Release() const { mContent.Release(); }

private:
    std::string mName;
    Content mContent;
    std::mutex mMutex;
    std::optional<Cipher> mCipher;
    int32_t mBegin = 0, mSize = 0, mPosition = 0;
};
}
