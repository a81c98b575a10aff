#include "client/sdk/ComingFolders.h"

#include "client/core/OwnPlace.h"
#include "engine/core/Folders.h"

#include <algorithm>
#include <fstream>
#include <map>
#include <ranges>
#include <sys/stat.h>
#include <unistd.h>

using Engine::Folders;

/// Names those that were made, for the next start.
static const Quillmark::Framework::OwnPlace notes(".coming");

/// For how many files each was made.
static std::map<std::string, int32_t> made;

/// From the data folder on, which may be elsewhere after an update of the app.
static std::string_view Noted(std::string_view aFolder)
{
    const std::string data = Folders::Persistent / "";
    return aFolder.substr(aFolder.starts_with(data) ? data.size() : 0);
}

void ComingFolders::MakeFor(const std::string &aFile)
{
    constexpr int32_t MOST = 100; // each takes longer than the one before
    if (std::ranges::count(aFile, '/') > MOST) return;
    std::ofstream note;
    for (size_t end = aFile.find('/', 1); end != aFile.npos; end = aFile.find('/', end + 1))
    {
        const std::string folder = aFile.substr(0, end);
        const bool isMade = made.contains(folder);
        if (!isMade)
        {
            if (access(folder.c_str(), F_OK) == 0) continue;
            if (!note.is_open()) note.open(notes.Path(), std::ios::app);
            note << Noted(folder) << '\0' << std::flush;
        }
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
    if (!mMade.empty() && made.empty()) unlink(notes.Path().c_str());
    mMade.clear();
}

void ComingFolders::EndOld()
{
    std::vector<std::string> folders;
    std::ifstream note(notes.Path());
    for (std::string folder; std::getline(note, folder, '\0');) folders.push_back(folder);
    for (const std::string &folder : folders | std::views::reverse) rmdir((Folders::Persistent / folder).c_str());
    unlink(notes.Path().c_str());
}
