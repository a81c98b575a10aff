#include "engine/core/FolderLock.h"

#include <cerrno>
#include <chrono>
#include <fcntl.h>
#include <sys/file.h>
#include <thread>

namespace Engine
{
bool LockFolder(const std::filesystem::path &aFolder)
{
    constexpr std::chrono::seconds PATIENCE(5); // its last save may meet a slow disk
    using Clock = std::chrono::steady_clock;
    const int folder = open(aFolder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC); // the system closes it at the end
    for (const Clock::time_point end = Clock::now() + PATIENCE; flock(folder, LOCK_EX | LOCK_NB) != 0;)
    {
        if (errno != EWOULDBLOCK) break;
        if (Clock::now() > end) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    return true;
}
}
