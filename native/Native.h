#pragma once

#include <cstdint>

struct lua_State;

/// The C entries of the native support library, which the client looks up by name. None of them throws, but for the
/// openers of Lua modules: those may raise Lua errors.
#define NATIVE_ENTRY extern "C" __attribute__((visibility("default")))

/// Takes the library's own lines, from any of its threads, of the given level and above: 1 information, 2 warnings,
/// 3 errors. The text lives for the length of the call.
using NativeLogCallback = void (*)(int32_t aLevel, const char *aText);
NATIVE_ENTRY void InitCLog(NativeLogCallback aCallback, int32_t aLevel);

/// To be called when a Lua environment begins, before its modules are opened.
NATIVE_ENTRY void initLuaBridge();

/// Each pushes its module's table and gives the number of values pushed.
NATIVE_ENTRY int luaopen_SQLite3(lua_State *aState);
NATIVE_ENTRY int luaopen_pathfinder(lua_State *aState);
NATIVE_ENTRY int luaopen_pb(lua_State *aState);
NATIVE_ENTRY int luaopen_misc(lua_State *aState);
NATIVE_ENTRY int luaopen_rng(lua_State *aState);
NATIVE_ENTRY int luaopen_kuhnmunkres(lua_State *aState);
NATIVE_ENTRY int luaopen_rvo(lua_State *aState);
NATIVE_ENTRY int luaopen_trie_filter(lua_State *aState);
NATIVE_ENTRY int luaopen_luaprof(lua_State *aState);

/// The key of all that follows. Data can only be read with the one it was written with.
NATIVE_ENTRY void Encrypt_SetKey(uint32_t aKey);
/// Give library memory with the enciphered or deciphered bytes, valid until the same thread's `Encrypt_FreeMemory`;
/// none if they fail, which the log explains. Enciphered data is 16 bytes longer.
NATIVE_ENTRY uint8_t *Encrypt_Coding(const uint8_t *aData, int32_t aLength, int32_t *aResultLength);
NATIVE_ENTRY uint8_t *Encrypt_Decoding(const uint8_t *aData, int32_t aLength, int32_t *aResultLength);
/// Deciphers in place. Gives the length of the result, which is never longer than the data. Data that can't be
/// deciphered stays as it is, at its whole length.
NATIVE_ENTRY int32_t Encrypt_DecodingNoCopy(uint8_t *aData, int32_t aLength);
/// Frees the results, overwritten first.
NATIVE_ENTRY void Encrypt_SafeClear();
NATIVE_ENTRY void Encrypt_FreeMemory();
/// In place, from the offset on. The length stays, but whoever knows one clear text can read all others: prefer the
/// above.
NATIVE_ENTRY void BasicEncrypt(uint8_t *aData, int32_t aLength, int32_t aOffset);
NATIVE_ENTRY void BasicDecrypt(uint8_t *aData, int32_t aLength, int32_t aOffset);
/// For packers: enciphers a file's content as `OpenLocalFile` deciphers it, the same content always to the same bytes.
/// The result takes 16 bytes more than the content. Gives its length, or -1.
NATIVE_ENTRY int64_t Encrypt_File(const uint8_t *aContent, int64_t aLength, uint8_t *aResult);

/// Files to read, wherever they lie: in the file system, in the app's package (aInApk), in the asset pack (aInObb). Any
/// thread may open and read its own. What fails gives a negative number.
///
/// Opening gives a handle above 0. Reading is the only permission there is, 0. With aEncrypt, the content is deciphered
/// while it is read.
NATIVE_ENTRY int32_t OpenLocalFile(const char *aPath, int32_t aPermission, int32_t aEncrypt, int32_t aInApk,
                                   int32_t aInObb);
/// Fills the buffer from the offset on. Gives the number of bytes, which is less than the count only at the end.
NATIVE_ENTRY int32_t ReadLocalFile(int32_t aHandle, uint8_t *aBuffer, int32_t aOffset, int32_t aCount);
/// From the start (0), the current position (1) or the end (2). Gives the new position.
NATIVE_ENTRY int32_t SeekLocalFile(int32_t aHandle, int32_t aOffset, int32_t aOrigin);
NATIVE_ENTRY int32_t FileSizeLocalFile(int32_t aHandle);
NATIVE_ENTRY int32_t CloseLocalFile(int32_t aHandle);
NATIVE_ENTRY void CloseAllLocalFile();
/// The system's number for why the calling thread's last failed operation did: 24 if too many files are open.
NATIVE_ENTRY int32_t GetFileSystemLastError();
/// Gives the system's own handles back, whose number is limited. All files stay open: the next read gets one again.
NATIVE_ENTRY void FreeAllLocalFileHandler();
/// Files open, and system handles that they hold.
NATIVE_ENTRY int32_t GetOpenedFileNum();
NATIVE_ENTRY int32_t GetOpeningFileNum();
NATIVE_ENTRY void PrintFileSystemState();
/// The asset pack is a zip archive; its files are those below the root. 0, or the system's number of the error: then
/// the one before stays.
NATIVE_ENTRY int32_t SetObbPath(const char *aArchive, const char *aRoot);
/// The folder that is the app's package here.
NATIVE_ENTRY void SetPackagePath(const char *aFolder);

/// SQLite databases, named by path. A database stays open until it is closed. Unless said otherwise, results are 0 or
/// SQLite's number of the error; the log explains it.
NATIVE_ENTRY int32_t SQLiteCreateDB(const char *aPath);
NATIVE_ENTRY int32_t SQLiteCreateTable(const char *aPath, const char *aSql);
/// Runs one statement. The first one makes a missing database.
NATIVE_ENTRY int32_t SQLiteExecute(const char *aPath, const char *aSql);
/// The same with byte values for the statement's placeholders, each of the given length, one behind the other.
NATIVE_ENTRY int32_t SQLiteExecuteBinary(const char *aPath, const char *aSql, int32_t aCount, const void *aValues,
                                         int32_t aLength);

/// A value for a placeholder.
struct SQLiteValue
{
    /// As SQLite numbers types: 1 integer, 3 text, 4 bytes, 5 null.
    int32_t Type;
    /// Of texts and bytes.
    int32_t Length;
    const void *Bytes;
    int64_t Integer;
};
NATIVE_ENTRY int32_t SQLiteExecuteWith(const char *aPath, const char *aSql, int32_t aCount, const SQLiteValue *aValues);

/// The rows that a statement gives, one at a time.
struct SQLiteQuery;

/// Start a query; there is none if they fail. With aInPackage, a relative path may also lead into the app's package, or
/// into the asset pack after `SQLiteSetUseObb`.
NATIVE_ENTRY int32_t SQLiteSelect(const char *aPath, const char *aSql, SQLiteQuery **aQuery, int32_t aInPackage);
NATIVE_ENTRY int32_t SQLiteSelectWith(const char *aPath, const char *aSql, int32_t aCount, const SQLiteValue *aValues,
                                      SQLiteQuery **aQuery, int32_t aInPackage);
NATIVE_ENTRY int32_t SQLiteSelectById(const char *aPath, const char *aTable, int32_t aId, SQLiteQuery **aQuery,
                                      int32_t aInPackage);
/// 1 while a row is ready.
NATIVE_ENTRY int32_t SQLiteStep(SQLiteQuery *aQuery);

/// A value of the row as its bytes, numbers as text, and its type. It lives as long as the row.
struct SQLiteColumn
{
    const char *Name;
    const void *Bytes;
    int32_t Length;
    int32_t Type;
};
/// All columns of the row.
NATIVE_ENTRY const SQLiteColumn *SQLiteGetColumns(SQLiteQuery *aQuery, int32_t *aCount);
/// The same, one by one.
NATIVE_ENTRY int32_t SQLiteGetColumnCount(SQLiteQuery *aQuery);
NATIVE_ENTRY const char *SQLiteGetColumnName(SQLiteQuery *aQuery, int32_t aColumn);
NATIVE_ENTRY int32_t SQLiteGetColumnType(SQLiteQuery *aQuery, int32_t aColumn);
/// Releasing them, which callers may do, has nothing to free.
NATIVE_ENTRY const void *SQLiteGetColumnString(SQLiteQuery *aQuery, int32_t aColumn, int32_t *aLength, int32_t *aType);
NATIVE_ENTRY const void *SQLiteFinalizeGetColumnString(const void *aBytes, int32_t aType);
NATIVE_ENTRY void SQLiteFinalize(SQLiteQuery *aQuery);

NATIVE_ENTRY int32_t SQLiteCloseDBPtr(const char *aPath);
NATIVE_ENTRY int32_t SQLiteCloseAllDBPtr();
/// Where databases lie in the asset pack that `SetObbPath` gave; null if they are in the package.
NATIVE_ENTRY void SQLiteSetUseObb(const char *aRoot);
/// Where those of the game's updates lie: like the package's, they are never changed.
NATIVE_ENTRY void SQLiteSetUpdates(const char *aFolder);
