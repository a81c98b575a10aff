/*
 * Makes and copies materials, changes their colours when they fade, and decides in which queue
 * they are drawn. A material may have an owner: when `Copier` copies that owner, `ForCopies` gives
 * the copy a material of its own, while others stay shared. Such copies keep the kind of their
 * original, by which `LooksLike` knows what can be drawn together.
 */
#include "engine/render/Material.h"

#include "engine/assets/ScriptAssets.h"
#include "engine/core/Describe.h"
#include "engine/render/Drawable.h"
#include "engine/scene/Copier.h"

namespace Engine
{
namespace ForScripts
{
static Material *Of(Shader *aShader) { return ScriptAssets::Take(Material::Of(aShader)); }
static Material *Copy(const Material &aOriginal) { return ScriptAssets::Take(Material::Copy(aOriginal)); }
}

static const auto description =
    Describe<Material, Asset>("Engine.Material")
        .KeptByScripts()
        .Members<&ForScripts::Of, &ForScripts::Copy, &Material::Shader, &Material::Colors, &Material::Floats,
                 &Material::Vectors, &Material::Matrices, &Material::Textures, &Material::Keywords,
                 &Material::SetKeyword, &Material::Queue, &Material::TwoSided, &Material::IsClear>();

Material *Material::Of(Engine::Shader *aShader)
{
    auto *material = New<Material>();
    material->Shader = aShader;
    if (aShader) material->SetName(aShader->Name());
    return material;
}

Material *Material::Copy(const Material &aOriginal)
{
    // This constructor takes over the shader's values only, so the other fields follow by hand.
    // Owner and kind are left out on purpose: the copy belongs to nobody yet and has a kind of its
    // own.
    auto *copy = New<Material>(static_cast<const ShaderValues &>(aOriginal));
    copy->SetName(aOriginal.Name());
    copy->Shader = aOriginal.Shader;
    copy->Queue = aOriginal.Queue;
    copy->TwoSided = aOriginal.TwoSided;
    copy->IsClear = aOriginal.IsClear;
    copy->mIsFading = aOriginal.mIsFading;
    return copy;
}

Kept<Material> Material::MakeOwn(const Material *aPattern, Object &aOwner)
{
    Kept<Material> own = Keep(aPattern ? Copy(*aPattern) : Of(nullptr));
    own->mOwner = &aOwner;
    return own;
}

// Sets the hook while static variables are initialised; the value itself is always true.
const bool Material::KNOWN_TO_COPIER = (Copier::ForCopies = &Material::ForCopies, true);

Object *Material::ForCopies(Object &aObject, Copier &aCopier)
{
    if (&aObject.Type() != &ClassOf<Material>()) return &aObject;
    const auto &material = static_cast<const Material &>(aObject);
    Object *owner = aCopier.CopyOf(material.mOwner.Get());
    // If the owner stays the same, so does the material.
    if (owner == material.mOwner.Get()) return &aObject;
    Material *copy = Copy(material);
    copy->EndWithKeepers();
    const auto *drawable = dynamic_cast<Drawable *>(owner); // see `Drawable::OwnMaterial`
    copy->mOwner = drawable ? &drawable->Owner() : owner;
    copy->mKind = material.mKind;
    return copy;
}

bool Material::LooksLike(const Material &aOther) const
{
    const auto rest = [](const Material &aOne)
    { return std::tie(aOne.Shader, aOne.Queue, aOne.TwoSided, aOne.IsClear, aOne.mIsFading, aOne.Keywords); };
    // Equal values aren't enough: materials made apart differ in kind.
    return mKind == aOther.mKind && Version() == aOther.Version() && rest(*this) == rest(aOther);
}

static const PropertyName MAIN_COLOR("_Color"), GLOW("_Emission");

Color Material::MainColor() const
{
    const Color *color = Colors.Find(MAIN_COLOR);
    if (!color && Shader) color = Shader->Text().Defaults.Colors.Find(MAIN_COLOR);
    return color ? *color : Color();
}

void Material::Fade(float aAlpha)
{
    mIsFading = aAlpha < 1;
    if (HasKeyword("CUTOUT")) SetKeyword("FADES", mIsFading);
    // The alpha is replaced, not multiplied, so fading again and again doesn't add up. A main
    // colour that came from the shader's defaults becomes the material's own here.
    const auto set = [&](PropertyName aName, Color aColor)
    {
        aColor.a = aAlpha;
        Colors.Set(aName, aColor);
    };
    set(MAIN_COLOR, MainColor());
    if (const Color *glow = Colors.Find(GLOW)) set(GLOW, *glow);
}

int32_t Material::OwnQueue(int32_t aUsual) const
{
    if (Queue >= 0) return Queue;
    const Engine::Shader *shader = Shader.Get();
    return shader && shader->Text().Queue >= 0 ? shader->Text().Queue : aUsual;
}

int32_t Material::DrawnQueue(int32_t aUsual) const
{
    const int32_t queue = OwnQueue(aUsual);
    // Moves solid queues up by 1000, which keeps their order: 2000 becomes 3000, and 2100 becomes
    // 3100.
    return queue <= LAST_SOLID_QUEUE && LetsSee() ? queue - SOLID_QUEUE + CLEAR_QUEUE : queue;
}

bool Material::IsFaded() const
{
    static const PropertyName TRANSPARENCY("_Transparency");
    const float *value = Floats.Find(TRANSPARENCY);
    // A shader that fades by itself doesn't count, so this alone won't move its things to the
    // clear queues.
    return value && *value > 0 && !(Shader && Shader->Text().FadesItself);
}
}
