#include "engine/ui/CanvasContent.h"

#include "engine/text/Font.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Masks.h"
#include "engine/ui/ScreenPoint.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Engine
{
namespace
{
constexpr float INFINITE = std::numeric_limits<float>::infinity();

/// The same for all that can be seen: places are worked out anew whenever something above has moved.
bool IsAsBefore(const Matrix &aLeft, const Matrix &aRight)
{
    for (int i = 0; i < 4; ++i)
        if (glm::any(glm::greaterThan(glm::abs(aLeft[i] - aRight[i]), Vector4(i < 3 ? 1e-5f : 1e-3f)))) return false;
    return true;
}

/// The box along the canvas's axes around a rect that is placed on it.
Bounds FindBox(const Rect &aRect, const Matrix &aPlace, Vector2 &aMin, Vector2 &aMax)
{
    const Bounds box = Bounds{{aRect.Center(), 0}, {aRect.Size * 0.5f, 0}}.Through(aPlace);
    aMin = Vector2(box.Center - box.Extents);
    aMax = Vector2(box.Center + box.Extents);
    return box;
}

bool IsInside(const Vector2 &aPoint, const Vector2 &aMin, const Vector2 &aMax)
{
    return aPoint.x >= aMin.x && aPoint.y >= aMin.y && aPoint.x <= aMax.x && aPoint.y <= aMax.y;
}

bool Overlap(const Vector2 &aMin, const Vector2 &aMax, const Vector2 &aOtherMin, const Vector2 &aOtherMax)
{
    return aMin.x < aOtherMax.x && aMin.y < aOtherMax.y && aOtherMin.x < aMax.x && aOtherMin.y < aMax.y;
}

Vertex Between(const Vertex &aFrom, const Vertex &aTo, float aPart)
{
    return {glm::mix(aFrom.Position, aTo.Position, aPart),
            Pixel(glm::mix(Vector4(aFrom.Color), Vector4(aTo.Color), aPart) + 0.5f), glm::mix(aFrom.Uv, aTo.Uv, aPart),
            glm::mix(aFrom.Extra, aTo.Extra, aPart)};
}

/// Cuts a polygon along one line: what is above the limit on that axis goes, or what is below.
void CutAlong(std::vector<Vertex> &aCorners, int aAxis, float aLimit, bool aAbove)
{
    static std::vector<Vertex> rest;
    rest.clear();
    const auto reach = [&](const Vertex &aCorner)
    { return aAbove ? aLimit - aCorner.Position[aAxis] : aCorner.Position[aAxis] - aLimit; };
    for (size_t i = 0; i < aCorners.size(); ++i)
    {
        const Vertex &from = aCorners[i], &to = aCorners[(i + 1) % aCorners.size()];
        const float left = reach(from), right = reach(to);
        if (left >= 0) rest.push_back(from);
        if ((left > 0 && right < 0) || (left < 0 && right > 0))
            rest.push_back(Between(from, to, left / (left - right)));
    }
    aCorners.swap(rest);
}

bool LooksFlat(const std::vector<Vertex> &aVertices, uint32_t aFirst, uint32_t aQuadVertices, bool aHasLoose)
{
    if (aHasLoose)
        return std::all_of(aVertices.begin() + aFirst, aVertices.end(),
                           [&](const Vertex &aVertex) { return aVertex.Color == aVertices[aFirst].Color; });
    for (const Vertex *quad = &aVertices[aFirst], *end = quad + aQuadVertices; quad < end; quad += 4)
        if (quad[0].Color != quad[1].Color || quad[0].Color != quad[2].Color || quad[0].Color != quad[3].Color)
            return false;
    return true;
}
}

void CanvasContent::Refresh(Canvas &aCanvas)
{
    const Transform &place = aCanvas.Transform();
    bool isOld = mTreeVersion != place.TreeVersion();
    if (isOld) Gather(aCanvas);

    // A new size of pixels, or an emptied sheet, and all letters are to be drawn anew.
    const int32_t sheet = Font::SheetVersion();
    const float pixelsPerUnit = aCanvas.PixelsPerUnit();
    const bool isSheetNew = std::exchange(mSheetVersion, sheet) != sheet;
    const bool isScaleNew = std::exchange(mPixelsPerUnit, pixelsPerUnit) != pixelsPerUnit;
    if (isSheetNew || isScaleNew)
        for (const Element &element : mElements)
            if (element.What && element.What->HasLetters()) element.What->mIsMeshOld = true;

    const Matrix fromWorld = place.FromWorld();
    isOld |= RefreshGroups();
    isOld |= RefreshClips(fromWorld);
    isOld |= RefreshElements(aCanvas, fromWorld);
    isOld |= RefreshOrigin(aCanvas);
    if (isOld) Compose();
}

void CanvasContent::Gather(Canvas &aCanvas)
{
    mGroups.clear();
    mClips.clear();
    mElements.clear();
    mTreeVersion = aCanvas.Transform().TreeVersion();

    // What holds for the canvas as a whole stands above it.
    std::vector<const SceneObject *> path;
    for (const Transform *above = aCanvas.Transform().Parent(); above; above = above->Parent())
        path.push_back(&above->Owner());
    int32_t group = -1, clip = -1;
    uint8_t depth = 0;
    const auto beginAlone = [&](const Canvas *aOther) // masks cut what is drawn with them
    {
        if (!aOther || !aOther->IsActive() || !aOther->IsSortedAlone()) return;
        clip = -1;
        depth = 0;
    };
    for (auto object = path.rbegin(); object != path.rend(); ++object)
    {
        beginAlone((*object)->Get<Canvas>());
        if (const auto *own = (*object)->Get<CanvasGroup>(); own && own->IsActive())
        {
            mGroups.push_back({own, group});
            group = int32_t(mGroups.size()) - 1;
        }
        if (const auto *own = (*object)->Get<RectMask>(); own && own->IsActive())
        {
            mClips.push_back({own, clip});
            clip = int32_t(mClips.size()) - 1;
        }
        const auto *mask = (*object)->Get<Mask>();
        const auto *shape = (*object)->Get<Graphic>();
        if (mask && mask->IsActive() && shape && shape->IsActive()) ++depth;
    }
    beginAlone(&aCanvas);
    GatherBelow(aCanvas.Owner(), group, clip, depth);
}

void CanvasContent::GatherBelow(const SceneObject &aObject, int32_t aGroup, int32_t aClip, uint8_t aDepth)
{
    const RectMask *clip = nullptr;
    const Mask *mask = nullptr;
    for (Component *component : aObject.Components())
    {
        if (!component->IsActive()) continue;
        if (component->Is(ClassOf<RectMask>())) clip = static_cast<RectMask *>(component);
        else if (component->Is(ClassOf<Mask>())) mask = static_cast<Mask *>(component);
        else if (component->Is(ClassOf<CanvasGroup>()))
        {
            mGroups.push_back({static_cast<CanvasGroup *>(component), aGroup});
            aGroup = int32_t(mGroups.size()) - 1;
        }
    }
    Graphic *shape = nullptr; // of the mask, which cuts all that comes after it
    const uint8_t depth = aDepth;
    for (Component *component : aObject.Components())
    {
        if (!component->IsActive() || !component->Is(ClassOf<Graphic>())) continue;
        auto *graphic = static_cast<Graphic *>(component);
        const bool isShape = mask && !shape;
        const EMask use = !isShape ? EMask::NONE : mask->ShowsGraphic() ? EMask::BEGIN : EMask::BEGIN_UNSEEN;
        mElements.push_back({graphic, nullptr, aGroup, aClip, use, aDepth});
        if (!isShape) continue;
        shape = graphic;
        ++aDepth;
    }

    int32_t childClip = aClip;
    if (clip)
    {
        mClips.push_back({clip, aClip});
        childClip = int32_t(mClips.size()) - 1;
    }
    for (const Transform *child : aObject.Transform().Children())
    {
        const SceneObject &object = child->Owner();
        if (!object.Active()) continue;
        Canvas *nested = object.Get<Canvas>();
        if (!nested || !nested->IsActive()) GatherBelow(object, aGroup, childClip, aDepth);
        else if (!nested->IsSortedAlone()) mElements.push_back({nullptr, nested, aGroup, aClip, EMask::NONE, aDepth});
    }
    if (shape) mElements.push_back({shape, nullptr, aGroup, aClip, EMask::END, depth});
}

bool CanvasContent::RefreshGroups()
{
    bool isOld = false;
    for (Group &group : mGroups)
    {
        const bool hasAbove = group.Above >= 0 && !group.What->IgnoresGroupsAbove;
        const Group *above = hasAbove ? &mGroups[size_t(group.Above)] : nullptr;
        const float alpha = group.What->Alpha * (above ? above->Alpha : 1);
        isOld |= std::exchange(group.Alpha, alpha) != alpha;
        group.BlocksPointers = group.What->BlocksPointers && (!above || above->BlocksPointers);
    }
    return isOld;
}

bool CanvasContent::RefreshClips(const Matrix &aFromWorld)
{
    bool isOld = false;
    for (Clip &clip : mClips)
    {
        Vector2 min, max;
        FindBox(clip.What->Rect().Rect(), aFromWorld * clip.What->Transform().ToWorld(), min, max);
        if (clip.Above >= 0)
        {
            min = glm::max(min, mClips[size_t(clip.Above)].Min);
            max = glm::min(max, mClips[size_t(clip.Above)].Max);
        }
        constexpr float ROUNDING = 1e-3f;
        if (glm::distance(min, clip.Min) < ROUNDING && glm::distance(max, clip.Max) < ROUNDING) continue;
        clip.Min = min;
        clip.Max = max;
        isOld = true;
    }
    return isOld;
}

bool CanvasContent::RefreshElements(Canvas &aCanvas, const Matrix &aFromWorld)
{
    const uint32_t canvasVersion = aCanvas.Transform().Version();
    const bool hasMoved = std::exchange(mCanvasVersion, canvasVersion) != canvasVersion;
    bool isOld = false;
    for (Element &element : mElements)
    {
        if (!element.What) continue;
        Graphic &graphic = *element.What;
        const Transform &place = graphic.Transform();
        const bool isMeshOld = graphic.mIsMeshOld;
        if (isMeshOld) graphic.MakeMesh();
        const uint32_t version = place.Version();
        const bool mayHaveMoved = hasMoved || std::exchange(element.Version, version) != version;
        if (mayHaveMoved || isMeshOld)
        {
            element.Version = version;
            const Matrix toCanvas = aFromWorld * place.ToWorld();
            const bool isAsBefore = IsAsBefore(toCanvas, element.ToCanvas);
            if (!isAsBefore) element.ToCanvas = toCanvas;
            if (!isAsBefore || isMeshOld)
            {
                const Bounds box = FindBox(graphic.Rect().Rect(), toCanvas, element.Min, element.Max);
                constexpr float UNSEEN = 0.05f;
                element.IsFlat = std::abs(box.Center.z) + box.Extents.z < UNSEEN;
                isOld = true;
            }
        }
        isOld |= std::exchange(element.IsMaskable, graphic.IsMaskable) != graphic.IsMaskable;
        isOld |= std::exchange(graphic.mIsLookOld, false);
    }
    return isOld;
}

bool CanvasContent::RefreshOrigin(const Canvas &aCanvas)
{
    const Canvas &outermost = aCanvas.Outermost();
    const Vector2 place = outermost.Transform().PointFromWorld(aCanvas.Transform().Position());
    const Vector2 origin = (outermost.Owner().MakeRect().Size() * 0.5f + place) * mPixelsPerUnit;
    const Vector2 moved = glm::abs(origin - mOrigin - glm::round(origin - mOrigin));
    constexpr float UNSEEN = 0.02f;
    if (moved.x < UNSEEN && moved.y < UNSEEN) return false;
    mOrigin = origin;
    return std::ranges::any_of(mElements,
                               [](const Element &aElement) { return aElement.What && aElement.What->HasLetters(); });
}

void CanvasContent::Compose()
{
    mVertices.clear();
    mIndices.clear();
    mLoose.clear();
    mBatches.clear();
    mPieces.clear();
    mMin = Vector3(INFINITE);
    mMax = Vector3(-INFINITE);

    for (Element &element : mElements)
    {
        if (element.Nested)
        {
            mBatches.push_back({.Nested = element.Nested, .Paint = {}});
            continue;
        }
        Piece piece{0, uint32_t(mVertices.size()), 0, uint32_t(mLoose.size()), 0};
        const bool isNoMask = element.Mask == EMask::NONE;
        if (!Add(element, piece) && isNoMask) continue;

        Vector3 min(INFINITE), max(-INFINITE);
        for (auto vertex = mVertices.begin() + piece.FirstVertex; vertex != mVertices.end(); ++vertex)
        {
            min = glm::min(min, vertex->Position);
            max = glm::max(max, vertex->Position);
        }
        Graphic &graphic = *element.What;
        Texture *picture = graphic.Picture();
        Paint paint{.Material = graphic.Material(),
                    .Picture = picture,
                    .IsDistance = graphic.HasDistances(),
                    .IsFlat = mVertices.size() == piece.FirstVertex ||
                              LooksFlat(mVertices, piece.FirstVertex, piece.QuadVertices, piece.Loose > 0),
                    .Mask = element.Mask,
                    .Depth = element.IsMaskable || !isNoMask ? element.Depth : uint8_t(0)};
        if (picture && piece.QuadVertices > 0 && !graphic.HasLetters())
        {
            const Vertex &from = mVertices[piece.FirstVertex], &to = mVertices[piece.FirstVertex + 2];
            const Vector2 texels = glm::abs(to.Uv - from.Uv) * Vector2(picture->Width(), picture->Height());
            const Vector2 pixels = glm::abs(Vector2(to.Position - from.Position)) * mPixelsPerUnit;
            paint.NeedsMipmaps = pixels.x < texels.x * 0.7f || pixels.y < texels.y * 0.7f;
        }
        mMin = glm::min(mMin, min);
        mMax = glm::max(mMax, max);
        // What doesn't lie flat may cover others elsewhere than where it is on the canvas.
        piece.Batch = element.IsFlat ? FindBatch(paint, Vector2(min), Vector2(max))
                                     : FindBatch(paint, Vector2(-INFINITE), Vector2(INFINITE));
        mPieces.push_back(piece);
    }

    // Vertices stay in the order of the elements; the indices of each batch come together.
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
    mIsNew = true;
}

bool CanvasContent::Add(const Element &aElement, Piece &aPiece)
{
    const Graphic &graphic = *aElement.What;
    const UIMesh &mesh = graphic.mMesh;
    Color tint = graphic.Tint();
    if (aElement.Group >= 0) tint.a *= mGroups[size_t(aElement.Group)].Alpha;
    // Clear pictures are there to be touched.
    const bool isClear = !graphic.Material() &&
                         std::ranges::all_of(mesh.Vertices, [](const Vertex &aVertex) { return aVertex.Color.a == 0; });
    if ((tint.a <= 0 || isClear) && aElement.Mask == EMask::NONE) return false;

    const Matrix &place = aElement.ToCanvas;
    const Vector3 x(place[0]), y(place[1]), z(place[2]);
    Vector3 start(place[3]);
    const bool isUpright = std::abs(x.x - 1) < 1e-3f && std::abs(y.y - 1) < 1e-3f && std::abs(x.y) < 1e-4f;
    if (graphic.HasLetters() && isUpright)
        start =
            Vector3((glm::floor(Vector2(start) * mPixelsPerUnit + mOrigin + 0.5f) - mOrigin) / mPixelsPerUnit, start.z);

    const auto first = uint32_t(mVertices.size());
    const Pixel color = ToPixel(tint);
    mVertices.resize(first + mesh.Vertices.size());
    Vertex *vertex = mVertices.data() + first;
    for (const Vertex &from : mesh.Vertices)
    {
        *vertex = from;
        vertex->Position = x * from.Position.x + y * from.Position.y + z * from.Position.z + start;
        if (color != Pixel(255)) vertex->Color = Pixel((glm::u32vec4(from.Color) * glm::u32vec4(color) + 127u) / 255u);
        ++vertex;
    }
    aPiece.QuadVertices = uint32_t(mesh.QuadVertices());
    for (uint32_t index : mesh.Indices()) mLoose.push_back(first + index);
    aPiece.Loose = uint32_t(mesh.Indices().size());

    if (aElement.Clip < 0 || !aElement.IsMaskable) return true;
    const Clip &clip = mClips[size_t(aElement.Clip)];
    const bool isWhole =
        std::all_of(mVertices.begin() + first, mVertices.end(),
                    [&](const Vertex &aVertex) { return IsInside(Vector2(aVertex.Position), clip.Min, clip.Max); });
    if (!isWhole) Cut(aPiece, clip.Min, clip.Max);
    return aPiece.QuadVertices + aPiece.Loose > 0;
}

void CanvasContent::Cut(Piece &aPiece, const Vector2 &aMin, const Vector2 &aMax)
{
    static std::vector<Vertex> before, polygon;
    static std::vector<uint32_t> loose;
    before.assign(mVertices.begin() + aPiece.FirstVertex, mVertices.end());
    loose.assign(mLoose.begin() + aPiece.FirstLoose, mLoose.end());
    mVertices.resize(aPiece.FirstVertex);
    mLoose.resize(aPiece.FirstLoose);
    const uint32_t quadVertices = aPiece.QuadVertices;

    const auto cut = [&]
    {
        CutAlong(polygon, 0, aMin.x, false);
        CutAlong(polygon, 0, aMax.x, true);
        CutAlong(polygon, 1, aMin.y, false);
        CutAlong(polygon, 1, aMax.y, true);
        // As quads in any case, so that all stays in its order; the last one may have two corners in one place.
        for (size_t i = 2; i < polygon.size(); i += 2)
            mVertices.insert(mVertices.end(),
                             {polygon[0], polygon[i - 1], polygon[i], polygon[std::min(i + 1, polygon.size() - 1)]});
    };
    for (uint32_t i = 0; i < quadVertices; i += 4)
    {
        const Vertex *quad = &before[i];
        Vector2 min(quad[0].Position), max = min;
        for (int j = 1; j < 4; ++j)
        {
            min = glm::min(min, Vector2(quad[j].Position));
            max = glm::max(max, Vector2(quad[j].Position));
        }
        if (!Overlap(min, max, aMin, aMax)) continue;
        polygon.assign(quad, quad + 4);
        if (IsInside(min, aMin, aMax) && IsInside(max, aMin, aMax)) mVertices.insert(mVertices.end(), quad, quad + 4);
        else cut();
    }
    for (size_t i = 0; i + 2 < loose.size(); i += 3)
    {
        const auto corner = [&](size_t aNumber) { return before[loose[i + aNumber] - aPiece.FirstVertex]; };
        polygon = {corner(0), corner(1), corner(2)};
        cut();
    }
    aPiece.QuadVertices = uint32_t(mVertices.size()) - aPiece.FirstVertex;
    aPiece.Loose = 0;
}

size_t CanvasContent::FindBatch(const Paint &aPaint, const Vector2 &aMin, const Vector2 &aMax)
{
    // What looks alike is drawn together, also when others stand between, unless it covers them.
    constexpr size_t FURTHEST = 12;
    for (size_t i = mBatches.size(), end = i > FURTHEST ? i - FURTHEST : 0; i-- > end && aPaint.Mask == EMask::NONE;)
    {
        Batch &batch = mBatches[i];
        if (batch.Nested || batch.Paint.Mask != EMask::NONE) break;
        Paint alike = aPaint;
        alike.IsFlat = batch.Paint.IsFlat;
        alike.NeedsMipmaps = batch.Paint.NeedsMipmaps;
        if (alike == batch.Paint)
        {
            batch.Paint.IsFlat &= aPaint.IsFlat;
            batch.Paint.NeedsMipmaps |= aPaint.NeedsMipmaps;
            batch.Min = glm::min(batch.Min, aMin);
            batch.Max = glm::max(batch.Max, aMax);
            return i;
        }
        if (Overlap(batch.Min, batch.Max, aMin, aMax)) break;
    }
    mBatches.push_back({.Nested = nullptr,
                        .Paint = aPaint,
                        .Picture = aPaint.Picture,
                        .Look = aPaint.Material,
                        .Min = aMin,
                        .Max = aMax});
    return mBatches.size() - 1;
}

void CanvasContent::Draw(Painter &aPainter, const Matrix &aToWorld)
{
    if (std::exchange(mIsNew, false) && !mVertices.empty()) mBuffer.Set(mVertices, mIndices);
    for (const Batch &batch : mBatches)
    {
        const bool isGone = (batch.Paint.Picture && !batch.Picture) || (batch.Paint.Material && !batch.Look);
        if (Canvas *nested = batch.Nested.Get()) nested->Draw(aPainter);
        else if (batch.Count > 0 && !isGone) aPainter.Draw(mBuffer, batch.First, batch.Count, batch.Paint, aToWorld);
    }
}

void CanvasContent::Widen(const Matrix &aToWorld, Vector3 &aMin, Vector3 &aMax) const
{
    if (!mVertices.empty())
    {
        const Engine::Bounds box = Engine::Bounds{(mMin + mMax) * 0.5f, (mMax - mMin) * 0.5f}.Through(aToWorld);
        aMin = glm::min(aMin, box.Center - box.Extents);
        aMax = glm::max(aMax, box.Center + box.Extents);
    }
    for (const Batch &batch : mBatches)
        if (const Canvas *nested = batch.Nested.Get())
            nested->Content().Widen(nested->Transform().ToWorld(), aMin, aMax);
}

void CanvasContent::Hit(const Canvas &aCanvas, const Vector2 &aScreenPoint, std::vector<Graphic *> &aHits) const
{
    const Camera *camera = aCanvas.SeenBy();
    Vector2 point;
    if (!ScreenPoint::ToRect(aCanvas.Owner().MakeRect(), aScreenPoint, camera, point)) return;
    const bool takesPointers = aCanvas.TakesPointers();
    const auto isLetThrough = [&](const Graphic &aGraphic)
    {
        bool isCut = aGraphic.IsMaskable; // by masks further up
        for (const Transform *above = &aGraphic.Transform(); above; above = above->Parent())
        {
            const std::vector<Component *> components = above->Owner().Components(); // filters may change the list
            bool isAlone = false;
            for (Component *component : components)
            {
                if (!component->IsActive()) continue;
                if (component->Is(ClassOf<Canvas>())) isAlone |= static_cast<Canvas *>(component)->IsSortedAlone();
                const auto *filter = dynamic_cast<IPointerFilter *>(component);
                const bool counts = filter && (isCut || !filter->IsMask());
                if (counts && !filter->LetsThrough(aScreenPoint, camera)) return false;
            }
            isCut &= !isAlone;
        }
        return true;
    };
    for (const Element &element : mElements)
    {
        if (element.Nested) element.Nested->Content().Hit(*element.Nested, aScreenPoint, aHits);
        if (!element.What || !takesPointers || element.Mask == EMask::END) continue;
        Graphic &graphic = *element.What;
        if (!graphic.IsTarget || (element.IsFlat && !IsInside(point, element.Min, element.Max))) continue;
        if (element.Group >= 0 && !mGroups[size_t(element.Group)].BlocksPointers) continue;
        if (!ScreenPoint::IsIn(graphic.Rect(), aScreenPoint, camera) || !isLetThrough(graphic)) continue;
        if (graphic.IsHit(aScreenPoint, camera)) aHits.push_back(&graphic);
    }
}
}
