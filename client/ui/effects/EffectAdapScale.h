#pragma once

#include "engine/scene/Component.h"

namespace Quillmark::GD::UI
{
/// On which screens an effect grows.
enum class AdapMode : int32_t
{
    Width,  // wider ones than 16:9
    Heigth, // narrower ones
    All,
};

/// Scales its object when it first appears, by how far the screen is from 16:9, so that an effect made for that fills
/// others too.
class EffectAdapScale : public Engine::Component
{
public:
    AdapMode adpMode = AdapMode::Width;

    /// 0 is 16:9, 1 is wider and 2 is narrower.
    static int32_t resolutionType;
    /// So many times as wide for its height as 16:9.
    static float real2Standard;
    static bool inited;

    /// Takes the screen as it is, once for all.
    static void Init();
    void xx();

    void OnStart() override;
};
}
