#pragma once

#include "engine/audio/Sample.h"
#include "engine/core/Maths.h"
#include "engine/scene/Component.h"

namespace Engine
{
/// Hears sounds from where its object is: put it on a camera. Of several, the one that was switched on last does so.
/// What their own objects play is heard from nowhere in particular.
class AudioListener : public Component
{
public:
    /// Depth doesn't count: for worlds whose pictures lie one behind the other.
    bool IsFlat = false;

    /// How loud each side hears what is at that place, as a factor: it fades between the two distances. Without a
    /// listener, all is near.
    static Sample Hear(const Vector3 &aPlace, float aNear, float aFar);

    void OnEnable() override;
    void OnDisable() override;
};
}
