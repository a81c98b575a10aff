/*
 * Gathers the values written to transforms during a frame and places them together. Setters leave
 * a value in `waiting`, and getters look there before they ask the transform. doPlace hands the
 * values on in the order in which their transforms were first written, and empties the list;
 * LateUpdate must follow before it places again. Before Init, after Destroy, or for a further
 * transform when the list is full, a value goes straight to the transform. The state is shared by
 * the whole file and has no lock, so the calls belong on one thread.
 */
#include "client/objects/ParallelTransPlace.h"

#include "engine/core/Describe.h"
#include "engine/scene/GameEnd.h"

#include <utility>

using namespace Engine;

using Placer = ParallelTransPlace;

static const auto description =
    Describe<Placer>("ParallelTransPlace")
        .Members<&Placer::setPosition, &Placer::setLocalPosition, &Placer::setRotation, &Placer::setLocalRotation,
                 &Placer::setLocalScale, &Placer::setEulerAngles, &Placer::setLocalEulerAngles, &Placer::getPosition,
                 &Placer::getLocalPosition, &Placer::getRotation, &Placer::getLocalRotation, &Placer::getLocalScale,
                 &Placer::getEulerAngles, &Placer::getLocalEulerAngles>();
// The comma turns the call into a value, so that it runs when the file's constants are set up.
static const bool registered = (GameEnd::On(EGameEnd::SETTINGS, &Placer::Destroy), true);

namespace
{
// One bit for each kind of value, so that they combine: a position and a local scale give 17.
enum EWritten : uint32_t
{
    POSITION = 1,
    LOCAL_POSITION = 2,
    ROTATION = 4,
    LOCAL_ROTATION = 8,
    LOCAL_SCALE = 16,
};

/// What waits for one transform; of its values, those that were written.
struct Pending
{
    explicit Pending(Transform &aTarget) : Target(&aTarget) {}

    // A Ref and not a pointer, as the transform may be gone by the time of placing; doPlace skips
    // it then.
    Ref<Transform> Target;
    uint32_t Written = 0;
    Vector3 Position, LocalPosition;
    Quaternion Rotation, LocalRotation;
    Vector3 LocalScale;
};

bool inited = false;
int32_t placing = 0, placed = 0;
std::vector<Pending> waiting;
/// A transform's place in `waiting`, by its place in the table of objects. Entries of earlier frames stay, and are told
/// by the transform that they lead to.
std::vector<uint32_t> places;

Pending *Find(const Transform &aTransform)
{
    const uint32_t slot = Objects::SlotOf(aTransform);
    // A slot that was never entered may hold 0 from the resize, which is a valid index as soon as
    // something waits. The comparison of the targets below tells these apart too.
    if (slot >= places.size() || places[slot] >= waiting.size()) return nullptr;
    Pending &pending = waiting[places[slot]];
    return pending.Target.Get() == &aTransform ? &pending : nullptr;
}

/// Where a transform's values wait. None if the value must go to the transform at once.
Pending *FindOrAdd(Transform &aTransform)
{
    // Comes before the check for a full list, so that a transform that already waits can still
    // take new values.
    if (Pending *pending = Find(aTransform)) return pending;
    if (!inited || waiting.size() == Placer::maxLength) return nullptr;
    const uint32_t slot = Objects::SlotOf(aTransform);
    if (slot >= places.size()) places.resize(slot + 1);
    places[slot] = uint32_t(waiting.size());
    // Init has reserved maxLength entries and clear keeps that room, so adding one doesn't move
    // the others.
    return &waiting.emplace_back(aTransform);
}

template <EWritten Flag, auto Field, auto Setter, class V>
void Write(Transform &aTransform, const V &aValue)
{
    Pending *pending = FindOrAdd(aTransform);
    if (!pending) return (aTransform.*Setter)(aValue);
    // A later value of the same kind replaces the earlier one, and only the last is placed.
    pending->*Field = aValue;
    pending->Written |= Flag;
}

template <EWritten Flag, auto Field, auto Getter>
auto Read(const Transform &aTransform)
{
    const Pending *pending = Find(aTransform);
    // The flag is needed besides the entry: a transform that waits with only a scale still gives
    // its own position. Kinds aren't derived from each other, so a waiting local position doesn't
    // show in getPosition.
    return pending && pending->Written & Flag ? pending->*Field : (aTransform.*Getter)();
}

/// Turns world values into a parent's, and keeps what it needs for that as long as the parent stays where it is.
class ParentSpace
{
public:
    void Enter(const Transform *aParent)
    {
        const uint32_t version = aParent ? aParent->Version() : 0;
        // Neighbours in the list with the same unmoved parent share one matrix and one rotation.
        // Another parent or version drops both, and they are fetched again only when asked for.
        if (aParent == mParent && version == mVersion) return;
        mHasMatrix = mHasRotation = false;
        mParent = aParent;
        mVersion = version;
    }

    Vector3 PositionOf(const Vector3 &aInWorld)
    {
        if (!mParent) return aInWorld;
        if (!std::exchange(mHasMatrix, true)) mFromWorld = mParent->FromWorld();
        // The 1 makes the parent's own place count. Below an unturned, unscaled parent at (10, 0,
        // 0), the world's (12, 0, 0) becomes (2, 0, 0).
        return Vector3(mFromWorld * Vector4(aInWorld, 1));
    }
    Quaternion RotationOf(const Quaternion &aInWorld)
    {
        if (!mParent) return aInWorld;
        // The conjugate undoes a unit rotation. With a parent turned by 90 degrees about y, 120
        // about y in the world become 30.
        if (!std::exchange(mHasRotation, true)) mUnturned = glm::conjugate(mParent->Rotation());
        return mUnturned * aInWorld;
    }

private:
    const Transform *mParent = nullptr;
    uint32_t mVersion = 0;
    bool mHasMatrix = false, mHasRotation = false;
    Matrix mFromWorld{1};
    Quaternion mUnturned{1, 0, 0, 0};
};

void Place(const Pending &aPending, Transform &aTransform, ParentSpace &aSpace)
{
    const uint32_t written = aPending.Written;
    if (written & (POSITION | ROTATION)) aSpace.Enter(aTransform.Parent());
    if (written & POSITION) aTransform.SetLocalPosition(aSpace.PositionOf(aPending.Position));
    // Local values follow the world's, so where both were written the local one stays, whatever
    // the order of the calls.
    if (written & LOCAL_POSITION) aTransform.SetLocalPosition(aPending.LocalPosition);
    if (written & ROTATION) aTransform.SetLocalRotation(aSpace.RotationOf(aPending.Rotation));
    if (written & LOCAL_ROTATION) aTransform.SetLocalRotation(aPending.LocalRotation);
    if (written & LOCAL_SCALE) aTransform.SetLocalScale(aPending.LocalScale);
}
}

void Placer::Init()
{
    inited = true;
    waiting.reserve(maxLength);
}

void Placer::Destroy()
{
    // doPlace does nothing while `placing` is set, so it is cleared first; otherwise values
    // written after this frame's placing would be left waiting.
    LateUpdate();
    doPlace();
    LateUpdate();
    inited = false;
}

bool Placer::isInited() { return inited; }

void Placer::setPosition(Transform &aTransform, const Vector3 &aPosition)
{
    Write<POSITION, &Pending::Position, &Transform::SetPosition>(aTransform, aPosition);
}

void Placer::setLocalPosition(Transform &aTransform, const Vector3 &aPosition)
{
    Write<LOCAL_POSITION, &Pending::LocalPosition, &Transform::SetLocalPosition>(aTransform, aPosition);
}

void Placer::setRotation(Transform &aTransform, const Quaternion &aRotation)
{
    Write<ROTATION, &Pending::Rotation, &Transform::SetRotation>(aTransform, aRotation);
}

void Placer::setLocalRotation(Transform &aTransform, const Quaternion &aRotation)
{
    Write<LOCAL_ROTATION, &Pending::LocalRotation, &Transform::SetLocalRotation>(aTransform, aRotation);
}

void Placer::setLocalScale(Transform &aTransform, const Vector3 &aScale)
{
    Write<LOCAL_SCALE, &Pending::LocalScale, &Transform::SetLocalScale>(aTransform, aScale);
}

void Placer::setEulerAngles(Transform &aTransform, const Vector3 &aAngles)
{
    // Angles wait as a rotation, in the same field that setRotation writes, so the later of the
    // two calls counts. Read back, the same turn may come in other angles.
    setRotation(aTransform, FromEuler(aAngles));
}

void Placer::setLocalEulerAngles(Transform &aTransform, const Vector3 &aAngles)
{
    setLocalRotation(aTransform, FromEuler(aAngles));
}

Vector3 Placer::getPosition(const Transform &aTransform)
{
    return Read<POSITION, &Pending::Position, &Transform::Position>(aTransform);
}

Vector3 Placer::getLocalPosition(const Transform &aTransform)
{
    return Read<LOCAL_POSITION, &Pending::LocalPosition, &Transform::LocalPosition>(aTransform);
}

Quaternion Placer::getRotation(const Transform &aTransform)
{
    return Read<ROTATION, &Pending::Rotation, &Transform::Rotation>(aTransform);
}

Quaternion Placer::getLocalRotation(const Transform &aTransform)
{
    return Read<LOCAL_ROTATION, &Pending::LocalRotation, &Transform::LocalRotation>(aTransform);
}

Vector3 Placer::getLocalScale(const Transform &aTransform)
{
    return Read<LOCAL_SCALE, &Pending::LocalScale, &Transform::LocalScale>(aTransform);
}

Vector3 Placer::getEulerAngles(const Transform &aTransform) { return ToEuler(getRotation(aTransform)); }
Vector3 Placer::getLocalEulerAngles(const Transform &aTransform) { return ToEuler(getLocalRotation(aTransform)); }

void Placer::doPlace()
{
    if (placing) return;
    ParentSpace space;
    // World values are converted with the parent as it is at that moment. If parent and child both
    // wait, the child's place therefore depends on which of them was written first.
    for (const Pending &pending : waiting)
        if (Transform *transform = pending.Target.Get()) Place(pending, *transform, space);
    // The count also bars a second placing until LateUpdate. If nothing waited it is 0, and
    // doPlace may run again at once.
    placed = placing = int32_t(waiting.size());
    waiting.clear();
}

// Leaves `placed` as it is, so placedCount still tells the size of the last placing.
void Placer::LateUpdate() { placing = 0; }

int32_t Placer::placingCount() { return placing; }
int32_t Placer::placedCount() { return placed; }
