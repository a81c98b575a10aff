#include "engine/render/SpriteRenderer.h"

#include "engine/core/Describe.h"
#include "engine/scene/Transform.h"

namespace Engine
{
static const auto description =
    Describe<SpriteRenderer, Drawable>("Engine.SpriteRenderer")
        .Members<&SpriteRenderer::Texture, &SpriteRenderer::Color, &SpriteRenderer::FlipX, &SpriteRenderer::FlipY,
                 &SpriteRenderer::Order, &SpriteRenderer::PixelsPerUnit>();

static std::vector<SpriteRenderer *> active;

const std::vector<SpriteRenderer *> &SpriteRenderer::Active() { return active; }

Bounds SpriteRenderer::Bounds() const
{
    const Engine::Texture *texture = Texture.Get();
    const Vector2 half = texture ? HalfSize(*texture) : Vector2(0);
    return Engine::Bounds{{}, {half, 0}}.Through(Transform().ToWorld());
}

void SpriteRenderer::OnEnable()
{
    mPlace = active.size();
    active.push_back(this);
}

void SpriteRenderer::OnDisable()
{
    active[mPlace] = active.back();
    active[mPlace]->mPlace = mPlace;
    active.pop_back();
}
}
