/*
 * Times a hundred ships taken from AssetManager's pool and handed back against a hundred loaded
 * and destroyed, each round ending with one frame. The package is written to a folder of this
 * process's own and opened before the manager is first used.
 */
#include "client/assets/instances/AssetManager.h"

#include "engine/core/Files.h"
#include "engine/scene/Frame.h"
#include "support/Compare.h"
#include "support/Package.h"

#include <cstdlib>
#include <unistd.h>

using namespace Engine;
using ResourceManager::AssetManager;

namespace
{
/// A ship of 25 objects.
std::string Ship()
{
    std::string sails;
    // Only the first sail has no comma before it. The 24 sails and the ship that holds them make
    // 25 objects.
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
    OpenPackage(folder);

    constexpr int COUNT = 100;
    auto &objects = *AssetManager::instance();
    SceneObject *kept = objects.SyncLoadObj("Ship.objtpl", nullptr, {}); // so that the template stays
    const auto pooled = [&]
    {
        // Each ship goes back before the next is asked for, so the loop has no more than one out
        // at a time.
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
    // The order matters: the kept ship goes while its manager still exists, and the folder goes
    // after the application has ended.
    objects.DestroyObj(kept);
    AssetManager::DestroyInstance();
    Application::End();
    std::filesystem::remove_all(folder);
    return reached ? EXIT_SUCCESS : EXIT_FAILURE;
}
