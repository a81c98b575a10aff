#pragma once

#include "engine/render/MeshBuffer.h"
#include "engine/render/Painter.h"
#include "engine/ui/Graphic.h"

namespace Engine
{
class Canvas;
class LiveGraphic;

/// The triangles of a canvas, put together from those of its graphics so that few calls draw them.
class CanvasMesh
{
public:
    /// Upright on the canvas.
    struct Box
    {
        Vector2 Min{}, Max{};

        bool Has(const Vector2 &aPoint) const;
        bool Has(const Box &aOther) const { return Has(aOther.Min) && Has(aOther.Max); }
        bool Overlaps(const Box &aOther) const;
        /// What both have in common.
        Box Within(const Box &aOther) const { return {glm::max(Min, aOther.Min), glm::min(Max, aOther.Max)}; }
    };

    /// To the canvas, from the space of something on it.
    using Way = glm::mat4x3;

    /// A graphic in its place.
    struct Part
    {
        const Graphic &What;
        const UIMesh &Mesh;
        Texture *Picture;
        const Way &ToCanvas;
        /// How far it is moved from there, in its own space: letters also by parts of pixels.
        Vector2 Scroll;
        /// Of the groups around it.
        float Alpha;
        Paint::EMask Mask;
        /// Within so many masks.
        uint8_t Depth;
        /// What doesn't lie flat may cover others elsewhere than where it is on the canvas.
        bool LiesFlat;
        /// What can be seen of it; none is all.
        const Box *Clip;
    };

    /// Without any triangles. A unit is so many pixels large, and the canvas's origin is at that one of the screen:
    /// letters stand on whole ones.
    void Begin(float aPixelsPerUnit, const Vector2 &aOrigin);
    /// Over all that is there.
    void Add(const Part &aPart);
    void Add(Canvas &aNested);
    /// What draws itself in its place: with the alpha of the groups around it, within so many masks, and seen only in
    /// the clip, if there is one.
    struct Live
    {
        Ref<LiveGraphic> What;
        float Alpha;
        uint8_t Depth;
        std::optional<Box> Clip;
        /// On the canvas: what else is drawn there stays before or behind it.
        Box Room{};
        Bounds Reach{}; // in the world
        size_t Batch = 0;
    };
    /// From the world to the canvas; none if the canvas is seen at a slant, so that it may cover anything.
    void Add(Live aLive, const Matrix *aFromWorld);
    /// Hands all that to the graphics card.
    void End();
    /// Looks where those are that draw themselves. False if one has left its room, and all is to be put together anew.
    bool FollowLives(const Matrix &aFromWorld) { return mLives.empty() || AreInTheirRooms(aFromWorld); }

    void Draw(Painter &aPainter, const Matrix &aToWorld);
    /// Makes a box of the world so large that all that is drawn is in it.
    void Widen(const Matrix &aToWorld, Vector3 &aMin, Vector3 &aMax) const;

private:
    /// What one call draws, or what draws itself.
    struct Batch
    {
        Ref<Canvas> Nested;
        Engine::Paint Paint;
        // Those of the paint may end while the batch stays.
        Ref<Texture> Picture{};
        Ref<Material> Look{};
        int32_t Cover = -1; // the last of the boxes that tell where it draws
        bool IsLive = false;
        size_t First = 0, Count = 0; // of the quads, or of the live ones
    };
    bool AreInTheirRooms(const Matrix &aFromWorld);
    static void DrawLive(const Live &aLive, Painter &aPainter, const Matrix &aToWorld);
    size_t FindBatch(const Engine::Paint &aPaint, const Box &aBox, bool aIsLive = false);

    float mPixelsPerUnit = 0;
    Vector2 mOrigin{};
    std::vector<Batch> mBatches;
    std::vector<Live> mLives;
    Vector3 mMin{}, mMax{}; // of all quads
    MeshBuffer mBuffer;
};
}
