/*
 * Turns a sprite, or plain colour without one, into triangles. Fill finds the area on the canvas
 * and the part of the texture, then hands both to the method for the kind: one rect, nine slices,
 * repeated tiles or a part that is filled so far. IsHit goes the opposite way, from a point of the
 * screen to the texel shown there, so a change in how slices or tiles are laid out concerns it
 * too. Sprite measures are in pixels and become canvas units by UNITS / PixelsPerUnit.
 */
#include "engine/ui/Image.h"

#include "engine/core/Describe.h"
#include "engine/ui/ScreenPoint.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
static const auto kinds =
    Describe<Image::EKind>("Engine.Image.EKind")
        .Members<Image::EKind::SIMPLE, Image::EKind::SLICED, Image::EKind::TILED, Image::EKind::FILLED>();
static const auto fills = Describe<Image::EFill>("Engine.Image.EFill")
                              .Members<Image::EFill::HORIZONTAL, Image::EFill::VERTICAL, Image::EFill::QUARTER,
                                       Image::EFill::HALF, Image::EFill::CIRCLE>();
static const auto image = Describe<Image, Graphic>("Engine.Image")
                              .Property<&Image::Sprite, &Image::SetSprite>()
                              .Property<&Image::Kind, &Image::SetKind>()
                              .Property<&Image::KeepsShape, &Image::SetKeepsShape>()
                              .Property<&Image::FillAmount, &Image::SetFillAmount>()
                              .Property<&Image::FillMethod, &Image::SetFillMethod>()
                              .Property<&Image::FillOrigin, &Image::SetFillOrigin>()
                              .Property<&Image::FillsClockwise, &Image::SetFillsClockwise>()
                              .Members<&Image::LeastAlpha, &Image::SetNativeSize>();

namespace
{
/// Units of a canvas in one of the world's, for sprites.
constexpr float UNITS = 100;

/// Where a ray from a point of the unit square leaves it.
Vector2 Leave(const Vector2 &aFrom, float aDegrees)
{
    const Vector2 way(std::cos(glm::radians(aDegrees)), std::sin(glm::radians(aDegrees)));
    const auto distance = [&](int aAxis)
    {
        // Nearly parallel to these sides, the ray doesn't reach them; a far distance lets the
        // other axis decide and avoids dividing by zero.
        if (std::abs(way[aAxis]) < 1e-6f) return 1e6f;
        // From the middle at 30 degrees, the right side is 0.5 / 0.866 = 0.577 away and the top
        // 0.5 / 0.5 = 1, so it leaves on the right at (1, 0.789).
        return ((way[aAxis] > 0 ? 1 : 0) - aFrom[aAxis]) / way[aAxis];
    };
    return glm::clamp(aFrom + way * std::min(distance(0), distance(1)), 0.0f, 1.0f);
}
}

Rect Image::Area() const
{
    Engine::Rect area = Rect().Rect();
    const Engine::Sprite *sprite = Shown();
    if (!mKeepsShape || !sprite || sprite->Rect.Size.x <= 0 || sprite->Rect.Size.y <= 0) return area;
    // The smaller ratio fits both axes: a sprite of 200 x 100 in 300 x 300 becomes 300 x 150. The
    // 150 left over are shared out by the pivot, half on either side if that is 0.5.
    const Vector2 size = sprite->Rect.Size, fitting = size * std::min(area.Size.x / size.x, area.Size.y / size.y);
    area.Position += (area.Size - fitting) * Rect().Pivot();
    area.Size = fitting;
    return area;
}

// The sprite's place as shares of the texture, from 0 to 1. It reads the texture unasked, so
// callers make sure that there is a Picture first.
Image::Part Image::PartOf(const Engine::Sprite &aSprite) const
{
    const Engine::Texture &texture = *aSprite.Texture;
    const Vector2 size(texture.Width(), texture.Height());
    return {aSprite.Rect.Position / size, aSprite.Rect.Max() / size};
}

Texture *Image::Picture() const
{
    const Engine::Sprite *sprite = Shown();
    return sprite ? sprite->Texture.Get() : nullptr;
}

void Image::Fill(UIMesh &aMesh)
{
    const Engine::Rect area = Area();
    const Pixel color = ToPixel(Color());
    // Sliced and tiled need a picture to measure by; without one they end as the plain rect below.
    const Part part = Picture() ? PartOf(*Shown()) : Part();
    switch (mKind)
    {
    case EKind::FILLED: return FillPart(aMesh, area, part, color);
    case EKind::SLICED:
        if (Picture()) return FillSlices(aMesh, area, part, color);
        break;
    case EKind::TILED:
        if (Picture()) return FillTiles(aMesh, area, part, color);
        break;
    default: break;
    }
    aMesh.AddRect(area.Position, area.Max(), part.Min, part.Max, color);
}

void Image::FillSlices(UIMesh &aMesh, const Engine::Rect &aArea, const Part &aPart, Pixel aColor) const
{
    const Engine::Sprite &sprite = *Shown();
    // Low sides of x and y come first, then the high sides, so that axis + 2 is the one opposite.
    const Vector4 border = sprite.Border * (UNITS / sprite.PixelsPerUnit);
    // The ends of the three parts along each axis, on the canvas and in the texture.
    Vector2 from[3], to[3], uvFrom[3], uvTo[3];
    for (int axis : {0, 1})
    {
        // Corners shrink together where the rect has no room for both.
        const float low = border[axis], high = border[axis + 2], size = aArea.Size[axis];
        // Borders of 30 and 30 in a width of 40 shrink to 20 each. Their texture parts stay whole,
        // so corners are squeezed rather than cut, and the middle is left empty.
        const float scale = low + high > size ? size / (low + high) : 1;
        const float begin = aArea.Position[axis], end = begin + size;
        // How much of the texture one pixel of the sprite takes up.
        const float texel = (aPart.Max[axis] - aPart.Min[axis]) / sprite.Rect.Size[axis];
        from[0][axis] = begin;
        to[0][axis] = from[1][axis] = begin + low * scale;
        to[1][axis] = from[2][axis] = end - high * scale;
        to[2][axis] = end;
        uvFrom[0][axis] = aPart.Min[axis];
        uvTo[0][axis] = uvFrom[1][axis] = aPart.Min[axis] + sprite.Border[axis] * texel;
        uvTo[1][axis] = uvFrom[2][axis] = aPart.Max[axis] - sprite.Border[axis + 2] * texel;
        uvTo[2][axis] = aPart.Max[axis];

        // A stretched middle must not take colours from beside it: filtering reaches half a texel far.
        const float texels = sprite.Rect.Size[axis] - sprite.Border[axis] - sprite.Border[axis + 2];
        const float stretched = (to[1][axis] - from[1][axis]) * sprite.PixelsPerUnit / UNITS;
        // Moves the ends inwards until the centre of the first stretched pixel reads exactly half
        // a texel inside. For 10 texels over 100 pixels that is 0.5 * 90 / 99 = 0.4545. A middle
        // that isn't stretched keeps its ends, and the test for more than 1 keeps the divisor
        // above zero.
        const float reach = stretched > texels && stretched > 1 ? 0.5f * (stretched - texels) / (stretched - 1) : 0;
        uvFrom[1][axis] += reach * texel;
        uvTo[1][axis] -= reach * texel;
    }
    for (int x = 0; x < 3; ++x)
        for (int y = 0; y < 3; ++y)
        {
            const Vector2 min(from[x].x, from[y].y), max(to[x].x, to[y].y);
            // Missing borders and a middle without room leave empty parts, which get no triangles.
            if (max.x > min.x && max.y > min.y)
                aMesh.AddRect(min, max, {uvFrom[x].x, uvFrom[y].y}, {uvTo[x].x, uvTo[y].y}, aColor);
        }
}

void Image::FillTiles(UIMesh &aMesh, const Engine::Rect &aArea, const Part &aPart, Pixel aColor) const
{
    constexpr float MOST = 100; // tiles in a row: more than anybody can see
    // Tiles grow where there would be more, which bounds the number of triangles for a tiny sprite
    // in a huge rect.
    const Vector2 tile = glm::max(Shown()->Size() * UNITS, aArea.Size / MOST);
    // Put as a negation, it turns away NaN as well as zero, which the division below couldn't
    // take.
    if (!(tile.x > 0) || !(tile.y > 0)) return;
    for (float x = 0; x < aArea.Size.x; x += tile.x)
        for (float y = 0; y < aArea.Size.y; y += tile.y)
        {
            // The last tile is cut, not squeezed: in a width of 250, the third tile of 100 is 50
            // wide and shows the first half of the picture.
            const Vector2 from(x, y), size = glm::min(tile, aArea.Size - from);
            aMesh.AddRect(aArea.Position + from, aArea.Position + from + size, aPart.Min,
                          glm::mix(aPart.Min, aPart.Max, size / tile), aColor);
        }
}

void Image::FillPart(UIMesh &aMesh, const Engine::Rect &aArea, const Part &aPart, Pixel aColor) const
{
    if (mFillAmount <= 0) return;
    // A full circle, half or quarter is the whole rect as well, so it needs no fan.
    if (mFill == EFill::HORIZONTAL || mFill == EFill::VERTICAL || mFillAmount >= 1)
    {
        Vector2 from(0), to(1);
        if (mFillAmount < 1)
        {
            const int axis = mFill == EFill::HORIZONTAL ? 0 : 1;
            // Origin 0 grows from the low side, another one from the high side: 0.3 then covers
            // 0.7 to 1. The texture is cut at the same places, so the picture stays where it is.
            if (mFillOrigin == 0) to[axis] = mFillAmount;
            else from[axis] = 1 - mFillAmount;
        }
        aMesh.AddRect(aArea.Position + aArea.Size * from, aArea.Position + aArea.Size * to,
                      glm::mix(aPart.Min, aPart.Max, from), glm::mix(aPart.Min, aPart.Max, to), aColor);
        return;
    }

    // About which point, from which direction, and how far it goes round; the last two clockwise.
    const auto origin = size_t(mFillOrigin & 3);
    constexpr Vector2 CORNERS[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}},
                      SIDES[] = {{0.5f, 0}, {0, 0.5f}, {0.5f, 1}, {1, 0.5f}};
    Vector2 middle(0.5f);
    // Angles are in degrees from the x axis, counterclockwise, so going clockwise subtracts. A
    // circle with origin 0 starts straight down, at -90.
    float start = float(origin) * 90 - 90, whole = 360;
    if (mFill == EFill::QUARTER)
    {
        middle = CORNERS[origin];
        start = 90 - float(origin) * 90;
        whole = 90;
    }
    else if (mFill == EFill::HALF)
    {
        middle = SIDES[origin];
        start = 180 - float(origin) * 90;
        whole = 180;
    }
    float end = start - whole * mFillAmount;
    if (!mFillsClockwise)
    {
        // A quarter or half covers the same range from its other end: a quarter at origin 0 goes
        // from 90 down to 0, or from 0 up to 90. A circle starts and ends in the same direction,
        // so its start stays.
        if (whole < 360) start -= whole;
        end = start + whole * mFillAmount;
    }

    const float from = std::min(start, end), to = std::max(start, end);
    // The outline runs along the square, from where the first ray leaves it to where the last
    // does, with the corners passed between. Half a circle clockwise from origin 0 spans -270 to
    // -90 and takes in the corners at -225 and -135: the left half.
    std::vector<std::pair<float, Vector2>> edge{{from, Leave(middle, from)}, {to, Leave(middle, to)}};
    for (const Vector2 &corner : CORNERS)
    {
        const Vector2 way = corner - middle;
        // A quarter turns about a corner, which has no direction from itself.
        if (way == Vector2(0)) continue;
        float angle = glm::degrees(std::atan2(way.y, way.x));
        while (angle < from) angle += 360;
        while (angle - 360 > from) angle -= 360;
        // Corners exactly at an end are there already as its point.
        if (angle > from && angle < to) edge.emplace_back(angle, corner);
    }
    // A fan needs its points in the order of their angles, but the corners were added after both
    // ends.
    std::ranges::sort(edge, {}, &std::pair<float, Vector2>::first);
    const auto add = [&](const Vector2 &aPoint)
    {
        aMesh.Vertices().push_back(
            {Vector3(aArea.Position + aArea.Size * aPoint, 0), aColor, glm::mix(aPart.Min, aPart.Max, aPoint)});
    };
    add(middle);
    for (const auto &[angle, point] : edge) add(point);
    // Vertex 0 is the middle, and the outline follows from 1 on. These numbers hold because
    // MakeMesh empties the mesh before Fill.
    for (uint32_t i = 1; i < edge.size(); ++i) aMesh.AddTriangle(0, i, i + 1);
}

void Image::SetNativeSize()
{
    if (const Engine::Sprite *sprite = mSprite.Get()) Rect().SetSize(sprite->Size() * UNITS);
}

Wish Image::Wants(int32_t aAxis) const
{
    const Engine::Sprite *sprite = mSprite.Get();
    if (!sprite) return {};
    const float scale = UNITS / sprite->PixelsPerUnit;
    // Slices and tiles can take other sizes, so they ask for no more than their borders: 20 for a
    // sprite of 64 pixels with borders of 10, at 100 pixels per unit. The other kinds ask for all
    // 64.
    const bool isFree = mKind == EKind::SLICED || mKind == EKind::TILED;
    return {-1, (isFree ? sprite->Border[aAxis] + sprite->Border[aAxis + 2] : sprite->Rect.Size[aAxis]) * scale, -1};
}

bool Image::IsHit(const Vector2 &aScreenPoint, const Camera *aCamera) const
{
    Engine::Texture *texture = Picture();
    if (LeastAlpha <= 0 || !texture) return true;
    Vector2 point;
    const Engine::Rect area = Area();
    // With its shape kept, the picture may be smaller than the rect, and the margin beside it
    // isn't met.
    if (!ScreenPoint::ToRect(Rect(), aScreenPoint, aCamera, point) || !area.Contains(point)) return false;
    const Engine::Sprite &sprite = *Shown();
    const Vector2 size = sprite.Rect.Size;
    Vector2 texel = (point - area.Position) / area.Size * size;
    const float scale = sprite.PixelsPerUnit / UNITS;
    if (mKind == EKind::TILED) texel = glm::mod((point - area.Position) * scale, size);
    else if (mKind == EKind::SLICED)
        for (int axis : {0, 1})
        {
            const float low = sprite.Border[axis], high = sprite.Border[axis + 2];
            const float from = (point - area.Position)[axis] * scale, to = (area.Max() - point)[axis] * scale;
            // Borders are shown unstretched, so distances from the near edge count there; between
            // them the point is scaled back. With 30 pixels, borders of 10 and a width of 100, a
            // point at 55 gives 10 + 10 * 45 / 80 = 15.6.
            if (from < low) texel[axis] = from;
            else if (to < high) texel[axis] = size[axis] - to;
            else texel[axis] = low + (size[axis] - low - high) * (from - low) / std::max(from - low + to - high, 1.0f);
        }
    // The far edge would give the pixel after the last one, which may belong to another sprite of
    // the same texture.
    texel = sprite.Rect.Position + glm::clamp(texel, Vector2(0), glm::max(size - 1.0f, 0.0f));
    // LeastAlpha is a share of 255: at 0.5 the limit is 127.5, so an alpha of 128 is met and 127
    // isn't.
    return float(texture->AlphaAt(int32_t(texel.x), int32_t(texel.y))) >= LeastAlpha * 255;
}
}
