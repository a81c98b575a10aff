#pragma once

#include "engine/lua/Box.h"

/// Callbacks that the host keeps, as scripts see them.
namespace Engine
{
/// Puts a box for a callback as it is now, whatever is written there later: who does that may still call the one
/// before. Lua sees the functions that the box refers to, and so collects a page that keeps a callback which calls the
/// page.
PartBox &PushCallback(lua_State *aState, const Type &aType, const void *aCallback, int aOwner = 0);
/// Copies what the box there stands for. False, with nothing changed, if it is none of that type.
bool ReadCallback(lua_State *aState, int aIndex, const Type &aType, void *aTarget);

/// Adds to the metatable on top what scripts do with callbacks: call and compare them, add and remove functions.
void FillCallbackMeta(lua_State *aState);
}
