#pragma once

#include "engine/render/MeshBuffer.h"
#include "engine/render/Painter.h"
#include "engine/ui/Graphic.h"

namespace Engine
{
class Canvas;
class CanvasGroup;
class RectMask;

/// The graphics of a canvas in their order, and the triangles that were put together from theirs.
class CanvasContent
{
public:
    /// Gathers what has come or gone, makes anew what has changed, and puts it together if there was any of that.
    void Refresh(Canvas &aCanvas);
    void Draw(Painter &aPainter, const Matrix &aToWorld);

    /// Adds the graphics that a pointer meets at that point of the screen, from back to front.
    void Hit(const Canvas &aCanvas, const Vector2 &aScreenPoint, std::vector<Graphic *> &aHits) const;

    /// Makes a box of the world so large that all that is drawn is in it.
    void Widen(const Matrix &aToWorld, Vector3 &aMin, Vector3 &aMax) const;

private:
    using EMask = Paint::EMask;

    // Pointers in here last until the tree below the canvas changes; then all is gathered anew before it is used.
    struct Group
    {
        const CanvasGroup *What;
        int32_t Above; // -1 for none; so below
        float Alpha = 1;
        bool BlocksPointers = true;
    };
    struct Clip
    {
        const RectMask *What;
        int32_t Above;
        Vector2 Min{}, Max{};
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
        uint32_t Version = 0; // of the transform
        Matrix ToCanvas{0};
        Vector2 Min{}, Max{}; // of its rect
        bool IsFlat = true;   // on the canvas
    };
    /// What one call draws.
    struct Batch
    {
        Ref<Canvas> Nested;
        Engine::Paint Paint;
        // Those of the paint may end while the batch stays.
        Ref<Texture> Picture{};
        Ref<Material> Look{};
        Vector2 Min{}, Max{};
        size_t First = 0, Count = 0; // of the indices
    };
    /// What an element adds to a batch.
    struct Piece
    {
        size_t Batch;
        uint32_t FirstVertex, QuadVertices;
        uint32_t FirstLoose, Loose; // indices of triangles that are no quads
    };

    void Gather(Canvas &aCanvas);
    void GatherBelow(const SceneObject &aObject, int32_t aGroup, int32_t aClip, uint8_t aDepth);
    bool RefreshGroups();
    bool RefreshClips(const Matrix &aFromWorld);
    bool RefreshElements(Canvas &aCanvas, const Matrix &aFromWorld);
    /// Whether letters stand beside whole pixels, as the canvas has moved by a part of one.
    bool RefreshOrigin(const Canvas &aCanvas);
    void Compose();
    /// Its vertices as they are on the canvas. False if masks leave nothing of it.
    bool Add(const Element &aElement, Piece &aPiece);
    void Cut(Piece &aPiece, const Vector2 &aMin, const Vector2 &aMax);
    size_t FindBatch(const Engine::Paint &aPaint, const Vector2 &aMin, const Vector2 &aMax);

    std::vector<Group> mGroups;
    std::vector<Clip> mClips;
    std::vector<Element> mElements;
    uint32_t mTreeVersion = UINT32_MAX, mCanvasVersion = 0;
    int32_t mSheetVersion = 0;
    float mPixelsPerUnit = 0;
    Vector2 mOrigin{}; // of the canvas, in pixels of the screen

    std::vector<Vertex> mVertices;
    std::vector<uint32_t> mIndices, mLoose;
    std::vector<Batch> mBatches;
    std::vector<Piece> mPieces;
    Vector3 mMin{}, mMax{}; // of all vertices
    bool mIsNew = false;    // the graphics card doesn't have it yet
    MeshBuffer mBuffer;
};
}
