/*
 * Holds what a clip changes over time and answers how long it lasts and where it stands.
 * `SetMotions` sorts and evens out the keys once, so that they need no such work when the clip
 * plays. `Length` combines these with tracks and events, `TimeAt` brings running time into that
 * length, and `Sample` applies the clip to an object through an `AnimationPose`.
 */
#include "engine/animation/AnimationClip.h"

#include "engine/animation/AnimationPose.h"
#include "engine/core/Describe.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
static const auto wraps = Describe<EAnimationWrap>("Engine.EAnimationWrap")
                              .Members<EAnimationWrap::ONCE, EAnimationWrap::LOOP, EAnimationWrap::PING_PONG,
                                       EAnimationWrap::HOLD, EAnimationWrap::OWN>();
static const auto steps = Describe<AnimationClip::Step>("Engine.AnimationClip.Step")
                              .Members<&AnimationClip::Step::Time, &AnimationClip::Step::Object>();
static const auto tracks =
    Describe<AnimationClip::Track>("Engine.AnimationClip.Track")
        .Members<&AnimationClip::Track::Path, &AnimationClip::Track::Type, &AnimationClip::Track::Member,
                 &AnimationClip::Track::Curve, &AnimationClip::Track::Steps>();
using VectorKey = AnimationClip::Key<Vector3>;
using RotationKey = AnimationClip::Key<Quaternion>;
static const auto vectorKeys =
    Describe<VectorKey>("Engine.AnimationClip.VectorKey").Members<&VectorKey::Time, &VectorKey::Value>();
static const auto rotationKeys =
    Describe<RotationKey>("Engine.AnimationClip.RotationKey").Members<&RotationKey::Time, &RotationKey::Value>();
static const auto motions =
    Describe<AnimationClip::Motion>("Engine.AnimationClip.Motion")
        .Members<&AnimationClip::Motion::Path, &AnimationClip::Motion::Positions, &AnimationClip::Motion::Rotations,
                 &AnimationClip::Motion::Scales, &AnimationClip::Motion::Jumps>();
static const auto events =
    Describe<AnimationClip::Event>("Engine.AnimationClip.Event")
        .Members<&AnimationClip::Event::Time, &AnimationClip::Event::Method, &AnimationClip::Event::Argument>();
static const auto description =
    Describe<AnimationClip, Asset>("Engine.AnimationClip")
        .Members<&AnimationClip::Tracks, &AnimationClip::Events, &AnimationClip::Wrap, &AnimationClip::Sample>()
        .Property<&AnimationClip::Motions, &AnimationClip::SetMotions>()
        .Property<&AnimationClip::Length, &AnimationClip::SetLength>();

// Puts the keys in order and raises `aLength` to the last one's time, so one variable can collect
// the end of several lists.
template <class T>
static void Sort(std::vector<AnimationClip::Key<T>> &aKeys, float &aLength)
{
    using Key = AnimationClip::Key<T>;
    // A NaN would break the order that sorting relies on, and an infinite time would make the clip
    // endless. It throws before `mMotions` is replaced, so the clip keeps its old motions.
    if (std::ranges::any_of(aKeys, [](const Key &aKey) { return !std::isfinite(aKey.Time); }))
        throw std::invalid_argument("a motion's key has a time that is no number");
    std::ranges::stable_sort(aKeys, {}, &Key::Time);
    if (!aKeys.empty()) aLength = std::max(aLength, aKeys.back().Time);
}

void AnimationClip::SetMotions(std::vector<Motion> aMotions)
{
    float length = 0;
    for (Motion &motion : aMotions)
    {
        Sort(motion.Positions, length);
        Sort(motion.Rotations, length);
        Sort(motion.Scales, length);
        // A quaternion and its negative are the same rotation. Each key takes the sign that is
        // nearer to the one before, the first to no rotation: (-1, 0, 0, 0) has the product -1
        // with (1, 0, 0, 0) and is turned into it.
        Quaternion last(1, 0, 0, 0);
        for (Key<Quaternion> &key : motion.Rotations)
        {
            key.Value = glm::normalize(key.Value);
            if (glm::dot(key.Value, last) < 0) key.Value = -key.Value; // the same, but nearer
            last = key.Value;
        }
    }
    mMotions = std::move(aMotions);
    mMotionLength = length;
}

float AnimationClip::Length() const
{
    // A length that was set wins, even if keys lie beyond it; 0 or less means to work it out.
    if (mLength > 0) return mLength;
    float length = mMotionLength;
    for (const Track &track : Tracks)
    {
        if (!track.Curve.Keys().empty()) length = std::max(length, track.Curve.Keys().back().Time);
        // Only the last step is looked at, so steps have to be in order of time. Events may be in
        // any order, as each is compared.
        if (!track.Steps.empty()) length = std::max(length, track.Steps.back().Time);
    }
    for (const Event &event : Events) length = std::max(length, event.Time);
    return length;
}

double TimeAt(double aSeconds, double aLength, EAnimationWrap aWrap)
{
    // Also keeps the division below from having 0 as its divisor.
    if (aLength <= 0) return 0;
    if (!IsEndless(aWrap)) return std::clamp(aSeconds, 0.0, aLength);
    // `floor` makes times before 0 work too: at -0.5 with a length of 2, `rounds` is -1 and `rest`
    // is 1.5.
    const double rounds = std::floor(aSeconds / aLength), rest = aSeconds - rounds * aLength;
    // Odd rounds run backwards: at 2.5 with a length of 2, `rounds` is 1 and `rest` 0.5, which
    // gives 1.5. The test is against 0 because `fmod` gives -1 for odd rounds before 0.
    return aWrap == EAnimationWrap::PING_PONG && std::fmod(rounds, 2.0) != 0 ? aLength - rest : rest;
}

void AnimationClip::Sample(SceneObject &aObject, float aTime) const
{
    AnimationPose pose(aObject);
    // Full weight, and the time as given: `TimeAt` is not applied here.
    pose.Add(*this, aTime, 1);
    pose.Write();
}
}
