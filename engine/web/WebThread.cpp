#include "engine/web/WebThread.h"

#include "engine/coding/PackedFile.h"
#include "engine/core/Files.h"
#include "engine/core/Folders.h"
#include "engine/core/ZipFile.h"

namespace fs = std::filesystem;

namespace Engine
{
namespace
{
/// Where a path really leads. Throws unless it is a file of the app's own: others may have chosen the address, and what
/// is no plain file may never end.
fs::path OwnFile(const fs::path &aPath)
{
    const fs::path file = fs::canonical(aPath);
    const auto hasIt = [&](const fs::path *aPlace) { return Folders::IsIn(file, *aPlace); };
    const fs::path *places[] = {&Folders::Pack, &Folders::Persistent, &Folders::Package, &Folders::App};
    if (std::ranges::none_of(places, hasIt) || !fs::is_regular_file(file))
        throw std::runtime_error(aPath.string() + " is no file of the app");
    return file;
}

void CheckSize(uintmax_t aSize, int64_t aMost)
{
    if (aSize > uintmax_t(aMost))
        throw std::runtime_error("the file has more than " + std::to_string(aMost) + " bytes");
}

Bytes ReadPlain(const fs::path &aPath, int64_t aMostBytes)
{
    const fs::path file = OwnFile(aPath);
    CheckSize(fs::file_size(file), aMostBytes);
    return Files::Read(file);
}

/// The latest one stays known: its list of files may be long, and a game asks for one after the other.
const ZipFile &ArchiveAt(const fs::path &aPath)
{
    using Version = std::tuple<fs::path, fs::file_time_type, uintmax_t>;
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

Bytes ReadPacked(const PackedFile &aFile, int64_t aMostBytes)
{
    const ZipFile &archive = ArchiveAt(OwnFile(aFile.Archive));
    const ZipReader::Entry *entry = archive.Find(aFile.Name);
    if (!entry) throw std::runtime_error("the archive has no such file");
    CheckSize(entry->Size, aMostBytes);
    return archive.Read(*entry);
}

/// The content of the file that an address means, or none if that is a server's.
std::optional<Bytes> ReadFile(const std::string &aAddress, int64_t aMostBytes)
{
    constexpr std::string_view PLAIN = "file://";
    if (const auto packed = PackedFile::At(aAddress)) return ReadPacked(*packed, aMostBytes);
    if (aAddress.starts_with(PLAIN))
    {
        const std::unique_ptr<char, void (*)(void *)> path(
            curl_easy_unescape(nullptr, aAddress.c_str() + PLAIN.size(), 0, nullptr), curl_free);
        return ReadPlain(path.get(), aMostBytes);
    }
    if (aAddress.find("://") == aAddress.npos) return ReadPlain(aAddress, aMostBytes);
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
        if (!aRequest->mSent && !aRequest->mTarget) content = ReadFile(aRequest->mAddress, aRequest->mMostBytes);
        if (content && !aRequest->mIsAwaited) aRequest->Claim(content->size());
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
    return mQueues[aRequest.mTarget ? "" : address.substr(0, address.find('/', address.find("//") + 2))];
}

void WebThread::BeginWaiting()
{
    const auto giveUp = [](std::shared_ptr<WebRequest> &aRequest)
    {
        if (!aRequest->mCancelled) return false;
        WebRequest::End(std::move(aRequest), WebRequest::EResult::CONNECTION_ERROR, "given up");
        return true;
    };
    for (auto &[server, queue] : mQueues)
    {
        auto &[underWay, waiting] = queue;
        waiting.remove_if(giveUp);
        const size_t most = server.empty() ? WebRequest::MOST_DOWNLOADS : WebRequest::MOST_REQUESTS;
        for (; underWay < most && mTransfers.size() < WebRequest::MOST_AT_ALL && !waiting.empty(); waiting.pop_front())
        {
            BeginTransfer(std::move(waiting.front()));
            ++underWay;
        }
    }
    std::erase_if(mQueues, [](const auto &aOne) { return !aOne.second.UnderWay && aOne.second.Waiting.empty(); });
}

void WebThread::EndTransfer(CURL *aHandle, CURLcode aCode)
{
    const auto transfer = mTransfers.extract(aHandle);
    Queue &queue = QueueOf(transfer.mapped()->Request());
    --queue.UnderWay;
    if (auto again = transfer.mapped()->End(aCode)) queue.Waiting.push_front(std::move(again));
}
}
