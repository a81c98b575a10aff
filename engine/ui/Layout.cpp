#include "engine/ui/Layout.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/render/FrameCost.h"
#include "engine/scene/Frame.h"

#include <algorithm>

namespace Engine
{
static const auto wishes =
    Describe<Wish>("Engine.Wish").Constructor<>().Members<&Wish::Least, &Wish::Preferred, &Wish::Flexible>();
static const auto part =
    Describe<UIPart, Component>("Engine.UIPart").Derived<&UIPart::Rect>().Members<&UIPart::MarkLayout>();
static const auto description =
    Describe<Layout>("Engine.Layout").Members<&Layout::NeedOf, &Layout::Arrange, &Layout::ArrangeMarked>();

namespace
{
std::vector<Ref<RectTransform>> marked;
const RectTransform *arranging = nullptr; // all below it hears of changes in any case

template <class F>
void ForParts(const RectTransform &aRect, F &&aDo)
{
    for (Component *component : aRect.Owner().Components())
        if (component->IsActive() && component->Is(ClassOf<UIPart>())) aDo(static_cast<UIPart &>(*component));
}

template <class F>
void ForChildren(const RectTransform &aRect, F &&aDo)
{
    for (Transform *child : aRect.Children())
        if (RectTransform *rect = child->AsRect(); rect && child->Owner().Active()) aDo(*rect);
}

void Measure(const RectTransform &aRect, int32_t aAxis)
{
    ForChildren(aRect, [&](const RectTransform &aChild) { Measure(aChild, aAxis); });
    ForParts(aRect, [&](UIPart &aPart) { aPart.Measure(aAxis); });
}

void Place(const RectTransform &aRect, int32_t aAxis)
{
    ForParts(aRect, [&](UIPart &aPart) { aPart.Arrange(aAxis); });
    ForChildren(aRect, [&](const RectTransform &aChild) { Place(aChild, aAxis); });
}

bool IsBelow(const Transform *aTransform, const Transform *aTop)
{
    while (aTransform && aTransform != aTop) aTransform = aTransform->Parent();
    return aTransform != nullptr;
}

bool HasArranger(const RectTransform &aRect)
{
    bool has = false;
    ForParts(aRect, [&](const UIPart &aPart) { has |= aPart.IsArranging(); });
    return has;
}

const bool registered = (Frame::On(EPhase::LAYOUT, &Layout::ArrangeMarked), true);
}

void UIPart::MarkLayout() const
{
    if (RectTransform *rect = Transform().AsRect()) Layout::Mark(*rect);
}

Wish Layout::WishOf(const RectTransform &aRect, int32_t aAxis)
{
    Wish all;
    int32_t priorities[3] = {INT32_MIN, INT32_MIN, INT32_MIN};
    ForParts(aRect,
             [&](const UIPart &aPart)
             {
                 const Wish one = aPart.Wants(aAxis);
                 const int32_t priority = aPart.WishPriority();
                 constexpr float Wish::*FIELDS[] = {&Wish::Least, &Wish::Preferred, &Wish::Flexible};
                 for (int i = 0; i < 3; ++i)
                 {
                     const float wished = one.*FIELDS[i];
                     if (wished < 0 || priority < priorities[i]) continue;
                     float &most = all.*FIELDS[i];
                     most = priority > priorities[i] ? wished : std::max(most, wished);
                     priorities[i] = priority;
                 }
             });
    return all;
}

Wish Layout::NeedOf(const RectTransform &aRect, int32_t aAxis)
{
    const Wish wish = WishOf(aRect, aAxis);
    const float least = std::max(wish.Least, 0.0f);
    return {least, std::max(wish.Preferred, least), std::max(wish.Flexible, 0.0f)};
}

void Layout::Mark(RectTransform &aRect)
{
    if (arranging && IsBelow(&aRect, arranging)) return;
    RectTransform *top = HasArranger(aRect) ? &aRect : nullptr;
    for (Transform *above = aRect.Parent(); above && above->AsRect() && HasArranger(*above->AsRect());
         above = above->Parent())
        top = above->AsRect();
    if (top && std::ranges::find(marked, Ref(top)) == marked.end()) marked.push_back(top);
}

void Layout::Arrange(RectTransform &aRect)
{
    struct Outermost
    {
        const RectTransform *Before;
        ~Outermost() { arranging = Before; }
    };
    const Vector2 size = aRect.Size();
    {
        const Outermost outermost{std::exchange(arranging, arranging ? arranging : &aRect)};
        for (int32_t axis : {0, 1})
        {
            Measure(aRect, axis);
            Place(aRect, axis);
        }
    }
    if (size != aRect.Size()) Mark(aRect); // for those above
}

void Layout::ArrangeMarked()
{
    const double start = Time::Real();
    constexpr int MOST_ROUNDS = 10; // what never settles goes on in the next frame
    for (int round = 0; round < MOST_ROUNDS && !marked.empty(); ++round)
        for (const Ref<RectTransform> &rect : std::exchange(marked, {}))
            if (rect && rect->Owner().IsActiveInScene()) Guard("a layout", [&] { Arrange(*rect); });
    FrameCost::Now.Layout += Time::Real() - start;
}
}
