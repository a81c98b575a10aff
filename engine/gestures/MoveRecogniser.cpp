/*
 * Recognises movement by comparing poses, each the middle of the fingers with the distance of the
 * first two as z. `Look` ends a gesture when its set of fingers changes, starts one once `WayOf`
 * exceeds the threshold, and then reports each change since the last pose.
 */
#include "engine/gestures/MoveRecogniser.h"

#include <algorithm>

namespace Engine
{
static Vector3 PoseOf(std::span<const Finger> aFingers)
{
    if (aFingers.empty()) return {};
    Vector2 sum{};
    for (const Finger &finger : aFingers) sum += finger.Position;
    const float apart = aFingers.size() > 1 ? glm::distance(aFingers[0].Position, aFingers[1].Position) : 0;
    return {sum / float(aFingers.size()), apart};
}

void MoveRecogniser::Look(std::span<const Finger> aFingers, PointerChange::EKind aWhat)
{
    const size_t wanted = Wanted();
    // If it is exclusive, a finger too many leaves an empty list, which ends the gesture like one
    // too few.
    const bool areEnough = IsExclusive ? aFingers.size() == wanted : aFingers.size() >= wanted;
    const auto fingers = aFingers.first(areEnough ? wanted : 0);
    const Vector3 pose = PoseOf(fingers);

    if (!std::ranges::equal(fingers, mGesture.Fingers, {}, &Finger::Id, &Finger::Id))
    {
        mGesture.Move = {};
        mGesture.Spread = 0;
        const bool isLost = aWhat == PointerChange::EKind::LOST;
        if (mGesture.IsOn() && !Tell(isLost ? EGesture::FAILED : EGesture::RECOGNISED)) return;
        mGesture.Fingers.assign(fingers.begin(), fingers.end());
        // A new set of fingers has another middle; measuring starts anew from it, so that the jump
        // is no movement.
        mPose = pose;
        return;
    }
    if (fingers.empty()) return;
    mGesture.Fingers.assign(fingers.begin(), fingers.end());

    if (!mGesture.IsOn())
    {
        const float way = WayOf(pose - mPose), threshold = ToScreen(Threshold);
        // `mPose` stays where the fingers began, so slow movement adds up over the frames.
        if (way <= threshold) return;
        // Starts where the threshold was crossed: of a way of 30 with a threshold of 10, the
        // remaining 20 are told as the first move below.
        mPose = glm::mix(mPose, pose, threshold / way);
        mGesture.Cluster = fingers[0].Id;
        mGesture.Position = mPose;
        if (!Tell(EGesture::STARTED)) return;
    }
    const Vector3 change = pose - mPose;
    if (change == Vector3(0)) return;
    mPose = pose;
    mGesture.Position = pose;
    mGesture.Move = change;
    mGesture.Spread = change.z;
    Tell(EGesture::IN_PROGRESS);
}
}
