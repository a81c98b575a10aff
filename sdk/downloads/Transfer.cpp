#include "Transfer.h"

#include "engine/web/Answer.h"

#include <cinttypes>
#include <cstdio>

namespace
{
constexpr long LOCAL = 0, WHOLE = 200, PART = 206, NOT_FOUND = 404, GONE = 410, NO_SUCH_PART = 416; // answers

EDownload FaultOf(CURLcode aCode)
{
    switch (aCode)
    {
    case CURLE_URL_MALFORMAT:
    case CURLE_UNSUPPORTED_PROTOCOL:
    case CURLE_COULDNT_RESOLVE_HOST: return EDownload::ADDRESS_UNKNOWN;
    case CURLE_OPERATION_TIMEDOUT: return EDownload::TIMED_OUT;
    case CURLE_FILE_COULDNT_READ_FILE: return EDownload::NOT_FOUND;
    default: return EDownload::NO_CONNECTION;
    }
}
}

Transfer::Transfer(const Engine::Connections &aConnections, Draft &aDraft, size_t aPart, int64_t aFrom,
                   const std::string &aAddress, const Limits &aLimits, Pace &aPace)
    : mDraft(aDraft), mFrom(aFrom), mPace(aPace), mWantsPart(!aDraft.Version().empty()),
      mFile(aAddress.substr(0, aAddress.find('?'))), mHandle(aConnections.Open(aAddress, aLimits.TimeOut))
{
    constexpr long PIECE = 512 << 10; // bytes
    const auto [at, end, isLoading] = mDraft.Parts()[aPart];
    if (!isLoading) Hold(aPart);
    const auto set = [this](CURLoption aOption, auto aValue) { Engine::curl_easy_setopt(Handle(), aOption, aValue); };
    set(CURLOPT_PROTOCOLS_STR, "http,https,file");
    set(CURLOPT_FOLLOWLOCATION, 1L);
    if (aLimits.MinSpeed)
    {
        set(CURLOPT_LOW_SPEED_LIMIT, long(aLimits.MinSpeed));
        set(CURLOPT_LOW_SPEED_TIME, long(aLimits.MinSpeedTime));
    }
    set(CURLOPT_BUFFERSIZE, PIECE);
    set(CURLOPT_WRITEFUNCTION, &Transfer::TakeBody);
    set(CURLOPT_WRITEDATA, this);
    if (!mWantsPart) return;
    // Of a file that has changed meanwhile, the server gives the whole.
    mHeaders.reset(Engine::curl_slist_append(nullptr, ("If-Range: " + mDraft.Version()).c_str()));
    set(CURLOPT_HTTPHEADER, mHeaders.get());
    set(CURLOPT_RANGE, (std::to_string(mFrom) + "-" + std::to_string(end - 1)).c_str());
}

void Transfer::Hold(std::optional<size_t> aPart)
{
    if (mPart) mDraft.SetLoading(*mPart, false);
    mPart = aPart;
    if (mPart) mDraft.SetLoading(*mPart, true);
}

std::string Transfer::Version() const
{
    const Engine::Answer answer(Handle());
    const std::string tag = answer.Header("ETag");
    return tag.empty() || tag.starts_with("W/") ? answer.Header("Last-Modified") : tag; // weak ones tell too little
}

int64_t Transfer::Divisible() const
{
    if (!mGivesParts || !mPart || mDraft.Version().empty() || mDraft.IsWhole()) return 0;
    const Draft::Part &part = mDraft.Parts()[*mPart];
    return part.End - part.At;
}

CURLcode Transfer::GoOn()
{
    mPausedSince.reset();
    return Engine::curl_easy_pause(Handle(), CURLPAUSE_CONT);
}

size_t Transfer::TakeBody(const char *aPiece, size_t, size_t aLength, Transfer *aTransfer)
{
    return aTransfer->Take({aPiece, aLength});
}

size_t Transfer::Take(std::string_view aBytes)
{
    try
    {
        if (!mHasBegun && !Begin()) return 0;
        if (!mPace.Allows() && Engine::Answer(Handle()).Status() != LOCAL)
        {
            mPausedSince = Clock::now();
            return CURL_WRITEFUNC_PAUSE;
        }
        mPace.Count(std::ssize(aBytes));
        const size_t written = mDraft.Write(*mPart, aBytes);
        mReceived += int64_t(written);
        return written;
    }
    catch (const std::system_error &error)
    {
        mFault = FaultOf(error);
        return 0;
    }
}

bool Transfer::Begin()
{
    const Engine::Answer answer(Handle());
    const long status = answer.Status();
    const std::string version = Version();
    int64_t first = 0, last = 0, size = -1; // which a host may not tell
    std::sscanf(answer.Header("Content-Range").c_str(), "bytes %" SCNd64 "-%" SCNd64 "/%" SCNd64, &first, &last, &size);
    mHasBegun = true;
    mGivesParts = status == PART || answer.Header("Accept-Ranges").starts_with("bytes");
    const bool isPacked = !answer.Packing(mFile).empty();
    const bool isWhole = status == LOCAL || status == WHOLE || (status == PART && first == 0 && last + 1 == size);
    if (mWantsPart && (status == PART || status == NO_SUCH_PART))
    {
        // Whoever was asked for a part of one version need not repeat its date.
        const bool isSame =
            (version.empty() ? size >= 0 : version == mDraft.Version()) && (size < 0 || size == mDraft.Size());
        mIsMisfit = status != PART || isPacked || !isSame || first != mFrom;
        if (!mIsMisfit && !mPart) Hold(mDraft.Divide(mFrom));
        return !mIsMisfit && mPart;
    }
    if (!isWhole || isPacked)
    {
        mFault = status == NOT_FOUND || status == GONE ? EDownload::NOT_FOUND : EDownload::REFUSED;
        return false;
    }
    mIsMisfit = !IsAlone(); // others have some of it already
    if (mIsMisfit) return false;

    curl_off_t length = -1;
    Engine::curl_easy_getinfo(Handle(), CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    Hold({});
    mDraft.Begin(length < 0 ? Draft::UNKNOWN : length, version);
    Hold(0);
    return true;
}

bool Transfer::IsAlone() const { return mDraft.Connections() == (mPart ? 1 : 0); }

EDownload Transfer::End(CURLcode aCode)
{
    try
    {
        if (aCode == CURLE_OK && !mHasBegun) Begin(); // without a body
        if (mIsMisfit && IsAlone())
        {
            Hold({});
            mDraft.Begin(); // the host is asked for all of it
        }
        else if (aCode == CURLE_OK && mFault == EDownload::DONE) mDraft.End();
    }
    catch (const std::system_error &error)
    {
        mFault = FaultOf(error);
    }
    if (mFault != EDownload::DONE) return mFault;
    return mPart && !mDraft.Parts()[*mPart].IsMissing() ? EDownload::DONE : FaultOf(aCode);
}
