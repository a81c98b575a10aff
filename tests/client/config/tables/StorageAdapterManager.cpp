/*
 * Runs the table store on SQLite files: what goes in as a record, a message or a Lua table must
 * come back equal, also beside damaged rows and after a change of the description. The fixture's
 * store asks a callback for a table's settings, so a test steers it by changing the shared mInfo.
 * A RecordType comes from a C++ class, a protobuf message or a plain list of members. Row 0 of a
 * table holds the description by which the other rows are read. Refused changes return 1, and the
 * reason is expected in the log.
 */
#include "client/config/tables/StorageAdapterManager.h"

#include "client/config/tables/ConfigUtils.h"
#include "client/core/Log.h"
#include "client/lua/LuaGlobalState.h"
#include "engine/core/Describe.h"
#include "engine/core/Files.h"
#include "engine/lua/LuaEnvironment.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"

#include <google/protobuf/descriptor.h>
#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/dynamic_message.h>
#include <gtest/gtest.h>
#include <sqlite3.h>

using namespace Quillmark::Framework::Config;
using namespace Quillmark::Tools;

namespace Sample
{
namespace
{
// Has single values, lists and rows of numbers and texts. Speed starts at 1, so a number that
// couldn't be read, which becomes 0, differs from a member that was left alone.
struct Ship
{
    int32_t Id = 0;
    std::string Kind, Name;
    float Speed = 1;
    std::vector<int32_t> Crew;
    Rows<int32_t> Decks;
    std::vector<float> Prices;
    Rows<float> Curve;
    std::vector<std::string> Flags;
    Rows<std::string> Log;

    int32_t GetGuns() const { return mGuns; }
    void SetGuns(int32_t aGuns) { mGuns = aGuns; }

private:
    int32_t mGuns = 2;
};

// Guns has no public field to point at, so a getter and a setter serve it under the name given
// here.
const auto description = Engine::Describe<Ship>("Sample.Ship")
                             .Members<&Ship::Id, &Ship::Kind, &Ship::Name, &Ship::Speed, &Ship::Crew, &Ship::Decks,
                                      &Ship::Prices, &Ship::Curve, &Ship::Flags, &Ship::Log>()
                             .Property<&Ship::GetGuns, &Ship::SetGuns>("Guns")
                             .Constructor();
}
}
using Sample::Ship;

namespace
{
class TableStore : public testing::Test
{
protected:
    TableStore()
    {
        // The tests wait for warnings, so the level has to let them through.
        Quillmark::Framework::Log::InitNativeLog(Quillmark::Framework::Log::LogLevel::Warn);
        mInfo->ConfName = "Ship";
        mInfo->ConfFile = mFolder / "tables.db";
        mInfo->IndexColumnNameArray = {"Kind"};
        // Hands out the same object each time, so later changes to mInfo reach the store. For
        // another type it gives null, which means that the table has no entry.
        mStore.Initialize([this](const std::string &aType) { return aType == "Ship" ? mInfo : nullptr; });
    }
    // Closes the files while the folder still exists: mFolder is declared before mStore and so is
    // destroyed after it.
    ~TableStore() override { mStore.CloseAllConfFile(); }

    static Ship Sloop(int32_t aId, const std::string &aName = "Ada")
    {
        Ship ship;
        ship.Id = aId;
        ship.Kind = "sloop";
        ship.Name = aName;
        // The id is part of the crew, which gives each sloop a text of its own to look for in the
        // database.
        ship.Crew = {aId, 7};
        return ship;
    }

    /// Past the store, as damage would come.
    void Run(const std::string &aSql)
    {
        // The store lets go of the file before a second connection changes it, and opens it again
        // at its next call.
        mStore.CloseAllConfFile();
        sqlite3 *database = nullptr;
        sqlite3_open(mInfo->ConfFile.c_str(), &database);
        EXPECT_EQ(sqlite3_exec(database, aSql.c_str(), nullptr, nullptr, nullptr), SQLITE_OK)
            << sqlite3_errmsg(database);
        sqlite3_close(database);
    }

    Folder mFolder;
    const std::shared_ptr<ConfFileInfo> mInfo = std::make_shared<ConfFileInfo>();
    StorageAdapterManager mStore;
};

/// The same members as a message. Rows are messages with a list.
class ShipMessage
{
public:
    // Builds the message type at run time from the members of Ship. Protobuf has no lists of
    // lists, so a member with rows gets a message type of its own, which holds one row, and
    // becomes a list of those.
    ShipMessage()
    {
        using Field = google::protobuf::FieldDescriptorProto;
        google::protobuf::FileDescriptorProto file;
        file.set_name("ship.proto");
        auto *ship = file.add_message_type();
        ship->set_name("Ship");
        for (const auto &member : RecordType::Of<Ship>().Members())
        {
            const auto element = ElementOf(member.Kind);
            const auto type = element == EMemberKind::INT     ? Field::TYPE_INT32
                              : element == EMemberKind::FLOAT ? Field::TYPE_FLOAT
                                                              : Field::TYPE_STRING;
            auto *field = ship->add_field();
            field->set_name(member.Name);
            // field_size() already counts the field just added, so the numbers begin at 1, the
            // lowest that protobuf allows.
            field->set_number(ship->field_size());
            field->set_type(type);
            field->set_label(DimensionOf(member.Kind) ? Field::LABEL_REPEATED : Field::LABEL_OPTIONAL);
            if (DimensionOf(member.Kind) < 2) continue;
            // The field is copied into the row's message while it still has the type of an
            // element. Only then is the outer one turned into a list of messages; the other way
            // round, the row would refer to itself.
            auto *row = file.add_message_type();
            row->set_name(member.Name + "Row");
            *row->add_field() = *field;
            row->mutable_field(0)->set_number(1);
            field->set_type(Field::TYPE_MESSAGE);
            // The leading dot makes the name a full one, which is looked up from the outermost
            // scope.
            field->set_type_name("." + row->name());
        }
        Type = &RecordType::Of(*mFactory.GetPrototype(mPool.BuildFile(file)->FindMessageTypeByName("Ship")));
    }

    const RecordType *Type;

private:
    // Must outlive the factory, whose messages use the pool's descriptors. Members are destroyed
    // in reverse order, so the pool has to be declared first.
    google::protobuf::DescriptorPool mPool;
    google::protobuf::DynamicMessageFactory mFactory;
};

using Line = std::vector<std::string>;

// Makes a record from texts, the reverse of Write. Each name needs a value at the same place in
// aValues, and the member's kind decides how the text is read.
std::shared_ptr<void> Read(const RecordType &aType, const Line &aNames, const Line &aValues)
{
    auto record = aType.Make();
    for (size_t i = 0; i < aNames.size(); ++i)
    {
        const size_t member = aType.Find(aNames[i]);
        aType.Set(record.get(), member, ConfigUtils::Parse(aType.Members()[member].Kind, aValues[i]));
    }
    return record;
}

// Turns a record into texts in the order of the type's members. Classes, plain records and
// messages can so be compared with the same line.
Line Write(const RecordType &aType, const void *aRecord)
{
    Line values;
    MemberValue room;
    for (size_t i = 0; i < aType.Members().size(); ++i)
        ConfigUtils::AppendText(values.emplace_back(), aType.Get(aRecord, i, room));
    return values;
}
}

TEST_F(TableStore, BringsFiftyThousandRowsBackAsTheyWere)
{
    constexpr int32_t COUNT = 50'000;
    // The texts contain what could be mistaken for part of the format. The last one is the mark
    // that parts names from types in row 0.
    const std::string nasty[] = {"plain",         "",         "a,b",         "\"", "{}", "[x]",
                                 "line\r\nbreak", " blanks ", "日本,\"語\"", "/~"};
    const auto text = [&](int32_t aSeed) { return nasty[size_t(aSeed) % std::size(nasty)]; };

    Line names;
    for (const auto &member : RecordType::Of<Ship>().Members()) names.push_back(member.Name);
    std::string file;
    for (int32_t id = 1; id <= COUNT; ++id)
    {
        // The remainders vary the lengths, empty lists included. For id 7 there are three decks
        // {7, -7, 0}, one price, one row of Curve, three flags and one row of Log; id 12 has none
        // but one log-free set of empty lists.
        Ship ship = Sloop(id, text(id));
        ship.Kind = "kind " + text(id / 7);
        ship.Speed = 0.1f * float(id);
        ship.Decks.assign(size_t(id % 4), {id, -id, 0});
        ship.Prices.assign(size_t(id % 3), 1.f / float(id));
        ship.Curve.assign(size_t(id % 2), {1e-30f * float(id), 3e30f});
        ship.Flags = {text(id), text(id + 1), text(id + 3)};
        ship.Flags.resize(size_t(id % 4));
        ship.Log.assign(size_t(id % 3), {text(id / 2), text(id / 3)});
        for (const std::string &value : Write(RecordType::Of<Ship>(), &ship))
        {
            ConfigUtils::AppendQuoted(file, value);
            file += ',';
        }
        // Turns the comma behind the last value into the end of the line.
        file.back() = '\n';
    }
    const std::vector<Line> lines = ConfigUtils::SplitAsCsv(file);
    // Some texts have line breaks, which must not count as ends of rows inside quotes.
    ASSERT_EQ(lines.size(), size_t(COUNT));

    static const auto &message = *new ShipMessage; // for good, as the protocol's own
    const auto plain = RecordType::OfPlain("Ship", RecordType::Of<Ship>().Members());
    // Both adapters get the full count once. The plain type and the message in the CSV adapter go
    // through the same steps with 100 rows.
    for (const auto &[type, adapter, count] : {std::tuple(&RecordType::Of<Ship>(), AdapterType::CsvAdapter, COUNT),
                                               {plain.get(), AdapterType::CsvAdapter, 100},
                                               {message.Type, AdapterType::CsvAdapter, 100},
                                               {message.Type, AdapterType::PbAdapter, COUNT}})
    {
        mInfo->AdapterType = int32_t(adapter);
        // Adapter and type together name the file, so each turn begins without a table.
        // CreateConfFile would refuse one that exists.
        mInfo->ConfFile = mFolder / ("tables" + std::to_string(int32_t(adapter)) + typeid(*type).name() + ".db");
        ASSERT_EQ(mStore.CreateConfFile(*type), 0);
        {
            // One batch for the whole count, as SQLite would otherwise commit each insert on its
            // own, which is slow for so many.
            StorageAdapterManager::Batch batch(mStore, mInfo->ConfFile);
            for (const Line &line : std::span(lines).first(size_t(count)))
                ASSERT_EQ(mStore.InsertConf(*type, Read(*type, names, line).get()), 0);
            ASSERT_EQ(batch.Commit(), 0);
        }
        ASSERT_EQ(mStore.CloseConfFile(*type), 0);

        // Groups the reads in the same way; there is nothing to commit.
        const StorageAdapterManager::Batch reads(mStore, mInfo->ConfFile);
        const std::vector<int32_t> ids = mStore.QueryAllId(*type).value();
        // The one more is row 0 with the description. It comes first, so ids[id] belongs to the
        // record that was made from lines[id - 1].
        ASSERT_EQ(ids.size(), size_t(count) + 1);
        for (int32_t id = 1; id <= count; ++id)
        {
            auto record = type->Make();
            ASSERT_TRUE(mStore.QueryConfById(*type, ids[size_t(id)], record.get()));
            ASSERT_EQ(Write(*type, record.get()), lines[size_t(id) - 1]);
        }
        RecordList found(*type);
        // Each query adds to the same list. Every kind is one of these ten, so together they must
        // find as many records as there are rows.
        for (const std::string &kind : nasty) mStore.QueryByIndexColumn(*type, "Kind", "kind " + kind, found);
        EXPECT_EQ(found.Records.size(), size_t(count));
    }
}

TEST_F(TableStore, ServesScripts)
{
    ASSERT_EQ(mStore.CreateConfFile<Ship>(), 0);
    Engine::LuaEnvironment lua;
    // The script's store works on the same settings and the same file as mStore.
    lua.Globals().Set("info", mInfo);
    // Here a Lua table of settings takes the place of the callback. Under the table's name records
    // are Lua tables whose key is id, while the class gives its own objects with Id. A member the
    // table doesn't know is passed over, but a value that can't be converted is an error. In the
    // batch that fails, the deletion of the ketch is undone, so 5 is still there. A row of the
    // database has three columns: the id, the index column and the packed record.
    lua.Run(R"lua(
        store = Quillmark.Tools.StorageAdapterManager()
        store:Initialize({ Ship = info })
        assert(store:IsConfExist("Ship") and store:IsConfExist(Sample.Ship))

        -- By the table's name, as Lua's own tables.
        local ship = { id = 3, Kind = "sloop", Name = "O'Hara, \"x\"", Speed = 0.5, Crew = { 1, 2 }, Guns = "7",
                       Decks = { { 1, 2 }, { 3, 4 } }, Flags = { "a,b", "" }, Unknown = true }
        assert(store:InsertConf("Ship", ship) == 0)
        local found = store:QueryConfById("Ship", 3)
        assert(found.id == 3 and found.Kind == "sloop" and found.Name == ship.Name and found.Speed == 0.5)
        assert(#found.Crew == 2 and found.Guns == 7 and found.Decks[2][1] == 3 and found.Flags[1] == "a,b")
        assert(#found.Log == 0 and found.Log ~= nil)

        -- By the class, as its records.
        local record = Sample.Ship()
        record.Id, record.Kind, record.Name = 4, "sloop", "Bo"
        assert(store:InsertConf(Sample.Ship, record) == 0)
        assert(store:ReplaceConf(Sample.Ship, { Id = 5, Kind = "ketch" }) == 0)
        record.Name = "Cy"
        assert(store:UpdateConf(Sample.Ship, record, 4) == 0)
        assert(store:QueryConfById(Sample.Ship, 4).Name == "Cy" and store:QueryConfById("Sample.Ship", 4).Name == "Cy")
        local sloops = store:QueryByIndexColumn("Ship", "Kind", "sloop")
        assert(#sloops == 2 and sloops[1].id == 3 and sloops[2].Name == "Cy")
        assert(#store:QueryByIndexColumn("Ship", "Kind", nil) == 0)
        assert(table.concat(store:QueryAllId("Ship"), " ") == "0 3 4 5")

        -- All or nothing.
        assert(store:Batch(info.ConfFile, function() store:DeleteConf("Ship", 4) end) == 0)
        assert(not pcall(store.Batch, store, info.ConfFile, function()
            store:DeleteConf("Ship", "Kind", "ketch")
            error("out")
        end))
        assert(table.concat(store:QueryAllId("Ship"), " ") == "0 3 5")

        -- As it lies in the database.
        local SQLiteHelper = Quillmark.Tools.SQLiteHelper
        local result, row = SQLiteHelper.SelectById(info.ConfFile, "Ship", 5)
        assert(result == 0 and #row.ColumnDataArray == 3 and row.ColumnDataArray[2].ColumnValue == "ketch")
        row.ColumnDataArray[1].ColumnValue = 6
        assert(SQLiteHelper.Insert(info.ConfFile, row) == 0 and store:QueryConfById("Ship", 6).Kind == "ketch")
        local _, rows = SQLiteHelper.Select(info.ConfFile, "SELECT id FROM Ship WHERE kind = ?", { "ketch" })
        assert(#rows == 2 and rows[2].ColumnDataArray[1].ColumnValue == "6")
        assert(SQLiteHelper.Delete(info.ConfFile, "Ship", 6) == 0)

        for _, wrong in ipairs({ 5, "x", { Speed = {} }, { Crew = { "x" } } }) do
            assert(not pcall(store.InsertConf, store, "Ship", wrong))
        end
        assert(not pcall(store.QueryConfById, store, {}, 3))
    )lua",
            "ships");

    // These slips give a result and a warning but no Lua error. In 'Knid' the column and the value
    // are the same on purpose: SQLite can take a quoted name that is no column for a text, and the
    // comparison would then be true for every row.
    for (const auto &[script, line] : {std::pair("assert(store:QueryConfById('Ship', nil) == nil)", "no such record"),
                                       {"assert(store:QueryConfById('Ship', 99) == nil)", "id:99"},
                                       {"assert(store:QueryAllId('Boat') == nil)", "add Boat's confinfo"},
                                       {"assert(store:InsertConf('Boat', {}) == 1)", "add Boat's confinfo"},
                                       {"assert(store:InsertConf('Ship', {}) == 1)", "Forbid Insert Data To Id 0"},
                                       {"assert(#store:QueryByIndexColumn('Ship', 'Knid', 'x') == 0)", "Knid"},
                                       {"assert(store:DeleteConf('Ship', 'Knid', 'Knid') == 1)", "Knid"},
                                       {"assert(store:DeleteConf('Ship', 0) == 1)", "id: 0 delete conf err !"},
                                       {"assert(store:UpdateConf('Ship', { id = 99 }, 99) == 1)", "no such record"}})
    {
        const ExpectedLine warning(line);
        lua.Run(script, "slip");
    }
    // The description and the ships 3 and 5, so none of the slips changed the table. They were
    // written by the script's store and are read here by another.
    EXPECT_EQ(mStore.QueryAllId<Ship>()->size(), 3u);
}

TEST_F(TableStore, FindsNumbersHoweverTheyAreAskedFor)
{
    // Both index columns hold numbers, which have more than one way to be written.
    mInfo->IndexColumnNameArray = {"Speed", "Guns"};
    ASSERT_EQ(mStore.CreateConfFile<Ship>(), 0);
    Engine::LuaEnvironment lua;
    lua.Globals().Set("info", mInfo);
    // Belongs to the end of the script. The entry has left infos by then, and the store must
    // notice although it has used the table before.
    const ExpectedLine gone("add Ship's confinfo");
    // A speed is looked for as a number, as a float, as text and as a record gives it back. For id
    // 1, id * 40 / 2 is a float and must find the whole number 20, but 20.5 finds nothing. A nil
    // asks for 0, which is the sixth speed. Deleting the speed 1e5 takes ship 2 away, so five
    // ships and row 0 are left, as many as there are speeds.
    lua.Run(R"lua(
        local store = Quillmark.Tools.StorageAdapterManager()
        local infos = {}
        store:Initialize(infos)
        infos.Ship = info
        local speeds = { 0.1, 100000, 1000000, 0.0001, 20, 0 }
        for id, speed in ipairs(speeds) do store:InsertConf("Ship", { id = id, Speed = speed, Guns = id * 20 }) end
        local function find(column, value)
            local found = store:QueryByIndexColumn("Ship", column, value)
            return #found == 1 and found[1].id
        end
        for id, speed in ipairs(speeds) do
            for _, asked in ipairs({ speed, speed + 0.0, tostring(speed), store:QueryConfById("Ship", id).Speed }) do
                assert(find("Speed", asked) == id, asked)
            end
            assert(find("guns", id * 20) == id and find("Guns", id * 40 / 2) == id)
        end
        store:ReplaceConf("Ship", { id = 1, Speed = 0.1, Guns = 20, Prices = { 0.7 }, Curve = { { 0.2 } } })
        local first = store:QueryConfById("Ship", 1)
        assert(first.Speed == 0.1 and first.Prices[1] == 0.7 and first.Curve[1][1] == 0.2)
        assert(find("Speed", nil) == 6 and not find("Guns", 20.5) and not find("Guns", "many"))
        assert(store:DeleteConf("Ship", "Speed", 1e5) == 0 and #store:QueryAllId("Ship") == #speeds)
        infos.Ship = nil
        assert(store:QueryAllId("Ship") == nil)
    )lua",
            "numbers");
}

TEST_F(TableStore, KeepsMessagesOfScripts)
{
    // This Lua state is shared by the process, so Destroy has to follow Init before the test ends.
    auto &lua = Quillmark::Framework::LuaIntegration::LuaGlobalState::Instance();
    lua.Init(std::vector<std::string>());
    mInfo->ConfName = "TGuildGift";
    mInfo->AdapterType = int32_t(AdapterType::PbAdapter);
    mInfo->IndexColumnNameArray = {"Tid"};
    lua.Globals().Set("info", mInfo);
    lua.LuaEnv()->Run(R"lua(
        local store = Quillmark.Tools.StorageAdapterManager()
        store:Initialize({ TGuildGift = info })
        assert(store:CreateConfFile("TGuildGift") == 0)
        assert(store:InsertConf("TGuildGift", { Id = 7, Tid = 3 }) == 0)
        assert(store:QueryConfById("TGuildGift", 7).Tid == 3)
        assert(store:QueryByIndexColumn("TGuildGift", "Tid", 3)[1].Id == 7)
        assert(not pcall(store.InsertConf, store, "TGuildGift", 5))
    )lua",
                      "messages");
    {
        // Unlike the Ship table, which passes over an unknown key, a message refuses a field it
        // doesn't have: Tdi is a slip for Tid, and the insert returns 1.
        const ExpectedLine fields("Tdi");
        lua.LuaEnv()->Run(
            "local store = Quillmark.Tools.StorageAdapterManager() store:Initialize({ TGuildGift = info })"
            "assert(store:InsertConf('TGuildGift', { Id = 8, Tdi = 3 }) == 1)",
            "slip");
    }
    lua.Destroy();
}

TEST_F(TableStore, ServesWhatIsNotDamaged)
{
    ASSERT_EQ(mStore.CreateConfFile<Ship>(), 0);
    for (int32_t id = 1; id <= 4; ++id) ASSERT_EQ(mStore.InsertConf(Sloop(id)), 0);
    // The column quillmark holds the packed record as text. In ship 2 the speed behind the name
    // becomes a word, and in ship 3 the crew {3, 7} gets an element that is no number.
    Run("UPDATE Ship SET quillmark = replace(quillmark, 'Ada,1', 'Ada,fast') WHERE id = 2;"
        "UPDATE Ship SET quillmark = replace(quillmark, '\"3,7\"', '\"3,x\"') WHERE id = 3");
    // Puts ids and names into one text, which shows at once which rows were served and in what
    // order.
    const auto names = [&]
    {
        std::string text;
        for (const Ship &ship : mStore.QueryByIndexColumn<Ship>("Kind", "sloop"))
            text += std::to_string(ship.Id) + ship.Name + " ";
        return text;
    };
    {
        const ExpectedLine number("Value fast, Property type float. It is Speed of 2 in Ship of " + mInfo->ConfFile);
        const ExpectedLine row("confname:Ship id:3 unpack conf data err ! " + mInfo->ConfFile +
                               ": Crew: \"x\" is no int");
        // A bad single number costs just its own value, which becomes 0. A bad element in a list
        // costs the whole row, and the query by column leaves that row out.
        EXPECT_EQ(mStore.QueryConfById<Ship>(2)->Speed, 0);
        EXPECT_FALSE(mStore.QueryConfById<Ship>(3));
        EXPECT_EQ(names(), "1Ada 2Ada 4Ada ");
    }

    // The new description has two names but one type, so even the sound rows 1 and 4 can't be
    // read.
    Run("DELETE FROM Ship WHERE id IN (2, 3); UPDATE Ship SET quillmark = 'Name,Speed/~string' WHERE id = 0");
    {
        const ExpectedLine reason("Table : Ship, Name.Count != Type.Count"), table(mInfo->ConfFile), row("id:0");
        EXPECT_EQ(names(), "");
    }
    Run("DELETE FROM Ship WHERE id = 0");
    {
        const ExpectedLine row("the row 0 doesn't say what this one holds");
        EXPECT_EQ(names(), "");
    }
    // Writes row 0 anew from the type. The rows 1 and 4 were not touched and can be read again.
    EXPECT_EQ(mStore.UpdateConfScript<Ship>(), 0);
    EXPECT_EQ(names(), "1Ada 4Ada ");
    // CREATE TABLE AS copies the values but not the primary key, so the new table accepts ids that
    // are NULL or text.
    Run("CREATE TABLE Wreck AS SELECT * FROM Ship; DROP TABLE Ship; ALTER TABLE Wreck RENAME TO Ship;"
        "INSERT INTO Ship (id) VALUES (NULL), ('x')");
    EXPECT_EQ(mStore.QueryAllId<Ship>(), (std::vector{0, 1, 4})) << "rows without an id";

    mStore.CloseAllConfFile();
    // Ten bytes are less than the header of an SQLite file, so this is no database any more. The
    // query must end in an empty result and warnings.
    std::filesystem::resize_file(mInfo->ConfFile, 10);
    const ExpectedLine file(mInfo->ConfFile), table("confname:Ship");
    EXPECT_EQ(names(), "");
}

TEST_F(TableStore, GoesByTheLatestDescription)
{
    using enum EMemberKind;
    // Between the two descriptions Guns turns from a whole number into a float, and Name is added.
    const auto before = RecordType::OfPlain("Ship", {{"id", INT}, {"Kind", STRING}, {"Guns", INT}});
    const auto after = RecordType::OfPlain("Ship", {{"id", INT}, {"Kind", STRING}, {"Guns", FLOAT}, {"Name", STRING}});
    ASSERT_EQ(mStore.CreateConfFile(*before), 0);
    const RecordType::Plain old{1, "sloop", 7};
    ASSERT_EQ(mStore.InsertConf(*before, &old), 0);
    EXPECT_EQ(mStore.TypeOfTable("Ship")->Members().size(), 3u);

    // The old row is not written again by the test, yet it must fit the new description: 7 reads
    // as 7.f, and the name it lacks as an empty text.
    ASSERT_EQ(mStore.UpdateConfScript(*after), 0);
    const RecordType::Plain young{2, "string", 0.5f, "Ada"}; // the kind is what the description has there
    ASSERT_EQ(mStore.InsertConf(*after, &young), 0);
    // Taken from the table after the update, so it has four members.
    const auto type = mStore.TypeOfTable("Ship");
    const auto record = [&](int32_t aId)
    {
        const auto read = type->Make();
        EXPECT_TRUE(mStore.QueryConfById(*type, aId, read.get()));
        return *static_cast<const RecordType::Plain *>(read.get());
    };
    EXPECT_EQ(record(1), (RecordType::Plain{1, "sloop", 7.f, ""}));
    EXPECT_EQ(record(2), young);

    // The description outlives all that can be deleted, and comes back after a cleaning.
    EXPECT_EQ(mStore.DeleteConf(*after, "kind", "string"), 0);
    EXPECT_EQ(mStore.QueryAllId(*after), (std::vector<int32_t>{0, 1}));
    // Cleaning takes row 0 away too, so the next insert has to write the description again before
    // record 2 can be read.
    EXPECT_EQ(mStore.CleanConfFile(*after), 0);
    EXPECT_EQ(mStore.QueryAllId(*after)->size(), 0u);
    ASSERT_EQ(mStore.InsertConf(*after, &young), 0);
    EXPECT_EQ(record(2), young);
}

TEST_F(TableStore, KeepsATextThatIsAlsoTheNameOfItsKind)
{
    using enum EMemberKind;
    const auto type = RecordType::OfPlain("Ship", {{"id", INT}, {"Kind", STRING}, {"Guns", INT}});
    const RecordType::Plain sloop{1, "sloop", 7}, string{2, "string", 8}, ketch{3, "ketch", 9};
    // Row 0 has the word "string" in this column, and so has the second record. SQLite's REPLACE
    // deletes rows that collide in a unique index, so one could push the other out.
    mInfo->UniqueIndexArray = {"Kind"};
    // The second turn begins without row 0. Nothing can be read without it, so it must be back by
    // the time of the queries.
    for (const char *change : {"", "DELETE FROM Ship WHERE id = 0"})
    {
        // A longer name for each turn gives a new file.
        mInfo->ConfFile += "x";
        ASSERT_EQ(mStore.CreateConfFile(*type), 0);
        ASSERT_EQ(mStore.InsertConf(*type, &sloop), 0);
        Run(change);
        EXPECT_EQ(mStore.ReplaceConf(*type, &string), 0);
        // The insert that follows has to start from what lies in the file, not from what the store
        // knew while it was open.
        mStore.CloseAllConfFile();
        EXPECT_EQ(mStore.InsertConf(*type, &ketch), 0);

        RecordList found(*type);
        for (const char *kind : {"sloop", "string", "ketch"}) mStore.QueryByIndexColumn(*type, "Kind", kind, found);
        ASSERT_EQ(found.Records.size(), 3u) << change;
        // The results are in the order of the questions, so the second is the one whose text
        // equals its kind.
        EXPECT_EQ(*static_cast<RecordType::Plain *>(found.Records[1].get()), string);
    }
}

TEST_F(TableStore, GivesIdsOfItsOwn)
{
    static const auto &message = *new ShipMessage;
    // The records inserted below keep the id 0, which is otherwise refused. With this setting the
    // store numbers them itself.
    mInfo->PrimaryKeyAutoInc = 1;
    for (const auto &[type, adapter] :
         {std::pair(&RecordType::Of<Ship>(), AdapterType::CsvAdapter), {message.Type, AdapterType::PbAdapter}})
    {
        mInfo->AdapterType = int32_t(adapter);
        mInfo->ConfFile += "x";
        ASSERT_EQ(mStore.CreateConfFile(*type), 0);
        const auto record = type->Make(); // as a message it takes no bytes
        // The same first id twice: after the cleaning the numbers must start at 1 again and not go
        // on with 3.
        for (const int32_t first : {1, 1})
        {
            ASSERT_EQ(mStore.InsertConf(*type, record.get()), 0);
            ASSERT_EQ(mStore.InsertConf(*type, record.get()), 0);
            EXPECT_EQ(mStore.QueryAllId(*type), (std::vector<int32_t>{0, first, first + 1}));
            const auto read = type->Make();
            EXPECT_TRUE(mStore.QueryConfById(*type, first + 1, read.get()));
            // The record was stored with the id 0, so the number has to come from the row and be
            // put into what is read.
            EXPECT_EQ(type->Id(read.get()), first + 1);
            EXPECT_EQ(mStore.CleanConfFile(*type), 0);
        }
    }
}

TEST_F(TableStore, RefusesWhatItCantKeep)
{
    ASSERT_EQ(mStore.CreateConfFile<Ship>(), 0);
    mInfo->UniqueIndexArray = {"Kind"};
    Ship uneven = Sloop(1);
    // The second row is shorter than the first, and the message counts rows from 1.
    uneven.Decks = {{1, 2}, {3}};
    {
        const ExpectedLine rows("Ship: Decks: row 2 must have as many values");
        EXPECT_EQ(mStore.InsertConf(uneven), 1);
    }
    const ExpectedLine others("Ship");
    EXPECT_EQ(mStore.CreateConfFile(*RecordType::OfPlain("Ship", {{"Kind", EMemberKind::STRING}})), 1);
    EXPECT_EQ(mStore.InsertConf(Sloop(0)), 1);
    EXPECT_EQ(mStore.InsertConf(Sloop(1)), 0);
    EXPECT_EQ(mStore.InsertConf(Sloop(1)), 1);
    // The record has the id 1, so it can't update row 2, nor row 0, which belongs to the
    // description.
    EXPECT_EQ(mStore.UpdateConf(Sloop(1, "Bo"), 2), 1);
    EXPECT_EQ(mStore.UpdateConf(Sloop(1, "Bo"), 0), 1);
    EXPECT_EQ(mStore.CreateConfFile<Ship>(), 1);
    // Ship is a plain class and no message, so this adapter can't pack it.
    mInfo->AdapterType = int32_t(AdapterType::PbAdapter);
    EXPECT_EQ(mStore.InsertConf(Sloop(2)), 1);
    // No adapter goes by this number. Inserts are refused, and the table counts as not there.
    mInfo->AdapterType = 2;
    EXPECT_EQ(mStore.InsertConf(Sloop(2)), 1);
    EXPECT_FALSE(mStore.IsConfExist<Ship>());
    EXPECT_EQ(mStore.QueryAllId<Ship>(), std::vector<int32_t>()) << "only a type without an entry has no list";
    // With the first adapter back, the table is as the one accepted insert left it: row 0 and ship
    // 1, whose name is still "Ada".
    mInfo->AdapterType = 0;
    EXPECT_EQ(mStore.QueryConfById<Ship>(1)->Name, "Ada");
    EXPECT_EQ(mStore.QueryAllId<Ship>()->size(), 2u);
}
