#pragma once

#include <filesystem>

namespace Engine
{
/// Keeps the folder for this program alone, until it ends, in whatever way. One that is just ending is waited for;
/// false if another one goes on using it. Where a disk knows no locks, nobody is in the way.
bool LockFolder(const std::filesystem::path &aFolder);
}
