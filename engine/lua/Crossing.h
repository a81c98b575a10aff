#pragma once

#include "engine/core/TypeOf.h"

#include <lua.hpp>

/// How values cross between the host and Lua.
namespace Engine
{
/// Puts a copy of the value on Lua's stack: objects as themselves, lists and maps as tables.
void Push(lua_State *aState, const Type &aType, const void *aValue);
void Push(lua_State *aState, const Value &aValue);

/// How well Lua's value goes into that type: a choice between overloads goes by the sum.
enum class EFit : uint8_t
{
    NOT,
    CONVERTED,
    EXACT,
};
EFit Fit(lua_State *aState, int aIndex, const Type &aType);

/// Writes Lua's value over one of that type. False, with nothing changed, if it doesn't fit.
bool Read(lua_State *aState, int aIndex, const Type &aType, void *aTarget);
Value ReadValue(lua_State *aState, int aIndex);

/// What a type wants and what a script gave, in words: "a number", "a Quillmark.UI.RedDot".
std::string Wanted(const Type &aType);
std::string Found(lua_State *aState, int aIndex);
}
