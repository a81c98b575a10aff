#include "client/update/UpdateRecord.h"

#include "client/assets/AssetMgr.h"
#include "client/assets/list/AssetListParser.h"
#include "client/files/FileUtils.h"
#include "engine/core/Files.h"
#include "engine/core/Task.h"

#include <algorithm>
#include <set>
#include <sstream>
#include <unordered_set>

using namespace Engine;
using Quillmark::AssetManager::ResourceProvider::AssetListParser;
using Quillmark::Framework::FileUtils;
using Quillmark::Framework::AssetManager::AssetMgr;
namespace fs = std::filesystem;

namespace Quillmark::Game
{
namespace
{
/// By their names in the lists: a line each, such as "5 tide.6fab03.txt".
using Entries = std::set<std::pair<AssetType, std::string>>;

constexpr AssetType TYPES[] = {AssetType::Bundle, AssetType::Video, AssetType::Sqlite, AssetType::Misc,
                               AssetType::Audio};

std::string RecordFile() { return AssetMgr::ResHotfixRoot + ".update_files"; }

/// Gives what the function makes of a list's files of that type, by name.
template <class F>
auto OnFiles(const UpdateFiles::AssetList &aList, AssetType aType, F &&aFunction)
{
    if (aType == AssetType::Bundle) return aFunction(aList.BundleFileMap());
    return aFunction(aList.FilesOf(UpdateFiles::getFileTypeText(aType)));
}

bool IsNeeded(const UpdateRecord::Lists &aNeeded, AssetType aType, const std::string &aName)
{
    const auto isIn = [&](const auto &aFiles) { return aFiles.contains(aName); };
    return std::ranges::any_of(aNeeded, [&](const auto &aList) { return OnFiles(*aList, aType, isIn); });
}

/// Below a folder, in which their paths begin.
std::vector<std::string> FilesIn(const std::string &aFolder, const std::string &aPattern)
{
    auto files = FileUtils::SearchFor(aFolder, aPattern, false).value_or(std::vector<std::string>());
    for (std::string &file : files) file.erase(0, aFolder.size());
    return files;
}

/// For devices whose older clients kept no record: the files that are needed, their other versions, and drafts.
Entries FindUnrecorded(const UpdateRecord::Lists &aNeeded)
{
    constexpr size_t HASH_LENGTH = 32;
    const std::string &root = AssetMgr::ResHotfixRoot, sounds = "audio/", suffix(UpdateFiles::UPDATE_TEMP_SUFFIX);
    Entries entries;
    for (const AssetType type : TYPES)
    {
        std::unordered_set<std::string> plainNames;
        const auto add = [&](const auto &aFiles)
        {
            for (const auto &[name, info] : aFiles)
            {
                entries.emplace(type, name);
                plainNames.insert(AssetListParser::RemoveHashInFileName(name));
            }
        };
        for (const auto &list : aNeeded) OnFiles(*list, type, add);
        for (const std::string &file : FilesIn(root + UpdateFiles::getFileTypeText(type) + "/", "*"))
            if (AssetListParser::ParseHashInFileName(file).size() == HASH_LENGTH &&
                plainNames.contains(AssetListParser::RemoveHashInFileName(file)))
                entries.emplace(type, file);
    }
    for (const std::string &file : FilesIn(root, "*" + suffix))
    {
        const std::string name = file.substr(0, file.size() - suffix.size());
        if (name.starts_with(sounds)) entries.emplace(AssetType::Audio, name.substr(sounds.size()));
        else entries.emplace(AssetType::Misc, name); // or another: their drafts lie together
    }
    return entries;
}

Entries Read(const UpdateRecord::Lists &aNeeded)
{
    if (!FileUtils::IsFileExist(RecordFile(), false)) return FindUnrecorded(aNeeded);
    Entries entries;
    std::istringstream lines(Files::ReadText(RecordFile()));
    std::string name;
    for (int32_t type; lines >> type >> name;) entries.emplace(AssetType(type), name);
    return entries;
}

void Write(const Entries &aEntries)
{
    std::string lines;
    for (const auto &[type, name] : aEntries) lines += std::to_string(int32_t(type)) + " " + name + "\n";
    Files::Write(RecordFile(), lines);
}

void Remove(const Entries::value_type &aEntry, const UpdateRecord::Lists &aNeeded)
{
    const auto &[type, name] = aEntry;
    const SingleAsset asset{0, AssetListParser::ParseHashInFileName(name), "", type, {}};
    const std::string path = UpdateFiles::InstalledPath(name, asset);
    std::error_code ignored; // it takes room, and does no harm
    // Scripts may have written into a database, or put a sound of their own there. Bundles are the client's alone.
    if (type == AssetType::Bundle || FileUtils::CheckFileIntegrity(path, 0, asset.hash).empty())
        fs::remove(path, ignored);
    const auto isNeededAs = [&](AssetType aType) { return IsNeeded(aNeeded, aType, aEntry.second); };
    if (std::ranges::none_of(TYPES, isNeededAs)) fs::remove(UpdateFiles::FetchedPath(name, asset), ignored);
}
}

void UpdateRecord::Add(const SingleAssets &aFiles, const Lists &aNeeded)
{
    Entries entries = Read(aNeeded);
    for (const auto &[name, asset] : aFiles)
    {
        entries.emplace(asset.AssetType, name);
        for (const AssetType twin : asset.Twins) entries.emplace(twin, name);
    }
    Write(entries);
}

void UpdateRecord::RemoveOld(const Lists &aNeeded)
{
    const Entries entries = Read(aNeeded);
    Entries kept;
    std::vector<std::unique_ptr<Task<bool>>> removals; // side by side: some disks take a millisecond for each file
    for (const auto &entry : entries)
        if (IsNeeded(aNeeded, entry.first, entry.second)) kept.insert(entry);
        else removals.push_back(std::make_unique<Task<bool>>([&] { return Remove(entry, aNeeded), true; }));
    for (const auto &removal : removals) removal->Result();
    if (!removals.empty() || !FileUtils::IsFileExist(RecordFile(), false)) Write(kept);
}
}
