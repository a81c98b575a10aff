#include "client/ui/tween/TweenPosition.h"

#include "engine/core/Describe.h"
#include "engine/scene/RectTransform.h"

using namespace Engine;

namespace Quillmark::UI
{
static const auto place = Describe<PlaceTween, UITweener>("Quillmark.UI.PlaceTween")
                              .Members<&PlaceTween::from, &PlaceTween::to, &PlaceTween::worldSpace,
                                       &PlaceTween::SetStartToCurrentValue, &PlaceTween::SetEndToCurrentValue>()
                              .Derived<&PlaceTween::value, &PlaceTween::SetValue>();
static const auto position =
    Describe<TweenPosition, PlaceTween>("Quillmark.UI.TweenPosition")
        .Members<&TweenPosition::Begin, &TweenPosition::SetCurrentValueToStart, &TweenPosition::SetCurrentValueToEnd>()
        .Defaults<&TweenPosition::Begin>({false});
static const auto curve = Describe<TweenCurve, PlaceTween>("Quillmark.UI.TweenCurve")
                              .Members<&TweenCurve::mPathCurveX, &TweenCurve::mPathCurveY, &TweenCurve::Begin,
                                       &TweenCurve::SetCurve, &TweenCurve::PlayCurve>()
                              .Method<&TweenCurve::ShowStart>("SetCurrentValueToStart")
                              .Method<&TweenCurve::ShowEnd>("SetCurrentValueToEnd")
                              .Defaults<&TweenCurve::Begin>({false});

Vector3 PlaceTween::value() const
{
    Engine::Transform &transform = Transform();
    if (const RectTransform *rect = transform.AsRect()) return rect->AnchoredPosition3D();
    return worldSpace ? transform.Position() : transform.LocalPosition();
}

void PlaceTween::SetValue(const Vector3 &aValue)
{
    Engine::Transform &transform = Transform();
    if (RectTransform *rect = transform.AsRect()) rect->SetAnchoredPosition(Vector2(aValue));
    else if (worldSpace) transform.SetPosition(aValue);
    else transform.SetLocalPosition(aValue);
}

void PlaceTween::ResetToEnd()
{
    UITweener::ResetToEnd();
    SetValue(to);
}

void TweenPosition::OnFactor(float aFactor, bool) { SetValue(from * (1 - aFactor) + to * aFactor); }

void TweenCurve::OnFactor(float aFactor, bool)
{
    SetValue({from.x + mPathCurveX->Evaluate(aFactor) * mLerp.x, from.y + mPathCurveY->Evaluate(aFactor) * mLerp.y, 0});
}

void TweenCurve::OnCreate()
{
    UITweener::OnCreate();
    mLerp = to - from;
}

void TweenCurve::ResetToBeginning()
{
    mLerp = to - from;
    UITweener::ResetToBeginning();
}

void TweenCurve::SetCurve(const std::string &aPathCurveX, const std::string &aPathCurveY, Object *aPage)
{
    if (!aPathCurveX.empty()) mPathCurveX = LoadCurve(aPathCurveX, aPage, mPathCurveX);
    if (!aPathCurveY.empty()) mPathCurveY = LoadCurve(aPathCurveY, aPage, mPathCurveY);
}

void TweenCurve::PlayCurve(bool, const std::string &aPathCurveX, const std::string &aPathCurveY, Object *aPage)
{
    SetCurve(aPathCurveX, aPathCurveY, aPage);
    Play(true, "", true);
}
}
