#pragma once

#include "client/ui/backdrops/HeldPointer.h"
#include "engine/scene/RectTransform.h"

/// Lets players drag a map that is larger than the screen. It follows smoothly, and glides on when they let go.
class GuildWarMapDrag : public Engine::Component
{
public:
    /// The map.
    Engine::Ref<Engine::RectTransform> layer;
    /// Units that it moves by for each pixel.
    float layerSpeed = 1;
    // Of its anchored position.
    float XminLimit = 0, XmaxLimit = 0, YminLimit = 0, YmaxLimit = 0;

    /// Leads the map on by what the pointer has moved in this frame.
    void SetDragPosition();

    void OnStart() override;
    void OnUpdate() override;
    void OnDisable() override { mPointer.LetGo(); }

private:
    Engine::Vector2 WithinLimits(const Engine::Vector2 &aPosition) const;

    Quillmark::UI::HeldPointer mPointer;
    Engine::Vector2 mTarget{};
};
