#pragma once

#include "client/core/SingletonMono.h"

namespace Quillmark::ExRendering
{
/// Stops the sea's waves, and lets them go on from there.
class SeaPlane : public Framework::SingletonMono<SeaPlane>
{
public:
    bool toggle = false; // for scripts

    /// After a stop, the first `false` lets the waves go on; only after a second one does the next stop take a new
    /// moment in place of the old one.
    void StopSeaPlaneAnimation(bool tag);

    /// How long the waves have been moving: game time without stops.
    static float Seconds();

    /// Lets the waves move as if they had never been stopped.
    void Reset();
    void OnDestroy() override { Reset(); }

private:
    // As shaders count time: 1 is 20 seconds.
    float tempTime = 0;  // when it was stopped
    float pauseTime = 0; // how much later the waves are since then
};
}
