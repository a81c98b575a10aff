#pragma once

#include "Hosts.h"
#include "Transfer.h"

#include <atomic>
#include <functional>
#include <list>
#include <map>
#include <optional>
#include <thread>
#include <unordered_map>

/// Loads files from servers, over several connections, on a thread of its own. What breaks off goes on where it was,
/// from another server if need be, and in the next run of the program too:
///
///   auto *downloads = new Downloads;
///   downloads->AddHost("https://cdn.example.org/game", 10, 1);
///   downloads->Start();
///   downloads->Take({.Uri = "/a.bin", .Draft = "/cache/a.bin", .File = "/data/a.bin", .OnEnd = ...}, 0);
///   downloads->End();
class Downloads
{
public:
    struct Request
    {
        std::string Uri;         // behind a host's address
        std::string Draft, File; // where it lies until it is complete, and from then on
        std::string Checksum;    // MD5 in hexadecimal digits; empty if nobody knows it
        /// Told once, on the thread of the downloads; the report tells how long it took and where it came from.
        std::function<void(EDownload aResult, const std::string &aReport)> OnEnd;
    };
    using Listener = std::function<void()>;

    Downloads();
    /// Gives up what is under way, and tells nothing any more. Listeners may call it too.
    void End();

    void AddHost(std::string aPrefix, int32_t aSpeed, int32_t aPrice)
    {
        mHosts.Add(std::move(aPrefix), aSpeed, aPrice);
    }
    /// Told if no file can be loaded any more.
    void SetOnFatal(Listener aListener);

    /// Limits; 0 is none. Times are in seconds, speeds in bytes a second.
    void SetMaxSpeed(uint32_t aSpeed); // of all together, at once
    /// The others are for what begins from now on.
    void SetTimeOut(uint32_t aSeconds); // without a sign of life
    void SetMostConnections(uint32_t aCount);
    void SetMinSpeed(uint32_t aSpeed, uint32_t aSeconds); // a slower host is given up

    /// False if it can't.
    bool Start();
    /// Those of a higher priority come first. They wait for `Start`.
    void Take(Request aRequest, uint32_t aPriority);
    /// False if none of that name waits.
    bool SetPriority(const std::string &aUri, uint32_t aPriority);

    /// Halts, or goes on.
    void SetDownloading(bool aIsDownloading);
    bool IsDownloading() const { return mIsDownloading; }
    /// Bytes a second.
    int32_t Speed() const { return mPace.Speed(); }
    /// How much of a file is there, from 0 to 1.
    float Progress(const std::string &aUri);

private:
    using Clock = std::chrono::steady_clock;
    enum class EState
    {
        WAITING, // while somebody else loads the same draft
        LOADING,
        FINISHING, // being checked and put in its place, perhaps by another thread
        OVER
    };
    struct Download;

    ~Downloads();
    void Wake();

    // On its thread:
    void Run();
    /// Opens as many connections as there may be.
    void Connect();
    /// To a part that nobody loads, to the next file, or to the half of a long part. False if there is nothing to do.
    bool ConnectNext(size_t aMostFiles, const Transfer::Limits &aLimits);
    bool Connect(Download &aDownload, const Transfer::Limits &aLimits);
    void Connect(Download &aDownload, size_t aPart, int64_t aFrom, const Transfer::Limits &aLimits);
    Download &Of(const Transfer &aTransfer);
    /// Whether a file that waits comes before those of that priority.
    bool IsUrgent(uint32_t aOther);
    bool TakeNext();
    /// Ends a connection that can go on later, for a file that is more urgent. False if there is none.
    bool GiveWay();
    bool Divide(const Transfer::Limits &aLimits);
    void Open(Download &aDownload);
    void Disconnect(const Download &aDownload);
    /// Goes on with those that were too fast.
    void GoOn();
    /// Every answer, and what takes its place, ends here.
    void EndTransfer(CURL *aHandle, CURLcode aCode);
    /// Decides whether the host is asked again.
    void Retry(Download &aDownload, EDownload aFault);
    void Finish(Download &aDownload);
    void EndFinished();
    void Tell(Download &aDownload, EDownload aResult);
    void NoteProgress();
    /// Until there is news, or the limit of speed allows more.
    void Wait();

    Hosts mHosts;
    std::atomic<bool> mIsDownloading = true;

    std::mutex mMutex; // of the next ones
    Transfer::Limits mLimits;
    uint32_t mMostConnections = 4;
    std::multimap<uint32_t, Request, std::greater<>> mWaiting; // by priority
    std::unordered_map<std::string, float> mProgress;          // by URI
    Listener mOnFatal;
    std::optional<Engine::Connections> mConnections; // goes after all that have one

    // Belong to its thread.
    std::list<Download> mDownloads;
    std::unordered_map<CURL *, std::unique_ptr<Transfer>> mTransfers;
    Pace mPace;

    std::stop_source mStop;
    bool mIsAlone = false; // ended by a listener: goes with its thread
    std::thread mThread;
};
