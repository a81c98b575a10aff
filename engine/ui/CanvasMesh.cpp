#include "engine/ui/CanvasMesh.h"

#include "engine/render/View.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LiveGraphic.h"

#include <algorithm>
#include <array>
#include <limits>

namespace Engine
{
namespace
{
constexpr float INFINITE = std::numeric_limits<float>::infinity();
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
    int32_t Before; // another one of the same batch, or -1
    size_t Count = 0;
    std::array<CanvasMesh::Box, 8> Boxes{};
};
std::vector<Cover> covers; // of the canvas in hand

/// Adds a box to a batch whose last cover is that one, and gives the new last one.
int32_t CoverMore(int32_t aLast, const CanvasMesh::Box &aBox)
{
    if (aLast < 0 || covers[size_t(aLast)].Count == covers[size_t(aLast)].Boxes.size())
    {
        covers.push_back({aBox, aLast});
        aLast = int32_t(covers.size()) - 1;
    }
    Cover &cover = covers[size_t(aLast)];
    cover.All = Around(cover.All, aBox);
    cover.Boxes[cover.Count++] = aBox;
    return aLast;
}

bool IsCovered(int32_t aLast, const CanvasMesh::Box &aBox)
{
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

bool LooksFlat(const std::vector<Vertex> &aVertices, uint32_t aFirst, uint32_t aQuadVertices, bool aHasLoose)
{
    if (aHasLoose)
        return std::all_of(aVertices.begin() + aFirst, aVertices.end(),
                           [&](const Vertex &aVertex) { return aVertex.Color == aVertices[aFirst].Color; });
    for (const Vertex *quad = aVertices.data() + aFirst, *end = quad + aQuadVertices; quad < end; quad += 4)
        if (quad[0].Color != quad[1].Color || quad[0].Color != quad[2].Color || quad[0].Color != quad[3].Color)
            return false;
    return true;
}
}

bool CanvasMesh::Box::Has(const Vector2 &aPoint) const
{
    return aPoint.x >= Min.x && aPoint.y >= Min.y && aPoint.x <= Max.x && aPoint.y <= Max.y;
}

bool CanvasMesh::Box::Overlaps(const Box &aOther) const
{
    return Min.x < aOther.Max.x && Min.y < aOther.Max.y && aOther.Min.x < Max.x && aOther.Min.y < Max.y;
}

void CanvasMesh::Begin(float aPixelsPerUnit, const Vector2 &aOrigin)
{
    mPixelsPerUnit = aPixelsPerUnit;
    mOrigin = aOrigin;
    mVertices.clear();
    mIndices.clear();
    mLoose.clear();
    mBatches.clear();
    mLives.clear();
    mPieces.clear();
    covers.clear();
    mMin = Vector3(INFINITE);
    mMax = Vector3(-INFINITE);
}

void CanvasMesh::Add(Canvas &aNested) { mBatches.push_back({.Nested = &aNested, .Paint = {}}); }

void CanvasMesh::Add(Live aLive, const Matrix *aFromWorld)
{
    aLive.Reach = aLive.What->Bounds();
    aLive.Room = EVERYWHERE;
    if (aFromWorld && !aLive.What->mRoams)
    {
        const Box box = BoxOf(aLive, *aFromWorld);
        const Vector2 margin = (box.Max - box.Min) * 0.25f; // for what pulses or sways
        aLive.Room = {box.Min - margin, box.Max + margin};
    }
    aLive.Batch = FindBatch({}, aLive.Clip ? aLive.Room.Within(*aLive.Clip) : aLive.Room, true);
    mLives.push_back(aLive);
}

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
        if (live.Room.Has(box.Min) && live.Room.Has(box.Max)) continue;
        graphic->mRoams = true;
        isInPlace = false;
    }
    return isInPlace;
}

void CanvasMesh::Add(const Part &aPart)
{
    Piece piece{0, uint32_t(mVertices.size()), 0, uint32_t(mLoose.size()), 0};
    if (!Place(aPart, piece) && aPart.Mask == Paint::EMask::NONE) return;

    Vector3 min(INFINITE), max(-INFINITE);
    for (auto vertex = mVertices.begin() + piece.FirstVertex; vertex != mVertices.end(); ++vertex)
    {
        min = glm::min(min, vertex->Position);
        max = glm::max(max, vertex->Position);
    }
    mMin = glm::min(mMin, min);
    mMax = glm::max(mMax, max);
    const Box box{Vector2(min), Vector2(max)};
    piece.Batch = FindBatch(PaintOf(aPart, piece), aPart.IsFlat ? box : EVERYWHERE);
    mPieces.push_back(piece);
}

Paint CanvasMesh::PaintOf(const Part &aPart, const Piece &aPiece) const
{
    const Graphic &graphic = aPart.What;
    Texture *picture = aPart.Picture;
    Paint paint{.Material = graphic.Material(),
                .Picture = picture,
                .IsDistance = graphic.HasDistances(),
                .IsFlat = LooksFlat(mVertices, aPiece.FirstVertex, aPiece.QuadVertices, aPiece.Loose > 0),
                .Mask = aPart.Mask,
                .MaskDepth = aPart.Depth};
    if (picture && aPiece.QuadVertices > 0 && !graphic.HasLetters())
    {
        const Vertex &from = mVertices[aPiece.FirstVertex], &to = mVertices[aPiece.FirstVertex + 2];
        const Vector2 texels = glm::abs(to.Uv - from.Uv) * Vector2(picture->Width(), picture->Height());
        const Vector2 pixels = glm::abs(Vector2(to.Position - from.Position)) * mPixelsPerUnit;
        paint.NeedsMipmaps = pixels.x < texels.x * 0.7f || pixels.y < texels.y * 0.7f;
    }
    return paint;
}

void CanvasMesh::End()
{
    // Vertices stay in the order of the graphics; the indices of each batch come together.
    for (const Piece &piece : mPieces) mBatches[piece.Batch].Count += piece.QuadVertices / 4 * 6 + piece.Loose;
    size_t count = 0;
    for (Batch &batch : mBatches)
    {
        batch.First = count;
        count += std::exchange(batch.Count, 0);
    }
    mIndices.resize(count);
    for (const Piece &piece : mPieces)
    {
        Batch &batch = mBatches[piece.Batch];
        uint32_t *index = mIndices.data() + batch.First + batch.Count;
        for (uint32_t i = piece.FirstVertex, end = i + piece.QuadVertices; i < end; i += 4)
            for (uint32_t corner : {0, 1, 2, 2, 3, 0}) *index++ = i + corner;
        index = std::copy_n(mLoose.begin() + piece.FirstLoose, piece.Loose, index);
        batch.Count = size_t(index - mIndices.data()) - batch.First;
    }
    std::ranges::stable_sort(mLives, {}, &Live::Batch);
    for (size_t i = 0; i < mLives.size(); ++i)
        if (Batch &batch = mBatches[mLives[i].Batch]; batch.Count++ == 0) batch.First = i;
    mIsNew = true;
}

bool CanvasMesh::Place(const Part &aPart, Piece &aPiece)
{
    const Graphic &graphic = aPart.What;
    const UIMesh &mesh = aPart.Mesh;
    Color tint = graphic.Tint();
    tint.a *= aPart.Alpha;
    // Clear pictures are there to be touched.
    const bool isClear = !graphic.Material() &&
                         std::ranges::all_of(mesh.Vertices, [](const Vertex &aVertex) { return aVertex.Color.a == 0; });
    if ((tint.a <= 0 || isClear) && aPart.Mask == Paint::EMask::NONE) return false;

    const Matrix &place = aPart.ToCanvas;
    const Vector3 x(place[0]), y(place[1]), z(place[2]);
    Vector3 start(place[3]);
    const bool isUpright = std::abs(x.x - 1) < 1e-3f && std::abs(y.y - 1) < 1e-3f && std::abs(x.y) < 1e-4f;
    if (graphic.HasLetters() && isUpright)
        start =
            Vector3((glm::floor(Vector2(start) * mPixelsPerUnit + mOrigin + 0.5f) - mOrigin) / mPixelsPerUnit, start.z);
    start += x * aPart.Scroll.x + y * aPart.Scroll.y;

    const auto first = uint32_t(mVertices.size());
    const Pixel color = ToPixel(tint);
    mVertices.insert(mVertices.end(), mesh.Vertices.begin(), mesh.Vertices.end());
    for (Vertex *vertex = mVertices.data() + first, *end = vertex + mesh.Vertices.size(); vertex != end; ++vertex)
    {
        const Vector3 from = vertex->Position;
        vertex->Position = x * from.x + y * from.y + z * from.z + start;
    }
    if (color != Pixel(255))
        for (size_t i = first; i < mVertices.size(); ++i) mVertices[i].Color = Times(mVertices[i].Color, color);
    aPiece.QuadVertices = uint32_t(mesh.QuadVertices());
    for (uint32_t index : mesh.Indices()) mLoose.push_back(first + index);
    aPiece.Loose = uint32_t(mesh.Indices().size());

    if (!aPart.Clip) return true;
    const bool isWhole = std::all_of(mVertices.begin() + first, mVertices.end(),
                                     [&](const Vertex &aVertex) { return aPart.Clip->Has(Vector2(aVertex.Position)); });
    if (!isWhole) Cut(aPiece, *aPart.Clip);
    return aPiece.QuadVertices + aPiece.Loose > 0;
}

void CanvasMesh::Cut(Piece &aPiece, const Box &aClip)
{
    static std::vector<Vertex> before;
    static std::vector<uint32_t> loose;
    before.assign(mVertices.begin() + aPiece.FirstVertex, mVertices.end());
    loose.assign(mLoose.begin() + aPiece.FirstLoose, mLoose.end());
    mVertices.resize(aPiece.FirstVertex);
    mLoose.resize(aPiece.FirstLoose);
    const uint32_t quadVertices = aPiece.QuadVertices;

    // As quads in any case, so that all stays in its order.
    const Crop crop(aClip.Min, aClip.Max);
    const auto cut = [&](std::span<const Vertex> aCorners)
    {
        for (const Quad &quad : crop.Cut(aCorners)) mVertices.insert(mVertices.end(), quad.begin(), quad.end());
    };
    for (uint32_t i = 0; i < quadVertices; i += 4)
    {
        const Vertex *quad = &before[i];
        Box box{Vector2(quad[0].Position), Vector2(quad[0].Position)};
        for (int j = 1; j < 4; ++j)
        {
            box.Min = glm::min(box.Min, Vector2(quad[j].Position));
            box.Max = glm::max(box.Max, Vector2(quad[j].Position));
        }
        if (!box.Overlaps(aClip)) continue;
        if (aClip.Has(box.Min) && aClip.Has(box.Max)) mVertices.insert(mVertices.end(), quad, quad + 4);
        else cut({quad, 4});
    }
    for (size_t i = 0; i + 2 < loose.size(); i += 3)
    {
        const auto corner = [&](size_t aNumber) { return before[loose[i + aNumber] - aPiece.FirstVertex]; };
        cut(std::array{corner(0), corner(1), corner(2)});
    }
    aPiece.QuadVertices = uint32_t(mVertices.size()) - aPiece.FirstVertex;
    aPiece.Loose = 0;
}

size_t CanvasMesh::FindBatch(const Paint &aPaint, const Box &aBox, bool aIsLive)
{
    // What looks alike is drawn together, also when others stand between, unless it covers them.
    constexpr size_t FURTHEST = 12;
    for (size_t i = mBatches.size(), end = i > FURTHEST ? i - FURTHEST : 0;
         i-- > end && aPaint.Mask == Paint::EMask::NONE;)
    {
        Batch &batch = mBatches[i];
        if (batch.Nested || batch.Paint.Mask != Paint::EMask::NONE) break;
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
    if (std::exchange(mIsNew, false) && !mVertices.empty()) mBuffer.Set(mVertices, mIndices);
    for (const Batch &batch : mBatches)
    {
        const bool isGone = (batch.Paint.Picture && !batch.Picture) || (batch.Paint.Material && !batch.Look);
        if (Canvas *nested = batch.Nested.Get()) nested->Draw(aPainter);
        else if (batch.IsLive)
            for (const Live &live : std::span(mLives).subspan(batch.First, batch.Count))
                DrawLive(live, aPainter, aToWorld);
        else if (batch.Count > 0 && !isGone) aPainter.Draw(mBuffer, batch.First, batch.Count, batch.Paint, aToWorld);
    }
}

void CanvasMesh::DrawLive(const Live &aLive, Painter &aPainter, const Matrix &aToWorld)
{
    LiveGraphic *graphic = aLive.What.Get();
    if (!graphic || !graphic->IsActive()) return;
    Color tint = graphic->Color() * graphic->Tint();
    tint.a *= aLive.Alpha;
    Inset inset{.Tint = ToPixel(tint), .Window = {}, .MaskDepth = aLive.Depth, .IsGray = graphic->IsGray};
    if (aLive.Clip) inset.Window.emplace(aLive.Clip->Min, aLive.Clip->Max, glm::inverse(aToWorld));
    if (inset.Tint.a == 0 || (inset.Window && !inset.Window->Sees(aLive.Reach))) return;
    if (!View(aPainter.ToView()).Sees(aLive.Reach)) return;
    aPainter.Begin(inset);
    Guard([&] { return graphic->CallName("Draw"); }, [&] { graphic->Draw(aPainter); });
    aPainter.EndInset();
}

void CanvasMesh::Widen(const Matrix &aToWorld, Vector3 &aMin, Vector3 &aMax) const
{
    if (!mVertices.empty())
    {
        const Engine::Bounds box = Engine::Bounds{(mMin + mMax) * 0.5f, (mMax - mMin) * 0.5f}.Through(aToWorld);
        aMin = glm::min(aMin, box.Center - box.Extents);
        aMax = glm::max(aMax, box.Center + box.Extents);
    }
    for (const Live &live : mLives)
    {
        aMin = glm::min(aMin, live.Reach.Center - live.Reach.Extents);
        aMax = glm::max(aMax, live.Reach.Center + live.Reach.Extents);
    }
    for (const Batch &batch : mBatches)
        if (const Canvas *nested = batch.Nested.Get())
            nested->Content().Mesh().Widen(nested->Transform().ToWorld(), aMin, aMax);
}
}
