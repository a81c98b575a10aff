#pragma once

#include "engine/cameras/VirtualCamera.h"

namespace Engine
{
/// How one camera's view becomes another's.
enum class ECameraBlend : int32_t
{
    CUT,
    EASE_IN_OUT,
    LINEAR,
    EASE_IN,
    EASE_OUT,
};

/// Shows through the camera on its object what the chosen virtual camera sees, and takes its time to go over to another
/// one. While there is none, the camera is left alone.
class CameraDirector : public Component
{
public:
    ECameraBlend Blend = ECameraBlend::EASE_IN_OUT;
    float BlendTime = 1;

    void Direct();

    void OnEnable() override;
    void OnDisable() override;

private:
    void Choose(VirtualCamera &aCamera, const CameraView &aSeen);
    CameraView Blended(const CameraView &aTo);

    Ref<VirtualCamera> mShown, mBefore; // the one that is being left, as long as it goes on
    CameraView mFrom;                   // what the one that is left has seen last
    ECameraBlend mStyle = ECameraBlend::CUT;
    float mAge = 0, mTime = 0; // seconds of the blend: how many have gone by, and how many it takes
    Vector3 mTurn{};           // by how many degrees the blend turns in all
    bool mHasBegun = false;
};
}
