/*
 * Measures how much the native library's file reading and the SQLite module cost above the bare
 * system calls, OpenSSL and SQLite. main makes a temporary folder, lets the two comparisons fill
 * it with files of their own, and removes it at the end. The files are read through a Reading,
 * whose methods all work on one buffer. With the argument "anchors" nothing is compared: only the
 * speeds of reading are printed, and the exit code is 0.
 */
#include "native/Native.h"
#include "engine/core/AsText.h"

#include "engine/core/Files.h"
#include "engine/core/Library.h"
#include "engine/lua/LuaEnvironment.h"
#include "support/Compare.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <functional>
#include <openssl/evp.h>
#include <sqlite3.h>
#include <unistd.h>

using namespace Engine;

namespace
{
// SIZE is a whole number of pieces, 1024, so the loop in BareDecipher ends exactly at the buffer's
// end. Another PIECE must divide SIZE too, or the last piece would pass the end.
constexpr int SIZE = 64 << 20, PIECE = 64 << 10;

// Declares a local entry of the same name as the function. `::name` still reaches the global
// declaration, which gives the type.
#define NATIVE(name)                                                                                                   \
    const Entry<decltype(::name)> name { "native", #name }

// Owns two files of the same content, one plain and one enciphered, and the ways to read them that
// are compared.
class Reading
{
public:
    explicit Reading(const std::filesystem::path &aFolder)
        : mPlain(aFolder / "plain"), mEnciphered(aFolder / "enciphered"), mBuffer(SIZE)
    {
        NATIVE(Encrypt_SetKey);
        NATIVE(Encrypt_File);
        Encrypt_SetKey(1);
        const Bytes clear(SIZE, 7);
        // The enciphered file is 16 bytes longer than the clear data, yet Ours asks for SIZE bytes
        // of either.
        Bytes coded(SIZE + 16);
        Encrypt_File(clear.data(), SIZE, coded.data());
        Files::Write(mPlain, AsText(clear));
        Files::Write(mEnciphered, AsText(coded));
        mFile = open(mPlain.c_str(), O_RDONLY | O_CLOEXEC);
        // What BareDecipher puts out is compared with nothing, so this key needn't be the one that
        // the file was written with.
        const uint8_t key[16] = {1};
        EVP_EncryptInit_ex(mCipher, EVP_aes_128_ctr(), nullptr, key, key);
    }
    ~Reading()
    {
        close(mFile);
        EVP_CIPHER_CTX_free(mCipher);
    }
    // A copy would close the same descriptor and free the same cipher context a second time.
    Reading(const Reading &) = delete;

    void Ours(bool aEnciphered)
    {
        // Being static, the entries are looked up in the first call alone. Compare and
        // PrintAnchors both make a call before they time any, so the lookup isn't measured.
        static NATIVE(OpenLocalFile);
        static NATIVE(ReadLocalFile);
        static NATIVE(CloseLocalFile);
        const int32_t file = OpenLocalFile((aEnciphered ? mEnciphered : mPlain).c_str(), 0, aEnciphered, 0, 0);
        // A short read would make the time look too good, so it ends the program.
        if (ReadLocalFile(file, mBuffer.data(), 0, SIZE) != SIZE) std::abort();
        CloseLocalFile(file);
    }
    /// As the system and the cipher do it by themselves.
    void BareRead()
    {
        if (pread(mFile, mBuffer.data(), SIZE, 0) != SIZE) std::abort();
    }
    // In counter mode enciphering and deciphering are the same operation, so EVP_EncryptUpdate
    // serves for both. It works in place, piece by piece, and the counter runs on from call to
    // call. Without aRead it takes whatever the buffer holds, which doesn't change the amount of
    // work.
    void BareDecipher(bool aRead)
    {
        int length = 0;
        for (int place = 0; place < SIZE; place += PIECE)
        {
            uint8_t *piece = mBuffer.data() + place;
            if (aRead && pread(mFile, piece, PIECE, place) != PIECE) std::abort();
            EVP_EncryptUpdate(mCipher, piece, &length, piece, PIECE);
        }
    }

private:
    std::filesystem::path mPlain, mEnciphered;
    Bytes mBuffer;
    int mFile;
    // The initialiser runs before the constructor's body, which gives the context its key.
    EVP_CIPHER_CTX *mCipher = EVP_CIPHER_CTX_new();
};

bool CompareFiles(const std::filesystem::path &aFolder)
{
    Reading reading(aFolder);
    // About 67.1, as these are millions of bytes. Passed as the count, it turns the time of a
    // whole file into that of one MB.
    constexpr double MEGABYTES = SIZE / 1e6;
    const auto ours = [&] { reading.Ours(true); };
    // The array is filled in order before all_of looks at it, so a miss doesn't keep the later
    // comparisons from running.
    const bool reached[] = {
        Compare({"a MB of an enciphered file", ours, "read and deciphered by itself",
                 [&] { reading.BareDecipher(true); }, 1.25, MEGABYTES}),
        Compare({"a MB of an enciphered file", ours, "the cipher alone", [&] { reading.BareDecipher(false); }, 2.5,
                 MEGABYTES}),
        Compare(
            {"a MB of an enciphered file", ours, "a MB of a plain one", [&] { reading.Ours(false); }, 6, MEGABYTES}),
        Compare({"a MB of a plain file", [&] { reading.Ours(false); }, "read by itself", [&] { reading.BareRead(); },
                 1.25, MEGABYTES}),
    };
    return std::ranges::all_of(reached, std::identity());
}

constexpr int ROWS = 100'000, READS = 20'000;

// Both sides read the same rows in the same order: for i = 13 the id is 13 * 7919 % 100000 + 1 =
// 2948. As 7919 shares no factor with ROWS and READS is smaller than ROWS, no row comes twice
// within one call.
bool CompareDatabases(const std::filesystem::path &aFolder)
{
    const std::string path = aFolder / "items.db";
    LuaEnvironment lua;
    lua.AddModule("SQLite", Entry<int(lua_State *)>{"native", "luaopen_SQLite3"}.Get());
    lua.Globals().Set("path", path);
    lua.Globals().Set("rows", ROWS);
    lua.Globals().Set("reads", READS);
    // The format pads each value with zeros to 100 characters, the length that both readers check.
    // The open transaction spares the reads from beginning and ending one each.
    lua.Run(R"lua(
        local SQLite = require("SQLite")
        local db = SQLite.open(path, "write")
        db:run("CREATE TABLE item (id INTEGER PRIMARY KEY, value TEXT)")
        db:run([[WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ?)
                 INSERT INTO item SELECT i, printf('%0100d', i * 7919) FROM n]], rows)
        db:close()

        db = SQLite.open(path)
        db:run("BEGIN")
        function read()
            for i = 1, reads do
                local row = db:row("SELECT value FROM item WHERE id = ?", i * 7919 % rows + 1)
                assert(#row.value == 100)
            end
        end
    )lua",
            "start");

    // The script must have written the file by now, since a read-only connection doesn't create
    // it.
    sqlite3 *database = nullptr;
    sqlite3_stmt *statement = nullptr;
    sqlite3_open_v2(path.c_str(), &database, SQLITE_OPEN_READONLY, nullptr);
    sqlite3_exec(database, "PRAGMA mmap_size = 268435456; BEGIN", nullptr, nullptr, nullptr); // no copies
    sqlite3_prepare_v2(database, "SELECT value FROM item WHERE id = ?", -1, &statement, nullptr);
    const auto read = [&]
    {
        for (int64_t i = 1; i <= READS; ++i)
        {
            sqlite3_bind_int64(statement, 1, i * 7919 % ROWS + 1);
            if (sqlite3_step(statement) != SQLITE_ROW || sqlite3_column_bytes(statement, 0) != 100) std::abort();
            // SQLite refuses to bind a new id to a statement that has been stepped and not reset.
            sqlite3_reset(statement);
        }
    };
    const bool reached = Compare(
        {"a row read by a script", lua.Globals().Get<Delegate<void()>>("read"), "by SQLite alone", read, 2.2, READS});
    // The statement goes first: sqlite3_close fails with SQLITE_BUSY while one is left.
    sqlite3_finalize(statement);
    sqlite3_close(database);
    return reached;
}

/// The same works as the anchors', for their script.
void PrintAnchors(const std::filesystem::path &aFolder)
{
    Reading reading(aFolder);
    for (const auto &[work, isEnciphered] : {std::pair("read_and_decipher", true), {"read", false}})
    {
        constexpr int TIMES = 3;
        // This call isn't timed. It looks up the entries and brings the file into the system's
        // cache.
        reading.Ours(isEnciphered);
        const auto start = std::chrono::steady_clock::now();
        for (int i = 0; i < TIMES; ++i) reading.Ours(isEnciphered);
        const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
        // TIMES * SIZE is a product of ints, about 201 million here. It would overflow from 32
        // times on.
        std::printf("%s client %.0f MB/s\n", work, TIMES * SIZE / 1e6 / time.count());
    }
}
}

int main(int aCount, char **aArguments)
{
    // mkdtemp replaces the six X in place, so the string holds the folder's real name afterwards.
    std::string folder = std::filesystem::temp_directory_path() / "vesper-bench-XXXXXX";
    if (!mkdtemp(folder.data())) return 1;
    bool reached = true;
    if (aCount > 1 && !std::strcmp(aArguments[1], "anchors")) PrintAnchors(folder);
    else
        for (const auto compare : {CompareFiles, CompareDatabases}) reached &= compare(folder);
    // The readers and databases have ended with their functions, so nothing here still holds a
    // file of the folder open.
    std::filesystem::remove_all(folder);
    return reached ? 0 : 1;
}
