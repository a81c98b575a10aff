/*
 * Keeps values of any type under text keys, each wrapped in a shared entry object, and offers this
 * bag to scripts. Writers either put a new entry under the key or alter the one that is there;
 * readers look the entry up and let it convert its value, or give the caller's default if the key
 * is missing. When a bag goes back to its pool, its entries go back to theirs.
 */
#include "client/containers/OCDictionary.h"

#include "engine/core/Describe.h"

using Engine::Value;
using Quillmark::Generic::Cursor;

Quillmark::Common::ObjectPool<OCDictionary> OCDictionary::pool;

OCDictionary::OCDictionary(const Engine::Rest &aParamKeyValue)
{
    if (aParamKeyValue.size() % 2)
        throw std::invalid_argument("OCDictionary could not be initialised: the number of parameters is not even");
    // Four parameters make two entries, from places 0 and 1, then 2 and 3. Keys are stored as
    // text, so of two keys with the same text the later value wins.
    for (size_t i = 0; i < aParamKeyValue.size(); i += 2)
    {
        if (aParamKeyValue[i].IsNone()) throw std::invalid_argument("a key must not be null");
        Insert(aParamKeyValue[i].ToText(), aParamKeyValue[i + 1]);
    }
}

void OCDictionary::Insert(const std::string &aKey, const Value &aValue)
{
    // A fresh entry replaces the old one, so whoever got the old one from `GetDataItem` doesn't
    // see the new value.
    mData.Item(aKey, std::make_shared<OCDictionaryData>(aValue));
}

void OCDictionary::InsertObject(const std::string &aKey, const Value &aValue)
{
    const Entry entry = OCDictionaryData::pool.New();
    // A pooled entry may have served before, so its value must be set before it goes into the
    // table.
    entry->ChangeValue(aValue);
    mData.Item(aKey, entry);
}

void OCDictionary::Change(const std::string &aKey, const Value &aValue)
{
    // Altering the entry in place reaches everyone who shares it and doesn't count as a change of
    // the table, so a running enumeration can go on. `Insert` would end it with an exception.
    if (const Entry *entry = mData.TryGet(aKey)) (*entry)->ChangeValue(aValue);
    else Insert(aKey, aValue);
}

std::vector<std::string> OCDictionary::GetParamNameList() const
{
    std::vector<std::string> names;
    Cursor cursor;
    // Goes by the table's slots, so a name keeps its place when its value is replaced.
    for (decltype(mData)::Element item; mData.Next(cursor, item);) names.push_back(item.key);
    return names;
}

std::shared_ptr<OCDictionaryData> OCDictionary::GetDataItem(const std::string &aKey) const
{
    // The caller shares the entry with the bag, and changes made through it show up here.
    const Entry *entry = mData.TryGet(aKey);
    return entry ? *entry : nullptr;
}

Value OCDictionary::GetObject(const std::string &aKey, const Value &aDefaultValue) const
{
    const Entry *entry = mData.TryGet(aKey);
    return entry ? (*entry)->GetObject() : aDefaultValue;
}

std::string OCDictionary::GetString(const std::string &aKey, const std::string &aDefaultValue) const
{
    const Entry *entry = mData.TryGet(aKey);
    return entry ? (*entry)->GetString() : aDefaultValue;
}

template <auto Getter, class T>
T OCDictionary::Get(const std::string &aKey, T aDefaultValue) const
{
    // `TryGet` gives a pointer to a shared pointer, hence the two dereferences. The default also
    // goes to the entry's own getter.
    const Entry *entry = mData.TryGet(aKey);
    return entry ? ((**entry).*Getter)(aDefaultValue) : aDefaultValue;
}

int32_t OCDictionary::GetInt(const std::string &aKey, int32_t aDefaultValue) const
{
    return Get<&OCDictionaryData::GetInt>(aKey, aDefaultValue);
}
int64_t OCDictionary::GetLong(const std::string &aKey, int64_t aDefaultValue) const
{
    return Get<&OCDictionaryData::GetLong>(aKey, aDefaultValue);
}
float OCDictionary::GetFloat(const std::string &aKey, float aDefaultValue) const
{
    return Get<&OCDictionaryData::GetFloat>(aKey, aDefaultValue);
}
double OCDictionary::GetDouble(const std::string &aKey, double aDefaultValue) const
{
    return Get<&OCDictionaryData::GetDouble>(aKey, aDefaultValue);
}
bool OCDictionary::GetBool(const std::string &aKey, bool aDefaultValue) const
{
    return Get<&OCDictionaryData::GetBool>(aKey, aDefaultValue);
}

void OCDictionary::OnDeathToPool()
{
    Cursor cursor;
    // Entries made by `Insert` end up in the pool too, though they didn't come from it. The table
    // is cleared only after the loop, since changing it earlier would make `Next` throw.
    for (decltype(mData)::Element item; mData.Next(cursor, item);) OCDictionaryData::pool.Delete(item.value);
    mData.Clear();
}

namespace
{
/// A script's default may be nil.
Value GetString(OCDictionary &aBag, const std::string &aKey, const Value &aDefaultValue)
{
    // Nil doesn't fit the `std::string` default of the member function, so a missing key is dealt
    // with here and the script's default is returned untouched.
    return aBag.Contains(aKey) ? Value(aBag.GetString(aKey, {})) : aDefaultValue;
}

const auto description =
    Engine::Describe<OCDictionary>("OCDictionary")
        .Constructor<Engine::Rest>()
        .Members<&OCDictionary::Insert, &OCDictionary::InsertObject, &OCDictionary::Change, &OCDictionary::Contains,
                 &OCDictionary::GetParamNameList, &OCDictionary::GetObject, &OCDictionary::GetInt,
                 &OCDictionary::GetLong, &OCDictionary::GetFloat, &OCDictionary::GetDouble, &OCDictionary::GetBool>()
        .Method<&GetString>("GetString")
        .Defaults<&OCDictionary::GetInt>({0})
        .Defaults<&OCDictionary::GetLong>({0})
        .Defaults<&OCDictionary::GetFloat>({0})
        .Defaults<&OCDictionary::GetDouble>({0})
        .Defaults<&OCDictionary::GetBool>({false});
}
