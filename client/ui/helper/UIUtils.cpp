/*
 * Registers a second table of functions for scripts, this one for placing, finding, shaking and
 * animating. The functions live in other classes, and the struct is only the type to which the
 * table belongs. What is written here are the defaults for parameters that scripts may leave out,
 * and the choice between overloads.
 */
#include "client/ui/helper/Elements.h"
#include "client/ui/helper/NamedWidgets.h"
#include "client/ui/helper/PopupPlace.h"
#include "client/ui/helper/ScreenPlaces.h"
#include "client/ui/helper/Shake.h"
#include "client/ui/helper/StateAnimations.h"
#include "client/ui/helper/UnderPointer.h"
#include "client/world/sprites/SpriteOf.h"
#include "engine/core/Describe.h"

using namespace Engine;
using namespace Quillmark::UI;
using Quillmark::Framework::SpriteAsset::SpriteOf;

/// Short ways to place, move and find what screens consist of, for scripts.
struct UIUtils
{
};

namespace
{
// The method is overloaded, so its bare name can't be a template argument; the cast picks one. As
// a constant it also serves twice below, for the member and for its default speed.
constexpr auto PLAY_CLIP =
    static_cast<float (*)(Animation *, const std::string &, float)>(&StateAnimations::TryPlayAnim);
constexpr auto PLAY_STATE = static_cast<float (*)(Animator *, const std::string &)>(&StateAnimations::TryPlayAnim);

// A default built from 0, with its type attached: for Vector2 it is (0, 0).
template <class T>
Value None()
{
    const T none(0);
    return Value::From(TypeOf<T>(), &none);
}

// Defaults belong to the last parameters, so their number and types must follow the signatures:
// three for UpdateElementPositionUI, a Vector2 and two Vector3.
const auto description =
    Describe<UIUtils>("UIUtils")
        .Members<&NamedWidgets::RegisterProperties, &NamedWidgets::RegisterPropertiesByFullPath>()
        .Members<&UnderPointer::IsOverUI, &UnderPointer::RaycastResultArr>()
        .Members<&ScreenPlaces::GetScreenPos, &ScreenPlaces::SetToScreenPos, &ScreenPlaces::ContainsScreenPos,
                 &ScreenPlaces::Convert2WorldPos, &ScreenPlaces::GetBelongCanvas, &ScreenPlaces::GetCanvasSize>()
        .Members<&PopupPlace::AttachToTargetPosition>()
        .Members<&Elements::ResetTransform, &Elements::ResetElementUI, &Elements::GetElementAnchoredPosition,
                 &Elements::UpdateElementPositionUI, &Elements::SetMaterial, &Elements::GetMaterial,
                 &Elements::DestoryAllChild, &Elements::CheckDestroyed>()
        .Defaults<&Elements::UpdateElementPositionUI>({None<Vector2>(), None<Vector3>(), None<Vector3>()})
        .Members<&Shake::PlayShake, PLAY_CLIP, PLAY_STATE, &StateAnimations::SetAnimSpeed>()
        .Defaults<PLAY_CLIP>({1.0f})
        .Defaults<&StateAnimations::SetAnimSpeed>({1.0f})
        .Method<&SpriteOf>("GetSprite")
        .Defaults<&SpriteOf>({None<Vector2>()});
}
