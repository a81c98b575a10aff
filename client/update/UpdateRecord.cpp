#include "client/update/UpdateRecord.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/HotfixFiles.h"
#include "client/assets/ListChoice.h"
#include "client/files/FileUtils.h"
#include "engine/core/Files.h"
#include "engine/core/LowerCase.h"
#include "engine/core/Task.h"

#include <fstream>
#include <set>

using namespace Engine;
using Quillmark::AssetManager::ResourceProvider::AssetListParser;
using Quillmark::Framework::FileUtils;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::AssetManager::HotfixFiles;
using Quillmark::Framework::AssetManager::LoadPackageList;

namespace Quillmark::Game
{
namespace
{
/// Files' names as lists have them, behind their types: "misc/tide.6fab03.txt".
using Names = std::set<std::string>;

/// The first line has the versions for which the others were last looked through, if nothing has been added since.
std::string RecordFile() { return AssetMgr::ResHotfixRoot + ".update_files"; }

Names Read()
{
    Names names;
    std::ifstream lines(RecordFile());
    for (std::string line; std::getline(lines, line);)
        if (line.find('/') != line.npos) names.insert(line);
    return names;
}

void Write(const std::string &aVersions, const Names &aNames)
{
    std::string text = aVersions + "\n";
    for (const std::string &name : aNames) text += name + "\n";
    Files::Write(RecordFile(), text);
}

/// What that version needs in the updates' folder: all that the package lacks, and what is copied out of asset packs.
void AddNeeded(Names &aNames, const UpdateFiles::AssetList &aVersion, const UpdateFiles::AssetList &aPackage)
{
    for (const auto &[name, info] : aVersion.BundleFileMap())
        if (!aPackage.BundleFileMap().contains(name))
            aNames.insert(std::string(AssetMgr::ResTypeAssetBundle) + "/" + name);
    for (const auto &[type, files] : aVersion.ResFileMap())
    {
        const bool isMeta = type == AssetMgr::ResTypeMeta, // updates bring no such files
            isCopied = AssetMgr::UseABB && (isMeta || type == AssetMgr::ResTypeAudio);
        for (const auto &[name, info] : files)
            if (isCopied || !(isMeta || aPackage.FilesOf(type).contains(name))) aNames.insert(type + "/" + name);
    }
}

/// Adds what older clients, which kept no record, have left on the device: other versions of these files.
void AddUnrecorded(Names &aNames)
{
    constexpr size_t HASH_LENGTH = 32;
    Names plainNames;
    for (const std::string &name : aNames) plainNames.insert(AssetListParser::RemoveHashInFileName(name));
    const std::string &root = AssetMgr::ResHotfixRoot;
    for (const std::string &file : FileUtils::SearchFor(root, "*", false).value_or(std::vector<std::string>()))
        if (const std::string name = file.substr(root.size());
            AssetListParser::ParseHashInFileName(name).size() == HASH_LENGTH &&
            plainNames.contains(AssetListParser::RemoveHashInFileName(name)))
            aNames.insert(name);
}

void Remove(const std::string &aName)
{
    const size_t slash = aName.find('/');
    const std::string type = aName.substr(0, slash), name = aName.substr(slash + 1),
                      hash = AssetListParser::ParseHashInFileName(aName), path = HotfixFiles::PathOf(type, name, hash);
    // Scripts may have written into a database, or put a sound of their own there. Only the client writes the large
    // ones.
    const bool isUnchanged = type == AssetMgr::ResTypeAssetBundle || type == AssetMgr::ResTypeVideo ||
                             FileUtils::CheckFileIntegrity(path, 0, hash).empty();
    std::error_code ignored; // a file that stays only takes room
    if (isUnchanged) std::filesystem::remove(path, ignored);
    const AssetType kind = type == AssetMgr::ResTypeAudio ? AssetType::Audio : AssetType::Bundle;
    std::filesystem::remove(UpdateFiles::FetchedPath(name, {0, hash, "", kind, {}}), ignored);
    // What a cut-off copy has left, as no other file may ever be written there.
    Files::RemoveDrafts(std::filesystem::path(path).parent_path());
}
}

void UpdateRecord::Add(const UpdateFiles::AssetList &aVersion)
{
    Names names = Read();
    AddNeeded(names, aVersion, *LoadPackageList());
    if (!FileUtils::IsFileExist(RecordFile(), false)) AddUnrecorded(names);
    Write("", names);
}

void UpdateRecord::RemoveOld(const std::vector<std::shared_ptr<const UpdateFiles::AssetList>> &aNeeded)
{
    std::string versions = AssetMgr::Instance->PackageVersion, last;
    for (const auto &list : aNeeded) versions += " " + list->Version;
    if (!std::getline(std::ifstream(RecordFile()), last) || last == versions) return;

    const auto package = LoadPackageList();
    Names needed, lowerCase, kept;
    for (const auto &list : aNeeded) AddNeeded(needed, *list, *package);
    for (const std::string &name : needed) lowerCase.insert(ToLower(name)); // some disks take "Tide" and "tide" for one
    std::vector<std::unique_ptr<Task<bool>>> removals; // side by side: some disks take a millisecond for each file
    for (const std::string &name : Read())
        if (lowerCase.contains(ToLower(name))) kept.insert(name);
        else removals.push_back(std::make_unique<Task<bool>>([name] { return Remove(name), true; }));
    for (const auto &removal : removals) removal->Result();
    Write(versions, kept);
}
}
