/*
 * Lays out a player's current picture as one rectangle in the movie's own proportions, fitted into
 * the rect or covering it, and marks the mesh for another `Fill` when the player or its size
 * changes.
 */
#include "engine/video/MovieImage.h"

#include "engine/core/Describe.h"

#include <algorithm>

namespace Engine
{
static const auto description = Describe<MovieImage, Graphic>("Engine.MovieImage")
                                    .Property<&MovieImage::Player, &MovieImage::SetPlayer>()
                                    .Property<&MovieImage::Covers, &MovieImage::SetCovers>();

void MovieImage::SetPlayer(MoviePlayer *aPlayer)
{
    if (mPlayer) mPlayer->OnSize -= Bind(this, &MovieImage::MarkMesh);
    mPlayer = aPlayer;
    if (mPlayer) mPlayer->OnSize += Bind(this, &MovieImage::MarkMesh);
    MarkMesh();
}

void MovieImage::OnCreate()
{
    Graphic::OnCreate();
    if (!mPlayer) SetPlayer(Owner().Get<MoviePlayer>());
}

void MovieImage::Fill(UIMesh &aMesh)
{
    const Vector2 size = mPlayer ? mPlayer->Size() : Vector2(0);
    if (size.x <= 0 || size.y <= 0) return;
    const Engine::Rect &area = Rect().Rect();
    const Vector2 scales = area.Size / size;
    const float scale = mCovers ? std::max(scales.x, scales.y) : std::min(scales.x, scales.y);
    if (scale <= 0) return;
    // A picture of 200 x 100 covers a rect of 100 x 100 at scale 1: `seen` is then 100 x 100 and
    // `part` 0.5 x 1, and a pivot of 0.5 shows it from 0.25 to 0.75 across.
    const Vector2 seen = glm::min(size * scale, area.Size), part = seen / (size * scale);
    const Vector2 corner = area.Position + (area.Size - seen) * Rect().Pivot(), from = (1.0f - part) * Rect().Pivot();
    aMesh.AddRect(corner, corner + seen, from, from + part, ToPixel(Color()));
}
}
