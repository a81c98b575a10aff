#pragma once

#include "client/ui/binding/LuaPart.h"

namespace Quillmark::UI
{
/// Fills a parent with copies of a template, numbered from 1, and has a script fill in each. Copies of earlier fills
/// serve again.
class CreateLuaPartHelper
{
public:
    using Fill = Engine::Delegate<void(int32_t aIndex, const Engine::LuaTable &aWidgets, LuaPart *aPart)>;

    static void CreatePart(Engine::SceneObject *aTemplate, Engine::Transform *aParent, int32_t aTotalNum,
                           const Fill &aFunction);
    /// One more copy, without a number. Gives its widgets.
    static Engine::LuaTable CreateTempLuaPart(Engine::SceneObject *aTemplate, Engine::Transform *aParent);

private:
    static Engine::SceneObject &Copy(const Engine::SceneObject &aTemplate, Engine::Transform &aParent);
};
}
