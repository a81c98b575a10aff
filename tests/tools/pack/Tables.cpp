/*
 * Writes CSV tables into a content folder, runs the pack program over it and looks at what it
 * reports and which database it leaves in the package. One test puts many faulty tables into a
 * single run and wants each fault told once, with file and line. The other runs the program again
 * and again over the same folder, to see when the database is made anew. Both rely on the
 * fixture's picture, which cells of the kind assetpath refer to.
 */
#include "engine/core/Files.h"
#include "engine/render/Picture.h"
#include "tests/support/Folder.h"
#include "tests/support/Program.h"

#include <gtest/gtest.h>
#include <set>
#include <sstream>

using namespace Engine;
namespace fs = std::filesystem;

namespace
{
class PackedTables : public testing::Test
{
protected:
    // The folder is a member, so it is there before this body writes into it.
    PackedTables()
    {
        const Bytes picture = Picture(1, 1).ToPng();
        // The picture's bytes go into a string with their length, so zero bytes among them are
        // kept.
        Write("Assets/GameResources/Sea/ship.png", std::string(picture.begin(), picture.end()));
    }

    // The status isn't checked here, since one of the tests wants the program to fail.
    Outcome Run() { return RunProgram("pack", {mFolder / "content", mFolder / "package"}); }
    void Write(const std::string &aName, std::string_view aText) { Files::Write(mFolder / "content" / aName, aText); }
    /// Its name, which tells its content, and when it was made.
    std::pair<std::string, fs::file_time_type> Database()
    {
        std::vector<fs::path> files;
        for (const auto &file : fs::directory_iterator(mFolder / "package/sqlite")) files.push_back(file.path());
        // An old database must be gone once a new one is made, as the two have different names.
        EXPECT_EQ(files.size(), 1u);
        return {files.front().filename(), fs::last_write_time(files.front())};
    }

    const Folder mFolder;
};
}

// All files go into one run, so a fault in one table must not keep the program from telling those
// in the others. The expected faults and the error lines have to match one to one, in whatever
// order they come.
TEST_F(PackedTables, SayWhereTheyAreWrong)
{
    const std::tuple<const char *, std::string, std::vector<const char *>> files[] = {
        {"Ship.csv",
         "id,name,price,speed,picture,crew\r\n"
         "int,string,int,float,assetpath,int[]\r\n"
         "1,\"Gull,\nthe \"\"red\"\" one\",100,1.5,Sea/ship.png,\"1,2\"\r\n"
         ",,,,,\r\n"
         "2,Heron,1o0,fast,sea/SHIP.png,\"1,b\"\r\n"
         "01,Star,3000000000,1,Sea/none.png,\r\n"
         "0,Moth,,,Sea/ship.png[red],\r\n"
         "4,Lantern,5\r\n"
         "5,Patience,5,1,,,7\r\n"
         "1.5,Gull,,,,\r\n"
         "6,#REF!,\"1,000\",TRUE,,\"#N/A\"",
         {":6: price: \"1o0\" is no int", ":6: speed: \"fast\" is no float", ":6: crew: \"b\" is no int",
          ":7: price: \"3000000000\" is no int: it doesn't fit", ":7: id: \"1\" is in line 3 already",
          ":7: picture: there is no Assets/GameResources/Sea/none.png", ":8: id: it must be greater than 0",
          ":8: picture: there is no \"red\" in Assets/GameResources/Sea/ship.png", ":10: values: 7, but columns: 6",
          ":11: id: \"1.5\" is no int: write plain numbers, such as 1000",
          ":12: name: \"#REF!\" is a formula that fails", ":12: price: \"1,000\" is no int: write plain numbers",
          ":12: speed: \"TRUE\" is no float: write 1 or 0", ":12: crew: \"#N/A\" is a formula"}},
        {"List.csv",
         "crew,decks,words\nint[],int[][],string[]\n"
         "\"[2,1][4,2]\",\"[2,1],4,2]\",\"Press [OK],b\"\n"
         "1,\"[2,1] ,[4,2]\",[ff0000]Red\n"
         "\" [ 2 , 1 ] \",\"[ [1,2],\n [3,4] ]\",\"[\"\"Ada\"\" the pirate,\"\" a[1], b\"\"]\"\n"
         "1,,6\" gun\n2,[\"[3,4]\"],8\" gun\n1,,say \"Aye, aye\" now\n",
         {":3: crew: \"[2,1][4,2]\" has a bracket in the wrong place, or a comma is missing",
          ":3: decks: \"[2,1],4,2]\"", ":3: words: \"Press [OK],b\"", ":4: decks: \"[2,1] ,[4,2]\"",
          ":4: words: \"[ff0000]Red\"", ":7: there is a quote in this row that nothing closes",
          ":8: there is a quote"}},
        {"Rows.csv",
         "words,name\nstring[][],string\n\"[[\"\"see [1] , then\"\",b],[c,d]]\",\n"
         "\"[a,b]  ,[c,d]\",\na,大\"炮\nb,小\"炮\n\r",
         {":4: words: \"[a,b]  ,[c,d]\"", ":5: there is a quote", ":6: there is a quote"}},
        {"Port.csv",
         "name,Name,,the sea,quillmark\nstring,string,string,string,string\n",
         {":1: Name: there are two columns of that name", ":1: \"\" is no name for a column",
          ":1: \"the sea\" is no name for a column", ":1: quillmark: tables have a column of that name themselves"}},
        {"Good.csv", "id,price\nstring,number\n", {":2: id: it must be of the kind int", ":2: price: \"number\" is "}},
        {"Text.csv", "name,en\nstring,string\nok,OK\nsail,Sail\nok,Fine\n", {":5: name: \"ok\" is in line 3 already"}},
        {"Text.csv.settings", "{\n\"Unique\": [\"name\"] }", {}},
        {"Work.csv", "name\nstring\n", {}},
        {"Work.csv.settings",
         "{ \"Index\": [\"name\",\n\"part\"] }",
         {":2: Index[1]: the table has no column \"part\""}},
        {"Tale.csv", "id\nint\n", {}},
        {"Tale.csv.settings", R"({ "Unique": ["id"] })", {":1: Unique[0]: records are found by their id anyway"}},
        {"Crew.csv", "ID,homePort\nint,string\n", {":1: ID: the column of ids must be written so: id"}},
        {"Fleet.csv", "homePort\nstring\n", {}},
        {"Fleet.csv.settings",
         R"({ "Index": ["homePort"] })",
         {":1: Index[0]: such a column can't have capital letters"}},
        {"Lost.csv.settings", "{}", {": there is no Lost.csv"}},
        {"Open.csv",
         "name,en\nstring,string\nok,OK\nsail,\"Sail\nstop,Stop\n",
         {":4: there is a quote in this row that nothing closes"}},
        {"Empty.csv", "", {":1: it needs a row with the columns' names"}},
        {"German.csv", "id;name\nint;string\n", {":1: there must be commas between values"}},
        {"Mac.csv", "id,name\rint,string\r1,Gull\r", {":1: its lines end in a way of old"}},
        {"Tabs.csv", "id\tname\nint\tstring\n", {":1: there must be commas between values"}},
        {"Unicode.csv", std::string("\xFF\xFEi\0d\0", 6), {":1: it is written in UTF-16"}},
        {"Latin.csv", "name\nstring\ncaf\xe9\n", {":3: this is no UTF-8"}},
        {"Book.csv", "PK\x03\x04", {":1: it is a spreadsheet's own file"}},
        {"two words.csv", "name\nstring\n", {": a table can't have that name"}},
        {"sqlite_a.csv", "name\nstring\n", {": a table can't have that name"}},
        {"port.csv", "name\nstring\n", {": but for the letter case, it has the name of tables/Port.csv"}},
        {"Fleet.ods", "PK", {": only CSV files and their settings can be here"}},
        {"old/Old.csv", "name\nstring\n", {": tables can't lie in a folder of their own"}},
        {"../sqlite/tables.db", "", {": the package has the tables there"}},
    };
    std::set<std::string> expected;
    for (const auto &[name, text, faults] : files)
    {
        // One name begins with "../" and so leads out of the tables, to content/sqlite.
        Write(std::string("tables/") + name, text);
        // Only the last part of the name is kept: "old/Old.csv" is expected as "Old.csv: tables
        // can't lie in a folder of their own".
        for (const char *fault : faults) expected.insert(fs::path(name).filename().string() + fault);
    }
    const Outcome outcome = Run();
    EXPECT_EQ(outcome.Status, 1);
    std::istringstream errors(outcome.Errors);
    // Each line has to strike out exactly one expected fault. None means a message that nobody
    // expected, or one told twice, as the first line has removed it already. The slash in front
    // makes the file name match from its beginning, so that "Port.csv" would not be found in
    // "Airport.csv".
    for (std::string line; std::getline(errors, line);)
        EXPECT_EQ(std::erase_if(expected, [&](const auto &aFault) { return line.find('/' + aFault) != line.npos; }), 1u)
            << line;
    // What is left was not reported.
    EXPECT_EQ(expected, std::set<std::string>());
}

TEST_F(PackedTables, AreMadeAnewOnlyIfOneHasChanged)
{
    // The three bytes in front are the UTF-8 byte order mark, which must not become a part of the
    // column name "id".
    Write("tables/Ship.csv", "\xEF\xBB\xBFid,name,picture\nint,string,assetpath\n1,Gull,Sea/ship.png\n");
    // The record's name is itself "string", like the kind above it, and must still be taken as a
    // value.
    Write("tables/Text.csv", "name,en\nstring,string\nstring,OK\n");
    Write("tables/Text.csv.settings", R"({ "Unique": ["name"] })");
    EXPECT_EQ(Run().Errors, "");
    const auto first = Database();
    // A file that no table refers to must change neither the database's name nor its time.
    Write("Assets/other.txt", "");
    EXPECT_EQ(Run().Errors, "");
    EXPECT_EQ(Database(), first);

    Write("tables/Text.csv", "name,en\nstring,string\nstring,Fine\n");
    EXPECT_EQ(Run().Errors, "");
    EXPECT_NE(Database().first, first.first);
    Write("tables/Text.csv", "name,en\nstring,string\nstring,OK\n");
    EXPECT_EQ(Run().Errors, "");
    // Only the names are compared, as the database was made anew and its time may differ.
    EXPECT_EQ(Database().first, first.first) << "the same tables give the same bytes";

    // No table changes here, but one refers to the picture, so its paths have to be checked again
    // all the same.
    fs::remove(mFolder / "content/Assets/GameResources/Sea/ship.png");
    EXPECT_NE(Run().Errors.find("Ship.csv:3: picture: there is no Assets/GameResources/Sea/ship.png"),
              std::string::npos);
}
