#pragma once

#include <string>
#include <vector>

/// The folders for files that are to come, since a publisher's library need not make any. Those into which nothing has
/// come go again: the game may want to call a file so. Main thread only.
class ComingFolders
{
public:
    ComingFolders() = default;
    ComingFolders(ComingFolders &&) = default;
    ~ComingFolders() { End(); }

    /// Where that fails, the library can't write there, and says so.
    void MakeFor(const std::string &aFile);
    /// The files have come, or they won't.
    void End();
    /// Ends what a run has left that was killed.
    static void EndOld();

private:
    std::vector<std::string> mMade; // for these files or others, inner ones behind those around them
};
