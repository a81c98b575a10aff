#include "client/assets/instances/AssetManager.h"

#include "client/assets/AssetMgr.h"
#include "client/core/Log.h"
#include "engine/core/Console.h"
#include "engine/core/Files.h"
#include "engine/core/Folders.h"
#include "engine/core/Library.h"
#include "engine/scene/Frame.h"
#include "native/Native.h"
#include "support/Compare.h"
#include "tools/pack/Pack.h"

#include <cstdlib>
#include <unistd.h>

using namespace Engine;
using Quillmark::Framework::Log;
using Quillmark::Framework::AssetManager::AssetMgr;
using ResourceManager::AssetManager;

namespace
{
/// A ship of 25 objects.
std::string Ship()
{
    std::string sails;
    for (int i = 0; i < 24; ++i)
        sails += std::string(i ? "," : "") +
                 R"({ "name": "Sail", "position": [0, 1, 0], "components": [{ "type": "Engine.SpriteRenderer" }] })";
    return R"({ "name": "Ship", "children": [)" + sails + "] }";
}
}

int main()
{
    const auto folder = std::filesystem::temp_directory_path() / ("bench-instances-" + std::to_string(getpid()));
    Files::Write(folder / "content/Assets/GameResources/Ship.objtpl", Ship());
    Pack(folder / "content", folder / "package");
    Folders::Package = folder / "package";
    Folders::Persistent = folder / "data";
    const Entry<decltype(SetPackagePath)> setPackage{"native", "SetPackagePath"};
    setPackage(Folders::Package.c_str());
    Log::OutputLevel = Log::LogLevel::Warn;
    Console::Shown = ELine::WARNING;
    AssetMgr::InitOnLaunch();
    AssetMgr::Instance->Init();

    constexpr int COUNT = 100;
    auto &objects = *AssetManager::instance();
    SceneObject *kept = objects.SyncLoadObj("Ship.objtpl", nullptr, {}); // so that the template stays
    const auto pooled = [&]
    {
        for (int i = 0; i < COUNT; ++i) objects.DestroyObj_Pool(objects.SyncLoadObj_Pool("Ship.objtpl", nullptr, {}));
        Frame::Run(0.01);
    };
    const auto fresh = [&]
    {
        for (int i = 0; i < COUNT; ++i) objects.DestroyObj(objects.SyncLoadObj("Ship.objtpl", nullptr, {}));
        Frame::Run(0.01);
    };
    const bool reached =
        Compare({"a ship of 25 objects from the pool and back", pooled, "made anew and destroyed", fresh, 0.5, COUNT});
    objects.DestroyObj(kept);
    AssetManager::DestroyInstance();
    Application::End();
    std::filesystem::remove_all(folder);
    return reached ? EXIT_SUCCESS : EXIT_FAILURE;
}
