/*
 * Each time the object is enabled, every track entry of the skeleton graphic beside it is set back
 * to time 0; without such a graphic nothing happens.
 */
#include "client/ui/animation/SkeletonAutoPlayer.h"

#include "engine/core/Describe.h"

using namespace Engine;

namespace Quillmark::UI
{
static const auto description = Describe<SkeletonAutoPlayer, Component>("Quillmark.UI.SkeletonAutoPlayer");

void SkeletonAutoPlayer::OnEnable()
{
    auto *graphic = Owner().Get<SkeletonGraphic>();
    if (!graphic) return;
    for (const SkeletonTracks::Play &play : graphic->Tracks()->All()) play->SetTime(0);
}
}
