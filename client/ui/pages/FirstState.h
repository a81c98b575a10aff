#pragma once

#include "engine/scene/SceneObject.h"

namespace Quillmark::UI
{
/// What scene objects are like at one moment: their places and components, as far as their descriptions list that, and
/// what is right below them.
class FirstState
{
public:
    void Remember(Engine::SceneObject &aObject);
    /// Makes all so again. Components and objects that have come since then end.
    void Restore() const;

private:
    struct Field
    {
        Engine::Ref<Engine::Object> Of;
        const Engine::Member *Member;
        Engine::Value Content;
    };

    void Take(Engine::Object &aThing, const Engine::Class &aType);

    std::vector<Engine::Ref<Engine::SceneObject>> mObjects, mChildren;
    std::vector<Field> mFields;
};
}
