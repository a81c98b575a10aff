/*
 * Collects entries for a zip archive and writes them with libzip. The constructor checks that the
 * target can be written, AddFolder and AddFile only register names and sources, and Finish reads
 * and packs the files, which therefore have to stay in place until then. Without Finish, the
 * destructor discards everything collected.
 */
#include "client/console/zip/ZipOutput.h"

#include "engine/coding/ZipWriter.h"
#include "engine/core/Files.h"

#include <cerrno>
#include <ctime>
#include <fstream>

using namespace Engine;

ZipOutput::ZipOutput(const std::string &aFile, const std::string &aPassword, int32_t aLevel)
    : mPath(aFile), mPassword(aPassword), mLevel(aLevel)
{
    if (aLevel < 0 || aLevel > 9)
        throw std::invalid_argument("the level must be 0 to 9, not " + std::to_string(aLevel));
    // Opening to append creates a file that isn't there but leaves the content of an existing one
    // alone.
    if (!std::ofstream(aFile, std::ios::app)) Fail(errno); // fails now, and not after all files have been read
    mArchive.reset(zip_open(aFile.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr));
    if (!mArchive) Fail(ENOTSUP);
}

void ZipOutput::AddFolder(const std::string &aName)
{
    Added(zip_dir_add(mArchive.get(), aName.c_str(), ZIP_FL_OVERWRITE));
}

void ZipOutput::AddFile(const std::string &aName, const std::string &aFile)
{
    Files::Read(aFile, 0, {}); // a file that can't be opened fails here, and not all at the end
    zip_t *archive = mArchive.get();
    zip_source_t *content = zip_source_file(archive, aFile.c_str(), 0, -1);
    const uint64_t entry = Added(zip_file_add(archive, aName.c_str(), content, ZIP_FL_OVERWRITE));
    zip_file_set_mtime(archive, entry, std::time(nullptr), 0);
    zip_set_file_compression(archive, entry, mLevel ? ZIP_CM_DEFAULT : ZIP_CM_STORE, uint32_t(mLevel));
    if (!mPassword.empty()) zip_file_set_encryption(archive, entry, ZIP_EM_TRAD_PKWARE, mPassword.c_str());
}

void ZipOutput::Finish()
{
    // After success zip_close has freed the archive, so the pointer is released without another
    // discard. After a failure it is still valid, and the destructor discards it.
    if (zip_get_num_entries(mArchive.get(), 0) == 0)
        Files::Write(mPath, ZipWriter().Finish()); // an empty archive, which libzip would remove
    else if (zip_close(mArchive.get()) == 0) mArchive.release();
    else Fail(errno);
}

uint64_t ZipOutput::Added(int64_t aEntry) const
{
    if (aEntry < 0) throw std::runtime_error(zip_strerror(mArchive.get()));
    return uint64_t(aEntry);
}

void ZipOutput::Fail(int aReason) const
{
    throw std::filesystem::filesystem_error("can't write", mPath, {aReason, std::generic_category()});
}
