#pragma once

#include "client/update/UpdateFiles.h"
#include "engine/scene/Routine.h"
#include "engine/web/WebRequest.h"

namespace Quillmark::Game
{
/// One update's way from the content server into the client's folder. What has come of a file is never fetched again,
/// whenever the client was ended.
class UpdateRun
{
public:
    /// Begins an update that has these files to bring. Installs those that an earlier update has left.
    Engine::Routine Begin(SingleAssets aMissing);
    /// Fetches the missing files from below that address. What doesn't come is logged and stays missing, as all does
    /// once the server is silent.
    Engine::Routine StartDownload(std::string aUpdateUrl);
    /// Installs the fetched files. Those that are not what the list says are logged, and missing again.
    Engine::Routine StartCheck();

    const SingleAssets &Missing() const { return mToUpdate; }
    /// The names of the missing files, for log lines.
    std::string MissingNames() const;

    // How far it is, in bytes and in files.
    int64_t DownloadSize() const { return mDownloadSize; }
    int64_t DownloadedSize() const { return mDownloadedSize + mDownloadingSize; }
    int32_t VerifyCount() const { return mVerifyCount; }
    int32_t TotalCount() const { return mTotalCount; }

private:
    /// A file that is fetched just now.
    struct Fetch
    {
        SingleAssets::iterator File;
        std::shared_ptr<Engine::WebRequest> Request;
    };
    Fetch Begin(const std::string &aUpdateUrl, SingleAssets::iterator aFile);
    void End(const Fetch &aFetch);

    /// Empties `mDownloaded`. Gives what went wrong with each file that is missing again.
    Engine::Routine Install(std::map<std::string, std::string> &aFaults);

    SingleAssets mToUpdate, mDownloaded; // still to fetch; fetched, and not installed yet
    int64_t mDownloadSize = 0, mDownloadedSize = 0, mDownloadingSize = 0; // bytes: in all, here, and on their way
    int32_t mVerifyCount = 0, mTotalCount = 0, mFailures = 0; // files: installed, all, failed in this attempt
    bool mWasSilent = false;                                  // the server, in the last attempt
};
}
