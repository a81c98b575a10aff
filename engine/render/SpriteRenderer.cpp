#include "engine/render/SpriteRenderer.h"

#include "engine/core/Describe.h"
#include "engine/scene/Transform.h"

namespace Engine
{
static const auto description = Describe<SpriteRenderer, Drawable>("Engine.SpriteRenderer")
                                    .Members<&SpriteRenderer::Sprite, &SpriteRenderer::Color, &SpriteRenderer::FlipX,
                                             &SpriteRenderer::FlipY, &SpriteRenderer::Order>();

static std::vector<SpriteRenderer *> active;

const std::vector<SpriteRenderer *> &SpriteRenderer::Active() { return active; }

Bounds SpriteRenderer::Bounds() const
{
    const Engine::Sprite *sprite = Sprite.Get();
    const Engine::Bounds bounds =
        sprite ? Engine::Bounds{{Middle(*sprite), 0}, {sprite->Size() * 0.5f, 0}} : Engine::Bounds();
    return bounds.Through(Transform().ToWorld());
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
