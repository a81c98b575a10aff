#include "engine/web/WebThread.h"

#include "engine/core/Files.h"
#include "engine/core/ZipFile.h"

#include <csignal>

namespace Engine
{
namespace
{
/// The latest one stays known: its list of files may be long, and a game asks for one after the other.
const ZipFile &ArchiveAt(const std::filesystem::path &aPath)
{
    using Version = std::tuple<std::filesystem::path, std::filesystem::file_time_type, uintmax_t>;
    thread_local Version known;
    thread_local std::unique_ptr<const ZipFile> archive;
    const Version found{aPath, last_write_time(aPath), file_size(aPath)};
    if (found != known)
    {
        archive = std::make_unique<ZipFile>(aPath);
        known = found;
    }
    return *archive;
}

/// From what follows the scheme: "/packs/sounds.zip!/audio/bell.ogg", letter by letter, since such addresses are put
/// together from paths.
Bytes ReadEntry(const std::string &aPlace)
{
    constexpr std::string_view BORDER = "!/";
    const size_t border = aPlace.find(BORDER);
    if (border == aPlace.npos) throw std::runtime_error("the address names no file of the archive");
    const ZipFile &archive = ArchiveAt(aPlace.substr(0, border));
    const ZipReader::Entry *entry = archive.Find(aPlace.substr(border + BORDER.size()));
    if (!entry) throw std::runtime_error("the archive has no such file");
    return archive.Read(*entry);
}

/// The content of the file that an address means, or none if that is a server's.
std::optional<Bytes> ReadFile(const std::string &aAddress)
{
    constexpr std::string_view PACKED = "jar:file://", PLAIN = "file://";
    if (aAddress.starts_with(PACKED)) return ReadEntry(aAddress.substr(PACKED.size()));
    if (aAddress.starts_with(PLAIN))
    {
        const std::unique_ptr<char, void (*)(void *)> path(
            curl_easy_unescape(nullptr, aAddress.c_str() + PLAIN.size(), 0, nullptr), curl_free);
        return Files::Read(path.get());
    }
    if (aAddress.find("://") == aAddress.npos) return Files::Read(aAddress);
    return std::nullopt;
}
}

WebThread &WebThread::Instance()
{
    static WebThread &thread = *new WebThread; // stays, for other threads may still ask when the program ends
    return thread;
}

WebThread::WebThread()
{
    curl_global_init(CURL_GLOBAL_DEFAULT);
    mMulti = curl_multi_init();
    mThread = std::thread(&WebThread::Run, this);
    std::atexit([] { Instance().End(); });
}

void WebThread::End()
{
    {
        const std::lock_guard lock(mMutex); // until it is awake: the thread ends what wakes it
        mEnding = true;
        curl_multi_wakeup(mMulti);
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

void WebThread::Wake()
{
    const std::lock_guard lock(mMutex);
    if (!mEnding) curl_multi_wakeup(mMulti);
}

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
    std::optional<Bytes> content;
    try
    {
        if (!aRequest->mSent) content = ReadFile(aRequest->mAddress);
    }
    catch (const std::exception &error)
    {
        return WebRequest::End(std::move(aRequest), WebRequest::EResult::CONNECTION_ERROR, error.what());
    }
    if (!content) return BeginTransfer(std::move(aRequest));
    aRequest->mBody = std::move(*content);
    WebRequest::End(std::move(aRequest), WebRequest::EResult::SUCCESS);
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
