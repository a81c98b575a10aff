/*
 * Splits the memory of a type into a fixed size and a list of fields whose content differs from
 * value to value. Each Get starts a TypeData, and Add and AddFields then call each other down
 * through nested classes, lengthening the dotted name and summing the offsets on the way.
 */
#include "client/console/TypeData.h"

namespace Quillmark::Framework
{
using namespace Engine;

TypeData TypeData::Get(const Engine::Type &aType)
{
    TypeData data{aType.Size, {}};
    data.Add(aType, "", 0);
    return data;
}

TypeData TypeData::Get(const Class &aClass)
{
    TypeData data{aClass.Size, {}};
    data.AddFields(aClass, "", 0);
    return data;
}

TypeData TypeData::GetStatic(const Class &aClass)
{
    TypeData data;
    for (const Member &member : aClass.Members)
        if (member.Kind == EMember::STATIC_FIELD)
        {
            data.Size += member.Type->Size;
            // There is no object to count from, so the static field's address serves as the
            // starting offset.
            data.Add(*member.Type, "." + std::string(member.Name), reinterpret_cast<size_t>(member.Address));
        }
    return data;
}

void TypeData::Add(const Engine::Type &aType, const std::string &aName, size_t aOffset)
{
    switch (aType.Kind)
    {
    case EKind::CLASS: return AddFields(*aType.Element, aName, aOffset);
    case EKind::TEXT:
    case EKind::BYTES:
    case EKind::LIST:
    case EKind::MAP: Size -= aType.Size; break; // such values tell all of their memory themselves
    case EKind::VALUE:
    case EKind::REF:
    case EKind::SHARED: break;
    default: return;
    }
    DynamicSizedFields.push_back({aName, aOffset, &aType});
}

void TypeData::AddFields(const Class &aClass, const std::string &aName, size_t aOffset)
{
    // Fields of the base come first and use the same offset, since the base lies within the same
    // object.
    if (aClass.Base) AddFields(*aClass.Base, aName, aOffset);
    for (const Member &member : aClass.Members)
        if (member.Kind == EMember::FIELD && member.Stored)
            Add(*member.Type, aName + "." + std::string(member.Name), aOffset + member.Offset);
}

int64_t TypeData::Text(size_t aLength, int64_t aPointer, int64_t aLetter)
{
    // With 8-byte pointers, 5 letters of 1 byte take 24 + 6 = 30, rounded up to 32.
    const int64_t size = 3 * aPointer + aLetter * int64_t(aLength + 1);
    return (size + aPointer - 1) / aPointer * aPointer;
}
}
