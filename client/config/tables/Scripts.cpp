/*
 * Offers the table store's operations to scripts, each under one name for types given by class and
 * by table. Where records pass through, `Named` finds the record type, turns the script's value
 * into a record and turns results back; the other operations need just a bare type made from the
 * name. Plain records reach scripts as `Fields`, a map made for being walked through. An unknown
 * table gives 1, none or an empty list, while a record of the wrong shape throws.
 */
#include "client/config/tables/ConfigUtils.h"
#include "client/config/tables/StorageAdapterManager.h"
#include "engine/coding/ParseNumber.h"
#include "engine/core/Describe.h"
#include "engine/lua/LuaTable.h"

/// How scripts use the table store. They name a type by its class, and get and give its records; or by its table, and
/// get and give Lua's tables, with the fields that the table itself describes, or those of the message of that name.
namespace Quillmark::Tools
{
namespace
{
/// A record's members on their way to becoming a table of Lua.
struct Fields
{
    // Shared because `Next` hands out pointers to the names in this type's members, which must
    // live as long as the map does.
    std::shared_ptr<const RecordType> Type;
    // In the order of the type's members and as many as they are; `Next` pairs the two by
    // position.
    std::vector<Engine::Value> Values;

    static size_t Count(const void *aFields) { return static_cast<const Fields *>(aFields)->Values.size(); }
    // The map can be counted and walked, but not searched or changed: this finds nothing, whatever
    // the key.
    static void *Find(void *, const void *, bool) { return nullptr; }
    static bool Remove(void *, const void *) { return false; }
    // The key handed out last serves as the cursor, and null starts the walk. With two values,
    // null leads to member 0, its name to member 1, and that one's name to place 2, which is the
    // end. Keys must come from this function, not from an equal string elsewhere.
    static const void *Next(const void *aFields, const void *aName, void **aValue)
    {
        const auto &fields = *static_cast<const Fields *>(aFields);
        const RecordType::Member *const first = fields.Type->Members().data();
        // The cast below turns a name's address back into its member's, which works only while the
        // name lies first in it.
        static_assert(offsetof(RecordType::Member, Name) == 0);
        const auto *member = aName ? static_cast<const RecordType::Member *>(aName) + 1 : first;
        const auto place = size_t(member - first);
        // An empty record ends here at once, as place 0 is already its size.
        if (place == fields.Values.size()) return nullptr;
        *aValue = const_cast<Engine::Value *>(&fields.Values[place]);
        return &member->Name;
    }
    static constexpr Engine::MapOperations OPERATIONS{&Count, &Find, &Remove, &Next};
};
}
}

namespace Engine
{
using Quillmark::Tools::Fields;

// Presents `Fields` to the engine as a map from text to values of mixed types, worked by the
// operations above.
template <>
struct TypeMaker<Fields>
{
    static constexpr Type Make()
    {
        Type type = Living<Fields>(EKind::MAP);
        type.Element = &theClass<Fields>;
        type.Key = &theType<std::string>;
        type.Item = &theType<Value>;
        type.Operations = &Fields::OPERATIONS;
        return type;
    }
};
// Ties the class back to this map type during static initialization, so it must stay though
// nothing reads the variable.
static const Type *const fieldsGoByTheirClass = ClassOf<Fields>().Self = &TypeOf<Fields>();
}

namespace Quillmark::Tools
{
using namespace Engine;
using namespace Framework::Config;

namespace
{
using Store = StorageAdapterManager;

/// The numbers that a table's text says.
double Numbers(float aNumber) { return AsWritten(aNumber); }

// Takes off one vector per call and calls itself for what lies within, so a list of floats becomes
// one of doubles and nested lists keep their shape.
template <class T>
auto Numbers(const std::vector<T> &aNumbers)
{
    std::vector<decltype(Numbers(T()))> numbers;
    for (const T &number : aNumbers) numbers.push_back(Numbers(number));
    return numbers;
}

Value ForScripts(const MemberValue &aValue)
{
    const MemberView view(aValue);
    // `ElementOf` covers single numbers, lists and rows in one test. What isn't made of floats
    // goes over as it is.
    if (ElementOf(view.Kind) != EMemberKind::FLOAT)
        return Value::From(Framework::Config::TypeOf(view.Kind), view.Value);
    const auto give = []<class T>(const T &aNumbers) { return Value::From(Engine::TypeOf<T>(), &aNumbers); };
    // Plainly widened, a float of 0.1 would show up as 0.10000000149011612, so each shape goes
    // through `Numbers` first.
    if (const auto *number = std::get_if<float>(&aValue)) return Numbers(*number);
    if (const auto *array = std::get_if<std::vector<float>>(&aValue)) return give(Numbers(*array));
    return give(Numbers(std::get<Rows<float>>(aValue)));
}

/// Scripts may have none.
int32_t Id(const Value &aId) { return aId.IsNone() ? 0 : aId.ToInt32(); }

/// What a script's record says; what it leaves out stays as it is.
void Fill(const RecordType &aType, void *aRecord, const LuaTable &aTable)
{
    for (size_t i = 0; i < aType.Members().size(); ++i)
    {
        const auto &[name, kind] = aType.Members()[i];
        // Members of a kind the store can't express are passed over even if the script sets them.
        if (kind == EMemberKind::OTHER || !aTable.Has(name)) continue;
        // The new value already has the member's kind, so `Read` can write straight to its
        // address.
        MemberValue value = NewValue(kind);
        // Members before this one are set by now, but `Read` of `Named` fills a fresh record,
        // which the exception discards.
        if (!aTable.Read(name, Framework::Config::TypeOf(kind), AddressOf(value)))
            throw std::invalid_argument(aType.Name() + ": " + name + " must be " +
                                        std::string(ConfigUtils::NameOf(kind)));
        aType.Set(aRecord, i, std::move(value));
    }
}

void Initialize(Store &aStore, const LuaTable &aInfos)
{
    // The table is captured by value, so the function stays usable after this call has returned.
    aStore.Initialize([aInfos](const std::string &aType) { return aInfos.Get<std::shared_ptr<ConfFileInfo>>(aType); });
}

/// A type as a script names it.
class Named
{
public:
    // The type comes from a reference, so a name by class converts to true without a lookup.
    Named(Store &, const Class &aClass) : mClass(&aClass), mType(&RecordType::Of(aClass)) {}
    // Null if there is no such table, and then nothing but the test for bool may be used.
    Named(Store &aStore, const std::string &aTable) : mPlain(aStore.TypeOfTable(aTable)), mType(mPlain.get()) {}

    /// There is such a table; else the log says what is wrong.
    explicit operator bool() const { return mType; }
    const RecordType &operator*() const { return *mType; }

    // Gives the script's own object where it already is a record, and otherwise a new one filled
    // from its table.
    std::shared_ptr<void> Read(const Value &aRecord) const
    {
        const auto *boxed = aRecord.If<Boxed>();
        if (boxed && mClass && boxed->Type->Is(*mClass)) return boxed->Data;
        // None ends up here as well, since it holds no boxed object.
        if (!boxed || boxed->Type != &ClassOf<LuaTable>())
            throw std::invalid_argument("a " + mType->Name() + " must be a table" + (mClass ? " or a record" : ""));
        // For a message named by its table, Lua's table itself is the record, so nothing is
        // converted or checked here.
        if (mType->IsMessage() && !mClass) return boxed->Data;
        // Members the script leaves out keep what `Make` put there.
        auto record = mType->Make();
        Fill(*mType, record.get(), *static_cast<const LuaTable *>(boxed->Data.get()));
        return record;
    }

    // The way back from `Read`, with the same three cases: a boxed object, Lua's own table, or a
    // map of fields.
    Value Show(std::shared_ptr<void> aRecord) const
    {
        if (mClass) return Boxed{std::move(aRecord), mClass};
        if (mType->IsMessage()) return std::static_pointer_cast<LuaTable>(std::move(aRecord));
        auto fields = std::make_shared<Fields>();
        // The map shares the type, as it may outlive this object.
        fields->Type = mPlain;
        fields->Values.reserve(mType->Members().size());
        for (const MemberValue &value : *static_cast<const RecordType::Plain *>(aRecord.get()))
            fields->Values.push_back(ForScripts(value));
        return fields;
    }

private:
    // Null for a type named by its table; `Read` and `Show` choose their way by it.
    const Class *mClass = nullptr;
    // Must stay declared before `mType`, which is initialized from it.
    std::shared_ptr<const RecordType> mPlain;
    const RecordType *mType;
};

// Each is there for both ways to name a type.

template <class T>
int32_t Create(Store &aStore, T aType)
{
    // `T` is a reference to a class or to a text, and so selects the constructor of `Named`.
    const Named type(aStore, aType);
    return type ? aStore.CreateConfFile(*type) : 1;
}

template <class T>
int32_t UpdateScript(Store &aStore, T aType)
{
    const Named type(aStore, aType);
    return type ? aStore.UpdateConfScript(*type) : 1;
}

template <class T>
int32_t Insert(Store &aStore, T aType, const Value &aRecord)
{
    const Named type(aStore, aType);
    // The test comes first because `Read` needs the type. The record it returns is held by a
    // temporary that lives until the store's call is done.
    return type ? aStore.InsertConf(*type, type.Read(aRecord).get()) : 1;
}

template <class T>
int32_t Replace(Store &aStore, T aType, const Value &aRecord)
{
    const Named type(aStore, aType);
    return type ? aStore.ReplaceConf(*type, type.Read(aRecord).get()) : 1;
}

template <class T>
int32_t Update(Store &aStore, T aType, const Value &aRecord, const Value &aId)
{
    const Named type(aStore, aType);
    return type ? aStore.UpdateConf(*type, type.Read(aRecord).get(), Id(aId)) : 1;
}

template <class T>
Value QueryById(Store &aStore, T aType, const Value &aId)
{
    const Named type(aStore, aType);
    if (!type) return {};
    auto record = (*type).Make();
    // The store fills the record in place; it is shown only if a row was found, so scripts can
    // tell none from a record of defaults.
    return aStore.QueryConfById(*type, Id(aId), record.get()) ? type.Show(std::move(record)) : Value();
}

template <class T>
std::vector<Value> QueryByIndex(Store &aStore, T aType, const std::string &aColumnName, const std::string &aColumnValue)
{
    std::vector<Value> shown;
    const Named type(aStore, aType);
    if (!type) return shown;
    RecordList found(*type);
    // An unknown table and a search without matches look the same to the script: an empty list.
    aStore.QueryByIndexColumn(*type, aColumnName, aColumnValue, found);
    for (auto &record : found.Records) shown.push_back(type.Show(std::move(record)));
    return shown;
}

// For these, the table's name is enough.

std::shared_ptr<const RecordType> Table(const Class &aClass)
{
    // The member list stays empty, as nothing is read or written by member here. Unlike `Named`,
    // this doesn't ask the store whether the table exists.
    return RecordType::OfPlain(std::string(aClass.ShortName()), {});
}
std::shared_ptr<const RecordType> Table(const std::string &aName) { return RecordType::OfPlain(aName, {}); }

template <class T>
bool Exists(const Store &aStore, T aType)
{
    return aStore.IsConfExist(*Table(aType));
}

template <class T>
int32_t DeleteById(Store &aStore, T aType, const Value &aId)
{
    return aStore.DeleteConf(*Table(aType), Id(aId));
}

template <class T>
int32_t DeleteByIndex(Store &aStore, T aType, const std::string &aColumnName, const std::string &aColumnValue)
{
    return aStore.DeleteConf(*Table(aType), aColumnName, aColumnValue);
}

template <class T>
Value AllIds(const Store &aStore, T aType)
{
    auto ids = aStore.QueryAllId(*Table(aType));
    // No result becomes none, while an empty list of ids stays a list.
    return ids ? Value(std::make_shared<std::vector<int32_t>>(std::move(*ids))) : Value();
}

template <class T>
int32_t Clean(Store &aStore, T aType)
{
    return aStore.CleanConfFile(*Table(aType));
}

template <class T>
int32_t Close(Store &aStore, T aType)
{
    return aStore.CloseConfFile(*Table(aType));
}

/// All that the function changes in that database comes in force together; nothing does if it fails.
int32_t Batch(Store &aStore, const std::string &aConfFile, const Delegate<void()> &aChanges)
{
    // If the function throws, `Commit` isn't reached and the batch is destroyed without it.
    Store::Batch batch(aStore, aConfFile);
    aChanges();
    return batch.Commit();
}

using ByClass = const Class &;
using ByTable = const std::string &;

// Entries with the same name are told apart by their parameters: `DeleteConf` has four, by class
// or table and by id or column. The free functions take the store as their first parameter and so
// serve as its methods.
const auto store = Describe<Store>("Quillmark.Tools.StorageAdapterManager")
                       .Constructor()
                       .Members<&Store::CloseAllConfFile>()
                       .Method<&Initialize>("Initialize")
                       .Method<&Batch>("Batch")
                       .Method<&Create<ByClass>>("CreateConfFile")
                       .Method<&Create<ByTable>>("CreateConfFile")
                       .Method<&UpdateScript<ByClass>>("UpdateConfScript")
                       .Method<&UpdateScript<ByTable>>("UpdateConfScript")
                       .Method<&Exists<ByClass>>("IsConfExist")
                       .Method<&Exists<ByTable>>("IsConfExist")
                       .Method<&Insert<ByClass>>("InsertConf")
                       .Method<&Insert<ByTable>>("InsertConf")
                       .Method<&Replace<ByClass>>("ReplaceConf")
                       .Method<&Replace<ByTable>>("ReplaceConf")
                       .Method<&Update<ByClass>>("UpdateConf")
                       .Method<&Update<ByTable>>("UpdateConf")
                       .Method<&DeleteById<ByClass>>("DeleteConf")
                       .Method<&DeleteById<ByTable>>("DeleteConf")
                       .Method<&DeleteByIndex<ByClass>>("DeleteConf")
                       .Method<&DeleteByIndex<ByTable>>("DeleteConf")
                       .Method<&QueryById<ByClass>>("QueryConfById")
                       .Method<&QueryById<ByTable>>("QueryConfById")
                       .Method<&AllIds<ByClass>>("QueryAllId")
                       .Method<&AllIds<ByTable>>("QueryAllId")
                       .Method<&QueryByIndex<ByClass>>("QueryByIndexColumn")
                       .Method<&QueryByIndex<ByTable>>("QueryByIndexColumn")
                       .Method<&Clean<ByClass>>("CleanConfFile")
                       .Method<&Clean<ByTable>>("CleanConfFile")
                       .Method<&Close<ByClass>>("CloseConfFile")
                       .Method<&Close<ByTable>>("CloseConfFile");
}
}
