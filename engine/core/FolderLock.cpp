#include "engine/core/FolderLock.h"

#include <cerrno>
#include <chrono>
#include <fcntl.h>
#include <sys/file.h>
#include <thread>
#include <unistd.h>

namespace Engine
{
static constexpr std::chrono::seconds PATIENCE(2); // with a program that was halted amid its turn

FolderLock::FolderLock(const std::filesystem::path &aFolder, EKind aKind)
    : mFolder(open(aFolder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC))
{
    using Clock = std::chrono::steady_clock;
    const Clock::time_point end = Clock::now() + (aKind == EKind::TURN ? PATIENCE : Clock::duration(0));
    const int way = aKind == EKind::SHARED ? LOCK_SH : LOCK_EX | LOCK_NB;
    while (!(mIsHeld = flock(mFolder, way) == 0 || errno != EWOULDBLOCK) && Clock::now() < end)
        std::this_thread::sleep_for(std::chrono::microseconds(100));
}

FolderLock::~FolderLock()
{
    if (mFolder >= 0) close(mFolder);
}
}
