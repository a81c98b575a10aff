/*
 * Moves a map in two stages. While a pointer is held, its movement is added to a target place that
 * is kept within the limits; each frame then brings the layer part of the way to that target, also
 * after the pointer has let go. The target starts from the layer's own place.
 */
#include "client/ui/backdrops/GuildWarMapDrag.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/ui/EventSystem.h"

#include <cmath>

using namespace Engine;

static const auto description =
    Describe<GuildWarMapDrag, Component>("GuildWarMapDrag")
        .Members<&GuildWarMapDrag::layer, &GuildWarMapDrag::layerSpeed, &GuildWarMapDrag::XminLimit,
                 &GuildWarMapDrag::XmaxLimit, &GuildWarMapDrag::YminLimit, &GuildWarMapDrag::YmaxLimit,
                 &GuildWarMapDrag::SetDragPosition>();

// The lower limit is applied last, so it wins if the two are ever the wrong way round.
Vector2 GuildWarMapDrag::WithinLimits(const Vector2 &aPosition) const
{
    return {std::max(XminLimit, std::min(aPosition.x, XmaxLimit)),
            std::max(YminLimit, std::min(aPosition.y, YmaxLimit))};
}

void GuildWarMapDrag::OnStart()
{
    if (!layer) return;
    mTarget = WithinLimits(layer->AnchoredPosition());
    layer->SetAnchoredPosition(mTarget);
}

void GuildWarMapDrag::SetDragPosition() { mTarget = WithinLimits(mTarget + layerSpeed * mPointer.Move()); }

void GuildWarMapDrag::OnUpdate()
{
    if (mPointer.Follow(*this, layer.Get())) SetDragPosition();
    EventSystem *events = mPointer.WentDown() ? EventSystem::Current() : nullptr;
    if (events) events->LoosenPress(mPointer.Pointer()); // who drags the map by a castle doesn't press that
    if (!layer) return;
    const Vector2 left = layer->AnchoredPosition() - mTarget;
    constexpr float THERE = 1e-10f;
    // This compares the squared distance: the map rests once it is within 0.00001 units.
    if (glm::dot(left, left) < THERE) return;
    // A fifth of the way is left after each physics step, however many frames that takes.
    const float part = std::pow(0.2f, Time::UnscaledDelta() / Time::FixedStep);
    // For example, 100 units off, a frame of half a physics step leaves about 45, and a second one
    // 20.
    layer->SetAnchoredPosition(mTarget + left * part);
}
