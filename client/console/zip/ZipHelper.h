#pragma once

#include "client/console/zip/ZipEntry.h"
#include "engine/core/Value.h"

#include <iosfwd>
#include <vector>

class ZipOutput;

/// Packs files and folders into a zip archive, and unpacks archives. On the calling thread, whichever that is. What
/// fails is logged, and the result is false.
class ZipHelper
{
public:
    class ZipCallback
    {
    public:
        virtual ~ZipCallback() = default;
        /// False leaves it out, and all that is in it.
        virtual bool OnPreZip(const ZipEntry &aEntry) = 0;
        /// Is called when an entry has its place in the archive. The packing itself comes last, for all at once.
        virtual void OnPostZip(const ZipEntry &aEntry) = 0;
        /// Is called once, at the end, with the result.
        virtual void OnFinished(bool aResult) = 0;
    };
    class UnzipCallback
    {
    public:
        virtual ~UnzipCallback() = default;
        /// False leaves it out.
        virtual bool OnPreUnzip(const ZipEntry &aEntry) = 0;
        /// Is called when a whole file is there.
        virtual void OnPostUnzip(const ZipEntry &aEntry) = 0;
        virtual void OnFinished(bool aResult) = 0;
    };

    /// What can't be opened within a folder is left out, and the archive has all the rest; after any other failure an
    /// existing archive is as it was. The level is 0 to 9, from the quickest to the smallest.
    static bool Zip(const std::vector<std::string> &aFilesOrFolders, const std::string &aArchive,
                    const std::string &aPassword, ZipCallback *aCallback, int32_t aLevel);

    /// Existing files are replaced. What has a name that leads out of the folder is left out.
    static bool UnzipFile(const std::string &aArchive, const std::string &aFolder, const std::string &aPassword,
                          UnzipCallback *aCallback);
    static bool UnzipFile(const Engine::Bytes &aArchive, const std::string &aFolder, const std::string &aPassword,
                          UnzipCallback *aCallback);
    static bool UnzipFile(std::istream &aArchive, const std::string &aFolder, const std::string &aPassword,
                          UnzipCallback *aCallback);

    /// Add to an archive, below the folder in it whose name is given.
    static bool ZipDirectory(const std::string &aFolder, const std::string &aParent, ZipOutput &aArchive,
                             ZipCallback *aCallback);
    static bool ZipFile(const std::string &aFile, const std::string &aParent, ZipOutput &aArchive,
                        ZipCallback *aCallback);
    /// The folder's own name, with a slash. Empty if there is no such folder.
    static std::string GetDirName(const std::string &aPath);
};
