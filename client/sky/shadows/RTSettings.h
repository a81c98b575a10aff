#pragma once

#include "client/sky/passes/FilterMode.h"
#include "engine/render/RenderTexture.h"

/// What a texture to draw on shall be like, also for cards that can't draw on every format.
struct RTSettings
{
    using EFormat = Engine::TargetForm::EFormat;

    /// For whoever fills one in and uses it at once.
    static const std::shared_ptr<RTSettings> instance;

    std::string name;
    int32_t width = 1, height = 1;
    int32_t depth = 0; // bits; with any, near things cover others
    int32_t msaaSamples = 1;
    bool mipmaps = false;
    Engine::Texture::EWrap wrap = Engine::Texture::EWrap::CLAMP;
    FilterMode filer = FilterMode::Bilinear;
    EFormat format = EFormat::USUAL;
    /// Formats of which the first that the card can draw on stands in for the wanted one.
    std::vector<EFormat> fallbackFormats;

    void Reset() { *this = {}; }
};

inline const std::shared_ptr<RTSettings> RTSettings::instance = std::make_shared<RTSettings>();
