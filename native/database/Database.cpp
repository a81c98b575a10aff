/*
 * Opens SQLite databases wherever they lie and prepares statements on them. Packaged looks for a
 * relative path in a packed archive, the asset pack and the package folder before it takes the
 * path as it is. Load copies archived content to memory, while files are opened in place. All ways
 * lead through Open, which sets the connection's options, and Begin, which reads the encoding. The
 * asset pack's root and the updates folder are shared under a mutex and matter only at opening.
 */
#include "native/database/Database.h"

#include "engine/coding/PackedFile.h"
#include "native/files/Archive.h"
#include "native/files/Places.h"

#include <sqlite3.h>
#include <utility>

namespace Native
{
namespace
{
std::mutex mutex;
std::optional<std::string> packRoot;
std::string updates;
}

// This variant puts off the closing until the last statement is finalized, so either may go first.
void Database::End::operator()(sqlite3 *aDatabase) const { sqlite3_close_v2(aDatabase); }

Database::Database(const std::string &aPath, EAccess aAccess) : Database(aPath)
{
    const int flags[] = {SQLITE_OPEN_READONLY, SQLITE_OPEN_READWRITE, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE};
    const std::filesystem::path file = std::filesystem::absolute(aPath);
    if (aAccess == EAccess::READ)
    {
        std::lock_guard lock(mutex);
        // Every path starts with the empty string, so without a folder the comparison must be
        // skipped.
        mIsUnchanging = !updates.empty() && file.lexically_normal().native().starts_with(updates);
    }
    std::error_code ignored; // opening the file says what is wrong
    if (aAccess == EAccess::CREATE) std::filesystem::create_directories(file.parent_path(), ignored);
    if (mIsUnchanging) OpenUnchanging(file);
    else Open(file, flags[int(aAccess)]);
}

/// None if the asset pack lacks it, or there is none.
static std::optional<Content> FindInAssetPack(const std::string &aPath)
{
    std::unique_lock lock(mutex);
    const auto root = packRoot;
    lock.unlock();
    try
    {
        return root ? std::optional(Places::InAssetPack(*root, aPath)) : std::nullopt;
    }
    catch (const std::system_error &error)
    {
        // Only a missing file lets the search go on; other errors reach the caller.
        if (error.code() != std::errc::no_such_file_or_directory) throw;
        return std::nullopt;
    }
}

Database Database::Packaged(const std::string &aPath)
{
    if (std::filesystem::path(aPath).is_absolute()) return {aPath, EAccess::READ};

    Database database(aPath);
    database.mIsUnchanging = true;
    if (const auto packed = Engine::PackedFile::At(aPath)) database.Load(Archive(packed->Archive).Open(packed->Name));
    else if (const auto content = FindInAssetPack(aPath)) database.Load(*content);
    else if (const auto file = Places::PackageFile(aPath); file && std::filesystem::exists(*file))
        database.OpenUnchanging(*file);
    else return {aPath, EAccess::READ};
    return database;
}

void Database::UseAssetPack(std::optional<std::string> aRoot)
{
    std::lock_guard lock(mutex);
    packRoot = std::move(aRoot);
}

void Database::SetUpdates(const std::filesystem::path &aFolder)
{
    // The slash at the end keeps /data/up from matching /data/up2/a.db. The paths compared with it
    // are absolute, so a relative folder matches nothing.
    std::string folder = (aFolder / "").lexically_normal();
    std::lock_guard lock(mutex);
    updates = std::move(folder);
}

void Database::Open(const std::string &aFile, int aFlags)
{
    // To count its memory would take a tenth of each read.
    [[maybe_unused]] static const int uncounted = sqlite3_config(SQLITE_CONFIG_MEMSTATUS, false);
    sqlite3 *opened = nullptr;
    const int result = sqlite3_open_v2(aFile.c_str(), &opened, aFlags | SQLITE_OPEN_NOMUTEX, nullptr);
    // SQLite usually gives a handle even when opening fails. It must be owned before the check,
    // which takes the message from it and throws.
    mDatabase.reset(opened);
    Check(result);
    constexpr int PATIENCE = 1000; // milliseconds for another's change to end
    sqlite3_busy_timeout(opened, PATIENCE);
    // What nobody changes is mapped, and needs no copies. Whoever emptied another file then would end the program: that
    // keeps up to 16 MB of what was read.
    Prepare(mIsUnchanging ? "PRAGMA mmap_size = 268435456" : "PRAGMA cache_size = -16384").Step();
    Begin();
}

void Database::OpenUnchanging(const std::string &aFile)
{
    std::string name = "file:"; // which needs no locks then
    // These letters have a meaning in URIs: a#1.db must become a%231.db, or the name would end
    // before the #.
    for (const char letter : aFile)
        if (letter == '%') name += "%25";
        else if (letter == '?') name += "%3f";
        else if (letter == '#') name += "%23";
        else name += letter;
    Open(name + "?immutable=1", SQLITE_OPEN_READONLY | SQLITE_OPEN_URI);
}

void Database::Load(const Content &aContent)
{
    Open(":memory:", SQLITE_OPEN_READWRITE);
    const auto size = size_t(aContent.Size());
    // One byte more, as SQLite gives null for 0 bytes, which would pass for a lack of memory.
    std::unique_ptr<uint8_t, void (*)(void *)> memory(static_cast<uint8_t *>(sqlite3_malloc64(size + 1)), sqlite3_free);
    if (!memory) throw std::bad_alloc();
    uint8_t *bytes = memory.get();
    if (aContent.ReadAt(0, bytes, size) != size) throw DatabaseError(SQLITE_IOERR, *mPath + ": the file is cut off");
    // In memory, SQLite refuses a database that keeps its changes in a file beside it. These two bytes say so.
    if (size > 19) bytes[18] = bytes[19] = 1;
    // SQLite owns the memory from here on and frees it, even if this call fails.
    Check(sqlite3_deserialize(mDatabase.get(), "main", memory.release(), int64_t(size), int64_t(size),
                              SQLITE_DESERIALIZE_FREEONCLOSE | SQLITE_DESERIALIZE_READONLY));
    // Open did this for the empty database; the loaded content may have another encoding, or be no
    // database at all.
    Begin();
}

void Database::Begin()
{
    Statement encoding = Prepare("PRAGMA encoding"); // fails if this is no database
    encoding.Step();
    // The length is enough: UTF-8 has 5 characters, UTF-16le and UTF-16be have 8.
    mIsUtf8 = sqlite3_column_bytes(encoding.Row(), 0) == sizeof "UTF-8" - 1;
}

Statement Database::Prepare(std::string_view aSql) const
{
    const auto prepare = [&](std::string_view aText, const char **aRest)
    {
        sqlite3_stmt *statement = nullptr;
        const int result = sqlite3_prepare_v2(mDatabase.get(), aText.data(), int(aText.size()), &statement, aRest);
        return std::pair(result, Statement(mPath, statement));
    };
    const char *rest = nullptr;
    auto [result, statement] = prepare(aSql, &rest);
    if (result != SQLITE_OK)
        throw DatabaseError(result,
                            *mPath + ": " + sqlite3_errmsg(mDatabase.get()) + ", in \"" + std::string(aSql) + "\"");
    // In "SELECT 1; -- done", the rest is a comment, which prepares to no statement and passes;
    // "SELECT 1; SELECT 2" is refused.
    const std::string_view more = aSql.substr(size_t(rest - aSql.data()));
    if (!statement.Row() || (!more.empty() && prepare(more, nullptr).second.Row()))
        throw DatabaseError(SQLITE_MISUSE, *mPath + ": this must be one statement: \"" + std::string(aSql) + "\"");
    return std::move(statement);
}

void Database::Check(int aResult) const
{
    if (aResult == SQLITE_OK) return;
    // Without a handle, there is only SQLite's general text for the number.
    const char *reason = mDatabase ? sqlite3_errmsg(mDatabase.get()) : sqlite3_errstr(aResult);
    throw DatabaseError(aResult, "can't open the database " + *mPath + ": " + reason);
}
}
