#include "tools/pack/Publish.h"

#include "client/assets/list/AssetList.h"
#include "engine/coding/Digest.h"
#include "engine/core/Files.h"

#include <fstream>

using namespace Engine;
using namespace Quillmark::AssetManager::ResourceProvider;
namespace fs = std::filesystem;

namespace
{
bool IsWithin(const fs::path &aFolder, const fs::path &aOther)
{
    const std::string folder = fs::weakly_canonical(aFolder) / "", other = fs::weakly_canonical(aOther) / "";
    return folder.starts_with(other);
}

/// Whether the folder has another list of the same version.
bool HasOther(const Published &aPublished, const fs::path &aFolder)
{
    for (const auto &entry : fs::directory_iterator(aFolder))
    {
        const std::string name = entry.path().filename();
        if (!name.starts_with("AssetList.") || name == aPublished.List) continue;
        std::string version;
        std::getline(std::ifstream(entry.path()), version);
        if (version == aPublished.Version) return true;
    }
    return false;
}

std::vector<std::string> DoubtsAbout(const Published &aPublished, const fs::path &aPackage, const fs::path &aFolder)
{
    std::vector<std::string> doubts;
    if (HasOther(aPublished, aFolder))
        doubts.push_back("version " + aPublished.Version + " was there before, with other content: see package.json");
    if (!fs::exists(aPackage / "OBBCheck") && !fs::exists(aPackage / "OBB800MCheck"))
        doubts.push_back("players who install this package itself will get no updates, for it has no file OBBCheck");
    return doubts;
}
}

Published Publish(const fs::path &aPackage, const fs::path &aFolder, const std::function<void(double)> &aProgress)
{
    const fs::path file = aPackage / "AssetList.txt";
    if (!fs::is_regular_file(file)) throw std::runtime_error(aPackage.string() + " is no package: pack makes one");
    if (IsWithin(aFolder, aPackage)) throw std::runtime_error(aFolder.string() + " is in the package");
    const std::string text = Files::ReadText(file);
    BundleFileMap bundles;
    ResFileMap others;
    ExtraInfoMap extra;
    AssetList list;
    if (!list.Init(text) || !AssetListParser::ParseAssetList(text, bundles, others, extra))
        throw std::runtime_error(file.string() + " can't be read");

    std::vector<std::pair<fs::path, fs::path>> copies; // from the package to the folder
    for (const auto &[name, info] : bundles) copies.emplace_back(aPackage / "bundles" / name, aFolder / name);
    for (const auto &[type, files] : others)
        for (const auto &[name, info] : files) copies.emplace_back(aPackage / type / name, aFolder / name);

    Published published{list.Version, "AssetList." + Digest::Of("MD5", text), copies.size()};
    for (size_t i = 0; i < copies.size(); ++i)
    {
        const auto &[source, target] = copies[i];
        if (aProgress) aProgress(double(i) / double(copies.size()));
        if (fs::exists(target)) continue; // its name has its hash, and it came whole
        Files::Write(target, [&source = source](const Files::Pieces &aWrite) { Files::Read(source, aWrite); });
        ++published.NewFiles;
    }
    Files::Write(aFolder / published.List, text);
    published.Doubts = DoubtsAbout(published, aPackage, aFolder);
    return published;
}
