/*
 * Fetches files by a list of paths with commas between them, and tells the script of each in JSON.
 * `downLoadCUrlPath` keeps its arguments and asks for the version's record if there is none yet;
 * `doGetVersion` stores the answer and runs the kept list again. With a record, each list gets a
 * `Downloader` of its own, which is let go when its last file has been told of. The state is
 * static and has no lock, so all this belongs on the main thread.
 */
#include "client/sdk/Downloader.h"
#include "client/sdk/Platform.h"
#include "engine/coding/Utf8.h"
#include "engine/core/Console.h"
#include "engine/core/Folders.h"
#include "engine/core/Json.h"
#include "engine/scene/GameEnd.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <ranges>

// Files that scripts ask the content network for, by a list of their paths.

using namespace Engine;
namespace fs = std::filesystem;

int32_t Platform::count = 0;
std::string Platform::versionInfoString, Platform::urlPathJsonString;
std::string Platform::scriptVersionString, Platform::packageVersionString;
std::shared_ptr<Downloader> Platform::dl;

namespace
{
// The comma expression is there for its first half: it registers `EndDownloads` as the program
// loads.
const bool registered = (GameEnd::On(EGameEnd::PARTS, &Platform::EndDownloads), true);
bool isWaitingForVersion = false;

// "0" stands for success. Failures of a whole list leave path and file empty.
void Tell(const std::string &aError, const std::string &aDescription, const std::string &aPath = {},
          const std::string &aFile = {})
{
    constexpr int32_t FILE = 44;
    const std::string result = Platform::getJsonWithDownResult(aError, aDescription, aPath, aFile);
    Platform::callBack()(FILE, result);
}

std::string Below(const fs::path &aFolder, const std::string &aPath)
{
    // Without `relative_path`, an absolute path would replace the folder: "/a/b.ogg" below "/data"
    // has to give "/data/a/b.ogg", not "/a/b.ogg".
    return aFolder / fs::path(aPath).relative_path();
}

std::string LocalFile(const std::string &aPath) { return Below(Folders::Persistent, aPath); }

/// Once it has told all, it ends with the last who hold it.
void LetGo(const std::shared_ptr<Downloader> &aDownloader)
{
    // A newer list may have put its own downloader into `dl`, which must stay. A request leaves
    // the table before its callback runs, so the last callback finds none left.
    if (Platform::dl == aDownloader && !aDownloader->HasRequests()) Platform::dl = nullptr;
}

/// The answer, which is JSON, can't name any other.
bool IsUtf8(const std::string &aPath)
{
    for (const char *at = aPath.data(), *end = at + aPath.size(); at != end;)
        if (NextCharacter(at, end) == NO_CHARACTER) return false;
    return true;
}

void Fetch(const std::shared_ptr<Downloader> &aDownloader, const std::string &aPath)
{
    const std::string file = LocalFile(aPath);
    Console::Info("---filePath =" + aPath);
    // Counts whole parts of the path: "/a/../b" is refused, "/a..b" is not.
    const bool mayLeadAnywhere = std::ranges::count(fs::path(aPath), "..") > 0;
    if (mayLeadAnywhere || !IsUtf8(aPath)) return Tell("1", "download failed", aPath);
    // A file that is there counts as fetched, whatever it holds, and is told of at once, before
    // `downLoadCUrlPath` returns.
    if (std::error_code ignored; fs::is_regular_file(file, ignored))
    {
        Console::Info("---filePath exists");
        return Tell("0", "download success", aPath, file);
    }
    Console::Info("---filePath not exists");
    // The callback holds the downloader, so that it is still there for `LetGo` even if the script,
    // when told, begins another list and replaces `dl`.
    const auto onEnd = [downloader = aDownloader](const std::string &aUri, int32_t aCode)
    {
        Platform::onDownloadCallBack(aUri, aCode);
        LetGo(downloader);
    };
    // The draft has the same path below the drafts' folder as the file has below the persistent
    // one; `RemoveOldDrafts` relies on that to find the file's folder. As the checksum is empty,
    // `exec_request` refuses the client's own places.
    const std::string draft = Below(Downloader::Drafts.Path(), aPath);
    Console::Info("back = " + std::to_string(aDownloader->exec_request(aPath, draft, file, onEnd, "", 0)));
}

void FetchAll(const std::shared_ptr<Downloader> &aDownloader, const std::string &aPaths)
{
    constexpr int32_t MAX_SPEED = 10 << 20, CONNECTIONS = 5, TIME_OUT = 30;
    // 10 << 20 is 10,485,760 bytes a second.
    aDownloader->set_max_speed(MAX_SPEED);
    if (!aDownloader->setVersionInfo(Platform::versionInfoString))
    {
        Platform::versionInfoString.clear(); // the next list asks for a better one
        return Tell("1", "getCDNFaild");
    }
    aDownloader->set_max_connections(CONNECTIONS);
    aDownloader->set_timeout(TIME_OUT);
    if (aDownloader->start() == 1) return Tell("1", "downloader start failed");
    // "a.ogg" is fetched, and told of, as "/a.ogg". Empty names, as between the commas of "a,,b",
    // are skipped.
    for (const std::string &path : Platform::NameShuffle(aPaths))
        if (!path.empty()) Fetch(aDownloader, path.starts_with('/') ? path : "/" + path);
}
}

void Platform::downLoadCUrlPath(const std::string &aPaths, const std::string &aScriptVersion,
                                const std::string &aPackageVersion)
{
    urlPathJsonString = aPaths;
    scriptVersionString = aScriptVersion;
    packageVersionString = aPackageVersion;
    if (!versionInfoString.empty())
    {
        // It has to be shared: `exec_request` keeps it alive through `weak_from_this` until the
        // file has come.
        const auto downloader = std::make_shared<Downloader>(); // whoever is told may begin another list
        dl = downloader;
        FetchAll(downloader, aPaths);
        return LetGo(downloader);
    }
    // The first call sets the flag and asks. A second one before the answer clears it and is told
    // of a failure; the answer is then only stored.
    if (std::exchange(isWaitingForVersion, !isWaitingForVersion)) return Tell("1", "getCDNFaild");
    const std::string request = Json{{"scriptVersion", aScriptVersion}, {"packageVersion", aPackageVersion}}.dump();
    Console::Info("---login onCallBack getVersionInfo = " + request);
    getVersionInfo(request);
}

void Platform::doGetVersion(const std::string &aJsonString)
{
    Console::Info("---doGetVersion" + aJsonString);
    versionInfoString = aJsonString;
    if (!std::exchange(isWaitingForVersion, false)) return;
    // Copies, since the callee takes references and assigns to these same fields.
    downLoadCUrlPath(std::string(urlPathJsonString), std::string(scriptVersionString),
                     std::string(packageVersionString));
}

void Platform::EndDownloads()
{
    // An answer that comes later is then stored without starting the old list.
    isWaitingForVersion = false;
    dl = nullptr;
    // Clearing `dl` isn't enough, for open requests hold their downloader too.
    Downloader::DisposeAll();
}

void Platform::onDownloadCallBack(const std::string &aUri, int32_t aCode)
{
    ++count;
    if (aCode == 0)
    {
        // The file's place is worked out anew from the address, which is the path that `Fetch`
        // asked with.
        Tell("0", "download success", aUri, LocalFile(aUri));
        Console::Info("---download success");
        return;
    }
    Console::Info("---download failed, need again");
    Tell(std::to_string(aCode), "download failed", aUri);
}

std::string Platform::getJsonWithDownResult(const std::string &aErrornu, const std::string &aErrordesc,
                                            const std::string &aUrlPath, const std::string &aLocalUrlPath)
{
    // Ordered, so the fields stay in this sequence rather than sorted by name.
    const nlohmann::ordered_json result{
        {"errornu", aErrornu}, {"errordesc", aErrordesc}, {"urlPath", aUrlPath}, {"localUrlPath", aLocalUrlPath}};
    // `Fetch` also reports paths that aren't UTF-8, on which a plain `dump` would throw; here bad
    // bytes are replaced.
    const std::string text = result.dump(-1, ' ', false, Json::error_handler_t::replace);
    Console::Info("---getJsonWithDownResult" + text);
    return text;
}

std::vector<std::string> Platform::NameShuffle(const std::string &aStr)
{
    // "a,b,c" gives c, b, a. An empty text gives no names.
    std::vector<std::string> names;
    for (const auto &name : std::views::split(aStr, ',')) names.emplace_back(name.begin(), name.end());
    std::ranges::reverse(names);
    return names;
}
