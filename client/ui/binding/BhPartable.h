#pragma once

#include "engine/scene/SceneObject.h"

namespace Quillmark::UI
{
/// The names by which screens call the kinds of their widgets: those of their classes, and a few older ones.
class BhPartable
{
public:
    /// The first widget of that kind on the object; none if it has none.
    static Engine::Component *GetObjByTypeName(const Engine::SceneObject &aObject, std::string_view aTypeName);
};
}
