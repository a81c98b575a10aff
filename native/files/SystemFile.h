#pragma once

#include <atomic>
#include <cstdint>
#include <filesystem>
#include <memory>
#include <mutex>

namespace Native
{
/// A file of the system, to be read at any place by any thread. What fails throws `std::system_error`. All together
/// hold a bounded number of the system's handles, which are few on phones: those that weren't read from lately give
/// theirs back.
class SystemFile
{
public:
    explicit SystemFile(std::filesystem::path aPath);
    ~SystemFile();
    SystemFile(const SystemFile &) = delete;

    const std::filesystem::path &Path() const { return mPath; }
    int64_t Size() const { return mIdentity.Size; }

    /// Gives fewer bytes only at the end.
    size_t ReadAt(int64_t aOffset, uint8_t *aTarget, size_t aCount);

    /// Gives the system's handle back until the next read, which opens the file again. That read fails if another file
    /// has taken the name.
    void Release();
    /// System handles held by all files.
    static int32_t Held();

private:
    class Descriptor;
    struct Identity
    {
        uint64_t Device = 0, Number = 0;
        int64_t Size = 0, Changed = 0;
        bool operator==(const Identity &) const = default;
    };
    std::shared_ptr<const Descriptor> Open();
    /// Makes room for one more that holds a handle.
    void TakePlace();

    std::filesystem::path mPath;
    Identity mIdentity;
    std::mutex mMutex;
    std::shared_ptr<const Descriptor> mDescriptor;
    std::atomic<bool> mIsRead = false; // since somebody looked for a handle
};
}
