#pragma once

#include "client/ui/binding/LuaPart.h"

#include <map>

namespace Quillmark::UI
{
/// An item of a list that can look in several ways, and shows one of them at a time.
class ItemNode : public Engine::Component, public IPartHolder
{
public:
    std::vector<Engine::Ref<Engine::SceneObject>> mItemTemplates;
    /// What was made so far, by the numbers of the templates.
    std::map<int32_t, Engine::Ref<Engine::SceneObject>> mCache;

    /// Shows the template of that number, from 0, and gives its widgets.
    Engine::LuaTable CreateItemByIndex(int32_t aIndex);
    std::vector<const LuaPart *> Parts() const override;
};
}
