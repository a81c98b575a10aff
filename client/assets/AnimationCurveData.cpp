/*
 * Describes the curve asset's class and turns a curve's name into its path: "Ease" and
 * "Ease.asset" both give "Assets/GameResources/AnimationCurve/Ease.asset".
 */
#include "client/assets/AnimationCurveData.h"

#include "engine/core/Describe.h"

namespace Quillmark::UIAnimationCurve
{
static const auto description =
    Engine::Describe<AnimationCurveData, Engine::Asset>("Quillmark.UIAnimationCurve.AnimationCurveData")
        .Members<&AnimationCurveData::GetAssetPath, &AnimationCurveData::desc, &AnimationCurveData::animationCurve>();

std::string AnimationCurveData::GetAssetPath(const std::string &aName)
{
    return "Assets/GameResources/AnimationCurve/" + aName + (aName.ends_with(".asset") ? "" : ".asset");
}
}
