/*
 * Passes changes of an effect on to the graphic on its object, if there is one.
 */
#include "engine/ui/MeshEffect.h"

#include "engine/core/Describe.h"

namespace Engine
{
static const auto effect = Describe<MeshEffect, UIPart>("Engine.MeshEffect");

void MeshEffect::MarkMesh() const
{
    if (Graphic *graphic = Owner().Get<Graphic>()) graphic->MarkMesh();
}
}
