#pragma once

#include "engine/core/Files.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/text/Font.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Image.h"
#include "tests/engine/render/Stage.h"

/// A stage with a canvas over it whose units are pixels, and fingers and a mouse that touch it.
class Desk : public Stage
{
protected:
    Desk();

    /// Copies an object template to the canvas.
    Engine::SceneObject *Add(const std::string &aJson);
    /// Something with its lower left corner and its size, on the canvas or in another rect.
    template <class T>
    T *AddPart(Engine::Vector2 aPosition, Engine::Vector2 aSize, Engine::Transform *aParent = nullptr)
    {
        return PlaceNew(aPosition, aSize, aParent).template Add<T>();
    }
    /// The same with a picture of one colour.
    Engine::Image *AddImage(Engine::Vector2 aPosition, Engine::Vector2 aSize, Engine::Color aColor,
                            Engine::Transform *aParent = nullptr);

    /// What the pointer does counts from the next frame on, which these run.
    void Press(Engine::Vector2 aPoint, int32_t aPointer = -1)
    {
        Do(Engine::PointerChange::EKind::PRESSED, aPoint, aPointer);
    }
    void MoveTo(Engine::Vector2 aPoint, int32_t aPointer = -1)
    {
        Do(Engine::PointerChange::EKind::MOVED, aPoint, aPointer);
    }
    void Release(Engine::Vector2 aPoint, int32_t aPointer = -1)
    {
        Do(Engine::PointerChange::EKind::RELEASED, aPoint, aPointer);
    }
    void Click(Engine::Vector2 aPoint);

    Engine::Canvas *mCanvas;

private:
    Engine::SceneObject &PlaceNew(Engine::Vector2 aPosition, Engine::Vector2 aSize, Engine::Transform *aParent);
    void Do(Engine::PointerChange::EKind aKind, Engine::Vector2 aPoint, int32_t aPointer);
};
