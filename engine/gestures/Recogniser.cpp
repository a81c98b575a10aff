/*
 * Hands states to listeners in the order in which they arose, even if a listener causes more, and
 * scales lengths to the screen.
 */
#include "engine/gestures/Recogniser.h"

#include "engine/core/Describe.h"
#include "engine/render/Screen.h"

#include <algorithm>

namespace Engine
{
static const auto description =
    Describe<Recogniser, Component>("Engine.Recogniser")
        .Members<&Recogniser::IsExclusive, &Recogniser::Threshold, &Recogniser::OnGesture>();

void Recogniser::Follow(std::span<const Finger> aFingers, PointerChange::EKind aWhat)
{
    ++mTurn;
    Look(aFingers, aWhat);
}

bool Recogniser::Tell(EGesture aState)
{
    const int64_t turn = mTurn;
    mGesture.State = aState;
    mUntold.push_back(mGesture);
    if (mUntold.size() > 1) return true; // a listener has led to this: all are to hear it after what led to it
    while (!mUntold.empty())
    {
        // A copy, because a listener may call Tell again, and the growing list would move its
        // items.
        OnGesture.Raise(Gesture(mUntold.front()));
        mUntold.erase(mUntold.begin());
    }
    return turn == mTurn;
}

float Recogniser::ToScreen(float aPixels)
{
    const Vector2 screen = Screen::Size();
    // On a screen of 1080 by 1920, 10 becomes 10 * 1080 / 720 = 15.
    return std::max(0.0f, aPixels * std::min(screen.x, screen.y) / 720);
}
}
