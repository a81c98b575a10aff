/*
 * Gathers the rects whose layout has changed and settles them in the `LAYOUT` phase of a frame.
 * `Mark` climbs to the outermost arranger in an unbroken chain and puts it in the shared `marked`
 * lists; `ArrangeMarked` empties these and calls `Arrange` on the rects. That runs across first
 * and then up, so heights may depend on widths, and for each axis measures from the leaves to the
 * top before it places from the top to the leaves.
 */
#include "engine/ui/Layout.h"

#include "engine/core/Describe.h"
#include "engine/render/FrameCost.h"
#include "engine/scene/Frame.h"

#include <unordered_set>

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
struct Marks
{
    // `All` only keeps a rect from being queued twice; arranging follows this list, in the order
    // of the marks.
    std::vector<Ref<RectTransform>> InOrder;
    std::unordered_set<Ref<RectTransform>> All;
};
Marks marked;
const RectTransform *arranging = nullptr; // what lies below it is arranged already, and needs no mark

// Hooks of what is resized may change these lists meanwhile.
template <class F>
void ForParts(const RectTransform &aRect, F &&aDo)
{
    const std::vector<Component *> &components = aRect.Owner().Components();
    // By number, with the size asked for at each step: iterators would become invalid as soon as a
    // hook makes the vector grow.
    for (size_t i = 0; i < components.size(); ++i)
        if (components[i]->IsActive() && components[i]->Is(ClassOf<UIPart>()))
            aDo(static_cast<UIPart &>(*components[i]));
}

template <class F>
void ForChildren(const RectTransform &aRect, F &&aDo)
{
    const std::vector<Transform *> &children = aRect.Children();
    for (size_t i = 0; i < children.size(); ++i)
        if (RectTransform *rect = children[i]->AsRect(); rect && rect->Owner().Active()) aDo(*rect);
}

void Measure(const RectTransform &aRect, int32_t aAxis)
{
    // Children come first, as a part may reckon its wish from theirs, like `LineGroup::Measure`.
    // All parts here have measured before the first one fits.
    ForChildren(aRect, [&](const RectTransform &aChild) { Measure(aChild, aAxis); });
    ForParts(aRect, [&](UIPart &aPart) { aPart.Measure(aAxis); });
    ForParts(aRect, [&](UIPart &aPart) { aPart.Fit(aAxis); });
}

void Place(const RectTransform &aRect, int32_t aAxis)
{
    // The other way round than `Measure`: children need their final size before they can place
    // their own children in it.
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
    if (aAxis != 0 && aAxis != 1) throw std::out_of_range("there are only the axes 0, across, and 1, up");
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
                     // Each field is decided by itself. Preferred sizes of 50 and 80 at priority 0
                     // give 80; another part that wishes 30 at priority 1 turns that into 30,
                     // while its fields below 0 leave the others' wishes standing.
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
    // Ends at the first parent without an arranger. If A holds B and B holds C, and A and B
    // arrange, marking C queues A alone.
    for (Transform *above = aRect.Parent(); above && above->AsRect() && HasArranger(*above->AsRect());
         above = above->Parent())
        top = above->AsRect();
    if (top && marked.All.insert(top).second) marked.InOrder.push_back(top);
}

void Layout::Arrange(RectTransform &aRect)
{
    struct Outermost
    {
        const RectTransform *Before;
        ~Outermost() { arranging = Before; }
    };
    const Vector2 size = aRect.Size();
    const uint32_t tree = aRect.TreeVersion();
    {
        // A nested call keeps the outer rect here, and the destructor puts the former value back
        // even when a hook throws.
        const Outermost outermost{std::exchange(arranging, arranging ? arranging : &aRect)};
        for (int32_t axis : {0, 1})
        {
            Measure(aRect, axis);
            Place(aRect, axis);
        }
    }
    // Only after `arranging` is put back: before that, `Mark` would drop this rect as lying below
    // itself.
    if (tree != aRect.TreeVersion()) Mark(aRect); // hooks have brought something in, or taken it out
    RectTransform *above = aRect.Parent() ? aRect.Parent()->AsRect() : nullptr;
    // The group above has placed its children by the old size.
    if (size != aRect.Size() && above && HasArranger(*above)) Mark(*above);
}

void Layout::ArrangeMarked()
{
    const FrameTimer timer(FrameCost::Now.Layout);
    constexpr int MOST_ROUNDS = 10; // what never settles goes on in the next frame
    // The lists are swapped for empty ones first, so marks made by hooks wait for the next round
    // and don't disturb this loop.
    for (int round = 0; round < MOST_ROUNDS && !marked.All.empty(); ++round)
        for (const Ref<RectTransform> &rect : std::exchange(marked, {}).InOrder)
            if (rect && rect->Owner().IsActiveInScene()) Guard("a layout", [&] { Arrange(*rect); });
}
}
