#include "engine/core/FolderLock.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace Engine
{
FolderLock::FolderLock(const std::filesystem::path &aFolder, EKind aKind)
    : mFolder(open(aFolder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)),
      mIsHeld(flock(mFolder, aKind == EKind::ALONE ? LOCK_EX | LOCK_NB : LOCK_SH) == 0 || errno != EWOULDBLOCK)
{
}

FolderLock::~FolderLock()
{
    if (mFolder >= 0) close(mFolder);
}
}
