/*
 * Times the loading of an asset that is already loaded, against looking up its key in a map of
 * equal size. LoadedAssets writes one bundle, describes it in a list, puts a provider over both
 * and starts the global AssetMgr with it, then loads every asset once. main reaches the manager
 * through AssetMgr::Instance, so the fixture has to live as long as the measuring does.
 */
#include "client/assets/list/AssetList.h"
#include "client/assets/list/ResourceProviderImpl.h"
#include "client/assets/manager/AssetMgr.h"
#include "client/assets/manager/Log.h"
#include "engine/coding/ZipWriter.h"
#include "engine/core/Files.h"
#include "support/Compare.h"

#include <filesystem>

using namespace Engine;
using namespace Quillmark::AssetManager;

namespace
{
/// A manager that holds so many loaded assets.
class LoadedAssets
{
public:
    explicit LoadedAssets(int aCount)
    {
        const std::string root = "assets/gameresources/ui/pages/expedition/harbour"; // as deep as a game's usually are
        auto bundle = std::make_shared<ResourceProvider::BundleFileInfo>();
        bundle->AssetPathRoot = root;
        ZipWriter archive;
        for (int i = 0; i < aCount; ++i)
        {
            const std::string name = "tile" + std::to_string(i) + ".txt";
            // The archive and Keys take the full path, while the bundle's description takes the
            // bare name below its AssetPathRoot. The three have to agree, or a key would not lead
            // to its file.
            archive.Add(root + "/" + name, {});
            bundle->AssetSubPathArr.push_back(name);
            Keys.push_back(root + "/" + name);
        }
        Files::Write(mFolder / "tiles.0.ab", archive.Finish());

        const auto list = std::make_shared<ResourceProvider::AssetList>();
        list->SetBundleFileMap({{"tiles.0.ab", bundle}});
        // The runtime data is brought up to date after the map is set and before the provider gets
        // the list.
        list->UpdateRuntimeData();
        const auto provider = std::make_shared<ResourceProviderImpl>(list);
        provider->AddBundleProvider(std::make_unique<ResourceProvider::BundleProviderHotUpdate>(mFolder, false));
        // Debug lines are declined before the manager is made, so that writing them is not part of
        // what is timed.
        Log::IsDebugWanted = [] { return false; };
        AssetMgr::CreateAssetMgrInstance("AssetMgr");
        AssetMgr::Instance->Init(provider);
        // Holding these references for the fixture's whole life means that the timed loads ask for
        // assets already in use.
        for (const std::string &key : Keys) mReferences.push_back(AssetMgr::Instance->LoadAssetSync(key, 0));
    }
    ~LoadedAssets()
    {
        // The references are still held at this point, since members are destroyed only after the
        // destructor's body.
        AssetMgr::Instance->ResetSync();
        std::filesystem::remove_all(mFolder);
    }

    std::vector<std::string> Keys;

private:
    const std::filesystem::path mFolder = std::filesystem::temp_directory_path() / "bench-assets";
    std::vector<AssetReferencePtr> mReferences;
};
}

int main()
{
    constexpr int COUNT = 50'000, A_FRAME = 100;
    const LoadedAssets assets(COUNT);
    AssetMgr &manager = *AssetMgr::Instance;
    std::unordered_map<std::string, int> map;
    // The map gets the same 50,000 keys, so that both sides search among equally many.
    for (const std::string &key : assets.Keys) map.emplace(key, 1);

    // One from the middle, tile25000.txt, is used on both sides.
    const std::string &key = assets.Keys[COUNT / 2];
    const bool reached = Compare({"a loaded asset loaded and given back",
                                  [&]
                                  {
                                      // The reference goes back to the pool at once, so loads and
                                      // returns alternate and the asset's own reference in the
                                      // fixture remains.
                                      for (int i = 0; i < A_FRAME; ++i)
                                          AssetReference::Pool->Restore(manager.LoadAssetSync(key, 0));
                                      // One update follows 100 loads, so a hundredth of its cost
                                      // falls on each.
                                      manager.OnUpdate();
                                  },
                                  "its key looked up in a map",
                                  [&]
                                  {
                                      for (int i = 0; i < A_FRAME; ++i) Keep(map.find(key)->second);
                                  },
                                  10, A_FRAME});
    return reached ? 0 : 1;
}
