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
static const auto description = Describe<GrayGroup, Component>("Quillmark.UI.GrayGroup")
                                    .Members<&GrayGroup::gray, &GrayGroup::mMaterial>()
                                    .Derived<&GrayGroup::Gray, &GrayGroup::SetGray>();

namespace
{
/// All wear the same one. As long as it is shown anywhere, it stays loaded.
Ref<Material> material;

bool IsGray(const Graphic &aGraphic) { return material && aGraphic.ShownMaterial() == material.Get(); }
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
    mMaterial = material;
    mTreeVersion = Transform().TreeVersion();
    if (!material)
    {
        Canvas::BeforeDraw -= Bind(this, &GrayGroup::Follow); // the log has told it once
        return;
    }
    const auto before = std::exchange(mGraphics, {});
    for (Graphic *graphic : Owner().GetAllBelow<Graphic>(true))
    {
        if (graphic->Is(ClassOf<LiveGraphic>())) static_cast<LiveGraphic *>(graphic)->IsGray = true;
        const bool isNew = !before.contains(graphic);
        const bool isCopy = isNew && graphic->IsReplaced; // of a gray one, as in the rows of a list
        if (isNew && !aWithNewTexts && !isCopy && graphic->Is(ClassOf<Label>())) continue;
        if (isNew) TurnGray(*graphic); // a script may have given the others another material since
        mGraphics.insert(graphic);
    }
    for (const Ref<Graphic> &graphic : before)
        if (graphic && !mGraphics.contains(graphic)) TurnBack(*graphic); // it has left
}

void GrayGroup::TurnGray(Graphic &aGraphic)
{
    if (!IsGray(aGraphic)) aGraphic.ShowWith(material.Get());
}

void GrayGroup::Match(Graphic &aGraphic)
{
    GrayGroup *group = material ? FindAbove(aGraphic) : nullptr;
    if (!group) return;
    TurnGray(aGraphic);
    group->mGraphics.insert(&aGraphic);
}

void GrayGroup::TurnBack()
{
    Canvas::BeforeDraw -= Bind(this, &GrayGroup::Follow);
    mMaterial = nullptr;
    for (Graphic *graphic : Owner().GetAllBelow<Graphic>(true)) mGraphics.insert(graphic);
    for (const Ref<Graphic> &graphic : std::exchange(mGraphics, {}))
        if (graphic) TurnBack(*graphic);
}

void GrayGroup::TurnBack(Graphic &aGraphic) const
{
    GrayGroup *other = FindAbove(aGraphic, this);
    if (aGraphic.Is(ClassOf<LiveGraphic>())) static_cast<LiveGraphic &>(aGraphic).IsGray = other;
    if (other) other->mGraphics.insert(&aGraphic); // it may leave that too
    else aGraphic.ShowWith(nullptr);
    if (!other && IsGray(aGraphic)) aGraphic.SetMaterial(nullptr); // a template has stored it so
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
