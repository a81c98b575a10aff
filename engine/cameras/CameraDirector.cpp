/*
 * Once a frame, in the camera phase, the active directors bring the view of the chosen virtual
 * camera to the real camera on their object. Direct() asks VirtualCamera::Choice() what to show,
 * Choose() starts a blend when that has changed, and Blended() mixes the old view with the new one
 * until mAge reaches mTime. A blend sets off from the real camera's own transform and lens, so
 * from what was shown last.
 */
#include "engine/cameras/CameraDirector.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/render/Camera.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"

namespace Engine
{
static const auto blend = Describe<ECameraBlend>("Engine.ECameraBlend")
                              .Members<ECameraBlend::CUT, ECameraBlend::EASE_IN_OUT, ECameraBlend::LINEAR,
                                       ECameraBlend::EASE_IN, ECameraBlend::EASE_OUT>();
static const auto description = Describe<CameraDirector, Component>("Engine.CameraDirector")
                                    .Members<&CameraDirector::Blend, &CameraDirector::BlendTime>();

namespace
{
std::vector<CameraDirector *> active;

void DirectAll()
{
    for (CameraDirector *director : std::vector(active)) // extensions of virtual cameras may change the list
        if (director->IsActive()) director->Direct();
}

const bool registered = (Frame::On(EPhase::CAMERAS, &DirectAll), true);

float Eased(ECameraBlend aStyle, float aPart)
{
    switch (aStyle)
    {
    case ECameraBlend::LINEAR: return aPart;
    case ECameraBlend::EASE_IN: return aPart * aPart;
    case ECameraBlend::EASE_OUT: return aPart * (2 - aPart);
    default: return aPart * aPart * (3 - 2 * aPart); // also for numbers that name no style
    }
}
}

void CameraDirector::Direct()
{
    auto *camera = Owner().Get<Camera>();
    VirtualCamera *choice = camera ? VirtualCamera::Choice() : nullptr;
    if (!choice)
    {
        // Forgetting it sends the next choice through Choose(), even if it is the same camera
        // again.
        mShown = nullptr;
        return;
    }

    Engine::Transform &own = Transform();
    if (choice != mShown.Get()) Choose(*choice, {own.Position(), own.Rotation(), *camera});
    else mAge += Time::Delta();

    const CameraView view = Blended(choice->View());
    if (view.Position != own.Position()) own.SetPosition(view.Position);
    if (view.Rotation != own.Rotation()) own.SetRotation(view.Rotation);
    static_cast<Lens &>(*camera) = view.Lens;
}

void CameraDirector::Choose(VirtualCamera &aCamera, const CameraView &aSeen)
{
    // A blend that is cut short has a mixed view, which no camera gives, so mFrom stays frozen;
    // otherwise the camera being left goes on moving.
    mBefore = mAge < mTime ? nullptr : mShown;
    mFrom = aSeen;
    mShown = &aCamera;
    mStyle = Blend;
    mAge = 0;
    // The exchange stands first so that a cut counts as a beginning too; the very first choice is
    // shown at once.
    mTime = std::exchange(mHasBegun, true) && Blend != ECameraBlend::CUT ? BlendTime : 0;
    mTurn = {};
}

CameraView CameraDirector::Blended(const CameraView &aTo)
{
    // A time of 0 ends here, before anything is divided by it.
    if (!(mAge < mTime)) return aTo;
    if (mBefore && mBefore->IsActive()) mFrom = mBefore->View();
    // There is nothing between a view with perspective and one without.
    if ((mFrom.Lens.FieldOfView > 0) != (aTo.Lens.FieldOfView > 0)) return aTo;

    // By angles, as that keeps the horizon level; and on the same way round once it has begun.
    const Vector3 from = ToEuler(mFrom.Rotation), turn = ToEuler(aTo.Rotation) - from;
    // Of all equal turns, the one nearest to the last frame's, and at first the shortest: from 350
    // to 10 degrees, -340 becomes 20.
    mTurn = turn - 360.0f * glm::round((turn - mTurn) / 360.0f);
    const float part = Eased(mStyle, mAge / mTime);
    const auto mix = [&](float Lens::*aField) { return glm::mix(mFrom.Lens.*aField, aTo.Lens.*aField, part); };
    return {glm::mix(mFrom.Position, aTo.Position, part),
            FromEuler(from + mTurn * part),
            {mix(&Lens::Height), mix(&Lens::FieldOfView), mix(&Lens::Near), mix(&Lens::Far)}};
}

void CameraDirector::OnEnable()
{
    mShown = nullptr;
    active.push_back(this);
}

void CameraDirector::OnDisable() { std::erase(active, this); }
}
