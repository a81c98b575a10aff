#pragma once

#include "engine/core/TypeOf.h"

#include <memory>

struct lua_State;

namespace Engine
{
struct LuaLink;

/// Keeps a Lua value alive for the host, which needn't know what it is. It may be dropped on any thread, and after its
/// environment is closed.
class LuaReference
{
public:
    /// Takes the value at the top of the stack.
    explicit LuaReference(lua_State *aState);
    ~LuaReference();
    LuaReference(const LuaReference &) = delete;

    bool IsOpen() const;
    /// Puts the value on the stack and gives the state whose stack it is. Only while open.
    lua_State *Push() const;
    /// Puts the value, or nil if it belongs to another environment.
    void PushTo(lua_State *aState) const;

    /// They refer to the same value.
    bool operator==(const LuaReference &aOther) const { return mLink == aOther.mLink && mIdentity == aOther.mIdentity; }
    /// The same for all references to one value.
    const void *Identity() const { return mIdentity; }

private:
    std::shared_ptr<LuaLink> mLink;
    const void *mIdentity;
    int mNumber;
};

template <>
inline constexpr bool IS_VALUE<LuaReference> = true;
}
