#pragma once

#include "engine/ui/RawImage.h"

/// Stretches a picture that fills a screen of 1080 x 2340 pixels to larger ones.
class ScreenAdaptation : public Engine::Component
{
public:
    Engine::Ref<Engine::RawImage> rm;
    /// Its size before it was stretched.
    Engine::Vector2 mDesigned{};

    void OnCreate() override;
    void OnEnable() override;

private:
    int32_t mDanger = 0; // what the system covers above and below, in pixels
};
