#include "engine/animation/AnimationPose.h"

#include "engine/core/Call.h"
#include "engine/core/Console.h"

#include <algorithm>
#include <cstring>
#include <set>

namespace Engine
{
namespace
{
void *ThingOf(Object &aObject) { return &aObject; }

void WriteNumber(float aNumber, const Type &aKind, void *aPlace)
{
    if (aKind.Kind == EKind::FLOAT) *static_cast<float *>(aPlace) = aNumber;
    else if (aKind.Kind == EKind::BOOL) *static_cast<bool *>(aPlace) = aNumber >= 0.5f;
    else Value(double(aNumber)).To(aKind, aPlace); // stays as it was if that can't be
}

bool IsNumber(const Type &aType)
{
    return (aType.Kind >= EKind::BOOL && aType.Kind <= EKind::DOUBLE) || aType.Kind == EKind::ENUM;
}

void WarnOnce(const std::string &aLine)
{
    static std::set<std::string> told;
    if (told.insert(aLine).second) Console::Warn(aLine);
}
}

AnimationPose::Way AnimationPose::Find(const AnimationClip::Track &aTrack)
{
    const size_t dot = std::min(aTrack.Member.find('.'), aTrack.Member.size());
    const std::string_view name = std::string_view(aTrack.Member).substr(0, dot),
                           part = std::string_view(aTrack.Member).substr(std::min(dot + 1, aTrack.Member.size()));
    const Transform *place = mObject->Transform().Find(aTrack.Path);
    Object *thing = nullptr;
    if (place && aTrack.Type)
        thing = aTrack.Type == &ClassOf<SceneObject>() ? static_cast<Object *>(&place->Owner())
                                                       : place->Owner().Get(*aTrack.Type);
    const Member *member = thing ? thing->Type().Find(name) : nullptr;
    const auto miss = [&](const std::string &aReason)
    {
        WarnOnce("an animation can't move \"" + aTrack.Path + "\" " +
                 (aTrack.Type ? std::string(aTrack.Type->Label()) : "") + "." + aTrack.Member + " of " +
                 mObject->ToText() + ": " + aReason);
        return Way();
    };
    if (!thing) return miss("there is no such component");
    if (!member || !member->CanWrite()) return miss("there is no such member to write");

    const bool isStep = !aTrack.Steps.empty();
    Part found{member->Type, 0};
    if (!part.empty())
    {
        const Member *field = member->Type->Element ? member->Type->Element->Find(part) : nullptr;
        if (!field || field->Kind != EMember::FIELD) return miss("the member has no such part");
        found = {field->Type, field->Offset};
    }
    if (!isStep && !IsNumber(*found.Kind)) return miss("it is no number");

    auto target = std::ranges::find_if(mTargets, [&](const Target &aTarget)
                                       { return aTarget.What == member && aTarget.Thing == Ref(thing); });
    if (target == mTargets.end()) target = mTargets.insert(target, {thing, member, {}, {}});
    Way way{int32_t(target - mTargets.begin()), -1};
    if (isStep) return way;
    auto own = std::ranges::find(target->Parts, found.Offset, &Part::Offset);
    if (own == target->Parts.end()) own = target->Parts.insert(own, found);
    way.Part = int32_t(own - target->Parts.begin());
    return way;
}

const std::vector<AnimationPose::Way> &AnimationPose::WaysOf(const AnimationClip &aClip)
{
    auto [entry, isNew] = mWays.try_emplace(&aClip);
    if (isNew)
        for (const AnimationClip::Track &track : aClip.Tracks) entry->second.push_back(Find(track));
    return entry->second;
}

void AnimationPose::Add(const AnimationClip &aClip, float aTime, float aWeight)
{
    if (!mObject || aWeight <= 0 || mIsWriting) return; // a setter that it calls may want to show it again
    if (const uint32_t version = mObject->Transform().TreeVersion(); mIsEmpty && mTreeVersion != version)
    {
        // Whatever came or went below may be what a path leads to.
        mTreeVersion = version;
        mTargets.clear();
        mWays.clear();
    }
    mIsEmpty = false;
    const std::vector<Way> &ways = WaysOf(aClip);
    for (size_t i = 0; i < std::min(ways.size(), aClip.Tracks.size()); ++i)
    {
        if (ways[i].Target < 0) continue;
        Target &target = mTargets[size_t(ways[i].Target)];
        const AnimationClip::Track &track = aClip.Tracks[i];
        if (ways[i].Part < 0)
        {
            if (aWeight <= target.StepWeight) continue;
            const auto after = std::ranges::upper_bound(track.Steps, aTime, {}, &AnimationClip::Step::Time);
            target.Step = (after == track.Steps.begin() ? after : after - 1)->Object;
            target.StepWeight = aWeight;
            continue;
        }
        Part &part = target.Parts[size_t(ways[i].Part)];
        const float weight = std::min(aWeight, 1 - part.Weight);
        part.Sum += track.Curve.Evaluate(aTime) * weight;
        part.Weight += weight;
    }
}

bool AnimationPose::Write(const Target &aTarget)
{
    Object &thing = *aTarget.Thing;
    const Member &member = *aTarget.What;
    const Space value(*member.Type);
    if (member.Kind == EMember::FIELD)
        member.Type->Assign(value.Get(), static_cast<const std::byte *>(ThingOf(thing)) + member.Offset);
    else member.Type->Assign(value.Get(), Result(member.Functions[0], ThingOf(thing), nullptr).Get());

    if (aTarget.StepWeight > 0)
    {
        const Value step(aTarget.Step);
        const Space taken(member.Takes());
        if (step == Value::From(*member.Type, value.Get()) || !step.To(member.Takes(), taken.Get())) return false;
        member.Write(ThingOf(thing), taken.Get());
        return true;
    }

    bool isChanged = false;
    for (const Part &part : aTarget.Parts)
    {
        if (part.Weight <= 0) continue;
        std::byte *place = static_cast<std::byte *>(value.Get()) + part.Offset;
        uint64_t before = 0;
        std::memcpy(&before, place, part.Kind->Size);
        WriteNumber(part.Sum / part.Weight, *part.Kind, place);
        isChanged |= std::memcmp(&before, place, part.Kind->Size) != 0;
    }
    if (isChanged) member.Write(ThingOf(thing), value.Get());
    return isChanged;
}

void AnimationPose::Write()
{
    if (std::exchange(mIsWriting, true)) return;
    mIsEmpty = true;
    std::vector<Ref<SceneObject>> changed;
    for (Target &target : mTargets)
    {
        const bool isMoved = target.StepWeight > 0 ||
                             std::ranges::any_of(target.Parts, [](const Part &aPart) { return aPart.Weight > 0; });
        bool isChanged = false;
        if (isMoved && target.Thing) Guard("an animation", [&] { isChanged = Write(target); });
        if (isChanged && target.Thing)
        {
            SceneObject *object = target.Thing->Is(ClassOf<SceneObject>())
                                      ? static_cast<SceneObject *>(target.Thing.Get())
                                      : &static_cast<Component &>(*target.Thing).Owner();
            if (std::ranges::find(changed, Ref(object)) == changed.end()) changed.push_back(object);
        }
        target.StepWeight = 0;
        for (Part &part : target.Parts) part.Sum = part.Weight = 0;
    }
    mIsWriting = false;
    for (const Ref<SceneObject> &object : changed)
        if (object) object->Tell<&Component::OnAnimated>();
}
}
