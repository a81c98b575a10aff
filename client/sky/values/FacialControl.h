#pragma once

#include "client/world/characters/BxpressionTextures.h"

#include "engine/scene/SceneObject.h"

/// Shows a character's face by a row of pictures, on the material of its object. An animation goes through them.
class FacialControl : public Engine::Component
{
public:
    Engine::Ref<SDFacial::BxpressionTextures> bxpressionTextures;
    /// The properties of the material that show face and mouth. Nothing sets the mouth yet.
    std::string mainTex = "_MainTex", mouthTex = "_MouthTex";
    /// Which of the row's faces shows, from 0 for the first to 1 for the last.
    float animitionID = 0;
    /// Which face, from 0.
    int32_t texID = 0;
    std::map<int32_t, SDFacial::BxpressionTextures::Frames> facialTex;

    /// Shows that part of the row now.
    void SetCharacterFacial(float keyFrame);

    void OnEnable() override;
    void OnUpdate() override;
};
