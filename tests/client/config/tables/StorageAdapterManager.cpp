#include "client/config/tables/StorageAdapterManager.h"

#include "client/config/tables/ConfigUtils.h"
#include "client/core/Log.h"
#include "engine/core/Describe.h"
#include "support/Console.h"
#include "support/Folder.h"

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
        Quillmark::Framework::Log::InitNativeLog(Quillmark::Framework::Log::LogLevel::Warn);
        mInfo->ConfName = "Ship";
        mInfo->ConfFile = mFolder / "tables.db";
        mInfo->IndexColumnNameArray = {"Kind"};
        mStore.Initialize({{"Ship", mInfo}});
    }
    ~TableStore() override { mStore.CloseAllConfFile(); }

    static Ship Sloop(int32_t aId, const std::string &aName = "Ada")
    {
        Ship ship;
        ship.Id = aId;
        ship.Kind = "sloop";
        ship.Name = aName;
        ship.Crew = {aId, 7};
        return ship;
    }

    /// Past the store, as damage would come.
    void Run(const std::string &aSql)
    {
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
            field->set_number(ship->field_size());
            field->set_type(type);
            field->set_label(DimensionOf(member.Kind) ? Field::LABEL_REPEATED : Field::LABEL_OPTIONAL);
            if (DimensionOf(member.Kind) < 2) continue;
            auto *row = file.add_message_type();
            row->set_name(member.Name + "Row");
            *row->add_field() = *field;
            row->mutable_field(0)->set_number(1);
            field->set_type(Field::TYPE_MESSAGE);
            field->set_type_name("." + row->name());
        }
        Type = &RecordType::Of(*mFactory.GetPrototype(mPool.BuildFile(file)->FindMessageTypeByName("Ship")));
    }

    const RecordType *Type;

private:
    google::protobuf::DescriptorPool mPool;
    google::protobuf::DynamicMessageFactory mFactory;
};

using Line = std::vector<std::string>;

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
    const std::string nasty[] = {"plain",         "",         "a,b",         "\"", "{}", "[x]",
                                 "line\r\nbreak", " blanks ", "日本,\"語\"", "/~"};
    const auto text = [&](int32_t aSeed) { return nasty[size_t(aSeed) % std::size(nasty)]; };

    Line names;
    for (const auto &member : RecordType::Of<Ship>().Members()) names.push_back(member.Name);
    std::string file;
    for (int32_t id = 1; id <= COUNT; ++id)
    {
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
        file.back() = '\n';
    }
    const std::vector<Line> lines = ConfigUtils::SplitAsCsv(file);
    ASSERT_EQ(lines.size(), size_t(COUNT));

    const ShipMessage message;
    const auto plain = RecordType::OfPlain("Ship", RecordType::Of<Ship>().Members());
    for (const auto &[type, adapter] : {std::pair(&RecordType::Of<Ship>(), AdapterType::CsvAdapter),
                                        {plain.get(), AdapterType::CsvAdapter},
                                        {message.Type, AdapterType::CsvAdapter},
                                        {message.Type, AdapterType::PbAdapter}})
    {
        mInfo->AdapterType = int32_t(adapter);
        mInfo->ConfFile = mFolder / ("tables" + std::to_string(int32_t(adapter)) + typeid(*type).name() + ".db");
        ASSERT_EQ(mStore.CreateConfFile(*type), 0);
        {
            StorageAdapterManager::Batch batch(mStore, mInfo->ConfFile);
            for (const Line &line : lines) ASSERT_EQ(mStore.InsertConf(*type, Read(*type, names, line).get()), 0);
            ASSERT_EQ(batch.Commit(), 0);
        }
        ASSERT_EQ(mStore.CloseConfFile(*type), 0);

        const StorageAdapterManager::Batch reads(mStore, mInfo->ConfFile);
        const std::vector<int32_t> ids = mStore.QueryAllId(*type);
        ASSERT_EQ(ids.size(), size_t(COUNT) + 1);
        for (int32_t id = 1; id <= COUNT; ++id)
        {
            auto record = type->Make();
            ASSERT_TRUE(mStore.QueryConfById(*type, ids[size_t(id)], record.get()));
            ASSERT_EQ(Write(*type, record.get()), lines[size_t(id) - 1]);
        }
        size_t found = 0;
        for (const std::string &kind : nasty) found += mStore.QueryByIndexColumn(*type, "Kind", "kind " + kind).size();
        EXPECT_EQ(found, size_t(COUNT));
    }
}
