/*
 * Gives callers numbered handles for files to read and turns exceptions into return values.
 * Opening gets a `Content` from `Places`, wraps it in a `LocalFile` and puts that into a table,
 * where later calls find it by number. `Attempt` turns a failure into -1 and keeps its number for
 * `GetFileSystemLastError`, which must be asked on the same thread. The mutex guards the table,
 * not the reading.
 */
#include "native/Failure.h"
#include "native/Log.h"
#include "native/Native.h"
#include "native/files/LocalFile.h"
#include "native/files/Places.h"

#include <cerrno>
#include <limits>
#include <shared_mutex>
#include <unordered_map>

using namespace Native;

namespace
{
std::shared_mutex mutex;
std::unordered_map<int32_t, std::shared_ptr<LocalFile>> files;

thread_local int32_t lastError = 0;

int32_t Failed(int32_t aError)
{
    lastError = aError;
    return -1;
}

/// Runs an operation. If it fails, keeps the error's number for the caller and gives -1.
template <class F>
int32_t Attempt(F &&aWork) noexcept
{
    try
    {
        return aWork();
    }
    catch (const Failure &failure)
    {
        Log(ELevel::WARNING, failure.what());
        return Failed(failure.Error);
    }
    catch (const std::system_error &error)
    {
        return Failed(error.code().value());
    }
    catch (const std::exception &) // no memory
    {
        return Failed(ENOMEM);
    }
}

// The caller shares the ownership, so a file that another thread closes lives on until the running
// operation ends.
std::shared_ptr<LocalFile> FileOf(int32_t aHandle)
{
    std::shared_lock lock(mutex);
    const auto found = files.find(aHandle);
    if (found == files.end()) throw std::system_error(EBADF, std::generic_category());
    return found->second;
}

/// A new number each time: an old handle must not mean another's file.
int32_t Add(std::shared_ptr<LocalFile> aFile)
{
    static int32_t last = 0;
    std::lock_guard lock(mutex);
    // After 2147483647 the numbers begin at 1 again, and those still in use are passed over. None
    // is negative, so none looks like the -1 of a failure.
    do last = last == std::numeric_limits<int32_t>::max() ? 1 : last + 1;
    while (!files.try_emplace(last, aFile).second);
    return last;
}
}

int32_t OpenLocalFile(const char *aPath, int32_t aPermission, int32_t aEncrypt, int32_t aInApk, int32_t aInObb)
{
    return Attempt(
        [&]
        {
            if (aPermission != 0) throw Failure(EINVAL, "files can only be opened for reading: " + std::string(aPath));
            // The asset pack goes before the package if both are asked for.
            Content content = aInObb   ? Places::InAssetPack(aPath)
                              : aInApk ? Places::InPackage(aPath)
                                       : Places::InFileSystem(aPath);
            return Add(std::make_shared<LocalFile>(aPath, std::move(content), aEncrypt != 0));
        });
}

// `aOffset` counts in the buffer, not in the file, where reading goes on from the handle's
// position.
int32_t ReadLocalFile(int32_t aHandle, uint8_t *aBuffer, int32_t aOffset, int32_t aCount)
{
    const auto read = [&]
    {
        if (aOffset < 0 || aCount < 0) throw std::system_error(EINVAL, std::generic_category());
        return FileOf(aHandle)->Read(aBuffer + aOffset, aCount);
    };
    return Attempt(
        [&]
        {
            try
            {
                return read();
            }
            catch (const std::system_error &error)
            {
                // EMFILE means that the process has no handle left to open the file again. The
                // second try skips no bytes, as a failed `LocalFile::Read` leaves the position
                // alone.
                if (error.code().value() != EMFILE) throw;
                FreeAllLocalFileHandler(); // the file had lost its own to another
                return read();
            }
        });
}

int32_t SeekLocalFile(int32_t aHandle, int32_t aOffset, int32_t aOrigin)
{
    return Attempt([&] { return FileOf(aHandle)->Seek(aOffset, aOrigin); });
}

int32_t FileSizeLocalFile(int32_t aHandle)
{
    return Attempt([&] { return FileOf(aHandle)->Size(); });
}

int32_t CloseLocalFile(int32_t aHandle)
{
    std::lock_guard lock(mutex);
    return files.erase(aHandle) ? 0 : Failed(EBADF);
}

void CloseAllLocalFile()
{
    std::lock_guard lock(mutex);
    files.clear();
}

int32_t GetFileSystemLastError() { return lastError; }

// The files stay in the table, and their next read opens them again. The table itself isn't
// changed, so a shared lock is enough.
void FreeAllLocalFileHandler()
{
    std::shared_lock lock(mutex);
    for (const auto &[handle, file] : files) file->Release();
    Places::Release();
}

int32_t GetOpenedFileNum()
{
    std::shared_lock lock(mutex);
    return int32_t(files.size());
}

// Can differ from the number of open files: stored entries of one archive share a handle, and
// unpacked ones need none.
int32_t GetOpeningFileNum() { return SystemFile::Held(); }

void PrintFileSystemState()
{
    std::shared_lock lock(mutex);
    // The copy keeps the files alive while they are logged without the lock.
    const auto open = files;
    lock.unlock();
    Log(ELevel::INFO, std::to_string(open.size()) + " files are open and hold " + std::to_string(SystemFile::Held()) +
                          " handles of the system");
    for (const auto &[handle, file] : open)
        Log(ELevel::INFO,
            std::to_string(handle) + ": " + file->Name() + ", " + std::to_string(file->Size()) + " bytes");
}

int32_t SetObbPath(const char *aArchive, const char *aRoot)
{
    const int32_t result = Attempt(
        [&]
        {
            Places::SetAssetPack(aArchive, aRoot);
            return 0;
        });
    // Gives the error's number itself, not -1. `Attempt` has just set it on this thread.
    return result == 0 ? 0 : lastError;
}

void SetPackagePath(const char *aFolder)
{
    Attempt(
        [&]
        {
            Places::SetPackage(aFolder);
            return 0;
        });
}
