#include "engine/web/WebThread.h"

#include "engine/core/Files.h"
#include "engine/core/ZipFile.h"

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
        BeginDownloads();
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
    auto transfer = std::make_unique<Transfer>(mConnections, std::move(aRequest));
    mConnections.Begin(transfer->Handle());
    mTransfers.emplace(transfer->Handle(), std::move(transfer));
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

void WebThread::EndTransfer(CURL *aHandle, CURLcode aCode)
{
    const auto transfer = mTransfers.extract(aHandle);
    mDownloads -= transfer.mapped()->IsDownload();
    transfer.mapped()->End(aCode);
}
}
