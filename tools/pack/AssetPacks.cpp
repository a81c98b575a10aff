#include "tools/pack/AssetPacks.h"

#include "client/assets/list/AssetListParser.h"
#include "client/assets/list/PackageFiles.h"
#include "engine/coding/ZipWriter.h"
#include "engine/core/Files.h"

#include <map>
#include <set>

using namespace Engine;
using Quillmark::AssetManager::ResourceProvider::AssetListParser;
namespace fs = std::filesystem;

namespace
{
const std::string LIST(PackageFiles::ASSET_LIST_FILE);

/// The packs by the files' folders. The others are read from the package: some before the packs are there.
using Packs = std::map<std::string, std::string>;

Packs PacksOf(const fs::path &aPackage)
{
    if (!fs::exists(aPackage / LIST)) throw std::runtime_error(aPackage.string() + " is no package");
    if (fs::exists(aPackage / PackageFiles::OBB_SUB_CHECK_FILE))
        return {{"bundles", "respack"}, {"sqlite", "respack"}, {"movie", "respack"}, {"audio", "respack"}};
    if (fs::exists(aPackage / PackageFiles::AAB_CHECK_FILE))
        return {{"bundles", "bundlepack"}, {"sqlite", "bundlepack"}, {"audio", "respack"}, {"meta", "respack"}};
    throw std::runtime_error(aPackage.string() + " has no file OBBSUBCheck or AndroidAppBundle, so it uses no packs");
}

/// Empty if the file stays in the package.
std::string PackOf(const std::string &aFile, const Packs &aPacks)
{
    const auto pack = aPacks.find(aFile.substr(0, aFile.find('/')));
    if (pack == aPacks.end()) return {};
    // The list of databases is no database, and only one of the marks lets the client read it out of a pack.
    const bool isList = aFile.starts_with("sqlite/Manifest_DB.");
    return isList && pack->second == "bundlepack" ? "" : pack->second;
}

/// The package's name for the file, but sounds without their hash, as the sound engine names them.
std::string NameInPack(const std::string &aFile)
{
    return "assets/assetpack/" + (aFile.starts_with("audio/") ? AssetListParser::RemoveHashInFileName(aFile) : aFile);
}

void ClearPackage(const fs::path &aFolder)
{
    if (fs::exists(aFolder) && !fs::exists(aFolder / LIST))
        throw std::runtime_error(aFolder.string() + " is no package, and has files already");
    fs::remove_all(aFolder);
}
}

void MakeAssetPacks(const fs::path &aPackage, const fs::path &aFolder)
{
    const Packs packs = PacksOf(aPackage);
    std::set<std::string> files; // sorted, so that each run gives the same packs
    for (const auto &file : fs::recursive_directory_iterator(aPackage))
        if (file.is_regular_file()) files.insert(file.path().lexically_relative(aPackage));

    ClearPackage(aFolder / "package");
    std::map<std::string, ZipWriter> archives;
    for (const auto &[folder, pack] : packs)
        if (const auto [archive, isNew] = archives.try_emplace(pack); isNew)
            archive->second.AddStored(NameInPack(LIST), Files::Read(aPackage / LIST));
    for (const std::string &file : files)
        if (const std::string pack = PackOf(file, packs); !pack.empty())
            archives[pack].AddStored(NameInPack(file), Files::Read(aPackage / file));
        else
        {
            fs::create_directories((aFolder / "package" / file).parent_path());
            fs::copy_file(aPackage / file, aFolder / "package" / file);
        }
    for (auto &[pack, archive] : archives) Files::Write(aFolder / (pack + ".zip"), archive.Finish());
}
