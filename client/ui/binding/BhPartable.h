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

    // For a game's native code; the client itself doesn't ask.
    /// None for what has no class of its own to ask for.
    static const Engine::Class *GetTypeByName(std::string_view aTypeName);
    static bool IsTypeNeedClear(std::string_view aTypeName);
};
}
