#pragma once

#include "engine/scene/Component.h"

/// Lets pointers through to what is below, wherever one can see through the picture on its object.
class ImageAlphaHit : public Engine::Component
{
public:
    void OnEnable() override { SetLeastAlpha(0.01f); }
    void OnDestroy() override { SetLeastAlpha(0); }

private:
    void SetLeastAlpha(float aAlpha) const;
};
