/*
 * Collects the parts of a canvas into batches that share a paint, writes their quads into one
 * buffer and draws them. The order is `Begin`, then `Add` for each thing from back to front, then
 * `End`; after that `Draw` may run any number of times. Between `Begin` and `End` the work lies in
 * lists shared by all canvases, so only one can be put together at a time. Live graphics and
 * nested canvases have no quads here, but keep their place among the batches and draw themselves.
 */
#include "engine/ui/CanvasMesh.h"

#include "engine/render/View.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LiveGraphic.h"

#include <algorithm>
#include <array>
#include <limits>
#include <ranges>

namespace Engine
{
namespace
{
constexpr float INFINITE = std::numeric_limits<float>::infinity();
// Stands for a place that isn't known: it overlaps whatever has a real box, so nothing is moved
// past it.
constexpr CanvasMesh::Box EVERYWHERE{Vector2(-INFINITE), Vector2(INFINITE)};

CanvasMesh::Box Around(const CanvasMesh::Box &aLeft, const CanvasMesh::Box &aRight)
{
    return {glm::min(aLeft.Min, aRight.Min), glm::max(aLeft.Max, aRight.Max)};
}

CanvasMesh::Box BoxOf(const CanvasMesh::Live &aLive, const Matrix &aFromWorld)
{
    const Bounds box = aLive.Reach.Through(aFromWorld);
    return {Vector2(box.Center - box.Extents), Vector2(box.Center + box.Extents)};
}

/// Some of the boxes in which a batch draws. What lies between them is free: rows of a list seldom stand in the order
/// in which they lie.
struct Cover
{
    CanvasMesh::Box All;
    // Numbers rather than pointers link the covers, as the list may move when it grows.
    int32_t Before; // another one of the same batch, or -1
    size_t Count = 0;
    std::array<CanvasMesh::Box, 8> Boxes{};
};
std::vector<Cover> covers; // of the canvas that is being put together

/// Adds a box to a batch whose last cover is that one, and gives the new last one.
int32_t CoverMore(int32_t aLast, const CanvasMesh::Box &aBox)
{
    // The ninth box of a batch opens a second cover, which leads back to the full one.
    if (aLast < 0 || covers[size_t(aLast)].Count == covers[size_t(aLast)].Boxes.size())
    {
        covers.push_back({aBox, aLast});
        aLast = int32_t(covers.size()) - 1;
    }
    // Taken only now, because the `push_back` above may have moved the covers.
    Cover &cover = covers[size_t(aLast)];
    cover.All = Around(cover.All, aBox);
    cover.Boxes[cover.Count++] = aBox;
    return aLast;
}

bool IsCovered(int32_t aLast, const CanvasMesh::Box &aBox)
{
    // This counts covers, so up to 512 boxes are asked. Beyond that the answer is true, which at
    // worst costs another batch but never puts anything in the wrong order.
    constexpr int MOST_ASKED = 64; // beyond, asking would take longer than drawing
    for (int i = 0; aLast >= 0; ++i)
    {
        const Cover &cover = covers[size_t(aLast)];
        const auto isMet = [&](const CanvasMesh::Box &aOther) { return aOther.Overlaps(aBox); };
        if (i == MOST_ASKED) return true;
        if (isMet(cover.All) && std::any_of(cover.Boxes.begin(), cover.Boxes.begin() + cover.Count, isMet)) return true;
        aLast = cover.Before;
    }
    return false;
}

/// What a graphic adds to a batch.
struct Piece
{
    // Only references are kept, so meshes and places must stay where they are until `End` has
    // written the quads.
    const UIMesh &Mesh;
    const CanvasMesh::Way &ToCanvas;
    Vector3 Start; // the place of its origin, in place of `ToCanvas[3]`
    Pixel Tint;
    uint32_t Batch = 0, First = 0, Count = 0; // the latter two count quads
    static constexpr uint32_t WHOLE = UINT32_MAX;
    uint32_t FirstCut = WHOLE; // in `cutQuads`, unless it is drawn whole

    Vector3 Place(const Vector3 &aPoint) const
    {
        return ToCanvas[0] * aPoint.x + ToCanvas[1] * aPoint.y + ToCanvas[2] * aPoint.z + Start;
    }
    Vertex Place(const Vertex &aCorner) const
    {
        const Pixel color = Tint == Pixel(255) ? aCorner.Color : Times(aCorner.Color, Tint);
        return {Place(aCorner.Position), color, aCorner.Uv, aCorner.Extra};
    }
    Quad Place(const Quad &aQuad) const { return {Place(aQuad[0]), Place(aQuad[1]), Place(aQuad[2]), Place(aQuad[3])}; }
};
// Of the canvas that is being put together. Quads that a mask has cut are in their places on it already.
std::vector<Piece> pieces;
std::vector<Quad> cutQuads;

/// A box around some points.
struct Reach
{
    // An empty reach is turned inside out: it overlaps nothing, and adding it to another one
    // changes nothing.
    Vector3 Min = Vector3(INFINITE), Max = -Min;

    void Add(const Vector3 &aPoint)
    {
        Min = glm::min(Min, aPoint);
        Max = glm::max(Max, aPoint);
    }
    CanvasMesh::Box Box() const { return {Vector2(Min), Vector2(Max)}; }
};

Reach ReachOf(const Piece &aPiece)
{
    if (aPiece.Count == 0) return {};
    Reach reach{Vector3(0), Vector3(0)};
    for (int i = 0; i < 3; ++i)
    {
        // Each axis gives its least and greatest share, and their sum is the box, without placing
        // eight corners. An axis of -2 with a mesh from 1 to 3 gives -2 and -6, so the two must be
        // sorted.
        const Vector3 from = aPiece.ToCanvas[i] * aPiece.Mesh.Min()[i], to = aPiece.ToCanvas[i] * aPiece.Mesh.Max()[i];
        reach.Min += glm::min(from, to);
        reach.Max += glm::max(from, to);
    }
    return {reach.Min + aPiece.Start, reach.Max + aPiece.Start};
}

std::optional<Quad> FirstOf(const Piece &aPiece)
{
    // Cut quads are in place already, and placing them again would move them twice.
    if (aPiece.FirstCut != Piece::WHOLE)
        return aPiece.Count > 0 ? std::optional(cutQuads[aPiece.FirstCut]) : std::nullopt;
    const std::optional<Quad> first = aPiece.Mesh.FirstQuad();
    return first ? std::optional(aPiece.Place(*first)) : std::nullopt;
}

/// Leaves what is in the clip, and tells how far that reaches.
Reach Cut(Piece &aPiece, const CanvasMesh::Box &aClip)
{
    const Crop crop(aClip.Min, aClip.Max);
    aPiece.FirstCut = uint32_t(cutQuads.size());
    Reach reach;
    const auto add = [&](const Quad &aQuad)
    {
        cutQuads.push_back(aQuad);
        for (const Vertex &corner : aQuad) reach.Add(corner.Position);
    };
    aPiece.Mesh.Each(
        [&](const Quad &aQuad)
        {
            // Placed before cutting, since the clip runs along the canvas's axes, which a turned
            // graphic doesn't share. The reach then grows only by what is left, so parts cut away
            // cover nothing.
            const Quad quad = aPiece.Place(aQuad);
            Reach own;
            for (const Vertex &corner : quad) own.Add(corner.Position);
            const CanvasMesh::Box box = own.Box();
            if (!box.Overlaps(aClip)) return;
            if (aClip.Has(box)) add(quad);
            else std::ranges::for_each(crop.Cut(quad), add);
        });
    aPiece.Count = uint32_t(cutQuads.size()) - aPiece.FirstCut;
    return reach;
}
}

bool CanvasMesh::Box::Has(const Vector2 &aPoint) const
{
    return aPoint.x >= Min.x && aPoint.y >= Min.y && aPoint.x <= Max.x && aPoint.y <= Max.y;
}

// Boxes that merely touch don't overlap, so rows that lie edge to edge don't keep each other from
// being batched.
bool CanvasMesh::Box::Overlaps(const Box &aOther) const
{
    return Min.x < aOther.Max.x && Min.y < aOther.Max.y && aOther.Min.x < Max.x && aOther.Min.y < Max.y;
}

void CanvasMesh::Begin(float aPixelsPerUnit, const Vector2 &aOrigin)
{
    mPixelsPerUnit = aPixelsPerUnit;
    mOrigin = aOrigin;
    mBatches.clear();
    mLives.clear();
    pieces.clear();
    covers.clear();
    cutQuads.clear();
    mMin = Vector3(INFINITE);
    mMax = Vector3(-INFINITE);
}

void CanvasMesh::Add(Canvas &aNested) { mBatches.push_back({.Nested = &aNested, .Paint = {}}); }

void CanvasMesh::Add(Live aLive, const Matrix *aFromWorld)
{
    aLive.Reach = aLive.What->Bounds();
    aLive.Room = EVERYWHERE;
    // Without a matrix, or once it has left its room before, a live graphic may be anywhere.
    // Otherwise a box from 0 to 100 gets a room from -25 to 125.
    if (aFromWorld && !aLive.What->mRoams)
    {
        const Box box = BoxOf(aLive, *aFromWorld);
        const Vector2 margin = (box.Max - box.Min) * 0.25f; // room to pulse or sway without a new mesh
        aLive.Room = {box.Min - margin, box.Max + margin};
    }
    // The empty paint lets neighbouring live graphics share a batch, though each is still drawn by
    // itself.
    aLive.Batch = FindBatch({}, aLive.Clip ? aLive.Room.Within(*aLive.Clip) : aLive.Room, true);
    mLives.push_back(aLive);
}

// Checks that live graphics are still where the batches were sorted for. The loop goes on after
// the first that isn't, because the reach of each is also needed for drawing and for `Widen`.
bool CanvasMesh::AreInTheirRooms(const Matrix &aFromWorld)
{
    bool isInPlace = true;
    for (Live &live : mLives)
    {
        LiveGraphic *graphic = live.What.Get();
        if (!graphic) continue;
        live.Reach = graphic->Bounds();
        if (graphic->mRoams || live.Room.Min.x == -INFINITE) continue;
        const Box box = BoxOf(live, aFromWorld);
        if (live.Room.Has(box)) continue;
        // Next time it is added it gets no room, so one that keeps moving asks for a new mesh only
        // once.
        graphic->mRoams = true;
        isInPlace = false;
    }
    return isInPlace;
}

void CanvasMesh::Add(const Part &aPart)
{
    const Graphic &graphic = aPart.What;
    const UIMesh &mesh = aPart.Mesh;
    Color tint = graphic.Tint();
    tint.a *= aPart.Alpha;
    // Clear pictures are there to be touched.
    const bool isSeen = mesh.Count() > 0 && tint.a > 0 && (graphic.ShownMaterial() || !mesh.IsClear());
    // A mask is added even if it can't be seen, because what it cuts relies on its beginning and
    // end.
    const bool isMask = aPart.Mask != Paint::EMask::NONE;
    if (!isSeen && !isMask) return;

    const Way &way = aPart.ToCanvas;
    const Vector3 &x = way[0], &y = way[1];
    Vector3 start = way[3];
    // Letters are moved to whole pixels only if they are neither scaled nor turned. With 2 pixels
    // per unit and an origin of 0.5, a start of 10.1 lies at pixel 20.7; it goes to 21, which is
    // 10.25 in the canvas.
    const bool isUpright = std::abs(x.x - 1) < 1e-3f && std::abs(y.y - 1) < 1e-3f && std::abs(x.y) < 1e-4f;
    if (graphic.HasLetters() && isUpright)
        start =
            Vector3((glm::floor(Vector2(start) * mPixelsPerUnit + mOrigin + 0.5f) - mOrigin) / mPixelsPerUnit, start.z);
    // Added after the rounding, so that scrolling may move letters by less than a pixel.
    start += x * aPart.Scroll.x + y * aPart.Scroll.y;

    Piece piece{mesh, way, start, ToPixel(tint)};
    piece.Count = uint32_t(mesh.Count());
    Reach reach = ReachOf(piece);
    if (aPart.Clip && !aPart.Clip->Has(reach.Box()))
    {
        // A mask goes on even with nothing left. Its batch then draws nothing, but still keeps
        // graphics from being joined across it.
        if (!aPart.Clip->Overlaps(reach.Box()) && !isMask) return;
        reach = Cut(piece, *aPart.Clip);
        if (piece.Count == 0 && !isMask) return;
    }

    mMin = glm::min(mMin, reach.Min);
    mMax = glm::max(mMax, reach.Max);
    Engine::Paint paint{.Material = graphic.ShownMaterial(),
                        .Picture = aPart.Picture,
                        .IsDistance = graphic.HasDistances(),
                        .IsFlat = mesh.IsFlat(),
                        .Mask = aPart.Mask,
                        .MaskDepth = aPart.Depth};
    if (aPart.Picture && !graphic.HasLetters())
        if (const std::optional<Quad> first = FirstOf(piece))
        {
            const Vertex &from = (*first)[0], &to = (*first)[2];
            // The first quad stands for the whole mesh. If it shows 256 texels on 100 pixels, that
            // is below 0.7 of them (179.2) and mipmaps are needed; on 200 pixels they aren't.
            const Vector2 texels = glm::abs(to.Uv - from.Uv) * Vector2(aPart.Picture->Width(), aPart.Picture->Height());
            const Vector2 pixels = glm::abs(Vector2(to.Position - from.Position)) * mPixelsPerUnit;
            paint.NeedsMipmaps = pixels.x < texels.x * 0.7f || pixels.y < texels.y * 0.7f;
        }
    piece.Batch = uint32_t(FindBatch(paint, aPart.LiesFlat ? reach.Box() : EVERYWHERE));
    pieces.push_back(piece);
}

void CanvasMesh::End()
{
    // Sorts the quads by batch through counting: sizes first, then where each batch starts, then
    // the place of each piece. Pieces of 2 quads for A, 3 for B and 1 for A start at 0, 3 and 2,
    // so those of a batch keep the order in which they were added.
    for (const Piece &piece : pieces) mBatches[piece.Batch].Count += piece.Count;
    size_t count = 0;
    for (Batch &batch : mBatches)
    {
        batch.First = count;
        count += std::exchange(batch.Count, 0);
    }
    for (Piece &piece : pieces)
    {
        Batch &batch = mBatches[piece.Batch];
        piece.First = uint32_t(batch.First + batch.Count);
        batch.Count += piece.Count;
    }
    // In live batches `First` and `Count` refer to this list, not to quads, so its members must
    // stand together. The stable sort keeps their order from back to front, and it is done before
    // the return for a canvas without quads.
    std::ranges::stable_sort(mLives, {}, &Live::Batch);
    for (size_t i = 0; i < mLives.size(); ++i)
    {
        Batch &batch = mBatches[mLives[i].Batch];
        if (batch.Count == 0) batch.First = i;
        ++batch.Count;
    }
    if (count == 0) return;
    mBuffer.SetQuads(count,
                     [](Quad *aRoom)
                     {
                         // Each piece has its own range, so the order of writing doesn't change
                         // the result.
                         for (const Piece &piece : std::views::reverse(pieces)) // the last are still in the caches
                         {
                             Quad *to = aRoom + piece.First;
                             if (piece.FirstCut != Piece::WHOLE)
                                 std::copy_n(cutQuads.begin() + piece.FirstCut, piece.Count, to);
                             else piece.Mesh.Each([&](const Quad &aQuad) { *to++ = piece.Place(aQuad); });
                         }
                     });
}

size_t CanvasMesh::FindBatch(const Paint &aPaint, const Box &aBox, bool aIsLive)
{
    // What looks alike is drawn together, also when others stand between, unless it covers them.
    constexpr size_t FURTHEST = 12;
    // With 20 batches, those from 19 down to 8 are looked at. A mask always gets a batch of its
    // own.
    for (size_t i = mBatches.size(), end = i > FURTHEST ? i - FURTHEST : 0;
         i-- > end && aPaint.Mask == Paint::EMask::NONE;)
    {
        Batch &batch = mBatches[i];
        // Joining a batch beyond a mask or a nested canvas would draw the graphic before them, and
        // so change what cuts or covers it.
        if (batch.Nested || batch.Paint.Mask != Paint::EMask::NONE) break;
        // These two may differ, as a joined batch can serve both: it is flat only if all its parts
        // are, and has mipmaps as soon as one needs them.
        Paint alike = aPaint;
        alike.IsFlat = batch.Paint.IsFlat;
        alike.NeedsMipmaps = batch.Paint.NeedsMipmaps;
        if (alike == batch.Paint && aIsLive == batch.IsLive)
        {
            batch.Paint.IsFlat &= aPaint.IsFlat;
            batch.Paint.NeedsMipmaps |= aPaint.NeedsMipmaps;
            batch.Cover = CoverMore(batch.Cover, aBox);
            return i;
        }
        // Going further back would put the graphic under something that it should cover. For the
        // batch it joins this doesn't matter, since it is drawn last there.
        if (IsCovered(batch.Cover, aBox)) break;
    }
    mBatches.push_back({.Nested = nullptr,
                        .Paint = aPaint,
                        .Picture = aPaint.Picture,
                        .Look = aPaint.Material,
                        .Cover = CoverMore(-1, aBox),
                        .IsLive = aIsLive});
    return mBatches.size() - 1;
}

void CanvasMesh::Draw(Painter &aPainter, const Matrix &aToWorld)
{
    for (const Batch &batch : mBatches)
    {
        // The paint still says that there was a picture or material, while the batch's own
        // reference has become empty. Such a batch is left out.
        const bool isGone = (batch.Paint.Picture && !batch.Picture) || (batch.Paint.Material && !batch.Look);
        if (Canvas *nested = batch.Nested.Get()) nested->Draw(aPainter);
        else if (batch.IsLive)
            for (const Live &live : std::span(mLives).subspan(batch.First, batch.Count))
                DrawLive(live, aPainter, aToWorld);
        else if (batch.Count > 0 && !isGone)
            aPainter.Draw(mBuffer, batch.First * 6, batch.Count * 6, batch.Paint, aToWorld);
    }
}

void CanvasMesh::DrawLive(const Live &aLive, Painter &aPainter, const Matrix &aToWorld)
{
    LiveGraphic *graphic = aLive.What.Get();
    if (!graphic || !graphic->IsActive()) return;
    Color tint = graphic->Color() * graphic->Tint();
    tint.a *= aLive.Alpha;
    Inset inset{.Tint = ToPixel(tint), .Window = {}, .MaskDepth = aLive.Depth, .IsGray = bool(graphic->mVeil)};
    // The clip is in the canvas's units while a live graphic's reach is in the world, hence the
    // inverse matrix.
    if (aLive.Clip) inset.Window.emplace(aLive.Clip->Min, aLive.Clip->Max, glm::inverse(aToWorld));
    if (inset.Tint.a == 0 || (inset.Window && !inset.Window->Sees(aLive.Reach))) return;
    if (!View(aPainter.ToView()).Sees(aLive.Reach)) return;
    // All early returns stand before this, so that an inset which has begun is also ended.
    aPainter.Begin(inset);
    Guard([&] { return graphic->CallName("Draw"); }, [&] { graphic->Draw(aPainter); });
    aPainter.EndInset();
}

void CanvasMesh::Widen(const Matrix &aToWorld, Vector3 &aMin, Vector3 &aMax) const
{
    // With nothing added, the two are still infinite with opposite signs, and their sum would not
    // be a number.
    if (mMin.x <= mMax.x)
    {
        const Engine::Bounds box = Engine::Bounds{(mMin + mMax) * 0.5f, (mMax - mMin) * 0.5f}.Through(aToWorld);
        aMin = glm::min(aMin, box.Center - box.Extents);
        aMax = glm::max(aMax, box.Center + box.Extents);
    }
    for (const Live &live : mLives)
    {
        // The reach of live graphics is in the world already and must not go through the matrix;
        // nested canvases bring their own.
        aMin = glm::min(aMin, live.Reach.Center - live.Reach.Extents);
        aMax = glm::max(aMax, live.Reach.Center + live.Reach.Extents);
    }
    for (const Batch &batch : mBatches)
        if (const Canvas *nested = batch.Nested.Get())
            nested->Content().Mesh().Widen(nested->Transform().ToWorld(), aMin, aMax);
}
}
