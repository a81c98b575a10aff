/*
 * Enlarges effects on screens that aren't 16:9. Init measures the screen into values that all
 * instances share, and xx turns them into the scale of one object by its adpMode. OnStart calls
 * Init first, because xx would otherwise work with the starting values and leave the scale at 1.
 */
#include "client/ui/effects/EffectAdapScale.h"

#include "engine/core/Describe.h"
#include "engine/render/Screen.h"
#include "engine/scene/GameEnd.h"
#include "engine/scene/Transform.h"

using namespace Engine;

namespace Quillmark::GD::UI
{
static const auto modes =
    Describe<AdapMode>("Quillmark.GD.UI.AdapMode").Members<AdapMode::Width, AdapMode::Heigth, AdapMode::All>();
static const auto description =
    Describe<EffectAdapScale, Component>("Quillmark.GD.UI.EffectAdapScale")
        .Members<&EffectAdapScale::adpMode, &EffectAdapScale::resolutionType, &EffectAdapScale::real2Standard,
                 &EffectAdapScale::inited, &EffectAdapScale::Init, &EffectAdapScale::xx>();

int32_t EffectAdapScale::resolutionType = 0;
float EffectAdapScale::real2Standard = 1;
bool EffectAdapScale::inited = false;
static const bool registered =
    (GameEnd::Restore<&EffectAdapScale::resolutionType, &EffectAdapScale::real2Standard, &EffectAdapScale::inited>(),
     true);

void EffectAdapScale::Init()
{
    const Vector2 screen = Screen::Size();
    // A screen without a size would divide by zero. It leaves inited false, so a later call tries
    // again.
    if (inited || !(screen.x > 0 && screen.y > 0)) return;
    constexpr float STANDARD = 16.f / 9;
    const float aspect = screen.x / screen.y;
    real2Standard = aspect / STANDARD;
    // 2560 by 1080 gives about 1.33 and type 1; 1024 by 768 gives 0.75 and type 2.
    resolutionType = aspect > STANDARD ? 1 : aspect < STANDARD ? 2 : 0;
    inited = true;
}

void EffectAdapScale::xx()
{
    float scale = 1;
    if (resolutionType == 1 && adpMode != AdapMode::Heigth) scale = real2Standard;
    // The ratio is below 1 here, so it is inverted: 0.75 becomes about 1.33. Thus the scale
    // doesn't fall below 1.
    if (resolutionType == 2 && adpMode != AdapMode::Width) scale = 1 / real2Standard;
    Transform().SetLocalScale(Vector3(scale));
}

void EffectAdapScale::OnStart()
{
    Init();
    xx();
}
}
