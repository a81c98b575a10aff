#include "engine/physics/CharacterController.h"

#include "engine/core/Describe.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>

namespace Engine
{
static const auto touchDescription =
    Describe<CharacterTouch>("Engine.CharacterTouch")
        .Members<&CharacterTouch::Sides, &CharacterTouch::Above, &CharacterTouch::Below>();
static const auto description =
    Describe<CharacterController, Component>("Engine.CharacterController")
        .Members<&CharacterController::Center, &CharacterController::Radius, &CharacterController::Height,
                 &CharacterController::StepHeight, &CharacterController::SlopeLimit, &CharacterController::Move>()
        .Derived<&CharacterController::IsOnGround>();

using glm::dvec3;

namespace
{
constexpr dvec3 UP(0, 1, 0);

dvec3 Flat(const dvec3 &aVector) { return {aVector.x, 0, aVector.z}; }

/// The part of a way that the planes leave, each given by its normal: ways must not go against any. Ground doesn't slow
/// down who walks on it, but lifts him.
class Planes
{
public:
    void Add(const dvec3 &aNormal, bool aIsGround) { mAll.push_back({aNormal, aIsGround}); }

    dvec3 Clip(const dvec3 &aWay) const
    {
        if (IsFree(aWay)) return aWay;
        for (const auto &[normal, isGround] : mAll)
        {
            const double against = glm::dot(aWay, normal);
            const dvec3 along = isGround ? aWay - UP * (against / normal.y) : aWay - normal * against;
            if (against < 0 && IsFree(along)) return along;
        }
        for (size_t i = 0; i < mAll.size(); ++i)
            for (size_t j = 0; j < i; ++j)
            {
                const dvec3 edge = glm::cross(mAll[i].Normal, mAll[j].Normal);
                const double length = glm::length(edge);
                if (!(length > 1e-6)) continue;
                const dvec3 along = edge * (glm::dot(aWay, edge) / (length * length));
                if (IsFree(along)) return along;
            }
        return {};
    }

private:
    struct Plane
    {
        dvec3 Normal;
        bool IsGround;
    };

    bool IsFree(const dvec3 &aWay) const
    {
        return std::ranges::all_of(mAll, [&](const Plane &aPlane)
                                   { return glm::dot(aWay, aPlane.Normal) >= -1e-6 * glm::length(aWay); });
    }

    std::vector<Plane> mAll;
};
}

/// One move, in the world's space.
class CharacterController::Walk
{
public:
    explicit Walk(const CharacterController &aSelf) : mSelf(aSelf), mStart(aSelf.Transform().PointToWorld(aSelf.Center))
    {
        const Vector3 scale = glm::abs(aSelf.Transform().Scale());
        mRadius = std::max(std::abs(double(aSelf.Radius)) * std::max(scale.x, scale.z), 1e-3);
        mHalf = std::max(std::abs(double(aSelf.Height)) * scale.y / 2 - mRadius, 0.0);
        mSkin = mRadius * 0.02;
        mStep = aSelf.StepHeight > 0 ? aSelf.StepHeight : 0;
        mLeastRise = std::cos(glm::radians(std::clamp(double(aSelf.SlopeLimit), 0.0, 89.0)) + 1e-4);
        mMiddle = mStart;
    }

    CharacterTouch Go(const dvec3 &aDistance)
    {
        GetOut();
        const dvec3 sideways = Flat(aDistance);
        if (aDistance.y > 0) Slide({0, aDistance.y, 0});
        if (sideways != dvec3(0))
        {
            const double height = mMiddle.y;
            Slide(sideways);
            if (const double rise = mMiddle.y - height; rise > 0) // the ground may have ended before the way
                mMiddle.y -= Sweep({0, -rise, 0}).Distance;
        }
        if (aDistance.y < 0) Slide({0, aDistance.y, 0});
        if (aDistance.y <= 0) mTouched.Below = mTouched.Below || FindGround(2 * mSkin);
        return mTouched;
    }

    Vector3 Moved() const { return mMiddle - mStart; }
    bool IsReal() const { return std::isfinite(glm::dot(mMiddle, mMiddle) + mRadius + mHalf); }

private:
    struct Hit
    {
        double Distance = 0;
        dvec3 Normal{};
        dvec3 Point{};
        const Collider *Other = nullptr;
    };

    /// Visits all that the capsule could touch on its way.
    template <class F>
    void Visit(const dvec3 &aWay, F &&aVisit) const
    {
        const double reach = mRadius + 2 * mSkin;
        const Bounds all{mMiddle + aWay * 0.5, dvec3(reach, reach + mHalf, reach) + glm::abs(aWay) * 0.5};
        for (const Collider *collider : Physics::Near(all))
        {
            const Matrix &toWorld = collider->Transform().ToWorld(), fromWorld = collider->Transform().FromWorld();
            if (fromWorld == Matrix(0) || IsOwn(*collider)) continue;
            collider->Visit(all.Through(fromWorld),
                            [&](const Solid &aSolid) { aVisit(*collider, PlacedSolid(aSolid, toWorld)); });
        }
    }

    bool IsOwn(const Collider &aCollider) const
    {
        for (const Engine::Transform *above = &aCollider.Transform(); above; above = above->Parent())
            if (above == &mSelf.Transform()) return true;
        return false;
    }

    /// What the capsule comes upon first.
    Hit Sweep(const dvec3 &aWay) const
    {
        const double length = glm::length(aWay);
        Hit first{.Distance = length};
        if (!(length > 0)) return first;
        const dvec3 direction = aWay / length;
        Visit(aWay,
              [&](const Collider &aCollider, const PlacedSolid &aSolid)
              {
                  // The gap tells how far it can go at least: there it is measured again, until it is none.
                  double distance = 0;
                  for (int i = 0; i < 64; ++i)
                  {
                      const Gap gap = aSolid.GapTo(mMiddle + direction * distance, mHalf);
                      const double room = gap.Distance - mRadius - mSkin / 2, speed = -glm::dot(direction, gap.Normal);
                      if (speed <= 1e-6) return; // past it, or out of it
                      if (room < mSkin / 20)
                      {
                          distance = std::max(distance - mSkin / 4 / speed, 0.0);
                          if (distance < first.Distance) first = {distance, gap.Normal, gap.Point, &aCollider};
                          return;
                      }
                      distance += room / speed;
                      if (distance - mSkin / 4 / speed >= first.Distance) return;
                  }
              });
        return first;
    }

    /// Leaves what it begins in, the deepest first.
    void GetOut()
    {
        for (int i = 0; i < 16; ++i)
        {
            double deepest = mSkin / 100; // less is but rounding
            dvec3 way{};
            Visit({},
                  [&](const Collider &, const PlacedSolid &aSolid)
                  {
                      const Gap gap = aSolid.GapTo(mMiddle, mHalf);
                      const double depth = gap.Normal == dvec3(0) ? 2 * mRadius : mRadius - gap.Distance;
                      if (depth <= deepest) return;
                      deepest = depth;
                      way = gap.Normal == dvec3(0) ? aSolid.WayOut(mMiddle, mHalf, mRadius + mSkin)
                                                   : gap.Normal * (depth + mSkin);
                  });
            if (way == dvec3(0)) return;
            const Hit hit = Sweep(way); // not into the next one
            if (!(hit.Distance > 0)) return;
            mMiddle += glm::normalize(way) * hit.Distance;
        }
    }

    /// The direction in which the surface itself faces, where the capsule may have come upon its edge.
    dvec3 FaceAt(const Hit &aHit) const
    {
        const dvec3 inwards = -Flat(aHit.Normal);
        const double length = glm::length(inwards);
        if (!(length > 1e-3)) return aHit.Normal;
        const Matrix fromWorld = aHit.Other->Transform().FromWorld();
        const dvec3 above = aHit.Point + inwards * (mSkin / length) + UP * (5 * mSkin);
        const auto touch =
            aHit.Other->Meet({Vector3(fromWorld * Vector4(above, 1)), Vector3(fromWorld * Vector4(-UP, 0))});
        if (!touch || touch->Distance > 10 * mSkin) return aHit.Normal;
        return glm::normalize(dvec3(glm::transpose(glm::mat3(fromWorld)) * touch->Normal));
    }

    /// Whether it can stand there: on level ground, or on the edge of a step that it could climb.
    bool Carries(const Hit &aHit) const
    {
        if (!aHit.Other || aHit.Normal.y <= 0) return false;
        if (aHit.Normal.y >= mLeastRise) return true;
        const double height = aHit.Point.y - (mMiddle.y - mHalf - mRadius);
        return height <= mStep + 2 * mSkin && FaceAt(aHit).y >= mLeastRise;
    }

    bool FindGround(double aDepth) const { return Carries(Sweep({0, -aDepth, 0})); }

    /// Until nothing is left of the way, or it comes to stand. It goes either straight up or down, or sideways.
    void Slide(dvec3 aWay)
    {
        const bool isSideways = aWay.y == 0, isDown = aWay.y < 0;
        Planes planes;
        for (int hits = 0, steps = 0; hits < 16 && steps < 256;)
        {
            const double length = glm::length(aWay);
            if (!(length > 1e-6 * mRadius)) break;
            const Hit hit = Sweep(aWay);
            mMiddle += aWay * (hit.Distance / length);
            if (!hit.Other) return;

            aWay *= 1 - hit.Distance / length;
            const bool isSlope = hit.Normal.y >= mLeastRise && glm::dot(FaceAt(hit), hit.Normal) > 0.99;
            if (isSideways && !isSlope)
            {
                if (const double forward = StepOver(aWay); forward > 0)
                {
                    ++steps;
                    planes = {};
                    aWay *= std::max(1 - forward / glm::length(aWay), 0.0);
                    continue;
                }
                mTouched.Sides = true;
                const dvec3 wall = Flat(hit.Normal); // nobody is driven up or down it
                if (glm::length(wall) < 1e-6) return;
                planes.Add(glm::normalize(wall), false);
            }
            else
            {
                mTouched.Above |= !isDown && hit.Normal.y < 0;
                mTouched.Below |= isDown && Carries(hit);
                if (isDown && mTouched.Below) return;
                planes.Add(hit.Normal, isSideways);
            }
            ++hits;
            aWay = planes.Clip(aWay);
        }
        mTouched.Below |= isDown; // wedged in
    }

    /// Climbs onto what is in its way, and goes on there; tells how far.
    double StepOver(const dvec3 &aWay)
    {
        const double length = glm::length(aWay);
        if (!(mStep > 0 && length > 1e-6 * mRadius) || !FindGround(2 * mSkin)) return 0;
        const dvec3 start = mMiddle;
        const double lift = Sweep({0, mStep + mSkin, 0}).Distance;
        // Too far at once, it would come upon the next step before it stands on this one.
        double part = std::min(mRadius / 4, length);
        for (int tries = 0; tries < 4; ++tries, part /= 4)
        {
            mMiddle = start + UP * lift;
            const double forward = Sweep(aWay * (part / length)).Distance;
            if (!(forward > 1e-6 * mRadius)) break;
            mMiddle += aWay * (forward / length);
            const Hit ground = Sweep({0, -lift, 0});
            mMiddle.y -= ground.Distance;
            const double top = ground.Point.y - (start.y - mHalf - mRadius);
            if (!ground.Other || (Carries(ground) && top <= mStep)) return forward;
        }
        mMiddle = start;
        return 0;
    }

    const CharacterController &mSelf;
    const dvec3 mStart;
    dvec3 mMiddle{};
    double mRadius, mHalf; // from the middle to where the ends begin
    double mSkin;          // how near it comes to things; less would be lost in rounding
    double mStep, mLeastRise;
    CharacterTouch mTouched;
};

CharacterTouch CharacterController::Move(const Vector3 &aDistance)
{
    if (!IsActive() || !std::isfinite(aDistance.x + aDistance.y + aDistance.z)) return {};
    Walk walk(*this);
    if (!walk.IsReal()) return {};
    const CharacterTouch touched = walk.Go(aDistance);
    mIsOnGround = touched.Below;
    if (walk.Moved() != Vector3(0)) Transform().SetPosition(Transform().Position() + walk.Moved());
    return touched;
}
}
