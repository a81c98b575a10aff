/*
 * Asks the store about one pack by its name and makes the pack's archive readable for the client.
 * State, size and progress are not kept here: each question goes to the store anew. Only the
 * opened archive is held, from the first lookup until the pack is retrieved again or removed.
 * Mount joins the steps: retrieve, wait, look up the list file, then hand over the archive's path.
 */
#include "client/assets/update/AssetPack.h"

#include "client/assets/manager/Native.h"
#include "client/sdk/SdkEntry.h"
#include "engine/core/Console.h"
#include "engine/core/Time.h"

#include <chrono>
#include <thread>

using namespace Engine;
using Quillmark::AssetManager::Native;
using SDK::RawText;
using SDK::SdkEntry;
using SDK::Text;

namespace Quillmark::Game
{
AssetPack::EState AssetPack::State() const { return EState(SdkEntry<"getPackState", int32_t(Text)>::Call(mName)); }

bool AssetPack::IsThere() const
{
    const EState state = State();
    return state == EState::AVAILABLE || state == EState::LOADED;
}

bool AssetPack::IsComing() const
{
    const EState state = State();
    return state == EState::PENDING || state == EState::RETRIEVING || state == EState::LOADING;
}

std::optional<int64_t> AssetPack::Size() const
{
    constexpr int64_t UNKNOWN = -1;
    const int64_t size = SdkEntry<"getPackSize", int64_t(Text)>::Call(mName);
    // Only -1 means that the size isn't known yet; -2, say, throws with the store's reason, and 0
    // is a size like others.
    if (size == UNKNOWN) return std::nullopt;
    if (size < 0) throw std::runtime_error(Error());
    return size;
}

void AssetPack::Retrieve()
{
    mArchive.reset(); // it may be a newer one
    SdkEntry<"retrievePack", void(Text)>::Call(mName);
}

float AssetPack::Progress() const { return SdkEntry<"getPackProgress", float(Text)>::Call(mName); }

std::string AssetPack::Error() const { return SdkEntry<"getPackError", RawText(Text)>::Copy(mName).ToText(); }

void AssetPack::Remove()
{
    mArchive.reset();
    SdkEntry<"removePack", void(Text)>::Call(mName);
}

std::optional<bool> AssetPack::AskForMobileData()
{
    const int32_t answer = SdkEntry<"askForMobileData", int32_t()>::Call();
    // Negative is no answer yet, 1 is yes, and 0 or anything above 1 is no.
    return answer < 0 ? std::nullopt : std::optional(answer == 1);
}

std::string AssetPack::Path() const { return SdkEntry<"getPackFile", RawText(Text)>::Copy(mName).ToText(); }

std::string AssetPack::Mount(double aSeconds)
{
    Retrieve();
    // Sleeps on the calling thread. A pack that is there, has failed or waits for Wi-Fi isn't
    // coming, so the loop ends at once.
    for (const double end = Time::Real() + aSeconds; IsComing() && Time::Real() < end;)
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    if (!IsThere())
    {
        Console::Warn("the asset pack " + mName + " isn't there: " + (IsComing() ? "it takes too long" : Error()));
        return {};
    }
    Console::Info("the asset pack " + mName + " is there");
    std::string archive;
    // Set only if Find returns, so a pack without a stored AssetList.txt leaves the path empty.
    Guard("the asset pack " + mName, [&] { archive = Find("AssetList.txt").Archive; });
    if (archive.empty()) return {};
    if (const int32_t result = Native::SetObbPathForFileSystem(archive.c_str(), ROOT))
    {
        Console::Warn("SetObbPathForFileSystem failed. ret:" + std::to_string(result));
        return {};
    }
    Native::SQLiteSetUseObb(ROOT);
    return archive;
}

AssetPack::Place AssetPack::Find(const std::string &aFile) const
{
    const std::string path = Path();
    if (!mArchive) mArchive = std::make_unique<ZipFile>(path);
    const ZipReader::Entry *entry = mArchive->Find(ROOT + aFile);
    if (!entry) throw std::runtime_error(path + " has no " + ROOT + aFile);
    // Place gives an offset and a size for reading straight from the archive, which works only for
    // bytes that aren't deflated.
    if (entry->IsDeflated)
        throw std::runtime_error(path + " has " + ROOT + aFile + " packed smaller: it must be stored");
    return {path, mArchive->BeginOf(*entry), entry->Size};
}
}
