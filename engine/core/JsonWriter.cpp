/*
 * Turns a value in memory into JSON, led by the description of its type. WriteAny is the hub: it
 * picks a way by the kind of type, and lists, maps, records and boxed values come back to it for
 * their parts, one level deeper each time. Single values end in WriteValue. Kinds that only code
 * can set are refused, but passed over as members of a record.
 */
#include "engine/core/JsonWriter.h"

#include "engine/core/Call.h"
#include "engine/core/TypeOf.h"

#include <cmath>
#include <nlohmann/json.hpp>

namespace Engine
{
namespace
{
constexpr int DEEPEST = 100; // a record that holds itself would never end

bool IsCode(const Type &aType)
{
    return aType.Kind == EKind::NONE || aType.Kind == EKind::DELEGATE || aType.Kind == EKind::FUNCTION;
}

std::string NameIn(const Type &aEnumeration, const void *aSource)
{
    // The first constant with this number gives the name. A number without a constant of its own,
    // such as 3 where there are only 1 and 2, throws.
    const int64_t number = Value::From(aEnumeration, aSource).ToInt64();
    for (const Member &member : aEnumeration.Element->Members)
        if (member.Kind == EMember::CONSTANT && member.Number == number) return std::string(member.Name);
    throw JsonError(std::to_string(number) + " is no " + std::string(aEnumeration.Element->Label()));
}
}

Json JsonWriter::Write(const Type &aType, const void *aSource) const { return WriteAny(aType, aSource, 0); }

Json JsonWriter::WriteAny(const Type &aType, const void *aSource, int aDepth) const
{
    // Depth 100 still passes, 101 throws.
    if (aDepth > DEEPEST) throw JsonError("holds itself");
    if (IsCode(aType)) throw JsonError("can only be set by code");
    switch (aType.Kind)
    {
    case EKind::ENUM: return NameIn(aType, aSource);
    // Read as unsigned, so that numbers beyond the range of int64_t stay whole.
    case EKind::UINT64: return *static_cast<const uint64_t *>(aSource);
    case EKind::LIST: return WriteList(aType, aSource, aDepth);
    case EKind::MAP: return WriteMap(aType, aSource, aDepth);
    case EKind::CLASS: return WriteRecord(*aType.Element, aSource, aDepth);
    default: return WriteValue(Value::From(aType, aSource), aDepth);
    }
}

Json JsonWriter::WriteValue(const Value &aValue, int aDepth) const
{
    if (aValue.IsNone()) return nullptr;
    if (const auto *truth = aValue.If<bool>()) return *truth;
    if (aValue.If<int32_t>() || aValue.If<int64_t>()) return aValue.ToInt64();
    if (aValue.If<float>() || aValue.If<double>())
    {
        if (!std::isfinite(aValue.ToDouble())) throw JsonError("JSON has no number " + aValue.ToText());
        return Value(aValue.ToText()).ToDouble(); // 0.1f as 0.1, not as 0.10000000149011612
    }
    // An object is not written out: the namer's text stands for it, and its members are not
    // visited.
    if (const auto *object = aValue.If<Ref<Object>>())
    {
        if (!mNamer) throw JsonError((*object)->ToText() + " is no data");
        return mNamer(**object);
    }
    const auto *boxed = aValue.If<Boxed>();
    if (!boxed) return aValue.ToText();
    if (!boxed->Type->Self) throw JsonError("can only be set by code");
    // A box counts as a level of its own, so boxes that hold each other run into DEEPEST too.
    return WriteAny(*boxed->Type->Self, boxed->Data.get(), aDepth + 1);
}

Json JsonWriter::WriteList(const Type &aType, const void *aList, int aDepth) const
{
    const auto &list = *static_cast<const ListOperations *>(aType.Operations);
    Json json = Json::array();
    for (size_t i = 0; i < list.Count(aList); ++i)
        ReadAt("[" + std::to_string(i) + "]",
               [&] { json.push_back(WriteAny(*aType.Item, list.At(const_cast<void *>(aList), i), aDepth + 1)); });
    return json;
}

Json JsonWriter::WriteMap(const Type &aType, const void *aMap, int aDepth) const
{
    const auto &map = *static_cast<const MapOperations *>(aType.Operations);
    Json json = Json::object();
    void *item = nullptr;
    // Next starts from a null key, gives the key after the one it gets and null at the end; item
    // is set along with the key.
    for (const void *key = map.Next(aMap, nullptr, &item); key; key = map.Next(aMap, key, &item))
    {
        const std::string name =
            aType.Key->Kind == EKind::ENUM ? NameIn(*aType.Key, key) : Value::From(*aType.Key, key).ToText();
        ReadAt(name, [&] { json[name] = WriteAny(*aType.Item, item, aDepth + 1); });
    }
    return json;
}

Json JsonWriter::WriteRecord(const Class &aType, const void *aRecord, int aDepth) const
{
    if (!aType.IsDescribed()) throw JsonError(std::string(aType.Label()) + " has no description");
    // The base comes first, at the same depth and address, for it is part of the same record. A
    // member of the same name here then replaces the base's value.
    Json json = aType.Base ? WriteRecord(*aType.Base, aRecord, aDepth) : Json::object();
    void *record = const_cast<void *>(aRecord);
    for (const Member &member : aType.Members)
    {
        const bool isField = member.Kind == EMember::FIELD, isProperty = member.Kind == EMember::PROPERTY;
        // Code-only members are skipped here, since WriteAny would throw for them and the whole
        // record would fail.
        if ((!isField && !isProperty) || !member.CanWrite() || !member.Stored || IsCode(*member.Type)) continue;
        const std::string name(member.Name);
        const auto write = [&](const Type &aKind, const void *aSource)
        { ReadAt(name, [&] { json[name] = WriteAny(aKind, aSource, aDepth + 1); }); };
        if (isField) write(*member.Type, static_cast<std::byte *>(record) + member.Offset);
        else
        {
            // The property's first function gives the value; result has to stay in scope while
            // write reads through its pointer.
            const Result result(member.Functions[0], record, nullptr);
            write(result.Type(), result.Get());
        }
    }
    return json;
}
}
