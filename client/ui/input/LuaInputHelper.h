#pragma once

#include "engine/lua/LuaTable.h"

namespace Quillmark::GD::Lua
{
/// Tells scripts of taps, drags and pinches anywhere on the screen.
class LuaInputHelper
{
public:
    /// A table of functions, each under the name of what it wants to hear: "dragBegin", "dragMove", "dragEnd", "zoom",
    /// "clickDown", "clickUp", "click", "freeClickUp", "freeDragBegin", "freeDragMove", "freeDragEnd", "freeClickDown".
    /// They come beside those of earlier tables.
    static void RegisterInput(const Engine::LuaTable &param);
    /// None of them hears anything any more.
    static void Clear();
    static void SetMultiTouchEnabled(bool enable);
};
}
