/*
 * Runs the loop that carries out requests. It takes what other threads have put into mNew, reads
 * the app's own files itself, and sorts the rest into queues, from which transfers begin as places
 * come free. mMutex guards what is handed over; the queues and transfers are used by the loop
 * alone and need no lock. Whoever hands something over has to call Wake afterwards, or the loop
 * may sleep on for up to a minute.
 */
#include "engine/web/WebThread.h"

#include "engine/web/OwnFile.h"

namespace Engine
{
WebThread &WebThread::Instance()
{
    static WebThread &thread = *new WebThread; // stays, for other threads may still ask when the program ends
    return thread;
}

// The thread is the last member, so all that Run uses is there before it starts.
WebThread::WebThread() : mThread(&WebThread::Run, this)
{
    std::atexit([] { Instance().Stop(); });
}

void WebThread::Stop()
{
    {
        const std::lock_guard lock(mMutex);
        mEnding = true;
    }
    // After the lock is released and before the join, which would otherwise wait until the loop's
    // sleep ends.
    Wake();
    mThread.join();
}

void WebThread::Take(std::shared_ptr<WebRequest> aRequest)
{
    {
        std::lock_guard lock(mMutex);
        mNew.push_back(std::move(aRequest));
    }
    Wake();
}

void WebThread::Run()
{
    while (BeginNew())
    {
        constexpr int LONGEST_WAIT = 60'000; // in ms; whatever happens ends it
        mConnections.Advance([this](CURL *aHandle, CURLcode aCode) { EndTransfer(aHandle, aCode); });
        // Again after Advance, since transfers that ended there have left places, and requests to
        // be sent again are back in their queues.
        BeginWaiting();
        mConnections.Wait(LONGEST_WAIT);
    }
    mTransfers.clear();
}

bool WebThread::BeginNew()
{
    std::vector<std::shared_ptr<WebRequest>> taken;
    {
        std::lock_guard lock(mMutex);
        if (mEnding) return false;
        // Swapped out, so that nobody in Take has to wait while Begin reads files.
        taken.swap(mNew);
    }
    for (std::shared_ptr<WebRequest> &request : taken) Begin(std::move(request));
    BeginWaiting();
    return true;
}

void WebThread::Begin(std::shared_ptr<WebRequest> aRequest)
{
    std::optional<Bytes> content;
    try
    {
        if (!aRequest->mSent && !aRequest->mTarget) content = OwnFile::Read(aRequest->mAddress, aRequest->mMostBytes);
        if (content) aRequest->Claim(content->size());
    }
    catch (const std::exception &error)
    {
        return WebRequest::End(std::move(aRequest), WebRequest::EResult::CONNECTION_ERROR, error.what());
    }
    if (!content) return QueueOf(*aRequest).Waiting.push_back(std::move(aRequest));
    aRequest->mBody = std::move(*content);
    WebRequest::End(std::move(aRequest), WebRequest::EResult::SUCCESS);
}

void WebThread::BeginTransfer(std::shared_ptr<WebRequest> aRequest)
{
    auto transfer = std::make_unique<Transfer>(mConnections, std::move(aRequest));
    mConnections.Begin(transfer->Handle());
    mTransfers.emplace(transfer->Handle(), std::move(transfer));
}

WebThread::Queue &WebThread::QueueOf(const WebRequest &aRequest)
{
    const std::string &address = aRequest.mAddress;
    // The key is all before the first slash that follows "//". Without such a slash, `find` gives
    // npos and the whole address is the key.
    return mQueues[aRequest.mTarget ? "" : address.substr(0, address.find('/', address.find("//") + 2))];
}

void WebThread::BeginWaiting()
{
    const auto giveUp = [](std::shared_ptr<WebRequest> &aRequest)
    {
        if (!aRequest->mCancelled) return false;
        // No Watch runs for a request that waits, so it is ended here. This leaves a null pointer
        // in the list, which `remove_if` drops at once.
        WebRequest::End(std::move(aRequest), WebRequest::EResult::CONNECTION_ERROR, "given up");
        return true;
    };
    for (auto &[server, queue] : mQueues)
    {
        auto &[underWay, waiting] = queue;
        waiting.remove_if(giveUp);
        const size_t most = server.empty() ? WebRequest::MOST_DOWNLOADS : WebRequest::MOST_REQUESTS;
        // The map has "" first, so downloads are served before others when the places for all run
        // short.
        for (; underWay < most && mTransfers.size() < WebRequest::MOST_AT_ALL && !waiting.empty(); waiting.pop_front())
        {
            BeginTransfer(std::move(waiting.front()));
            ++underWay;
        }
    }
    // A queue with transfers under way stays even if nobody waits, for EndTransfer counts down in
    // it.
    std::erase_if(mQueues, [](const auto &aOne) { return !aOne.second.UnderWay && aOne.second.Waiting.empty(); });
}

void WebThread::EndTransfer(CURL *aHandle, CURLcode aCode)
{
    const auto transfer = mTransfers.extract(aHandle);
    // Looked up before End, which moves the request out of the transfer.
    Queue &queue = QueueOf(transfer.mapped()->Request());
    --queue.UnderWay;
    // In front, so that it doesn't lose its turn to those that came later.
    if (auto again = transfer.mapped()->End(aCode)) queue.Waiting.push_front(std::move(again));
}
}
