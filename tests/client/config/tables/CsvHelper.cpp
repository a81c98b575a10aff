/*
 * Writes records to CSV files and reads them back to check how CsvHelper ties columns to members.
 * In files with records, row 0 has the names, row 1 the types, and the records begin at row 2; a
 * column finds its member by name, wherever it stands. AddRowData collects rows, Save and SaveAs
 * write them, and Open reads a file. Each test has a fixture, and so a folder, of its own.
 * ExpectedLine objects stand before the calls whose messages they expect.
 */
#include "client/config/tables/CsvHelper.h"

#include "client/config/tables/ConfigUtils.h"
#include "engine/core/Describe.h"
#include "engine/core/Files.h"
#include "engine/lua/LuaEnvironment.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace Quillmark::Framework::Config;

namespace
{
// The values leave a gap, so that a number can be a flag, as 4 is, or none, as 3.
enum class EFlag : uint8_t
{
    FREE = 1,
    ROYAL = 4,
};
// Nothing uses the variable. Its initialisation describes the type before the tests run, so that
// it can be found by then.
const auto flags = Describe<EFlag>("Test.EFlag").Members<EFlag::FREE, EFlag::ROYAL>();

struct Harbour
{
    int32_t Id = 0;
    std::string Name;
    float Depth = 0;
    std::vector<int32_t> Piers;
    Rows<std::string> Goods;

    bool operator==(const Harbour &) const = default;
};
const auto description = Describe<Harbour>("Test.Harbour")
                             .Members<&Harbour::Id, &Harbour::Name, &Harbour::Depth, &Harbour::Piers, &Harbour::Goods>()
                             .Constructor();

/// What a file can't have as a whole.
struct Berth
{
    Harbour Place;
    int32_t Id = 0;
};
const auto berth = Describe<Berth>("Test.Berth").Members<&Berth::Place, &Berth::Id>().Constructor();

/// What tables can't hold.
struct Fort
{
    bool IsOpen = false;
    EFlag Flag = EFlag::FREE;
    double Height = 0;
    int64_t Gold = 0;
    std::vector<double> Ranges{};
    std::vector<EFlag> Allies{};
    Rows<double> Walls{};
    bool Manned = false;

    bool IsManned() const { return Manned; }
    void SetManned(bool aIsManned) { Manned = aIsManned; }

    bool operator==(const Fort &) const = default;
};
// The property gets no name here; the column IsManned used below is the name of its getter.
const auto forts =
    Describe<Fort>("Test.Fort")
        .Members<&Fort::IsOpen, &Fort::Flag, &Fort::Height, &Fort::Gold, &Fort::Ranges, &Fort::Allies, &Fort::Walls>()
        .Property<&Fort::IsManned, &Fort::SetManned>()
        .Constructor();

class CsvFiles : public testing::Test
{
protected:
    std::string At(const std::string &aName) const { return (mFolder / aName).string(); }
    CsvHelper Read(const std::string &aText) const
    {
        // Each call overwrites the same file, so the expected messages can name read.csv.
        Files::Write(At("read.csv"), aText);
        CsvHelper file(At("read.csv"));
        file.Open();
        return file;
    }

    const Folder mFolder;
};
}

TEST_F(CsvFiles, KeepRecordsAsTheyAre)
{
    // The first name has a comma, quotes and a line break inside one cell, the second has blanks
    // that must not be trimmed, and the last record consists of defaults.
    const Harbour harbours[] = {
        {1, "Goa, \"the\r\ngolden\"", 0.1f, {1, -2}, {{"tea", "a,b"}, {"[x]", "{y}"}}},
        {2, " blanks ", -1e-7f, {}, {}},
        {},
    };
    CsvHelper file(At("new.csv"));
    file.AddRowData({"Id", "Name", "Depth", "Piers", "Goods"});
    file.AddRowData({"int", "string", "float", "int[]", "string[][]"});
    // The two header rows take 0 and 1, so the record i goes to row i + 2.
    for (int32_t i = 0; i < 3; ++i) file.AddRowData(i + 2, harbours[i]);
    EXPECT_EQ(file.GetRowData(2)[3], "[1,-2]");
    file.Save(false);
    // The names take 25 characters and the line break 2, so 29 reach two characters into the row
    // of types.
    EXPECT_EQ(Files::ReadText(At("new.csv")).substr(0, 29), "Id,Name,Depth,Piers,Goods\r\nin");

    CsvHelper again(At("new.csv"));
    again.Open();
    EXPECT_EQ(again.RowCount, 5);
    for (int32_t i = 0; i < 3; ++i) EXPECT_EQ(again.GetRowData<Harbour>(i + 2), harbours[i]);
}

TEST_F(CsvFiles, KeepWhatTablesCannot)
{
    // 1LL << 53 | 1 is 9007199254740993, the first whole number that a double can't hold, so a
    // detour through a double would show.
    const Fort fort{
        true, EFlag::ROYAL, 0.1, 1LL << 53 | 1, {1.5, -2e-300}, {EFlag::ROYAL, EFlag::FREE}, {{0.1, 2}, {3, 4}}, true};
    CsvHelper file(At("new.csv"));
    file.AddRowData({"IsOpen", "Flag", "Height", "Gold", "Ranges", "Allies", "Walls", "IsManned"});
    // The types are coarser than the members, with int for a bool and string for an enum, and the
    // eighth column has none. The values must still come back exactly.
    file.AddRowData({"int", "string", "float", "int", "float[]", "string[]", "float[][]"});
    file.AddRowData(2, fort);
    file.AddRowData(3, Fort());
    EXPECT_EQ(file.GetRowData(2), (std::vector<std::string>{"True", "ROYAL", "0.1", "9007199254740993", "[1.5,-2e-300]",
                                                            "[ROYAL,FREE]", "[[0.1,2],[3,4]]", "True"}));
    file.Save(false);
    file.Open();
    EXPECT_EQ(file.GetRowData<Fort>(2), fort);
    EXPECT_EQ(file.GetRowData<Fort>(3), Fort());

    const std::string names = "IsOpen,Flag,Height\nint,int,float\n";
    // A bool may be a word or a number, a flag its name or its number, and blanks around them
    // don't matter. An empty cell or one that a short row lacks keeps the member's default, as
    // Flag does in "0,,1E+05".
    const std::pair<const char *, Fort> cases[] = {
        {"TRUE,4,1.5", {true, EFlag::ROYAL, 1.5}},
        {" 1 , FREE , +2 ", {true, EFlag::FREE, 2}},
        {"0,,1E+05", {false, EFlag::FREE, 1e5}},
        {"false", {}},
    };
    for (const auto &[row, expected] : cases) EXPECT_EQ(Read(names + row).GetRowData<Fort>(2), expected) << row;

    // Three cells of one row fail, each with a message of its own, and reading goes on to Height.
    // A bad element in a list, by contrast, throws.
    const ExpectedLine line("IsOpen: Convert change type err! Value maybe, Property type bool."),
        flag("Flag: Convert change type err! Value 3, Property type Test.EFlag."),
        gold("Gold: Convert change type err! Value 1.5, Property type number.");
    EXPECT_EQ(Read("IsOpen,Flag,Gold,Height\n\nmaybe,3,1.5,7").GetRowData<Fort>(2), (Fort{false, EFlag::FREE, 7}));
    EXPECT_THROW(Read("Ranges\n\n\"1,x\"").GetRowData<Fort>(2), BadText);

    const ExpectedLine place("Place: Convert change type err! Value Test.Harbour, Property type Test.Harbour.");
    CsvHelper berths = Read("Place,Id\n,");
    berths.AddRowData(2, Berth{{}, 7});
    EXPECT_EQ(berths.GetRowData<Berth>(2).Id, 7) << "the rest of the row isn't lost";
}

TEST_F(CsvFiles, TakeRowsInTheirOrder)
{
    CsvHelper file(At("rows.csv"));
    // The number is a key and not a place: rows are written in the order in which they were first
    // added, so row 3 comes before row 1. Without a number the count of rows is tried first. With
    // two rows that is 2; with three it is 3, which is taken, so "fourth" gets 4.
    file.AddRowData(3, {"first"});
    file.AddRowData(1, {"second", ""});
    file.AddRowData({"third"});  // 2 is free
    file.AddRowData({"fourth"}); // 3 is not
    // Replaces the content of row 3, which keeps its place at the top.
    file.AddRowData(3, {"1st"});
    file.Save(false);
    EXPECT_EQ(Files::ReadText(At("rows.csv")), "1st\r\nsecond,\r\nthird\r\nfourth\r\n");
    EXPECT_EQ(file.GetRowData(4), std::vector<std::string>{"fourth"});

    Files::Write(At("rows.csv"), "a\r\nb"); // without a line break at the end
    CsvHelper more(At("rows.csv"));
    // This helper hasn't opened the file, so it holds nothing but "c". Save(true) ends the
    // unfinished line "b", then adds the rows held. They stay in the helper, so the second call
    // writes "c" again.
    more.AddRowData({"c"});
    more.Save(true);
    more.Save(true);
    EXPECT_EQ(Files::ReadText(At("rows.csv")), "a\r\nb\r\nc\r\nc\r\n");
    more.SaveAs(At("other.csv"), true);
    EXPECT_EQ(Files::ReadText(At("other.csv")), "c\r\n");
    EXPECT_THROW(more.SaveAs(At("none/other.csv"), true), std::filesystem::filesystem_error);
    EXPECT_THROW(more.SaveAs(mFolder / "", false), std::filesystem::filesystem_error);
}

TEST_F(CsvFiles, SayWhereSomethingIsWrong)
{
    // The columns stand in another order than the members, Captain belongs to no member, and the
    // type under Name is empty.
    const CsvHelper file = Read("Depth,Captain,Id,Piers,Name\nfloat,string,int,int[],\n7.5,,4,2,Goa\n,Ada,1o0,,\n"
                                ",,5,\"1,x\"\n3");
    const Harbour goa{4, "Goa", 7.5f, {2}, {}};
    EXPECT_EQ(file.GetRowData<Harbour>(2), goa) << "by name, and without a type by the member's own";
    // The second number names a row whose values serve as defaults. Row 5 has just its first cell,
    // so the name comes from row 2.
    EXPECT_EQ(file.GetRowData<Harbour>(5, 2).Name, "Goa") << "a short row has the defaults too";
    const std::string place = At("read.csv") + ", row ";
    {
        const ExpectedLine line(place + "3, Id: Convert change type err! Value 1o0, Property type int.");
        // The empty cells take the values of row 2, but the Id that can't be read becomes 0 and
        // not the 4 from there.
        EXPECT_EQ(file.GetRowData<Harbour>(3, 2), (Harbour{0, "Goa", 7.5f, {2}, {}}));
    }
    try
    {
        file.GetRowData<Harbour>(4);
        ADD_FAILURE();
    }
    catch (const BadText &error)
    {
        EXPECT_EQ(error.what(), place + "4, Piers: \"x\" is no int");
    }
    // A type that tables don't know makes the read fail, even though the cell itself holds a plain
    // 1.
    EXPECT_THROW(Read("Id\nbool\n1").GetRowData<Harbour>(2), BadText);

    // A row that isn't there gives a default record or an empty list, and a file that isn't there
    // is reported by Open without an exception.
    const ExpectedLine missing("read.csv : Can't find Data in Row 9"), none("Load File " + At("none") + " Error !"),
        reason("LoadFile " + At("none"));
    EXPECT_EQ(file.GetRowData<Harbour>(9), Harbour());
    EXPECT_TRUE(file.GetRowData(9).empty());
    CsvHelper(At("none")).Open();
}

TEST_F(CsvFiles, ServeScripts)
{
    LuaEnvironment lua;
    Files::Write(At("read.csv"), "Id,Name,Piers\nint,string,int[]\n3,Goa,\"1,2\"\n");
    const ExpectedLine line("Can't find Data in Row 7");
    lua.Run("place = '" + At("") + "'", "test");
    // A row may be given as text, and a class as itself or by its name. Row 9 is saved behind row
    // 3, and reading the file again numbers rows by their place, so it comes back as row 4 of
    // five. The nil name ends up as an empty cell.
    lua.Run(R"lua(
        local CsvHelper = Quillmark.Framework.Config.CsvHelper
        local file = CsvHelper(place .. "read.csv")
        file:Open()
        assert(file.RowCount == 3 and file:GetRowData(2)[2] == "Goa" and #file:GetRowData(7) == 0)
        local goa = file:GetRowData(2, Test.Harbour)
        assert(goa.Id == 3 and goa.Piers[2] == 2 and file:GetRowData("2", "Test.Harbour").Name == "Goa")
        for _, absurd in ipairs({"Harbour", 5, file}) do assert(not pcall(file.GetRowData, file, 2, absurd)) end
        goa.Name = nil
        file:AddRowData(2, goa)
        file:AddRowData({4, "Lisbon"})
        file:AddRowData(9, {"5"})
        for _, absurd in ipairs({5, {{}}, print}) do assert(not pcall(file.AddRowData, file, 3, absurd)) end
        file:Save()
        file:Deserialize()
        assert(file.RowCount == 5 and file:GetRowData(2)[2] == "" and file:GetRowData(3)[2] == "Lisbon")
        assert(file.CSVData[4][1] == "5"))lua",
            "test");
}
