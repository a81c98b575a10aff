/*
 * Plays the figures that are switched on and shows them, by way of one list that all of them
 * share. Each frame, AdvanceAll lets time go by for them, and ShowNew later shows those that have
 * gone out of date since. Begin makes the pose and starts the tracks only when they are first
 * needed; Show then puts the pose at rest, adds the tracks to it and tells of a change if the
 * quads differ. Followers move after the figures, as they read the poses.
 */
#include "engine/skeleton/SkeletonFigure.h"

#include "engine/core/Console.h"
#include "engine/core/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/WarnOnce.h"
#include "engine/skeleton/BoneFollower.h"

#include <algorithm>

namespace Engine
{
namespace
{
// Figure is a bare pointer that can't tell whether it still points to something, so Owner has to
// be asked before it is used.
struct Active
{
    Ref<Component> Owner;
    SkeletonFigure *Figure;
};
std::vector<Active> active;
}

const bool SkeletonFigure::REGISTERED =
    (Frame::On(EPhase::FIGURES, &AdvanceAll), Frame::On(EPhase::FOLLOWERS, &ShowNew), true);

void SkeletonFigure::AdvanceAll()
{
    // Followers stay where they are, too, while no figure is switched on.
    if (active.empty()) return;
    for (const Active &each : std::vector(active)) // they may end each other
        if (each.Owner && each.Owner->IsActive())
            Guard([&] { return each.Owner->CallName("Advance"); }, [&] { each.Figure->Advance(Time::Delta()); });
    BoneFollower::FollowAll();
}

// For those that were switched on, restarted or given another skin after their turn: no time goes
// by for them here. Show clears the mark, so that none is shown twice for one change.
void SkeletonFigure::ShowNew()
{
    const auto isOld = [](const Active &aEach) { return aEach.Figure->mIsOld; };
    if (std::ranges::none_of(active, isOld)) return;
    for (const Active &each : std::vector(active))
        if (each.Owner && isOld(each)) each.Figure->Show();
    BoneFollower::FollowAll();
}

// Doesn't look whether it is in the list already: called twice without SwitchOff, the figure would
// advance twice a frame.
void SkeletonFigure::SwitchOn()
{
    active.push_back({&Self(), this});
    mIsOld = true;
}

void SkeletonFigure::SwitchOff()
{
    std::erase_if(active, [this](const Active &aEach) { return aEach.Figure == this; });
}

SkeletonFigure *SkeletonFigure::On(const SceneObject &aObject)
{
    for (Component *component : aObject.Components())
        if (auto *figure = dynamic_cast<SkeletonFigure *>(component)) return figure;
    return nullptr;
}

// The same data again leaves what is playing alone; only Restart begins that anew.
void SkeletonFigure::SetData(SkeletonData *aData)
{
    if (mData == Ref(aData)) return;
    mData = aData;
    Restart();
}

void SkeletonFigure::SetSkin(const std::string &aName)
{
    mSkin = aName;
    mIsOld = true;
}

// The tracks stay the same object, so whoever holds them can go on using them. The old pose
// remains until Begin makes the next one.
void SkeletonFigure::Restart()
{
    mTracks->Restart(nullptr, Self());
    mHasBegun = false;
    mIsOld = true;
}

void SkeletonFigure::Begin()
{
    // Marked before the work is done, so that a call that comes back here from below returns at
    // once.
    if (std::exchange(mHasBegun, true)) return;
    const auto rig = mData ? mData->Rig() : nullptr;
    mPose = rig ? std::make_unique<SkeletonPose>(rig) : nullptr;
    mTracks->Restart(rig, Self());
    if (rig && !FirstAnimation.empty()) mTracks->Set(0, FirstAnimation, Loops);
}

// Begins first, since Begin restarts the tracks and would otherwise wipe out what the caller has
// set on them.
const std::shared_ptr<SkeletonTracks> &SkeletonFigure::Tracks()
{
    Begin();
    return mTracks;
}

std::string SkeletonFigure::CurrentAnimation()
{
    const SkeletonTracks::Play current = Tracks()->Current(0);
    return current ? current->Name() : "";
}

// Needs a pose and at least one skin in its rig. A name that isn't found gives the first skin,
// with a warning unless the name is empty.
const SkeletonRig::Skin &SkeletonFigure::FindSkin()
{
    const std::vector<SkeletonRig::Skin> &skins = mPose->Rig().Skins;
    const auto found = std::ranges::find(skins, mSkin, &SkeletonRig::Skin::Name);
    if (found != skins.end()) return *found;
    if (!mSkin.empty()) WarnOnce(Self().Owner(), "its skeleton has no skin \"" + mSkin + '"');
    return skins.front();
}

void SkeletonFigure::Advance(float aSeconds)
{
    // Holds on to the tracks, which would otherwise go with the figure while they are still
    // advancing.
    const std::shared_ptr<SkeletonTracks> tracks = Tracks();
    const Ref<Component> self = &Self(); // what is told may end it
    tracks->Advance(double(aSeconds) * Speed);
    if (self) Show();
}

void SkeletonFigure::Show()
{
    Begin();
    mIsOld = false;
    // There is nothing to compare with, so it counts as changed, and an earlier picture can go.
    if (!mPose) return OnChanged();
    mPose->Rest();
    mTracks->AddTo(*mPose);
    if (mPose->Show(FindSkin())) OnChanged();
}

std::vector<SkeletonData::Box> SkeletonFigure::Boxes()
{
    Begin();
    return mPose ? FindSkin().Boxes : std::vector<SkeletonData::Box>();
}

// Gives the same object again as long as it exists, and none without a skeleton. The bones'
// objects lie side by side below it, not within each other, because the places in a pose are
// already in the figure's space.
SceneObject *SkeletonFigure::MakeBones()
{
    Begin();
    if (mBones || !mPose) return mBones.Get();
    const SceneObject &owner = Self().Owner();
    const auto make = [&](const std::string &aName, Transform &aParent)
    {
        SceneObject *object = SceneObject::Make(aName, &aParent);
        object->SetLayer(owner.Layer());
        return object;
    };
    SceneObject *bones = make("Bones", owner.Transform());
    mBones = bones;
    // Brings the pose up to date, so that Follow below finds the bones where they are now.
    Show();
    for (const SkeletonRig::Bone &bone : mPose->Rig().Bones)
    {
        auto *follower = make(bone.Name, bones->Transform())->Add<BoneFollower>();
        follower->Bone = bone.Name;
        follower->Follow();
    }
    return bones;
}
}
