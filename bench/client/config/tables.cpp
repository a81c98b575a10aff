/*
 * Times StorageAdapterManager as it writes records, reads them by id and finds them by an indexed
 * column, each against plain SQLite calls on the same rows. The store first creates and fills a
 * table; its payloads are read back and its file is copied twice, so that both writers start from
 * the same form. One shared ConfFileInfo names the file in use, and changing its ConfFile turns
 * the store to another, so the order of the sections matters.
 */
#include "client/config/tables/StorageAdapterManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Files.h"
#include "engine/core/Library.h"
#include "native/Native.h"
#include "support/Compare.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <sqlite3.h>

using namespace Quillmark::Tools;

namespace Sample
{
namespace
{
struct Ship
{
    int32_t Id = 0;
    std::string Kind, Name, Picture;
    int32_t Price = 0, Guns = 0;
    float Speed = 0;
    std::vector<int32_t> Crew;
};

const auto description = Engine::Describe<Ship>("Sample.Ship")
                             .Members<&Ship::Id, &Ship::Kind, &Ship::Name, &Ship::Picture, &Ship::Price, &Ship::Guns,
                                      &Ship::Speed, &Ship::Crew>();
}
}
using Sample::Ship;

namespace
{
// ROWS is a multiple of KINDS, which gives each kind exactly 10 ships. The checks in find and
// findRows rely on it.
constexpr int32_t ROWS = 50'000, READS = 20'000, KINDS = 5'000;

// Ids 1, 5001, 10001 and so on share "kind 1".
std::string KindOf(int32_t aId) { return "kind " + std::to_string(aId % KINDS); }

// Everything follows from the id, so a reader can check a record without keeping it: ship 7 must
// cost 70.
Ship Make(int32_t aId)
{
    return {aId,
            KindOf(aId),
            "The ship " + std::to_string(aId),
            "ships/sloop_" + std::to_string(aId % 100) + ".png",
            aId * 10,
            aId % 40,
            float(aId) * 0.1f,
            {aId % 7, aId % 11, aId % 13}};
}

// Unlike assert, this stays in every build, and it must, since the calls passed to it do the
// actual work.
void Need(bool aHolds)
{
    if (!aHolds) std::abort();
}

/// SQLite by itself, called as well as one can.
class Alone
{
public:
    // The transaction opened here lasts as long as the object, so single statements do not pay for
    // one of their own. Writes are therefore committed only by the destructor.
    Alone(const std::string &aPath, const char *aSql)
    {
        Need(sqlite3_open(aPath.c_str(), &mDatabase) == SQLITE_OK);
        // Lets SQLite read up to 256 MiB of the file through a memory mapping.
        Do("PRAGMA mmap_size = 268435456");
        Do("BEGIN");
        Need(sqlite3_prepare_v2(mDatabase, aSql, -1, &Statement, nullptr) == SQLITE_OK);
    }
    ~Alone()
    {
        // The statement goes first, because sqlite3_close refuses to close a database that still
        // has one.
        sqlite3_finalize(Statement);
        Do("COMMIT");
        sqlite3_close(mDatabase);
    }
    void Do(const char *aSql) const { Need(sqlite3_exec(mDatabase, aSql, nullptr, nullptr, nullptr) == SQLITE_OK); }

    struct Row
    {
        int32_t Id;
        std::string Kind, Payload;
    };
    /// False after the last one.
    bool Read(Row &aRow) const
    {
        // Resetting after the last row makes the statement ready for new values. A caller who
        // stops before the end must reset it himself, as readRow does.
        if (sqlite3_step(Statement) != SQLITE_ROW) return sqlite3_reset(Statement), false;
        // Columns are taken by position, so the query must give the id first and then two texts.
        aRow = {sqlite3_column_int(Statement, 0), Text(1), Text(2)};
        return true;
    }

    sqlite3_stmt *Statement = nullptr;

private:
    std::string Text(int aColumn) const
    {
        // SQLite's text lasts only until the next step or reset, so it is copied. The size is
        // asked after the text, since it then belongs to that form of the value.
        const auto *text = reinterpret_cast<const char *>(sqlite3_column_text(Statement, aColumn));
        return {text, size_t(sqlite3_column_bytes(Statement, aColumn))};
    }

    sqlite3 *mDatabase = nullptr;
};

void Insert(StorageAdapterManager &aStore, const std::string &aPath, const std::vector<Ship> &aShips)
{
    // All ships go into one batch that is committed at the end. The path must be the one that the
    // info's ConfFile names at the time.
    StorageAdapterManager::Batch batch(aStore, aPath);
    for (const Ship &ship : aShips) Need(aStore.InsertConf(ship) == 0);
    Need(batch.Commit() == 0);
}
}

int main()
{
    std::string folder = std::filesystem::temp_directory_path() / "vesper-bench-XXXXXX";
    // mkdtemp replaces the X's in the string itself, so the paths below can be built only after
    // this call.
    Need(mkdtemp(folder.data()));
    const std::string name = "sqlite/ships.db", path = folder + "/" + name;
    std::filesystem::create_directory(folder + "/sqlite");
    const Engine::Entry<decltype(::SetPackagePath)> setPackagePath{"native", "SetPackagePath"};
    setPackagePath(folder.c_str());

    const auto info = std::make_shared<ConfFileInfo>();
    info->ConfName = "Ship";
    info->ConfFile = path;
    info->IndexColumnNameArray = {"Kind"};
    StorageAdapterManager store;
    // Whatever name is asked for, the same object is handed out, which is how later changes to
    // info can reach the store.
    store.Initialize([info](const std::string &) { return info; });
    Need(store.CreateConfFile<Ship>() == 0);

    // Writing: into tables of the same form, with the same index.
    std::vector<Ship> ships;
    for (int32_t id = 1; id <= ROWS; ++id) ships.push_back(Make(id));
    Insert(store, path, ships);
    // The store lets go of the file before others read it and copy it.
    store.CloseAllConfFile();
    std::vector<std::string> payloads;
    {
        // The order by id puts the payload of ship 1 at index 0, and insertBare finds each one at
        // id - 1.
        const Alone all(path, "SELECT quillmark FROM Ship WHERE id > 0 ORDER BY id");
        while (sqlite3_step(all.Statement) == SQLITE_ROW)
            payloads.emplace_back(reinterpret_cast<const char *>(sqlite3_column_text(all.Statement, 0)));
    }
    const std::string ours = folder + "/ours.db", bare = folder + "/bare.db";
    std::filesystem::copy_file(path, ours);
    std::filesystem::copy_file(path, bare);
    const auto insert = [&]
    {
        info->ConfFile = ours;
        // The copy already holds all the ships, and so does the file after every round, so each
        // round empties the table first.
        Need(store.CleanConfFile<Ship>() == 0);
        Insert(store, ours, ships);
    };
    const auto insertBare = [&]
    {
        // Made anew for each round, so that opening, deleting and committing are part of the time,
        // and all inserts share one transaction.
        const Alone alone(bare, "INSERT INTO Ship (kind, id, quillmark) VALUES (?, ?, ?)");
        alone.Do("DELETE FROM Ship");
        for (const Ship &ship : ships)
        {
            const std::string &payload = payloads[size_t(ship.Id) - 1];
            // SQLITE_STATIC means that SQLite keeps only the pointer. The ships and payloads
            // outlive the step that reads them.
            sqlite3_bind_text(alone.Statement, 1, ship.Kind.data(), int(ship.Kind.size()), SQLITE_STATIC);
            sqlite3_bind_int(alone.Statement, 2, ship.Id);
            sqlite3_bind_text(alone.Statement, 3, payload.data(), int(payload.size()), SQLITE_STATIC);
            Need(sqlite3_step(alone.Statement) == SQLITE_DONE);
            // A statement that has been stepped must be reset before it takes new values.
            sqlite3_reset(alone.Statement);
        }
    };
    bool reached = Compare({"a record written", insert, "SQLite alone, its row", insertBare, 2, ROWS});

    // Reading: from the package, as games do.
    info->ConfFile = name;
    const auto read = [&]
    {
        for (int32_t i = 1; i <= READS; ++i)
        {
            // Jumps about the table while staying within 1 to 50,000: i = 7 gives 55,433 % 50,000
            // + 1 = 5,434. As 7919 and ROWS have no common factor, no id comes twice within a
            // round. The largest product, about 158 million, still fits into 32 bits.
            const int32_t id = i * 7919 % ROWS + 1;
            Need(store.QueryConfById<Ship>(id)->Price == id * 10);
        }
    };
    const Alone byId(path, "SELECT * FROM Ship WHERE id = ?");
    const auto readRow = [&]
    {
        for (int32_t i = 1; i <= READS; ++i)
        {
            sqlite3_bind_int(byId.Statement, 1, i * 7919 % ROWS + 1);
            Alone::Row row;
            Need(byId.Read(row) && row.Id == i * 7919 % ROWS + 1);
            sqlite3_reset(byId.Statement);
        }
    };
    reached &= Compare({"a record by its id", read, "SQLite alone, its row", readRow, 2, READS});

    const auto find = [&]
    {
        // Each kind is asked for once, so a round gives all 50,000 records, and ROWS is the count
        // to divide by.
        for (int32_t i = 0; i < KINDS; ++i)
            Need(store.QueryByIndexColumn<Ship>("Kind", KindOf(i)).size() == ROWS / KINDS);
    };
    const Alone byKind(path, "SELECT * FROM Ship WHERE kind = ?");
    const auto findRows = [&]
    {
        for (int32_t i = 0; i < KINDS; ++i)
        {
            const std::string kind = KindOf(i);
            sqlite3_bind_text(byKind.Statement, 1, kind.data(), int(kind.size()), SQLITE_STATIC);
            std::vector<Alone::Row> rows;
            // Reading on until false also resets the statement, so the next kind can be bound
            // without a further call.
            for (Alone::Row row; byKind.Read(row);) rows.push_back(std::move(row));
            Need(rows.size() == ROWS / KINDS);
        }
    };
    reached &= Compare({"a record by an index", find, "SQLite alone, its row", findRows, 2, ROWS});

    // A further run of the same reads, timed directly to print a plain rate.
    const auto start = std::chrono::steady_clock::now();
    read();
    const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
    std::printf("sqlite_transaction client %.0f reads/s\n", READS / time.count());
    store.CloseAllConfFile();
    std::filesystem::remove_all(folder);
    return reached ? 0 : 1;
}
