#include "Downloads.h"

#include "engine/coding/Escape.h"

#include <algorithm>
#include <utility>

struct Downloads::Download
{
    Download(Request aRequest, uint32_t aPriority) : Asked(std::move(aRequest)), Priority(aPriority), File(Asked.Draft)
    {
    }

    Request Asked;
    uint32_t Priority;
    Draft File;
    EState State = EState::WAITING;
    bool IsResumed = false; // some of it is of an earlier run

    std::string Host;
    std::set<std::string> FailedHosts; // since the last byte that was new
    EDownload Fault = EDownload::ADDRESS_UNKNOWN;
    int64_t Answers = 0; // also those that never came
    int64_t Most = 0;    // bytes that it had at its best
    int64_t Before = 0;
    Clock::time_point Since = Clock::now();

    std::atomic<bool> IsFinished = false;
    EDownload Result = EDownload::DONE;
    std::jthread Finishing;
};

namespace
{
constexpr int64_t WORTHWHILE = 16 << 10; // bytes that a request should bring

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
            GoOn();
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

    mPace.Advance(limits.MaxSpeed);
    if (!mIsDownloading)
        for (const Download &download : mDownloads) Disconnect(download);
    else
        while ((mTransfers.size() < most || GiveWay()) && ConnectNext(2 * most, limits))
        {
        }
}

bool Downloads::ConnectNext(size_t aMostFiles, const Transfer::Limits &aLimits)
{
    if (!mDownloads.empty() && IsUrgent(mDownloads.back().Priority)) TakeNext();
    for (Download &download : mDownloads)
    {
        if (download.State == EState::WAITING) Open(download);
        if (Connect(download, aLimits)) return true;
    }
    return (mDownloads.size() < aMostFiles && TakeNext()) || Divide(aLimits);
}

bool Downloads::Connect(Download &aDownload, const Transfer::Limits &aLimits)
{
    if (aDownload.State != EState::LOADING) return false;
    const std::optional<size_t> part = aDownload.File.NextPart();
    if (part) Connect(aDownload, *part, aDownload.File.Parts()[*part].At, aLimits);
    return part.has_value();
}

void Downloads::Connect(Download &aDownload, size_t aPart, int64_t aFrom, const Transfer::Limits &aLimits)
{
    if (aDownload.Host.empty() || aDownload.FailedHosts.contains(aDownload.Host))
    {
        const std::string host = mHosts.Pick(aDownload.FailedHosts);
        if (host.empty()) return Tell(aDownload, aDownload.Fault);
        aDownload.Host = host;
    }
    const std::string &uri = aDownload.Asked.Uri;
    const std::string address = aDownload.Host + (uri.starts_with('/') ? "" : "/") + Escaped(uri);
    auto transfer = std::make_unique<Transfer>(*mConnections, aDownload.File, aPart, aFrom, address, aLimits, mPace);
    mConnections->Begin(transfer->Handle());
    mTransfers.emplace(transfer->Handle(), std::move(transfer));
}

Downloads::Download &Downloads::Of(const Transfer &aTransfer)
{
    return *std::ranges::find_if(mDownloads, [&](const Download &aOne) { return &aOne.File == &aTransfer.File(); });
}

bool Downloads::IsUrgent(uint32_t aOther)
{
    const std::lock_guard lock(mMutex);
    return !mWaiting.empty() && mWaiting.begin()->first > aOther;
}

bool Downloads::TakeNext()
{
    const std::lock_guard lock(mMutex);
    if (mWaiting.empty()) return false;
    auto next = mWaiting.extract(mWaiting.begin());
    const auto isLess = [&](const Download &aOne) { return aOne.Priority < next.key(); };
    mDownloads.emplace(std::ranges::find_if(mDownloads, isLess), std::move(next.mapped()), next.key());
    return true;
}

bool Downloads::GiveWay()
{
    const auto priority = [this](const auto &aOne)
    { return aOne.second->Divisible() > 0 ? Of(*aOne.second).Priority : UINT32_MAX; };
    const auto least = std::ranges::min_element(mTransfers, {}, priority);
    if (least == mTransfers.end() || !IsUrgent(priority(*least))) return false;
    mTransfers.erase(least);
    return true;
}

bool Downloads::Divide(const Transfer::Limits &aLimits)
{
    constexpr int64_t LONG = 4 << 20; // bytes that are worth another connection
    const auto isWaiting = [](const auto &aOne) { return !aOne.second->Part(); };
    if (std::ranges::any_of(mTransfers, isWaiting)) return false; // first see whether the last one was of use
    const auto length = [](const auto &aOne)
    { return aOne.second->File().IsDivisible() ? aOne.second->Divisible() : 0; };
    const auto longest = std::ranges::max_element(mTransfers, {}, length);
    if (longest == mTransfers.end() || length(*longest) < LONG) return false;
    const Transfer &transfer = *longest->second;
    const Draft::Part &part = transfer.File().Parts()[*transfer.Part()];
    Connect(Of(transfer), *transfer.Part(), part.At + (part.End - part.At) / 2, aLimits);
    return true;
}

void Downloads::Open(Download &aDownload)
{
    try
    {
        const Draft::EState state = aDownload.File.Open(aDownload.Asked.File);
        if (state == Draft::EState::DONE) Tell(aDownload, EDownload::DONE);
        if (state != Draft::EState::OPEN) return;
        aDownload.State = EState::LOADING;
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

void Downloads::GoOn()
{
    const auto since = [](const auto &aOne) { return aOne.second->PausedSince().value_or(Clock::time_point::max()); };
    for (const auto &[handle, transfer] : mTransfers)
        if (transfer->PausedSince()) mConnections->Excuse(handle);
    while (mPace.Allows())
    {
        const auto next = std::ranges::min_element(mTransfers, {}, since);
        if (next == mTransfers.end() || !next->second->PausedSince()) return;
        const CURLcode code = next->second->GoOn();
        if (code != CURLE_OK) EndTransfer(next->first, code);
    }
}

void Downloads::EndTransfer(CURL *aHandle, CURLcode aCode)
{
    std::unique_ptr<Transfer> transfer = std::move(mTransfers.extract(aHandle).mapped());
    Download &download = Of(*transfer);
    Draft &file = download.File;
    const EDownload result = transfer->End(aCode);
    const bool isMisfit = transfer->IsMisfit(), isVain = transfer->Received() < WORTHWHILE;
    transfer.reset();
    ++download.Answers;

    if (result == EDownload::DISK_FULL || result == EDownload::NOT_WRITABLE) Tell(download, result);
    else if (!file.IsMissing()) Finish(download);
    else if (result == EDownload::DONE) return; // the other parts are still to come
    else if (file.Connections() == 0 && !isMisfit) Retry(download, result);
    else if (file.Connections() > 0 && isVain) file.KeepWhole();
}

void Downloads::Retry(Download &aDownload, EDownload aFault)
{
    constexpr int64_t FREE = 20; // answers that need not be worthwhile
    const int64_t received = aDownload.File.Received();
    const bool isBetter = received > aDownload.Most && aDownload.Answers < FREE + received / WORTHWHILE;
    aDownload.Most = std::max(aDownload.Most, received);
    aDownload.Fault = aFault;
    if (isBetter) return aDownload.FailedHosts.clear();
    aDownload.FailedHosts.insert(aDownload.Host);
    if (aFault != EDownload::NOT_FOUND) mHosts.Avoid(aDownload.Host);
}

void Downloads::Finish(Download &aDownload)
{
    Disconnect(aDownload); // some may still bring what another part has
    aDownload.State = EState::FINISHING;
    const auto finish = [&aDownload, stop = mStop.get_token()]
    {
        try
        {
            const bool isRight = aDownload.File.IsRight(aDownload.Asked.Checksum, stop);
            if (isRight) aDownload.File.MoveTo(aDownload.Asked.File);
            else if (!stop.stop_requested()) aDownload.File.Begin();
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
        if (!download.IsFinished.exchange(false)) continue;
        if (download.Finishing.joinable()) download.Finishing.join();
        download.State = EState::LOADING;
        if (download.Result != EDownload::WRONG_CHECKSUM) Tell(download, download.Result);
        else if (!std::exchange(download.IsResumed, false)) Retry(download, download.Result);
    }
    mDownloads.remove_if([](const Download &aOne) { return aOne.State == EState::OVER; });
}

void Downloads::Tell(Download &aDownload, EDownload aResult)
{
    Disconnect(aDownload);
    aDownload.State = EState::OVER;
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
        if (download.State == EState::LOADING)
            mProgress[download.Asked.Uri] = float(double(download.File.Received()) / double(download.File.Size()));
}

void Downloads::Wait()
{
    constexpr int NONE = 0, SHORT = 20, SOON = 100, LATE = 60'000; // in ms; news ends it
    const bool isIdle = (mDownloads.empty() || !mIsDownloading) && Speed() == 0;
    const auto hasNews = [](const Download &aOne) { return aOne.IsFinished || aOne.State == EState::OVER; };
    const auto isPaused = [](const auto &aOne) { return aOne.second->PausedSince().has_value(); };
    if (std::ranges::any_of(mDownloads, hasNews)) mConnections->Wait(NONE);
    else if (std::ranges::any_of(mTransfers, isPaused)) mConnections->Wait(SHORT);
    else mConnections->Wait(isIdle ? LATE : SOON);
}
