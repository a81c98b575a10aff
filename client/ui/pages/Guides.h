#pragma once

#include "engine/lua/LuaTable.h"
#include "engine/scene/SceneObject.h"

namespace Quillmark::UI
{
/// The targets of the tutorial on and below the object, inactive ones too, by their keys.
Engine::LuaTable GuidesBelow(const Engine::SceneObject &aObject);
}
