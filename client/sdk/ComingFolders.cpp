/*
 * Makes the missing folders on the way to a file and removes them again if they stay empty.
 * MakeFor counts in `made` how many files need each folder, and End counts down and removes at
 * zero. Each new folder is also noted in a file, from which EndOld clears up after a run that was
 * killed. EndOld has to run before the first MakeFor, or it would remove empty folders still in
 * use, and their notes.
 */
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
namespace fs = std::filesystem;

/// Names those that were made, for the next start.
static const Quillmark::Framework::OwnPlace notes(".coming");

/// For how many files each was made.
static std::map<std::string, int32_t> made;

static void Note(const std::string &aFolder)
{
    // From the data folder on, which may be elsewhere after an update of the app.
    const std::string data = Folders::Persistent / "", folder = fs::absolute(aFolder).lexically_normal();
    // With the data folder "/d/files/", "/d/files/a/b" is noted as "a/b" and a zero byte, 4 bytes
    // in all. A folder elsewhere is noted whole.
    const size_t begin = folder.starts_with(data) ? data.size() : 0;
    std::ofstream(notes.Path(), std::ios::app)
        .write(folder.c_str() + begin, std::streamsize(folder.size() + 1 - begin));
}

void ComingFolders::MakeFor(const std::string &aFile)
{
    constexpr int32_t MOST = 100; // each takes longer than the one before
    if (std::ranges::count(aFile, '/') > MOST) return;
    // Begins at 1 to pass over the root's slash: "/a/b/c.txt" gives "/a", then "/a/b".
    for (size_t end = aFile.find('/', 1); end != aFile.npos; end = aFile.find('/', end + 1))
    {
        const std::string folder = aFile.substr(0, end);
        const bool isMade = made.contains(folder);
        // A folder that was there before is neither counted nor noted, so End never removes it.
        if (!isMade && access(folder.c_str(), F_OK) == 0) continue;
        // Noted before it is made: if the app is killed in between, the note names a folder that
        // isn't there, which does no harm. The other way round, a folder could be left without a
        // note.
        if (!isMade) Note(folder);
        // For a folder in `made`, failing is normal, as it mostly exists already. For a new one
        // the way ends here, and the outer ones made so far wait for End.
        if (mkdir(folder.c_str(), 0777) != 0 && !isMade) return;
        ++made[folder];
        mMade.push_back(folder);
    }
}

void ComingFolders::End()
{
    // Also keeps an object that made nothing from deleting the notes of an earlier run before
    // EndOld has read them.
    if (mMade.empty()) return;
    // Inner folders go first, since rmdir only removes empty ones. For the same reason a folder
    // into which a file has come stays.
    for (const std::string &folder : mMade | std::views::reverse)
    {
        if (--made[folder] > 0) continue;
        rmdir(folder.c_str());
        made.erase(folder);
    }
    mMade.clear();
    if (made.empty()) unlink(notes.Path().c_str());
}

void ComingFolders::EndOld()
{
    std::vector<std::string> folders;
    std::ifstream names(notes.Path());
    // A last name without its zero byte was cut off while being written, and is left out.
    for (std::string name; std::getline(names, name, '\0') && !names.eof();) folders.push_back(name);
    // An absolute name replaces the data folder in this join, so folders noted whole are found
    // too.
    for (const std::string &folder : folders | std::views::reverse) rmdir((Folders::Persistent / folder).c_str());
    unlink(notes.Path().c_str());
}
