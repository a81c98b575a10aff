/*
 * Packs files and folders through ZipOutput and unpacks archives with libzip. Zip walks the given
 * paths, ZipDirectory calls itself for subfolders, and ZipFile adds single files; nothing is
 * packed until Finish. The UnzipFile overloads turn a path, a buffer or a stream into a libzip
 * source for UnpackAll, which goes through the entries in their order. Exceptions end at a Guard
 * and become a false result, and the public entry points report that result once through Finished.
 */
#include "client/console/zip/ZipHelper.h"

#include "client/console/zip/ZipOutput.h"
#include "engine/core/Console.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

using namespace Engine;
namespace fs = std::filesystem;

namespace
{
template <class Callback>
bool Finished(Callback *aCallback, bool aResult)
{
    // Guarded apart from the work, so that a callback that throws doesn't change the result.
    if (aCallback) Guard("OnFinished", [&] { aCallback->OnFinished(aResult); });
    return aResult;
}

std::tm LocalTime(std::time_t aTime)
{
    std::tm time{};
    localtime_r(&aTime, &time);
    return time;
}

/// The file is the old one until the whole new one is there.
void UnpackFile(zip_t *aArchive, const zip_stat_t &aAbout, const fs::path &aTarget)
{
    const auto fail = [&](const std::string &aReason)
    {
        // One wrong password in 256 seems right, until nothing sensible comes out.
        const char *what = aAbout.encryption_method ? " has another password, or is damaged: " : " can't be unpacked: ";
        throw std::runtime_error(aAbout.name + (what + aReason));
    };
    if (!zip_encryption_method_supported(aAbout.encryption_method, 0)) fail("unknown cipher"); // libzip would leak
    const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> packed(zip_fopen_index(aArchive, aAbout.index, 0),
                                                                    zip_fclose);
    if (!packed) fail(zip_strerror(aArchive));
    // The draft lies beside its target, as "a.txt.unpacking" beside "a.txt", so that the rename
    // stays within one file system and replaces the old file in one step.
    const fs::path draft = aTarget.string() + ".unpacking";
    std::ofstream file(draft, std::ios::binary);
    const auto check = [&]
    {
        if (!file) throw fs::filesystem_error("can't write", aTarget, {errno, std::generic_category()});
    };
    check();
    try
    {
        char piece[1 << 14];
        // Zero is the end of the entry and stops the loop; an error is -1, which counts as true
        // here and so reaches the test below.
        while (const int64_t count = zip_fread(packed.get(), piece, sizeof piece))
        {
            if (count < 0) fail(zip_file_strerror(packed.get()));
            file.write(piece, count);
            check();
        }
        // Closing writes out what is still buffered, and a full disk may show only now. Hence the
        // second check before the draft takes the target's place.
        file.close();
        check();
        fs::rename(draft, aTarget);
    }
    catch (...)
    {
        // A failure to remove the draft must not hide the exception that led here.
        std::error_code ignored;
        fs::remove(draft, ignored);
        throw;
    }
}

void Unpack(zip_t *aArchive, uint64_t aIndex, const fs::path &aFolder, ZipHelper::UnzipCallback *aCallback)
{
    zip_stat_t about;
    if (zip_stat_index(aArchive, aIndex, 0, &about) != 0) throw std::runtime_error("the archive is damaged");
    ZipEntry entry{about.name, LocalTime(about.mtime), int64_t(about.size)};
    // Must come before the name is judged: with backslashes, "a\..\b" would be a single name here,
    // and a folder's ending wouldn't be recognized.
    std::ranges::replace(entry.Name, '\\', '/');
    if (entry.Name.empty() || (aCallback && !aCallback->OnPreUnzip(entry))) return;
    // Normalizing brings steps upwards to the front, where one look finds them: "a/../../b"
    // becomes "../b" and is left out, while "a/../b" becomes "b" and stays. The entry's name isn't
    // empty at this point, so the path has a first part.
    const fs::path name = fs::path(entry.Name).lexically_normal();
    if (name.is_absolute() || *name.begin() == "..") return;

    if (entry.IsFolder())
    {
        fs::create_directories(aFolder / name);
        return;
    }
    // Only files get here, so OnPostUnzip isn't called for folders.
    UnpackFile(aArchive, about, aFolder / name);
    if (aCallback) aCallback->OnPostUnzip(entry);
}

/// Takes the source over.
bool UnpackAll(zip_source_t *aSource, const std::string &aFolder, const std::string &aPassword,
               ZipHelper::UnzipCallback *aCallback)
{
    const auto unpack = [&]
    {
        const std::unique_ptr<zip_t, decltype(&zip_discard)> archive(zip_open_from_source(aSource, ZIP_RDONLY, nullptr),
                                                                     zip_discard);
        if (!archive)
        {
            // libzip takes the source over only when opening succeeds; after a failure it is still
            // ours to free.
            zip_source_free(aSource);
            throw std::runtime_error("the archive is damaged, or none");
        }
        zip_set_default_password(archive.get(), aPassword.c_str());
        fs::create_directories(aFolder);
        const int64_t count = zip_get_num_entries(archive.get(), 0);
        // The first entry that throws ends the loop. Files unpacked before it stay in the folder.
        for (int64_t i = 0; i < count; ++i) Unpack(archive.get(), uint64_t(i), aFolder, aCallback);
    };
    return Finished(aCallback, Guard("[UnzipFile]", unpack));
}
}

bool ZipHelper::Zip(const std::vector<std::string> &aFilesOrFolders, const std::string &aArchive,
                    const std::string &aPassword, ZipCallback *aCallback, int32_t aLevel)
{
    if (aArchive.empty()) return Finished(aCallback, false);
    // Stays false if something throws or a path can't be added. Finish isn't reached then, and the
    // archive's destructor discards what was collected.
    bool isComplete = false;
    Guard("[Zip]",
          [&]
          {
              ZipOutput archive(aArchive, aPassword, aLevel);
              for (const std::string &path : aFilesOrFolders)
              {
                  if (!fs::exists(path)) throw std::runtime_error("there is no " + path);
                  const auto add = fs::is_directory(path) ? &ZipDirectory : &ZipFile;
                  if (!add(path, "", archive, aCallback)) return;
              }
              archive.Finish();
              // Can be false although the archive was written: a file within a folder may have
              // failed and been left out.
              isComplete = archive.IsComplete;
          });
    return Finished(aCallback, isComplete);
}

bool ZipHelper::ZipDirectory(const std::string &aFolder, const std::string &aParent, ZipOutput &aArchive,
                             ZipCallback *aCallback)
{
    // Names grow on the way down: "/data/atlas" with an empty parent becomes "atlas/", and its
    // subfolder "x", which gets that as its parent, "atlas/x/".
    const ZipEntry entry{aParent + GetDirName(aFolder), LocalTime(std::time(nullptr))};
    bool isWanted = true;
    // Subfolders are only noted during the listing and visited after it, so that no directory
    // stays open while the walk goes deeper.
    std::vector<std::string> folders;
    const auto addFiles = [&]
    {
        isWanted = !aCallback || aCallback->OnPreZip(entry);
        if (!isWanted) return;
        aArchive.AddFolder(entry.Name);
        for (const fs::directory_entry &found : fs::directory_iterator(aFolder))
        {
            const std::string path = found.path();
            // A file that fails marks the archive as incomplete, and the listing goes on.
            if (!found.is_directory()) aArchive.IsComplete &= ZipFile(path, entry.Name, aArchive, aCallback);
            else if (!found.is_symlink()) folders.push_back(path); // a link may lead back up, without end
        }
    };
    if (!Guard("[ZipDirectory]", addFiles)) return false;
    // Being refused by the callback is no failure, so the caller carries on with the next path.
    if (!isWanted) return true;
    for (const std::string &folder : folders)
        if (!ZipDirectory(folder, entry.Name, aArchive, aCallback)) return false;
    if (aCallback) aCallback->OnPostZip(entry);
    return true;
}

bool ZipHelper::ZipFile(const std::string &aFile, const std::string &aParent, ZipOutput &aArchive,
                        ZipCallback *aCallback)
{
    const auto add = [&]
    {
        ZipEntry entry{aParent + fs::path(aFile).filename().string(), LocalTime(std::time(nullptr))};
        // The archive may lie in the very folder that is packed, and must not take itself in. It
        // can be compared because ZipOutput's constructor has already made sure that the file
        // exists. Both ways of leaving a file out count as success.
        if (fs::equivalent(aFile, aArchive.Path()) || (aCallback && !aCallback->OnPreZip(entry))) return;
        constexpr uintmax_t MOST = 1u << 31;
        const uintmax_t size = fs::file_size(aFile);
        // Thrown before anything is added: 2147483647 bytes still pass, one more doesn't.
        if (size >= MOST) throw std::runtime_error(aFile + " has 2 GB or more");
        entry.Size = int64_t(size);
        aArchive.AddFile(entry.Name, aFile);
        if (aCallback) aCallback->OnPostZip(entry);
    };
    return Guard("[ZipUtility.ZipFile]", add);
}

std::string ZipHelper::GetDirName(const std::string &aPath)
{
    std::error_code ignored;
    if (!fs::is_directory(aPath, ignored)) return "";
    std::string path = aPath;
    std::ranges::replace(path, '\\', '/');
    // "/data/atlas//" is cut to "/data/atlas", and the part behind the last slash gives "atlas/".
    // A path without a slash is kept whole, since npos + 1 wraps around to 0.
    path.erase(path.find_last_not_of('/') + 1);
    return path.substr(path.rfind('/') + 1) + "/";
}

bool ZipHelper::UnzipFile(const std::string &aArchive, const std::string &aFolder, const std::string &aPassword,
                          UnzipCallback *aCallback)
{
    if (aArchive.empty() || aFolder.empty()) return Finished(aCallback, false);
    if (std::ifstream(aArchive))
        return UnpackAll(zip_source_file_create(aArchive.c_str(), 0, -1, nullptr), aFolder, aPassword, aCallback);
    Console::Error("[UnzipFile]: can't open " + aArchive);
    return Finished(aCallback, false);
}

bool ZipHelper::UnzipFile(const Bytes &aArchive, const std::string &aFolder, const std::string &aPassword,
                          UnzipCallback *aCallback)
{
    if (aArchive.empty() || aFolder.empty()) return Finished(aCallback, false);
    // The zero tells libzip not to free the buffer. It reads from the caller's bytes directly, so
    // they must stay unchanged until UnpackAll returns.
    return UnpackAll(zip_source_buffer_create(aArchive.data(), aArchive.size(), 0, nullptr), aFolder, aPassword,
                     aCallback);
}

bool ZipHelper::UnzipFile(std::istream &aArchive, const std::string &aFolder, const std::string &aPassword,
                          UnzipCallback *aCallback)
{
    const Bytes archive(std::istreambuf_iterator<char>(aArchive), {}); // the list of what is in it comes last
    return UnzipFile(archive, aFolder, aPassword, aCallback);
}
