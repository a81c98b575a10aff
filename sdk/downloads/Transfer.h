#pragma once

#include "Draft.h"
#include "EDownload.h"
#include "Pace.h"
#include "engine/web/Connections.h"

/// One connection, which loads a part of a file from a host.
class Transfer
{
public:
    struct Limits
    {
        uint32_t TimeOut = 0; // in seconds, as the next but one
        uint32_t MinSpeed = 0;
        uint32_t MinSpeedTime = 0;
        uint32_t MaxSpeed = 0; // of all together
    };

    /// Loads the part from there on. In the midst of it, another goes on with it until the host gives the rest.
    Transfer(const Engine::Connections &aConnections, Draft &aDraft, size_t aPart, int64_t aFrom,
             const std::string &aAddress, const Limits &aLimits, Pace &aPace);
    ~Transfer() { Hold({}); }

    CURL *Handle() const { return mHandle.get(); }
    const Draft &File() const { return mDraft; }
    /// None as long as it is another's.
    std::optional<size_t> Part() const { return mPart; }
    int64_t Received() const { return mReceived; }
    /// Bytes still to come that could also come later, or by another connection.
    int64_t Divisible() const;

    using Clock = std::chrono::steady_clock;
    /// Since when it waits because all together are too fast, or none.
    std::optional<Clock::time_point> PausedSince() const { return mPausedSince; }
    /// Otherwise it is at its end.
    CURLcode GoOn();

    /// Why the part is not there: `DONE` if it is.
    EDownload End(CURLcode aCode);
    /// The host has no such part of the file, but may give all of it.
    bool IsMisfit() const { return mIsMisfit; }

private:
    static size_t TakeBody(const char *aPiece, size_t, size_t aLength, Transfer *aTransfer);
    size_t Take(std::string_view aBytes);
    /// An answer begins: does it bring what the part needs?
    bool Begin();
    void Hold(std::optional<size_t> aPart);
    bool IsAlone() const;
    std::string Version() const;

    Draft &mDraft;
    std::optional<size_t> mPart;
    const int64_t mFrom;
    Pace &mPace;
    const bool mWantsPart;   // and not the whole file
    const std::string mFile; // its address without a query
    bool mHasBegun = false, mGivesParts = false, mIsMisfit = false;
    int64_t mReceived = 0;
    std::optional<Clock::time_point> mPausedSince;
    EDownload mFault = EDownload::DONE; // of the disk or the answer

    std::unique_ptr<curl_slist, void (*)(curl_slist *)> mHeaders{nullptr, Engine::curl_slist_free_all};
    Engine::Connections::Request mHandle;
};
