/*
 * Passes settings on to the FreeLookCamera of the same object. Each setter gets the camera through
 * MCam, which keeps it after the first success, and does nothing if there is none.
 */
#include "client/world/cameras/AideFreeLookCameraCtrl.h"

#include "client/core/Log.h"
#include "engine/core/Describe.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Quillmark::ExTools
{
using Ctrl = AideFreeLookCameraCtrl;
static const auto description = Describe<Ctrl, Component>("Quillmark.ExTools.AideFreeLookCameraCtrl")
                                    .Members<&Ctrl::SetFreeLookAxitValue, &Ctrl::ForceCameraPosition,
                                             &Ctrl::SetFreeLookCameraFOV, &Ctrl::SetOrbits>()
                                    .Derived<&Ctrl::MCam>();

FreeLookCamera *Ctrl::MCam()
{
    // Looked for again at each call as long as none is found, so a camera that is added later
    // still counts.
    if (!mCam) mCam = Owner().Get<FreeLookCamera>();
    // The exchange sets the flag while reading it, so the warning comes once and not at each call.
    if (!mCam && !std::exchange(mHasWarned, true))
        Framework::Log::Warn(ToText() + " has no " + std::string(ClassOf<FreeLookCamera>().Label()) + " beside it");
    return mCam.Get();
}

void Ctrl::SetFreeLookAxitValue(float xValue, float yValue)
{
    FreeLookCamera *camera = MCam();
    if (!camera) return;
    camera->X = xValue;
    camera->Y = yValue;
}

void Ctrl::ForceCameraPosition(float x)
{
    // The caller chooses x alone; y and z are set to 0.
    if (FreeLookCamera *camera = MCam()) camera->JumpTo({x, 0, 0}, {1, 0, 0, 0});
}

void Ctrl::SetFreeLookCameraFOV(float value)
{
    if (FreeLookCamera *camera = MCam()) camera->FieldOfView = value;
}

void Ctrl::SetOrbits(float topH, float middleH, float bottomH, float radius)
{
    FreeLookCamera *camera = MCam();
    if (!camera) return;
    // The three orbits differ in height but share one radius: 4, 2, 0.5 and 6 give {4, 6}, {2, 6}
    // and {0.5, 6}.
    camera->Top = {topH, radius};
    camera->Middle = {middleH, radius};
    camera->Bottom = {bottomH, radius};
}
}
