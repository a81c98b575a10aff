#pragma once

#include "engine/core/TypeOf.h"

#include <lua.hpp>

/// How values cross between the host and Lua.
namespace Engine
{
/// Puts a copy of the value on Lua's stack: objects as themselves, lists and maps as tables.
void Push(lua_State *aState, const Type &aType, const void *aValue);
void Push(lua_State *aState, const Value &aValue);
/// How many of the host's objects and records Lua's values stand for. To count them takes a while.
size_t CountHeld(lua_State *aState);

/// How well Lua's value goes into that type: a choice between overloads goes by the sum.
enum class EFit : uint8_t
{
    NOT,
    LOOSE,   // nothing as an empty text or list, anything as a boolean
    ANY,     // the type takes all
    SPELLED, // a number as its text
    CUT,     // a number without its fraction
    CONVERTED,
    EXACT,
};
EFit Fit(lua_State *aState, int aIndex, const Type &aType);

/// Writes Lua's value over one of that type. False, with nothing changed, if it doesn't fit.
///
/// Scripts needn't be exact: nothing is an empty text or list, 0 or false; a number is cut to a whole one and serves as
/// a text, written as people do: 0.1, 4, 1000000000000000. Any value serves as a boolean, true as Lua has it; an object
/// that has ended is none. What makes no sense doesn't fit: a table for a text, a number too large, or one that an
/// enumeration doesn't have.
bool Read(lua_State *aState, int aIndex, const Type &aType, void *aTarget);
Value ReadValue(lua_State *aState, int aIndex);

/// What a type wants and what a script gave, in words: "a number", "a Quillmark.UI.RedDot".
std::string Wanted(const Type &aType);
std::string Found(lua_State *aState, int aIndex);
}
