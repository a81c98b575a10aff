#pragma once

#include "client/world/sprites/SpriteAssetBase.h"
#include "engine/render/Camera.h"

namespace Quillmark::Framework::SpriteAsset
{
/// Turns the flat figure on its object to a camera, about the vertical axis, and shows it as seen from there: from the
/// front where it faces the camera.
class SpriteBillboard : public Engine::Component
{
public:
    /// What it faces on the ground, along x and z, until it is told.
    Engine::Vector2 AxisZ{0, 1};

    Engine::Camera *LookAtCamera() const { return mLookAtCamera.Get(); }
    void SetLookAtCamera(Engine::Camera *aCamera);
    void SetDirection(const Engine::Vector2 &aForward);

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    /// Is called after the cameras have moved.
    static void TurnAll();
    static const bool REGISTERED;
    void Turn(const Engine::Vector3 &aCamera);

    Engine::Ref<Engine::Camera> mLookAtCamera;
    Engine::Ref<SpriteAssetBase> mSpriteAsset;
    Engine::Vector2 mForward{};
    // What it was turned by last.
    std::optional<Engine::Vector3> mSeenFrom;
    uint32_t mVersion = 0;
};
}
