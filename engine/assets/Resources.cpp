/*
 * Keeps one bundle for the app's own resources and finds assets in it by a path without extension.
 */
#include "engine/assets/Resources.h"

#include "engine/assets/BundledAsset.h"

#include <algorithm>
#include <iterator>

namespace Engine
{
static Ref<AssetBundle> bundle;

void Resources::Open(std::shared_ptr<Stream> aStream)
{
    Close();
    bundle = AssetBundle::Load(std::move(aStream), "of the app's own resources");
    if (!bundle) throw std::runtime_error("the app's own resources can't be read");
}

void Resources::Close() { DestroyNow(bundle); }

namespace
{
std::vector<std::shared_ptr<BundledAsset>> Find(const std::string &aPath)
{
    // For "image/en/logo" this takes "Resources/image/en/logo.png", but neither "logo2.png", where
    // the dot comes too late, nor "logo.de.png", which has a second one.
    const std::string begin = "Resources/" + aPath + ".";
    std::vector<std::shared_ptr<BundledAsset>> found;
    for (const std::string &path : bundle ? bundle->Paths() : std::vector<std::string>())
        if (path.starts_with(begin) && path.find('.', begin.size()) == path.npos)
            found.push_back(AssetBundle::LoadPathAsync(path, 0));
    return found;
}
}

void Resources::Begin(std::initializer_list<std::string> aPaths)
{
    std::vector<std::shared_ptr<BundledAsset>> all;
    // All are asked for before the first wait, so that their files can be read side by side.
    for (const std::string &path : aPaths) std::ranges::move(Find(path), std::back_inserter(all));
    for (const auto &asset : all) asset->Begin();
}

bool Resources::Has(const std::string &aPath) { return !Find(aPath).empty(); }

Object *Resources::Load(const std::string &aPath, const Class &aType)
{
    // Goes in the order of the bundle's paths and waits for no file behind the one that fits.
    for (const auto &asset : Find(aPath))
        for (Object *object : asset->AllAssets())
            if (object->Is(aType)) return object;
    return nullptr;
}
}
