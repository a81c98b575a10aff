/*
 * Samples a clip by game time in each late update and adds the result to the local place and
 * rotation kept at creation. Switching the object on starts the clip anew.
 */
#include "client/world/effects/OffsetAnimationPlayer.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"

using namespace Engine;

static const auto description = Describe<OffsetAnimationPlayer, Component>("OffsetAnimationPlayer")
                                    .Members<&OffsetAnimationPlayer::animationClip>();

void OffsetAnimationPlayer::OnCreate()
{
    mPlace = Transform().LocalPosition();
    mRotation = Transform().LocalRotation();
}

void OffsetAnimationPlayer::OnEnable()
{
    mStart = Time::Now();
    // Matches no clip, so the first update after this writes a pose even at time 0.
    mShown = {};
}

void OffsetAnimationPlayer::OnLateUpdate()
{
    const AnimationClip *clip = animationClip.Get();
    if (!clip) return;
    const double time = TimeAt(Time::Now() - mStart, double(clip->Length()), clip->Wrap);
    const std::pair now(animationClip, time);
    if (std::exchange(mShown, now) == now) return; // the clip has ended
    // What the clip doesn't move is where it was made, and not further away each time.
    Transform().SetLocalPosition({});
    Transform().SetLocalRotation({1, 0, 0, 0});
    if (!mPose) mPose.emplace(Owner());
    mPose->Add(*clip, float(time), 1);
    mPose->Write();
    // The transform now holds the clip's values alone: made at x = 5, with the clip at 2, it ends
    // at 7.
    Transform().SetLocalPosition(Transform().LocalPosition() + mPlace);
    Transform().SetLocalRotation(Transform().LocalRotation() * mRotation);
}
