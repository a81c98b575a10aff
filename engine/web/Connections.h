#pragma once

#include "engine/web/Curl.h"

#include <algorithm>
#include <chrono>
#include <csignal>
#include <map>
#include <memory>
#include <strings.h>
#include <utility>

namespace Engine
{
/// Requests that libcurl carries out side by side, on one thread. The client uses it, and so do the libraries beside
/// it.
class Connections
{
    struct Close
    {
        void operator()(CURL *aRequest) const
        {
            Owner->mWatched.erase(aRequest);
            curl_multi_remove_handle(Owner->mMulti, aRequest);
            curl_easy_cleanup(aRequest);
        }
        const Connections *Owner;
    };

public:
    /// Given up when nobody holds it any more.
    using Request = std::unique_ptr<CURL, Close>;

    /// Throws `MissingEntry` if libcurl isn't there.
    Connections()
    {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        mMulti = curl_multi_init();
    }
    /// After all of its requests.
    ~Connections()
    {
        curl_multi_cleanup(mMulti);
        curl_global_cleanup();
    }
    Connections(const Connections &) = delete;

    /// It is given up if it doesn't connect in so many seconds, or if nothing comes for as long; 0 for curl's own. What
    /// comes stays as the server has packed it.
    Request Open(const std::string &aAddress, long aLongestSilence) const
    {
        constexpr long MOST_REDIRECTS = 20;
        CURL *request = curl_easy_init();
        curl_easy_setopt(request, CURLOPT_URL, aAddress.c_str());
        curl_easy_setopt(request, CURLOPT_PROTOCOLS_STR, "http,https");
        const bool isSecret = strncasecmp(aAddress.c_str(), "https:", 6) == 0; // a redirect must not change that
        curl_easy_setopt(request, CURLOPT_REDIR_PROTOCOLS_STR, isSecret ? "https" : "http,https");
        curl_easy_setopt(request, CURLOPT_MAXREDIRS, MOST_REDIRECTS);
        curl_easy_setopt(request, CURLOPT_CONNECTTIMEOUT, aLongestSilence);
        curl_easy_setopt(request, CURLOPT_LOW_SPEED_TIME, aLongestSilence);
        curl_easy_setopt(request, CURLOPT_LOW_SPEED_LIMIT, 1L);
        curl_easy_setopt(request, CURLOPT_HTTP_CONTENT_DECODING, 0L); // or a few KB could keep it busy for minutes
        curl_easy_setopt(request, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(request, CURLOPT_QUICK_EXIT, 1L); // a slow look-up of a name holds nobody up
        if (aLongestSilence > 0) mWatched[request].Longest = std::chrono::seconds(aLongestSilence);
        return Request(request, {this});
    }
    void Begin(CURL *aRequest) const { curl_multi_add_handle(mMulti, aRequest); }

    /// Goes on with all, and calls `aOnEnd(CURL *, CURLcode)` for each that has ended, which has to let go of it. False
    /// if none can go on.
    template <class F>
    bool Advance(F &&aOnEnd) const
    {
        [[maybe_unused]] thread_local const bool isSafe = IgnoreHangUps();
        int count;
        if (curl_multi_perform(mMulti, &count) != CURLM_OK) return false;
        while (const CURLMsg *message = curl_multi_info_read(mMulti, &count))
            if (message->msg == CURLMSG_DONE) aOnEnd(message->easy_handle, CURLcode(message->data.result));
        NoteSilence();
        while (CURL *silent = FindSilent()) aOnEnd(silent, CURLE_OPERATION_TIMEDOUT);
        return true;
    }
    /// Until there is news, or so many milliseconds.
    void Wait(int aLongest) const { curl_multi_poll(mMulti, nullptr, 0, aLongest, nullptr); }
    /// Ends a wait. From any thread.
    void Wake() const { curl_multi_wakeup(mMulti); }

private:
    using Clock = std::chrono::steady_clock;
    struct Watched
    {
        curl_off_t Received = 0;
        Clock::duration Silence{}, Longest{};
    };

    /// Of servers that have begun to answer. curl goes by the mean speed of the last seconds, and would notice them
    /// that much later.
    void NoteSilence() const
    {
        constexpr Clock::duration LONGEST_LOOK = std::chrono::seconds(1); // a phone that slept can't know what has come
        const auto now = Clock::now(), before = std::exchange(mLastLook, now);
        for (auto &[request, watched] : mWatched)
        {
            curl_off_t received = 0;
            curl_easy_getinfo(request, CURLINFO_SIZE_DOWNLOAD_T, &received);
            const bool isSilent = received > 0 && received == std::exchange(watched.Received, received);
            watched.Silence = isSilent ? watched.Silence + std::min(now - before, LONGEST_LOOK) : Clock::duration();
        }
    }

    CURL *FindSilent() const
    {
        const auto found =
            std::ranges::find_if(mWatched, [](const auto &aOne) { return aOne.second.Silence >= aOne.second.Longest; });
        return found == mWatched.end() ? nullptr : found->first;
    }

    /// A server that hangs up must not end the program.
    static bool IgnoreHangUps()
    {
        sigset_t signals;
        sigemptyset(&signals);
        sigaddset(&signals, SIGPIPE);
        return pthread_sigmask(SIG_BLOCK, &signals, nullptr) == 0;
    }

    CURLM *mMulti;
    mutable std::map<CURL *, Watched> mWatched;
    mutable Clock::time_point mLastLook = Clock::now();
};
}
