/*
 * Keeps a list of a character's renderers with their native materials, and changes what they show.
 * Most functions first call FindRenderers, which fills the list again if none of its renderers is
 * below this object any more. Replacements and predefined looks go through Put, which settles the
 * drawing queue, while properties, keywords and fades go through EachMaterial to the materials
 * worn at that moment. A fade lives in mFade and is driven by the main loop's update event, so
 * beginning and ending it must keep the two in step.
 */
#include "client/world/characters/AvatarExtended.h"

#include "client/core/Log.h"
#include "client/core/MainLoop.h"
#include "engine/core/Describe.h"
#include "engine/render/LitRenderer.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::Framework::SceneEx
{
static const auto infos =
    Describe<MaterialInfo>("Quillmark.Framework.SceneEx.MaterialInfo")
        .Constructor<>()
        .Members<&MaterialInfo::RendererComp, &MaterialInfo::MaterialNative, &MaterialInfo::MaterialNativeName,
                 &MaterialInfo::DefaultQueue, &MaterialInfo::MaterialReplaceInstance>();
static const auto defines = Describe<MaterialDefine>("Quillmark.Framework.SceneEx.MaterialDefine")
                                .Constructor<>()
                                .Members<&MaterialDefine::name, &MaterialDefine::materialArr>();
static const auto hangPoints = Describe<CustomHangPoint>("Quillmark.Framework.SceneEx.CustomHangPoint")
                                   .Constructor<>()
                                   .Constructor<std::string, Transform *>()
                                   .Members<&CustomHangPoint::name, &CustomHangPoint::CustomHangPointTr>();
static const auto settings =
    Describe<CustomSetting>("Quillmark.Framework.SceneEx.CustomSetting")
        .Constructor<>()
        .Members<&CustomSetting::name, &CustomSetting::customValue, &CustomSetting::customDescription>();

using Avatar = AvatarExtended;
static const auto description =
    Describe<Avatar, Component>("Quillmark.Framework.SceneEx.AvatarExtended")
        .Members<&Avatar::body_opaque, &Avatar::body_transparent, &Avatar::weapon_opaque, &Avatar::weapon_transparent,
                 &Avatar::slot_chest, &Avatar::slot_lhand, &Avatar::slot_rhand, &Avatar::slot_top, &Avatar::slot_zero,
                 &Avatar::slot_outer_head, &Avatar::slot_weapon, &Avatar::slot_rweapon, &Avatar::slot_lweapon,
                 &Avatar::slot_foots, &Avatar::slot_seaplane, &Avatar::slot_td_hit, &Avatar::MaterialInfoArray,
                 &Avatar::PredefinedMaterial, &Avatar::CustomMountPoints, &Avatar::CustomSettings>()
        .Members<&Avatar::FindMaterialInfo, &Avatar::OffsetRenderQueue, &Avatar::RevertRenderQueue,
                 &Avatar::SetShadowHeight, &Avatar::ReplacePredefinedMaterial, &Avatar::ReplaceMaterial,
                 &Avatar::ModifyMaterialAttri, &Avatar::AlphaTransitTo,
                 static_cast<void (Avatar::*)(const std::string &, float)>(&Avatar::SetMaterialProperty),
                 static_cast<void (Avatar::*)(const std::string &, float, float, float, float)>(
                     &Avatar::SetMaterialProperty)>()
        .Defaults<&Avatar::ReplacePredefinedMaterial>({std::string()})
        .Defaults<&Avatar::ReplaceMaterial>({nullptr})
        .Defaults<&Avatar::AlphaTransitTo>({nullptr});

static constexpr const char *SHADOW_PLANE = "_ShadowPlane";

static bool IsSolid(int32_t aQueue) { return aQueue <= Material::LAST_SOLID_QUEUE; }

// Spaces go first, so that a part is found however it was set off: "hero_body.mat (Instance)"
// becomes "hero_body.mat(Instance)", then "hero_body.mat", then "hero_body". The inner loop also
// removes a part that occurs several times.
static std::string PlainName(std::string aName)
{
    // The cast matters, as isspace isn't defined for negative letters.
    std::erase_if(aName, [](char aLetter) { return std::isspace(uint8_t(aLetter)); });
    for (const std::string_view part : {"(Instance)", ".mat"})
        for (size_t at; (at = aName.find(part)) != aName.npos;) aName.erase(at, part.size());
    return aName;
}

void Avatar::OnCreate()
{
    const auto isCopied = [](const std::shared_ptr<MaterialInfo> &aInfo)
    { return aInfo && aInfo->MaterialNative && !aInfo->MaterialNative->IsShared(); };
    // A copy has its materials already, and may wear others over them.
    if (std::ranges::none_of(MaterialInfoArray, isCopied)) return FindMaterialInfo();
    // FindMaterialInfo would take a material worn over the native one for the native one itself,
    // so here the recorded ones stay and are only passed to Own.
    for (const std::shared_ptr<MaterialInfo> &info : MaterialInfoArray)
        if (info && info->RendererComp && info->MaterialNative)
            Material::Own(info->MaterialNative, *info->RendererComp, info->RendererComp.Get());
}

// Works on what is worn now: a value set while a replacement is on doesn't reach the native
// material beneath it.
template <class F>
void Avatar::EachMaterial(F &&aCall)
{
    FindRenderers();
    for (const std::shared_ptr<MaterialInfo> &info : MaterialInfoArray)
        if (info && info->RendererComp && info->RendererComp->Material())
            aCall(*info->RendererComp, *info->RendererComp->OwnMaterial());
}

void Avatar::FindRenderers()
{
    // Climbs from the renderer through its parents, and ends with null if it gets past the top
    // without meeting this object. An ended renderer counts as not there.
    const auto isThere = [this](const std::shared_ptr<MaterialInfo> &aInfo)
    {
        const Engine::Transform *above = aInfo && aInfo->RendererComp ? &aInfo->RendererComp->Transform() : nullptr;
        while (above && above != &Transform()) above = above->Parent();
        return above;
    };
    // One renderer that is left is enough to keep the whole list as it is.
    if (std::ranges::any_of(MaterialInfoArray, isThere)) return;
    const std::vector<LitRenderer *> model = Owner().GetAllBelow<LitRenderer>(true);
    // Between two models the old entries stay, until there is something to replace them.
    if (model.empty()) return;
    MaterialInfoArray.clear();
    for (LitRenderer *renderer : model)
    {
        // The order made here is the one by which ReplacePredefinedMaterial matches the materials
        // of a look.
        MaterialInfoArray.emplace_back(new MaterialInfo())->RendererComp = renderer;
        TakeMaterials(*MaterialInfoArray.back());
    }
}

// Without a material the name becomes empty, which makes ReplaceMaterial pass over this entry, and
// DefaultQueue keeps its former value.
void Avatar::TakeMaterials(MaterialInfo &aInfo)
{
    Drawable *renderer = aInfo.RendererComp.Get();
    Kept<Material> &native = aInfo.MaterialNative;
    native = renderer && renderer->Material() ? renderer->OwnMaterial() : nullptr;
    aInfo.MaterialNativeName = native ? PlainName(native->Name()) : "";
    if (native) aInfo.DefaultQueue = native->OwnQueue(renderer->UsualQueue());
}

void Avatar::FindMaterialInfo()
{
    FindRenderers();
    // Renderers that were in the list already need this too, as FindRenderers takes materials only
    // for a list that it has just built.
    for (const std::shared_ptr<MaterialInfo> &info : MaterialInfoArray)
        if (info) TakeMaterials(*info);
    for (const std::shared_ptr<MaterialDefine> &define : PredefinedMaterial)
        if (define)
            for (Kept<Material> &material : define->materialArr)
                if (material) Material::Own(material, *this); // another character may have the same material
}

void Avatar::ReplacePredefinedMaterial(const std::string &aName)
{
    FindRenderers();
    const auto isWanted = [&](const std::shared_ptr<MaterialDefine> &aDefine)
    { return aDefine && aDefine->name == aName; };
    const auto found = std::ranges::find_if(PredefinedMaterial, isWanted);
    if (!aName.empty() && found == PredefinedMaterial.end()) return Log::Warn("material " + aName + " not found");
    // Thrown before any renderer is touched, so the character keeps its looks whole.
    if (!aName.empty() && std::ranges::count_if(PredefinedMaterial, isWanted) > 1)
        throw std::invalid_argument(ToText() + " has two looks named \"" + aName + '"');

    // Entry i of the list gets material i of the look. Entries without a renderer are skipped but
    // still counted, or all after them would get their neighbour's material.
    for (size_t i = 0; i < MaterialInfoArray.size(); ++i)
    {
        MaterialInfo *info = MaterialInfoArray[i].get();
        if (!info || !info->RendererComp)
        {
            Log::Warn("null renderer in MaterialInfoArray " + Owner().Name());
            continue;
        }
        Kept<Material> material = info->MaterialNative;
        if (!aName.empty())
        {
            std::vector<Kept<Material>> &look = (*found)->materialArr;
            // A look may be shorter than the list or have gaps; those renderers keep what they
            // wear.
            if (i >= look.size() || !look[i])
            {
                Log::Warn("missing material for " + aName + " in avatar predefined material list");
                continue;
            }
            material = &Material::Own(look[i], *this); // scripts may have put a shared one there
        }
        if (!material) continue;
        const Material *shown = info->RendererComp->Material();
        const Vector4 *plane = shown ? shown->Vectors.Find(SHADOW_PLANE) : nullptr;
        // Brings the ground's height over to the new material, which SetShadowHeight hasn't
        // reached. Both may be the same material, so the value is copied before the subscript can
        // change the container that it lies in.
        if (plane) material->Vectors[SHADOW_PLANE] = Vector4(*plane);
        Put(*info, material.Get());
    }
}

// Needs a renderer and a material, which both callers have checked.
void Avatar::Put(MaterialInfo &aInfo, Material *aMaterial)
{
    const Material *native = aInfo.MaterialNative.Get();
    const int32_t usual = aInfo.RendererComp->UsualQueue();
    // The queue also tells whether one sees through it, which is the new material's own.
    if (native && IsSolid(native->OwnQueue(usual)) == IsSolid(aMaterial->OwnQueue(usual)))
        aMaterial->Queue = native->OwnQueue(usual);
    aInfo.RendererComp->SetMaterial(aMaterial);
}

void Avatar::ReplaceMaterial(Material *aMaterial)
{
    FindRenderers();
    if (!aMaterial)
    {
        for (const std::shared_ptr<MaterialInfo> &info : MaterialInfoArray)
        {
            if (!info) continue;
            // The native material goes back directly, without Put, as it has its own queue
            // already.
            if (info->RendererComp && info->MaterialNative) info->RendererComp->SetMaterial(info->MaterialNative.Get());
            info->MaterialReplaceInstance = nullptr;
        }
        return;
    }
    for (const std::shared_ptr<MaterialInfo> &info : MaterialInfoArray)
    {
        // An empty name has to be skipped, for every name begins with it.
        if (!info || !info->RendererComp || info->MaterialNativeName.empty()) continue;
        // The first match in the list's order wins: with "hero" before "hero_body", a
        // "hero_body_gold" goes to "hero".
        if (!aMaterial->Name().starts_with(info->MaterialNativeName)) continue;
        info->MaterialReplaceInstance = Material::MakeOwn(aMaterial, *this);
        // Ends the search, so that one renderer at most is changed and the warning below is for no
        // match at all.
        return Put(*info, info->MaterialReplaceInstance.Get());
    }
    Log::Warn("not found corresponding material for " + aMaterial->Name() + ", replace failed");
}

void Avatar::SetMaterialProperty(const std::string &aName, float aValue)
{
    EachMaterial([&](const Drawable &, Material &aMaterial) { aMaterial.Floats[aName] = aValue; });
}

void Avatar::SetMaterialProperty(const std::string &aName, float aR, float aG, float aB, float aA)
{
    EachMaterial([&](const Drawable &, Material &aMaterial) { aMaterial.Colors[aName] = {aR, aG, aB, aA}; });
}

void Avatar::ModifyMaterialAttri(const std::string &aAttri, bool aTag)
{
    EachMaterial([&](const Drawable &, Material &aMaterial) { aMaterial.SetKeyword(aAttri, aTag); });
}

void Avatar::SetShadowHeight(float aValue)
{
    // The first three numbers are a direction straight up, and the fourth is the height.
    EachMaterial([&](const Drawable &, Material &aMaterial)
                 { aMaterial.Vectors[SHADOW_PLANE] = Vector4(0, 1, 0, aValue); });
}

void Avatar::OffsetRenderQueue(int32_t aValue)
{
    FindRenderers();
    for (const std::shared_ptr<MaterialInfo> &info : MaterialInfoArray)
    {
        if (!info || !info->RendererComp) continue;
        // Counted from the present queue, so offsets of 5 and 5 add up to 10. The native material
        // is shifted even while a replacement covers it, and so keeps its place when it comes
        // back.
        for (const Kept<Material> &material : {info->MaterialReplaceInstance, info->MaterialNative})
            if (material) material->Queue = material->OwnQueue(info->RendererComp->UsualQueue()) + aValue;
    }
}

// Takes back all offsets at once, since OffsetRenderQueue leaves DefaultQueue alone.
void Avatar::RevertRenderQueue()
{
    for (const std::shared_ptr<MaterialInfo> &info : MaterialInfoArray)
        if (info)
            for (const Kept<Material> &material : {info->MaterialReplaceInstance, info->MaterialNative})
                if (material) material->Queue = info->DefaultQueue;
}

void Avatar::AlphaTransitTo(float aAlpha, float aTime, const LuaIntegration::ActionVoid &aCallback)
{
    // A refused fade never calls its callback.
    if (mFade) return Log::Warn("alpha transition in progress!");
    std::optional<float> from;
    EachMaterial(
        [&](const Drawable &, const Material &aMaterial)
        {
            // The first material speaks for all: parts with another alpha jump to the common value
            // at the first step.
            if (!from) from = aMaterial.MainColor().a;
        });
    // A time of 2 seconds gives a rate of 0.5. For zero or less, the rate is so high that a frame
    // of 0.016 seconds gives 1600, which Step cuts to 1. Without materials, the fade starts at its
    // goal but still takes its time and calls back.
    mFade = {
        .From = from.value_or(aAlpha), .To = aAlpha, .Rate = aTime > 0 ? 1 / aTime : 100000, .Callback = aCallback};
    MainLoop::Instance(); // makes the loop if nobody has needed it yet
    MainLoop::OnUpdateEvent += Bind(this, &Avatar::Step);
}

// Fading from 1 to 0 at a rate of 0.5, half a second makes a part of 0.25 and an alpha of 0.75.
// The cap at 1 makes the last step land on the goal however long the frame was.
void Avatar::Step(float aSeconds)
{
    mFade->Elapsed += aSeconds;
    const float part = std::min(mFade->Elapsed * mFade->Rate, 1.0f), alpha = glm::mix(mFade->From, mFade->To, part);
    EachMaterial([&](const Drawable &, Material &aMaterial) { aMaterial.Fade(alpha); });
    if (part < 1) return;
    const LuaIntegration::ActionVoid callback = mFade->Callback; // a copy, for the script may begin another fade
    // Has to come before the callback: a fade begun there would be refused while mFade is set, and
    // ending it afterwards would stop the new one.
    EndFade();
    if (!callback.IsGone()) callback();
}

// Leaves the alpha where it is and calls nobody back. The binding must be the same as in
// AlphaTransitTo, or Step would stay on the event and find no fade.
void Avatar::EndFade()
{
    mFade.reset();
    MainLoop::OnUpdateEvent -= Bind(this, &Avatar::Step);
}

void Avatar::OnReused()
{
    if (!mFade) return;
    // Read before EndFade clears it. The higher end is taken, so a fade from 1 to 0 that was cut
    // short leaves the character at 1, as does one from 0 to 1.
    const float seen = std::max(mFade->From, mFade->To);
    EndFade();
    EachMaterial([&](const Drawable &, Material &aMaterial) { aMaterial.Fade(seen); });
}

void Avatar::OnDestroy()
{
    // Takes Step off the loop's event, which would otherwise still hold it.
    if (mFade) EndFade();
}
}

namespace Quillmark::Public
{
// Adds a name but no members; they come from the base named here.
static const auto description =
    Describe<AvatarExtendedPublic, Framework::SceneEx::AvatarExtended>("Quillmark.Public.AvatarExtendedPublic");
}
