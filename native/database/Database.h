#pragma once

#include "native/database/Statement.h"

#include <filesystem>
#include <optional>

struct sqlite3;

namespace Native
{
class Content;

/// An open SQLite database, with its statements for one thread at a time. It ends with its last statement. What fails
/// throws `DatabaseError`.
class Database
{
public:
    enum class EAccess
    {
        READ,
        CHANGE,
        /// Makes a missing file, with its folders.
        CREATE,
    };
    Database(const std::string &aPath, EAccess aAccess);

    /// Read only, wherever the path leads. A complete one leads into the file system, an address of `PackedFile` into
    /// an archive; a relative one into the asset pack if `UseAssetPack` was called, the app's package, or the file
    /// system: the first that has it.
    static Database Packaged(const std::string &aPath);
    /// Databases lie below that root of it; without one, they are in the package again.
    static void UseAssetPack(std::optional<std::string> aRoot);
    /// Where the databases of the game's updates lie.
    static void SetUpdates(const std::filesystem::path &aFolder);

    /// Nobody changes it, for it is the package's, the asset pack's or an update's.
    bool IsUnchanging() const { return mIsUnchanging; }
    /// Its texts lie there in UTF-8, so that nobody needs to convert them.
    bool IsUtf8() const { return mIsUtf8; }
    /// The text must be one statement.
    Statement Prepare(std::string_view aSql) const;

private:
    explicit Database(const std::string &aPath) : mPath(std::make_shared<const std::string>(aPath)) {}
    void Open(const std::string &aFile, int aFlags);
    void OpenUnchanging(const std::string &aFile);
    void Load(const Content &aContent);
    void Begin();
    void Check(int aResult) const;

    struct End
    {
        void operator()(sqlite3 *aDatabase) const;
    };
    std::shared_ptr<const std::string> mPath;
    std::unique_ptr<sqlite3, End> mDatabase;
    bool mIsUnchanging = false, mIsUtf8 = false;
};
}
