/*
 * Describes four components and their members by name and gives two of them behaviour; the other
 * two only hold references for other code. Nothing here reads the constants: they exist for what
 * building them does during static initialisation.
 */
#include "client/sky/values/RendererParts.h"

#include "engine/core/Describe.h"
#include "engine/render/SceneLight.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

static const auto order = Describe<MeshRenderSettingOrder, Component>("MeshRenderSettingOrder")
                              .Members<&MeshRenderSettingOrder::meshRender, &MeshRenderSettingOrder::sortingorder>();
static const auto lightmaps =
    Describe<TestLightIndex, Component>("TestLightIndex")
        .Members<&TestLightIndex::firstLightmap, &TestLightIndex::secondLightmap, &TestLightIndex::lightmapDataCount>();
static const auto effect = Describe<EffectInterface, Component>("EffectInterface")
                               .Members<&EffectInterface::Renderers, &EffectInterface::Materials>();
static const auto model =
    Describe<ModelInterface, Component>("ModelInterface")
        .Members<&ModelInterface::body_opaque, &ModelInterface::body_transparent, &ModelInterface::weapon_opaque,
                 &ModelInterface::weapon_transparent, &ModelInterface::slot_chest, &ModelInterface::slot_lhand,
                 &ModelInterface::slot_rhand, &ModelInterface::slot_top, &ModelInterface::slot_zero,
                 &ModelInterface::slot_outer_head, &ModelInterface::Renderers, &ModelInterface::Materials>();

void MeshRenderSettingOrder::OnStart()
{
    // A renderer named by the template is kept, and only the component's own object is searched.
    if (!meshRender) meshRender = Owner().Get<MeshRenderer>();
}

void MeshRenderSettingOrder::OnUpdate()
{
    // Written on every update, so a new sortingorder takes effect at the next one and other
    // writers are overruled.
    if (meshRender) meshRender->Order = sortingorder;
}

void TestLightIndex::OnStart()
{
    // Replaces the whole list: index 0 is now the first picture and index 1 the second.
    SceneLight::Current()->Lightmaps = {std::make_shared<Lightmap>(firstLightmap),
                                        std::make_shared<Lightmap>(secondLightmap)};
}
