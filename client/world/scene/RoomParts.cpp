/*
 * Registers the notes on dungeon rooms by name and applies two of them. LightmapParam hands its
 * values to a renderer when it starts, and RoomConfig reads its number when it is created. The
 * detail levels are only described here, as plain data.
 */
#include "client/world/scene/RoomParts.h"

#include "engine/coding/ParseNumber.h"
#include "engine/core/Describe.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Quillmark::Dungeon
{
static const auto light = Describe<LightmapParam, Component>("Quillmark.Dungeon.LightmapParam")
                              .Members<&LightmapParam::LightmapIndex, &LightmapParam::LightmapScaleOffset,
                                       &LightmapParam::Static, &LightmapParam::MR>();
static const auto level =
    Describe<LodLevel>("Quillmark.Dungeon.LodLevel").Members<&LodLevel::Height, &LodLevel::Renderers>();
static const auto levels =
    Describe<LodParam, Component>("Quillmark.Dungeon.LodParam").Members<&LodParam::Apply, &LodParam::LodParams>();
static const auto room = Describe<RoomConfig, Component>("Quillmark.Dungeon.RoomConfig")
                             .Members<&RoomConfig::MyIndex, &RoomConfig::Affects>();

void LightmapParam::OnStart()
{
    // A renderer that is already set wins over the object's own.
    if (!MR) MR = Owner().Get<MeshRenderer>();
    if (!MR) return;
    MR->Lightmap = LightmapIndex;
    MR->LightmapPlace = LightmapScaleOffset;
}

// Room "12" gets 12; a name that is no number gets 0, just like a room named "0".
void RoomConfig::OnCreate() { MyIndex = ParseNumber<int32_t>(Name()).value_or(0); }
}
