/*
 * Turns two battle events into clips: MoveCameraUp plays the rising pair, BattleEnd the one that
 * comes down. OnCreate settles which animation is used before OnStart checks its clips and
 * listens.
 */
#include "client/world/battle/CameraMove.h"

#include "client/world/battle/Props.h"
#include "engine/core/Describe.h"

using namespace Engine;
using Event = EventManager::EventType;

static const auto description =
    Describe<CameraMove, Component>("CameraMove").Members<&CameraMove::seaEffectAnim, &CameraMove::animation>();

void CameraMove::OnCreate()
{
    if (!animation) animation = Owner().Get<Animation>();
}

void CameraMove::OnStart()
{
    Props::Check(*this, animation.Get(), {"CameraUp", "CameraDown"});
    // Checked only if it is set, as the camera also moves without it.
    if (seaEffectAnim) Props::Check(*this, seaEffectAnim.Get(), {"GetFaraway", "GetClose"});
    Listen(Event::MoveCameraUp, Bind(this, &CameraMove::Rise));
    Listen(Event::BattleEnd, Bind(this, &CameraMove::ComeDown));
}

void CameraMove::Rise()
{
    if (animation) animation->Play("CameraUp");
    if (seaEffectAnim) seaEffectAnim->Play("GetFaraway");
}

void CameraMove::ComeDown()
{
    if (animation) animation->Play("CameraDown");
    if (seaEffectAnim) seaEffectAnim->Play("GetClose");
}
