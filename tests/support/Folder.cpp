#include "support/Folder.h"

#include <cerrno>
#include <cstdlib>
#include <system_error>

Folder::Folder()
{
    std::string path = std::filesystem::temp_directory_path() / "vesper-test-XXXXXX";
    if (!mkdtemp(path.data())) throw std::system_error(errno, std::generic_category(), path);
    mPath = path;
}

Folder::~Folder() { std::filesystem::remove_all(mPath); }

std::string Source(const std::string &aPath) { return SOURCES "/" + aPath; }
