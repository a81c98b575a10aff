#pragma once

#include "client/sky/SkyMesh.h"

/// The base of clouds: a shader draws them on the inside of a dome around the world. Those of a sky, on its object or
/// below, aren't seen while another one covers it.
class CloudLayer : public Engine::Component
{
public:
    /// Without one, there are no clouds, and it switches itself off.
    Engine::Ref<Engine::Shader> CloudShader;
    Engine::Ref<Engine::Texture> CloudTexture;
    /// Another dome than the usual one.
    Engine::Kept<Engine::Mesh> m_SkyDome;

    /// Its own, for that shader.
    Engine::Material *GetMaterial() const { return mMaterial.Get(); }

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

protected:
    /// Once in each frame, before it is drawn.
    virtual void Prepare() {}

private:
    void Show();
    void TakeDome();

    Engine::Kept<Engine::Material> mMaterial;
    SkyMesh mSky;
};
