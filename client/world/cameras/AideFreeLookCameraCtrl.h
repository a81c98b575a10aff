#pragma once

#include "engine/cameras/FreeLookCamera.h"

namespace Quillmark::ExTools
{
/// Short ways for scripts to set the free look camera on its object.
class AideFreeLookCameraCtrl : public Engine::Component
{
public:
    /// The camera on this object, or none, which is told once.
    Engine::FreeLookCamera *MCam();

    /// How far it is turned, in degrees, and how high up it is, from 0 to 1.
    void SetFreeLookAxitValue(float xValue, float yValue);
    /// Goes at once to the place on its orbits that is nearest to (x, 0, 0).
    void ForceCameraPosition(float x);
    void SetFreeLookCameraFOV(float value);
    /// The heights of its orbits, and the radius of all.
    void SetOrbits(float topH, float middleH, float bottomH, float radius);

private:
    Engine::Ref<Engine::FreeLookCamera> mCam;
    bool mHasWarned = false;
};
}
