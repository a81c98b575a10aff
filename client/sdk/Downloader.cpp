#include "client/sdk/Downloader.h"

#include "client/core/EnvPath.h"
#include "client/sdk/DNSReportSender.h"
#include "client/sdk/SDKHelper.h"
#include "client/sdk/SDKLoom.h"
#include "client/sdk/SdkEntry.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/Folders.h"
#include "engine/core/LowerCase.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <mutex>
#include <nlohmann/json.hpp>
#include <optional>
#include <set>
#include <unistd.h>

using namespace Engine;
using Quillmark::Framework::OwnPlace;
using SDK::SdkEntry;
namespace fs = std::filesystem;

static const auto description =
    Describe<Downloader>("Downloader")
        .Constructor<>()
        .Members<&Downloader::setVersionInfo, &Downloader::add_cdn_prefix, &Downloader::set_timeout,
                 &Downloader::set_max_connections, &Downloader::set_max_speed, &Downloader::set_min_speed,
                 &Downloader::set_fatal_callback, &Downloader::start, &Downloader::exec_request>()
        .Members<&Downloader::mod_request_prio, &Downloader::get_current_speed, &Downloader::get_progress,
                 &Downloader::set_downloading, &Downloader::get_downloading, &Downloader::customDownloadUploadLog,
                 &Downloader::Dispose, &Downloader::onDownloadCallBack, &Downloader::onDownloadFatalCallBack>()
        .Property<&Downloader::Dl>();

namespace
{
struct Asked
{
    const Downloader *Asker;
    Downloader::DownloadCallBackUser CallBack;
    std::shared_ptr<const Downloader> Held; // until the file has come, though its script has let go of it
    std::vector<std::string> Folders{};     // that the file and its draft need
};

// These never end, for the library and some downloaders need them as long as the program runs.
auto &all = *new std::set<Downloader *>;
auto &requests = *new std::map<uintptr_t, Asked>;
auto &sender = *new DNSReportSender(DNSReportSender::ActionTiming);
auto &made = *new std::set<std::string>; // folders of files that were to come
std::mutex mutex;                        // of the requests: the library has threads of its own

Downloader::DownloadFatalCallBackUser fatalCallBack;

std::string OrEmpty(const char *aText) { return aText ? aText : ""; }

/// Numbers below 0 are 0 to the library.
template <SDK::EntryName Name, class... Numbers>
void Set(uintptr_t aDl, Numbers... aNumbers)
{
    SdkEntry<Name, void(uintptr_t, std::make_unsigned_t<Numbers>...)>::Call(aDl, uint32_t(std::max(aNumbers, 0))...);
}

/// Makes what is missing of it.
void MakeFolder(const std::string &aFolder)
{
    std::error_code error;
    for (fs::path one = aFolder; !one.empty() && !fs::exists(one, error); one = one.parent_path()) made.insert(one);
    fs::create_directories(aFolder, error);
}

/// If it was made for a file, and nothing is there or still to come.
void RemoveFolder(const std::string &aFolder)
{
    const auto needsIt = [&](const auto &aOne) { return std::ranges::count(aOne.second.Folders, aFolder) > 0; };
    if (!made.contains(aFolder) || std::ranges::any_of(requests, needsIt) || rmdir(aFolder.c_str()) != 0) return;
    made.erase(aFolder);
    RemoveFolder(fs::path(aFolder).parent_path());
}

std::optional<Asked> Take(uintptr_t aKey)
{
    const std::lock_guard lock(mutex);
    auto node = requests.extract(aKey);
    if (node.empty()) return std::nullopt;
    std::ranges::for_each(node.mapped().Folders, RemoveFolder);
    return std::move(node.mapped());
}

/// SQLite mends databases by these: such a file could change one, and a folder keeps it from being opened. Some disks
/// overlook letters that show nothing, and take a long s for an s: here, only English letters count.
bool IsJournal(const fs::path &aName)
{
    std::string name = Quillmark::Framework::Enviornment::Replaced(ToLower(aName), "\u017F", "s");
    std::erase_if(name, [](char aLetter) { return uint8_t(aLetter) >= 0x80; });
    return name.ends_with("-journal") || name.ends_with("-wal") || name.ends_with("-shm");
}

/// Whether what comes there may be anything. Of the client's own places, it may be in that one alone.
bool IsForAnybody(const fs::path &aFile, const OwnPlace *aAllowed = nullptr)
{
    constexpr ptrdiff_t MOST = 31; // with the drafts' own; making thousands of folders halts the game
    const bool mayLeadAnywhere = std::ranges::count(aFile, "..") > 0;
    const fs::path names = aFile.lexically_relative(Folders::Persistent); // that folder may have any name
    if (mayLeadAnywhere || std::ranges::distance(names) > MOST || std::ranges::any_of(names, IsJournal)) return false;
    const OwnPlace *place = OwnPlace::At(aFile);
    return !place || place == aAllowed;
}
}

const OwnPlace Downloader::Drafts("Cache");

Downloader::Downloader() : _dl(SdkEntry<"make_simple_dl", uintptr_t()>::Call())
{
    if (_dl) all.insert(this);
}

uintptr_t Downloader::Dl() const { return _dl ? _dl : throw std::logic_error("Downloader is dispose or not init"); }

bool Downloader::setVersionInfo(const std::string &aInfo)
{
    try
    {
        sender.paserWebInfo(aInfo);
        const Json list = SDKHelper::PartOf(SDKHelper::PartOf(SDKHelper::ReadAnswer(aInfo), "cdn_info"), "list");
        if (!list.is_array()) return false;
        for (const Json &host : list)
            add_cdn_prefix(SDKHelper::PartOf(host, "cdnHost").get<std::string>(), SDKHelper::NumberOf(host, "weight"),
                           SDKHelper::NumberOf(host, "cdnPrice"));
        return true;
    }
    catch (const std::exception &error)
    {
        Console::Warn("---paserWebInfo---Exception =" + std::string(error.what()));
        return false;
    }
}

int32_t Downloader::add_cdn_prefix(TextOrNone aCdn, int32_t aSpeedRef, int32_t aPriceFactor) const
{
    return SdkEntry<"dl_add_cdn_prefix", int32_t(uintptr_t, Text, int32_t, int32_t)>::Call(Dl(), aCdn, aSpeedRef,
                                                                                           aPriceFactor);
}

void Downloader::set_timeout(int32_t aTo) const { Set<"dl_set_timeout">(Dl(), aTo); }
void Downloader::set_max_connections(int32_t aMax) const { Set<"dl_set_max_connections">(Dl(), aMax); }
void Downloader::set_max_speed(int32_t aMax) const { Set<"dl_set_max_speed">(Dl(), aMax); }
void Downloader::set_min_speed(int32_t aMin, int32_t aTo) const { Set<"dl_set_min_speed">(Dl(), aMin, aTo); }

void Downloader::set_fatal_callback(const DownloadFatalCallBackUser &aCallback) const
{
    static constinit const Entry<void(uintptr_t, void (*)(uintptr_t))> set{"new_sdk", "dl_set_fatal_callback"};
    const uintptr_t dl = Dl();
    fatalCallBack = aCallback;
    set(dl, &onDownloadFatalCallBack);
}

int32_t Downloader::start() const
{
    const int32_t result = SdkEntry<"dl_start", int32_t(uintptr_t)>::Call(Dl());
    // A script may leave the program at any time: the library's threads end before all that they use.
    [[maybe_unused]] static const int atExit = std::atexit(&DisposeAll);
    return result;
}

int32_t Downloader::exec_request(TextOrNone aUri, TextOrNone aTmpLoc, TextOrNone aFileLoc,
                                 const DownloadCallBackUser &aDlg, TextOrNone aChecksum, int32_t aPrio)
{
    using OnEnd = void (*)(uintptr_t, const char *, int32_t, const char *);
    static constinit const Entry<int32_t(uintptr_t, const char *, const char *, const char *, uintptr_t, OnEnd,
                                         const char *, uint32_t)>
        request{"new_sdk", "dl_exec_request"};
    static uintptr_t last = 0; // downloaders share the table
    const SDK::SentText uri(aUri), draft(aTmpLoc), file(aFileLoc), checksum(aChecksum);
    const uintptr_t dl = Dl(), key = ++last;
    const fs::path files[] = {OrEmpty(draft), OrEmpty(file)}; // as the library takes them: they end at a zero byte
    const bool isAllowed =
        !OrEmpty(checksum).empty() || (IsForAnybody(files[0], &Downloader::Drafts) && IsForAnybody(files[1]));
    {
        const std::lock_guard lock(mutex);
        Asked &asked = requests.try_emplace(key, Asked{this, aDlg, weak_from_this().lock()}).first->second;
        if (isAllowed) asked.Folders = {files[0].parent_path(), files[1].parent_path()};
        std::ranges::for_each(asked.Folders, MakeFolder);
    }
    if (!isAllowed)
    {
        constexpr int32_t NOT_WRITABLE = 7;
        Console::Info("without an MD5, no download may go there: " + OrEmpty(file));
        onDownloadCallBack(key, OrEmpty(uri), NOT_WRITABLE, {});
        return 0;
    }
    const OnEnd onEnd = [](uintptr_t aContext, const char *aName, int32_t aCode, const char *aReport)
    { onDownloadCallBack(aContext, OrEmpty(aName), aCode, OrEmpty(aReport)); };
    return request(dl, uri, draft, file, key, onEnd, checksum, uint32_t(std::max(aPrio, 0)));
}

int32_t Downloader::mod_request_prio(TextOrNone aUri, int32_t aPrio) const
{
    return SdkEntry<"dl_mod_request_prio", int32_t(uintptr_t, Text, uint32_t)>::Call(Dl(), aUri,
                                                                                     uint32_t(std::max(aPrio, 0)));
}

bool Downloader::HasRequests() const
{
    const std::lock_guard lock(mutex);
    return std::ranges::any_of(requests, [&](const auto &aOne) { return aOne.second.Asker == this; });
}

int32_t Downloader::get_current_speed() const
{
    return SdkEntry<"dl_get_current_speed", int32_t(uintptr_t)>::Call(Dl());
}

float Downloader::get_progress(TextOrNone aUri) const
{
    return SdkEntry<"dl_get_progress", float(uintptr_t, Text)>::CallOr<>(Dl(), aUri);
}

void Downloader::set_downloading(bool aDownloading) const
{
    SdkEntry<"dl_set_downloading", void(uintptr_t, bool)>::Call(Dl(), aDownloading);
}

int32_t Downloader::get_downloading() const { return SdkEntry<"dl_get_downloading", int32_t(uintptr_t)>::Call(Dl()); }

void Downloader::customDownloadUploadLog(const std::string &aLine) { sender.addLine(aLine); }

void Downloader::Dispose()
{
    Console::Info("---Destroy Downloader--- ");
    Dl();
    End();
}

void Downloader::DisposeAll()
{
    while (!all.empty()) (*all.begin())->End();
    fatalCallBack = nullptr;
}

void Downloader::End()
{
    if (!_dl) return;
    all.erase(this);
    SdkEntry<"dl_destroy", void(uintptr_t)>::Call(std::exchange(_dl, 0));
    std::map<uintptr_t, Asked> forgotten; // ends after the lock, for it may hold downloaders, whose end takes that too
    const std::lock_guard lock(mutex);
    for (auto next = requests.begin(); next != requests.end();)
    {
        const auto one = next++;
        if (one->second.Asker == this) forgotten.insert(requests.extract(one));
    }
    for (const auto &one : forgotten) std::ranges::for_each(one.second.Folders, RemoveFolder);
}

void Downloader::onDownloadCallBack(uintptr_t aContext, const std::string &aUri, int32_t aCode,
                                    const std::string &aReportInfo)
{
    const auto listening = SDK::Listen();
    if (!listening) return;
    try
    {
        std::unique_lock lock(mutex);
        const bool isKnown = requests.contains(aContext);
        lock.unlock();
        const auto tell = [=](const Value &)
        {
            if (const auto asked = Take(aContext)) asked->CallBack(aUri, aCode);
        };
        if (isKnown) SDKLoom::QueueOnMainThread(tell, {});
        else Console::Error("DownloadCallBack not found, index " + std::to_string(aContext) + " uri + " + aUri);
        sender.addLine(aReportInfo);
    }
    catch (const std::exception &error)
    {
        Console::Error("---Exception =" + std::string(error.what()));
    }
}

void Downloader::onDownloadFatalCallBack(uintptr_t)
{
    const auto listening = SDK::Listen();
    if (!listening) return;
    try
    {
        SDKLoom::QueueOnMainThread([](const Value &) { fatalCallBack(); }, {});
    }
    catch (const std::exception &error)
    {
        Console::Error("---Exception =" + std::string(error.what()));
    }
}

void Downloader::RemoveOldDrafts(int32_t aDays)
{
    const fs::path drafts = Drafts.Path();
    std::error_code ignored;
    // Each may be of a file whose folder a kill has left empty.
    for (fs::recursive_directory_iterator at(drafts, ignored), end; at != end; at.increment(ignored))
    {
        if (at->is_directory(ignored)) continue;
        fs::path folder = Folders::Persistent / at->path().lexically_relative(drafts).parent_path();
        while (rmdir(folder.c_str()) == 0) folder = folder.parent_path();
    }
    // Only the library can tell which are old.
    SdkEntry<"dl_remove_old_drafts", void(Text, uint32_t)>::CallOr<>(drafts.string(), uint32_t(aDays));
}
