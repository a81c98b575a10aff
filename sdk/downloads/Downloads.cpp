/*
 * Runs a queue of downloads on a growing set of threads, each with its own connections. A thread
 * takes the first request, and loads it into a draft from one host after another until the file is
 * complete and in its place, or no host helps any more. A request that is halted or gives way
 * returns to the queue, and its draft lets it continue. The mutex guards the queue, the counts and
 * the progress, but is released while a file loads and while its end is told.
 */
#include "Downloads.h"

#include "engine/coding/Escape.h"

#include <algorithm>
#include <sstream>
#include <system_error>
#include <utility>

namespace
{
/// It may be a path, with letters that mean something else in an address, or nothing.
std::string Escaped(const std::string &aUri) { return Engine::Escape(aUri, "!$%&'()*+,-./:;=?@[]_~"); }

EDownload FaultOf(const std::error_code &aDisk)
{
    const bool isFull = aDisk == std::errc::no_space_on_device || aDisk == std::errc::file_too_large;
    return isFull ? EDownload::DISK_FULL : EDownload::NOT_WRITABLE;
}
}

void Downloads::Start()
{
    const std::lock_guard lock(mMutex);
    // The first connection is made at once, and not on its thread, as it loads libcurl: whatever the caller has the
    // program do at its end from now on comes before libcurl's own end. Each keeps files open, so others wait for work.
    while (mThreads.size() < std::clamp<size_t>(mWaiting.size() + mLoading, 1, mMost))
        mThreads.emplace_back([this, own = std::make_unique<Engine::Connections>()] { Work(*own); });
    mNews.notify_all();
}

void Downloads::SetMost(uint32_t aCount)
{
    constexpr uint32_t MOST = 50; // threads
    std::unique_lock lock(mMutex);
    mMost = std::clamp(aCount, 1u, MOST);
    lock.unlock();
    if (!mThreads.empty()) Start();
}

void Downloads::Take(Request aRequest)
{
    std::unique_lock lock(mMutex);
    mWaiting.insert(std::move(aRequest));
    lock.unlock();
    if (!mThreads.empty()) Start();
}

bool Downloads::SetPriority(const std::string &aUri, uint32_t aPriority)
{
    const std::lock_guard lock(mMutex);
    const auto request = std::ranges::find(mWaiting, aUri, &Request::Uri);
    if (request == mWaiting.end()) return false;
    // The set is sorted by priority, so the request has to leave it for the change. It comes back
    // behind those of equal priority.
    auto node = mWaiting.extract(request);
    node.value().Priority = aPriority;
    mWaiting.insert(std::move(node));
    return true;
}

void Downloads::SetDownloading(bool aIsDownloading)
{
    const std::lock_guard lock(mMutex);
    mIsDownloading = aIsDownloading;
    mNews.notify_all();
}

float Downloads::Progress(const std::string &aUri)
{
    const std::lock_guard lock(mMutex);
    return mProgress[aUri];
}

void Downloads::Work(const Engine::Connections &aConnections)
{
    pthread_setname_np(pthread_self(), "downloads");
    // Ending the downloads has to interrupt a thread that waits for its connections too, not only
    // one that waits for work.
    const std::stop_callback wake(mEnd.get_token(), [&] { aConnections.Wake(); });
    const auto mayTake = [this] { return mIsDownloading && !mWaiting.empty() && mLoading < mMost; };
    std::unique_lock lock(mMutex);
    // The wait also gives true if the end has come while there is work, hence the second check.
    while (mNews.wait(lock, mEnd.get_token(), mayTake) && !mEnd.stop_requested())
    {
        auto next = mWaiting.extract(mWaiting.begin());
        ++mLoading;
        lock.unlock();
        const bool isOver = Serve(next.value(), aConnections);
        lock.lock();
        --mLoading;
        // In front of those with equal priority, where a new request would go behind them.
        if (!isOver) mWaiting.insert(mWaiting.lower_bound(next.value()), std::move(next)); // others haven't begun
    }
}

bool Downloads::Serve(Request &aRequest, const Engine::Connections &aConnections)
{
    using std::chrono::steady_clock, std::chrono::milliseconds;
    const auto begin = steady_clock::now();
    std::optional<EDownload> result;
    try
    {
        result = Load(aRequest, aConnections);
    }
    catch (const std::system_error &error)
    {
        result = FaultOf(error.code());
    }
    // At the end of the downloads even a finished result isn't told, as the listener may be gone.
    if (!result || mEnd.stop_requested()) return false;
    std::ostringstream report;
    report << "code=" << int32_t(*result) << "&ms=" << (steady_clock::now() - begin) / milliseconds(1)
           << "&bytes=" << aRequest.Size << "&host=" << aRequest.Host << "&uri=" << Escaped(aRequest.Uri);
    std::unique_lock lock(mMutex);
    mProgress[aRequest.Uri] = result == EDownload::DONE;
    lock.unlock();
    // Without the lock, so that the listener may take further requests or ask for progress.
    aRequest.OnEnd(*result, report.str());
    return true;
}

std::optional<EDownload> Downloads::Load(Request &aRequest, const Engine::Connections &aConnections)
{
    constexpr int MOMENT = 100;              // ms
    constexpr int64_t WORTHWHILE = 16 << 10; // bytes that a connection should bring
    const std::string path = (aRequest.Uri.starts_with('/') ? "" : "/") + Escaped(aRequest.Uri);
    Draft draft(aRequest.Draft);
    const auto watch = [&](float aProgress) { return MayGoOn(aRequest, draft, aProgress); };
    for (; !draft.Open(); aConnections.Wait(MOMENT)) // somebody else is loading it
        if (!watch(0)) return {};

    // This stays the result if there are no hosts, as the loop doesn't run then.
    EDownload last = EDownload::ADDRESS_UNKNOWN;
    const std::vector<std::string> hosts = Servers.InOrder();
    int64_t most = draft.Size();
    // `vain` counts attempts in a row that brought too little; as many of them as there are hosts
    // end the loop.
    for (size_t at = 0, vain = 0; vain < hosts.size();)
    {
        aRequest.Host = hosts[at % hosts.size()];
        const auto result = Transfer(aConnections, aRequest.Host + path, Limit, watch, draft);
        if (!result) return {};
        last = *result;
        aRequest.Size = draft.Size();
        if (last == EDownload::DONE)
        {
            if (draft.IsRight(aRequest.Checksum))
            {
                draft.MoveTo(aRequest.File);
                return last;
            }
            last = EDownload::WRONG_CHECKSUM;
            // The next attempt begins anew, but `most` remains: loading the same wrong file again
            // is no gain, so this can't go on forever.
            draft.Forget();
        }
        // From 50000 bytes, a connection has to reach 66384 for the same host to be asked again
        // and all hosts to get another chance.
        if (draft.Size() >= most + WORTHWHILE)
        {
            most = draft.Size();
            vain = 0;
            continue;
        }
        // A host that lacks the file has answered, so it is not avoided for other files.
        if (last != EDownload::NOT_FOUND) Servers.Avoid(aRequest.Host);
        ++at;
        ++vain;
    }
    return last;
}

bool Downloads::MayGoOn(const Request &aRequest, const Draft &aDraft, float aProgress)
{
    const std::lock_guard lock(mMutex);
    // Zero leaves the noted progress alone, such as while waiting for a draft.
    if (aProgress > 0) mProgress[aRequest.Uri] = aProgress;
    // `mLoading` includes this request. With 4 of 4 loading, one of priority 2 is in the way of a
    // waiting 5, but not of another 2.
    const bool isInTheWay = mLoading >= mMost && !mWaiting.empty() && *mWaiting.begin() < aRequest;
    const bool isToGiveWay = isInTheWay && !aDraft.Version().empty(); // or it would have to begin anew
    return mIsDownloading && !isToGiveWay && !mEnd.stop_requested();
}
