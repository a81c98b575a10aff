#pragma once

#include "engine/scene/SceneObject.h"

namespace FightDemo
{
/// How a camera flies: W, S, D and A move it, and the mouse turns it while its right button is held.
struct FreeFlight
{
    /// For tools.
    Engine::Vector3 RotateSpeed{};
    /// How fast the mouse turns it.
    float horizontalSpeed = 0.1f, verticalSpeed = 0.1f;
    /// How far the camera moves in each physics step.
    float camSpeed = 0.2f;
    /// In degrees: down, and from z towards x. Until it is first turned, the pitch says how steeply it looks, be it up
    /// or down.
    float mPitchAng = 0, mYawAng = 0;

    /// Goes on from the way that it looks.
    void Begin(const Engine::Transform &aPlace);
    void Fly(Engine::Transform &aPlace) const;
    void Look(Engine::Transform &aPlace);

private:
    bool mLooksUp = false;
};
}
