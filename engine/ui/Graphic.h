#pragma once

#include "engine/assets/Kept.h"
#include "engine/render/Material.h"
#include "engine/scene/Routine.h"
#include "engine/ui/UIMesh.h"
#include "engine/ui/UIPart.h"

#include <optional>

namespace Engine
{
class Camera;
class Canvas;

/// What is seen on a canvas: the base of pictures and labels.
class Graphic : public UIPart
{
public:
    const Engine::Color &Color() const { return mColor; }
    void SetColor(const Engine::Color &aColor) { Remake(mColor, aColor); }
    /// Without one, it is drawn as its picture is.
    Engine::Material *Material() const { return mMaterial.Get(); }
    virtual void SetMaterial(Engine::Material *aMaterial);
    /// What its canvas draws it with: that of a `Veil` around it, or its own.
    Engine::Material *ShownMaterial() const { return mVeil ? mVeil.Get() : Material(); }
    /// The last change of a veil that it takes part in, by its number. Copies know it.
    int32_t VeiledUpTo = ALL_VEILS;
    static constexpr int32_t ALL_VEILS = INT32_MAX;

    /// Pointers stop at it; otherwise they reach what is behind.
    bool IsTarget = true;
    /// Masks above cut it.
    bool IsMaskable = true;

    /// Colours that come on top of its own, from one to the next in so many seconds: those of pressed buttons, say.
    void FadeTint(const Engine::Color &aColor, float aSeconds);
    const Engine::Color &Tint() const { return GuiseNow().Tint; }
    void SetTint(const Engine::Color &aColor);

    /// Shows its triangles so far from where they are, and only within its rect: one part after the other of what is
    /// too long for it, without making anything anew. None ends that.
    void SetScroll(const std::optional<Vector2> &aWay);
    const std::optional<Vector2> &Scroll() const { return GuiseNow().Scroll; }
    /// Moves along with what the other one shows, and is cut as that is: pictures among letters, say.
    void ScrollWith(Graphic &aOther) { OwnGuise().Carrier = &aOther; }

    /// The nearest above that draws it, or none.
    Engine::Canvas *Canvas() const;

    /// It is to be made anew before it is drawn again.
    virtual void MarkMesh() { mIsMeshOld = true; }
    /// Whether a pointer inside its rect really meets it.
    virtual bool IsHit(const Vector2 & /*aScreenPoint*/, const Camera * /*aCamera*/) const { return true; }

    void OnEnable() override;
    void OnDisable() override;
    void OnResized() override { MarkMesh(); }
    void OnParentChanged() override;
    void OnAnimated() override { MarkMesh(); }

protected:
    /// Its triangles, in the space of its rect.
    virtual void Fill(UIMesh &aMesh) = 0;
    /// What they are drawn from; none is plain white.
    virtual Texture *Picture() const { return nullptr; }
    /// Further triangles, over those, for what consists of several pictures.
    struct Layer
    {
        UIMesh Mesh;
        Ref<Texture> Picture;
    };
    virtual std::span<Layer> Layers() { return {}; }
    /// The picture holds letters, as such or as distances to their edges: they are to stand on whole pixels.
    virtual bool HasLetters() const { return false; }
    virtual bool HasDistances() const { return false; }

    /// Writes a field that its triangles depend on.
    template <class T>
    void Remake(T &aField, const std::type_identity_t<T> &aValue)
    {
        if (Store(aField, aValue)) MarkMesh();
    }
    /// Like `Remake`, for a field that its size may follow from, too.
    template <class T>
    void Resettle(T &aField, const std::type_identity_t<T> &aValue)
    {
        if (!Store(aField, aValue)) return;
        MarkMesh();
        MarkLayout();
    }

private:
    friend class CanvasContent;
    friend class CanvasMesh;

    /// How its triangles are shown, which is just as they are for most.
    struct Guise
    {
        Engine::Color Tint, NextTint; // the one that it fades to
        int64_t Fade = 0;
        std::optional<Vector2> Scroll{};
        Ref<Graphic> Carrier{};
    };

    void MakeMesh();
    void ShowTint(const Engine::Color &aColor);
    Routine Fade(Engine::Color aTo, float aSeconds);
    const Guise &GuiseNow() const;
    Guise &OwnGuise();

    bool mIsMeshOld = true;
    /// The canvas doesn't show its tint, material or scroll yet.
    bool mIsLookOld = true;
    uint32_t mElement = 0;       // its place in the canvas's list
    Ref<Engine::Material> mVeil; // the material of the `Veil` around it
    UIMesh mMesh;
    Engine::Color mColor;
    Kept<Engine::Material> mMaterial;
    std::unique_ptr<Guise> mGuise;
};
}
