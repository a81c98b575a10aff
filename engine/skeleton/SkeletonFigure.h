#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/IReused.h"
#include "engine/skeleton/SkeletonTracks.h"

namespace Engine
{
/// A skeleton that is played and shown, on a canvas or in the world: what both components for that have in common.
class SkeletonFigure : public IReused
{
public:
    virtual ~SkeletonFigure() = default;

    SkeletonData *Data() const { return mData.Get(); }
    /// Another one begins anew.
    void SetData(SkeletonData *aData);
    /// Empty for the usual one.
    const std::string &Skin() const { return mSkin; }
    void SetSkin(const std::string &aName);

    /// Played on track 0 from the beginning; without one, the figure stands at rest.
    std::string FirstAnimation;
    /// Whether that goes on and on.
    bool Loops = true;
    /// Below 0, it stands still.
    float Speed = 1;

    const std::shared_ptr<SkeletonTracks> &Tracks();
    /// On track 0; empty if that is idle.
    std::string CurrentAnimation();
    /// Stops all and begins anew, as it did at first.
    void Restart();
    /// So much time goes by now, as it does by itself in every frame.
    void Advance(float aSeconds);
    void OnReused() override { mTracks->ForgetEnds(); }

    /// What can be touched of it: those of its skin.
    std::vector<SkeletonData::Box> Boxes();
    /// An object for each bone, called like it, that follows it. They are below one that this gives: end that to be rid
    /// of them.
    SceneObject *MakeBones();

    /// The one on that object, or none.
    static SkeletonFigure *On(const SceneObject &aObject);
    /// A unit of the figure is so long in its object's space.
    virtual float Unit() const { return 1; }
    /// None without a skeleton.
    const SkeletonPose *Pose() const { return mPose.get(); }

    /// Describes all this for a component that has it.
    template <class T, class Description>
    static const Description &Describe(const Description &aDescription)
    {
        return aDescription
            .template Members<&T::FirstAnimation, &T::Loops, &T::Speed, &T::Restart, &T::Advance, &T::Boxes,
                              &T::MakeBones>()
            .template Property<&T::Data, &T::SetData>()
            .template Property<&T::Skin, &T::SetSkin>()
            .template Property<&T::Tracks>()
            .template Property<&T::CurrentAnimation>();
    }

protected:
    /// To be called with the component's own hooks.
    void SwitchOn();
    void SwitchOff();

    virtual Component &Self() = 0;
    /// It looks different from before.
    virtual void OnChanged() {}

private:
    static void AdvanceAll();
    static void ShowNew();
    static const bool REGISTERED;

    /// Begins to play, unless it has done so with its skeleton already.
    void Begin();
    void Show();
    const SkeletonRig::Skin &FindSkin();

    Ref<SkeletonData> mData;
    std::string mSkin;
    std::shared_ptr<SkeletonTracks> mTracks = std::make_shared<SkeletonTracks>();
    std::unique_ptr<SkeletonPose> mPose;
    Ref<SceneObject> mBones;
    bool mHasBegun = false;
    bool mIsOld = true; // what is shown of it
};
}
