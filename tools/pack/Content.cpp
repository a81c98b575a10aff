#include "tools/pack/Content.h"

#include "client/util/Encrypt.h"
#include "engine/assets/BundleFiles.h"
#include "engine/coding/Digest.h"

#include <algorithm>
#include <map>

namespace fs = std::filesystem;

namespace
{
constexpr const char *TYPES[] = {"sqlite", "misc", "movie", "audio", "meta"};

class Reader
{
public:
    Reader(const fs::path &aFolder, Faults &aFaults) : mFolder(aFolder), mFaults(aFaults) {}

    std::vector<Part> Read()
    {
        using Iterator = fs::recursive_directory_iterator;
        for (Iterator file(mFolder, fs::directory_options::follow_directory_symlink); file != Iterator(); ++file)
        {
            const std::string path = file->path().lexically_relative(mFolder).generic_string();
            if (file->path().filename().string().starts_with('.') || path == "art") file.disable_recursion_pending();
            else if (!file->is_directory()) Add(*file, path);
        }
        std::vector<Part> parts;
        for (auto &[place, part] : mParts)
        {
            std::ranges::sort(part.Sources, {}, &Source::Path);
            parts.push_back(std::move(part));
        }
        return parts;
    }

private:
    void Add(const fs::directory_entry &aFile, const std::string &aPath)
    {
        const std::string top = aPath.substr(0, aPath.find('/'));
        const auto add = [&](Part::EKind aKind, const std::string &aPlace, const std::string &aName)
        {
            Part &part = mParts.try_emplace(aPlace, Part{aKind, aPlace, {}}).first->second;
            const auto changed = aFile.last_write_time().time_since_epoch().count();
            part.Sources.push_back({aFile.path(), aName, aFile.file_size(), int64_t(changed)});
        };
        const auto refuse = [&](const char *aReason) { mFaults.push_back(aFile.path().string() + ": " + aReason); };

        if (aPath.find_first_of("\r\n") != aPath.npos) return refuse("a file's name can't have line breaks");
        if (top == aPath)
        {
            if (aPath != "package.json") add(Part::EKind::MARK, aPath, aPath);
        }
        else if (top == "Resources") add(Part::EKind::RESOURCES, "resources", aPath);
        else if (top == "Lua" || top == "Assets")
        {
            const std::string name = aFile.path().filename();
            if (name.starts_with('+') || name.starts_with(';')) return refuse("an asset's name can't begin so");
            add(Part::EKind::BUNDLE, "bundles/" + BundleName(aPath), top == "Lua" ? aPath + ".txt" : aPath);
        }
        else if (std::ranges::find(TYPES, top) == std::end(TYPES))
            refuse("the folder's name is none of Assets, Lua, Resources, sqlite, misc, movie, audio, meta, art");
        else if (aPath.find(' ') != aPath.npos) refuse("the name of a file outside of bundles can't have blanks");
        else if (!aFile.path().has_extension()) refuse("a file outside of bundles needs an extension");
        else add(Part::EKind::LISTED, aPath, aPath);
    }

    /// Each folder is a bundle: "Assets/GameResources/Ship/hull.png" is in "assets_gameresources_ship.ab".
    static std::string BundleName(const std::string &aPath)
    {
        std::string name = aPath.substr(0, aPath.rfind('/'));
        for (char &letter : name)
            if (letter == '/' || letter == ' ' || letter == '.') letter = '_';
            else if (letter >= 'A' && letter <= 'Z') letter = char(letter + ('a' - 'A'));
        return name + ".ab";
    }

    const fs::path &mFolder;
    Faults &mFaults;
    std::map<std::string, Part> mParts;
};
}

std::string Part::Fingerprint() const
{
    constexpr int FORMAT = 1; // another one when the packer makes other files of the same sources
    Engine::Digest digest("MD5");
    digest.Add(std::to_string(FORMAT) + " " + std::to_string(Encrypt::EncryptKey) + "\n");
    for (const Source &source : Sources)
        digest.Add(source.Path + "\n" + std::to_string(source.Size) + " " + std::to_string(source.Changed) + "\n");
    return digest.ToText();
}

std::vector<Part> ReadContent(const fs::path &aFolder, Faults &aFaults) { return Reader(aFolder, aFaults).Read(); }
