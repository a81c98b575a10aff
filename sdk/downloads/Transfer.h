#pragma once

#include "Draft.h"
#include "EDownload.h"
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
        uint32_t MaxSpeed = 0;
    };

    /// Adds the bytes that come to `aReceived`.
    Transfer(const Engine::Connections &aConnections, Draft &aDraft, size_t aPart, const std::string &aAddress,
             const Limits &aLimits, int64_t &aReceived);

    CURL *Handle() const { return mHandle.get(); }
    const Draft &File() const { return mDraft; }
    size_t Part() const { return mPart; }
    /// Bytes still to come that another connection could take a part of.
    int64_t Divisible() const;

    /// Why the part is not there: `DONE` if it is.
    EDownload End(CURLcode aCode);
    /// The file has begun anew since, or the part is another's now: what still comes belongs nowhere.
    bool IsOutdated() const { return mEdition != mDraft.Edition() || mDraft.Parts()[mPart].At != mAt; }

private:
    static size_t TakeBody(const char *aPiece, size_t, size_t aLength, Transfer *aTransfer);
    /// The first bytes are here: are they those that the part needs?
    bool Begin();
    long Status() const;
    std::string Header(const char *aName) const;
    std::string Version() const;

    Draft &mDraft;
    size_t mPart;
    int64_t mAt; // where in the file the next byte belongs
    int32_t mEdition;
    int64_t &mReceived;
    bool mHasBegun = false, mGivesParts = false;
    EDownload mFault = EDownload::DONE; // of the disk

    std::unique_ptr<curl_slist, void (*)(curl_slist *)> mHeaders{nullptr, Engine::curl_slist_free_all};
    Engine::Connections::Request mHandle;
};
