/*
 * Fills a script's table with widgets. Register first tries RegisterWidgetsInPart; only without a
 * LuaPart does it warn and walk the property list, with FindByName or FindByPath as its search.
 * Both find an object and let WidgetOn pick what is wanted on it; a miss is logged and comes back
 * as null.
 */
#include "client/ui/helper/NamedWidgets.h"

#include "client/core/Log.h"
#include "client/ui/binding/LuaPart.h"

using namespace Engine;
using Quillmark::Framework::Log;

namespace Quillmark::UI
{
namespace
{
struct Property
{
    std::string Name;
    const Class *Type;
    std::string Where;
};

/// The object itself if that is the class that is wanted.
Object *WidgetOn(SceneObject &aObject, const Property &aProperty)
{
    // The exception leaves Register in the middle of its list: entries before this one are already
    // in the table, later ones are not.
    if (!aProperty.Type) throw std::invalid_argument("the property \"" + aProperty.Name + "\" names no class");
    return aProperty.Type->Is(ClassOf<SceneObject>()) ? static_cast<Object *>(&aObject) : aObject.Get(*aProperty.Type);
}

Object *FindByName(SceneObject &aParent, const Property &aProperty)
{
    if (aProperty.Where == "Self") return &aParent;
    SceneObject *object =
        aProperty.Where.empty() ? &aParent : NamedWidgets::FindObject(aParent.Transform(), aProperty.Where);
    Object *widget = object ? WidgetOn(*object, aProperty) : nullptr;
    // The type is named only if the object was found, because WidgetOn has then made sure that
    // there is a class.
    if (!widget)
        Log::Fatal("Can't find Object:" + aProperty.Name +
                   (object ? " Type:" + std::string(aProperty.Type->ShortName()) : "") + " by Name:" + aProperty.Where);
    return widget;
}

Object *FindByPath(SceneObject &aParent, const Property &aProperty)
{
    // Here "Self" is looked for in the name, whereas FindByName looks for it in the place.
    if (aProperty.Name == "Self") return &aParent;
    const Transform *place = aParent.Transform().Find(aProperty.Where);
    Object *widget = place ? WidgetOn(place->Owner(), aProperty) : nullptr;
    const std::string missing = "Can't find Object " + aProperty.Name + " at path " + aProperty.Where;
    if (!place) Log::Fatal(missing);
    else if (!widget) Log::Warn(missing);
    return widget;
}

void Register(SceneObject &aParent, LuaTable &aTarget, const LuaTable &aProperties,
              Object *(*aFind)(SceneObject &, const Property &))
{
    if (NamedWidgets::RegisterWidgetsInPart(aParent, aTarget)) return;
    Log::Warn("use legacy register widgets routine, please check and change! " + aParent.Name());
    const int64_t length = aProperties.Length();
    if (length % 3 != 0) Log::Warn("Each property should have three fields!");
    // Lua counts from 1, so a length of 6 has its entries at 1 and 4. A length of 7 stops there as
    // well.
    for (int64_t i = 1; i < length; i += 3)
    {
        const Property property{aProperties.Get<std::string>(i), aProperties.Get<const Class *>(i + 1),
                                aProperties.Get<std::string>(i + 2)};
        // Of two entries with the same name the later one that is found wins.
        if (Object *widget = aFind(aParent, property)) aTarget.Set(property.Name, widget);
    }
}
}

bool NamedWidgets::RegisterWidgetsInPart(const SceneObject &aParent, const LuaTable &aTarget)
{
    auto *part = aParent.Get<LuaPart>();
    // A part settles the matter even if its table is empty, as Register then doesn't read the
    // list.
    if (part) part->GetLuaTableParts().CopyTo(aTarget);
    return part;
}

void NamedWidgets::RegisterProperties(SceneObject &aParent, LuaTable aTarget, const LuaTable &aProperties)
{
    Register(aParent, aTarget, aProperties, FindByName);
}

void NamedWidgets::RegisterPropertiesByFullPath(SceneObject &aParent, LuaTable aTarget, const LuaTable &aProperties)
{
    Register(aParent, aTarget, aProperties, FindByPath);
}

// A match deep below an earlier child comes before a later child that has the name itself, so
// equal names depend on the order of the children.
SceneObject *NamedWidgets::FindObject(const Transform &aTransform, std::string_view aName)
{
    if (aTransform.Name() == aName) return &aTransform.Owner();
    for (const Transform *child : aTransform.Children())
        if (SceneObject *found = FindObject(*child, aName)) return found;
    return nullptr;
}
}
