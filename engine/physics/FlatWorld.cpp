/*
 * Runs the Box2D world behind flat bodies and colliders. Each step first takes over what has moved
 * or changed in the scene, bodies before the colliders on them, then adds gravity, steps the
 * library, writes places and speeds back, and last tells listeners of contacts. The library's
 * callbacks just count and queue these, since its world can't be changed during a step. Bodies and
 * colliders hang on the library's objects as plain pointers, so they have to be removed before
 * they end.
 */
#include "engine/physics/FlatWorld.h"

#include "engine/core/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"

#include <algorithm>
#include <box2d/b2_circle_shape.h>
#include <box2d/b2_contact.h>
#include <box2d/b2_fixture.h>
#include <box2d/b2_polygon_shape.h>
#include <cmath>
#include <limits>

namespace Engine
{
namespace
{
/// Farther out, numbers are too coarse to tell what touches.
constexpr float REACH = 1e6f;

b2Vec2 ToBox(const Vector2 &aVector) { return {aVector.x, aVector.y}; }
Vector2 FromBox(const b2Vec2 &aVector) { return {aVector.x, aVector.y}; }

// Also false for NaN, as comparisons with it fail.
bool IsWithinReach(const Vector2 &aPoint) { return std::abs(aPoint.x) < REACH && std::abs(aPoint.y) < REACH; }

/// None for ground.
FlatBody *BodyOf(b2Body &aCarrier) { return reinterpret_cast<FlatBody *>(aCarrier.GetUserData().pointer); }
FlatCollider &ColliderOf(b2Fixture &aFixture)
{
    return *reinterpret_cast<FlatCollider *>(aFixture.GetUserData().pointer);
}

FlatBody *FindBody(const FlatCollider &aCollider)
{
    // Asks for Enabled() and not IsActive(), so that a body hidden with its object is still found
    // and can hear of the end of a touch.
    for (const Transform *above = &aCollider.Transform(); above; above = above->Parent())
        if (auto *body = above->Owner().Get<FlatBody>(); body && body->Enabled() && !body->IsEnding()) return body;
    return nullptr;
}

/// Something has switched it off just now, and will not end it.
bool IsHidden(const SceneObject &aObject)
{
    for (const Transform *above = &aObject.Transform(); above; above = above->Parent())
        if (above->Owner().IsEnding()) return false;
    return !aObject.IsActiveInScene() && aObject.Scene() && !aObject.Scene()->IsEnding();
}

/// Also those that are hidden with their object: they have heard of the touch.
void TellOfPart(const SceneObject &aListener, const FlatContact &aContact)
{
    // A list of its own, which stays as it is when a listener adds or removes components.
    const std::vector<Component *> components = aListener.Components();
    for (Component *component : components)
    {
        auto *listener = dynamic_cast<IFlatListener *>(component);
        const bool isHidden = !aListener.IsActiveInScene() && component->Enabled() && !component->IsEnding();
        if (listener && (component->IsActive() || isHidden))
            Guard([&] { return component->CallName("OnPart"); }, [&] { listener->OnPart(aContact); });
    }
}

/// Where the space lies in the plane, and how it is turned there.
Vector3 PlaceOf(const Matrix &aToWorld)
{
    const Vector4 &right = aToWorld[0], &up = aToWorld[1];
    const bool isSeen = right.x != 0 || right.y != 0; // otherwise it shows its edge, or has no width
    // Without a visible x axis the y axis tells the angle: (0, 1) means 0, and (-1, 0) means 90
    // degrees.
    return {Vector2(aToWorld[3]), isSeen ? std::atan2(right.y, right.x) : std::atan2(-up.x, up.y)};
}

/// How the space lies on a carrier that is there.
FlatPlacement PlacementOn(const Vector3 &aPlace, const Matrix &aToWorld)
{
    const float cosine = std::cos(aPlace.z), sine = std::sin(aPlace.z);
    const auto turn = [&](const Vector2 &aVector)
    { return Vector2(aVector.x * cosine + aVector.y * sine, aVector.y * cosine - aVector.x * sine); };
    // Undoes the carrier's place, first its position, then its angle. On a carrier at (3, 0)
    // turned by 90 degrees, a space at (3, 2) lies at (2, 0). Scale and mirroring stay in the
    // axes.
    return {turn(Vector2(aToWorld[0])), turn(Vector2(aToWorld[1])), turn(Vector2(aToWorld[3]) - Vector2(aPlace))};
}

/// Whether the difference comes from rounding alone.
bool IsSame(const FlatPlacement &aLeft, const FlatPlacement &aRight, const Vector3 &aPlace)
{
    // The allowed error grows with the size, and for the offset also with the distance from the
    // origin, where floats are coarser: about 0.001 at 1000 units.
    const float size = glm::length(aLeft[0]) + glm::length(aLeft[1]);
    return glm::distance(aLeft[0], aRight[0]) + glm::distance(aLeft[1], aRight[1]) <= 1e-5f * size &&
           glm::distance(aLeft[2], aRight[2]) <= 1e-5f * size + 1e-6f * glm::length(Vector2(aPlace));
}

/// As the library's own function would, which ends the program over small ones.
b2PolygonShape PolygonOf(const std::vector<Vector2> &aCorners, bool aIsTrigger)
{
    // Needs what Parts() gives: three to eight corners, convex and counterclockwise. The arrays of
    // the shape hold no more, and equal neighbors would have no normal.
    b2PolygonShape shape;
    shape.m_radius = aIsTrigger ? 0 : b2_linearSlop; // a skin that keeps solid ones apart
    shape.m_count = int32_t(aCorners.size());
    shape.m_centroid.SetZero();
    for (size_t i = 0; i < aCorners.size(); ++i)
    {
        const Vector2 &corner = aCorners[i], &next = aCorners[(i + 1) % aCorners.size()];
        const glm::dvec2 side = glm::normalize(glm::dvec2(next) - glm::dvec2(corner));
        shape.m_vertices[i] = ToBox(corner);
        // Points outward because the corners go counterclockwise: the lower side (1, 0) gets (0,
        // -1).
        shape.m_normals[i] = {float(side.y), float(-side.x)};
        // Just the mean of the corners. The center of mass comes from Weigh(), which doesn't read
        // it.
        shape.m_centroid += 1.0f / float(aCorners.size()) * ToBox(corner);
    }
    return shape;
}

/// Makes the parts of a shape one after the other.
template <class F>
void MakeShapes(const FlatOutline &aOutline, bool aIsTrigger, F &&aAdd)
{
    const auto &[corners, radius] = aOutline;
    // With NaN or too far out, nothing is added, and Place() then strips the collider.
    if (!std::ranges::all_of(corners, &IsWithinReach) || !(radius < REACH)) return;
    // Circles and capsules of radius 0 come here too, and give no parts, having fewer than three
    // corners.
    if (!(radius > 0))
    {
        for (const std::vector<Vector2> &part : aOutline.Parts()) aAdd(PolygonOf(part, aIsTrigger));
        return;
    }
    for (const Vector2 &corner : corners)
    {
        b2CircleShape circle;
        circle.m_radius = radius;
        circle.m_p = ToBox(corner);
        aAdd(circle);
    }
    if (corners.size() != 2) return;
    // The box between the round ends. From (0, -0.5) to (0, 0.5) with radius 0.5, side is (-0.5,
    // 0), and the corners go counterclockwise from (0.5, -0.5), as PolygonOf() needs them.
    const Vector2 along = glm::normalize(corners[1] - corners[0]) * radius, side(-along.y, along.x);
    aAdd(PolygonOf({corners[0] - side, corners[1] - side, corners[1] + side, corners[0] + side}, aIsTrigger));
}

/// Adds what the shape weighs to the sum, as if a unit of its area weighed 1.
void Weigh(const b2Shape &aShape, double &aMass, glm::dvec2 &aMoment, double &aInertia)
{
    const auto add = [&](double aArea, const glm::dvec2 &aCenter, double aOwnInertia)
    {
        aMass += aArea;
        aMoment += aArea * aCenter;
        // The inertia about the shape's own center is moved to the carrier's origin, so that all
        // parts can be summed.
        aInertia += aOwnInertia + aArea * glm::dot(aCenter, aCenter);
    };
    if (aShape.GetType() == b2Shape::e_circle)
    {
        const auto &circle = static_cast<const b2CircleShape &>(aShape);
        const double square = double(circle.m_radius) * circle.m_radius, area = 3.14159265358979 * square;
        return add(area, {circle.m_p.x, circle.m_p.y}, area * square / 2);
    }
    const auto &polygon = static_cast<const b2PolygonShape &>(aShape);
    const auto corner = [&](int32_t i) { return glm::dvec2(polygon.m_vertices[i].x, polygon.m_vertices[i].y); };
    for (int32_t i = 1; i + 1 < polygon.m_count; ++i)
    {
        const glm::dvec2 one = corner(i) - corner(0), two = corner(i + 1) - corner(0), center = (one + two) / 3.0;
        const double area = (one.x * two.y - one.y * two.x) / 2;
        // For (0, 0), (1, 0), (0, 1) it is 0.5 * (1 + 0 + 1) / 6 = 1/6 about the first corner;
        // taking off 0.5 * 2/9 leaves 1/18 about the center.
        const double aboutCorner = area * (glm::dot(one, one) + glm::dot(one, two) + glm::dot(two, two)) / 6;
        add(area, corner(0) + center, aboutCorner - area * glm::dot(center, center));
    }
}
}

FlatWorld &FlatWorld::Get()
{
    static FlatWorld &world = *new FlatWorld; // for the whole process, since colliders may end late
    return world;
}

FlatWorld::FlatWorld()
{
    mWorld.SetContactListener(this);
    mWorld.SetContactFilter(this);
    Frame::On(EPhase::PHYSICS, Bind(this, &FlatWorld::Step));
}

void FlatWorld::Add(FlatBody &aBody)
{
    Mark(aBody);
    // These may have been ground or part of a body farther up. With mFits cleared, Place() looks
    // for their body again.
    for (FlatCollider *collider : aBody.Owner().GetAllBelow<FlatCollider>())
    {
        collider->mFits = false;
        Mark(*collider);
    }
}

void FlatWorld::Remove(FlatBody &aBody)
{
    // Step() and Show() use the carrier of whatever is in here without a check, so it has to leave
    // before its carrier goes.
    mFalling.erase(aBody.InstanceId());
    b2Body *carrier = std::exchange(aBody.mCarrier, nullptr);
    if (!carrier) return;
    for (b2Fixture *fixture = carrier->GetFixtureList(); fixture; fixture = fixture->GetNext())
    {
        FlatCollider &collider = ColliderOf(*fixture);
        // Let go before the carrier is destroyed, as its fixtures are the way to them. Once
        // marked, they find another body or become ground.
        collider.mCarrier = nullptr;
        collider.mFits = false;
        Mark(collider);
    }
    mWorld.DestroyBody(carrier);
}

void FlatWorld::Remove(FlatCollider &aCollider)
{
    // Comes first: destroying the parts calls EndContact(), which brings the counts to 0, so that
    // the ends can be told below.
    Strip(aCollider);
    const int32_t own = aCollider.InstanceId();
    std::vector<int32_t> others;
    // Sides are sorted by their own collider first, so all of this one lie together. They are
    // gathered before telling, which erases sides.
    for (auto side = mSides.lower_bound({own, std::numeric_limits<int32_t>::min()});
         side != mSides.end() && side->first.first == own; ++side)
        others.push_back(side->first.second);
    for (const int32_t other : others) TellAll({own, other});
    // Once the other side has heard of the end too, Tell() erases the pair.
    for (const int32_t other : others) TellAll({other, own});
}

void FlatWorld::Step()
{
    Follow();
    // Even with no carrier left, contacts may have ended since the last step, so the report still
    // follows.
    if (mWorld.GetBodyCount() > 0)
    {
        // As a force, since each body has its own gravity. It doesn't wake sleepers, or nothing
        // would ever come to rest.
        for (const auto &[number, body] : mFalling)
            body->mCarrier->ApplyForceToCenter(body->mMass * ToBox(body->mGravity), false);
        mWorld.Step(Time::FixedStep, 8, 3);
        Show();
    }
    Report();
}

void FlatWorld::Follow()
{
    const std::vector<Ref<Transform>> moved = mFollowed.TakeMoved();
    const auto place = [&]<class T>(std::type_identity<T>)
    {
        for (const Ref<Transform> &transform : moved)
            if (transform)
                for (Component *component : transform->Owner().Components())
                    if (component->IsActive() && component->Is(ClassOf<T>())) Place(static_cast<T &>(*component));
    };
    place(std::type_identity<FlatBody>()); // first, as colliders lie on them
    place(std::type_identity<FlatCollider>());
    // Comes last, when all the parts that the mass is spread over are in place.
    for (const Ref<FlatBody> &body : std::exchange(mChangedBodies, {}))
        if (body && body->mCarrier) Weigh(*body);
}

void FlatWorld::Place(FlatBody &aBody)
{
    const Transform &transform = aBody.Transform();
    if (aBody.mCarrier && aBody.mVersion == transform.Version()) return; // only the last step has moved it
    if (aBody.Owner().Get<FlatBody>() != &aBody) return;                 // an object has no more than one
    const Vector3 place = PlaceOf(transform.ToWorld());
    // Out of reach it leaves the library's world, until its object has moved back.
    if (!IsWithinReach(Vector2(place)) || !std::isfinite(place.z)) return Remove(aBody);
    if (aBody.mCarrier) Move(aBody, place);
    else
    {
        aBody.mCarrier = MakeCarrier(place, &aBody);
        Change(aBody);
    }
    // Set after Move(), which measures the way from the old place.
    aBody.mPlace = place;
    aBody.mVersion = transform.Version();
    // Takes the angle off but keeps any tilt. Show() multiplies the new angle back on.
    aBody.mUpright = glm::angleAxis(-place.z, Vector3(0, 0, 1)) * transform.Rotation();
}

void FlatWorld::Move(FlatBody &aBody, const Vector3 &aPlace)
{
    b2Body &carrier = *aBody.mCarrier;
    carrier.SetAwake(true);
    const Vector2 way = Vector2(aPlace) - Vector2(aBody.mPlace);
    // The shorter way round: from 170 to -170 degrees it is 20, not -340.
    const float turn = std::remainder(aPlace.z - aBody.mPlace.z, 2 * b2_pi);
    float reach = 0; // of its solid parts
    for (const b2Fixture *fixture = carrier.GetFixtureList(); fixture; fixture = fixture->GetNext())
        if (const b2AABB &box = fixture->GetAABB(0); !fixture->IsSensor())
            reach = std::max(reach, b2Distance(box.GetCenter(), carrier.GetPosition()) + box.GetExtents().Length());
    // The farthest that any solid point can go: a way of 1 and a turn of 0.5 with a reach of 3
    // make 2.5. The library cuts off longer ways within a step, so it would not arrive.
    const bool isJump = glm::length(way) + std::abs(turn) * reach > b2_maxTranslation;
    // Put there directly, falling bodies keep their speed. With triggers alone there is nothing to
    // push.
    if (!aBody.mIsKinematic || reach == 0 || isJump || !(Time::FixedStep > 0))
        return carrier.SetTransform(ToBox(Vector2(aPlace)), aPlace.z);
    // It goes there within the step, so that it takes others along instead of landing in them.
    carrier.SetLinearVelocity(ToBox(way / Time::FixedStep));
    // A turn of 0.1 in a step of 0.02 seconds needs 5 radians a second. Show() takes the speed
    // away again.
    carrier.SetAngularVelocity(turn / Time::FixedStep);
    mPushing.push_back(&aBody);
}

void FlatWorld::Weigh(FlatBody &aBody)
{
    b2Body &carrier = *aBody.mCarrier;
    carrier.SetAwake(true);
    carrier.SetBullet(aBody.mIsKinematic); // watched along its whole way: nothing falls through it
    if (aBody.mIsKinematic)
    {
        // The parts are made without density, so their sum is 0, and no push can move it.
        carrier.ResetMassData(); // to none
        // Just one that was falling has a speed to lose. One that was kinematic before may carry
        // the speed which Move() has given it for this very step.
        if (!mFalling.erase(aBody.InstanceId())) return;
        carrier.SetLinearVelocity({0, 0});
        return carrier.SetAngularVelocity(0);
    }
    mFalling[aBody.InstanceId()] = &aBody;
    double area = 0, inertia = 0;
    glm::dvec2 moment{};
    // Triggers weigh as well.
    for (const b2Fixture *fixture = carrier.GetFixtureList(); fixture; fixture = fixture->GetNext())
        Engine::Weigh(*fixture->GetShape(), area, moment, inertia);

    b2MassData mass{.mass = aBody.mMass, .center = {0, 0}, .I = 0};
    if (area > 0)
    {
        mass.center = {float(moment.x / area), float(moment.y / area)};
        // Spreads the mass evenly over the area: a centered unit square has 1/6, so with a mass of
        // 3 it gets 0.5.
        mass.I = float(inertia / area * aBody.mMass);
        // What is too small or too large for the library's numbers doesn't turn.
        const bool isHuge = inertia / area > 1e8;
        // The library takes the inertia about the origin, moves it to the center itself, and
        // insists that more than 0 is left, unless it was given 0.
        if (isHuge || !(mass.I - mass.mass * b2Dot(mass.center, mass.center) > 0)) mass.I = 0;
    }
    carrier.SetMassData(&mass);
    // Set after the mass, because SetMassData() changes the speed when the center of a turning
    // body moves.
    carrier.SetLinearVelocity(ToBox(aBody.mVelocity));
    carrier.SetAngularVelocity(mass.I > 0 ? glm::radians(aBody.mSpin) : 0);
}

void FlatWorld::Place(FlatCollider &aCollider)
{
    // While it fits, it has a carrier, and that knows the body. The search is for those that were
    // marked anew.
    FlatBody *body = aCollider.mFits ? BodyOf(*aCollider.mCarrier) : FindBody(aCollider);
    const Matrix &toWorld = aCollider.Transform().ToWorld();
    // The body's noted place is where its carrier is, so the placement is measured from that, not
    // from the transform.
    const Vector3 place = body ? body->mPlace : PlaceOf(toWorld);
    const FlatPlacement placement = PlacementOn(place, toWorld);
    for (const Vector2 &part : {Vector2(place), placement[0], placement[1], placement[2]})
        if (!IsWithinReach(part)) return Strip(aCollider);
    if (aCollider.mFits && IsSame(placement, aCollider.mShaped, place))
    {
        // The carrier has already taken it along.
        if (body) return;
        b2Body &ground = *aCollider.mCarrier;
        ground.SetTransform(ToBox(Vector2(place)), place.z);
        // What rests on it may be asleep, and would stay in the air when the ground goes away.
        for (const b2ContactEdge *edge = ground.GetContactList(); edge; edge = edge->next) edge->other->SetAwake(true);
        return;
    }

    Strip(aCollider);
    // Its body is out of reach, so it has no shape either.
    if (body && !body->mCarrier) return;
    aCollider.mCarrier = body ? body->mCarrier : MakeCarrier(place, nullptr);
    aCollider.mShaped = placement;

    b2FixtureDef part;
    part.userData.pointer = reinterpret_cast<uintptr_t>(&aCollider);
    part.isSensor = aCollider.mIsTrigger;
    // Negative values and NaN become 0.
    part.restitution = aCollider.mBounce > 0 ? std::min(aCollider.mBounce, 1.0f) : 0;
    part.friction = aCollider.mFriction > 0 ? std::min(aCollider.mFriction, 100.0f) : 0;
    // Moves the origin to the center, so that Outline() can work around (0, 0). At (5, 0) with a
    // scale of 2, a center of (1, 0) comes to (7, 0).
    const FlatPlacement around(placement[0], placement[1], placement * Vector3(aCollider.mCenter, 1));
    MakeShapes(aCollider.Outline(around), aCollider.mIsTrigger,
               [&](const b2Shape &aShape)
               {
                   // CreateFixture() copies the shape, so a temporary one will do.
                   part.shape = &aShape;
                   aCollider.mCarrier->CreateFixture(&part);
                   aCollider.mFits = true;
               });
    if (!aCollider.mFits) Strip(aCollider); // carriers know their colliders by the parts alone
    else if (body) Change(*body);
}

void FlatWorld::Strip(FlatCollider &aCollider)
{
    aCollider.mFits = false;
    b2Body *carrier = std::exchange(aCollider.mCarrier, nullptr);
    if (!carrier) return;
    FlatBody *body = BodyOf(*carrier);
    // Ground has a carrier to itself, which goes with it.
    if (!body) return mWorld.DestroyBody(carrier);
    for (b2Fixture *fixture = carrier->GetFixtureList(), *next = nullptr; fixture; fixture = next)
    {
        // Read first, as the fixture is gone after the next line.
        next = fixture->GetNext();
        if (&ColliderOf(*fixture) == &aCollider) carrier->DestroyFixture(fixture);
    }
    // With other parts, the mass is spread differently.
    Change(*body);
}

b2Body *FlatWorld::MakeCarrier(const Vector3 &aPlace, FlatBody *aBody)
{
    b2BodyDef carrier;
    // The library's own kind for what code moves would touch no other of it: ours do without mass.
    carrier.type = aBody ? b2_dynamicBody : b2_staticBody;
    carrier.position = ToBox(Vector2(aPlace));
    carrier.angle = aPlace.z;
    // Null marks ground for BodyOf().
    carrier.userData.pointer = reinterpret_cast<uintptr_t>(aBody);
    return mWorld.CreateBody(&carrier);
}

void FlatWorld::Show()
{
    for (FlatBody *body : mPushing)
    {
        // The step may have left it slightly off, so it is set exactly where code wants it, and
        // stopped, or it would drift on in the next step.
        body->mCarrier->SetTransform(ToBox(Vector2(body->mPlace)), body->mPlace.z);
        body->mCarrier->SetLinearVelocity({0, 0});
        body->mCarrier->SetAngularVelocity(0);
    }
    mPushing.clear();

    for (const auto &[number, body] : mFalling)
    {
        const b2Body &carrier = *body->mCarrier;
        body->mVelocity = FromBox(carrier.GetLinearVelocity());
        body->mSpin = glm::degrees(carrier.GetAngularVelocity());
        const Vector3 place(FromBox(carrier.GetPosition()), carrier.GetAngle());
        if (place != body->mPlace) --body->mVersion; // has its object moved, as if the transform had changed
        body->mPlace = place;
    }
    // One below another goes with that, and then has to go back: again, until all are in their places.
    for (bool isDone = false; !isDone;)
    {
        isDone = true;
        for (const auto &[number, body] : mFalling)
        {
            Transform &transform = body->Transform();
            // Writing one body moves those below it and changes their versions, so they differ
            // here again. Parents settle first, then the next level, until a round finds nothing
            // to write.
            if (body->mVersion == transform.Version()) continue;
            transform.SetRotation(glm::angleAxis(body->mPlace.z, Vector3(0, 0, 1)) * body->mUpright);
            transform.SetPosition({Vector2(body->mPlace), transform.Position().z});
            // With this noted, Place() sees in the next step that nothing else has moved it.
            body->mVersion = transform.Version();
            isDone = false;
        }
    }
}

void FlatWorld::Report()
{
    // Taken out first: contacts that change while listeners run go into the new list.
    std::vector<Key> changed = std::exchange(mChanged, {});
    // By instance ids, so that the order doesn't depend on how the library found the contacts. A
    // key that comes twice finds nothing new the second time.
    std::ranges::sort(changed);
    for (const Key &key : changed) TellAll(key);
}

void FlatWorld::TellAll(const Key &aKey)
{
    // One side can have two things to hear: if a solid touch became one with a trigger, first its
    // end, then the new beginning.
    for (bool isMore = true; isMore;) isMore = Tell(aKey);
}

bool FlatWorld::Tell(const Key &aKey)
{
    const auto found = mSides.find(aKey);
    if (found == mSides.end()) return false;
    Side &side = found->second;
    // A copy, since a listener may cause the side to be erased.
    FlatContact contact = side.Contact;
    const bool begins = !side.IsTold;
    // Either its end has been told, or the touch came and went between two reports, and then
    // nobody hears of it.
    if (begins && !side.Count)
    {
        // Sides are made and erased in pairs, so there is one.
        const auto other = mSides.find({aKey.second, aKey.first});
        if (other->second.IsTold) return false; // the other one has still to hear of the end
        mSides.erase(found);
        mSides.erase(other);
        return false;
    }
    // Still touching in the same way, or apart for a moment between reports: nothing to tell.
    if (!begins && side.Count && side.WasSolid == contact.IsSolid) return false;
    // Noted before anyone is called, so that a listener that removes a collider doesn't have the
    // same thing told twice.
    side.IsTold = begins;
    if (begins) side.WasSolid = contact.IsSolid;
    else contact = {.Own = contact.Own, .Other = contact.Other, .IsSolid = side.WasSolid};

    // Whoever hears it may end any of them.
    const FlatCollider &own = *contact.Own;
    const FlatBody *body = FindBody(own);
    std::vector<Ref<SceneObject>> listeners{&own.Owner()};
    if (body && &body->Owner() != &own.Owner()) listeners.emplace_back(&body->Owner());
    const auto hears = [&](const SceneObject &aObject)
    { return aObject.IsActiveInScene() || (!begins && IsHidden(aObject)); };
    for (const Ref<SceneObject> &listener : listeners)
    {
        // An earlier listener may have ended this object or switched it off.
        if (!listener || !hears(*listener)) continue;
        if (begins) listener->Tell<&IFlatListener::OnTouch>(contact);
        else TellOfPart(*listener, contact);
    }
    if (contact.Own && hears(own.Owner())) (begins ? own.OnTouch : own.OnPart).Raise(contact);
    return true;
}

void FlatWorld::BeginContact(b2Contact *aContact)
{
    b2Fixture &first = *aContact->GetFixtureA(), &second = *aContact->GetFixtureB();
    FlatContact contact{.Own = &ColliderOf(first), .Other = &ColliderOf(second)};
    // One trigger is enough to make it pass through, and then there is no point or normal to read.
    contact.IsSolid = !first.IsSensor() && !second.IsSensor();
    if (contact.IsSolid)
    {
        b2WorldManifold where;
        aContact->GetWorldManifold(&where);
        const auto speedOf = [&](const b2Fixture &aFixture)
        { return FromBox(aFixture.GetBody()->GetLinearVelocityFromWorldPoint(where.points[0])); };
        contact.Point = FromBox(where.points[0]);
        // The library's normal goes from the first to the second, but the own one wants it out of
        // the other.
        contact.Normal = -FromBox(where.normal);
        contact.Velocity = speedOf(second) - speedOf(first);
    }
    for (int i = 0; i < 2; ++i)
    {
        const Key key(contact.Own->InstanceId(), contact.Other->InstanceId());
        Side &side = mSides[key];
        // Colliders can touch with several parts at once. The first one describes the touch, and
        // the others are just counted, so that it lasts until the last has parted.
        if (side.Count++ == 0) side.Contact = contact;
        mChanged.push_back(key);
        // The second round is the same touch as the other one sees it.
        std::swap(contact.Own, contact.Other);
        contact.Normal = -contact.Normal;
        contact.Velocity = -contact.Velocity;
    }
}

void FlatWorld::EndContact(b2Contact *aContact)
{
    const int32_t first = ColliderOf(*aContact->GetFixtureA()).InstanceId(),
                  second = ColliderOf(*aContact->GetFixtureB()).InstanceId();
    for (const Key &key : {Key(first, second), Key(second, first)})
    {
        // The side stays, even at 0, until Tell() has told of the end.
        --mSides[key].Count;
        mChanged.push_back(key);
    }
}

void FlatWorld::PreSolve(b2Contact *aContact, const b2Manifold *)
{
    const auto isHeavy = [](const b2Fixture *aFixture) { return aFixture->GetBody()->GetMass() == 0; };
    // Kinematic bodies and ground have no mass, so neither could give way. The touch is still
    // reported; it just isn't solved, and has to be switched off anew in each step.
    if (isHeavy(aContact->GetFixtureA()) && isHeavy(aContact->GetFixtureB())) aContact->SetEnabled(false);
}

bool FlatWorld::ShouldCollide(b2Fixture *aFirst, b2Fixture *aSecond)
{
    for (b2Fixture *fixture : {aFirst, aSecond}) fixture->GetBody()->SetAwake(true); // Box2D skips sleeping pairs
    // Two grounds, or parts of one carrier, don't get this far: the library leaves them out before
    // it asks.
    return true;
}
}
