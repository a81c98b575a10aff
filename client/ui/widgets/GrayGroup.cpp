#include "client/ui/widgets/GrayGroup.h"

#include "client/assets/AssetMgr.h"
#include "engine/core/Describe.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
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
    if (gray) Begin();
    else TurnBack();
}

void GrayGroup::Begin()
{
    Canvas::BeforeDraw -= Bind(this, &GrayGroup::Follow); // it may have begun before it was created
    Canvas::BeforeDraw += Bind(this, &GrayGroup::Follow);
    TurnGray(true);
}

void GrayGroup::Follow()
{
    if (mTreeVersion != Transform().TreeVersion()) TurnGray(false);
}

void GrayGroup::TurnGray(bool aWithNewTexts)
{
    if (!material) material = AssetMgr::GetAssetMaterial(matpath, nullptr);
    mTreeVersion = Transform().TreeVersion();
    if (!material)
    {
        Canvas::BeforeDraw -= Bind(this, &GrayGroup::Follow); // the log has told it once
        return;
    }
    std::unordered_map<Ref<Graphic>, GrayedGraphic> known;
    for (GrayedGraphic &one : std::exchange(graphics, {})) known.emplace(one.What, std::move(one));
    for (Graphic *graphic : Owner().GetAllBelow<Graphic>(true))
    {
        if (graphic->Is(ClassOf<LiveGraphic>())) static_cast<LiveGraphic *>(graphic)->IsGray = true;
        if (const auto one = known.extract(graphic)) graphics.push_back(one.mapped());
        else if (aWithNewTexts || !graphic->Is(ClassOf<Label>())) TurnGray(*graphic);
    }
    for (const auto &[graphic, one] : known) TurnBack(one); // it has left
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
    if (!group || IsGray(aGraphic)) return;
    std::erase_if(group->graphics, [&](const GrayedGraphic &aBefore) { return aBefore.What.Get() == &aGraphic; });
    group->TurnGray(aGraphic);
}

void GrayGroup::TurnBack()
{
    Canvas::BeforeDraw -= Bind(this, &GrayGroup::Follow);
    for (const GrayedGraphic &before : std::exchange(graphics, {})) TurnBack(before);
    // Of copies of grey graphics, nobody knows their own.
    for (Graphic *graphic : Owner().GetAllBelow<Graphic>(true))
        if (IsGray(*graphic) && !FindAbove(*graphic, this)) TurnBack({graphic, nullptr});
}

void GrayGroup::TurnBack(const GrayedGraphic &aBefore)
{
    Graphic *graphic = aBefore.What.Get();
    if (!graphic) return;
    GrayGroup *other = FindAbove(*graphic, this);
    if (graphic->Is(ClassOf<LiveGraphic>())) static_cast<LiveGraphic *>(graphic)->IsGray = other;
    if (graphic->Material() && !IsGray(*graphic)) return; // it has been given a new one
    if (other) other->graphics.push_back(aBefore);
    else graphic->SetMaterial(aBefore.Material.Get());
}

GrayGroup *GrayGroup::FindAbove(const Graphic &aGraphic, const GrayGroup *aBut)
{
    for (const Engine::Transform *above = &aGraphic.Transform(); above; above = above->Parent())
        if (auto *group = above->Owner().Get<GrayGroup>(); group && group->gray && group != aBut) return group;
    return nullptr;
}

void GrayGroup::OnCreate()
{
    if (gray) Begin();
}

void GrayGroup::OnDestroy() { SetGray(false); }
}
