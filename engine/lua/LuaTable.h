#pragma once

#include "engine/lua/LuaFunction.h"

#include <string_view>

namespace Engine
{
/// A table of a script, held by the host. Copies mean the same table. Reading one whose environment is closed finds
/// nothing, writing does nothing.
class LuaTable
{
public:
    LuaTable() = default;
    explicit LuaTable(std::shared_ptr<const LuaReference> aReference) : mReference(std::move(aReference)) {}

    explicit operator bool() const { return mReference && mReference->IsOpen(); }
    friend bool operator==(const LuaTable &aLeft, const LuaTable &aRight);

    /// What stands under the key as a T; a neutral value if there is nothing, or nothing that fits. A text key may be a
    /// path: "Meta.Get" is Get in the table Meta.
    template <class T>
    T Get(const Value &aKey) const
    {
        T value{};
        Read(aKey, TypeOf<T>(), &value);
        return value;
    }
    bool Has(const Value &aKey) const;

    /// Along a path, missing tables are made.
    template <class T>
    void Set(const Value &aKey, const T &aValue)
    {
        Write(aKey, TypeOf<T>(), &aValue);
    }
    void Set(const Value &aKey, const char *aText) { Set(aKey, std::string_view(aText)); }

    /// Writes all that stands in it to another one too.
    void CopyTo(const LuaTable &aOther) const;

    /// As `#table`.
    int64_t Length() const;

    /// False, with nothing changed, if there is nothing that fits.
    bool Read(const Value &aKey, const Type &aType, void *aTarget) const;
    void Write(const Value &aKey, const Type &aType, const void *aSource);

    const std::shared_ptr<const LuaReference> &Reference() const { return mReference; }

private:
    std::shared_ptr<const LuaReference> mReference;
};

template <>
inline constexpr bool IS_VALUE<LuaTable> = true;
}
