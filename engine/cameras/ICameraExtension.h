#pragma once

#include "engine/core/Maths.h"

namespace Engine
{
class VirtualCamera;

/// What a virtual camera has worked out in this frame.
enum class ECameraStage : uint8_t
{
    PLACE, // where it is
    AIM,   // which way it faces: all that it does
};

/// For components on a virtual camera's object: they hear of each of its stages, and may change what has come of it.
/// That holds for this frame's picture alone; the camera's own fields, such as its lens, keep what is written to them.
class ICameraExtension
{
public:
    virtual void OnCameraStage(VirtualCamera &aCamera, ECameraStage aStage, Vector3 &aPosition,
                               Quaternion &aRotation) = 0;

protected:
    ~ICameraExtension() = default;
};
}
