#pragma once

#include "engine/core/Type.h"

#include <string>

namespace Quillmark::Framework::Config
{
/// The texts of values in files: of those that tables hold, and also of true and false, of all numbers and
/// enumerations, and of arrays and rows of these.
class TypedText
{
public:
    /// Writes it where one of that type lies. Throws `BadText`.
    static void Read(std::string_view aText, const Engine::Type &aType, void *aPlace);
    /// What `Read` makes the very same of, or says what else it is.
    static void Append(std::string &aText, const Engine::Type &aType, const void *aValue);

    /// 0 for one value, 1 for an array, 2 for rows.
    static int32_t DimensionOf(const Engine::Type &aType);
    /// The type's name for messages to people.
    static std::string NameOf(const Engine::Type &aType);
};
}
