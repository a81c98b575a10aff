/*
 * Checks how places, sizes and angles pass from parents to children, for plain transforms and for
 * rects. Place and PlaceRect build small trees; the tests then change a link and compare the
 * values below it with sums done by hand. Rects keep anchors, pivot, anchored position and size
 * delta, and derive offsets and size from these and the parent's size. Events are read through
 * Heard, which hands out the lines since its last call, so a bare call clears what the setup has
 * written.
 */
#include "Recorder.h"

#include "engine/scene/Follower.h"
#include "engine/scene/RectTransform.h"

#include <limits>
#include <ostream>

using namespace Engine;

namespace glm
{
// These stand in glm so that GoogleTest finds them by the type of the argument; elsewhere a
// failure would show the vectors as raw bytes.
void PrintTo(const vec2 &aVector, std::ostream *aOut) { *aOut << "(" << aVector.x << ", " << aVector.y << ")"; }
void PrintTo(const vec3 &aVector, std::ostream *aOut)
{
    *aOut << "(" << aVector.x << ", " << aVector.y << ", " << aVector.z << ")";
}
}

namespace
{
using Transforms = SceneTest;
using Rects = SceneTest;

#define EXPECT_SAME(aLeft, aRight) EXPECT_PRED2((IsNear<std::decay_t<decltype(aLeft)>>), aLeft, aRight)
template <class V>
bool IsNear(const V &aLeft, const V &aRight)
{
    return glm::distance(aLeft, aRight) < 1e-4f;
}

Transform &Place(const std::string &aName, Transform *aParent = nullptr)
{
    return SceneObject::Make(aName, aParent)->Transform();
}

RectTransform &PlaceRect(Transform *aParent, Vector2 aAnchorMin, Vector2 aAnchorMax, Vector2 aPosition, Vector2 aSize)
{
    RectTransform &rect = SceneObject::Make("Rect", aParent)->MakeRect();
    rect.SetAnchorMin(aAnchorMin);
    rect.SetAnchorMax(aAnchorMax);
    rect.SetAnchoredPosition(aPosition);
    rect.SetSizeDelta(aSize);
    return rect;
}
}

TEST_F(Transforms, PlacesAddUpFromParentToChild)
{
    // The ship looks to the east, at twice the size; the mast stands 3 before its middle.
    Transform &ship = Place("Ship"), &mast = Place("Mast", &ship);
    ship.SetPosition({10, 0, 0});
    ship.SetAngles({0, 90, 0});
    ship.SetLocalScale({2, 2, 2});
    mast.SetLocalPosition({0, 0, 3});
    // The 3 along the ship's axis becomes 6 at scale 2, and the turn of 90 points it along x: 10 +
    // 6 = 16.
    EXPECT_SAME(mast.Position(), Vector3(16, 0, 0));
    EXPECT_SAME(mast.Forward(), Vector3(1, 0, 0));
    EXPECT_SAME(mast.Scale(), Vector3(2, 2, 2));
    EXPECT_SAME(mast.PointFromWorld({16, 4, 0}), Vector3(0, 2, 0));

    const uint32_t version = mast.Version();
    EXPECT_EQ(mast.Version(), version);
    // Move goes along the ship's own axes and isn't scaled, so 5 forward takes it from x 10 to 15.
    // The mast's version must change although nothing was set on the mast itself.
    ship.Move({0, 0, 5});
    EXPECT_NE(mast.Version(), version);
    EXPECT_SAME(mast.Position(), Vector3(21, 0, 0));

    mast.SetPosition({15, 2, 0});
    EXPECT_SAME(mast.LocalPosition(), Vector3(0, 1, 0));
    mast.LookAt({15, 2, 7});
    EXPECT_SAME(mast.Angles(), Vector3(0, 0, 0));
    EXPECT_SAME(mast.LocalAngles(), Vector3(0, 270, 0));
}

TEST_F(Transforms, AnotherParentKeepsTheWorldPlaceOrTheLocalOne)
{
    Transform &ship = Place("Ship"), &crate = Place("Crate");
    ship.SetPosition({0, 0, 10});
    ship.SetAngles({0, 180, 0});
    ship.SetLocalScale({2, 2, 2});
    crate.SetPosition({4, 0, 10});
    crate.SetAngles({30, 0, 0});
    crate.SetParent(&ship);
    EXPECT_SAME(crate.Position(), Vector3(4, 0, 10));
    EXPECT_SAME(crate.Angles(), Vector3(30, 0, 0));
    // The crate is 4 along x from the ship in the world; the turn of 180 makes this -4 for the
    // ship, and the scale halves it to -2.
    EXPECT_SAME(crate.LocalPosition(), Vector3(-2, 0, 0));
    EXPECT_SAME(crate.LocalScale(), Vector3(0.5f, 0.5f, 0.5f));

    crate.SetParent(nullptr, false);
    EXPECT_SAME(crate.Position(), Vector3(-2, 0, 0));

    ship.SetLocalScale({0, 0, 0}); // such as a window that is about to open
    // A scale of 0 can't be divided out, so the world place can't be kept: the local position
    // stays as it was here, and becomes 0 when a world position is set.
    crate.SetParent(&ship);
    EXPECT_SAME(crate.LocalPosition(), Vector3(-2, 0, 0));
    crate.SetPosition({1, 1, 1});
    EXPECT_SAME(crate.LocalPosition(), Vector3(0, 0, 0));

    EXPECT_THROW(ship.SetParent(&crate), std::invalid_argument);
    EXPECT_THROW(ship.SetParent(&ship), std::invalid_argument);
    SceneObject *pattern = SceneObject::MakeTemplate("Pattern");
    EXPECT_THROW(pattern->Transform().SetParent(&ship), std::invalid_argument);
    DestroyNow(pattern);
}

TEST_F(Transforms, ChildrenHaveAnOrderAndAreFoundByPath)
{
    SceneObject *ship = Make("Ship");
    Transform &hold = Place("Deck", &ship->Transform()), &deck = Place("Deck", &ship->Transform());
    Transform &mast = Place("Mast", &deck);
    mast.Owner().SetActive(false);
    EXPECT_EQ(ship->Transform().Find("Deck"), &hold);
    // The first Deck has no Mast, so the search goes on to the second of that name. An inactive
    // object is found here, unlike by SceneObject::Find.
    EXPECT_EQ(ship->Transform().Find("Deck/Mast"), &mast);
    EXPECT_EQ(ship->Transform().Find(""), &ship->Transform());
    EXPECT_EQ(ship->Transform().Find("Mast"), nullptr);
    EXPECT_EQ(SceneObject::Find("Ship/Deck"), &hold.Owner());
    EXPECT_EQ(SceneObject::Find("Deck"), &hold.Owner());
    EXPECT_EQ(SceneObject::Find("Ship/Deck/Mast"), nullptr) << "it is not active";

    Heard();
    // Indexes outside the list are moved to its ends: -5 becomes 0, and the 9 below becomes 1.
    deck.SetSiblingIndex(-5);
    EXPECT_EQ(Heard(), Lines{"OnChildrenChanged Ship"});
    EXPECT_EQ(ship->Transform().Child(0), &deck);
    deck.SetSiblingIndex(9);
    EXPECT_EQ(deck.SiblingIndex(), 1);
    EXPECT_EQ(ship->Transform().Child(2), nullptr);
    DestroyNow(&hold.Owner());
    EXPECT_EQ(ship->Transform().ChildCount(), 1);
}

TEST_F(Transforms, TellEachFollowerWhatHasMoved)
{
    static Follower fog, sounds;
    Transform &fleet = Place("Fleet"), &ship = Place("Ship", &fleet), &buoy = Place("Buoy");
    const auto moved = [](Follower &aFollower)
    {
        Lines names;
        // Taking empties this follower's list and no other's; a Ref whose transform is gone is
        // skipped.
        for (const Ref<Transform> &transform : aFollower.TakeMoved())
            if (transform) names.push_back(transform->Name() + " " + std::to_string(int(transform->Position().x)));
        return names;
    };
    fog.Follow(ship);
    sounds.Follow(ship);
    sounds.Follow(buoy);
    EXPECT_EQ(moved(fog), (Lines{"Ship 0"}));
    fleet.Move({1, 0, 0});
    EXPECT_EQ(moved(fog), (Lines{"Ship 1"}));
    EXPECT_EQ(moved(sounds), (Lines{"Ship 1", "Buoy 0"}));
    EXPECT_EQ(moved(sounds), Lines());

    fleet.Move({1, 0, 0});
    // Replacing the transform while it waits in both lists must neither lose nor double it. sounds
    // isn't asked until after the next move and still gets one line, with the latest place.
    ship.Owner().MakeRect();
    EXPECT_EQ(moved(fog), (Lines{"Ship 2"}));
    fleet.Move({1, 0, 0});
    EXPECT_EQ(moved(fog), (Lines{"Ship 3"}));
    EXPECT_EQ(moved(sounds), (Lines{"Ship 3"}));
    fleet.Move({1, 0, 0});
    DestroyNow(&fleet.Owner());
    EXPECT_EQ(moved(fog), Lines());
}

TEST_F(Rects, FollowTheirParents)
{
    RectTransform &screen = PlaceRect(nullptr, {0, 0}, {0, 0}, {400, 300}, {800, 600});
    RectTransform &bar = PlaceRect(&screen, {0, 1}, {1, 1}, {0, -20}, {-100, 40}); // along the top, 50 from each side
    RectTransform &button = PlaceRect(&bar, {1, 0.5f}, {1, 0.5f}, {-30, 0}, {60, 20}); // at its right end
    EXPECT_EQ(bar.Size(), Vector2(700, 40));
    EXPECT_EQ(bar.Rect().Position, Vector2(-350, -20));
    // The bar is 800 - 100 = 700 wide, so its right end lies 350 from its middle, and the button
    // 30 before that: 320. In the world this is 400 + 320 = 720.
    EXPECT_EQ(button.LocalPosition(), Vector3(320, 0, 0));
    EXPECT_EQ(button.Position(), Vector3(720, 580, 0));
    EXPECT_EQ(button.Corners(), (std::vector<Vector3>{{690, 570, 0}, {690, 590, 0}, {750, 590, 0}, {750, 570, 0}}));

    screen.SetSizeDelta({400, 600});
    EXPECT_EQ(bar.Size(), Vector2(300, 40));
    EXPECT_EQ(button.Position(), Vector3(520, 580, 0));
    screen.SetPivot({0, 0}); // its origin moves to the lower left, and the rest with it
    // The screen now reaches from (400, 300) to (800, 900), so the bar's middle is at x 600 and
    // the button at 600 + 150 - 30 = 720, 20 below the top: 880.
    EXPECT_EQ(button.Position(), Vector3(720, 880, 0));
    EXPECT_EQ(bar.Size(), Vector2(300, 40));
}

TEST_F(Rects, FindTheirPlacesAgainAfterTheirParentsSizeWasNoNumber)
{
    RectTransform &parent = PlaceRect(nullptr, {0, 0}, {0, 0}, {0, 0}, {400, 300});
    RectTransform &child = PlaceRect(&parent, {0, 0}, {1, 0}, {0, 0}, {0, 50});
    for (const float size : {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity()})
    {
        parent.SetSizeDelta(Vector2(size));
        EXPECT_EQ(parent.Size(), Vector2(0));
        // Sets the size while the parent's counts as 0. Were NaN or infinity taken into the
        // child's size delta, it would remain there after the parent has a proper size again, and
        // 400 plus that delta would be no usable width.
        child.SetSize({0, 50});
        parent.SetSizeDelta({400, 300});
        EXPECT_EQ(child.Size(), Vector2(400, 50));
    }
}

TEST_F(Rects, StoreSomeValuesAndDeriveTheOthers)
{
    RectTransform &screen = PlaceRect(nullptr, {0, 0}, {0, 0}, {0, 0}, {100, 200});
    RectTransform &rect = PlaceRect(&screen, {0, 0}, {1, 1}, {5, 10}, {-20, -40});
    rect.SetPivot({0, 0.5f});
    // An offset is the position minus or plus the share of the size delta on that side of the
    // pivot: 10 + 40 * 0.5 = 30 below, 10 - 40 * 0.5 = -10 above.
    EXPECT_EQ(rect.OffsetMin(), Vector2(5, 30));
    EXPECT_EQ(rect.OffsetMax(), Vector2(-15, -10));

    rect.SetOffsetMin({10, 20});
    EXPECT_EQ(rect.OffsetMax(), Vector2(-15, -10));
    // Moving one corner keeps the other, so the delta is max minus min: -15 - 10 = -25 and -10 -
    // 20 = -30.
    EXPECT_EQ(rect.SizeDelta(), Vector2(-25, -30));
    EXPECT_EQ(rect.AnchoredPosition(), Vector2(10, 5));
    rect.SetOffsetMax({0, 0});
    EXPECT_EQ(rect.OffsetMin(), Vector2(10, 20));
    EXPECT_EQ(rect.Size(), Vector2(90, 180));

    const Vector2 position = rect.AnchoredPosition(), size = rect.SizeDelta();
    rect.SetAnchorMin({0.5f, 0.5f});
    EXPECT_EQ(rect.AnchoredPosition(), position);
    EXPECT_EQ(rect.SizeDelta(), size);
    rect.SetSize({30, 30});
    // The anchors now span half the screen, 50 x 100, and the delta is what leads from there to 30
    // x 30.
    EXPECT_EQ(rect.SizeDelta(), Vector2(-20, -70));

    const Vector3 place = rect.LocalPosition();
    rect.SetLocalPosition(place + Vector3(1, 2, 3));
    EXPECT_EQ(rect.AnchoredPosition(), position + Vector2(1, 2));
    EXPECT_EQ(rect.AnchoredPosition3D(), Vector3(position + Vector2(1, 2), 3));
    rect.SetAnchoredPosition3D({position, 7});
    EXPECT_EQ(rect.LocalPosition(), Vector3(place.x, place.y, 7));

    rect.Inset(EEdge::TOP, 8, 20);
    EXPECT_EQ(rect.AnchorMin().y, 1);
    EXPECT_EQ(rect.OffsetMax().y, -8);
    EXPECT_EQ(rect.Size().y, 20);
    rect.Inset(EEdge::LEFT, 4, 50);
    EXPECT_EQ(rect.OffsetMin().x, 4);

    const Vector3 world = rect.Position();
    RectTransform &other = PlaceRect(nullptr, {0, 0}, {0, 0}, {33, 44}, {10, 10});
    rect.SetParent(&other);
    EXPECT_SAME(rect.Position(), world);
    const Vector2 anchored = rect.AnchoredPosition();
    rect.SetParent(&screen, false);
    EXPECT_EQ(rect.AnchoredPosition(), anchored);
}

TEST_F(Rects, TellWhoseSizeChanged)
{
    SceneObject *page = Make("Page"), *wide = Make("Wide", page), *fixed = Make("Fixed", page);
    page->MakeRect();
    wide->MakeRect().SetAnchorMin({0, 0});
    fixed->Add<RectTransform>();
    Heard();
    page->MakeRect().SetSizeDelta({500, 100});
    // Wide's anchors lie apart, so its size depends on the page's; those of Fixed lie together, so
    // it hears nothing.
    EXPECT_EQ(Heard(), (Lines{"OnResized Page", "OnResized Wide"}));
    page->MakeRect().SetAnchoredPosition({5, 5});
    EXPECT_EQ(Heard(), Lines());
}

TEST_F(Rects, TakeThePlaceOfAPlainTransform)
{
    SceneObject *page = Make("Page"), *other = Make("Other");
    Transform &box = Place("Box", &page->Transform()), &ball = Place("Ball", &box);
    box.SetLocalPosition({3, 4, 5});
    ball.SetLocalPosition({1, 0, 0});
    EXPECT_EQ(ball.Position(), Vector3(4, 4, 5));
    // What others hold of the old transform, be it a Ref, the instance id, the parent's list of
    // children or a waiting call, must lead to the rect afterwards.
    const Ref<Transform> held = &box;
    const int32_t number = box.InstanceId();
    int calls = 0;
    box.CallLater([&] { ++calls; }, 0);

    RectTransform &rect = box.Owner().MakeRect();
    EXPECT_EQ(held.Get(), &rect);
    EXPECT_EQ(rect.InstanceId(), number);
    EXPECT_EQ(rect.AnchoredPosition(), Vector2(3, 4));
    rect.SetAnchoredPosition({4, 4});
    EXPECT_EQ(ball.Position(), Vector3(5, 4, 5));
    EXPECT_EQ(page->Transform().Children(), std::vector<Transform *>{&rect});
    EXPECT_EQ(&rect.Owner().MakeRect(), &rect);
    Frame::Run(0);
    EXPECT_EQ(calls, 1);
    rect.SetParent(&other->Transform());
    EXPECT_EQ(ball.Position(), Vector3(5, 4, 5));
    DestroyNow(&rect.Owner());
    EXPECT_FALSE(held);
}
