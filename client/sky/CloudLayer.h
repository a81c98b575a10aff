#pragma once

#include "client/sky/SkyMesh.h"

/// The base of clouds: a shader draws them on the inside of a dome around the world. Those of a sky, on its object or
/// below, aren't seen while another one covers it.
class CloudLayer : public Engine::Component
{
public:
    /// The shader that draws the clouds. Without one, the component switches itself off.
    Engine::Ref<Engine::Shader> CloudShader;
    Engine::Ref<Engine::Texture> CloudTexture;
    /// Another dome than the usual one.
    Engine::Kept<Engine::Mesh> m_SkyDome;

    /// The layer's own material, for that shader.
    Engine::Material *GetMaterial() const { return mMaterial.Get(); }

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

protected:
    /// Is called once in each frame, before the clouds are drawn.
    virtual void Prepare() {}

private:
    void Show();
    void TakeDome();

    Engine::Kept<Engine::Material> mMaterial;
    SkyMesh mSky;
};
