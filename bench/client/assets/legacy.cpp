/*
 * Loads the same 1,000 small text files through QMAsset and through AssetMgr, letting go of all of
 * them within each round. The files and the manifest are written before the package is opened, and
 * QMAsset is initialised after that.
 */
#include "client/assets/AssetMgr.h"
#include "client/assets/legacy/QMAsset.h"
#include "engine/core/Files.h"
#include "engine/scene/Frame.h"
#include "support/Compare.h"
#include "support/Package.h"

#include <cstdlib>
#include <unistd.h>

using namespace Engine;
using Quillmark::Asset::BundleCache;
using Quillmark::Asset::QMAsset;
using Quillmark::Framework::AssetManager::AssetMgr;

int main()
{
    constexpr int COUNT = 1000;
    const auto folder = std::filesystem::temp_directory_path() / ("bench-legacy-" + std::to_string(getpid()));
    std::vector<std::string> paths;
    for (int i = 0; i < COUNT; ++i)
    {
        // A hundred files share a folder: number 250 becomes Texts2/250.txt.
        paths.push_back("Texts" + std::to_string(i / 100) + "/" + std::to_string(i) + ".txt");
        Files::Write(folder / "content/Assets/GameResources" / paths.back(), "ahoy");
    }
    Files::Write(folder / "content/package.json", R"({ "manifest": true })");
    OpenPackage(folder);
    QMAsset::Init();

    const auto older = [&]
    {
        for (const std::string &path : paths) QMAsset::Request(path);
        // Returns start only after the last request, so all the paths are in use at once in
        // between.
        for (const std::string &path : paths) QMAsset::Return(path, 1);
        QMAsset::UnloadUnused();
        Frame::Run(0.01);
        // An entry left over would spare the next round some of its loading and falsify the time,
        // so the run stops.
        if (!BundleCache::entries.empty()) std::abort();
    };
    const auto newer = [&]
    {
        std::vector<Quillmark::AssetManager::AssetReferencePtr> held;
        for (const std::string &path : paths) held.push_back(AssetMgr::Instance->LoadAssetSync(path, 2));
        // The references go before the frame and the GC call, which then run with none of them
        // held here.
        held.clear();
        Frame::Run(0.01);
        AssetMgr::Instance->GC();
    };
    const bool reached =
        Compare({"an asset loaded by the older system, and unloaded", older, "by the newer one", newer, 1.2, COUNT});
    Application::End();
    std::filesystem::remove_all(folder);
    return reached ? EXIT_SUCCESS : EXIT_FAILURE;
}
