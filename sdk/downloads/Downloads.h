#pragma once

#include "Hosts.h"
#include "Transfer.h"

#include <condition_variable>
#include <functional>
#include <set>
#include <thread>
#include <unordered_map>
#include <vector>

/// Loads files from servers, several at a time. What breaks off goes on where it was, in the next run of the program
/// too:
///
///   Downloads downloads;
///   downloads.Servers.Add("https://cdn.example.org/game", 10, 1);
///   downloads.Start();
///   downloads.Take({.Uri = "/a.bin", .Draft = "/cache/a.bin", .File = "/data/a.bin", .OnEnd = ...});
class Downloads
{
public:
    struct Request
    {
        std::string Uri;         // behind a host's address
        std::string Draft, File; // where it lies until it is complete, and from then on
        std::string Checksum;    // MD5 in hexadecimal digits; empty if nobody knows it
        uint32_t Priority = 0;   // higher ones come first
        /// Told once, on a thread of the downloads; the report tells how long it took and where it came from.
        std::function<void(EDownload aResult, const std::string &aReport)> OnEnd;

        std::string Host{}; // that was asked last, and
        int64_t Size = 0;   // the bytes that have come, for the report

        /// It comes first.
        bool operator<(const Request &aOther) const { return Priority > aOther.Priority; }
    };

    /// Gives up what is under way, and tells nothing any more.
    ~Downloads() { mEnd.request_stop(); }

    Hosts Servers;
    Limits Limit;

    void Start();
    /// Only so many files come at once.
    void SetMost(uint32_t aCount);
    /// They wait for `Start`.
    void Take(Request aRequest);
    /// False if none of that name waits.
    bool SetPriority(const std::string &aUri, uint32_t aPriority);
    /// Halts, or goes on.
    void SetDownloading(bool aIsDownloading);
    bool IsDownloading() const { return mIsDownloading; }
    /// How much of a file is there, from 0 to 1.
    float Progress(const std::string &aUri);

private:
    void Work(const Engine::Connections &aConnections);
    /// False if it is to go on later.
    bool Serve(Request &aRequest, const Engine::Connections &aConnections);
    /// Gives what has become of it; nothing if it is to go on later. What the disk refuses throws `std::system_error`.
    std::optional<EDownload> Load(Request &aRequest, const Engine::Connections &aConnections);
    /// Also notes how much of it is there.
    bool MayGoOn(const Request &aRequest, const Draft &aDraft, float aProgress);

    std::mutex mMutex; // of the next ones
    std::condition_variable_any mNews;
    std::atomic<bool> mIsDownloading = true;
    uint32_t mMost = 4, mLoading = 0;
    std::multiset<Request> mWaiting;
    std::unordered_map<std::string, float> mProgress; // by URI

    std::stop_source mEnd;
    std::vector<std::jthread> mThreads; // end before all that they use
};
