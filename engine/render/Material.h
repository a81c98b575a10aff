#pragma once

#include "engine/assets/Kept.h"
#include "engine/render/Shader.h"

namespace Engine
{
class Copier;
class Drawable;

/// A shader with values for its properties, by name.
///
///   { "type": "Engine.Material", "Shader": "Assets/Shaders/sea.shader", "Colors": { "Foam": "#ffffff" } }
///
/// Without a shader, a mesh takes "_Color", the texture "_MainTex", and how that lies on it: "_MainTex_ST" is a vector
/// of how often it is repeated each way, and how far it is shifted. The colour "_Emission" glows without light, as far
/// as its own alpha says. With the keyword "CUTOUT", what is less opaque than "_Cutoff" isn't there.
///
/// "_Transparency" fades what it draws, from 0 to 1, when all is gone. Only a shader that has such a property of its
/// own does that as it likes.
class Material : public Asset, public ShaderValues
{
public:
    /// Up to the last solid queue, things are drawn before all others, and cover what is behind them. The others here
    /// are the usual ones, of meshes and of all else.
    static constexpr int32_t SOLID_QUEUE = 2000, LAST_SOLID_QUEUE = 2500, CLEAR_QUEUE = 3000;

    Material() = default;
    explicit Material(const ShaderValues &aValues) : ShaderValues(aValues) {}
    static Material *Of(Engine::Shader *aShader);
    /// Makes another one with the same name and values.
    static Material *Copy(const Material &aOriginal);

    // Whose it is. An asset, and what a script has made, is for all who refer to it. What changes alone has its own,
    // which is copied together with it: a copy looks as its original did, and neither changes the other.

    /// With the values of that one, if any.
    static Kept<Material> MakeOwn(const Material *aPattern, Object &aOwner);
    /// For a component that wants to change what it keeps: makes it its own, if it isn't, also on what shows it.
    template <class Thing = Drawable>
    static Material &Own(Kept<Material> &aKept, Object &aOwner, Thing *aShownOn = nullptr)
    {
        if (aKept && aKept->mOwner == &aOwner) return *aKept;
        // That may have made its own by now: copies are painted before they are shown.
        Material *shown = aShownOn ? aShownOn->Material() : nullptr;
        if (shown && aShownOn == &aOwner && shown->mOwner == &aOwner)
        {
            aKept = shown;
            return *aKept;
        }
        const bool isShown = aKept && shown == aKept.Get();
        aKept = MakeOwn(aKept.Get(), aOwner);
        if (isShown) aShownOn->SetMaterial(aKept.Get());
        return *aKept;
    }

    Ref<Engine::Shader> Shader;
    /// Its place in the drawing, instead of the shader's; below 0, it has none of its own.
    int32_t Queue = -1;
    /// Meshes show the backs of their triangles too.
    bool TwoSided = false;
    /// One sees through solid things with it, as far as their colours' alpha says: to what is behind them, but not into
    /// them. A figure fades as a picture would; by "_Transparency", it does so without this.
    bool IsClear = false;
    /// "_Color", its own or its shader's.
    Color MainColor() const;
    /// Gives it that alpha, and what glows too. Until all of it is back, one sees through solid things.
    void Fade(float aAlpha);

    /// Where neither it nor its shader says anything, it is the usual one.
    int32_t OwnQueue(int32_t aUsual) const;
    /// The same, but among the clear ones while one sees through solid things.
    int32_t DrawnQueue(int32_t aUsual) const;
    /// Through what would be solid otherwise.
    bool IsSeenThrough() const { return LetsSee() && OwnQueue(SOLID_QUEUE) <= LAST_SOLID_QUEUE; }
    /// By its "_Transparency".
    bool IsFaded() const;
    /// True of copies until one changes: all that shows them can be drawn together.
    bool LooksLike(const Material &aOther) const;
    /// Equal for those, also after that: they come one after the other.
    int32_t Kind() const { return mKind; }
    void SetKeyword(const std::string &aName, bool aOn) { ShaderValues::SetKeyword(aName, aOn); }

private:
    friend class Drawable;

    /// A new one, if it is the own one of something that is copied.
    static Object *ForCopies(Object &aObject, Copier &aCopier);
    static const bool KNOWN_TO_COPIER;

    bool LetsSee() const { return IsClear || mIsFading || IsFaded(); }

    bool mIsFading = false;
    int32_t mKind = InstanceId();
    int32_t mUsers = 0; // drawables that show it
    Ref<Object> mOwner; // what it was made for
};
}
