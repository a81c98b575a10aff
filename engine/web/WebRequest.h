#pragma once

#include "engine/core/Delegate.h"
#include "engine/scene/Routine.h"

#include <atomic>
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>

namespace Engine
{
/// A request to a web server. It is under way as soon as it is made, and goes on whether or not somebody keeps it:
///
///   const auto request = WebRequest::Get("https://example.org/news");
///   co_await request;
///   if (request->Result() == WebRequest::EResult::SUCCESS) Show(request->Text());
///
/// `Get` reads files too, by their path or a "file://" address, and those in zip archives: "jar:file://ARCHIVE!/FILE".
/// They have to lie in one of the app's `Folders`.
class WebRequest : public Operation
{
public:
    enum class EResult : int32_t
    {
        IN_PROGRESS,
        SUCCESS,
        CONNECTION_ERROR, // no answer, or not a whole one
        PROTOCOL_ERROR,   // the server answered with an error
    };
    using Headers = std::map<std::string, std::string>;
    /// What an answer may have unless one asks for more, such as a large picture; and all that nobody has taken yet.
    static constexpr int64_t MOST_BYTES = 32 << 20, MOST_TOGETHER = 128 << 20;
    /// Told on the main thread, once, when the request has ended.
    using Listener = Delegate<void(WebRequest &)>;

    /// The time-out is in seconds, 0 for none. So is the longest time in which next to nothing comes, for answers that
    /// may be large; without either it is 100. An answer of more bytes, as sent or unpacked, is given up.
    static std::shared_ptr<WebRequest> Get(std::string aAddress, Listener aOnDone = {}, int32_t aTimeOut = 0,
                                           int32_t aLongestSilence = 0, int64_t aMostBytes = MOST_BYTES);
    static std::shared_ptr<WebRequest> Post(std::string aAddress, Bytes aBody, Headers aHeaders, Listener aOnDone = {},
                                            int32_t aTimeOut = 0);
    /// So many are under way at a time, of downloads, of others to one server, and of all; the rest wait, and their
    /// time-outs begin when they do.
    static constexpr size_t MOST_DOWNLOADS = 10, MOST_REQUESTS = 100, MOST_AT_ALL = 500;

    /// Where a server's answer goes that may be larger than the memory.
    struct Target
    {
        /// In a folder that is there. What came before a request broke off stays in it, and the next one goes on there.
        std::filesystem::path File;
        /// The bytes that it must have.
        int64_t Size = 0;

        /// Bytes that are there to go on from.
        int64_t Begun() const;
    };
    /// Goes on as long as anything comes.
    static std::shared_ptr<WebRequest> Download(std::string aAddress, Target aTarget);
    /// Blocks until the answer is there, which may have 256 MB. The app's own files come however much all others hold.
    static std::shared_ptr<WebRequest> Load(std::string aAddress);

    /// A part of an address, such as a file's path, with signs that mean something else there.
    static std::string Escape(std::string_view aPath);

    ~WebRequest() override { TakeBody(); }

    /// Gives it up: it ends soon, and the listener is not told. Main thread only.
    void Cancel();
    /// Blocks until it has ended. The listener is told in the next frame all the same.
    void Wait() const { mResult.wait(EResult::IN_PROGRESS); }

    bool IsDone() const override { return Result() != EResult::IN_PROGRESS; }
    EResult Result() const { return mResult; }
    /// How much of the answer is there, from 0 to 1; 0 as long as its length is unknown.
    float Progress() const { return mProgress; }
    /// Bytes of the answer that have come so far, with those that were there to go on from.
    int64_t Received() const { return mReceived; }
    const std::string &Address() const { return mAddress; }

    /// To be asked once it has ended. The error is empty on success; the code is the server's, 0 if it gave none.
    const std::string &Error() const { return mError; }
    int32_t Code() const { return mCode; }
    const Bytes &Body() const { return mBody; }
    std::string Text() const { return {mBody.begin(), mBody.end()}; }
    /// The body, which the request has no more: one copy of it is enough.
    Bytes TakeBody();

private:
    friend class Transfer;
    friend class WebThread;

    WebRequest(std::string aAddress, Listener aOnDone, int32_t aTimeOut);
    static void End(std::shared_ptr<WebRequest> aRequest, EResult aResult, std::string aError = {});
    /// Room for so much more of the answer. Throws if all have too much.
    void Claim(size_t aLength);

    const std::string mAddress;
    const int32_t mTimeOut;
    int32_t mLongestSilence = 0;
    int64_t mMostBytes = MOST_BYTES;
    std::optional<Bytes> mSent;
    std::optional<Target> mTarget;
    Headers mHeaders;
    Listener mOnDone; // belongs to the main thread

    std::atomic<bool> mCancelled = false;
    std::atomic<float> mProgress = 0;
    std::atomic<int64_t> mReceived = 0;
    std::atomic<EResult> mResult = EResult::IN_PROGRESS;
    // Belong to the thread that carries it out, until there is a result.
    std::string mError;
    int32_t mCode = 0;
    Bytes mBody;
    int64_t mClaimed = 0;
    static std::atomic<int64_t> sClaimed;
};
}
