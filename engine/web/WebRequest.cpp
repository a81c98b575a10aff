/*
 * Sets requests up, hands them to WebThread and publishes their results. End writes the error
 * before mResult, which wakes those in Wait, and then posts the listener to the main thread. Load
 * looks for a file of the app's own on the calling thread, and only otherwise takes the way of the
 * others and blocks. What Claim has counted for a body stays in sClaimed, shared by all requests,
 * until TakeBody or the destructor gives it back.
 */
#include "engine/web/WebRequest.h"

#include "engine/coding/Escape.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/MainThread.h"
#include "engine/web/OwnFile.h"
#include "engine/web/WebThread.h"

namespace Engine
{
static const auto results = Describe<WebRequest::EResult>("Engine.WebRequest.EResult")
                                .Members<WebRequest::EResult::IN_PROGRESS, WebRequest::EResult::SUCCESS,
                                         WebRequest::EResult::CONNECTION_ERROR, WebRequest::EResult::PROTOCOL_ERROR>();
static const auto description = Describe<WebRequest>("Engine.WebRequest")
                                    .Members<&WebRequest::Cancel>()
                                    .Property<&WebRequest::IsDone>()
                                    .Property<&WebRequest::Result>()
                                    .Property<&WebRequest::Progress>()
                                    .Property<&WebRequest::Address>()
                                    .Property<&WebRequest::Error>()
                                    .Property<&WebRequest::Code>()
                                    .Property<&WebRequest::Text>();

std::atomic<int64_t> WebRequest::sClaimed = 0;

WebRequest::WebRequest(std::string aAddress, Listener aOnDone, int32_t aTimeOut)
    : mAddress(std::move(aAddress)), mTimeOut(std::max(aTimeOut, 0)), mOnDone(std::move(aOnDone))
{
}

std::shared_ptr<WebRequest> WebRequest::Get(std::string aAddress, Listener aOnDone, int32_t aTimeOut,
                                            int32_t aLongestSilence, int64_t aMostBytes)
{
    std::shared_ptr<WebRequest> request(new WebRequest(std::move(aAddress), std::move(aOnDone), aTimeOut));
    request->mLongestSilence = aLongestSilence;
    request->mMostBytes = aMostBytes;
    // Last, for the other thread may begin at once and reads these fields without a lock.
    WebThread::Instance().Take(request);
    return request;
}

std::shared_ptr<WebRequest> WebRequest::Post(std::string aAddress, Bytes aBody, Headers aHeaders, Listener aOnDone,
                                             int32_t aTimeOut)
{
    std::shared_ptr<WebRequest> request(new WebRequest(std::move(aAddress), std::move(aOnDone), aTimeOut));
    // Set even if the body is empty: that it is there at all is what makes this a POST and keeps
    // it from being looked up as a file.
    request->mSent = std::move(aBody);
    request->mHeaders = std::move(aHeaders);
    WebThread::Instance().Take(request);
    return request;
}

int64_t WebRequest::Target::Begun() const
{
    std::error_code error;
    const auto size = std::filesystem::file_size(File, error);
    // Of 1000 bytes wanted, a file of 300 gives 300. One of 1000 or more gives 0, as does a
    // missing one, and the download starts from the first byte.
    return !error && size < uintmax_t(Size) ? int64_t(size) : 0;
}

std::shared_ptr<WebRequest> WebRequest::Download(std::string aAddress, Target aTarget)
{
    std::shared_ptr<WebRequest> request(new WebRequest(std::move(aAddress), {}, 0));
    request->mMostBytes = aTarget.Size;
    // Asked before the target is moved away. A number above 0 makes Transfer ask for the rest
    // only.
    request->mReceived = aTarget.Begun();
    request->mTarget = std::move(aTarget);
    WebThread::Instance().Take(request);
    return request;
}

std::shared_ptr<WebRequest> WebRequest::Load(std::string aAddress)
{
    constexpr int64_t MOST = 256 << 20; // bytes: files of the package may be large
    std::shared_ptr<WebRequest> request(new WebRequest(std::move(aAddress), {}, 0));
    request->mMostBytes = MOST;
    try
    {
        // Nobody else has the request yet and it has no listener, so the result is set directly,
        // without End. Nothing is claimed either, so TakeBody has nothing to give back for it.
        if (auto content = OwnFile::Read(request->mAddress, MOST))
        {
            request->mBody = std::move(*content);
            request->mProgress = 1;
            request->mResult = EResult::SUCCESS;
            return request;
        }
    }
    catch (const std::exception &error)
    {
        request->mError = error.what();
        request->mResult = EResult::CONNECTION_ERROR;
        return request;
    }
    WebThread::Instance().Take(request);
    // Must not run on the web thread, which would then wait for itself.
    request->Wait();
    return request;
}

std::string WebRequest::Escape(std::string_view aPath) { return Engine::Escape(aPath, "/-._~"); }

void WebRequest::Cancel()
{
    // Both this and what End posts touch the listener on the main thread, so it needs no lock.
    mOnDone = {};
    mCancelled = true;
    // A request that still waits in a queue is dropped when the thread wakes; one under way ends
    // when libcurl next calls Watch.
    WebThread::Instance().Wake();
}

Bytes WebRequest::TakeBody()
{
    // The exchange leaves 0, so that the destructor gives nothing back twice.
    sClaimed -= std::exchange(mClaimed, 0);
    return std::exchange(mBody, {});
}

void WebRequest::Claim(size_t aLength)
{
    constexpr int64_t SMALL = 256 << 10; // bytes: comes in any case, or a few large pictures could keep out all else
    const int64_t claimed = mClaimed + int64_t(aLength);
    // Once 128 MB are claimed, an answer may still grow to 256 KiB, and the piece that would take
    // it further throws. As the check looks at what was claimed before, the sum can go somewhat
    // over the limit.
    if (sClaimed >= MOST_TOGETHER && claimed > SMALL)
        throw std::runtime_error("all answers together have too many bytes");
    sClaimed += claimed - std::exchange(mClaimed, claimed);
}

void WebRequest::End(std::shared_ptr<WebRequest> aRequest, EResult aResult, std::string aError)
{
    if (aResult == EResult::SUCCESS) aRequest->mProgress = 1;
    aRequest->mError = std::move(aError);
    // After the error, code and body: whoever sees a result may read them at once.
    aRequest->mResult = aResult;
    aRequest->mResult.notify_all();
    // Also without a listener: the request may be the last to hold things that belong to the main thread.
    MainThread::Post(
        [request = std::move(aRequest)]
        {
            // Taken out of the request, so that what the listener holds goes away here, even if
            // somebody keeps the request.
            const Listener listener = std::exchange(request->mOnDone, {});
            Guard([&] { return "what follows the request for " + request->mAddress; }, [&] { listener(*request); });
        });
}
}
