#include "client/ui/widgets/GrayGroup.h"

#include "client/assets/AssetMgr.h"
#include "engine/core/Describe.h"
#include "engine/ui/LiveGraphic.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;

namespace Quillmark::UI
{
static const auto graphicDescription =
    Describe<GrayedGraphic>("Quillmark.UI.GrayedGraphic").Members<&GrayedGraphic::What, &GrayedGraphic::Material>();
static const auto description = Describe<GrayGroup, Component>("Quillmark.UI.GrayGroup")
                                    .Members<&GrayGroup::gray, &GrayGroup::graphics>()
                                    .Derived<&GrayGroup::Gray, &GrayGroup::SetGray>();

namespace
{
/// All wear the same one. As long as it is shown anywhere, it stays loaded.
Ref<Material> material;

bool IsGray(const Graphic &aGraphic) { return material && aGraphic.Material() == material.Get(); }
}

void GrayGroup::SetGray(bool aGray)
{
    if (std::exchange(gray, aGray) == aGray || Owner().IsTemplate()) return;
    if (gray) TurnGray();
    else TurnBack();
}

void GrayGroup::TurnGray()
{
    if (!material) material = AssetMgr::GetAssetMaterial(matpath, nullptr);
    if (!material) return;
    for (Graphic *graphic : Owner().GetAllBelow<Graphic>(true)) TurnGray(*graphic);
    for (LiveGraphic *graphic : Owner().GetAllBelow<LiveGraphic>(true)) graphic->IsGray = true;
}

void GrayGroup::TurnGray(Graphic &aGraphic)
{
    if (IsGray(aGraphic)) return; // its own is known already
    graphics.push_back({&aGraphic, aGraphic.Material()});
    aGraphic.SetMaterial(material.Get());
}

void GrayGroup::Match(Graphic &aGraphic)
{
    GrayGroup *group = material ? FindAbove(aGraphic) : nullptr;
    if (!group)
    {
        if (IsGray(aGraphic)) aGraphic.SetMaterial(nullptr);
        return;
    }
    if (IsGray(aGraphic)) return;
    std::erase_if(group->graphics, [&](const GrayedGraphic &aBefore) { return aBefore.What.Get() == &aGraphic; });
    group->TurnGray(aGraphic);
}

void GrayGroup::TurnBack()
{
    for (const GrayedGraphic &before : std::exchange(graphics, {}))
    {
        Graphic *graphic = before.What.Get();
        if (!graphic || (graphic->Material() && !IsGray(*graphic))) continue; // it has been given a new one
        if (GrayGroup *other = FindAbove(*graphic, this)) other->graphics.push_back(before);
        else graphic->SetMaterial(before.Material.Get());
    }
    // Of copies of grey graphics, nobody knows their own.
    for (Graphic *graphic : Owner().GetAllBelow<Graphic>(true))
        if (IsGray(*graphic) && !FindAbove(*graphic, this)) graphic->SetMaterial(nullptr);
    for (LiveGraphic *graphic : Owner().GetAllBelow<LiveGraphic>(true)) graphic->IsGray = FindAbove(*graphic, this);
}

GrayGroup *GrayGroup::FindAbove(const Graphic &aGraphic, const GrayGroup *aBut)
{
    for (const Engine::Transform *above = &aGraphic.Transform(); above; above = above->Parent())
        if (auto *group = above->Owner().Get<GrayGroup>(); group && group->gray && group != aBut) return group;
    return nullptr;
}

void GrayGroup::OnCreate()
{
    if (gray) TurnGray();
}

void GrayGroup::OnDestroy() { SetGray(false); }
}
