#pragma once

#include "client/ui/backdrops/HeldPointer.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Masks.h"

/// Lets players drag the city behind the pages up and down, where the screen is too low for all of it. Taps go through
/// to what lies behind; only a drag stops at it.
class MainCityDrag : public Engine::Component, public Engine::IPointerFilter
{
public:
    /// The one of this scene, or none.
    static MainCityDrag *Current();

    /// The city.
    Engine::Ref<Engine::RectTransform> layer1;
    /// Units that it moves by for each pixel.
    float layer1Speed = 1;
    /// Of its anchored position, upwards.
    float minLimit = 0, maxLimit = 0;
    // These stay where they are.
    Engine::Ref<Engine::RectTransform> layer2, layer3;
    float layer2Speed = 0, layer3Speed = 0;

    /// Puts the city there, also beyond its limits; -1 brings it back within them.
    void SetDragPosition(float aPos);
    /// A pointer is held elsewhere than where it was pressed.
    bool IsDragging() const { return !mIsStill && mPointer.IsDragging(); }

    bool LetsThrough(const Engine::Vector2 &, const Engine::Camera *) const override { return IsDragging(); }
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override { mPointer.LetGo(); }

private:
    Quillmark::UI::HeldPointer mPointer;
    bool mIsStill = false; // the city stays where it is until the pointer lets go
};
