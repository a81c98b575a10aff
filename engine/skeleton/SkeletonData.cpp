/*
 * Gives the skeleton's data and its parts their names as types, with the members that go by each
 * name, and turns what was read into the rig. The descriptions are constants set from top to
 * bottom, so that parts stand before the wholes that hold them: bones, slots, pictures and keys
 * first, then skins and animations, and the asset itself at the end. OnRead then hands the filled
 * lists to SkeletonRig::Make, whose result is what figures play.
 */
#include "engine/skeleton/SkeletonData.h"

#include "engine/core/Describe.h"
#include "engine/skeleton/SkeletonRig.h"

namespace Engine
{
using Data = SkeletonData;

static const auto bones = Describe<Data::Bone>("Engine.SkeletonData.Bone")
                              .Members<&Data::Bone::Name, &Data::Bone::Parent, &Data::Bone::Position,
                                       &Data::Bone::Angle, &Data::Bone::Scale, &Data::Bone::Length>();
static const auto slots = Describe<Data::Slot>("Engine.SkeletonData.Slot")
                              .Members<&Data::Slot::Name, &Data::Slot::Bone, &Data::Slot::Picture, &Data::Slot::IsEmpty,
                                       &Data::Slot::Color>();
static const auto points =
    Describe<Data::Point>("Engine.SkeletonData.Point").Members<&Data::Point::At, &Data::Point::Bones>();
static const auto pictures =
    Describe<Data::Picture>("Engine.SkeletonData.Picture")
        .Members<&Data::Picture::Slot, &Data::Picture::Name, &Data::Picture::Sprite, &Data::Picture::Position,
                 &Data::Picture::Angle, &Data::Picture::Scale, &Data::Picture::Points, &Data::Picture::Triangles>();
static const auto boxes =
    Describe<Data::Box>("Engine.SkeletonData.Box").Members<&Data::Box::Name, &Data::Box::Bone, &Data::Box::Points>();
static const auto skins = Describe<Data::Skin>("Engine.SkeletonData.Skin")
                              .Members<&Data::Skin::Name, &Data::Skin::Pictures, &Data::Skin::Boxes>();
static const auto ways =
    Describe<Data::EWay>("Engine.SkeletonData.EWay").Members<Data::EWay::SMOOTH, Data::EWay::EVEN, Data::EWay::JUMP>();
// For keys that can be blended, so the way to the next one belongs to them. The word "template"
// before Members is needed because the type that Describe gives depends on Key.
template <class Key>
static auto DescribeKey(const char *aName)
{
    return Describe<Key>(aName).template Members<&Key::Time, &Key::Value, &Key::Way>();
}
// Without a way: names and lists of names have nothing between them, so a step holds until the
// next one.
template <class Step>
static auto DescribeStep(const char *aName)
{
    return Describe<Step>(aName).template Members<&Step::Time, &Step::Value>();
}
static const auto numbers = DescribeKey<Data::Key<float>>("Engine.SkeletonData.NumberKey");
static const auto places = DescribeKey<Data::Key<Vector2>>("Engine.SkeletonData.PlaceKey");
// Not a Key<Vector2>, though it has the same members: its value starts at 1, 1. A key that gives
// no value thus leaves the scale as it is, where 0, 0 would shrink the bone to nothing.
static const auto scales = DescribeKey<Data::ScaleKey>("Engine.SkeletonData.ScaleKey");
static const auto colors = DescribeKey<Data::Key<Color>>("Engine.SkeletonData.ColorKey");
static const auto names = DescribeStep<Data::Step<std::string>>("Engine.SkeletonData.PictureKey");
static const auto orders = DescribeStep<Data::Step<std::vector<std::string>>>("Engine.SkeletonData.OrderKey");
static const auto events = Describe<Data::Event>("Engine.SkeletonData.Event")
                               .Members<&Data::Event::Time, &Data::Event::Name, &Data::Event::Argument>();
static const auto animations =
    Describe<Data::Animation>("Engine.SkeletonData.Animation")
        .Members<&Data::Animation::Name, &Data::Animation::Length, &Data::Animation::Angles,
                 &Data::Animation::Positions, &Data::Animation::Scales, &Data::Animation::Pictures,
                 &Data::Animation::Colors, &Data::Animation::Order, &Data::Animation::Events>();
static const auto description =
    Describe<SkeletonData, Asset>("Engine.SkeletonData")
        .Members<&Data::Bones, &Data::Slots, &Data::Skins, &Data::Animations, &Data::DefaultMix>();

// Makes a new rig and leaves the old one as it was. A pose that was made with the old one shares
// in it and keeps it until its figure begins anew.
void SkeletonData::OnRead() { mRig = SkeletonRig::Make(*this); }
}
