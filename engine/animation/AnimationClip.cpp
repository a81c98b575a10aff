#include "engine/animation/AnimationClip.h"

#include "engine/animation/AnimationPose.h"
#include "engine/core/Describe.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
static const auto wraps =
    Describe<EAnimationWrap>("Engine.EAnimationWrap")
        .Members<EAnimationWrap::ONCE, EAnimationWrap::LOOP, EAnimationWrap::PING_PONG, EAnimationWrap::HOLD>();
static const auto steps = Describe<AnimationClip::Step>("Engine.AnimationClip.Step")
                              .Members<&AnimationClip::Step::Time, &AnimationClip::Step::Object>();
static const auto tracks =
    Describe<AnimationClip::Track>("Engine.AnimationClip.Track")
        .Members<&AnimationClip::Track::Path, &AnimationClip::Track::Type, &AnimationClip::Track::Member,
                 &AnimationClip::Track::Curve, &AnimationClip::Track::Steps>();
static const auto events =
    Describe<AnimationClip::Event>("Engine.AnimationClip.Event")
        .Members<&AnimationClip::Event::Time, &AnimationClip::Event::Method, &AnimationClip::Event::Argument>();
static const auto description =
    Describe<AnimationClip, Asset>("Engine.AnimationClip")
        .Members<&AnimationClip::Tracks, &AnimationClip::Events, &AnimationClip::Wrap, &AnimationClip::Sample>()
        .Property<&AnimationClip::Length, &AnimationClip::SetLength>();

float AnimationClip::Length() const
{
    if (mLength > 0) return mLength;
    float length = 0;
    for (const Track &track : Tracks)
    {
        if (!track.Curve.Keys().empty()) length = std::max(length, track.Curve.Keys().back().Time);
        if (!track.Steps.empty()) length = std::max(length, track.Steps.back().Time);
    }
    for (const Event &event : Events) length = std::max(length, event.Time);
    return length;
}

float AnimationClip::TimeAt(double aSeconds) const
{
    const double length = Length();
    if (length <= 0) return 0;
    if (Wrap == EAnimationWrap::ONCE || Wrap == EAnimationWrap::HOLD) return float(std::clamp(aSeconds, 0.0, length));
    const double rounds = std::floor(aSeconds / length), rest = aSeconds - rounds * length;
    return float(Wrap == EAnimationWrap::PING_PONG && std::fmod(rounds, 2.0) != 0 ? length - rest : rest);
}

void AnimationClip::Sample(SceneObject &aObject, float aTime) const
{
    AnimationPose pose(aObject);
    pose.Add(*this, aTime, 1);
    pose.Write();
}
}
