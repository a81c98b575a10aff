#include "client/assets/legacy/BundleCache.h"

#include "client/assets/AssetStatistics.h"
#include "client/assets/legacy/Utils.h"
#include "client/core/Log.h"
#include "protocol/data/manifest.pb.h"

#include <unordered_set>

using Quillmark::AssetTool::AssetStatistics;
using Quillmark::Framework::Log;

namespace Quillmark::Asset
{
std::map<std::string, std::shared_ptr<BundleEntry>> BundleCache::entries;

namespace
{
std::shared_ptr<BundleEntry> LoadOne(const std::string &aName)
{
    if (const auto known = BundleCache::entries.find(aName); known != BundleCache::entries.end()) return known->second;
    Engine::AssetBundle *bundle = Utils::LoadAssetBundle(aName);
    if (!bundle) return nullptr;
    AssetStatistics::Bundle(aName, 1);
    return BundleCache::entries[aName] = std::make_shared<BundleEntry>(BundleEntry{bundle, {}});
}
}

Bundles BundleCache::Load(const std::string &aName)
{
    if (const auto known = entries.find(aName); known != entries.end())
        if (const Bundles all = known->second->All.lock()) return all;

    const auto all = std::make_shared<std::vector<std::shared_ptr<BundleEntry>>>();
    std::vector<std::string> names{aName}; // grows by the bundles that each one needs
    std::unordered_set<std::string> seen{aName};
    for (size_t i = 0; i < names.size(); ++i)
    {
        const std::string name = names[i];
        if (const pb::BundleInfo *info = Utils::GetBundleInfo(name))
        {
            all->push_back(LoadOne(name));
            if (!all->back()) return nullptr;
            for (const std::string &needed : info->dependencies())
                if (seen.insert(needed).second) names.push_back(needed);
        }
        else if (i) Log::Fatal("Dependency asset bundle " + name + " not in manifest");
        else
        {
            Log::Fatal("Bundle with key " + name + " does not exist in \"Manifest\", maybe need rebuild");
            return nullptr;
        }
    }
    all->front()->All = all;
    return all;
}

void BundleCache::Shrink()
{
    std::erase_if(entries,
                  [](const auto &aEntry)
                  {
                      if (aEntry.second.use_count() > 1) return false;
                      AssetStatistics::Bundle(aEntry.first, -1);
                      if (aEntry.second->Bundle) aEntry.second->Bundle->Unload();
                      return true;
                  });
}
}
