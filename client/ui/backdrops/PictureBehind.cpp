/*
 * Makes a texture of the screen's size and fills it a single time, during an upload, with what the
 * renderer has drawn so far.
 */
#include "client/ui/backdrops/PictureBehind.h"

#include "engine/core/Describe.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"

using namespace Engine;

static const auto description = Describe<PictureBehind, RenderTexture>("PictureBehind");

PictureBehind::PictureBehind()
    : RenderTexture("what lies behind", {.Width = Screen::Width(), .Height = Screen::Height(), .HasDepth = false})
{
}

void PictureBehind::Upload()
{
    RenderTexture::Upload();
    Renderer *renderer = Renderer::Current();
    // Without a renderer the flag stays unset, so a later upload can still take the picture.
    if (renderer && !std::exchange(mIsTaken, true)) renderer->CopyTo(*this);
}
