/*
 * Moves an object between two places, in a straight line or with a curve for each axis. The base
 * class works out the factor and passes it to OnFactor(), which blends `from` and `to` and writes
 * the result through SetValue(). value() and SetValue() choose between the same three kinds of
 * position, so an end taken from the object can be put back in the same space.
 */
#include "client/ui/tween/TweenPosition.h"

#include "engine/core/Describe.h"
#include "engine/scene/RectTransform.h"

using namespace Engine;

namespace Quillmark::UI
{
// Begin() is overloaded, so the casts name the one that is meant.
template <class T>
static constexpr auto BEGIN = static_cast<T *(*)(SceneObject &, float, const Vector3 &)>(&T::Begin);
template <class T>
static constexpr auto BEGIN_IN = static_cast<T *(*)(SceneObject &, float, const Vector3 &, bool)>(&T::Begin);

static const auto place = Describe<PlaceTween, UITweener>("Quillmark.UI.PlaceTween")
                              .Members<&PlaceTween::from, &PlaceTween::to, &PlaceTween::worldSpace,
                                       &PlaceTween::SetStartToCurrentValue, &PlaceTween::SetEndToCurrentValue>()
                              .Derived<&PlaceTween::value, &PlaceTween::SetValue>();
static const auto position =
    Describe<TweenPosition, PlaceTween>("Quillmark.UI.TweenPosition")
        .Members<BEGIN<TweenPosition>, BEGIN_IN<TweenPosition>, &TweenPosition::SetCurrentValueToStart,
                 &TweenPosition::SetCurrentValueToEnd>();
static const auto curve = Describe<TweenCurve, PlaceTween>("Quillmark.UI.TweenCurve")
                              .Members<&TweenCurve::mPathCurveX, &TweenCurve::mPathCurveY, BEGIN<TweenCurve>,
                                       BEGIN_IN<TweenCurve>, &TweenCurve::SetCurve, &TweenCurve::PlayCurve>()
                              .Method<&TweenCurve::ShowStart>("SetCurrentValueToStart")
                              .Method<&TweenCurve::ShowEnd>("SetCurrentValueToEnd")
                              .Defaults<&TweenCurve::SetCurve>({"", "", nullptr})
                              .Defaults<&TweenCurve::PlayCurve>({"", "", nullptr});

Vector3 PlaceTween::value() const
{
    Engine::Transform &transform = Transform();
    if (const RectTransform *rect = transform.AsRect()) return rect->AnchoredPosition3D();
    return worldSpace ? transform.Position() : transform.LocalPosition();
}

void PlaceTween::SetValue(const Vector3 &aValue)
{
    Engine::Transform &transform = Transform();
    // For a rect `worldSpace` has no say. Only x and y are written, although value() also reads z.
    if (RectTransform *rect = transform.AsRect()) rect->SetAnchoredPosition(Vector2(aValue));
    else if (worldSpace) transform.SetPosition(aValue);
    else transform.SetLocalPosition(aValue);
}

void PlaceTween::ResetToEnd()
{
    UITweener::ResetToEnd();
    // A curve need not end at 1, so the base's sample may miss the end. Setting `to` afterwards
    // puts the object exactly there.
    SetValue(to);
}

// A factor beyond 1 overshoots: from 100 to 200, a factor of 1.1 gives -10 + 220 = 210.
void TweenPosition::OnFactor(float aFactor, bool) { SetValue(from * (1 - aFactor) + to * aFactor); }

void TweenCurve::OnFactor(float aFactor, bool)
{
    const Vector3 way = to - from;
    // Each axis bends the same factor by its own curve. For a way of (100, 200) from the origin,
    // curve values of 0.5 and 0.25 give (50, 50).
    SetValue({from.x + At(mPathCurveX, aFactor) * way.x, from.y + At(mPathCurveY, aFactor) * way.y, 0});
}

void TweenCurve::SetCurve(const std::string &aPathCurveX, const std::string &aPathCurveY, Object *aPage)
{
    // An empty name keeps the present curve, and so does one that can't be loaded.
    if (!aPathCurveX.empty()) mPathCurveX = LoadCurve(aPathCurveX, aPage, mPathCurveX);
    if (!aPathCurveY.empty()) mPathCurveY = LoadCurve(aPathCurveY, aPage, mPathCurveY);
}

void TweenCurve::PlayCurve(bool, const std::string &aPathCurveX, const std::string &aPathCurveY, Object *aPage)
{
    // The curves must be there first, as Play() may take a step at once. If the movement is
    // already playing, Play() does nothing, but the new curves still bend the rest of the way.
    SetCurve(aPathCurveX, aPathCurveY, aPage);
    Play(true, "", true);
}
}
