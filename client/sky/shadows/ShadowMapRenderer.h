#pragma once

#include "client/config/records/PScrObjDataManager.h"
#include "engine/assets/Kept.h"
#include "engine/render/Camera.h"
#include "engine/render/Material.h"

/// Beside a camera, lets chosen layers throw shadows on whatever has a shader that asks for them: on waves, say. Before
/// the camera draws, another one looks from the light at what the first will see, and draws its casters with the
/// replacement shader of the scene's `PScrObjDataManager`. Shaders know the picture as "_ShadowTexture", the way from
/// the world to it as "_ShadowMatrix", and how dark shadows are as "_ShadowOpacity". Meanwhile, the keyword
/// "OCEAN_BATTLESHADOW" is on for all of them.
class ShadowMapRenderer : public Engine::Component
{
public:
    enum class Dimension : int32_t
    {
        x256 = 256,
        x512 = 512,
        x1024 = 1024,
        x2048 = 2048,
    };

    // For those that are created from now on.
    /// 0: no shadows, 1: shadows with hard edges, 2: with soft ones.
    static inline int32_t shadowLV = 2;
    static inline Dimension textureSize = Dimension::x2048;

    /// The layers that cast shadows, a bit each.
    int32_t castShadowLayers = 0;
    /// How far shadows reach, for a camera that sees 30 degrees. Narrower cameras and high ones add to that.
    float shadowDistance = 8;
    /// The distance at which shadows end in any case.
    float m_fDistanceLimit = 70;
    /// Where shadows begin, as a part of how far they reach.
    float nearPlaneOffset = 0.5f;
    float shadowOpacity = 0.25f;
    bool softShadow = false;
    /// How wide soft edges are, for the shader that makes them.
    float blurSize = 0.6f;
    bool showDebug = false; // for editors: nothing hides the camera here
    /// Shadows fall along this transform's z axis. Low light falls more steeply than it shines, or shadows would never
    /// end.
    Engine::Ref<Engine::Transform> lightTransform;
    bool supportR8 = false;

    /// Draws the shadows' texture. To be called in every frame, before the camera draws.
    void RenderShadowMap();
    /// Softens what was drawn.
    void PostRender();

    /// These fields at once, and an object that the other camera goes below.
    void InitShadowCameraConfig(Engine::Transform *parentCam, float shadowDistance, float nearPlaneOffset,
                                float distanceLimit);
    void ResetCameraDepth();
    /// Switches the shadows that its camera sees on or off.
    void EnableCamera(bool enable);

    void OnCreate() override;
    void OnCull() override { RenderShadowMap(); }
    void OnDisable() override;
    void OnDestroy() override;

private:
    using Corners = std::array<Engine::Vector3, 8>;

    /// What the camera sees between the two distances, in its picture: four near corners, then four far ones.
    Corners BuildFrustrumCorners() const;
    Engine::Vector3 FindFrustrumCenter();
    void UpdateFocus();

    void AllocateTexture();

    static inline Engine::Ref<Engine::RenderTexture> sTexture; // one serves all
    Engine::Kept<Engine::RenderTexture> mTexture;
    Engine::Ref<PScrObjData::PScrObjDataManager> mShaders; // of the scene that it came with
    Engine::Ref<Engine::Camera> mView, mCamera;
    Engine::Ref<Engine::Material> mEdgeFade;
    float focusDiameter = 0; // of the round area that the map shows
    bool mKnowsLight = true;
};
