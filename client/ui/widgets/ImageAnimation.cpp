/*
 * Counts calls of Step, from enabling as well as from updates, and changes the sprite once enough
 * have passed. The counters outlive a disabling.
 */
#include "client/ui/widgets/ImageAnimation.h"

#include "engine/core/Describe.h"

using namespace Engine;

static const auto description = Describe<ImageAnimation, Component>("ImageAnimation")
                                    .Members<&ImageAnimation::sprites, &ImageAnimation::spritePerFrame,
                                             &ImageAnimation::loop, &ImageAnimation::destroyOnEnd>();

void ImageAnimation::Step()
{
    if (loop && mNext >= sprites.size()) mNext = 0;
    if (mNext >= sprites.size()) return; // it has come to its end, or there are no sprites
    // The first sprite waits its turn too: with 6 frames, the sixth call shows it.
    if (++mFrames < spritePerFrame) return;
    mFrames = 0;
    if (auto *image = Owner().Get<Image>()) image->SetSprite(sprites[mNext].Get());
    if (++mNext == sprites.size() && destroyOnEnd) Destroy(&Owner());
}
