/*
 * Builds a packed game in the test's own folder and runs the asset facade on it. The constructor
 * points the engine's folders and preferences there; Pack then writes the package, Update lays an
 * installed update beside it, and Begin starts AssetMgr on the result. Update compares with the
 * package folder, so Pack has to come first. Run moves the game on by frames, and Held counts what
 * is still in use.
 */
#include "Shop.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/manager/Native.h"
#include "client/ciphers/Encrypt.h"
#include "engine/core/Files.h"
#include "engine/core/Folders.h"
#include "engine/core/Preferences.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "tools/pack/Pack.h"

#include <algorithm>
#include <set>
#include <thread>

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
namespace fs = std::filesystem;

Shop::Shop()
{
    Folders::Package = mFolder / "package";
    Folders::Persistent = mFolder / "data";
    fs::create_directory(Folders::Persistent);
    Preferences::Open(mFolder / "data/preferences");
    Encrypt::SetKey(Encrypt::EncryptKey);
    const Entry<decltype(SetPackagePath)> setPackage{"native", "SetPackagePath"};
    setPackage(Folders::Package.c_str());
}

Shop::~Shop()
{
    Scene::EndAll();
    Objects::Sweep();
    Preferences::Open({}); // nothing is written to the folder any more
}

void Shop::MakePackage(const fs::path &aContent, const fs::path &aPackage, const Content &aFiles,
                       const std::string &aVersion)
{
    // Otherwise files of an earlier call would be packed again.
    fs::remove_all(aContent);
    Files::Write(aContent / "package.json", R"({ "version": ")" + aVersion + R"(" })");
    for (const auto &[name, text] : aFiles)
    {
        static const std::set<std::string> TOPS{"Lua", "Resources", "sqlite", "movie", "misc", "audio", "meta"};
        const size_t slash = name.find('/');
        // Names without a folder or in one of these top folders are used as they are;
        // "UI/Main.txt" becomes "Assets/GameResources/UI/Main.txt".
        const bool isComplete = slash == name.npos || TOPS.contains(name.substr(0, slash));
        Files::Write(aContent / (isComplete ? name : "Assets/GameResources/" + name), text);
    }
    ::Pack(aContent, aPackage);
}

void Shop::Pack(const Content &aContent, const std::string &aVersion)
{
    MakePackage(mFolder / "content", mFolder / "package", aContent, aVersion);
}

void Shop::Update(const Content &aContent, const std::string &aVersion)
{
    const fs::path update = mFolder / "update", hotfix = mFolder / "data/res";
    MakePackage(mFolder / "new content", update, aContent, aVersion);
    for (const auto &file : fs::recursive_directory_iterator(update))
    {
        const fs::path name = file.path().lexically_relative(update);
        // Only names are compared, so a changed file is installed only if packing has given it
        // another name. The list has the same name in both and is always copied.
        if (!file.is_regular_file() || (fs::exists(mFolder / "package" / name) && name != "AssetList.txt")) continue;
        fs::create_directories((hotfix / name).parent_path());
        fs::copy_file(file, hotfix / name, fs::copy_options::overwrite_existing);
    }
}

void Shop::Begin()
{
    // The instance is created once per process; later calls only initialise it again.
    if (!AssetMgr::Instance) AssetMgr::InitOnLaunch();
    AssetMgr::Instance->Init();
}

void Shop::Run(int aFrames)
{
    // A frame counts as 0.1 seconds, so 300 of them are 30 seconds of game time.
    for (int i = 0; i < aFrames; ++i) Frame::Run(0.1);
    std::this_thread::yield(); // to those who read
}

int Shop::Held()
{
    Quillmark::AssetManager::RuntimeResourceStore::Usage assets, bundles;
    AssetMgr::Instance->RuntimeResStore()->ReportAssetUsage(assets, bundles);
    return int(std::ranges::count_if(bundles, [](const auto &aBundle) { return aBundle.second > 0; }));
}
