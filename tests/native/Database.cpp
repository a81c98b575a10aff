/*
 * Writes and reads SQLite databases through the native library's entries and compares the rows,
 * flattened to text, with what was put in. A successful select hands out a query through a pointer
 * argument; Rows steps through it, copies the columns and finalizes it, so a query is used up once
 * it has been printed. The library is told to close its databases before a test copies one or
 * wants to see what reached the file. An ExpectedLine has to be alive while the call that warns is
 * running.
 */
#include "NativeTest.h"

#include "engine/core/Files.h"
#include "tests/support/Zip.h"

using namespace Engine;

namespace
{
class DatabaseBridge : public NativeTest
{
protected:
    // Runs before the members are destroyed, so the entry can still be called and the folder still
    // exists when the databases are closed.
    ~DatabaseBridge() override { SQLiteCloseAllDBPtr(); }

    static SQLiteValue Integer(int64_t aValue) { return {1, 0, nullptr, aValue}; }
    // The first number tells the kind: 1 for an integer, 3 for text, 4 for bytes, 5 for no value.
    // The characters are borrowed, so they must outlive the call that gets the value.
    static SQLiteValue Text(std::string_view aText) { return {3, int32_t(aText.size()), aText.data(), 0}; }
    static constexpr SQLiteValue NONE{5, 0, nullptr, 0};

    /// The rows as text: "id=1 name=Ada, id=2 name=". Then the query ends.
    std::string Rows(SQLiteQuery *aQuery)
    {
        // A failed select gets a text of its own, distinct from the empty one of a select that
        // found no rows.
        if (!aQuery) return "no query";
        std::string rows;
        while (SQLiteStep(aQuery))
        {
            rows += rows.empty() ? "" : ", ";
            for (int32_t column = 0; column < SQLiteGetColumnCount(aQuery); ++column)
            {
                int32_t length = 0, type = 0;
                const void *bytes = SQLiteGetColumnString(aQuery, column, &length, &type);
                // The length is needed because the bytes may contain zeros. A column without a
                // value has length 0 and leaves nothing after the equals sign.
                rows += (column ? " " : "") + std::string(SQLiteGetColumnName(aQuery, column)) + "=" +
                        std::string(static_cast<const char *>(bytes), size_t(length));
                // The bytes go back only after they were copied, together with the type they came
                // with.
                SQLiteFinalizeGetColumnString(bytes, type);
            }
        }
        SQLiteFinalize(aQuery);
        return rows;
    }
    std::string Select(const std::string &aPath, const char *aSql, bool aInPackage = true)
    {
        SQLiteQuery *query = nullptr;
        const bool isDone = SQLiteSelect(aPath.c_str(), aSql, &query, aInPackage) == 0;
        // A result of 0 and a query must come together: no success without one, no failure that
        // leaves one to finalize.
        EXPECT_EQ(isDone, query != nullptr);
        return Rows(query);
    }

    Folder mFolder;
    // Must stay below mFolder: members are initialized in the order of their declaration, and this
    // one needs the folder.
    const std::string mPath = mFolder / "heroes.db";
    NATIVE(SQLiteCreateDB);
    NATIVE(SQLiteCreateTable);
    NATIVE(SQLiteExecute);
    NATIVE(SQLiteExecuteBinary);
    NATIVE(SQLiteExecuteWith);
    NATIVE(SQLiteSelect);
    NATIVE(SQLiteSelectWith);
    NATIVE(SQLiteSelectById);
    NATIVE(SQLiteStep);
    NATIVE(SQLiteGetColumnCount);
    NATIVE(SQLiteGetColumnName);
    NATIVE(SQLiteGetColumnString);
    NATIVE(SQLiteFinalizeGetColumnString);
    NATIVE(SQLiteFinalize);
    NATIVE(SQLiteCloseDBPtr);
    NATIVE(SQLiteCloseAllDBPtr);
    NATIVE(SQLiteSetUseObb);
    NATIVE(SQLiteSetUpdates);
    NATIVE(SetPackagePath);
    NATIVE(SetObbPath);
};
}

TEST_F(DatabaseBridge, KeepsWhatItIsGiven)
{
    const char *path = mPath.c_str();
    // Inside a quoted SQL name a doubled quote stands for one, so the table is called odd "name.
    EXPECT_EQ(SQLiteCreateTable(path, R"(CREATE TABLE "odd ""name" (id INTEGER PRIMARY KEY, name, data))"), 0);
    const char *insert = R"(INSERT INTO "odd ""name" VALUES (?, ?, ?))";
    const SQLiteValue first[] = {Integer(0), Text("O'Hara, \"x\"; DROP"), {4, 3, "a\0b", 0}};
    // No value for an INTEGER PRIMARY KEY lets SQLite choose the id, one more than the largest: 0
    // + 1 = 1.
    const SQLiteValue second[] = {NONE, Integer(-5), NONE};
    EXPECT_EQ(SQLiteExecuteWith(path, insert, 3, first), 0);
    EXPECT_EQ(SQLiteExecuteWith(path, insert, 3, second), 0);
    EXPECT_EQ(SQLiteExecuteBinary(path, R"(INSERT INTO "odd ""name" VALUES (7, 'b', ?))", 1, "\0\1", 2), 0);

    using namespace std::string_literals;
    SQLiteQuery *query = nullptr;
    // Here the name is passed bare, with its one quote, and not as it is written in SQL.
    EXPECT_EQ(SQLiteSelectById(path, "odd \"name", 0, &query, 1), 0);
    // Without the s suffix the expected text would end at the zero byte after the a.
    EXPECT_EQ(Rows(query), "id=0 name=O'Hara, \"x\"; DROP data=a\0b"s);
    // An id that isn't there is no failure: the result is 0 and the query has no rows.
    EXPECT_EQ(SQLiteSelectById(path, "odd \"name", 99, &query, 1), 0);
    EXPECT_EQ(Rows(query), "");
    const SQLiteValue least[] = {Integer(1)};
    EXPECT_EQ(SQLiteSelectWith(path, R"(SELECT * FROM "odd ""name" WHERE id >= ?)", 1, least, &query, 0), 0);
    EXPECT_EQ(Rows(query), "id=1 name=-5 data=, id=7 name=b data=\0\1"s);

    EXPECT_EQ(SQLiteCloseDBPtr(path), 0);
    EXPECT_EQ(Select(mPath, R"(SELECT count(*) AS n FROM "odd ""name")"), "n=3") << "it is in the file";
}

TEST_F(DatabaseBridge, FindsDatabasesInThePackageAndTheAssetPack)
{
    for (const std::string mode : {"DELETE", "WAL"}) // with changes kept beside the file, too
    {
        // In an SQLite URI a ? starts the parameters, a # the fragment and a % an escape, so these
        // names would lead elsewhere if they got into one unescaped.
        const std::string made = mFolder / ("made/" + mode + "?.db");
        EXPECT_EQ(SQLiteCreateDB(made.c_str()), 0);
        EXPECT_EQ(SQLiteExecute(made.c_str(), ("PRAGMA journal_mode = " + mode).c_str()), 0);
        EXPECT_EQ(SQLiteExecute(made.c_str(), "CREATE TABLE t AS SELECT 'package' AS place"), 0);
        // Closing the last connection moves what a WAL database keeps in its side file into the
        // main one. Otherwise the copy of that one file could lack the table.
        SQLiteCloseAllDBPtr();
        const std::string name = "sqlite/" + mode + "#1%20.db";
        Files::Write(mFolder / ("package/" + name), Files::ReadText(made));

        SetPackagePath((mFolder / "package").c_str());
        EXPECT_EQ(Select(name, "SELECT * FROM t"), "place=package");
        EXPECT_EQ(Select(made, "SELECT * FROM t"), "place=package") << "a complete path";

        const std::string update = mFolder / ("res/sqlite/" + mode + "#1%20.db");
        Files::Write(update, Files::ReadText(made));
        SQLiteSetUpdates((mFolder / "res/sqlite").c_str());
        EXPECT_EQ(Select(update, "SELECT * FROM t"), "place=package");
        EXPECT_FALSE(std::filesystem::exists(update + "-shm")) << "nobody changes it, so that it needs no locks";

        // From here on the row tells where it was read: the copies in the package and in res keep
        // 'package', the one in the zip says 'pack'.
        SQLiteExecute(made.c_str(), "UPDATE t SET place = 'pack'");
        SQLiteCloseAllDBPtr();
        WriteZip(mFolder / "pack.zip", {{"assets/" + name, Files::Read(made)}});
        EXPECT_EQ(SetObbPath((mFolder / "pack.zip").c_str(), "bundles/"), 0);
    }
    // Put before the name below, this gives assets/sqlite/WAL#1%20.db, the entry of the last
    // round. The package has a file of that name too, so the asset pack must win.
    SQLiteSetUseObb("assets/");
    EXPECT_EQ(Select("sqlite/WAL#1%20.db", "SELECT * FROM t"), "place=pack");
    const std::string archive = "jar:file://" + std::string(mFolder / "pack.zip");
    EXPECT_EQ(Select(archive + "!/assets/sqlite/WAL#1%20.db", "SELECT * FROM t"), "place=pack");
    const std::string loose = std::filesystem::relative(mFolder / "loose.db");
    // The first file is written by its complete path and found in the package by its short name;
    // the second is written and found relative to the working directory.
    for (const std::string &file : {std::string(mFolder / "package/loose.db"), loose})
    {
        EXPECT_EQ(SQLiteExecute(file.c_str(), "CREATE TABLE t AS SELECT 'outside' AS place"), 0);
        EXPECT_EQ(Select(file == loose ? loose : "loose.db", "SELECT * FROM t"), "place=outside") << file;
    }
    const ExpectedLine warning("sqlite/none.db");
    EXPECT_EQ(Select("sqlite/none.db", "SELECT * FROM t"), "no query");
}

TEST_F(DatabaseBridge, SaysWhatIsWrong)
{
    Files::Write(mFolder / "text.db", std::string(2000, 'x'));
    const std::string text = mFolder / "text.db", missing = mFolder / "missing.db";
    {
        const ExpectedLine warning("text.db: file is not a database");
        EXPECT_EQ(Select(text, "SELECT 1"), "no query");
        EXPECT_NE(SQLiteExecute(text.c_str(), "CREATE TABLE t(id)"), 0);
    }
    {
        const ExpectedLine warning("missing.db: unable to open database file");
        EXPECT_EQ(Select(missing, "SELECT 1"), "no query");
        // Neither way of looking may create the file, whereas SQLiteExecute below does create
        // heroes.db.
        EXPECT_EQ(Select(missing, "SELECT 1", false), "no query");
        EXPECT_FALSE(std::filesystem::exists(missing));
    }
    const char *path = mPath.c_str();
    EXPECT_EQ(SQLiteExecute(path, "CREATE TABLE t(id INTEGER PRIMARY KEY)"), 0);
    // The list takes its type from the first pair, so that one must be spelled out.
    for (const auto &[sql, reason] : {std::pair("SELECT * FROM u", "heroes.db: no such table: u"),
                                      {"INSERT INTO t VALUES (1); DROP TABLE t", "must be one statement"},
                                      {"", "must be one statement"},
                                      {"INSERT INTO t VALUES (?)", "0 values were given for 1 placeholders"},
                                      {"INSERT INTO t VALUES ('x')", "datatype mismatch"}})
    {
        const ExpectedLine warning(reason);
        EXPECT_NE(SQLiteExecute(path, sql), 0) << sql;
    }
    // Empty and not "no query": the table is still there, so the DROP never ran, and the INSERT
    // before it left no row.
    EXPECT_EQ(Select(mPath, "SELECT * FROM t"), "");
}
