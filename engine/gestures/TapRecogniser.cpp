/*
 * Follows the one finger whose Id is in mGesture.Cluster, from its press to its end, and judges it
 * by how far it is from mFrom.
 */
#include "engine/gestures/TapRecogniser.h"

#include "engine/core/Describe.h"

#include <algorithm>

namespace Engine
{
static const auto description = Describe<TapRecogniser, Recogniser>("Engine.TapRecogniser");

void TapRecogniser::Look(std::span<const Finger> aFingers, PointerChange::EKind aWhat)
{
    using enum PointerChange::EKind;
    if (mGesture.IsOn())
    {
        const auto finger = std::ranges::find(aFingers, mGesture.Cluster, &Finger::Id);
        if (finger != aFingers.end())
        {
            mGesture.Position = finger->Position;
            mGesture.Fingers = {*finger};
            if (IsExclusive && aFingers.size() > 1) Tell(EGesture::MORE);
            else if (glm::distance(mFrom, finger->Position) > ToScreen(Threshold)) Tell(EGesture::FAILED);
            return;
        }
        // The finger is gone from the list, so what has just happened tells how it ended.
        const EGesture end = aWhat == RELEASED  ? EGesture::RECOGNISED
                             : aWhat == PRESSED ? EGesture::RETRY // another finger counts in its place
                                                : EGesture::FAILED;
        if (!Tell(end)) return;
    }
    // A RETRY comes through here too: if the new finger is the only one, it starts a gesture of
    // its own in the same call.
    if (aWhat != PRESSED || aFingers.size() != 1) return;
    mFrom = aFingers[0].Position;
    mGesture = {.Cluster = aFingers[0].Id, .Position = mFrom, .Fingers = {aFingers[0]}};
    Tell(EGesture::STARTED);
}
}
