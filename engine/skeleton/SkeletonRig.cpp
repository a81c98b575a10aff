/*
 * Turns a skeleton's data, where everything is tied together by names, into a rig that is tied
 * together by numbers. One Maker goes through the data once: bones, then slots, skins and
 * animations, each step using the numbers that the earlier ones have given out. Names are looked
 * up with Want or FindPicture, which throw if there is no such thing. Nearly every step runs
 * within In, so that an error carries the place in the data where it arose. Places of the bones at
 * rest are kept on the side, because points that several bones move are worked out from them.
 */
#include "engine/skeleton/SkeletonRig.h"

#include "engine/core/Json.h"

#include <algorithm>
#include <numeric>

namespace Engine
{
namespace
{
using Data = SkeletonData;

/// `ReadAt` as a function of its own: many small steps are checked here.
void In(const std::string &aPlace, const std::function<void()> &aStep) { ReadAt(aPlace, aStep); }

// Gives "Bones[3]", or just "[3]" with an empty list name, for use inside a place that has been
// named already.
std::string Item(const char *aList, size_t aIndex) { return aList + ("[" + std::to_string(aIndex) + "]"); }

// Hands back one of its two arguments by reference, so both must outlive the use of the result.
const std::string &Or(const std::string &aName, const std::string &aUsual) { return aName.empty() ? aUsual : aName; }

/// The place of a name in a list of what has names.
template <class T>
int32_t Find(const std::vector<T> &aList, const std::string &aName)
{
    const auto found = std::ranges::find(aList, aName, &T::Name);
    return found == aList.end() ? -1 : int32_t(found - aList.begin());
}

// Like Find, but a missing name is an error that lists those there are: there is no bone "arm",
// only hip, leg.
template <class T>
int32_t Want(const std::vector<T> &aList, const std::string &aName, const char *aKind)
{
    const int32_t found = Find(aList, aName);
    if (found >= 0) return found;
    std::string names;
    for (const T &item : aList) names.append(names.empty() ? ", only " : ", ").append(item.Name);
    throw JsonError("there is no " + std::string(aKind) + " \"" + aName + '"' + names);
}

template <class T>
void CheckNames(const std::vector<T> &aList, const char *aField)
{
    for (size_t i = 0; i < aList.size(); ++i)
        In(Item(aField, i) + ".Name",
           [&]
           {
               if (aList[i].Name.empty()) throw JsonError("must not be empty");
               // Find gives the first of that name. A number below i means that an earlier one has
               // it, so the error falls on the later of the two.
               if (Find(aList, aList[i].Name) < int32_t(i)) throw JsonError("another one is called so, too");
           });
}

void CheckTime(float aTime)
{
    // Written as a negation so that NaN is refused as well; it would upset the sorting by time.
    if (!(aTime >= 0)) throw JsonError("must not be below 0", "Time");
}

/// By time, with values made from those of the file.
template <class From, class F>
auto ToKeys(const std::vector<From> &aFrom, F &&aChange)
{
    using T = std::remove_cvref_t<decltype(aChange(aFrom[0].Value))>;
    // Stays sorted at every step, as each key is inserted at its place: times 0, 2, 1 become 0, 1,
    // 2.
    std::vector<Data::Key<T>> keys;
    for (size_t i = 0; i < aFrom.size(); ++i)
        In(Item("", i),
           [&]
           {
               CheckTime(aFrom[i].Time);
               // Holds for kinds of key that have no Way of their own.
               Data::EWay way = Data::EWay::JUMP;
               if constexpr (requires { aFrom[i].Way; }) way = aFrom[i].Way;
               // The upper bound puts a key behind those of the same time, so that equal times
               // keep the order of the file.
               const auto after = std::ranges::upper_bound(keys, aFrom[i].Time, {}, &Data::Key<T>::Time);
               In("Value", [&] { keys.insert(after, {aFrom[i].Time, aChange(aFrom[i].Value), way}); });
           });
    return keys;
}

// Good for one rig: Make fills the single mRig and gives it away. The data is only referred to, so
// it must live until Make returns.
class Maker
{
public:
    explicit Maker(const Data &aData) : mData(aData) {}

    std::shared_ptr<const SkeletonRig> Make()
    {
        // Names must be unique before anything is looked up, since a lookup stops at the first
        // match.
        CheckNames(mData.Bones, "Bones");
        CheckNames(mData.Slots, "Slots");
        CheckNames(mData.Animations, "Animations");
        mRig->Mix = mData.DefaultMix;
        ForAll(mData.Bones, "Bones", [this](const Data::Bone &aBone) { AddBone(aBone); });
        ForAll(mData.Slots, "Slots", [this](const Data::Slot &aSlot) { AddSlot(aSlot); });
        // A file without skins still gets an empty one, because Complete reads the front. All are
        // made at once, so that references to them hold while they are filled.
        mRig->Skins.resize(std::max<size_t>(mData.Skins.size(), 1));
        for (size_t i = 0; i < mData.Skins.size(); ++i)
            In(Item("Skins", i), [&] { AddSkin(mData.Skins[i], mRig->Skins[i]); });
        // Waits until all skins are read, since a later skin can still add names to a slot. The
        // first is completed before the others, which then find its lists at full length.
        for (SkeletonRig::Skin &skin : mRig->Skins) Complete(skin);
        // Needs the picture names of the slots, which only the skins have brought.
        ForAll(mData.Slots, "Slots", [this](const Data::Slot &aSlot) { ShowFirst(aSlot); });
        ForAll(mData.Animations, "Animations", [this](const Data::Animation &aFrom) { AddAnimation(aFrom); });
        return mRig;
    }

private:
    template <class T, class F>
    static void ForAll(const std::vector<T> &aList, const char *aName, F &&aDo)
    {
        for (size_t i = 0; i < aList.size(); ++i) In(Item(aName, i), [&] { aDo(aList[i]); });
    }

    void AddBone(const Data::Bone &aBone)
    {
        SkeletonRig::Bone bone{aBone.Name, -1, aBone.Position, aBone.Angle, aBone.Scale};
        if (!aBone.Parent.empty())
            In("Parent",
               [&]
               {
                   bone.Parent = Want(mData.Bones, aBone.Parent, "bone");
                   // The number comes from the whole list in the data, so it may lie ahead. Bone 2
                   // with parent 2 or 3 is refused, which rules out circles and means that the
                   // parent's place is known below.
                   if (size_t(bone.Parent) >= mRig->Bones.size()) throw JsonError("must stand before this bone");
                   // A child is placed from the tip of its parent: with a parent of length 50, an
                   // x of 10 becomes 60.
                   bone.Position.x += mData.Bones[size_t(bone.Parent)].Length;
               });
        const BonePlace place = BonePlace::Of(bone.Position, bone.Angle, bone.Scale);
        // Parents come first, so one multiplication is enough to reach the figure's space.
        mPlaces.push_back(bone.Parent < 0 ? place : mPlaces[size_t(bone.Parent)] * place);
        mRig->Bones.push_back(std::move(bone));
    }

    void AddSlot(const Data::Slot &aSlot)
    {
        SkeletonRig::Slot slot{};
        // A slot that names no bone belongs to the bone of its own name.
        In("Bone", [&] { slot.Bone = Want(mData.Bones, Or(aSlot.Bone, aSlot.Name), "bone"); });
        // Shows nothing for now; ShowFirst fills it in when the skins are known.
        slot.Picture = -1;
        slot.Color = Vector4(aSlot.Color);
        mRig->Slots.push_back(std::move(slot));
    }

    void AddSkin(const Data::Skin &aFrom, SkeletonRig::Skin &aSkin)
    {
        aSkin.Name = aFrom.Name;
        aSkin.Pictures.resize(mRig->Slots.size());
        ForAll(aFrom.Pictures, "Pictures",
               [&](const Data::Picture &aPicture)
               {
                   int32_t index = 0;
                   In("Slot", [&] { index = Want(mData.Slots, aPicture.Slot, "slot"); });
                   SkeletonRig::Slot &slot = mRig->Slots[size_t(index)];
                   const std::string &name = Or(aPicture.Name, aPicture.Slot);
                   // A name has the same number in all skins, so that an animation can pick a
                   // picture whatever the skin. If the slot knows "a" and "b", a skin with only
                   // "b" gets the list -1, then its picture.
                   const size_t number = size_t(std::ranges::find(slot.Pictures, name) - slot.Pictures.begin());
                   if (number == slot.Pictures.size()) slot.Pictures.push_back(name);
                   std::vector<int32_t> &own = aSkin.Pictures[size_t(index)];
                   // Only ever grows, as pictures may come in another order than the numbers of
                   // their names.
                   own.resize(std::max(own.size(), number + 1), -1);
                   if (own[number] >= 0) throw JsonError("the slot has another picture \"" + name + "\" in this skin");
                   // The number that AddPicture is about to give the picture by appending it, so
                   // this must come before the call.
                   own[number] = int32_t(mRig->Pictures.size());
                   AddPicture(aPicture, slot.Bone);
               });
        ForAll(aFrom.Boxes, "Boxes",
               [&](Data::Box aBox)
               {
                   // Changes the copy, so that the rig's box has its bone's name even where the
                   // file leaves it out.
                   aBox.Bone = Or(aBox.Bone, aBox.Name);
                   // The number isn't kept; the lookup is there to throw for an unknown bone.
                   In("Bone", [&] { Want(mData.Bones, aBox.Bone, "bone"); });
                   if (aBox.Points.size() < 3) throw JsonError("must be three or more", "Points");
                   aSkin.Boxes.push_back(std::move(aBox));
               });
    }

    void AddPicture(const Data::Picture &aFrom, int32_t aBone)
    {
        // This reference holds because no other picture is added before the method ends.
        SkeletonRig::Picture &picture = mRig->Pictures.emplace_back();
        const Engine::Sprite *sprite = aFrom.Sprite.Get();
        picture.Sheet = sprite ? sprite->Texture : nullptr;
        const Engine::Rect part = sprite ? sprite->Rect : Engine::Rect();
        // Without a texture the size is 1, so that addPoint doesn't divide by zero.
        const Vector2 sheet = picture.Sheet ? Vector2(picture.Sheet->Width(), picture.Sheet->Height()) : Vector2(1),
                      size = sprite ? sprite->Size() : Vector2(), pivot = sprite ? sprite->Pivot : Vector2();
        const BonePlace place = BonePlace::Of(aFrom.Position, aFrom.Angle, aFrom.Scale);
        // Adds a point with its place on the sheet, and leaves its Pulls for the caller to set.
        // With a size of 2 by 4 and a pivot of 0.5, 0.5, the corner 1, 1 lies at 1, 2 before the
        // picture's own place is applied.
        const auto addPoint = [&](const Vector2 &aAt) // in parts of the picture; gives where it is in the bone's space
        {
            picture.Points.push_back({(part.Position + part.Size * aAt) / sheet, 0});
            return place * ((aAt - pivot) * size);
        };

        // A picture without points is a plain rectangle: four corners that follow the slot's bone
        // alone with full weight.
        if (aFrom.Points.empty())
        {
            for (const Vector2 corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)})
            {
                picture.Pulls.push_back({aBone, 1, addPoint(corner)});
                // Must come after addPoint, which has made the point that is last now.
                picture.Points.back().Pulls = uint32_t(picture.Pulls.size());
            }
            picture.Quads.push_back({0, 1, 2, 3});
            return;
        }
        ForAll(aFrom.Points, "Points",
               [&](const Data::Point &aPoint)
               {
                   // The point is given in the space of the slot's bone, but other bones may move
                   // it, so it goes through the figure's space.
                   AddPulls(aPoint, mPlaces[size_t(aBone)] * addPoint(aPoint.At), picture);
                   // Stores an end, not a count: points with 2 and 1 pulls get 2 and 3.
                   picture.Points.back().Pulls = uint32_t(picture.Pulls.size());
               });
        In("Triangles", [&] { AddTriangles(aFrom, picture); });
    }

    void AddPulls(const Data::Point &aPoint, const Vector2 &aAtRest, SkeletonRig::Picture &aPicture)
    {
        float sum = 0;
        for (const auto &[name, weight] : aPoint.Bones) sum += weight;
        // Guards the division below; a sum that is NaN fails, too.
        if (!(sum > 0)) throw JsonError("one of them must count more than 0", "Bones");
        for (const auto &[name, weight] : aPoint.Bones)
            In("Bones",
               [&]
               {
                   const int32_t bone = Want(mData.Bones, name, "bone");
                   // Weights are scaled to a sum of 1, so 1 and 3 become 0.25 and 0.75. Each bone
                   // keeps the point in its own space, so at rest all pulls meet in the same spot.
                   aPicture.Pulls.push_back({bone, weight / sum, mPlaces[size_t(bone)].Inverse() * aAtRest});
               });
    }

    static void AddTriangles(const Data::Picture &aFrom, SkeletonRig::Picture &aPicture)
    {
        const std::vector<int32_t> &corners = aFrom.Triangles;
        if (corners.empty() || corners.size() % 3 != 0) throw JsonError("must be three numbers for each triangle");
        // Checked for the whole list first, so that the casts to unsigned below can't turn a
        // negative number into a huge one.
        for (const int32_t corner : corners)
            if (corner < 0 || size_t(corner) >= aFrom.Points.size())
                throw JsonError("there is no point " + std::to_string(corner));
        for (size_t i = 0; i < corners.size(); i += 3)
        {
            const auto at = [&](size_t aCorner) { return uint32_t(corners[i + aCorner]); };
            // Two in a row that share a side are drawn as one.
            const bool isPair = i + 5 < corners.size() && at(3) == at(2) && at(5) == at(0);
            // The triangles 0, 1, 2 and 2, 3, 0 become the quad 0, 1, 2, 3. One alone becomes 0,
            // 1, 2, 2.
            aPicture.Quads.push_back({at(0), at(1), at(2), isPair ? at(4) : at(2)});
            // The second triangle of the pair is used up, so the loop must pass it over.
            if (isPair) i += 3;
        }
    }

    /// What a skin lacks, it has from the first.
    void Complete(SkeletonRig::Skin &aSkin) const
    {
        // Matters for the skin that was made without data, which has no lists for the slots yet.
        aSkin.Pictures.resize(mRig->Slots.size());
        const SkeletonRig::Skin &first = mRig->Skins.front();
        for (size_t i = 0; i < mRig->Slots.size(); ++i)
        {
            std::vector<int32_t> &own = aSkin.Pictures[i];
            own.resize(mRig->Slots[i].Pictures.size(), -1);
            for (size_t name = 0; name < own.size(); ++name)
                if (own[name] < 0) own[name] = first.Pictures[i][name];
        }
        if (&aSkin == &first) return;
        // Boxes are matched by name: one that the skin has itself wins over the first skin's.
        for (const Data::Box &box : first.Boxes)
            if (Find(aSkin.Boxes, box.Name) < 0) aSkin.Boxes.push_back(box);
    }

    // Gives the number of the name within the slot, not that of a picture in the rig; a skin's
    // list leads from one to the other.
    int32_t FindPicture(int32_t aSlot, const std::string &aName) const
    {
        const std::vector<std::string> &names = mRig->Slots[size_t(aSlot)].Pictures;
        const auto found = std::ranges::find(names, aName);
        if (found == names.end()) throw JsonError("no skin has a picture \"" + aName + "\" for this slot");
        return int32_t(found - names.begin());
    }

    void ShowFirst(const Data::Slot &aSlot)
    {
        // Such a slot keeps the -1 from AddSlot.
        if (aSlot.IsEmpty) return;
        const int32_t slot = Find(mData.Slots, aSlot.Name);
        In("Picture", [&] { mRig->Slots[size_t(slot)].Picture = FindPicture(slot, Or(aSlot.Picture, aSlot.Name)); });
    }

    void AddAnimation(const Data::Animation &aFrom)
    {
        SkeletonRig::Animation animation;
        animation.Name = aFrom.Name;
        const auto same = [](const auto &aValue, int32_t) { return aValue; };
        AddTracks("Angles", aFrom.Angles, mData.Bones, animation.Angles, same);
        AddTracks("Positions", aFrom.Positions, mData.Bones, animation.Positions, same);
        AddTracks("Scales", aFrom.Scales, mData.Bones, animation.Scales, same);
        AddTracks("Colors", aFrom.Colors, mData.Slots, animation.Colors,
                  [](const Color &aColor, int32_t) { return Vector4(aColor); });
        AddTracks("Pictures", aFrom.Pictures, mData.Slots, animation.Pictures,
                  [this](const std::string &aName, int32_t aSlot)
                  { return aName.empty() ? -1 : FindPicture(aSlot, aName); });
        In("Order",
           [&] {
               animation.Order =
                   ToKeys(aFrom.Order, [this](const std::vector<std::string> &aSlots) { return OrderOf(aSlots); });
           });
        ForAll(aFrom.Events, "Events",
               [&](const Data::Event &aEvent)
               {
                   CheckTime(aEvent.Time);
                   std::vector<Data::Event> &events = animation.Events;
                   // Sorted in the same way as keys, which LastOf relies on.
                   events.insert(std::ranges::upper_bound(events, aEvent.Time, {}, &Data::Event::Time), aEvent);
               });
        // A length that isn't above 0 is replaced by the time of the last key or event.
        animation.Length = aFrom.Length > 0 ? aFrom.Length : LastOf(animation);
        mRig->Animations.push_back(std::move(animation));
    }

    /// What the file says about bones or slots, by their names.
    template <class From, class Target, class T, class F>
    static void AddTracks(const char *aField, const std::map<std::string, std::vector<From>> &aFrom,
                          const std::vector<Target> &aTargets, std::vector<SkeletonRig::Track<T>> &aTracks, F &&aChange)
    {
        const char *kind = std::is_same_v<Target, Data::Bone> ? "bone" : "slot";
        for (const auto &[name, keys] : aFrom)
            In(std::string(aField) + "." + name,
               [&]
               {
                   const int32_t target = Want(aTargets, name, kind);
                   const auto change = [&](const auto &aValue) { return aChange(aValue, target); };
                   // A name with no keys gives no track, so each track has at least one key and
                   // LastOf may ask for its last.
                   if (!keys.empty()) aTracks.push_back({target, ToKeys(keys, change)});
               });
    }

    // The slots named share out the places they hold between them, and the others stay put. Of
    // five slots, naming 3 and then 1 fills places 1 and 3, which gives 0, 3, 2, 1, 4.
    std::vector<int32_t> OrderOf(const std::vector<std::string> &aSlots) const
    {
        std::vector<int32_t> order(mRig->Slots.size()), moved;
        std::iota(order.begin(), order.end(), 0);
        for (size_t i = 0; i < aSlots.size(); ++i)
            In(Item("", i),
               [&]
               {
                   const int32_t slot = Want(mData.Slots, aSlots[i], "slot");
                   // A slot named twice would take two places and push another out of the order.
                   if (std::ranges::count(moved, slot)) throw JsonError("stands there twice");
                   moved.push_back(slot);
               });
        std::vector<int32_t> places = moved;
        std::ranges::sort(places);
        for (size_t i = 0; i < moved.size(); ++i) order[size_t(places[i])] = moved[i];
        return order;
    }

    // All lists are sorted by time, so their last entries are enough. With no keys or events the
    // result is 0.
    static float LastOf(const SkeletonRig::Animation &aAnimation)
    {
        float last = aAnimation.Events.empty() ? 0 : aAnimation.Events.back().Time;
        if (!aAnimation.Order.empty()) last = std::max(last, aAnimation.Order.back().Time);
        const auto widen = [&](const auto &aTracks)
        {
            for (const auto &track : aTracks) last = std::max(last, track.Keys.back().Time);
        };
        widen(aAnimation.Angles);
        widen(aAnimation.Positions);
        widen(aAnimation.Scales);
        widen(aAnimation.Colors);
        widen(aAnimation.Pictures);
        return last;
    }

    const Data &mData;
    std::shared_ptr<SkeletonRig> mRig = std::make_shared<SkeletonRig>();
    std::vector<BonePlace> mPlaces; // of the bones at rest, in the figure
};
}

std::shared_ptr<const SkeletonRig> SkeletonRig::Make(const SkeletonData &aData) { return Maker(aData).Make(); }

int32_t SkeletonRig::FindBone(const std::string &aName) const { return Find(Bones, aName); }
}
