#include "engine/core/FolderLock.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace Engine
{
FolderLock::FolderLock(const std::filesystem::path &aFolder, EKind aKind)
    : mFolder(open(aFolder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC))
{
    const int way = aKind == EKind::SHARED ? LOCK_SH : aKind == EKind::TURN ? LOCK_EX : LOCK_EX | LOCK_NB;
    mIsHeld = flock(mFolder, way) == 0 || errno != EWOULDBLOCK;
}

FolderLock::~FolderLock()
{
    if (mFolder >= 0) close(mFolder);
}
}
