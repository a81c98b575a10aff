/*
 * Reads, writes, finds, checks and packs files for the client and, through the two description
 * tables, for scripts. A path with "://" in it is loaded through a `WebRequest`, any other
 * straight from the disk; `Load` makes that choice for `LoadFile` and `LoadBytes`. Failure takes
 * several forms: the loading functions log it and give none, `MoveOverwrite` and
 * `CheckFileIntegrity` turn it into a text, `WriteBytes` into false, and `DeleteFile` and
 * `DirectoryCopy` throw. `Compress` and `Decompress` do the gzip work, and what they throw goes on
 * to the caller.
 */
#include "client/files/FileUtils.h"

#include "client/core/EnvPath.h"
#include "client/core/Log.h"
#include "client/core/OwnPlace.h"
#include "client/core/Utf16.h"
#include "client/files/Gzip.h"
#include "engine/coding/Digest.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/core/Files.h"
#include "engine/core/Folders.h"
#include "engine/core/Preferences.h"
#include "engine/core/Time.h"

#include <algorithm>
#include <cerrno>
#include <unistd.h>

using namespace Engine;
namespace fs = std::filesystem;

namespace Quillmark::Framework
{
// Asked by `GzipDecompress`, to decide whether the time it took is logged.
Hook<bool()> FileUtils::IsDevMode{"the developer mode"};

namespace
{
/// Gives scripts nil where the function gives none.
template <auto F, class... Args>
Value OrNil(Args... aArgs)
{
    auto result = F(aArgs...);
    if (!result) return {};
    // What a `Value` can be built from is moved in as it is; any other result goes behind a shared
    // pointer that the script's value holds.
    if constexpr (requires { Value(*result); }) return std::move(*result);
    else return std::make_shared<std::decay_t<decltype(*result)>>(std::move(*result));
}

/// `FormatPath` for scripts, which give the parts one by one.
std::string FormatParts(const Rest &aPaths)
{
    std::vector<std::string> paths(aPaths.size());
    // A part that is no text throws instead of being left out, or the path would lead to another
    // folder without a word.
    for (size_t i = 0; i < paths.size(); ++i)
        if (!aPaths[i].To(TypeOf<std::string>(), &paths[i])) throw std::invalid_argument("a part of a path is no text");
    return FileUtils::FormatPath(paths);
}
}

// Functions that give an optional are wrapped in `OrNil`. A function pointer carries no default
// arguments, so the `true` for `aTop` is repeated here and must agree with the header.
static const auto description =
    Describe<FileUtils>("Quillmark.Framework.FileUtils")
        .Method<&OrNil<&FileUtils::LoadFile, const std::string &>>("LoadFile")
        .Method<&OrNil<&FileUtils::LoadBytes, const std::string &>>("LoadBytes")
        .Method<&OrNil<&FileUtils::LoadFileByPath, const std::string &>>("LoadFileByPath")
        .Method<&OrNil<&FileUtils::SearchFor, const std::string &, const std::string &, bool>>("SearchFor")
        .Defaults<&OrNil<&FileUtils::SearchFor, const std::string &, const std::string &, bool>>({true})
        .Members<&FileUtils::GetFileLoadRequest, &FileUtils::IsFileExist, &FileUtils::WriteBytes,
                 &FileUtils::CreateDirectory, &FileUtils::EnsureDir, &FileUtils::MoveOverwrite, &FileUtils::DeleteFile,
                 &FileUtils::ClearDisk, &FileUtils::GetFileInfosWithExtensions, &FileUtils::ConvertFilePath,
                 &FileUtils::CheckFileIntegrity, &FileUtils::GzipCompress, &FileUtils::GzipDecompress>()
        .Method<&FormatParts>("FormatPath");

namespace
{
constexpr const char *GZIP = ".gz";

// Feeds the digest piece by piece, so a big file needn't fit into memory at once.
std::string Md5Of(const fs::path &aFile)
{
    Digest digest("MD5");
    Files::Read(aFile, [&](std::string_view aPiece) { digest.Add(aPiece); });
    return digest.ToText();
}

/// `*` stands for any characters, `?` for one.
bool Matches(std::u16string_view aName, std::u16string_view aPattern)
{
    // `star` is the place of the latest `*` in the pattern, and `starsEnd` is where the part of
    // the name that it covers ends. With "ab.lua" and "*.lua", the star first covers nothing, then
    // "a", then "ab", after which ".lua" matches letter by letter.
    size_t name = 0, pattern = 0, star = aPattern.npos, starsEnd = 0;
    while (name < aName.size())
    {
        // Beyond the pattern's end this is zero, which no file name holds, so a name that is
        // longer than the pattern falls through to the star or fails.
        const char16_t wanted = pattern < aPattern.size() ? aPattern[pattern] : u'\0';
        if (wanted == u'*')
        {
            // Only the latest star is kept: going back to an earlier one could find nothing that
            // this one can't.
            star = pattern++;
            starsEnd = name;
        }
        else if (wanted == u'?' || wanted == aName[name])
        {
            ++pattern;
            ++name;
        }
        else if (star != aPattern.npos)
        {
            // Tries again right behind the star, with one letter more given to it.
            pattern = star + 1;
            name = ++starsEnd; // the star takes one more
        }
        else return false;
    }
    // The name is used up, so only stars may be left in the pattern: "a*" matches "a", but "a?"
    // doesn't.
    return aPattern.find_first_not_of(u'*', pattern) == aPattern.npos;
}

// `Walk` is the iterator that sets the depth: `directory_iterator` for one folder,
// `recursive_directory_iterator` for those below too.
template <class Walk>
std::vector<std::string> FilesIn(const fs::path &aDir, const std::string &aPattern)
{
    // Compared in UTF-16, so that `?` takes a letter such as "é" as one, though it has two bytes
    // in UTF-8.
    const std::u16string pattern = ToUtf16(aPattern == "*.*" ? "*" : aPattern); // "*.*" means all files here
    std::vector<std::string> files;
    for (const fs::directory_entry &entry : Walk(aDir))
        if (entry.is_regular_file() && Matches(ToUtf16(entry.path().filename().native()), pattern))
            files.push_back(entry.path());
    // Folders are listed in no certain order; sorting gives the same list for the same files.
    std::ranges::sort(files);
    return files;
}

/// What the reading gives; none, with a line in the log, if it fails.
template <class F>
auto Loaded(const std::string &aWhat, Log::LogLevel aLevel, F &&aRead) -> std::optional<decltype(aRead())>
{
    // The error's text is put right behind `aWhat`, so callers end theirs with a space or a colon.
    try
    {
        return aRead();
    }
    catch (const std::exception &error)
    {
        Log::LogInternal(aWhat + error.what(), aLevel, Log::Caller::Here());
        return std::nullopt;
    }
}

/// Whether the path is an address of what lies in an archive or on a server. All else is a plain file.
bool IsAddress(const std::string &aPath) { return aPath.find("://") != aPath.npos; }

Bytes Load(const std::string &aPath)
{
    if (!IsAddress(aPath)) return Files::Read(aPath);
    // The request has ended when it is returned, so its error can be looked at without waiting.
    // The throw takes it to `Loaded`, as a failed read of a plain file does.
    const auto request = FileUtils::GetFileLoadRequest(aPath);
    if (!request->Error().empty()) throw std::runtime_error(request->Error());
    return request->TakeBody();
}
}

std::optional<std::string> FileUtils::LoadFile(const std::string &aFilePath)
{
    return Loaded("LoadFile " + aFilePath + " Error ", Log::LogLevel::Fatal,
                  [&]
                  {
                      // The raw bytes come first, for only `ReadMarked` finds out from the mark
                      // how they are to be read as text.
                      const Bytes text = Load(aFilePath);
                      return ReadMarked(std::string(text.begin(), text.end()));
                  });
}

std::optional<Bytes> FileUtils::LoadBytes(const std::string &aFilePath)
{
    return Loaded("LoadBytes " + aFilePath + " Error ", Log::LogLevel::Fatal, [&] { return Load(aFilePath); });
}

std::optional<std::string> FileUtils::LoadFileByPath(const std::string &aPath)
{
    // Goes past `Load`, so "://" has no meaning here, and a failure is logged as a warning, not as
    // fatal.
    return Loaded("LoadFileByPath:", Log::LogLevel::Warn, [&] { return ReadMarked(Files::ReadText(aPath)); });
}

std::shared_ptr<WebRequest> FileUtils::GetFileLoadRequest(const std::string &aFilePath)
{
    return WebRequest::Load(aFilePath);
}

bool FileUtils::IsFileExist(const std::string &aFilePath, bool aInApk)
{
    // With an error code, a path that can't be looked at counts as no file instead of throwing.
    std::error_code error;
    if (fs::is_regular_file(aFilePath, error)) return true; // what the package has as a plain file, too
    // The request does the real loading, so it comes last, after the two cheap conditions.
    return aInApk && IsAddress(aFilePath) && GetFileLoadRequest(aFilePath)->Error().empty();
}

bool FileUtils::IsFileName(const std::string &aName)
{
    // Two dots are refused wherever they stand, so "a..b" is no file name here either. A zero byte
    // is refused because system calls would end the name there.
    return aName.find("..") == aName.npos &&
           std::ranges::none_of(aName, [](char aLetter) { return aLetter == '/' || aLetter == '\\' || !aLetter; });
}

bool FileUtils::WriteBytes(const std::string &aFilePath, const Bytes &aContent)
{
    try
    {
        const fs::path folder = fs::path(aFilePath).parent_path();
        // A bare name such as "a.txt" has no parent path and goes to the current folder, so there
        // is nothing to check.
        if (!folder.empty() && !fs::is_directory(folder)) return false;
        Files::Write(aFilePath, aContent);
        return true;
    }
    catch (const std::exception &)
    {
        return false;
    }
}

void FileUtils::CreateDirectory(const std::string &aDirPath)
{
    std::error_code error;
    // Makes missing parents too; a folder that is there already is no error.
    fs::create_directories(aDirPath, error);
    if (error) Log::Warn("failed to CreateDirectory dir at path " + aDirPath + ":" + error.message());
}

void FileUtils::EnsureDir(const std::string &aPath)
{
    const std::string folder = fs::path(aPath).parent_path();
    std::error_code error;
    // For a bare name nothing is made, `error` stays clear and nothing is logged.
    if (!folder.empty()) fs::create_directories(folder, error);
    if (error) Log::Warn("failed to ensure dir at path " + folder + ":" + error.message());
}

std::string FileUtils::MoveOverwrite(const std::string &aSrc, const std::string &aTar)
{
    try
    {
        std::error_code error;
        // Within one file system this puts the new file in the target's place in a single step.
        fs::rename(aSrc, aTar, error);
        // A rename can't go from one file system to another, so the content is copied. The source
        // is deleted last: if the copy throws, it is still there.
        if (error == std::errc::cross_device_link)
        {
            Files::Write(aTar, [&](const Files::Pieces &aWrite) { Files::Read(aSrc, aWrite); });
            DeleteFile(aSrc);
        }
        else if (error) throw fs::filesystem_error("can't move", aSrc, aTar, error);
        return {};
    }
    catch (const std::exception &error)
    {
        return "MoveOverwrite:" + std::string(error.what());
    }
}

void FileUtils::DeleteFile(const std::string &aFilePath)
{
    // A file that isn't there counts as deleted, so callers needn't look first.
    if (unlink(aFilePath.c_str()) != 0 && errno != ENOENT)
        throw fs::filesystem_error("can't delete", aFilePath, {errno, std::generic_category()});
}

void FileUtils::ClearDisk()
{
    if (Folders::Persistent.empty()) return;
    std::error_code none; // without a folder there is nothing to clear
    // Only the top entries are looked at, and folders go with all they hold. So the lock file and
    // what the preferences own are spared only where they lie directly in this folder.
    for (const fs::directory_entry &entry : fs::directory_iterator(Folders::Persistent, none))
        if (!Preferences::Owns(entry.path()) && entry.path().filename() != OwnPlace::LOCK)
            Guard("clearing the disk", [&] { fs::remove_all(entry.path()); }); // links go, what they lead to stays
    Console::Info("清理缓存");
}

std::optional<std::vector<std::string>> FileUtils::SearchFor(const std::string &aDir, const std::string &aPattern,
                                                             bool aTop)
{
    // None means that there is no such folder; an empty list means that nothing in it matched.
    if (!fs::is_directory(aDir)) return std::nullopt;
    return aTop ? FilesIn<fs::directory_iterator>(aDir, aPattern)
                : FilesIn<fs::recursive_directory_iterator>(aDir, aPattern);
}

std::vector<std::string> FileUtils::GetFileInfosWithExtensions(const std::vector<std::string> &aFileInfos,
                                                               const std::string &aFileExtensions)
{
    // Commas at both ends let an extension be found only as a whole: ",.png,.jpg," holds ",.jpg,"
    // but not ",.jp,".
    const std::string wanted = "," + aFileExtensions + ",";
    std::vector<std::string> files;
    for (const std::string &file : aFileInfos)
    {
        const std::string name = fs::path(file).filename();
        // Takes the last dot and what follows, so "a.tar.gz" gives ".gz". Without a dot `rfind`
        // gives `npos`, which is cut to the name's length, and the extension is empty. Such files
        // match only a list that is empty or has an empty item.
        const std::string extension = name.substr(std::min(name.rfind('.'), name.size()));
        if (wanted.find("," + extension + ",") != wanted.npos) files.push_back(file);
    }
    return files;
}

std::string FileUtils::FormatPath(const std::vector<std::string> &aPaths)
{
    // An empty list has no combined path and gives an empty text.
    return Enviornment::EnvPath::ToFixedSep(Utility::PathCombine(aPaths).value_or(""));
}

std::string FileUtils::ConvertFilePath(const std::string &aFilePath)
{
    const Enviornment::EnvPathString path(aFilePath), own = path.FromPersist();
    std::error_code error;
    // The app's own file goes before the package's. The package's path is returned without a look
    // at whether anything is there.
    return fs::is_regular_file(own, error) ? own : path.FromStreaming();
}

std::string FileUtils::CheckFileIntegrity(const std::string &aPath, int64_t aSize, const std::string &aHash)
{
    try
    {
        // Without a size above 0 the value is compared with itself, so the next line lets it pass
        // and the file's size isn't asked for. With 100 wanted and 90 found, the text ends in
        // "size mismatch 100 90".
        const int64_t size = aSize > 0 ? int64_t(fs::file_size(aPath)) : aSize;
        if (size != aSize) return aPath + " size mismatch " + std::to_string(aSize) + " " + std::to_string(size);
        // Comes after the size because it has to read the whole file.
        const std::string hash = Md5Of(aPath);
        return hash == aHash ? std::string() : aPath + " hash mismatch " + aHash + " " + hash;
    }
    catch (const std::exception &error)
    {
        return "CheckFileIntegrity:" + std::string(error.what());
    }
}

void FileUtils::GzipCompress(const std::string &aOrg, const std::string &aTarget)
{
    if (!fs::is_regular_file(aOrg)) return Console::Error("GzipCompress ERROR!!! File not Exists " + aOrg);
    if (aOrg.ends_with(GZIP)) return;
    // With "b" as the target the file becomes "b.gz"; "b.gz" stays as it is.
    Compress(aOrg, aTarget.ends_with(GZIP) ? aTarget : aTarget + GZIP);
}

void FileUtils::GzipDecompress(const std::string &aFileName, const std::string &aNewFileName)
{
    if (!aFileName.ends_with(GZIP)) return Console::Error("GzipDecompress ERROR!!！" + aFileName);
    if (!fs::is_regular_file(aFileName)) return Console::Error("GzipDecompress ERROR!!！File not Exists " + aFileName);
    const double start = Time::Real();
    Decompress(aFileName, aNewFileName);
    // The file is unpacked by now; all that follows is the line about the time.
    if (!IsDevMode()) return;
    const std::string seconds = Value(float(Time::Real() - start)).ToText();
    Console::Info("<color=blue>GzipDecompress " + aFileName + " cost time=" + seconds + "</color>");
}
}

std::optional<std::string> Utility::PathCombine(const std::vector<std::string> &aComps)
{
    if (aComps.empty()) return std::nullopt;
    fs::path path;
    // "a", "" and "b" give "a/b". If every part is empty the result is an empty path, not none.
    for (const std::string &part : aComps)
        if (!part.empty()) path /= part; // an empty one would leave a slash at the end
    return path.string();
}

namespace Quillmark::Utils
{
// This class shares its short name with the one in `Quillmark::Framework`; scripts tell them apart
// by the full name.
static const auto description = Describe<FileUtils>("Quillmark.Utils.FileUtils").Members<&FileUtils::DirectoryCopy>();

void FileUtils::DirectoryCopy(const std::string &aSourceDirName, const std::string &aDestDirName, bool aCopySubDirs)
{
    const fs::path source = aSourceDirName, target = aDestDirName;
    if (!fs::is_directory(source))
        throw std::runtime_error("Source directory does not exist or could not be found: " + aSourceDirName);
    // Listed before anything is written, for the copy may lie inside.
    const std::vector<fs::directory_entry> entries(fs::directory_iterator(source), fs::directory_iterator{});
    fs::create_directories(target);
    for (const fs::directory_entry &entry : entries)
    {
        const fs::path copy = target / entry.path().filename();
        // Folders are left out unless `aCopySubDirs` is set; then each is copied by a call of its
        // own, which makes the target folder even for an empty one.
        if (!entry.is_directory()) fs::copy_file(entry.path(), copy, fs::copy_options::overwrite_existing);
        else if (aCopySubDirs) DirectoryCopy(entry.path(), copy, true);
    }
}
}
