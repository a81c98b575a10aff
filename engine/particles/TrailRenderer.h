#pragma once

#include "engine/animation/Gradient.h"
#include "engine/particles/Ground.h"
#include "engine/particles/ParticleRange.h"
#include "engine/particles/Ribbon.h"
#include "engine/particles/SoftDot.h"
#include "engine/render/Drawable.h"
#include "engine/render/Mesh.h"

namespace Engine
{
class Camera;

/// A band that an object leaves behind it as it moves.
///
///   { "type": "Engine.TrailRenderer", "Time": 1.5, "Width": [[0, 0.3], [1, 0]],
///     "Colors": [[0, "#80ffff"], [1, "#80ffff00"]] }
class TrailRenderer : public Drawable
{
public:
    /// For so many seconds a place is part of it.
    float Time = 1;
    /// From the object to the end, in units.
    ParticleRange Width = AnimationCurve::Linear(0, 0.2f, 1, 0);
    Gradient Colors{{{0, {}}, {1, {1, 1, 1, 0}}}};
    /// How far the object goes until another place is kept.
    float MinDistance = 0.1f;
    /// Whether it goes on where the object moves.
    bool Emits = true;
    /// Whether cameras show it. It goes on without, for what shows it in another way.
    bool Visible = true;
    /// It begins anew when that changes.
    void SetGround(const Ground &aGround);

    void Clear() { mPoints.clear(); }
    /// In the world, the oldest first. What code gives is shown as it is, until the object moves on.
    std::vector<Vector3> Positions() const;
    void SetPositions(const std::vector<Vector3> &aPositions);

    /// Makes a mesh of it as that camera sees it, or as seen from the front. Its points are in the world.
    void Bake(Engine::Mesh *aMesh, Engine::Camera *aCamera) const;

    Engine::Bounds Bounds() const override;
    bool IsFor(const Engine::Camera *aCamera) const override { return aCamera && Visible && !mPoints.empty(); }
    int32_t Kind() const override { return Material() ? Material()->Kind() : 0; }
    void Draw(Painter &aPainter) override;

    void OnDisable() override;
    void OnLateUpdate() override;

protected:
    void OnEnd() override;

private:
    struct Point // on the ground
    {
        Vector3 Position;
        double Time; // when it was there
    };

    /// What is seen of them, from the object on, on the ground.
    std::vector<Vector3> Line() const;
    /// Soft ones have the soft dot as their picture.
    std::vector<Quad> Quads(const Eye &aEye, bool aIsSoft) const;

    std::vector<Point> mPoints; // the oldest first: one of them is gone already
    bool mIsGiven = false;      // by code
    Ground mGround;
    std::optional<SoftDot> mDot;
};
}
