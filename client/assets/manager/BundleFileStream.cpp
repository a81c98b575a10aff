/*
 * Reads a bundle through a handle of the native library and turns that library's negative results
 * into exceptions. OpenFile comes first, as the other calls work on the handle that it stores; a
 * handle above 0 means open. All streams share one count of open files, which goes up after a
 * successful open and down in CloseFile.
 */
#include "client/assets/manager/BundleFileStream.h"

#include "client/assets/manager/Log.h"
#include "client/assets/manager/Native.h"

#include <cerrno>
#include <filesystem>
#include <stdexcept>

namespace Quillmark::AssetManager
{
static int32_t openFileNum = 0;

int32_t BundleFileStream::OpenFileNum() { return openFileNum; }

bool BundleFileStream::OpenFile(const std::string &aPath, bool aEncrypt, bool aInApk, bool aInObb)
{
    CloseFile();
    mFilePath = aPath;
    // Path and origin are stored before the attempt, because OnDamage needs both if the open
    // fails.
    mIsInPackage = aInApk || aInObb;
    const auto open = [&]
    {
        mNativeFileHandler = Native::OpenLocalFile(aPath.c_str(), 0, aEncrypt, aInApk, aInObb);
        return mNativeFileHandler > 0;
    };
    const auto numbers = [&] { return "open file:" + aPath + " num:" + std::to_string(openFileNum) + " lastErr:"; };

    if (!open())
    {
        const int32_t error = Native::GetFileSystemLastError();
        // EMFILE means that the process has no file descriptors left. Only then is a second
        // attempt worthwhile, after the library has freed its handles; other errors end here, and
        // EBADMSG also marks the file as damaged.
        if (error != EMFILE)
        {
            if (error == EBADMSG) OnDamage();
            Log::Warn(numbers() + std::to_string(error));
            return false;
        }
        Native::FreeAllLocalFileHandler();
        if (!open())
        {
            Log::Warn(numbers() + std::to_string(error) + " try again after close all file");
            return false;
        }
        Log::Info("open file:" + aPath + " suc num:" + std::to_string(openFileNum) + " after close all file");
    }
    ++openFileNum;
    return true;
}

void BundleFileStream::CloseFile()
{
    // Lets the call be repeated, as by OpenFile and then the destructor, without lowering the
    // count twice.
    if (mNativeFileHandler <= 0) return;
    Native::CloseLocalFile(mNativeFileHandler);
    --openFileNum;
    mNativeFileHandler = -1;
}

int64_t BundleFileStream::Length() const { return Native::FileSizeLocalFile(mNativeFileHandler); }

int64_t BundleFileStream::Seek(int64_t aOffset, EOrigin aOrigin)
{
    // Bundles are smaller than 2 GB.
    const int32_t position = Native::SeekLocalFile(mNativeFileHandler, int32_t(aOffset), int32_t(aOrigin));
    if (position < 0) throw std::runtime_error("Seek " + mFilePath + " failed. ret:" + std::to_string(position));
    return position;
}

int32_t BundleFileStream::Read(std::span<uint8_t> aBuffer, int32_t aOffset, int32_t aCount)
{
    // The signs are tested first, since a negative number would become huge as size_t. The sum is
    // taken in size_t so that it can't overflow int32_t: offset 10 and count 20 need 30 bytes, so
    // a buffer of 25 throws.
    if (aOffset < 0 || aCount < 0 || aBuffer.size() < size_t(aOffset) + size_t(aCount))
        throw std::runtime_error("buffer length:" + std::to_string(aBuffer.size()) + " not enought, offset:" +
                                 std::to_string(aOffset) + " count:" + std::to_string(aCount));
    const int32_t count = Native::ReadLocalFile(mNativeFileHandler, aBuffer.data(), aOffset, aCount);
    if (count < 0) throw std::runtime_error("Read " + mFilePath + " failed. ret:" + std::to_string(count));
    // May be less than was asked for, so callers have to go by the result.
    return count;
}

void BundleFileStream::OnDamage()
{
    if (mIsInPackage) return;
    // It has the size of a whole one, by which updates are known. With a byte behind it, all else in it can still be
    // read, and it counts as lost.
    std::error_code ignored; // the damage itself is logged
    // A file of 4096 bytes becomes one of 4097, which no longer matches the expected size.
    std::filesystem::resize_file(mFilePath, std::filesystem::file_size(mFilePath, ignored) + 1, ignored);
}
}
