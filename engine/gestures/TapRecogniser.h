#pragma once

#include "engine/gestures/Recogniser.h"

namespace Engine
{
/// A finger that is put down and taken up again at the same place. It starts as soon as the finger is down; with a
/// second one it is MORE, and no tap any more.
class TapRecogniser : public Recogniser
{
private:
    void Look(std::span<const Finger> aFingers, PointerChange::EKind aWhat) override;

    Vector2 mFrom{};
};
}
