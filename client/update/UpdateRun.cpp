#include "client/update/UpdateRun.h"

#include "client/core/Log.h"
#include "client/files/FileUtils.h"
#include "engine/core/Console.h"
#include "engine/core/Task.h"
#include "engine/core/Time.h"

#include <algorithm>

using namespace Engine;
using Quillmark::Framework::FileUtils;
using Quillmark::Framework::Log;

namespace Quillmark::Game
{
/// How many files are looked at between two frames: a game may have tens of thousands.
static constexpr int32_t FILES_A_FRAME = 500;

static WebRequest::Target TargetOf(const SingleAssets::value_type &aFile)
{
    return {UpdateFiles::FetchedPath(aFile.first, aFile.second), aFile.second.size};
}

Routine UpdateRun::Begin(SingleAssets aMissing)
{
    mToUpdate = std::move(aMissing);
    mTotalCount = int32_t(mToUpdate.size());
    int32_t seen = 0;
    for (auto next = mToUpdate.begin(); next != mToUpdate.end();)
    {
        if (++seen % FILES_A_FRAME == 0) co_await NextFrame();
        const auto file = next++;
        file->second.path = UpdateFiles::FindCopy(file->first, file->second);
        if (!file->second.path.empty()) mDownloaded.insert(mToUpdate.extract(file));
    }
    std::map<std::string, std::string> ignored; // a faulty copy is another version's, or was cut off: it is fetched
    co_await Install(ignored);
    int64_t size = 0, begun = 0;
    for (const auto &file : mToUpdate)
    {
        size += file.second.size;
        begun += TargetOf(file).Begun();
        if (++seen % FILES_A_FRAME == 0) co_await NextFrame();
    }
    mDownloadSize = size;
    mDownloadedSize = begun;
}

Routine UpdateRun::StartDownload(std::string aUpdateUrl)
{
    Console::Info("StartDownload");
    mFailures = 0;
    constexpr double LONGEST_SILENCE = 15, LONGEST_LOOK = 1; // seconds; a phone that slept can't know what has come
    constexpr int64_t LEAST = 16 << 10; // bytes in that time: what has come stays, and another server may be faster
    std::vector<Fetch> fetches;
    auto next = mToUpdate.begin();
    const auto end = [this](const Fetch &aFetch)
    {
        if (!aFetch.Request->IsDone()) return false;
        End(aFetch);
        return true;
    };
    // By https, bytes come in pieces of 16 KB: on a slow line, the first ones of ten files take longer than that.
    size_t atOnce = std::exchange(mWasSilent, false) ? 1 : FILES_A_FRAME;
    int64_t heard = mDownloadedSize;
    for (double silence = 0, last = Time::Real();;)
    {
        while (fetches.size() < atOnce && next != mToUpdate.end()) fetches.push_back(Begin(aUpdateUrl, next++));
        const bool hasEnded = std::erase_if(fetches, end) > 0;
        mDownloadingSize = 0;
        for (const Fetch &fetch : fetches) mDownloadingSize += fetch.Request->Received();
        if (fetches.empty() && next == mToUpdate.end()) co_return;

        // Of all together: on a slow line, some wait long for their turn.
        const double now = Time::Real(), passed = std::min(now - std::exchange(last, now), LONGEST_LOOK);
        const bool isHeard = hasEnded || std::abs(DownloadedSize() - heard) >= LEAST;
        if (isHeard)
        {
            heard = DownloadedSize();
            ++atOnce;
        }
        silence = isHeard ? 0 : silence + passed;
        if (silence > LONGEST_SILENCE)
        {
            silence = 0;
            mWasSilent = true;
            Log::Fatal("the content server gives next to nothing: " + aUpdateUrl);
            for (const Fetch &fetch : fetches) fetch.Request->Cancel();
            next = mToUpdate.end();
        }
        co_await NextFrame();
    }
}

UpdateRun::Fetch UpdateRun::Begin(const std::string &aUpdateUrl, SingleAssets::iterator aFile)
{
    const std::string address = aUpdateUrl + WebRequest::Escape(aFile->first);
    const WebRequest::Target target = TargetOf(*aFile);
    Console::Info("downloadImp -- url " + address);
    FileUtils::EnsureDir(target.File);
    mDownloadedSize -= target.Begun();
    return {aFile, WebRequest::Download(address, target)};
}

void UpdateRun::End(const Fetch &aFetch)
{
    auto &[name, asset] = *aFetch.File;
    const std::string &address = aFetch.Request->Address(), &error = aFetch.Request->Error();
    if (!error.empty())
    {
        constexpr int32_t MOST_LINES = 100; // each is also sent to the platform; the attempt's last line names all
        mDownloadedSize += TargetOf(*aFetch.File).Begun();
        if (mFailures++ >= MOST_LINES) return;
        return Log::Fatal("to retry " + name + ", url=" + address + ", size=" + std::to_string(asset.size) +
                          ", error=" + error);
    }
    Console::Info("downloadImp -- url " + address + " Success!!!!!!!!!!!!!!");
    asset.path = UpdateFiles::FetchedPath(name, asset);
    mDownloadedSize += asset.size;
    mDownloaded.insert(mToUpdate.extract(aFetch.File));
}

Routine UpdateRun::StartCheck()
{
    std::map<std::string, std::string> faults;
    co_await Install(faults);
    for (const auto &[name, fault] : faults)
    {
        const SingleAsset &asset = mToUpdate[name];
        Log::Fatal("verify failed path=" + asset.path + " error=" + fault);
        mDownloadedSize -= asset.size;
        std::error_code ignored; // it is fetched anew all the same
        std::filesystem::remove(asset.path, ignored);
    }
}

Routine UpdateRun::Install(std::map<std::string, std::string> &aFaults)
{
    std::map<std::string, std::unique_ptr<Task<std::string>>> checks; // beside the main thread: they read every byte
    for (const auto &[name, asset] : mDownloaded)
    {
        const auto check = [asset] { return FileUtils::CheckFileIntegrity(asset.path, asset.size, asset.hash); };
        checks.emplace(name, std::make_unique<Task<std::string>>(check));
    }
    for (const auto &[name, check] : checks)
    {
        while (!check->IsDone()) co_await NextFrame();
        auto file = mDownloaded.extract(name);
        std::string fault = check->Result();
        if (fault.empty()) fault = UpdateFiles::Install(name, file.mapped());
        if (fault.empty())
        {
            if (++mVerifyCount % FILES_A_FRAME == 0) co_await NextFrame();
            continue;
        }
        aFaults[name] = fault;
        mToUpdate.insert(std::move(file));
    }
}

std::string UpdateRun::MissingNames() const
{
    std::string names;
    for (const auto &[name, asset] : mToUpdate) names += name + ";";
    return names;
}
}
