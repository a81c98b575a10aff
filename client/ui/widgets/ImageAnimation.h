#pragma once

#include "engine/ui/Image.h"

/// Flips the picture on its object through some sprites. Where it is switched off, it goes on later from there.
class ImageAnimation : public Engine::Component
{
public:
    std::vector<Engine::Ref<Engine::Sprite>> sprites;
    /// How many frames each of them stays.
    int32_t spritePerFrame = 6;
    bool loop = true;
    /// Its object ends with the last one, also where it would begin again.
    bool destroyOnEnd = false;

    void OnEnable() override { Step(); }
    void OnUpdate() override { Step(); }

private:
    void Step();

    size_t mNext = 0;
    int32_t mFrames = 0; // since the last change
};
