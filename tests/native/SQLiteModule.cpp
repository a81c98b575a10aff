/*
 * Checks the SQLite module on real database files: values that come back unchanged, loops over
 * rows, modes of opening, and error texts. Each test starts with a new database of three heroes,
 * open for writing as the Lua global db, and further connections open the same file through path.
 * One test also rewrites a database file while a connection has it open.
 */
#include "Module.h"
#include "engine/core/Files.h"
#include "tests/support/Folder.h"

#include <fstream>

namespace
{
class SQLite : public ModuleTest
{
protected:
    SQLite() : ModuleTest("SQLite", "luaopen_SQLite3")
    {
        // Has to come before the script below, which opens the database at path.
        mLua.Globals().Set("path", (mFolder / "heroes.db").string());
        Run(R"lua(
            db = SQLite.open(path, "write")
            db:run("CREATE TABLE hero (id INTEGER PRIMARY KEY, name TEXT, power REAL, data BLOB)")
            for i, name in ipairs({ "Ada", "Bo", "Cy" }) do
                db:run("INSERT INTO hero (name, power) VALUES (?, ?)", name, i / 2)
            end
        )lua");
    }

    Folder mFolder;
};
}

TEST_F(SQLite, KeepsEachKindOfValue)
{
    // The highest integer would lose its last digits as a floating-point number. The name holds a
    // zero byte and one that isn't UTF-8, so it must pass with its length and unconverted. A last
    // argument of nil still counts as the fourth value and is stored as NULL.
    Run(R"lua(
        db:run("INSERT INTO hero VALUES (?, ?, ?, ?)", math.maxinteger, "O'Hara\0\xff", -0.5, nil)
        local hero = db:row("SELECT * FROM hero WHERE id = ?", math.maxinteger)
        assert(hero.id == math.maxinteger and hero.name == "O'Hara\0\xff" and hero.power == -0.5 and hero.data == nil)
        assert(math.type(db:row("SELECT ? AS v", true).v) == "integer")
        assert(db:row("SELECT ? AS v", "").v == "" and db:row("SELECT x'0001' AS v").v == "\0\1")
        assert(db:row("SELECT * FROM hero WHERE id = 99") == nil)
    )lua");
}

TEST_F(SQLite, GoesThroughRows)
{
    // The inner loop uses the same statement text while the outer one is under way, so each needs
    // a cursor of its own. A loop left halfway would keep its read lock, and the DELETE through
    // other would then fail. The iterator taken by hand goes on after db is closed: Ada was read
    // before, Bo is deleted, so Cy comes next, and past the end it keeps giving nil.
    Run(R"lua(
        local all = "SELECT * FROM hero ORDER BY id"
        local pairs = {}
        for one in db:rows(all) do
            for other in db:rows(all) do pairs[#pairs + 1] = one.name .. other.name end
        end
        assert(table.concat(pairs, " ") == "AdaAda AdaBo AdaCy BoAda BoBo BoCy CyAda CyBo CyCy")

        -- A loop that was left, by an error too, keeps nobody from changing the database.
        for _ in db:rows(all) do break end
        pcall(function() for _ in db:rows(all) do error("out") end end)
        local other = SQLite.open(path, "write")
        other:run("DELETE FROM hero WHERE id = 2")
        assert(db:row("SELECT count(*) AS count FROM hero").count == 2)

        local next = db:rows(all)
        next()
        db:close()
        db:close()
        assert(next().name == "Cy" and next() == nil and next() == nil)
    )lua");
}

TEST_F(SQLite, TakesAllThatGetDBPathGives)
{
    // A boolean in place of the mode opens the file for reading only, whichever it is.
    Run(R"lua(
        for _, isHotfix in ipairs({ false, true }) do
            local reader = SQLite.open(path, isHotfix)
            assert(reader:row("SELECT name FROM hero").name == "Ada" and not pcall(reader.run, reader, "DELETE FROM hero"))
        end
    )lua");
}

TEST_F(SQLite, OutlivesWhatOthersDoToItsFile)
{
    // 300 texts of 203 bytes fill many pages, so mails 1 and 299 lie far apart and half a file
    // can't serve both. One transaction spares a commit for each row. read is global for the later
    // scripts and turns an error into a text to compare.
    Run(R"lua(
        local made = SQLite.open(path .. "1", "write")
        made:run("BEGIN")
        made:run("CREATE TABLE mail (id INTEGER PRIMARY KEY, text TEXT)")
        for i = 1, 300 do made:run("INSERT INTO mail (text) VALUES (?)", "old" .. ("."):rep(200)) end
        made:run("COMMIT")
        made:close()
        function read()
            local isRead, text = pcall(function()
                return mail:row("SELECT text FROM mail WHERE id = 1").text:sub(1, 3) ..
                    mail:row("SELECT text FROM mail WHERE id = 299").text:sub(1, 3)
            end)
            return isRead and text or "error"
        end)lua");
    const std::string path = mFolder / "heroes.db", old = Engine::Files::ReadText(path + "1");
    const std::pair<std::string, std::string> cases[] = {
        {"", "error"},
        {old.substr(0, old.size() / 2), "error"},
        {std::string(old.size(), 'x'), "error"},
        {old, "oldold"},
    };
    const auto write = [&](const std::string &aContent)
    {
        // The temporary stream closes at the end of the statement, so the content is written out
        // before the next script reads it.
        std::ofstream(path + "3") << aContent; // as scripts do it: it stays the same file
    };
    for (const std::string mode : {"read", "write"})
        for (const auto &[content, expected] : cases)
        {
            write(old);
            Run("mail = SQLite.open(path .. '3', '" + mode + "') assert(read() == 'oldold')");
            write(content);
            // The connection has read the old content by now and may have pages of it in memory;
            // it must still notice the change. Writing the same bytes again must do no harm.
            Run("assert(read() == '" + expected + "', read())");

            write(old);
            // Here the change comes in the midst of a loop, after its first row. The loop must
            // then end in an error or, with the same content, run to its end.
            Run("mail = SQLite.open(path .. '3', '" + mode + "') rows = mail:rows('SELECT * FROM mail') rows()");
            write(content);
            Run("isRead = pcall(function() while rows() do end end) assert(isRead == ('" + expected + "' ~= 'error'))");
        }
}

TEST_F(SQLite, SaysWhatIsWrong)
{
    Run("reader = SQLite.open(path)  closed = SQLite.open(path)  closed:close()");
    ExpectErrors({
        {"SQLite.open('/nowhere/at/all.db')", "/nowhere/at/all.db: unable to open database file"},
        {"SQLite.open(path, 'append')", "invalid option 'append'"},
        {"reader:run('DELETE FROM hero')", "attempt to write a readonly database"},
        {"closed:row('SELECT 1')", "the database is closed"},
        {"db:run('SELEKT')", "heroes.db: near \"SELEKT\": syntax error"},
        {"db:run('SELECT 1; SELECT 2')", "must be one statement"},
        {"db:row('SELECT ?, ?', 1)", "1 values were given for 2 placeholders"},
        {"db:row('SELECT ?', {})", "nil, boolean, number or string expected, got table"},
        {"db:run('INSERT INTO hero (id) VALUES (1)')", "UNIQUE constraint failed: hero.id"},
        {"db.run(1, 'SELECT 1')", "SQLite database expected, got number"},
    });
    // Neither the refused DELETE nor the failed INSERT may have changed the three heroes.
    Run("assert(db:row('SELECT count(*) AS count FROM hero').count == 3)");
}
