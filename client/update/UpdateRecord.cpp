#include "client/update/UpdateRecord.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/HotfixFiles.h"
#include "client/files/FileUtils.h"
#include "engine/core/Files.h"
#include "engine/core/LowerCase.h"
#include "engine/core/Task.h"

#include <algorithm>
#include <set>
#include <sstream>

using namespace Engine;
using Quillmark::AssetManager::ResourceProvider::AssetListParser;
using Quillmark::Framework::FileUtils;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::AssetManager::HotfixFiles;
namespace fs = std::filesystem;

namespace Quillmark::Game
{
namespace
{
/// As lists have them, behind their types: "misc/tide.6fab03.txt".
using Names = std::set<std::string>;

constexpr AssetType TYPES[] = {AssetType::Bundle, AssetType::Video, AssetType::Sqlite, AssetType::Misc,
                               AssetType::Audio};

std::string RecordFile() { return AssetMgr::ResHotfixRoot + ".update_files"; }

std::string NameOf(AssetType aType, const std::string &aName)
{
    return UpdateFiles::getFileTypeText(aType) + "/" + aName;
}

void AddTo(Names &aNames, const UpdateFiles::AssetList &aList)
{
    for (const auto &[name, info] : aList.BundleFileMap()) aNames.insert(NameOf(AssetType::Bundle, name));
    for (const AssetType type : TYPES)
        for (const auto &[name, info] : aList.FilesOf(UpdateFiles::getFileTypeText(type)))
            aNames.insert(NameOf(type, name));
}

/// Of all below the updates' folder, in which their paths begin.
std::vector<std::string> FilesLike(const std::string &aPattern)
{
    const std::string &root = AssetMgr::ResHotfixRoot;
    auto files = FileUtils::SearchFor(root, aPattern, false).value_or(std::vector<std::string>());
    for (std::string &file : files) file.erase(0, root.size());
    return files;
}

/// For devices whose older clients kept no record: the newest version's files, and others of theirs. Scripts may have
/// put files of their own into the list in force, which has to stay out of this.
Names FindUnrecorded(const UpdateFiles::AssetList &aNewest)
{
    constexpr size_t HASH_LENGTH = 32;
    Names names, plainNames;
    AddTo(names, aNewest);
    for (const std::string &name : names) plainNames.insert(AssetListParser::RemoveHashInFileName(name));
    for (const std::string &file : FilesLike("*"))
        if (AssetListParser::ParseHashInFileName(file).size() == HASH_LENGTH &&
            plainNames.contains(AssetListParser::RemoveHashInFileName(file)))
            names.insert(file);
    return names;
}

Names Read(const UpdateRecord::Lists &aNeeded)
{
    if (!FileUtils::IsFileExist(RecordFile(), false)) return FindUnrecorded(*aNeeded.back());
    Names names;
    std::istringstream lines(Files::ReadText(RecordFile()));
    for (std::string name; std::getline(lines, name);) names.insert(name);
    return names;
}

void Write(const Names &aNames)
{
    std::string lines;
    for (const std::string &name : aNames) lines += name + "\n";
    Files::Write(RecordFile(), lines);
}

void Remove(const std::string &aName)
{
    const size_t slash = aName.find('/');
    const std::string type = aName.substr(0, slash), hash = AssetListParser::ParseHashInFileName(aName),
                      path = HotfixFiles::PathOf(type, aName.substr(slash + 1), hash);
    // Scripts may have written into a database, or put a sound of their own there. Only the client writes the large
    // ones.
    const bool isUnchanged = type == AssetMgr::ResTypeAssetBundle || type == AssetMgr::ResTypeVideo ||
                             FileUtils::CheckFileIntegrity(path, 0, hash).empty();
    std::error_code ignored; // it takes room, and does no harm
    if (isUnchanged) fs::remove(path, ignored);
}

/// What cut-off downloads have left, unless it is to be used yet.
void RemoveDrafts(const Names &aNeeded)
{
    const std::string suffix(UpdateFiles::UPDATE_TEMP_SUFFIX);
    for (const std::string &file : FilesLike("*" + suffix))
    {
        const std::string name = ToLower(file.substr(0, file.size() - suffix.size())); // sounds have their folder
        const auto isNeededAs = [&](AssetType aType) { return aNeeded.contains(NameOf(aType, name)); };
        std::error_code ignored;
        if (!aNeeded.contains(name) && std::ranges::none_of(TYPES, isNeededAs))
            fs::remove(AssetMgr::ResHotfixRoot + file, ignored);
    }
}
}

void UpdateRecord::Add(const SingleAssets &aFiles, const Lists &aNeeded)
{
    Names names = Read(aNeeded);
    for (const auto &[name, asset] : aFiles)
    {
        names.insert(NameOf(asset.AssetType, name));
        for (const AssetType twin : asset.Twins) names.insert(NameOf(twin, name));
    }
    Write(names);
}

void UpdateRecord::RemoveOld(const Lists &aNeeded, const UpdateFiles::AssetList &aPackage)
{
    Names listed, packaged, needed, kept;
    for (const auto &list : aNeeded) AddTo(listed, *list);
    AddTo(packaged, aPackage);
    for (const std::string &name : listed)
        if (!packaged.contains(name)) needed.insert(ToLower(name)); // some disks take "Tide" and "tide" for one
    const Names names = Read(aNeeded);
    std::vector<std::unique_ptr<Task<bool>>> removals; // side by side: some disks take a millisecond for each file
    for (const std::string &name : names)
        if (needed.contains(ToLower(name))) kept.insert(name);
        else removals.push_back(std::make_unique<Task<bool>>([&name] { return Remove(name), true; }));
    if (removals.empty() && FileUtils::IsFileExist(RecordFile(), false)) return;
    for (const auto &removal : removals) removal->Result();
    RemoveDrafts(needed);
    Write(kept);
}
}
