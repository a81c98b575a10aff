#pragma once

#include "engine/assets/Stream.h"

#include <string>

namespace Quillmark::AssetManager
{
/// A file of the native library, wherever it lies, deciphered while it is read.
class BundleFileStream : public Engine::Stream
{
public:
    BundleFileStream() = default;
    ~BundleFileStream() override { CloseFile(); }
    BundleFileStream(const BundleFileStream &) = delete;

    /// False if it can't be opened, which is logged.
    bool OpenFile(const std::string &aPath, bool aEncrypt, bool aInApk, bool aInObb);
    void CloseFile();
    /// How many streams have a file open.
    static int32_t OpenFileNum();

    int64_t Length() const override;
    int64_t Seek(int64_t aOffset, EOrigin aOrigin) override;
    int32_t Read(std::span<uint8_t> aBuffer, int32_t aOffset, int32_t aCount) override;
    /// If the file came by an update, has the next start fetch it anew.
    void OnDamage() override;

private:
    int32_t mNativeFileHandler = -1;
    std::string mFilePath;
    bool mIsInPackage = false; // or in an asset pack: no update can replace the file
};
}
