#pragma once

#include "engine/ui/CanvasMesh.h"

namespace Engine
{
class Canvas;
class CanvasGroup;
class RectMask;
class Veil;

/// The graphics of a canvas in their order, with the masks and groups that they are in.
class CanvasContent
{
public:
    /// Gathers what has come or gone, makes anew what has changed, and puts it together if there was any of that.
    void Refresh(Canvas &aCanvas);
    const CanvasMesh &Mesh() const { return mMesh; }
    CanvasMesh &Mesh() { return mMesh; }

    /// Adds the graphics that a pointer meets at that point of the screen, from back to front.
    void Hit(const Canvas &aCanvas, const Vector2 &aScreenPoint, std::vector<Graphic *> &aHits) const;

private:
    using EMask = Paint::EMask;

    // Pointers in here last until the tree below the canvas changes; then all is gathered anew before it is used.
    struct Group
    {
        const CanvasGroup *What;
        int32_t Above; // the group around it, by its number; -1 for none
        float Alpha = 1;
        bool BlocksPointers = true;
    };
    struct Clip
    {
        const RectMask *What;
        int32_t Above;
        CanvasMesh::Box Box{};
    };
    /// A graphic, or a nested canvas.
    struct Element
    {
        Graphic *What;
        Canvas *Nested;
        int32_t Group, Clip;
        EMask Mask;
        uint8_t Depth;
        bool IsMaskable = true;
        bool LiesFlat = true; // in the canvas's plane
        bool IsLive = false;
        uint32_t Version = 0; // of the transform
        CanvasMesh::Way ToCanvas{0};
        CanvasMesh::Box Box{}; // of its rect
    };

    void Gather(Canvas &aCanvas);
    void GatherBelow(const SceneObject &aObject, int32_t aGroup, int32_t aClip, uint8_t aDepth, const Veil *aVeil);
    bool RefreshGroups();
    bool RefreshClips(const Matrix &aFromWorld);
    bool RefreshElements(Canvas &aCanvas, const Matrix &aFromWorld);
    /// Whether letters stand beside whole pixels, as the canvas has moved by a part of one.
    bool RefreshOrigin(const Canvas &aCanvas);
    /// What moves the graphic by its scroll, the graphic itself or another one; or none.
    const Element *FindScrolled(const Graphic &aGraphic) const;
    void Compose(const Canvas &aCanvas, const Matrix &aFromWorld);

    std::vector<Group> mGroups;
    std::vector<Clip> mClips;
    std::vector<Element> mElements, mBefore; // `mBefore` only amid `Gather`, which takes over what still holds
    const SceneObject *mTop = nullptr;       // what the canvas is on
    uint32_t mTreeVersion = UINT32_MAX, mCanvasVersion = 0;
    int32_t mSheetVersion = 0;
    float mPixelsPerUnit = 0;
    Vector2 mOrigin{}; // where the canvas has its origin, in pixels of the screen

    CanvasMesh mMesh;
};
}
