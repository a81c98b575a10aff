#include "client/console/zip/ZipHelper.h"

#include "client/console/zip/ZipInput.h"
#include "client/console/zip/ZipOutput.h"
#include "engine/core/Console.h"
#include "engine/core/Files.h"

#include <algorithm>

using namespace Engine;
namespace fs = std::filesystem;

namespace
{
template <class Callback>
bool Finished(Callback *aCallback, bool aResult)
{
    if (aCallback) Guard("OnFinished", [&] { aCallback->OnFinished(aResult); });
    return aResult;
}

std::tm Now()
{
    const std::time_t now = std::time(nullptr);
    std::tm time{};
    localtime_r(&now, &time);
    return time;
}

/// The file is the old one until the whole new one is there.
void UnpackFile(ZipInput &aArchive, const fs::path &aTarget)
{
    const fs::path draft = aTarget.string() + ".unpacking";
    std::ofstream file(draft, std::ios::binary);
    const auto check = [&]
    {
        if (!file) throw fs::filesystem_error("can't write", aTarget, {errno, std::generic_category()});
    };
    check();
    try
    {
        aArchive.Read(
            [&](std::string_view aPiece)
            {
                file.write(aPiece.data(), std::streamsize(aPiece.size()));
                check();
            });
        file.close();
        check();
        fs::rename(draft, aTarget);
    }
    catch (...)
    {
        std::error_code ignored;
        fs::remove(draft, ignored);
        throw;
    }
}

void Unpack(ZipInput &aArchive, const fs::path &aFolder, ZipHelper::UnzipCallback *aCallback)
{
    const ZipEntry &entry = aArchive.Current();
    if (entry.Name.empty() || (aCallback && !aCallback->OnPreUnzip(entry))) return;
    const fs::path name = fs::path(entry.Name).lexically_normal();
    if (name.is_absolute() || *name.begin() == "..") return;

    if (entry.IsFolder())
    {
        fs::create_directories(aFolder / name);
        return;
    }
    UnpackFile(aArchive, aFolder / name);
    if (aCallback) aCallback->OnPostUnzip(entry);
}

class ByteSource : public std::streambuf
{
public:
    explicit ByteSource(const Bytes &aBytes)
    {
        char *begin = const_cast<char *>(reinterpret_cast<const char *>(aBytes.data())); // it is only read
        setg(begin, begin, begin + aBytes.size());
    }
};
}

bool ZipHelper::Zip(const std::vector<std::string> &aFilesOrFolders, const std::string &aArchive,
                    const std::string &aPassword, ZipCallback *aCallback, int32_t aLevel)
{
    if (aArchive.empty()) return Finished(aCallback, false);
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
              isComplete = archive.IsComplete;
          });
    return Finished(aCallback, isComplete);
}

bool ZipHelper::ZipDirectory(const std::string &aFolder, const std::string &aParent, ZipOutput &aArchive,
                             ZipCallback *aCallback)
{
    const ZipEntry entry{aParent + GetDirName(aFolder), Now()};
    bool isWanted = true;
    std::vector<std::string> folders;
    const auto addFiles = [&]
    {
        isWanted = !aCallback || aCallback->OnPreZip(entry);
        if (!isWanted) return;
        aArchive.Add(entry);
        for (const fs::directory_entry &found : fs::directory_iterator(aFolder))
        {
            const std::string path = found.path();
            if (!found.is_directory()) aArchive.IsComplete &= ZipFile(path, entry.Name, aArchive, aCallback);
            else if (!found.is_symlink()) folders.push_back(path); // a link may lead back up, without end
        }
    };
    if (!Guard("[ZipDirectory]", addFiles)) return false;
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
        ZipEntry entry{aParent + fs::path(aFile).filename().string(), Now()};
        if (fs::equivalent(aFile, aArchive.Path()) || (aCallback && !aCallback->OnPreZip(entry))) return;
        constexpr uintmax_t MOST = 1u << 31;
        if (fs::file_size(aFile) >= MOST) throw std::runtime_error(aFile + " has 2 GB or more");
        const Bytes content = Files::Read(aFile);
        entry.Size = int64_t(content.size());
        aArchive.Add(entry, content);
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
    path.erase(path.find_last_not_of('/') + 1);
    return path.substr(path.rfind('/') + 1) + "/";
}

bool ZipHelper::UnzipFile(const std::string &aArchive, const std::string &aFolder, const std::string &aPassword,
                          UnzipCallback *aCallback)
{
    if (aArchive.empty() || aFolder.empty()) return Finished(aCallback, false);
    std::ifstream archive(aArchive, std::ios::binary);
    if (archive) return UnzipFile(archive, aFolder, aPassword, aCallback);
    Console::Error("[UnzipFile]: can't open " + aArchive);
    return Finished(aCallback, false);
}

bool ZipHelper::UnzipFile(const Bytes &aArchive, const std::string &aFolder, const std::string &aPassword,
                          UnzipCallback *aCallback)
{
    if (aArchive.empty()) return Finished(aCallback, false);
    ByteSource bytes(aArchive);
    std::istream archive(&bytes);
    return UnzipFile(archive, aFolder, aPassword, aCallback);
}

bool ZipHelper::UnzipFile(std::istream &aArchive, const std::string &aFolder, const std::string &aPassword,
                          UnzipCallback *aCallback)
{
    if (aFolder.empty()) return Finished(aCallback, false);
    const auto unpackAll = [&]
    {
        fs::create_directories(aFolder);
        ZipInput archive(aArchive, aPassword);
        while (archive.Next()) Unpack(archive, aFolder, aCallback);
    };
    return Finished(aCallback, Guard("[UnzipFile]", unpackAll));
}
