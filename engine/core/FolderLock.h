#pragma once

#include <filesystem>

namespace Engine
{
/// By which programs that use the same folder know of each other. It ends with the program at the latest.
class FolderLock
{
public:
    /// Any number may share it, or one has it alone: only for a moment if others share it, for they wait. So does who
    /// takes its turn.
    enum class EKind
    {
        SHARED,
        ALONE,
        TURN // alone, after the others, unless they take seconds
    };
    FolderLock(const std::filesystem::path &aFolder, EKind aKind);
    ~FolderLock();
    FolderLock(const FolderLock &) = delete;

    /// False if others are in the way. Where a disk knows no locks, nobody is.
    bool IsHeld() const { return mIsHeld; }

private:
    int mFolder;
    bool mIsHeld;
};
}
