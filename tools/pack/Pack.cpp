/*
 * Turns a content folder into a package folder, or brings an older package up to date. The content
 * is read as parts; those whose fingerprint is in the memory beside the package are taken over,
 * and the others are made by tasks into a draft folder. The vectors of parts and of made parts go
 * by the same index, which is also what the dependency sets hold. Faults gather in one list up to
 * a single throw, before any draft is moved. After that the order counts: drafts, manifest, asset
 * list, memory, marks, and the deletion of leftovers.
 */
#include "tools/pack/Pack.h"

#include "client/assets/list/AssetList.h"
#include "client/ciphers/Encrypt.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/Files.h"
#include "engine/core/JsonWriter.h"
#include "engine/core/LowerCase.h"
#include "engine/core/Task.h"
#include "protocol/Codec.h"
#include "protocol/data/manifest.pb.h"
#include "tools/pack/CheckData.h"
#include "tools/pack/Needs.h"
#include "tools/pack/References.h"

#include <algorithm>
#include <atomic>
#include <fcntl.h>
#include <fstream>
#include <nlohmann/json.hpp>
#include <sys/file.h>
#include <thread>
#include <unistd.h>

using namespace Engine;
using namespace Quillmark::AssetManager::ResourceProvider;
namespace fs = std::filesystem;

// The memory file is read and written as JSON by these descriptions. A field that is left out of
// one would be lost between two runs, and a part taken over from the memory would come back
// without it.
static const auto kind =
    Describe<ENeed>("ENeed")
        .Members<ENeed::PATH, ENeed::ASSET, ENeed::SOUND, ENeed::PAGE, ENeed::SECTION, ENeed::BOUND>();
static const auto need =
    Describe<Need>("Need").Members<&Need::What, &Need::Kind, &Need::Line, &Need::Column, &Need::Name>();
static const auto asset =
    Describe<MadeAsset>("MadeAsset")
        .Members<&MadeAsset::Path, &MadeAsset::References, &MadeAsset::Names, &MadeAsset::Needs, &MadeAsset::Serves>();
static const auto part = Describe<MadePart>("MadePart")
                             .Members<&MadePart::Fingerprint, &MadePart::File, &MadePart::Size, &MadePart::Assets,
                                      &MadePart::Others, &MadePart::Doubts>();

/// What `package.json` says.
struct PackageSettings
{
    // Stays as it is if the content has no `package.json`.
    std::string version = "1.0.0";
    /// Wanted beside the asset list.
    bool manifest = false;
};
static const auto settingsDescription =
    Describe<PackageSettings>("PackageSettings").Members<&PackageSettings::version, &PackageSettings::manifest>();

namespace
{
constexpr const char *MANIFEST = "bundles/manifest.bytes";

using Memory = std::vector<MadePart>;

/// What the package got the last time is told by a file beside it, so that nothing strange is shipped.
fs::path MemoryFile(const fs::path &aPackage)
{
    // The empty last element gives the path a closing slash whether or not the caller wrote one,
    // and `parent_path` takes it off again. So in `/work` both `out/game` and `out/game/` become
    // `/work/out/game.packed`, beside the package and not in it.
    return fs::absolute(aPackage / "").lexically_normal().parent_path().string() + ".packed";
}

/// Nothing, if it is missing or damaged: then all is made anew.
Memory ReadMemory(const fs::path &aPackage)
{
    Memory memory;
    try
    {
        JsonReader::Lenient().Read(ParseJson(Files::ReadText(MemoryFile(aPackage))), TypeOf<Memory>(), &memory);
        // A remembered part only counts while its file has the noted size and none of the other
        // files it was made from has changed. One that is dropped here is made anew, since
        // `MakeParts` won't find its fingerprint.
        std::erase_if(memory,
                      [&](const MadePart &aPart)
                      {
                          std::error_code error;
                          // For a missing file `file_size` gives the greatest unsigned number,
                          // which is -1 after the cast and so never a real size.
                          return int64_t(fs::file_size(aPackage / aPart.File, error)) != aPart.Size ||
                                 std::ranges::any_of(aPart.Others, [](const auto &aOther)
                                                     { return ChangeOf(aOther.first) != aOther.second; });
                      });
    }
    catch (const std::exception &)
    {
        // The reader may have filled in some parts before it threw.
        memory.clear();
    }
    return memory;
}

/// Where the new files of a package wait until all are there. Other packers of that package wait too, until this ends,
/// be it with the program.
class Drafts
{
public:
    explicit Drafts(const fs::path &aPackage)
        : mFolder(aPackage / ".new"), mPackage(open(aPackage.c_str(), O_RDONLY | O_CLOEXEC))
    {
        // Waits for the lock on the package folder itself. The system lets go of it when the
        // descriptor is closed, which also happens when the process dies; `O_CLOEXEC` keeps
        // started programs from holding it longer. Only with the lock is it certain that no
        // running packer still uses the draft folder, so it is emptied after this.
        flock(mPackage, LOCK_EX);
        fs::remove_all(mFolder); // of a packer that was killed
    }
    ~Drafts()
    {
        // A destructor must not throw, so errors are dropped. The descriptor is closed last: the
        // next packer goes on only when this one has finished with the folder.
        std::error_code ignored;
        fs::remove_all(mFolder, ignored);
        close(mPackage);
    }
    Drafts(const Drafts &) = delete;

    const fs::path &Folder() const { return mFolder; }

private:
    const fs::path mFolder;
    const int mPackage;
};

/// What doesn't belong to the package will be deleted there, so it must not be a folder with anything else. The list is
/// there from the beginning: the next packer knows the folder by it, whatever becomes of this one.
void TakeOver(const fs::path &aPackage)
{
    const fs::path list = aPackage / "AssetList.txt";
    fs::create_directories(aPackage);
    // The temporary stream creates an empty list and closes it at once. A folder that has files
    // already is accepted only if the list is among them.
    if (fs::is_empty(aPackage)) std::ofstream{list};
    else if (!fs::exists(list)) throw std::runtime_error(aPackage.string() + " is no package, and has files already");
}

// Wrong JSON becomes a fault, and the settings are returned all the same, so that packing goes on
// and the remaining mistakes are told in the same run.
PackageSettings ReadSettings(const fs::path &aContent, Faults &aFaults)
{
    const fs::path file = aContent / "package.json";
    PackageSettings settings;
    if (!fs::exists(file)) return settings;
    try
    {
        const Json json = ParseJson(Files::ReadText(file));
        if (!json.is_object()) throw JsonError("must be such as { \"version\": \"1.0.0\" }");
        JsonReader::Plain().Read(json, TypeOf<PackageSettings>(), &settings);
        // The version is tried with the class that reads asset lists, so what passes here can be
        // read there too.
        if (!AssetList().Init(settings.version)) throw JsonError("must be three numbers, such as 1.0.0", "version");
    }
    catch (const JsonError &error)
    {
        aFaults.push_back(file.string() + ": " + error.what());
    }
    return settings;
}

/// Makes what the memory doesn't have, side by side.
std::vector<MadePart> MakeParts(const std::vector<Part> &aParts, const fs::path &aFolder, const Memory &aMemory,
                                Faults &aFaults, const std::function<void(double)> &aProgress)
{
    // Keys and pointers lead into `aMemory`, which must stay unchanged while this map is used.
    std::unordered_map<std::string_view, const MadePart *> known;
    for (const MadePart &made : aMemory) known[made.Fingerprint] = &made;

    // Both vectors get their full size before a task starts. Each task writes to its own
    // `faults[i]` without a lock, which works only while the elements stay where they are.
    std::vector<MadePart> parts(aParts.size());
    std::vector<Faults> faults(aParts.size());
    std::atomic<uintmax_t> done = 0;
    // Begins at 1 so that the progress never divides by zero. With parts of 300 and 100 bytes it
    // is 401 in the end, and after the first part the progress is 300 / 401, about 0.75.
    uintmax_t all = 1;
    std::vector<std::pair<size_t, std::unique_ptr<Task<MadePart>>>> tasks; // last, since they use the others
    for (size_t i = 0; i < aParts.size(); ++i)
    {
        // A part that is taken over brings its assets and doubts along from the memory. It skips
        // `CheckData` and `CheckShaders`, which see only what is made in this run.
        if (const auto found = known.find(aParts[i].Fingerprint()); found != known.end())
        {
            parts[i] = *found->second;
            continue;
        }
        uintmax_t size = 0;
        for (const Source &source : aParts[i].Sources) size += source.Size;
        all += size;
        // `i` and `size` are copied because the task may run after this pass of the loop has
        // ended. The rest is captured by reference and outlives the tasks.
        const auto make = [&, i, size]
        {
            MadePart made = Make(aParts[i], aFolder, faults[i]);
            done += size;
            return made;
        };
        tasks.emplace_back(i, std::make_unique<Task<MadePart>>(make));
    }
    std::vector<std::pair<const Part *, MadePart *>> made;
    for (const auto &[i, task] : tasks)
    {
        // Without a listener there is no polling, and `Result` does the waiting.
        while (aProgress && !task->IsDone())
        {
            aProgress(double(done) / double(all));
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        }
        parts[i] = task->Result();
        // Runs on this thread when the part's own task has ended, so both can add to `faults[i]`
        // without getting in each other's way.
        CheckData(aParts[i], parts[i], faults[i]);
        made.emplace_back(&aParts[i], &parts[i]);
    }
    CheckShaders(made, aFaults);
    // Joined by the order of the parts, so the report doesn't depend on which task was done first.
    for (const Faults &some : faults) aFaults.insert(aFaults.end(), some.begin(), some.end());
    return parts;
}

std::string MakeList(const std::string &aVersion, const std::vector<Part> &aParts, const std::vector<MadePart> &aMade,
                     const std::vector<std::set<size_t>> &aNeeds)
{
    BundleFileMap bundles;
    ResFileMap files;
    for (size_t i = 0; i < aParts.size(); ++i)
    {
        // Splits `bundles/a.bundle` into the folder and the name. Without a slash, `npos + 1` is 0
        // and the name is the whole text.
        const size_t slash = aMade[i].File.find('/');
        const std::string name = aMade[i].File.substr(slash + 1);
        if (aParts[i].Kind == Part::EKind::LISTED)
        {
            auto info = std::make_shared<ResFileInfo>();
            info->size = aMade[i].Size;
            files[aMade[i].File.substr(0, slash)][name] = info;
        }
        if (aParts[i].Kind != Part::EKind::BUNDLE) continue;
        auto info = std::make_shared<BundleFileInfo>();
        info->size = aMade[i].Size;
        const auto &assets = aMade[i].Assets;
        const std::string &first = assets.front().Path;
        // Several assets share the folder of the first as their root: `Assets/UI/a.png` and
        // `Assets/UI/b.png` give the root `Assets/UI` and the sub-paths `a.png` and `b.png`, the
        // added 1 being the slash. The others must therefore lie in or below that folder. A single
        // asset keeps its whole path and gets no root.
        if (assets.size() > 1) info->AssetPathRoot = first.substr(0, first.rfind('/'));
        for (const MadeAsset &made : assets)
            info->AssetSubPathArr.push_back(made.Path.substr(assets.size() > 1 ? info->AssetPathRoot.size() + 1 : 0));
        for (const size_t other : aNeeds[i]) info->DepBundles.push_back(fs::path(aMade[other].File).filename());
        bundles[name] = info;
    }
    return AssetListParser::Serialize(aVersion, &bundles, &files, nullptr);
}

/// The same bundles, as the older asset system finds them. It asks for nothing but assets.
std::string MakeManifest(const std::string &aVersion, const std::vector<Part> &aParts,
                         const std::vector<MadePart> &aMade, const std::vector<std::set<size_t>> &aNeeds)
{
    pb::ZManifest manifest;
    manifest.set_version(aVersion);
    for (size_t i = 0; i < aParts.size(); ++i)
    {
        // The first asset speaks for the whole bundle, so a bundle must have at least one.
        if (aParts[i].Kind != Part::EKind::BUNDLE || !aMade[i].Assets.front().Path.starts_with("Assets/")) continue;
        const std::string name = fs::path(aMade[i].File).filename();
        pb::BundleKV &bundle = *manifest.add_bundlemap();
        bundle.set_key(name);
        pb::BundleInfo &info = *bundle.mutable_bundleinfo();
        info.set_key(name);
        info.set_hash(AssetListParser::ParseHashInFileName(name));
        for (const size_t other : aNeeds[i]) info.add_dependencies(fs::path(aMade[other].File).filename());
        info.set_isinternal(true);
        info.set_size(int32_t(aMade[i].Size));
        for (const MadeAsset &made : aMade[i].Assets)
        {
            pb::AssetKV &entry = *manifest.add_assetmap();
            // The key is the whole path in lower case, the path only the file name:
            // `Assets/UI/Icon.png` has the key `assets/ui/icon.png` and the path `Icon.png`.
            entry.set_key(ToLower(made.Path));
            entry.mutable_assetinfo()->set_key(entry.key());
            entry.mutable_assetinfo()->set_bundlename(name);
            entry.mutable_assetinfo()->set_path(fs::path(made.Path).filename());
        }
    }
    return Protocol::Encode(manifest);
}

/// Deletes what the package no longer has.
void Clean(const fs::path &aPackage, const std::vector<MadePart> &aMade, const std::vector<std::string> &aMarks,
           bool aHasManifest)
{
    // Paths are compared as text, so the wanted ones are built from the same `aPackage` that the
    // iterator starts with.
    std::set<fs::path> wanted{aPackage / "AssetList.txt"};
    for (const std::string &mark : aMarks) wanted.insert(aPackage / mark);
    if (aHasManifest) wanted.insert(aPackage / MANIFEST);
    for (const MadePart &made : aMade) wanted.insert(aPackage / made.File);
    // Collected first and deleted afterwards, because the folder shouldn't change under the
    // iterator. Folders stay, even if they end up empty.
    std::vector<fs::path> others;
    for (const auto &file : fs::recursive_directory_iterator(aPackage))
        if (!file.is_directory() && !wanted.contains(file.path())) others.push_back(file.path());
    for (const fs::path &file : others) fs::remove(file);
}
}

Packed Pack(const fs::path &aContent, const fs::path &aPackage, const std::function<void(double)> &aProgress,
            const std::vector<std::string> &aMarks)
{
    Encrypt::ReadKey(aContent);
    Faults faults;
    const std::vector<Part> parts = ReadContent(aContent, faults);
    // If there are faults but no parts, packing goes on to the place where the faults are told.
    if (parts.empty() && faults.empty()) throw std::runtime_error("there is nothing to pack in " + aContent.string());
    const PackageSettings settings = ReadSettings(aContent, faults);

    // The lock needs a folder that exists, so this comes before `Drafts`. The memory is read only
    // under the lock, when no other packer can be about to replace it.
    TakeOver(aPackage);
    const Drafts drafts(aPackage);
    const Memory memory = ReadMemory(aPackage);
    const std::vector<MadePart> made = MakeParts(parts, drafts.Folder(), memory, faults, aProgress);
    const auto needs = FindDependencies(parts, made, faults);
    CheckNeeds(parts, made, faults);
    // Doubts are only warnings. Those of parts taken over are told again in each run.
    for (const MadePart &one : made)
        for (const std::string &doubt : one.Doubts) Console::Warn(doubt);
    if (!faults.empty())
    {
        std::string text;
        std::set<std::string> told; // what is wrong in a piece is wrong in all that have it
        for (std::string &fault : faults)
        {
            std::ranges::replace(fault, '\n', ' '); // a line each, whatever it quotes
            if (told.insert(fault).second) text += (text.empty() ? "" : "\n") + fault;
        }
        throw std::runtime_error(text);
    }

    const fs::path listFile = aPackage / "AssetList.txt";
    const std::string list = MakeList(settings.version, parts, made, needs);
    // Empty text stands for an unwanted manifest. `isOther` treats a missing file the same way, so
    // switching the manifest off counts as a change only while an old one is there.
    const std::string manifest = settings.manifest ? MakeManifest(settings.version, parts, made, needs) : "";
    const auto isOther = [](const fs::path &aFile, const std::string &aText)
    { return (fs::exists(aFile) ? Files::ReadText(aFile) : "") != aText; };
    Packed packed;
    std::set<std::string_view> sources; // some are in several parts
    for (const Part &one : parts)
        for (const Source &source : one.Sources) sources.insert(source.Path);
    packed.Files = sources.size();
    // Compares the fingerprints in order, so a part that is added, removed, changed or moved to
    // another place makes the package new. So does one whose file was damaged, since `ReadMemory`
    // has dropped it.
    packed.IsNew = !std::ranges::equal(memory, made, {}, &MadePart::Fingerprint, &MadePart::Fingerprint) ||
                   isOther(listFile, list) || isOther(aPackage / MANIFEST, manifest);
    if (packed.IsNew)
    {
        // Only parts made in this run have a draft; the others are in the package already. The
        // draft folder lies inside the package, so a rename is enough and no file is seen half
        // written.
        for (const MadePart &one : made)
            if (const fs::path draft = drafts.Folder() / one.File; fs::exists(draft))
            {
                fs::create_directories((aPackage / one.File).parent_path());
                fs::rename(draft, aPackage / one.File);
            }
        if (settings.manifest) Files::Write(aPackage / MANIFEST, manifest);
        Files::Write(listFile, list); // whoever starts the game meanwhile finds all that it names
        // Written after everything it tells of. If the program ends earlier, the old memory
        // remains, and the next run makes again what that doesn't have.
        Files::Write(MemoryFile(aPackage), JsonWriter().Write(TypeOf<Memory>(), &made).dump());
    }
    // Written even if nothing is new, since the marks may differ from the last time. `Clean` must
    // get the same names, or it would delete them.
    for (const std::string &mark : aMarks) Files::Write(aPackage / mark, "");
    Clean(aPackage, made, aMarks, settings.manifest);
    return packed;
}
