#pragma once

#include "engine/assets/AssetBundle.h"

#include <map>

namespace Quillmark::Asset
{
struct BundleEntry;
/// A bundle, then all that it needs. They stay loaded as long as somebody has this list.
using Bundles = std::shared_ptr<const std::vector<std::shared_ptr<BundleEntry>>>;

struct BundleEntry
{
    Engine::Ref<Engine::AssetBundle> Bundle;
    /// The list that begins with this bundle, as long as somebody has it.
    std::weak_ptr<Bundles::element_type> All;
};

/// The loaded bundles of the older asset system, by name.
class BundleCache
{
public:
    /// Loads what isn't there. None if it, or one that it needs, can't be loaded, which is logged.
    static Bundles Load(const std::string &aName);
    /// Unloads all that nobody has, with their assets.
    static void Shrink();

    static std::map<std::string, std::shared_ptr<BundleEntry>> entries;
};
}
