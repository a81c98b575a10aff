#pragma once

#include "engine/core/Type.h"

#include <string>
#include <vector>

namespace Quillmark::Framework
{
/// What values of a type take in memory, in bytes.
struct TypeData
{
    struct Field
    {
        std::string Name; // ".Range.From" for a field of the record in the field `Range`
        size_t Offset;    // of a static field, its address
        const Engine::Type *Type;
    };

    /// What a value takes by itself, without what the fields below add.
    int64_t Size = 0;
    /// Those to be looked at in each value: texts, lists, and what refers to other things.
    std::vector<Field> DynamicSizedFields;

    /// Of a value of that type; of an object or a record; of a class's own static fields.
    static TypeData Get(const Engine::Type &aType);
    static TypeData Get(const Engine::Class &aClass);
    static TypeData GetStatic(const Engine::Class &aClass);

    /// A text in whole, on a machine with pointers and letters of those sizes.
    static int64_t Text(size_t aLength, int64_t aPointer = sizeof(void *), int64_t aLetter = 1);
    static int64_t List(size_t aCount, int64_t aItem, int64_t aPointer = sizeof(void *))
    {
        return 3 * aPointer + int64_t(aCount) * aItem;
    }

private:
    void Add(const Engine::Type &aType, const std::string &aName, size_t aOffset);
    void AddFields(const Engine::Class &aClass, const std::string &aName, size_t aOffset);
};
}
