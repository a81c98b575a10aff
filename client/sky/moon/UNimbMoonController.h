#pragma once

#include "client/assets/TextureCache.h"
#include "engine/scene/Component.h"

/// Gives the moon its face: for each day since the new moon there is a picture, and shaders get that of the sky's date.
class UNimbMoonController : public Engine::Component
{
public:
    /// Where the pictures are, from "moon_1.png" on.
    std::string m_MoonTexDir = "rendering/moon/";
    /// The picture that shows now, without its ending.
    std::string m_CurTexName;
    /// The date of that one. It stays as it is where the sky has no clock.
    int32_t m_Year = 2019, m_Month = 2, m_Day = 18;

    void Init();
    void UpdateMoonTexture();
    /// The sky's date is another one, or there is none.
    bool IsTimeStateDirty() const;

    /// A picture, which stays loaded. None if there is no such one, which is logged. The path may leave out
    /// "Assets/GameResources/".
    static Engine::Texture *GetTextureFromCache(const std::string &path);
    /// Before a restart: gives back all that is held.
    static void releaseAssetReference();

    void OnStart() override { Init(); }
    void OnUpdate() override;

private:
    void TakeDate();

    static Quillmark::Framework::AssetManager::TextureCache mTextureDict;
    std::string mMissing; // a picture that isn't there, so that it isn't looked for in every frame
};
