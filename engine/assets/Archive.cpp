/*
 * Reads entries of a zip archive by name and writes whole archives, through libzip. An opened
 * archive is owned by a pointer that discards it, so an exception at any point closes it without
 * writing. Reading checks the stated size before reserving memory, and the real length afterwards.
 */
#include "engine/assets/Archive.h"

#include <stdexcept>
#include <zip.h>

namespace Engine
{
namespace
{
// The deleter is `zip_discard` and not `zip_close`, so an archive given up halfway leaves the file
// on disk as it was.
std::unique_ptr<zip, void (*)(zip *)> Open(const std::string &aFile, int aFlags)
{
    int code = 0;
    if (zip *opened = zip_open(aFile.c_str(), aFlags, &code)) return {opened, zip_discard};
    zip_error_t error;
    zip_error_init_with_code(&error, code);
    // Copied into a string first, because the text belongs to the error that the next line frees.
    const std::string reason = zip_error_strerror(&error);
    zip_error_fini(&error);
    throw std::runtime_error("can't open " + aFile + ": " + reason);
}
}

Archive::Archive(const std::filesystem::path &aFile) : mFile(aFile), mZip(Open(mFile, ZIP_RDONLY)) {}

std::vector<std::string> Archive::Names() const
{
    std::vector<std::string> names(size_t(zip_get_num_entries(mZip.get(), 0)));
    for (size_t i = 0; i < names.size(); ++i) names[i] = zip_get_name(mZip.get(), i, 0);
    return names;
}

bool Archive::Has(const std::string &aName) const { return zip_name_locate(mZip.get(), aName.c_str(), 0) >= 0; }

Bytes Archive::Read(const std::string &aName) const
{
    // Throws every time, so the code after a call to it can count on the check having held.
    const auto fail = [&](const char *aReason)
    { throw std::runtime_error("can't read \"" + aName + "\" in " + mFile + ": " + aReason); };

    zip_stat_t status;
    if (zip_stat(mZip.get(), aName.c_str(), 0, &status) != 0) fail(zip_strerror(mZip.get()));
    constexpr uint64_t BEST_DEFLATE = 1032; // a byte never unfolds to more, so a larger size is damage
    // Divides instead of multiplying, which could overflow. For 100 packed bytes, sizes from
    // 104232 on are refused, before any memory is reserved for them.
    if (status.size / BEST_DEFLATE > status.comp_size) fail("its size can't be true");
    const std::unique_ptr<zip_file_t, int (*)(zip_file_t *)> entry(zip_fopen_index(mZip.get(), status.index, 0),
                                                                   zip_fclose);
    if (!entry) fail(zip_strerror(mZip.get()));

    Bytes content(status.size + 1); // the checksum is compared only when reading meets the end
    zip_int64_t count = 0;
    size_t filled = 0;
    // Ends at 0, at the entry's end or with a full buffer. An entry longer than stated fills the
    // extra byte too, and so fails the length check below.
    while ((count = zip_fread(entry.get(), content.data() + filled, content.size() - filled)) > 0)
        filled += size_t(count);
    if (count < 0) fail(zip_file_strerror(entry.get()));
    if (filled != status.size) fail("it is not as long as it says");
    content.resize(filled);
    return content;
}

void Archive::Write(const std::filesystem::path &aFile, const std::map<std::string, Bytes> &aEntries)
{
    if (aFile.has_parent_path()) std::filesystem::create_directories(aFile.parent_path());
    auto archive = Open(aFile, ZIP_CREATE | ZIP_TRUNCATE);
    const auto fail = [&](const std::string &aWhat)
    { throw std::runtime_error("can't write " + aWhat + aFile.string() + ": " + zip_strerror(archive.get())); };

    // A map goes through its names in order, which keeps the archive's order the same for the same
    // entries.
    for (const auto &[name, content] : aEntries)
    {
        // The source only points to the content, which is read in `zip_close`; the entries must
        // stay unchanged until then.
        zip_source_t *source = zip_source_buffer(archive.get(), content.data(), content.size(), 0);
        const zip_int64_t index = zip_file_add(archive.get(), name.c_str(), source, ZIP_FL_ENC_UTF_8);
        if (index < 0)
        {
            // The archive takes over the source only if adding succeeds; after a failure it still
            // has to be freed here.
            zip_source_free(source);
            fail("\"" + name + "\" to ");
        }
        constexpr zip_uint16_t FIRST_DAY = 1 << 5 | 1; // of 1980: when a file was packed must not show
        zip_file_set_dostime(archive.get(), zip_uint64_t(index), 0, FIRST_DAY, 0);
    }
    // The file is written here. On failure the archive stays open, so its error can still be read
    // and the deleter then discards it.
    if (zip_close(archive.get()) != 0) fail("");
    // A successful close has already freed the archive; the deleter must not do so again.
    archive.release();
}
}
