#include "engine/web/WebThread.h"

#include "engine/core/Files.h"

#include <csignal>

namespace Engine
{
namespace
{
/// The file that an address means, or none if that is a server's.
std::optional<std::filesystem::path> FileOf(const std::string &aAddress)
{
    constexpr std::string_view SCHEME = "file://";
    if (!aAddress.starts_with(SCHEME))
    {
        if (aAddress.find("://") == aAddress.npos) return aAddress;
        return std::nullopt;
    }
    const std::unique_ptr<char, void (*)(void *)> path(
        curl_easy_unescape(nullptr, aAddress.c_str() + SCHEME.size(), 0, nullptr), curl_free);
    return path.get();
}
}

WebThread &WebThread::Instance()
{
    static WebThread thread;
    return thread;
}

WebThread::WebThread()
{
    curl_global_init(CURL_GLOBAL_DEFAULT);
    mMulti = curl_multi_init();
    mThread = std::thread(&WebThread::Run, this);
}

WebThread::~WebThread()
{
    {
        std::lock_guard lock(mMutex); // until it is awake: the thread ends what wakes it
        mEnding = true;
        Wake();
    }
    mThread.join();
    curl_global_cleanup();
}

void WebThread::Take(std::shared_ptr<WebRequest> aRequest)
{
    {
        std::lock_guard lock(mMutex);
        mNew.push_back(std::move(aRequest));
    }
    Wake();
}

void WebThread::Wake() { curl_multi_wakeup(mMulti); }

void WebThread::Run()
{
    sigset_t signals; // a server that hangs up must not end the program
    sigemptyset(&signals);
    sigaddset(&signals, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);

    while (BeginNew())
    {
        constexpr int LONGEST_WAIT = 60'000; // in ms; whatever happens ends it
        int count;
        curl_multi_perform(mMulti, &count);
        EndFinished();
        curl_multi_poll(mMulti, nullptr, 0, LONGEST_WAIT, nullptr);
    }

    for (const auto &[handle, transfer] : mTransfers) curl_multi_remove_handle(mMulti, handle);
    mTransfers.clear();
    curl_multi_cleanup(mMulti);
}

bool WebThread::BeginNew()
{
    std::vector<std::shared_ptr<WebRequest>> taken;
    {
        std::lock_guard lock(mMutex);
        if (mEnding) return false;
        taken.swap(mNew);
    }
    for (std::shared_ptr<WebRequest> &request : taken) Begin(std::move(request));
    BeginDownloads();
    return true;
}

void WebThread::Begin(std::shared_ptr<WebRequest> aRequest)
{
    if (aRequest->mTarget) return mWaiting.push_back(std::move(aRequest));
    const auto file = aRequest->mSent ? std::nullopt : FileOf(aRequest->mAddress);
    if (!file) return BeginTransfer(std::move(aRequest));

    try
    {
        aRequest->mBody = Files::Read(*file);
        WebRequest::End(std::move(aRequest), WebRequest::EResult::SUCCESS);
    }
    catch (const std::exception &error)
    {
        WebRequest::End(std::move(aRequest), WebRequest::EResult::CONNECTION_ERROR, error.what());
    }
}

void WebThread::BeginTransfer(std::shared_ptr<WebRequest> aRequest)
{
    auto transfer = std::make_unique<Transfer>(std::move(aRequest));
    CURL *handle = transfer->Handle();
    mTransfers.emplace(handle, std::move(transfer));
    curl_multi_add_handle(mMulti, handle);
}

void WebThread::BeginDownloads()
{
    for (; mDownloads < WebRequest::MOST_DOWNLOADS && !mWaiting.empty(); mWaiting.pop_front())
    {
        std::shared_ptr<WebRequest> &request = mWaiting.front();
        if (request->mCancelled)
        {
            WebRequest::End(std::move(request), WebRequest::EResult::CONNECTION_ERROR, "given up");
            continue;
        }
        BeginTransfer(std::move(request));
        ++mDownloads;
    }
}

void WebThread::EndFinished()
{
    int left;
    while (const CURLMsg *message = curl_multi_info_read(mMulti, &left))
    {
        if (message->msg != CURLMSG_DONE) continue;
        const CURLcode code = message->data.result; // gone with the next line
        const auto transfer = mTransfers.extract(message->easy_handle);
        curl_multi_remove_handle(mMulti, transfer.key());
        mDownloads -= transfer.mapped()->IsDownload();
        transfer.mapped()->End(code);
    }
    BeginDownloads();
}
}
