#pragma once

#include "client/core/IForgetful.h"
#include "engine/lua/LuaTable.h"
#include "engine/scene/IReused.h"
#include "engine/scene/SceneObject.h"

#include <map>

namespace Quillmark::UI
{
/// An item of a list that can look in several ways, and shows one of them at a time.
class ItemNode : public Engine::Component, public IForgetful, public Engine::IReused
{
public:
    std::vector<Engine::Ref<Engine::SceneObject>> mItemTemplates;
    /// What was made so far, by the numbers of the templates.
    std::map<int32_t, Engine::Ref<Engine::SceneObject>> mCache;

    /// Shows the template of that number, from 0, and gives its widgets.
    Engine::LuaTable CreateItemByIndex(int32_t aIndex);
    void ForgetListeners() override;
    void OnReused() override;

private:
    template <class F>
    void EachPart(const F &aCall) const;
};
}
