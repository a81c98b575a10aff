#pragma once

#include "engine/animation/AnimationCurve.h"
#include "engine/assets/Asset.h"

#include <memory>

namespace Quillmark::UIAnimationCurve
{
/// A curve that movements on screens are shaped by, under a name.
class AnimationCurveData : public Engine::Asset
{
public:
    static constexpr std::string_view dirPath = "GameResources/AnimationCurve";
    /// The path of the curve with that name, which may end with ".asset".
    static std::string GetAssetPath(const std::string &aName);

    /// For those who choose among them.
    std::string desc;
    /// Everybody who uses it shares this one.
    std::shared_ptr<Engine::AnimationCurve> animationCurve = std::make_shared<Engine::AnimationCurve>();
};
}
