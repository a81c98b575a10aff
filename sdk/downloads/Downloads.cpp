#include "Downloads.h"

#include "engine/coding/Escape.h"

#include <algorithm>
#include <utility>

struct Downloads::Download
{
    explicit Download(Request aRequest) : Asked(std::move(aRequest)), File(Asked.Draft) {}

    Request Asked;
    Draft File;
    bool IsOpen = false, IsComplete = false, IsOver = false;
    bool IsResumed = false; // some of it is of an earlier run

    std::string Host;
    std::set<std::string> FailedHosts; // since the last byte that was new
    EDownload Fault = EDownload::ADDRESS_UNKNOWN;
    int64_t Most = 0; // bytes that it had at its best
    int64_t Before = 0;
    Clock::time_point Since = Clock::now();

    std::atomic<bool> IsFinished = false;
    EDownload Result = EDownload::DONE;
    std::jthread Finishing;
};

namespace
{
/// It may be a path, with letters that mean something else in an address, or nothing.
std::string Escaped(const std::string &aUri) { return Engine::Escape(aUri, "!$%&'()*+,-./:;=?@[]_~"); }
}

Downloads::Downloads() = default;

Downloads::~Downloads()
{
    if (mThread.joinable()) mThread.join();
}

void Downloads::End()
{
    mStop.request_stop();
    Wake();
    if (mThread.get_id() != std::this_thread::get_id()) return delete this;
    mIsAlone = true;
    mThread.detach();
}

void Downloads::SetOnFatal(Listener aListener)
{
    const std::lock_guard lock(mMutex);
    mOnFatal = std::move(aListener);
}

void Downloads::SetTimeOut(uint32_t aSeconds)
{
    const std::lock_guard lock(mMutex);
    mLimits.TimeOut = aSeconds;
}

void Downloads::SetMostConnections(uint32_t aCount)
{
    const std::lock_guard lock(mMutex);
    mMostConnections = std::max(aCount, 1u);
}

void Downloads::SetMaxSpeed(uint32_t aSpeed)
{
    const std::lock_guard lock(mMutex);
    mLimits.MaxSpeed = aSpeed;
}

void Downloads::SetMinSpeed(uint32_t aSpeed, uint32_t aSeconds)
{
    const std::lock_guard lock(mMutex);
    mLimits.MinSpeed = aSpeed;
    mLimits.MinSpeedTime = aSeconds;
}

bool Downloads::Start()
{
    if (mThread.joinable()) return true;
    try
    {
        const std::lock_guard lock(mMutex);
        mConnections.emplace();
    }
    catch (const Engine::MissingEntry &)
    {
        return false;
    }
    mThread = std::thread(
        [this]
        {
            Run();
            if (mIsAlone) delete this;
        });
    return true;
}

void Downloads::Take(Request aRequest, uint32_t aPriority)
{
    {
        const std::lock_guard lock(mMutex);
        mWaiting.emplace(aPriority, std::move(aRequest));
    }
    Wake();
}

bool Downloads::SetPriority(const std::string &aUri, uint32_t aPriority)
{
    const std::lock_guard lock(mMutex);
    const auto found = std::ranges::find_if(mWaiting, [&](const auto &aOne) { return aOne.second.Uri == aUri; });
    if (found == mWaiting.end()) return false;
    auto node = mWaiting.extract(found);
    node.key() = aPriority;
    mWaiting.insert(std::move(node));
    return true;
}

void Downloads::SetDownloading(bool aIsDownloading)
{
    mIsDownloading = aIsDownloading;
    Wake();
}

float Downloads::Progress(const std::string &aUri)
{
    const std::lock_guard lock(mMutex);
    const auto found = mProgress.find(aUri);
    return found == mProgress.end() ? 0 : found->second;
}

void Downloads::Wake()
{
    const std::lock_guard lock(mMutex);
    if (mConnections) mConnections->Wake();
}

void Downloads::Run()
{
    pthread_setname_np(pthread_self(), "downloads");
    try
    {
        while (!mStop.stop_requested())
        {
            if (!mConnections->Advance([this](CURL *aHandle, CURLcode aCode) { EndTransfer(aHandle, aCode); }))
                throw std::runtime_error("connections can't be served any more");
            EndFinished();
            Connect();
            NoteProgress();
            Wait();
        }
    }
    catch (const std::exception &)
    {
        std::unique_lock lock(mMutex);
        const Listener listener = mOnFatal;
        lock.unlock();
        if (listener && !mStop.stop_requested()) listener();
    }
}

void Downloads::Connect()
{
    std::unique_lock lock(mMutex);
    const Transfer::Limits limits = mLimits;
    const size_t most = mMostConnections;
    lock.unlock();

    if (!mIsDownloading)
        for (const Download &download : mDownloads) Disconnect(download);
    else
        while (mTransfers.size() < most && ConnectNext(2 * most, limits))
        {
        }
}

bool Downloads::ConnectNext(size_t aMostFiles, const Transfer::Limits &aLimits)
{
    for (Download &download : mDownloads)
    {
        if (!download.IsOpen && !download.IsOver) Open(download);
        if (Connect(download, aLimits)) return true;
    }
    return (mDownloads.size() < aMostFiles && TakeNext()) || Divide();
}

bool Downloads::Connect(Download &aDownload, const Transfer::Limits &aLimits)
{
    if (!aDownload.IsOpen || aDownload.IsOver || aDownload.IsComplete) return false;
    const std::vector<Draft::Part> &parts = aDownload.File.Parts();
    const auto isLoading = [&](size_t aPart)
    {
        return std::ranges::any_of(mTransfers,
                                   [&](const auto &aOne)
                                   {
                                       const Transfer &transfer = *aOne.second;
                                       return &transfer.File() == &aDownload.File && transfer.Part() == aPart &&
                                              !transfer.IsOutdated();
                                   });
    };
    size_t part = 0;
    while (part < parts.size() && (!parts[part].IsMissing() || isLoading(part))) ++part;
    if (part == parts.size()) return false;

    if (aDownload.Host.empty() || aDownload.FailedHosts.contains(aDownload.Host))
    {
        const std::string host = mHosts.Pick(aDownload.FailedHosts);
        if (host.empty())
        {
            Tell(aDownload, aDownload.Fault);
            return true;
        }
        aDownload.Host = host;
    }
    const std::string &uri = aDownload.Asked.Uri;
    const std::string address = aDownload.Host + (uri.starts_with('/') ? "" : "/") + Escaped(uri);
    auto transfer = std::make_unique<Transfer>(*mConnections, aDownload.File, part, address, aLimits, mReceived);
    mConnections->Begin(transfer->Handle());
    mTransfers.emplace(transfer->Handle(), std::move(transfer));
    return true;
}

Downloads::Download &Downloads::Of(const Transfer &aTransfer)
{
    return *std::ranges::find_if(mDownloads, [&](const Download &aOne) { return &aOne.File == &aTransfer.File(); });
}

bool Downloads::TakeNext()
{
    const std::lock_guard lock(mMutex);
    if (mWaiting.empty()) return false;
    mDownloads.emplace_back(std::move(mWaiting.extract(mWaiting.begin()).mapped()));
    return true;
}

bool Downloads::Divide()
{
    constexpr int64_t WORTHWHILE = 4 << 20; // bytes
    const Transfer *longest = nullptr;
    for (const auto &[handle, transfer] : mTransfers)
        if (!longest || transfer->Divisible() > longest->Divisible()) longest = transfer.get();
    if (!longest || longest->Divisible() < WORTHWHILE) return false;
    Download &download = Of(*longest);
    try
    {
        return download.File.Divide(longest->Part());
    }
    catch (const std::system_error &error)
    {
        Tell(download, FaultOf(error));
        return true;
    }
}

void Downloads::Open(Download &aDownload)
{
    try
    {
        const Draft::EState state = aDownload.File.Open(aDownload.Asked.File);
        if (state == Draft::EState::DONE) Tell(aDownload, EDownload::DONE);
        aDownload.IsOpen = state == Draft::EState::OPEN;
        aDownload.Before = aDownload.Most = aDownload.File.Received();
        aDownload.IsResumed = aDownload.Before > 0;
    }
    catch (const std::system_error &error)
    {
        Tell(aDownload, FaultOf(error));
    }
}

void Downloads::Disconnect(const Download &aDownload)
{
    std::erase_if(mTransfers, [&](const auto &aOne) { return &aOne.second->File() == &aDownload.File; });
}

void Downloads::EndTransfer(CURL *aHandle, CURLcode aCode)
{
    const auto node = mTransfers.extract(aHandle);
    Transfer &transfer = *node.mapped();
    Download &download = Of(transfer);
    const EDownload result = transfer.End(aCode);
    if (result == EDownload::DISK_FULL || result == EDownload::NOT_WRITABLE) Tell(download, result);
    else if (transfer.IsOutdated()) return;
    else if (result != EDownload::DONE) Retry(download, result);
    else if (std::ranges::none_of(transfer.File().Parts(), &Draft::Part::IsMissing)) Finish(download);
}

void Downloads::Retry(Download &aDownload, EDownload aFault)
{
    const bool isBetter = aDownload.File.Received() > aDownload.Most;
    aDownload.Most = std::max(aDownload.Most, aDownload.File.Received());
    aDownload.Fault = aFault;
    if (isBetter) return aDownload.FailedHosts.clear();
    aDownload.FailedHosts.insert(aDownload.Host);
    if (aFault != EDownload::NOT_FOUND) mHosts.Avoid(aDownload.Host);
}

void Downloads::Finish(Download &aDownload)
{
    if (std::exchange(aDownload.IsComplete, true)) return; // several parts came to their end at once
    const auto finish = [&aDownload, stop = mStop.get_token()]
    {
        try
        {
            const bool isRight = aDownload.File.IsRight(aDownload.Asked.Checksum, stop);
            if (isRight) aDownload.File.MoveTo(aDownload.Asked.File);
            else aDownload.File.Begin();
            aDownload.Result = isRight ? EDownload::DONE : EDownload::WRONG_CHECKSUM;
        }
        catch (const std::system_error &error)
        {
            aDownload.Result = FaultOf(error);
        }
        aDownload.IsFinished = true;
    };
    constexpr int64_t SHORT = 1 << 20; // bytes that hold nobody up
    if (aDownload.File.Size() <= SHORT) return finish();
    aDownload.Finishing = std::jthread(
        [this, finish]
        {
            finish();
            Wake();
        });
}

void Downloads::EndFinished()
{
    for (Download &download : mDownloads)
    {
        if (!download.IsFinished) continue;
        download.IsFinished = download.IsComplete = false;
        if (download.Finishing.joinable()) download.Finishing.join();
        if (download.Result != EDownload::WRONG_CHECKSUM) Tell(download, download.Result);
        else if (!std::exchange(download.IsResumed, false)) Retry(download, download.Result);
    }
    mDownloads.remove_if([](const Download &aOne) { return aOne.IsOver; });
}

void Downloads::Tell(Download &aDownload, EDownload aResult)
{
    Disconnect(aDownload);
    aDownload.IsOver = true;
    if (mStop.stop_requested()) return;
    {
        const std::lock_guard lock(mMutex);
        mProgress[aDownload.Asked.Uri] = aResult == EDownload::DONE;
    }
    const auto time = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - aDownload.Since);
    const std::string report = "code=" + std::to_string(int32_t(aResult)) + "&ms=" + std::to_string(time.count()) +
                               "&bytes=" + std::to_string(aDownload.File.Received() - aDownload.Before) +
                               "&host=" + aDownload.Host + "&uri=" + Escaped(aDownload.Asked.Uri);
    aDownload.File.Leave(); // whoever hears of it may want its folder to be empty
    aDownload.Asked.OnEnd(aResult, report);
}

void Downloads::NoteProgress()
{
    const std::lock_guard lock(mMutex);
    for (const Download &download : mDownloads)
        if (download.IsOpen && !download.IsOver && !download.IsComplete) // then another thread has the file
            mProgress[download.Asked.Uri] = float(double(download.File.Received()) / double(download.File.Size()));
}

void Downloads::Wait()
{
    constexpr std::chrono::milliseconds SHORTEST_PAUSE{10}, COUNTING{500};
    constexpr int SOON = 100, LATE = 60'000; // in ms; news ends it
    std::unique_lock lock(mMutex);
    const uint32_t maxSpeed = mLimits.MaxSpeed;
    const auto now = Clock::now();
    mCounted += mReceived;
    if (maxSpeed)
        mPausesUntil = std::max(mPausesUntil, now) + std::chrono::duration_cast<Clock::duration>(
                                                         std::chrono::duration<double>(double(mReceived) / maxSpeed));
    else mPausesUntil = now;
    mReceived = 0;
    if (now - mCountedSince > COUNTING)
    {
        const double seconds = std::chrono::duration<double>(now - mCountedSince).count();
        mSpeed = int32_t(std::min<double>(double(mCounted) / seconds, INT32_MAX));
        mCounted = 0;
        mCountedSince = now;
    }
    if (mPausesUntil > now + SHORTEST_PAUSE)
    {
        mPause.wait_until(lock, mStop.get_token(), mPausesUntil, [] { return false; });
        return;
    }
    lock.unlock();
    const bool isIdle = (mDownloads.empty() || !mIsDownloading) && mSpeed == 0;
    const bool hasNews =
        std::ranges::any_of(mDownloads, [](const Download &aOne) { return aOne.IsFinished || aOne.IsOver; });
    mConnections->Wait(hasNews ? 0 : isIdle ? LATE : SOON);
}
