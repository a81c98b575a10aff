/*
 * Mixes samples of clips into weighted sums, one set for each moved transform and each animated
 * member, and then writes the results into the scene. `Add` resolves a clip's tracks and motions
 * once into indices into `mTargets` and `mBones`, and sums values there. `Write` divides the sums
 * by their weights, writes what differs and clears them for the next round. The indices only hold
 * as long as both lists do, so `Add` drops all three together, and only while no sums are pending.
 */
#include "engine/animation/AnimationPose.h"

#include "engine/core/Call.h"
#include "engine/scene/WarnOnce.h"

#include <algorithm>
#include <cstring>

namespace Engine
{
namespace
{
void *ThingOf(Object &aObject) { return &aObject; }

void WriteNumber(float aNumber, const Type &aKind, void *aPlace)
{
    // A mixed bool turns true from one half on: true at weight 0.4 beside false at 0.6 gives 0.4,
    // which is false.
    if (aKind.Kind == EKind::FLOAT) *static_cast<float *>(aPlace) = aNumber;
    else if (aKind.Kind == EKind::BOOL) *static_cast<bool *>(aPlace) = aNumber >= 0.5f;
    else Value(double(aNumber)).To(aKind, aPlace); // stays as it was if that can't be
}

bool IsNumber(const Type &aType)
{
    // Relies on the order of `EKind`: whatever stands from `BOOL` to `DOUBLE` is taken for a
    // number.
    return (aType.Kind >= EKind::BOOL && aType.Kind <= EKind::DOUBLE) || aType.Kind == EKind::ENUM;
}

/// There must be a key at least.
template <class T>
T ValueAt(const std::vector<AnimationClip::Key<T>> &aKeys, float aTime, bool aJumps)
{
    using Key = AnimationClip::Key<T>;
    // Written as a negation so that a time that is NaN ends here too, and never gets to the index
    // below.
    if (!(aTime > aKeys.front().Time)) return aKeys.front().Value;
    if (aTime >= aKeys.back().Time) return aKeys.back().Value;
    // The last key before that time. Most keys are evenly apart, which tells its number without a search.
    const float begin = aKeys.front().Time, length = aKeys.back().Time - begin;
    // Five keys from 0 to 2 at time 1.1 give 1.1 / 2 * 4 = 2.2, so key 2, which stands at 1.0 if
    // they are even. The length can't be 0 here, since the time lies strictly between the first
    // key and the last.
    const Key *left = &aKeys[size_t((aTime - begin) / length * float(aKeys.size() - 1))];
    // The guess fails where keys are uneven or rounding shifts it. The last key is ruled out
    // first, because it has no `left[1]` to look at. The search needs keys sorted by time, and
    // finds a later key for sure, as the time is before the last one.
    if (left == &aKeys.back() || aTime < left->Time || aTime >= left[1].Time)
        left = &std::ranges::upper_bound(aKeys, aTime, {}, &Key::Time)[-1];
    if (aJumps) return left->Value;
    // Never divides by 0: the left key is at or before the time and the next one after it.
    const float part = (aTime - left->Time) / (left[1].Time - left->Time);
    return left->Value * (1 - part) + left[1].Value * part;
}

/// Counts a value as far as those before it leave room.
template <class T>
void Mix(const T &aValue, float aWeight, T &aSum, float &aSumWeight)
{
    // Weights of 0.7 and then 0.5 count as 0.7 and 0.3; whatever comes after that gets nothing.
    const float weight = std::min(aWeight, 1 - aSumWeight);
    aSum += aValue * weight;
    aSumWeight += weight;
}
}

AnimationPose::Way AnimationPose::Find(const AnimationClip::Track &aTrack)
{
    // "Size.x" splits into "Size" and "x". Without a dot, both limits fall on the end of the text,
    // so the name is all of it and the part is empty.
    const size_t dot = std::min(aTrack.Member.find('.'), aTrack.Member.size());
    const std::string_view name = std::string_view(aTrack.Member).substr(0, dot),
                           part = std::string_view(aTrack.Member).substr(std::min(dot + 1, aTrack.Member.size()));
    const Transform *place = mObject->Transform().Find(aTrack.Path);
    Object *thing = nullptr;
    if (place && aTrack.Type)
        thing = aTrack.Type == &ClassOf<SceneObject>() ? static_cast<Object *>(&place->Owner())
                                                       : place->Owner().Get(*aTrack.Type);
    const Member *member = thing ? thing->Type().Find(name) : nullptr;
    // The way it returns leads nowhere, and `Add` skips it. As `WaysOf` keeps it, the track isn't
    // looked up again until the tree changes.
    const auto miss = [&](const std::string &aReason)
    {
        WarnOnce(*mObject, "an animation can't move \"" + aTrack.Path + "\" " +
                               (aTrack.Type ? std::string(aTrack.Type->Label()) : "") + "." + aTrack.Member + ": " +
                               aReason);
        return Way();
    };
    if (!thing) return miss("there is no such component");
    if (!member || !member->CanWrite()) return miss("there is no such member to write");

    const bool isStep = !aTrack.Steps.empty();
    // Without a part, the member itself is the number, at offset 0.
    Part found{member->Type, 0, {}};
    // In a map the part names an item. Its offset stays 0, so the key is what tells such parts
    // from each other.
    if (!part.empty() && member->Type->Kind == EKind::MAP && member->Type->Key->Kind == EKind::TEXT)
        found = {member->Type->Item, 0, std::string(part)};
    else if (!part.empty())
    {
        const Member *field = member->Type->Element ? member->Type->Element->Find(part) : nullptr;
        if (!field || field->Kind != EMember::FIELD) return miss("the member has no such part");
        found = {field->Type, field->Offset, {}};
    }
    if (!isStep && !IsNumber(*found.Kind)) return miss("it is no number");

    // Tracks for the same member of the same thing share a target, also across clips. So their
    // values mix, and the member is written once with all its parts.
    auto target = std::ranges::find_if(mTargets, [&](const Target &aTarget)
                                       { return aTarget.What == member && aTarget.Thing == Ref(thing); });
    if (target == mTargets.end()) target = mTargets.insert(target, {thing, member, {}, {}});
    Way way{int32_t(target - mTargets.begin()), -1};
    // A target without a part is how `Add` recognises a track of steps.
    if (isStep) return way;
    auto own = std::ranges::find_if(target->Parts, [&](const Part &aPart)
                                    { return aPart.Offset == found.Offset && aPart.Key == found.Key; });
    if (own == target->Parts.end()) own = target->Parts.insert(own, found);
    way.Part = int32_t(own - target->Parts.begin());
    return way;
}

int32_t AnimationPose::Find(const AnimationClip::Motion &aMotion)
{
    Transform *place = mObject->Transform().Find(aMotion.Path);
    if (!place)
    {
        WarnOnce(*mObject, "an animation can't move \"" + aMotion.Path + "\": there is no such object");
        return -1;
    }
    // One bone for each transform, whichever clips move it, so that their motions mix in the same
    // sums. Callers get an index, since the list may move in memory when it grows.
    const auto bone = std::ranges::find(mBones, Ref(place), &Bone::Place);
    const auto index = int32_t(bone - mBones.begin());
    if (bone == mBones.end()) mBones.push_back({place});
    return index;
}

const AnimationPose::Ways &AnimationPose::WaysOf(const AnimationClip &aClip)
{
    auto [entry, isNew] = mWays.try_emplace(&aClip);
    if (isNew)
    {
        // Those that lead nowhere get an entry as well, so that entry i belongs to track or motion
        // i of the clip.
        for (const AnimationClip::Track &track : aClip.Tracks) entry->second.Tracks.push_back(Find(track));
        for (const AnimationClip::Motion &motion : aClip.Motions()) entry->second.Motions.push_back(Find(motion));
    }
    return entry->second;
}

void AnimationPose::Add(const AnimationClip &aClip, float aTime, float aWeight)
{
    if (!mObject || aWeight <= 0 || mIsWriting) return; // a setter that it calls may want to show it again
    // Looks for changes only before the first clip of a round: clearing the lists later would lose
    // what other clips have already added. A change in the midst of a round is noticed at the
    // first `Add` after the next `Write`.
    if (const uint32_t version = mObject->Transform().TreeVersion(); mIsEmpty && mTreeVersion != version)
    {
        // Whatever came or went below may be what a path leads to.
        mTreeVersion = version;
        mTargets.clear();
        mBones.clear();
        mWays.clear();
    }
    mIsEmpty = false;
    const auto &[ways, bones] = WaysOf(aClip);
    // The ways date from when the clip was first added. Should its lists have another length by
    // now, only what both have is used.
    for (size_t i = 0; i < std::min(bones.size(), aClip.Motions().size()); ++i)
    {
        if (bones[i] < 0) continue;
        Bone &bone = mBones[size_t(bones[i])];
        const AnimationClip::Motion &motion = aClip.Motions()[i];
        if (!motion.Positions.empty())
            Mix(ValueAt(motion.Positions, aTime, motion.Jumps), aWeight, bone.Position, bone.PositionWeight);
        if (!motion.Scales.empty())
            Mix(ValueAt(motion.Scales, aTime, motion.Jumps), aWeight, bone.Scale, bone.ScaleWeight);
        if (motion.Rotations.empty()) continue;
        // Blending two keys number by number gives a quaternion shorter than 1, which would count
        // for less than its weight.
        const Quaternion rotation = glm::normalize(ValueAt(motion.Rotations, aTime, motion.Jumps));
        // A quaternion and its negative are the same rotation, but would cancel each other out in
        // a sum. So each is turned to the side of what is there; the first one meets a sum of 0
        // and stays as it is.
        Mix(glm::dot(rotation, bone.Rotation) < 0 ? -rotation : rotation, aWeight, bone.Rotation, bone.RotationWeight);
    }
    for (size_t i = 0; i < std::min(ways.size(), aClip.Tracks.size()); ++i)
    {
        if (ways[i].Target < 0) continue;
        Target &target = mTargets[size_t(ways[i].Target)];
        const AnimationClip::Track &track = aClip.Tracks[i];
        if (ways[i].Part < 0)
        {
            // References can't be averaged, so the clip with the greatest weight wins, and the
            // earlier one if they are equal.
            if (aWeight <= target.StepWeight) continue;
            const auto after = std::ranges::upper_bound(track.Steps, aTime, {}, &AnimationClip::Step::Time);
            // The last step at or before the time, or the first one if the time is before them
            // all.
            target.Step = (after == track.Steps.begin() ? after : after - 1)->Object;
            target.StepWeight = aWeight;
            continue;
        }
        Part &part = target.Parts[size_t(ways[i].Part)];
        Mix(track.Curve.Evaluate(aTime), aWeight, part.Sum, part.Weight);
    }
}

bool AnimationPose::Write(const Bone &aBone)
{
    Transform &place = *aBone.Place;
    bool isChanged = false;
    // Dividing by the weight makes up for weights that don't reach 1: a position added at 0.4
    // alone is written in full, not mixed with where the object was.
    if (aBone.PositionWeight > 0)
        if (const Vector3 position = aBone.Position / aBone.PositionWeight; position != place.LocalPosition())
        {
            place.SetLocalPosition(position);
            isChanged = true;
        }
    // A sum of rotations isn't of length 1 even at full weight, so it is divided by its length
    // instead.
    if (aBone.RotationWeight > 0 && aBone.Rotation / glm::length(aBone.Rotation) != place.LocalRotation())
    {
        place.SetLocalRotation(aBone.Rotation); // which normalises it
        isChanged = true;
    }
    if (aBone.ScaleWeight > 0)
        if (const Vector3 scale = aBone.Scale / aBone.ScaleWeight; scale != place.LocalScale())
        {
            place.SetLocalScale(scale);
            isChanged = true;
        }
    return isChanged;
}

bool AnimationPose::Write(const Target &aTarget)
{
    Object &thing = *aTarget.Thing;
    const Member &member = *aTarget.What;
    // Changes a copy of the whole member and hands that back, so parts that no clip moves keep
    // their present values.
    const Space value(*member.Type);
    if (member.Kind == EMember::FIELD)
        member.Type->Assign(value.Get(), static_cast<const std::byte *>(ThingOf(thing)) + member.Offset);
    else member.Type->Assign(value.Get(), Result(member.Functions[0], ThingOf(thing), nullptr).Get());

    // A step replaces the member as a whole, so parts summed for the same target are passed over.
    if (aTarget.StepWeight > 0)
    {
        const Value step(aTarget.Step);
        // What the member takes may be of another type than what it gives, hence a second space
        // for the converted value.
        const Space taken(member.Takes());
        if (step == Value::From(*member.Type, value.Get()) || !step.To(member.Takes(), taken.Get())) return false;
        member.Write(ThingOf(thing), taken.Get());
        return true;
    }

    bool isChanged = false;
    for (const Part &part : aTarget.Parts)
    {
        if (part.Weight <= 0) continue;
        void *place =
            part.Key.empty()
                ? static_cast<std::byte *>(value.Get()) + part.Offset
                : static_cast<const MapOperations *>(member.Type->Operations)->Find(value.Get(), &part.Key, true);
        // Comparing bytes works alike for each kind of number. It needs kinds of at most 8 bytes,
        // the size of `before`.
        uint64_t before = 0;
        std::memcpy(&before, place, part.Kind->Size);
        WriteNumber(part.Sum / part.Weight, *part.Kind, place);
        isChanged |= std::memcmp(&before, place, part.Kind->Size) != 0;
    }
    // Written once after all parts, so a setter sees them together and not one by one.
    if (isChanged) member.Write(ThingOf(thing), value.Get());
    return isChanged;
}

void AnimationPose::Write()
{
    // Setters run below and may come back here. While this is set, `Write` returns at once and
    // `Add` takes nothing, so the lists don't change under the loops.
    if (std::exchange(mIsWriting, true)) return;
    mIsEmpty = true;
    std::vector<Ref<SceneObject>> changed;
    for (Bone &bone : mBones)
    {
        if (bone.Place && Write(bone) && bone.Place->Owner().Components().size() > 1)
            changed.push_back(&bone.Place->Owner()); // others than the transform may want to hear of it
        // Keeps the place, so that indices to it stay right, and sets all sums and weights back to
        // 0.
        bone = {bone.Place};
    }
    for (Target &target : mTargets)
    {
        const bool isMoved = target.StepWeight > 0 ||
                             std::ranges::any_of(target.Parts, [](const Part &aPart) { return aPart.Weight > 0; });
        bool isChanged = false;
        if (isMoved && target.Thing) Guard("an animation", [&] { isChanged = Write(target); });
        // Asks for the thing again, as its own setter may have ended it.
        if (isChanged && target.Thing)
        {
            // `Find` only takes scene objects and their components as things, so what isn't the
            // one can be cast to the other.
            SceneObject *object = target.Thing->Is(ClassOf<SceneObject>())
                                      ? static_cast<SceneObject *>(target.Thing.Get())
                                      : &static_cast<Component &>(*target.Thing).Owner();
            if (std::ranges::find(changed, Ref(object)) == changed.end()) changed.push_back(object);
        }
        // Cleared even if nothing was written, or old sums would leak into the next pose.
        target.StepWeight = 0;
        for (Part &part : target.Parts) part.Sum = part.Weight = 0;
    }
    // Reset before anyone is told, so that `OnAnimated` may add to this pose and write it again.
    // The objects are held by `Ref`, since one that is told may end another.
    mIsWriting = false;
    for (const Ref<SceneObject> &object : changed)
        if (object) object->Tell<&Component::OnAnimated>();
}
}
