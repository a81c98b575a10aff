#include "Transfer.h"

#include <algorithm>

namespace
{
EDownload FaultOf(CURLcode aCode, long aStatus)
{
    switch (aCode)
    {
    case CURLE_URL_MALFORMAT:
    case CURLE_UNSUPPORTED_PROTOCOL:
    case CURLE_COULDNT_RESOLVE_HOST: return EDownload::ADDRESS_UNKNOWN;
    case CURLE_OPERATION_TIMEDOUT: return EDownload::TIMED_OUT;
    case CURLE_FILE_COULDNT_READ_FILE: return EDownload::NOT_FOUND;
    case CURLE_HTTP_RETURNED_ERROR: return aStatus == 404 || aStatus == 410 ? EDownload::NOT_FOUND : EDownload::REFUSED;
    default: return EDownload::NO_CONNECTION;
    }
}
}

Transfer::Transfer(const Engine::Connections &aConnections, Draft &aDraft, size_t aPart, const std::string &aAddress,
                   const Limits &aLimits, int64_t &aReceived)
    : mDraft(aDraft), mPart(aPart), mAt(aDraft.Parts()[aPart].At), mEdition(aDraft.Edition()), mReceived(aReceived),
      mHandle(aConnections.Open(aAddress, aLimits.TimeOut))
{
    constexpr uint32_t LEAST_PIECE = 16 << 10, PIECE = 512 << 10, PIECES_A_SECOND = 50;
    const uint32_t piece = aLimits.MaxSpeed / PIECES_A_SECOND;
    const auto set = [this](CURLoption aOption, auto aValue) { Engine::curl_easy_setopt(Handle(), aOption, aValue); };
    set(CURLOPT_PROTOCOLS_STR, "http,https,file");
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_FAILONERROR, 1L); // an error's page is no file
    if (aLimits.MinSpeed)
    {
        set(CURLOPT_LOW_SPEED_LIMIT, long(aLimits.MinSpeed));
        set(CURLOPT_LOW_SPEED_TIME, long(aLimits.MinSpeedTime));
    }
    set(CURLOPT_BUFFERSIZE, long(piece ? std::clamp(piece, LEAST_PIECE, PIECE) : PIECE));
    set(CURLOPT_WRITEFUNCTION, &Transfer::TakeBody);
    set(CURLOPT_WRITEDATA, this);
    if (mDraft.Version().empty()) return;
    // Of a file that has changed meanwhile, the server gives the whole.
    mHeaders.reset(Engine::curl_slist_append(nullptr, ("If-Range: " + mDraft.Version()).c_str()));
    set(CURLOPT_HTTPHEADER, mHeaders.get());
    const std::string range = std::to_string(mAt) + "-" + std::to_string(mDraft.Parts()[mPart].End - 1);
    set(CURLOPT_RANGE, range.c_str());
}

long Transfer::Status() const
{
    long status = 0;
    Engine::curl_easy_getinfo(Handle(), CURLINFO_RESPONSE_CODE, &status);
    return status;
}

std::string Transfer::Header(const char *aName) const
{
    constexpr int OF_THE_LAST_ANSWER = -1; // of those that redirects bring
    curl_header *header = nullptr;
    const bool isThere =
        Engine::curl_easy_header(Handle(), aName, 0, CURLH_HEADER, OF_THE_LAST_ANSWER, &header) == CURLHE_OK;
    return isThere ? header->value : "";
}

int64_t Transfer::Divisible() const
{
    if (!mGivesParts || IsOutdated() || mDraft.Version().empty()) return 0;
    const Draft::Part &part = mDraft.Parts()[mPart];
    return part.End - part.At;
}

size_t Transfer::TakeBody(const char *aPiece, size_t, size_t aLength, Transfer *aTransfer)
{
    Draft &draft = aTransfer->mDraft;
    try
    {
        if (aTransfer->IsOutdated() || (!aTransfer->mHasBegun && !aTransfer->Begin())) return 0;
        aTransfer->mReceived += int64_t(aLength);
        const size_t written = draft.Write(aTransfer->mPart, {aPiece, aLength});
        aTransfer->mAt += int64_t(written);
        return written;
    }
    catch (const std::system_error &error)
    {
        aTransfer->mFault = FaultOf(error);
        return 0;
    }
}

std::string Transfer::Version() const
{
    const std::string tag = Header("ETag");
    return tag.empty() || tag.starts_with("W/") ? Header("Last-Modified") : tag; // weak ones tell too little
}

bool Transfer::Begin()
{
    constexpr long PARTIAL = 206;
    mHasBegun = true;
    mGivesParts = Status() == PARTIAL || Header("Accept-Ranges") == "bytes";
    if (Status() == PARTIAL && !mDraft.Version().empty())
    {
        const std::string range = Header("Content-Range");
        if (range.starts_with("bytes " + std::to_string(mAt) + "-") &&
            range.ends_with("/" + std::to_string(mDraft.Size())) && Version() == mDraft.Version())
            return true;
        mDraft.Begin(); // the server gives parts of a file that has changed
        return false;
    }

    curl_off_t size = -1;
    Engine::curl_easy_getinfo(Handle(), CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &size);
    mDraft.Begin(size < 0 ? Draft::UNKNOWN : size, Version());
    mEdition = mDraft.Edition();
    mPart = 0;
    mAt = 0;
    return true;
}

EDownload Transfer::End(CURLcode aCode)
{
    constexpr long NO_SUCH_PART = 416;
    try
    {
        if (!IsOutdated() && Status() == NO_SUCH_PART) mDraft.Begin();
        if (!IsOutdated() && aCode == CURLE_OK && !mHasBegun) Begin(); // an empty file
        if (!IsOutdated() && aCode == CURLE_OK) mDraft.End();
    }
    catch (const std::system_error &error)
    {
        mFault = FaultOf(error);
    }
    if (mFault != EDownload::DONE) return mFault;
    if (!IsOutdated() && !mDraft.Parts()[mPart].IsMissing()) return EDownload::DONE;
    return FaultOf(aCode, Status());
}
