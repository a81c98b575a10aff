#include "client/sdk/ComingFolders.h"

#include "client/core/OwnPlace.h"
#include "engine/core/Folders.h"

#include <algorithm>
#include <fcntl.h>
#include <fstream>
#include <map>
#include <ranges>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

using Engine::Folders;
namespace fs = std::filesystem;

/// Names those that were made, for the next start.
static const Quillmark::Framework::OwnPlace notes(".coming");
/// Open and locked as long as there are some: another client may start meanwhile.
static int note = -1;

/// For how many files each was made.
static std::map<std::string, int32_t> made;

static void Note(const std::string &aFolder)
{
    if (note < 0)
    {
        note = open(notes.Path().c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0644);
        flock(note, LOCK_SH);
    }
    // From the data folder on, which may be elsewhere after an update of the app.
    const std::string data = Folders::Persistent / "", folder = fs::absolute(aFolder).lexically_normal();
    const size_t begin = folder.starts_with(data) ? data.size() : 0;
    [[maybe_unused]] const auto written = write(note, folder.c_str() + begin, folder.size() + 1 - begin);
}

void ComingFolders::MakeFor(const std::string &aFile)
{
    constexpr int32_t MOST = 100; // each takes longer than the one before
    if (std::ranges::count(aFile, '/') > MOST) return;
    for (size_t end = aFile.find('/', 1); end != aFile.npos; end = aFile.find('/', end + 1))
    {
        const std::string folder = aFile.substr(0, end);
        const bool isMade = made.contains(folder);
        if (!isMade && access(folder.c_str(), F_OK) == 0) continue;
        if (!isMade) Note(folder);
        if (mkdir(folder.c_str(), 0777) != 0 && !isMade) return;
        ++made[folder];
        mMade.push_back(folder);
    }
}

void ComingFolders::End()
{
    for (const std::string &folder : mMade | std::views::reverse)
    {
        if (--made[folder] > 0) continue;
        rmdir(folder.c_str());
        made.erase(folder);
    }
    mMade.clear();
    if (note < 0 || !made.empty()) return;
    if (flock(note, LOCK_EX | LOCK_NB) == 0) unlink(notes.Path().c_str());
    close(std::exchange(note, -1));
}

void ComingFolders::EndOld()
{
    const int old = open(notes.Path().c_str(), O_RDONLY | O_CLOEXEC);
    if (old < 0) return;
    if (flock(old, LOCK_EX | LOCK_NB) == 0)
    {
        std::vector<std::string> folders;
        std::ifstream names(notes.Path());
        for (std::string name; std::getline(names, name, '\0') && !names.eof();) folders.push_back(name);
        for (const std::string &folder : folders | std::views::reverse) rmdir((Folders::Persistent / folder).c_str());
        unlink(notes.Path().c_str());
    }
    close(old);
}
