/*
 * Puts the platform library's calls about one store pack behind a small class. Each query asks the
 * library again, so two calls in a row can give different answers, and callers poll. Mount joins
 * the calls into one blocking step and makes the archive known to the native file system, the
 * database and the client's own paths.
 */
#include "client/update/AssetPack.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/manager/Native.h"
#include "client/sdk/SdkEntry.h"
#include "client/update/PackArchive.h"
#include "engine/core/Console.h"
#include "engine/core/Folders.h"
#include "engine/core/Time.h"

#include <chrono>
#include <thread>

using namespace Engine;
using Quillmark::AssetManager::Native;
using Quillmark::Framework::AssetManager::AssetMgr;
using SDK::SdkEntry;
using SDK::TakeText;
using SDK::Text;

namespace Quillmark::Game
{
// Where the platform's library brings no packs, the app has all that would be in them.

AssetPack::EState AssetPack::State() const
{
    // The fallback AVAILABLE makes IsThere true, so that loops waiting for a pack end at once.
    return EState(SdkEntry<"getPackState", int32_t(Text)>::CallOr<int32_t(EState::AVAILABLE)>(mName));
}

bool AssetPack::IsThere() const
{
    const EState state = State();
    return state == EState::AVAILABLE || state == EState::LOADED;
}

bool AssetPack::IsComing() const
{
    const EState state = State();
    // Waiting for Wi-Fi is left out: it can last until the player agrees to mobile data, so
    // callers must not wait it out.
    return state == EState::PENDING || state == EState::RETRIEVING || state == EState::LOADING;
}

int64_t AssetPack::Size() const { return SdkEntry<"getPackSize", int64_t(Text)>::CallOr<UNKNOWN>(mName); }

void AssetPack::Retrieve() const { SdkEntry<"retrievePack", void(Text)>::CallOr<>(mName); }

float AssetPack::Progress() const { return SdkEntry<"getPackProgress", float(Text)>::CallOr<>(mName); }

std::string AssetPack::Error() const
{
    if (State() == EState::WAITING_FOR_WIFI) return "the store waits for Wi-Fi";
    return TakeText(SdkEntry<"getPackError", const char *(Text)>::CallOr<>(mName)).ToText();
}

void AssetPack::Remove() const { SdkEntry<"removePack", void(Text)>::CallOr<>(mName); }

std::optional<bool> AssetPack::AskForMobileData()
{
    const int32_t answer = SdkEntry<"askForMobileData", int32_t()>::CallOr<>();
    // A negative number means no answer yet, 1 is yes, and any other is no.
    return answer < 0 ? std::nullopt : std::optional(answer == 1);
}

std::string AssetPack::Path() const
{
    return TakeText(SdkEntry<"getPackFile", const char *(Text)>::CallOr<>(mName)).ToText();
}

std::string AssetPack::Mount(double aSeconds) const
{
    const std::string name = "the asset pack " + mName.ToText();
    std::string path;
    const auto mount = [&]
    {
        Retrieve();
        // Sleeps on the calling thread and looks about every 5 ms, by the real clock.
        for (const double end = Time::Real() + aSeconds; IsComing() && Time::Real() < end;)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        if (!IsThere()) throw std::runtime_error(IsComing() ? "it takes too long to come" : Error());
        path = Path();
        // Leaves as a success with nothing mounted; the caller gets an empty path, as after a
        // failure.
        if (path.empty()) return Console::Info(name + " is in the app itself");
        Console::Info(name + " is there");
        // Checked before anything is switched over, so an archive without its list leaves the
        // client's paths as they were.
        if (!PackArchive(path).Has("AssetList.txt")) throw std::runtime_error(path + " has no AssetList.txt");
        const int32_t result = Native::SetObbPathForFileSystem(path.c_str(), PackArchive::ROOT);
        if (result != 0) throw std::runtime_error("SetObbPathForFileSystem failed. ret:" + std::to_string(result));
        Native::SQLiteSetUseObb(PackArchive::ROOT);
        Folders::Pack = path;
        AssetMgr::AssetPackPath = "jar:file://" + path + "!/assets/assetpack";
    };
    // The path may be filled already when a later step throws, so Guard's result decides, not the
    // path.
    return Guard(name, mount) ? path : "";
}
}
