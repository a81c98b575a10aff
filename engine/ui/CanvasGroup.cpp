/*
 * Lets groups decide for everything below them whether controls react, and works out the scale of
 * a canvas from the size of the screen. A group tells its listeners when its answer may have
 * changed, and `AllowInteraction` then finds the answer by climbing the tree. Alpha and the
 * blocking of pointers send no such message, as the canvas compares or reads them on each refresh.
 */
#include "engine/ui/CanvasGroup.h"

#include "engine/core/Describe.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasScaler.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
static const auto description =
    Describe<CanvasGroup, Component>("Engine.CanvasGroup")
        .Members<&CanvasGroup::Alpha, &CanvasGroup::BlocksPointers, &CanvasGroup::IgnoresGroupsAbove>()
        .Property<&CanvasGroup::IsInteractable, &CanvasGroup::SetInteractable>();

static const auto modes = Describe<CanvasScaler::EMode>("Engine.CanvasScaler.EMode")
                              .Members<CanvasScaler::EMode::PIXELS, CanvasScaler::EMode::SCREEN>();
static const auto matches =
    Describe<CanvasScaler::EMatch>("Engine.CanvasScaler.EMatch")
        .Members<CanvasScaler::EMatch::EXPAND, CanvasScaler::EMatch::SHRINK, CanvasScaler::EMatch::WEIGHT>();
static const auto scaler = Describe<CanvasScaler, Component>("Engine.CanvasScaler")
                               .Members<&CanvasScaler::Mode, &CanvasScaler::Factor, &CanvasScaler::Reference,
                                        &CanvasScaler::Turns, &CanvasScaler::Match, &CanvasScaler::Weight>();

void CanvasGroup::SetInteractable(bool aInteractable)
{
    if (std::exchange(mIsInteractable, aInteractable) != aInteractable) TellControls();
}

void CanvasGroup::OnEnable()
{
    // Canvases list only active groups, so coming and going both need a new gathering; `OnDisable`
    // does the same for that reason.
    Canvas::GatherAnew(Owner());
    TellControls();
}

void CanvasGroup::OnDisable() { OnEnable(); }

void CanvasGroup::TellControls() const
{
    Tell<&IGroupListener::OnGroupChanged>(Owner().GetAllBelow(ClassOf<Component>()));
}

bool CanvasGroup::AllowInteraction(const SceneObject &aObject)
{
    // The nearest group is asked first. One that is not interactable settles it even if it ignores
    // those above; one that is interactable and ignores them ends the climb with true.
    for (const Engine::Transform *above = &aObject.Transform(); above; above = above->Parent())
        if (const auto *group = above->Owner().Get<CanvasGroup>(); group && group->Enabled())
        {
            if (!group->mIsInteractable) return false;
            if (group->IgnoresGroupsAbove) return true;
        }
    return true;
}

Vector2 CanvasScaler::ReferenceFor(const Vector2 &aScreen) const
{
    // With a reference of 1920 by 1080 and a screen of 1080 by 1920, the reference becomes 1080 by
    // 1920. A square counts as lying, not standing.
    const bool isTurned = Turns && (Reference.x < Reference.y) != (aScreen.x < aScreen.y);
    return isTurned ? Vector2(Reference.y, Reference.x) : Reference;
}

float CanvasScaler::ScaleFor(const Vector2 &aScreen) const
{
    if (Mode == EMode::PIXELS) return Factor;
    // The lower limit of 1 keeps a reference of zero from dividing by zero. For 800 by 600 on a
    // screen of 1600 by 900 the scales are 2 and 1.5: `EXPAND` gives 1.5, `SHRINK` 2, and a weight
    // of 0.5 about 1.73.
    const Vector2 scale = aScreen / glm::max(ReferenceFor(aScreen), Vector2(1));
    switch (Match)
    {
    case EMatch::EXPAND: return std::min(scale.x, scale.y);
    case EMatch::SHRINK: return std::max(scale.x, scale.y);
    default: return std::pow(scale.x, 1 - Weight) * std::pow(scale.y, Weight);
    }
}
}
