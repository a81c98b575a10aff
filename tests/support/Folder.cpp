#include "tests/support/Folder.h"

#include <cerrno>
#include <cstdlib>
#include <mutex>
#include <system_error>
#include <unistd.h>
#include <vector>

namespace
{
/// Where a test ends its process, nothing goes with a scope; and at its end a client writes what it knows once more.
struct Remains
{
    ~Remains()
    {
        std::error_code ignored;
        if (getpid() != Process) return; // a copy, which a death test has made: the folders aren't its own
        for (const std::filesystem::path &folder : Folders) std::filesystem::remove_all(folder, ignored);
    }

    void Add(const std::filesystem::path &aFolder)
    {
        const std::lock_guard lock(Mutex);
        Folders.push_back(aFolder);
    }

    const pid_t Process = getpid();
    std::mutex Mutex;
    std::vector<std::filesystem::path> Folders;
} remains; // made before `main` begins, so it goes after all that is to happen at the exit
}

Folder::Folder()
{
    std::string path = std::filesystem::temp_directory_path() / "vesper-test-XXXXXX";
    if (!mkdtemp(path.data())) throw std::system_error(errno, std::generic_category(), path);
    mPath = path;
    remains.Add(mPath);
}

Folder::~Folder() { std::filesystem::remove_all(mPath); }

std::string Source(const std::string &aPath) { return SOURCES "/" + aPath; }
