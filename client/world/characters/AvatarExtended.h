#pragma once

#include "client/lua/Callbacks.h"
#include "engine/render/Drawable.h"
#include "engine/scene/IReused.h"

namespace Quillmark::Framework::SceneEx
{
/// A renderer of a character, and what can be on it.
struct MaterialInfo
{
    Engine::Ref<Engine::Drawable> RendererComp;
    /// The renderer's own copy of the material that it was made with.
    Engine::Kept<Engine::Material> MaterialNative;
    /// "hero_body", without what copies and files add; empty without a material.
    std::string MaterialNativeName;
    /// The native one's place in the drawing as it was at first.
    int32_t DefaultQueue = Engine::Material::SOLID_QUEUE;
    /// Put on by `ReplaceMaterial`.
    Engine::Kept<Engine::Material> MaterialReplaceInstance;
};

/// Another look: a material for each of the character's renderers, in their order.
struct MaterialDefine
{
    std::string name;
    std::vector<Engine::Kept<Engine::Material>> materialArr;
};

/// A further place for scripts to hang things on.
struct CustomHangPoint
{
    CustomHangPoint() = default;
    CustomHangPoint(std::string aName, Engine::Transform *aPlace) : name(std::move(aName)), CustomHangPointTr(aPlace) {}

    std::string name;
    Engine::Ref<Engine::Transform> CustomHangPointTr;
};

/// A number that scripts want to know of a character.
struct CustomSetting
{
    std::string name;
    float customValue = 0;
    std::string customDescription;
};

/// How a character looks: it puts on other materials, fades, and tells scripts where its hands and weapons are. It
/// stands on the character's top object. A template may name the renderers; otherwise all meshes belong to it that are
/// below when it is first there. What is hung on later keeps its own looks. Once none of them is left, there is another
/// model, and all of that belongs to it.
class AvatarExtended : public Engine::Component, public Engine::IReused
{
public:
    using Place = Engine::Ref<Engine::Transform>;

    // For scripts alone: parts of the model, and where to hang things on it.
    Place body_opaque, body_transparent, weapon_opaque, weapon_transparent;
    Place slot_chest, slot_lhand, slot_rhand, slot_top, slot_zero, slot_outer_head, slot_weapon, slot_rweapon,
        slot_lweapon, slot_foots, slot_seaplane, slot_td_hit;
    std::vector<std::shared_ptr<CustomHangPoint>> CustomMountPoints;
    std::vector<std::shared_ptr<CustomSetting>> CustomSettings;

    std::vector<std::shared_ptr<MaterialInfo>> MaterialInfoArray;
    /// Looks to choose from by their names, each of which stands there once.
    std::vector<std::shared_ptr<MaterialDefine>> PredefinedMaterial;

    /// Takes what the renderers show now for their native materials.
    void FindMaterialInfo();

    /// Puts on the look of that name; the native one without a name.
    void ReplacePredefinedMaterial(const std::string &aName);
    /// Puts a copy on the first renderer whose native material's name the new one's begins with: "hero_body_gold" takes
    /// the place of "hero_body". Without a material, all get their native ones back.
    void ReplaceMaterial(Engine::Material *aMaterial);

    /// Sets a property of the materials that show now.
    void SetMaterialProperty(const std::string &aName, float aValue);
    void SetMaterialProperty(const std::string &aName, float aR, float aG, float aB, float aA);
    void ModifyMaterialAttri(const std::string &aAttri, bool aTag);
    /// Tells shaders that draw a flat shadow how high the ground is: in "_ShadowPlane".
    void SetShadowHeight(float aValue);

    /// Draws the character later or earlier than now.
    void OffsetRenderQueue(int32_t aValue);
    void RevertRenderQueue();

    /// Fades to that alpha within so many seconds, and then calls back. One at a time: others are refused.
    void AlphaTransitTo(float aAlpha, float aTime, const LuaIntegration::ActionVoid &aCallback);

    void OnCreate() override;
    void OnDestroy() override;
    void OnReused() override;

private:
    struct Fade
    {
        float From, To, Rate;
        LuaIntegration::ActionVoid Callback;
        float Elapsed = 0;
    };

    /// Finds the renderers anew, for there may be another model by now.
    void FindRenderers();
    static void TakeMaterials(MaterialInfo &aInfo);
    /// Calls the function with each renderer that has a material, and with its own copy of that.
    template <class F>
    void EachMaterial(F &&aCall);
    void Put(MaterialInfo &aInfo, Engine::Material *aMaterial);
    void Step(float aSeconds);
    void EndFade();

    std::optional<Fade> mFade;
};
}

namespace Quillmark::Public
{
/// The name that templates and scripts may use.
class AvatarExtendedPublic : public Framework::SceneEx::AvatarExtended
{
};
}
