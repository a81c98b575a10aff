/*
 * Each time the graphic is enabled, it counts again as not having left its room.
 */
#include "engine/ui/LiveGraphic.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto description = Describe<LiveGraphic, Graphic>("Engine.LiveGraphic");

void LiveGraphic::OnEnable()
{
    Graphic::OnEnable();
    mRoams = false;
}
}
