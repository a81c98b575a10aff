#pragma once

#include "engine/scene/SceneObject.h"

namespace Quillmark::UI
{
/// The names by which screens call the kinds of their widgets. All that have none here go by their class.
class BhPartable
{
public:
    /// The widget of that kind on the object; none if it has none.
    static Engine::Component *GetObjByTypeName(const Engine::SceneObject &aObject, std::string_view aTypeName);
    /// Of all widgets on the object: ", QuillButton, Text".
    static std::string GetTypeNames(const Engine::SceneObject &aObject);
    static const Engine::Class *GetTypeByName(std::string_view aTypeName);
    /// Whether its listeners must go before it is used again.
    static bool IsTypeNeedClear(std::string_view aTypeName);
};
}
