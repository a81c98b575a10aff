/*
 * Keeps the places an object has passed and draws a band through them that fades out with time.
 * OnLateUpdate drops places older than Time and adds the object's own once it has gone far enough.
 * Line() turns them into a path from the object to the end, which Quads() makes into a ribbon for
 * Draw and Bake. Places are stored relative to mGround and become world positions only on the way
 * out. SetPositions puts given places in their stead, and mIsGiven then holds until the object's
 * next place is kept.
 */
#include "engine/particles/TrailRenderer.h"

#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "engine/particles/QuadMesh.h"
#include "engine/render/Camera.h"
#include "engine/render/Painter.h"
#include "engine/scene/Transform.h"

#include <algorithm>

namespace Engine
{
static const auto description =
    Describe<TrailRenderer, Drawable>("Engine.TrailRenderer")
        .Members<&TrailRenderer::Time, &TrailRenderer::Width, &TrailRenderer::Colors, &TrailRenderer::MinDistance,
                 &TrailRenderer::Emits, &TrailRenderer::Visible, &TrailRenderer::Clear, &TrailRenderer::Bake>()
        .Derived<&TrailRenderer::Positions, &TrailRenderer::SetPositions>()
        .Defaults<&TrailRenderer::Bake>({nullptr});

std::vector<Vector3> TrailRenderer::Positions() const
{
    std::vector<Vector3> line = Line();
    // Line() begins at the object, but callers get the oldest first.
    std::ranges::reverse(line);
    for (Vector3 &position : line) position = mGround.PointToWorld(position);
    return line;
}

void TrailRenderer::SetPositions(const std::vector<Vector3> &aPositions)
{
    mPoints.clear();
    const Matrix toGround = mGround.FromWorld();
    // All get the same time, so they expire together.
    for (const Vector3 &position : aPositions)
        mPoints.push_back({Vector3(toGround * Vector4(position, 1)), Engine::Time::Now()});
    mIsGiven = true;
}

void TrailRenderer::SetGround(const Ground &aGround)
{
    // Stored places mean something only on their own ground, so another one empties the trail,
    // while setting the same again keeps it.
    if (mGround == aGround) return;
    mGround = aGround;
    Clear();
}

void TrailRenderer::OnLateUpdate()
{
    const double now = Engine::Time::Now();
    // Negated so that a Time that is not a number counts as gone too.
    const auto isGone = [&](const Point &aPoint) { return !(now - aPoint.Time < double(Time)); };
    size_t gone = 0;
    while (gone < mPoints.size() && isGone(mPoints[gone])) ++gone;
    const Vector3 place = mGround.PlaceOf(Transform());
    // With three gone, a moving object loses two and a standing one all three. With none gone the
    // count would be -1, hence the max.
    const bool isStanding = !mPoints.empty() && mPoints.back().Position == place;
    // The one before the first that is left tells where the end is on its way to.
    mPoints.erase(mPoints.begin(), mPoints.begin() + std::max<ptrdiff_t>(ptrdiff_t(gone) - !isStanding, 0));
    if (!Emits || isStanding) return;
    // An empty trail keeps its first place at once, whatever the distance.
    if (!mPoints.empty() && glm::distance(mPoints.back().Position, place) < MinDistance) return;
    mPoints.push_back({place, now});
    mIsGiven = false;
}

void TrailRenderer::OnDisable()
{
    // Otherwise the band would stretch from the old place to wherever the object is enabled again.
    Clear();
    Drawable::OnDisable();
}

void TrailRenderer::OnEnd()
{
    Drawable::OnEnd();
    mDot.reset();
}

std::vector<Vector3> TrailRenderer::Line() const
{
    std::vector<Vector3> line;
    // The newest kept place may lag behind by up to MinDistance, so the band is joined to the
    // object itself.
    if (!mIsGiven && Emits && !mPoints.empty()) line.push_back(mGround.PlaceOf(Transform()));
    const double gone = Engine::Time::Now() - double(Time);
    for (size_t i = mPoints.size(); i-- > 0;)
    {
        const Point &point = mPoints[i];
        if (mIsGiven || point.Time > gone)
        {
            // Equal neighbours would make a piece without length or direction.
            if (line.empty() || line.back() != point.Position) line.push_back(point.Position);
            continue;
        }
        // The end slides towards the next place instead of jumping. With Time 1 and now 10, gone
        // is 9; between places from 8.8 and 9.2 the part is 0.2 / 0.4, so it ends halfway. The
        // 1e-9 prevents a division by zero.
        const double next = i + 1 < mPoints.size() ? mPoints[i + 1].Time : Engine::Time::Now();
        const auto part = float((next - gone) / std::max(next - point.Time, 1e-9));
        if (!line.empty()) line.push_back(glm::mix(line.back(), point.Position, std::clamp(part, 0.0f, 1.0f)));
        break;
    }
    return line;
}

std::vector<Quad> TrailRenderer::Quads(const Eye &aEye, bool aIsSoft) const
{
    const std::vector<Vector3> line = Line();
    const float unit = mGround.Unit();
    float length = 0;
    for (size_t i = 1; i < line.size(); ++i) length += glm::distance(line[i - 1], line[i]);
    std::vector<RibbonPoint> points;
    float past = 0;
    for (size_t i = 0; i < line.size(); ++i)
    {
        if (i > 0) past += glm::distance(line[i - 1], line[i]);
        // Share of the length, not of the points: after pieces of 1 and 3, the middle point is at
        // 0.25.
        const float along = length > 0 ? past / length : 0;
        points.push_back({mGround.PointToWorld(line[i]), Width.At(0.5f, along) * unit, ToPixel(Colors.Evaluate(along)),
                          aIsSoft ? 0.5f : along});
    }
    // A length above zero also guarantees the two points that give the direction. The others all
    // take the middle of the dot, at 0.5; the tip takes its border, at 0, so the band fades in
    // over half a width.
    if (aIsSoft && length > 0) // a round beginning
    {
        RibbonPoint tip = points.front();
        tip.Position += Unit(points[0].Position - points[1].Position) * (tip.Width / 2);
        tip.Along = 0;
        points.insert(points.begin(), tip);
    }
    std::vector<Quad> quads;
    AddRibbon(points, aEye, quads);
    return quads;
}

void TrailRenderer::Bake(Engine::Mesh *aMesh, Engine::Camera *aCamera) const
{
    if (aMesh) SetQuads(*aMesh, Quads(Eye::Of(aCamera), false), Matrix(1));
}

Bounds TrailRenderer::Bounds() const
{
    // Begins with the object's place, since Line() may add it and there may be no points.
    Vector3 min = mGround.PlaceOf(Transform()), max = min;
    for (const Point &point : mPoints)
    {
        min = glm::min(min, point.Position);
        max = glm::max(max, point.Position);
    }
    Engine::Bounds bounds = Engine::Bounds{(min + max) * 0.5f, (max - min) * 0.5f}.Through(mGround.ToWorld());
    bounds.Extents += Width.Most() * mGround.Unit();
    return bounds;
}

void TrailRenderer::Draw(Painter &aPainter)
{
    const bool isSoft = IsSoft(Material());
    const std::vector<Quad> quads = Quads(Eye(aPainter.ToView()), isSoft);
    // Made at the first soft drawing and held until OnEnd, as the picture lives only while
    // somebody holds a dot.
    if (isSoft && !mDot) mDot.emplace();
    Texture *picture = isSoft ? &mDot->Get() : PictureOf(Material());
    std::ranges::copy(
        quads, aPainter.Add(quads.size(), {.Material = Material(), .Picture = picture, .IsFlat = false}).begin());
}
}
