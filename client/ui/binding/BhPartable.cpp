#include "client/ui/binding/BhPartable.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::UI
{
Component *BhPartable::GetObjByTypeName(const SceneObject &aObject, std::string_view aTypeName)
{
    if (aTypeName == "Text" || aTypeName == "SdfLabel") aTypeName = "Label";
    else if (aTypeName == "VerticalLayoutGroup") aTypeName = "VerticalGroup";
    const auto isWanted = [aTypeName](const Component *aOne)
    {
        const Class *type = &aOne->Type();
        while (type && type->ShortName() != aTypeName) type = type->Base;
        return type != nullptr;
    };
    const auto found = std::ranges::find_if(aObject.Components(), isWanted);
    return found == aObject.Components().end() ? nullptr : *found;
}
}
