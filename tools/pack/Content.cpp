/*
 * Walks through the content folder and sorts its files into the parts of the package. The folder
 * at the top of a file's path decides what becomes of it; a file that doesn't fit is added to the
 * faults, and the walk goes on. Parts are gathered in a map and their sources sorted by path, so
 * the result doesn't depend on the order in which the file system lists them. The fingerprint
 * needs that, since it takes the sources in their order.
 */
#include "tools/pack/Content.h"

#include "client/ciphers/Encrypt.h"
#include "engine/assets/BundleFiles.h"
#include "engine/coding/Digest.h"
#include "engine/core/LowerCase.h"
#include "tools/pack/SoundIndex.h"
#include "tools/pack/Tables.h"

#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>

namespace fs = std::filesystem;

namespace
{
// Files below these keep their path as their place. The message for unknown folders in Add spells
// the names out again, so both have to change together.
constexpr const char *TYPES[] = {"sqlite", "misc", "movie", "audio", "meta"};

bool IsUtf8(const std::string &aText)
{
    try
    {
        // Making the value accepts any bytes; it is `dump` that throws if they aren't valid UTF-8.
        nlohmann::json(aText).dump();
        return true;
    }
    catch (const nlohmann::json::exception &)
    {
        return false;
    }
}

class Reader
{
public:
    Reader(const fs::path &aFolder, Faults &aFaults) : mFolder(aFolder), mFaults(aFaults) {}

    std::vector<Part> Read()
    {
        using Iterator = fs::recursive_directory_iterator;
        std::vector<fs::path> open{fs::canonical(mFolder)}; // the folders around the file, wherever links lead
        for (Iterator file(mFolder, fs::directory_options::follow_directory_symlink); file != Iterator(); ++file)
        {
            const std::string path = file->path().lexically_relative(mFolder).generic_string();
            std::error_code error;
            // For a link that leads nowhere this is false instead of an exception, so the file
            // goes to Add, which refuses it.
            const bool isFolder = file->is_directory(error);
            // Only "art" at the top is left out, as the path is compared whole. For a folder the
            // call keeps the walk from going in; a file is just passed over.
            if (file->path().filename().string().starts_with('.') || path == "art") file.disable_recursion_pending();
            else if (!isFolder) Add(*file, path);
            else
            {
                // Drops the folders that the walk has left. At depth 0 only the content folder
                // itself stays, and the new folder is put behind it.
                open.resize(size_t(file.depth()) + 1);
                open.push_back(fs::canonical(*file));
                // If the real path is in the list before its last entry, the folder is inside
                // itself, and following it wouldn't end.
                if (std::ranges::find(open, open.back()) == open.end() - 1) continue;
                Refuse(*file, "the link leads back to a folder that it is in");
                file.disable_recursion_pending();
            }
        }
        // Needs the parts of all sounds, so it has to wait for the end of the walk.
        AddSoundIndex();
        std::vector<Part> parts;
        for (auto &[key, part] : mParts)
        {
            std::ranges::sort(part.Sources, {}, &Source::Path);
            parts.push_back(std::move(part));
        }
        return parts;
    }

private:
    void Refuse(const fs::path &aFile, const char *aReason) { mFaults.push_back(aFile.string() + ": " + aReason); }

    void Add(const fs::directory_entry &aFile, const std::string &aPath)
    {
        const std::string top = aPath.substr(0, aPath.find('/'));
        const std::string folder = aPath.substr(0, aPath.rfind('/'));
        const auto add = [&](Part::EKind aKind, const std::string &aPlace, const std::string &aName)
        {
            // Bundles are told apart by their folder and not by their place: "Assets/A B" and
            // "Assets/A.B" both get "assets_a_b.ab" but stay two parts. Others are kept by place,
            // so all tables come together in one part.
            const std::string &key = aKind == Part::EKind::BUNDLE ? folder : aPlace;
            Part &part = mParts.try_emplace(key, Part{aKind, aPlace, {}}).first->second;
            part.Sources.push_back({aFile.path(), aName, aFile.file_size(), ChangeOf(aFile)});
        };
        const auto refuse = [&](const char *aReason) { Refuse(aFile, aReason); };

        std::error_code error;
        if (!aFile.is_regular_file(error)) return refuse("it is no file, or a link to none");
        if (!IsUtf8(aPath)) return refuse("a file's name must be UTF-8");
        if (aPath.find_first_of("\r\n") != aPath.npos) return refuse("a file's name can't have line breaks");
        // Without a slash `top` is the whole path, so this is a file right in the content folder.
        // It becomes a mark, except "package.json", which is left out without a fault.
        if (top == aPath)
        {
            if (aPath == "AssetList.txt" || aPath == "resources" || aPath == "bundles")
                refuse("the package has something else of that name");
            else if (aPath != "package.json") add(Part::EKind::MARK, aPath, aPath);
        }
        else if (top == "tables") add(Part::EKind::LISTED, TABLES, aPath);
        else if (aPath == TABLES) refuse("the package has the tables there");
        else if (top == "Resources") add(Part::EKind::RESOURCES, "resources", aPath);
        else if (top == "Lua" || top == "Assets")
        {
            const std::string name = aFile.path().filename();
            if (name.starts_with('+') || name.starts_with(';')) return refuse("an asset's name can't begin so");
            // The source keeps its real file, but scripts get the name that the package has for
            // them: "Lua/Game/LuaApp.lua" becomes "Lua/Game/LuaApp.lua.txt".
            add(Part::EKind::BUNDLE, "bundles/" + BundleName(folder), top == "Lua" ? aPath + ".txt" : aPath);
        }
        else if (std::ranges::find(TYPES, top) == std::end(TYPES))
            refuse(
                "the folder's name is none of Assets, Lua, Resources, tables, sqlite, misc, movie, audio, meta, art");
        else if (aPath.find(' ') != aPath.npos) refuse("the name of a file outside of bundles can't have blanks");
        else if (const char first = aPath[top.size() + 1]; first == ';' || first == '#')
            refuse("the name of a file outside of bundles can't begin so");
        else if (!aFile.path().has_extension()) refuse("a file outside of bundles needs an extension");
        else add(Part::EKind::LISTED, aPath, aPath);
    }

    /// Of all that is in the folder "audio", unless there are no banks or the game has an index of its own.
    void AddSoundIndex()
    {
        Part index{Part::EKind::LISTED, SOUND_INDEX, {}};
        bool hasBanks = false;
        for (const auto &[key, part] : mParts)
        {
            if (part.Kind != Part::EKind::LISTED || !part.Place.starts_with("audio/")) continue;
            hasBanks |= part.Place.ends_with(".bank");
            // The sources are copied: each sound stays a part of its own, and the index gets
            // another fingerprint as soon as one of them changes.
            index.Sources.insert(index.Sources.end(), part.Sources.begin(), part.Sources.end());
        }
        if (hasBanks) mParts.try_emplace(SOUND_INDEX, std::move(index));
    }

    /// Each folder is a bundle: what is in "Assets/GameResources/Ship" goes to "assets_gameresources_ship.ab". Several
    /// folders may get the same name; the hash that it gets too tells them apart.
    static std::string BundleName(const std::string &aFolder)
    {
        constexpr size_t LONGEST = 150; // of the 255 bytes that a file's name can have
        std::string name = Engine::ToLower(aFolder);
        std::ranges::replace_if(
            name, [](char aLetter) { return aLetter == '/' || aLetter == ' ' || aLetter == '.'; }, '_');
        // Keeps the end of a long name: of 170 bytes the first 20 are dropped. For a short name
        // the minimum makes this 0, where a plain subtraction would wrap around.
        size_t begin = name.size() - std::min(name.size(), LONGEST);
        while ((name[begin] & 0xC0) == 0x80) ++begin; // not amid a letter
        return name.substr(begin) + ".ab";
    }

    const fs::path &mFolder;
    Faults &mFaults;
    std::map<std::string, Part> mParts; // bundles by folder, others by place
};
}

int64_t ChangeOf(const fs::path &aFile)
{
    std::error_code error;
    const auto time = fs::last_write_time(aFile, error);
    // Ticks of the file clock, good for telling whether two times are equal, not for showing a
    // date.
    return error ? 0 : int64_t(time.time_since_epoch().count());
}

std::string Part::Fingerprint() const
{
    // Another packer may make other files of the same sources, or see more in them.
    static const std::string packer = std::to_string(ChangeOf("/proc/self/exe"));
    Engine::Digest digest("MD5");
    // Another key or place gives another fingerprint, even if the sources are the same.
    digest.Add(packer + " " + std::to_string(Encrypt::EncryptKey) + " " + Place + "\n");
    // The files themselves aren't read: their path, size and time of change stand for what is in
    // them.
    for (const Source &source : Sources)
        digest.Add(fs::absolute(source.File).string() + "\n" + std::to_string(source.Size) + " " +
                   std::to_string(source.Changed) + "\n");
    return digest.ToText();
}

std::vector<Part> ReadContent(const fs::path &aFolder, Faults &aFaults) { return Reader(aFolder, aFaults).Read(); }
