/*
 * Collects guide components through a class looked up by name, each keyed by the text its
 * GetLuaTableKey returns; an unknown class gives an empty table.
 */
#include "client/ui/pages/Guides.h"

#include "client/lua/LuaGlobalState.h"
#include "engine/core/Call.h"

using namespace Engine;

namespace Quillmark::UI
{
LuaTable GuidesBelow(const SceneObject &aObject)
{
    LuaTable table = Framework::LuaIntegration::LuaGlobalState::NewTable();
    const Class *type = Class::Named("Guide");
    if (!type) return table;
    for (Component *guide : aObject.GetAllBelow(*type, true))
        table.Set(CallByName(*guide, "GetLuaTableKey").ToText(), Ref<Object>(guide));
    return table;
}
}
