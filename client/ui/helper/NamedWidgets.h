#pragma once

#include "engine/lua/LuaTable.h"
#include "engine/scene/SceneObject.h"

namespace Quillmark::UI
{
/// Hands scripts the widgets of an object, in a table of theirs: by the names in its `LuaPart`, or else by a list of
/// three fields for each: its name for the script, the class that is wanted, and where it is. What isn't there is
/// logged and left out.
class NamedWidgets
{
public:
    using SceneObject = Engine::SceneObject;
    using LuaTable = Engine::LuaTable;

    /// False, with nothing done, if the object has no `LuaPart`.
    static bool RegisterWidgetsInPart(const SceneObject &aParent, const LuaTable &aTarget);
    /// Where: the name of an object, the parent's own or one anywhere below.
    static void RegisterProperties(SceneObject &aParent, LuaTable aTarget, const LuaTable &aProperties);
    /// Where: a path such as "Top/Title".
    static void RegisterPropertiesByFullPath(SceneObject &aParent, LuaTable aTarget, const LuaTable &aProperties);

    /// The first of that name, depth first: itself, or one below.
    static SceneObject *FindObject(const Engine::Transform &aTransform, std::string_view aName);
};
}
