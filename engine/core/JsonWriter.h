#pragma once

#include "engine/core/Json.h"

namespace Engine
{
/// Writes described things as JSON from which `JsonReader` makes the same again: records as objects with all that can
/// be set, enumerations as names. Throws `JsonError` for what JSON can't hold.
class JsonWriter
{
public:
    /// Gives the text that stands for an object.
    using Namer = std::function<std::string(const Object &aObject)>;
    /// Without a namer, things that refer to objects can't be written.
    explicit JsonWriter(Namer aNamer = {}) : mNamer(std::move(aNamer)) {}

    Json Write(const Type &aType, const void *aSource) const;

private:
    Json WriteAny(const Type &aType, const void *aSource, int aDepth) const;
    Json WriteValue(const Value &aValue, int aDepth) const;
    Json WriteList(const Type &aType, const void *aList, int aDepth) const;
    Json WriteMap(const Type &aType, const void *aMap, int aDepth) const;
    Json WriteRecord(const Class &aType, const void *aRecord, int aDepth) const;

    Namer mNamer;
};
}
