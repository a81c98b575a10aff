#include "client/world/scene/RoomParts.h"

#include "engine/core/Describe.h"
#include "engine/scene/SceneObject.h"

#include <charconv>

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
    if (!MR) MR = Owner().Get<MeshRenderer>();
    if (!MR) return;
    MR->Lightmap = LightmapIndex;
    MR->LightmapPlace = LightmapScaleOffset;
}

void RoomConfig::OnCreate()
{
    const std::string &name = Name();
    const char *end = name.data() + name.size();
    int32_t number = 0;
    const auto [rest, error] = std::from_chars(name.data(), end, number);
    MyIndex = rest == end && error == std::errc() ? number : 0;
}
}
