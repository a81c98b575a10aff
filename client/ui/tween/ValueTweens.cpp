/*
 * Blends one value between `from` and `to`: an object's rotation, scale, opacity or rect size, or
 * a number for a script. `OnFactor` is where a factor becomes a value, which goes straight to the
 * transform or component, or to the script's function. The `Begin` functions share one order: get
 * the tween, take the present value as its start, set the end, then settle it. The descriptions at
 * the top give the classes and members the names that scripts use, which for two classes lead to
 * `ShowStart` and `ShowEnd`.
 */
#include "client/ui/tween/ValueTweens.h"

#include "engine/core/Describe.h"
#include "engine/render/LitRenderer.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"

#include <algorithm>

using namespace Engine;

// `ShowStart` and `ShowEnd` only change `value`: the setter isn't called by them, only by
// `OnFactor`.
static const auto number = Describe<TweenValue, Quillmark::UI::UITweener>("TweenValue")
                               .Members<&TweenValue::from, &TweenValue::to, &TweenValue::value, &TweenValue::SetGetter,
                                        &TweenValue::SetStartToCurrentValue, &TweenValue::SetEndToCurrentValue>()
                               .Method<&TweenValue::ShowStart>("SetCurrentValueToStart")
                               .Method<&TweenValue::ShowEnd>("SetCurrentValueToEnd");

void TweenValue::OnReused()
{
    // The base's `OnReused` may still bring a value through `OnFactor`, so the setter is out of
    // the way until that is done. It is put back for the next time the tween plays.
    const auto setter = std::exchange(mSetter, nullptr); // nobody hears of the last value
    UITweener::OnReused();
    mSetter = setter;
    Stop(); // a wheel's rows show other entries while they are in sight
}

void TweenValue::OnFactor(float aFactor, bool)
{
    // The factor isn't clamped, so a curve may overshoot: from 0 to 10, a factor of 1.1 gives 11.
    // `value` is stored before the call, so a setter that reads it finds the new number.
    value = to * aFactor + from * (1 - aFactor);
    if (!mSetter.IsGone())
        Guard([&] { return CallName("SetGetter"); }, [&] { mSetter(value); }); // an error would keep this from ending
}

namespace Quillmark::UI
{
static const auto rotation =
    Describe<TweenRotation, UITweener>("Quillmark.UI.TweenRotation")
        .Members<&TweenRotation::from, &TweenRotation::to, &TweenRotation::quaternionLerp, &TweenRotation::Begin,
                 &TweenRotation::SetStartToCurrentValue, &TweenRotation::SetEndToCurrentValue,
                 &TweenRotation::SetCurrentValueToStart, &TweenRotation::SetCurrentValueToEnd>();
static const auto scale = Describe<TweenScale, UITweener>("Quillmark.UI.TweenScale")
                              .Members<&TweenScale::from, &TweenScale::to, &TweenScale::Begin,
                                       &TweenScale::SetStartToCurrentValue, &TweenScale::SetEndToCurrentValue,
                                       &TweenScale::SetCurrentValueToStart, &TweenScale::SetCurrentValueToEnd>()
                              .Derived<&TweenScale::value, &TweenScale::SetValue>();
static const auto alpha = Describe<TweenAlpha, UITweener>("Quillmark.UI.TweenAlpha")
                              .Members<&TweenAlpha::from, &TweenAlpha::to, &TweenAlpha::Begin,
                                       &TweenAlpha::SetStartToCurrentValue, &TweenAlpha::SetEndToCurrentValue,
                                       &TweenAlpha::SetCurrentValueToStart, &TweenAlpha::SetCurrentValueToEnd>()
                              .Derived<&TweenAlpha::value, &TweenAlpha::SetValue>();
static const auto size = Describe<TweenSizeDelta, UITweener>("Quillmark.UI.TweenSizeDelta")
                             .Members<&TweenSizeDelta::from, &TweenSizeDelta::to,
                                      &TweenSizeDelta::SetStartToCurrentValue, &TweenSizeDelta::SetEndToCurrentValue>()
                             .Method<&TweenSizeDelta::ShowStart>("SetCurrentValueToStart")
                             .Method<&TweenSizeDelta::ShowEnd>("SetCurrentValueToEnd");

TweenRotation *TweenRotation::Begin(SceneObject &aObject, float aDuration, const Quaternion &aRotation)
{
    auto *tween = UITweener::Begin<TweenRotation>(aObject, aDuration);
    tween->SetStartToCurrentValue();
    // `from` and `to` are angles in degrees, so the quaternion is converted before it is kept.
    tween->to = ToEuler(aRotation);
    tween->Settle();
    return tween;
}

void TweenRotation::OnFactor(float aFactor, bool)
{
    // Clamped, so unlike scale and size a rotation doesn't pass its ends.
    const float factor = std::clamp(aFactor, 0.f, 1.f);
    // With `quaternionLerp` the turn takes the short arc. Without it each angle is blended as a
    // plain number: from 350 to 10, half the way is 180, a turn back through 340 degrees instead
    // of 20 onwards.
    if (quaternionLerp) Transform().SetLocalRotation(glm::slerp(FromEuler(from), FromEuler(to), factor));
    else Transform().SetLocalAngles(from + (to - from) * factor);
}

TweenScale *TweenScale::Begin(SceneObject &aObject, float aDuration, const Vector3 &aScale)
{
    auto *tween = UITweener::Begin<TweenScale>(aObject, aDuration);
    tween->SetStartToCurrentValue();
    tween->to = aScale;
    tween->Settle();
    return tween;
}

TweenAlpha *TweenAlpha::Begin(SceneObject &aObject, float aDuration, float aAlpha)
{
    auto *tween = UITweener::Begin<TweenAlpha>(aObject, aDuration);
    // Reads the present opacity through `value`, which also looks for the target, so an object
    // without one starts from 0.
    tween->SetStartToCurrentValue();
    tween->to = aAlpha;
    tween->Settle();
    return tween;
}

Component *TweenAlpha::Target() const
{
    // The order is the rank: once one is found, the later classes aren't looked for. The result is
    // kept, so a component of higher rank that is added afterwards isn't taken while the kept one
    // is there. If nothing is found, the next call searches again.
    for (const Class *type :
         {&ClassOf<CanvasGroup>(), &ClassOf<Graphic>(), &ClassOf<SpriteRenderer>(), &ClassOf<LitRenderer>()})
        if (!mTarget) mTarget = Owner().Get(*type);
    // The last resort: even a mesh on the object itself comes before a graphic below it.
    if (!mTarget) mTarget = Owner().GetBelow<Graphic>();
    return mTarget.Get();
}

float TweenAlpha::value() const
{
    const Component *target = Target();
    if (const auto *group = dynamic_cast<const CanvasGroup *>(target)) return group->Alpha;
    if (const auto *graphic = dynamic_cast<const Graphic *>(target)) return graphic->Color().a;
    if (const auto *sprite = dynamic_cast<const SpriteRenderer *>(target)) return sprite->Color.a;
    const auto *body = dynamic_cast<const LitRenderer *>(target);
    if (!body) return 0;
    // Reading uses the material as it is; only `SetValue` asks for the renderer's own. A mesh
    // without a material counts as opaque.
    return body->Material() ? body->Material()->MainColor().a : 1;
}

void TweenAlpha::SetValue(float aValue)
{
    Component *target = Target();
    if (auto *group = dynamic_cast<CanvasGroup *>(target)) group->Alpha = aValue;
    else if (auto *graphic = dynamic_cast<Graphic *>(target))
    {
        // The colour is read whole and set again with only its alpha changed, so red, green and
        // blue stay as they are.
        Color color = graphic->Color();
        color.a = aValue;
        graphic->SetColor(color);
    }
    else if (auto *sprite = dynamic_cast<SpriteRenderer *>(target)) sprite->Color.a = aValue;
    else if (auto *body = dynamic_cast<LitRenderer *>(target)) body->OwnMaterial()->Fade(aValue);
}

// From 1 to 0, a factor of 1.1 would give -0.1; clamped, it ends at 0.
void TweenAlpha::OnFactor(float aFactor, bool) { SetValue(from + (to - from) * std::clamp(aFactor, 0.f, 1.f)); }

Vector2 TweenSizeDelta::value() const
{
    const RectTransform *rect = Transform().AsRect();
    // Without a rect the size is zero and `SetValue` does nothing, so such a tween runs without a
    // visible effect.
    return rect ? rect->SizeDelta() : Vector2();
}

void TweenSizeDelta::SetValue(const Vector2 &aValue)
{
    if (RectTransform *rect = Transform().AsRect()) rect->SetSizeDelta(aValue);
}
}
