#pragma once

#include "engine/render/Camera.h"
#include "engine/render/Drawable.h"
#include "engine/ui/CanvasContent.h"

namespace Engine
{
/// Draws all graphics below its object, in the order in which the objects stand. One under another belongs to that
/// one's picture, unless it has a place of its own in the sorting; either way, what changes on it costs the other
/// nothing.
class Canvas : public Drawable
{
public:
    enum class EMode : int32_t
    {
        SCREEN, // fills the screen, over all cameras: places in the world are pixels
        CAMERA, // fills one camera's view, at a distance, between other things that it sees
        WORLD,  // a thing in the world like others
    };

    /// Of the outermost canvas, which all below follow.
    EMode Mode = EMode::SCREEN;
    Ref<Engine::Camera> Camera;
    float Distance = 100;
    /// Of one below another: whether its own sorting layer and order count.
    bool IsSortedAlone() const { return mIsSortedAlone; }
    void SetSortedAlone(bool aAlone);

    /// Told in every frame before what has changed is put together: the last chance to change something.
    static Delegate<void()> BeforeDraw;
    /// Puts together what has changed, on all canvases. If a graphic calls it amid that, it only settles the layout.
    static void Update();
    /// Has all canvases that draw the object, or lie on or below it, gather their graphics anew.
    static void GatherAnew(const SceneObject &aObject);

    /// The nearest one further up, or none.
    Canvas *Above() const;
    const Canvas &Outermost() const;
    /// Pixels of a unit on the screen; 1 in the world.
    float PixelsPerUnit() const { return Outermost().mPixelsPerUnit; }
    /// The camera that it is drawn with, or none: where it lies over the screen, or any camera may see it.
    Engine::Camera *SeenBy() const;
    // The same of the canvas around an object; outside of all, as over the screen.
    static float PixelsPerUnitAt(const SceneObject &aObject);
    static Engine::Camera *CameraAt(const SceneObject &aObject);

    /// Its graphics meet pointers, as a `GraphicRaycaster` is on its object.
    bool TakesPointers() const;

    /// The one in whose picture it is drawn: itself, unless it lies in another's.
    const Canvas &DrawnOn() const;

    /// What meets pointers at that point of the screen, on all canvases, from front to back.
    static std::vector<Graphic *> Hits(const Vector2 &aPoint);
    CanvasContent &Content() { return mContent; }
    const CanvasContent &Content() const { return mContent; }

    Engine::Bounds Bounds() const override;
    bool IsFor(const Engine::Camera *aCamera) const override;
    bool IsForScreens() const override { return true; }
    /// Nested ones lie in the plane of the outermost.
    Vector3 Place() const override { return Outermost().Transform().Position(); }
    int32_t Kind() const override { return mPlace; }
    void Draw(Painter &aPainter) override;

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override { Transform().TreeChanged(); } // other groups and masks hold for it

private:
    /// Its picture is no part of another's. Nothing is drawn alone on an outermost one that is switched off.
    bool IsDrawnAlone() const { return !Above() || (mIsSortedAlone && Outermost().IsActive()); }
    bool IsSeen() const;
    /// Gives all outermost ones the size and place that the screen wants.
    static void FitAll();
    /// Gives all canvases their places in the order in which their objects stand in the scenes.
    static void NumberAll();
    bool IsOnScreen() const { return Mode == EMode::SCREEN || (Mode == EMode::CAMERA && !Camera); }
    void Fit();

    CanvasContent mContent;
    bool mIsSortedAlone = false;
    float mPixelsPerUnit = 1;
    int32_t mPlace = 0; // see `NumberAll`
};

/// Lets pointers meet the graphics of the canvas on its object.
class GraphicRaycaster : public Component
{
};
}
