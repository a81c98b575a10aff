/*
 * Drives the quay of the sample game by scripted input and measures how the captain, the sailors
 * and the camera answer. Both tests give a Player a list of steps that run in turn; one that
 * returns false is asked again, so a counter inside a step counts its calls. The first test taps
 * people and watches distances and looks, the second works through Hands, which remembers where
 * fingers are. Hands measures against its last Look, so a Look has to stand before each movement
 * that a check judges. The last step of both quits the game.
 */
#include "client/lua/LuaGlobalState.h"
#include "engine/render/SpriteRenderer.h"
#include "tests/client/app/Player.h"
#include "tests/client/app/SampleGame.h"

#include <set>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

/// Sailors and cat go the same ways in every run, or one of them would now and then be in the captain's.
static bool Foresee()
{
    // A fixed seed makes math.random give the same row of numbers in each run. It is set after the
    // login and right before the quay is opened, so it no longer matters how many numbers the
    // start has used up.
    LuaGlobalState::Instance().LuaEnv()->Run("math.randomseed(1)", "test");
    return true;
}

// After the first tap, the smallest distance between the captain and a sailor is kept for 301
// calls. It has to end between 0.5 and 1. The upper bound is needed because the lower one would
// prove nothing if they had never come close.
TEST_F(SampleGame, HasSailorsAndACatOnItsQuay)
{
    Transform *captain = nullptr;
    std::vector<Transform *> sailors;
    // Points from the sailor to the captain. It holds the captain's pointer by reference, as a
    // later step fills it, and must not be called before that.
    const auto wayTo = [&](const Transform *aSailor) { return captain->Position() - aSailor->Position(); };
    // Until that has happened: somebody else may stand in between.
    const auto tap = [](const std::string &aThing, float aHeight, std::function<bool()> aHasHappened) -> Player::Step
    {
        // All is copied, because the step is called long after tap has returned and its arguments
        // are gone.
        return [=, frames = 0]() mutable
        {
            // Asked before anything else, so that no further tap follows once it has happened.
            if (aHasHappened()) return true;
            const auto *camera = Player::Find("Quay/Camera")->Get<Camera>();
            // Worked out anew in each call, since people walk and a place from an earlier call
            // would miss them. The height lifts the point from where the thing stands to its body:
            // 1 for people, 0.2 for the cat.
            const Vector3 place = Player::Find("Quay/" + aThing)->Transform().Position() + Vector3(0, aHeight, 0);
            // Taps in the calls 1, 61, 121 and so on, which leaves time in between for the tap to
            // show.
            if (frames++ % 60 == 0) Player::Tap(Vector2(camera->WorldToScreen(place)));
            return false;
        };
    };
    Vector3 start;
    // Starts above both bounds, so the test also fails if no distance was ever taken.
    float nearest = 10;
    Player player({
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        &Foresee,
        Player::Click("Main/MainPage/Bottom/Quay"),
        Player::Wait(30),
        [&]
        {
            // These pointers are good only as long as the quay's objects are there. No step after
            // the click on Fleet uses them.
            captain = &Player::Find("Quay/Captain")->Transform();
            start = captain->Position();
            for (const std::string look : {"Red", "Blue", "Gold"})
                sailors.push_back(&Player::Find("Quay/Sailors/" + look + "/Sailor")->Transform());
            return true;
        },
        tap("Sailors/Gold/Sailor", 1, [&] { return captain->Position() != start; }), // he goes there
        [&, frames = 0]() mutable
        {
            for (const Transform *sailor : sailors) nearest = std::min(nearest, glm::length(wayTo(sailor)));
            return ++frames > 300;
        },
        [&] // a game pad steers him too
        {
            // Only the turn about the upright axis is taken, so he stands straight however the
            // camera is tilted. He begins with his back to the camera, which is the opposite of
            // what the stick has to bring about.
            captain->SetAngles({0, Player::Find("Quay/Camera")->Transform().Angles().y, 0}); // away from the camera
            Input::MoveStick("JoyStick LS_v", -1);
            return true;
        },
        Player::Wait(40),
        [&]
        {
            Input::MoveStick("JoyStick LS_v", 0);
            const Vector3 view = Player::Find("Quay/Camera")->Transform().Forward();
            // Both are of length 1, so below -0.5 he looks more than 120 degrees away from the
            // camera's view, that is, towards the camera.
            EXPECT_LT(glm::dot(captain->Forward(), view), -0.5f); // whether or not somebody is in his way
            return true;
        },
        tap("Captain", 1,
            [&]
            {
                // All of them have to face him in the same call, within about 18 degrees, as the
                // cosine of that is 0.95. The way is normalized because its length would count in
                // the product otherwise.
                return std::ranges::all_of(
                    sailors, [&](const Transform *aSailor)
                    { return glm::dot(aSailor->Forward(), glm::normalize(wayTo(aSailor))) > 0.95f; });
            }),
        tap("Cat", 0.2f,
            [] { return Player::Find("Quay/Cat/Figure")->Get<SpriteRenderer>()->Sprite->Name() == "meow2"; }),
        Player::Click("Main/MainPage/Bottom/Fleet"),
        Player::Wait(2),
        [] { return !Player::Find("Quay/Captain"); },
        [] { return Application::Quit(), true; },
    });
    Play(4000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
    EXPECT_GT(nearest, 0.5f) << "they walk through him";
    EXPECT_LT(nearest, 1) << "they never met";
}

namespace
{
/// Fingers on the screen of the quay, which is 128 x 72 pixels, and a look at what they do there.
class Hands
{
public:
    // From now on Watch runs in the layout phase of the frames, whatever step is due, so a jump
    // between two checks is seen as well.
    Hands() { Frame::On(EPhase::LAYOUT, mWatch); }
    // The delegate is bound to this object, and later frames would call into a dead one if it
    // stayed. Steps hold this object too, so Hands has to be declared before the Player that runs
    // them.
    ~Hands() { Frame::Off(EPhase::LAYOUT, mWatch); }

    /// In so many frames.
    Player::Step Put(int32_t aFinger, Vector2 aPlace)
    {
        // The place is stored as it is told, because Move and Lift go on from there.
        return [=, this] { return Tell(PointerChange::EKind::PRESSED, aFinger, mPlaces[aFinger] = aPlace); };
    }
    Player::Step Move(int32_t aFinger, Vector2 aWay, int32_t aFrames = 1)
    {
        return [=, this, left = aFrames]() mutable
        {
            // The way is split evenly: {40, 0} in 20 calls moves 2 pixels in each. Tell returns
            // true in any case, so the count goes down with each call. It must begin at 1 or more,
            // or it would never meet 0.
            mPlaces[aFinger] += aWay / float(aFrames);
            return Tell(PointerChange::EKind::MOVED, aFinger, mPlaces[aFinger]) && --left == 0;
        };
    }
    Player::Step Lift(int32_t aFinger)
    {
        return [=, this] { return Tell(PointerChange::EKind::RELEASED, aFinger, mPlaces[aFinger]); };
    }
    /// Runs the frames that it takes until all has come to rest, and remembers where that is.
    Player::Step Look(int32_t aFrames = 0)
    {
        // With 60, the first 60 calls only wait and the next one takes the look. The places are
        // read then, not when the list of steps is made.
        return [=, this, left = aFrames]() mutable
        {
            if (left-- > 0) return false;
            mCaptain = Captain();
            mEye = Eye();
            return true;
        };
    }

    /// Since the last look: where the captain has gone as the camera sees it now, how far the camera has turned to the
    /// right in degrees, and how much nearer it has come.
    Vector2 Walked() const
    {
        // The way is split along the camera's right and along the level direction away from it.
        // With right at (1, 0, 0) the second is (0, 0, 1), so x counts to the right and y away
        // from the viewer.
        const Vector3 way = Captain() - mCaptain, right = Eye().Rotation * Vector3(1, 0, 0);
        return {glm::dot(way, right), glm::dot(way, Vector3(-right.z, 0, right.x))};
    }
    float Turned() const { return Angle(mEye, Eye()); }
    // Above 1 it has come nearer: from 13 away to 10 makes 1.3.
    float Nearer() const { return Distance(mEye) / Distance(Eye()); }
    /// In any frame.
    float FastestTurn = 0, FastestZoom = 1;

private:
    // The captain's place belongs to it, since the distance is taken to where he stood at that
    // moment. If he walks and the camera goes along, that doesn't count as a zoom.
    struct View
    {
        Vector3 Position;
        Quaternion Rotation;
        Vector3 Captain;
    };

    static bool Tell(PointerChange::EKind aKind, int32_t aFinger, Vector2 aPlace)
    {
        Input::Tell({aKind, aFinger, aPlace});
        return true;
    }
    static Vector3 Captain() { return Player::Find("Quay/Captain")->Transform().Position(); }
    static View Eye()
    {
        const Transform &camera = Player::Find("Quay/Camera")->Transform();
        return {camera.Position(), camera.Rotation(), Captain()};
    }
    static float Angle(const View &aFrom, const View &aTo)
    {
        const Vector3 from = aFrom.Rotation * Vector3(0, 0, 1), to = aTo.Rotation * Vector3(0, 0, 1);
        // Sine and cosine of the turn, seen from above, so a tilt up or down doesn't count. From
        // (0, 0, 1) to (1, 0, 0) it is atan2(1, 0), which makes 90 degrees to the right; to the
        // left it is negative. Beyond 180 degrees it would wrap around.
        return glm::degrees(std::atan2(to.x * from.z - to.z * from.x, to.x * from.x + to.z * from.z));
    }
    static float Distance(const View &aView) { return glm::distance(aView.Position, aView.Captain); }

    void Watch()
    {
        // Frames also run before the quay is opened and after it is left, and Eye needs both the
        // captain and the camera.
        if (!Player::Find("Quay/Captain")) return;
        const View eye = Eye();
        if (mLast) FastestTurn = std::max(FastestTurn, std::abs(Angle(*mLast, eye)));
        // Only coming nearer counts: going away gives less than 1, which never beats the 1 that it
        // starts from.
        if (mLast) FastestZoom = std::max(FastestZoom, Distance(*mLast) / Distance(eye));
        mLast = eye;
    }

    std::map<int32_t, Vector2> mPlaces;
    Vector3 mCaptain{};
    View mEye{};
    std::optional<View> mLast;
    const Delegate<void()> mWatch = Bind(this, &Hands::Watch);
};
}

TEST_F(SampleGame, IsInGoodHandsOnItsQuay)
{
    // The thumb stays on the stick through the swipe and the pinch, which shows that neither
    // disturbs the steering nor is taken for part of it.
    constexpr int32_t THUMB = 0, FINGER = 1, OTHER = 2;
    const Vector2 stick(13, 13), sky(60, 58);
    Hands hands;
    const auto check = [&](const char *aWhat, std::function<bool()> aIsRight) -> Player::Step
    {
        // The step returns true even if the check fails, so that the later ones still report. It
        // keeps Hands by reference, to measure at the time of the call.
        return [=, &hands]
        {
            EXPECT_TRUE(aIsRight()) << aWhat << ": walked " << hands.Walked().x << " " << hands.Walked().y
                                    << ", turned " << hands.Turned() << ", nearer " << hands.Nearer();
            return true;
        };
    };
    // The two swipes have to agree with each other: 40 pixels turn about 67 degrees, and 20 pixels
    // back about 33, which is the same 1.7 degrees for a pixel.
    Player player({
        Player::KnowTheGame(),
        Player::SetSailAs("Ada"),
        &Foresee,
        Player::Click("Main/MainPage/Bottom/Quay"),
        Player::Wait(60),

        // The stick steers as the camera sees it.
        hands.Look(),
        hands.Put(THUMB, stick),
        hands.Move(THUMB, {8, 0}, 3),
        Player::Wait(30),
        check("he walks to the right", [&] { return hands.Walked().x > 0.4f && std::abs(hands.Walked().y) < 0.1f; }),

        // Another hand turns that meanwhile, and brings it nearer with a second finger that comes and goes.
        hands.Look(),
        hands.Put(FINGER, sky),
        hands.Move(FINGER, {40, 0}, 20),
        Player::Wait(30),
        check("a swipe turns", [&] { return std::abs(hands.Turned() - 67) < 5; }),
        check("nobody zooms", [&] { return std::abs(hands.Nearer() - 1) < 0.1f; }),
        hands.Look(),
        Player::Wait(20),
        check("he walks to the new right",
              [&] { return hands.Walked().x > 0.3f && std::abs(hands.Walked().y) < 0.2f; }),
        hands.Put(OTHER, sky),
        hands.Move(OTHER, {-20, 0}, 10),
        hands.Lift(OTHER),
        Player::Wait(40),
        check("a pinch brings it nearer", [&] { return hands.Nearer() > 1.3f; }),
        check("nobody turns", [&] { return std::abs(hands.Turned()) < 3; }),
        hands.Look(),
        hands.Move(FINGER, {-20, 0}, 10),
        Player::Wait(30),
        check("the finger that is left turns on", [&] { return std::abs(hands.Turned() + 33) < 5; }),
        hands.Lift(THUMB),
        hands.Lift(FINGER),
        hands.Look(60),
        Player::Wait(30),
        check("all is at rest", [&] { return glm::length(hands.Walked()) < 0.01f && std::abs(hands.Turned()) < 0.1f; }),

        // A finger that has been away taps nothing.
        hands.Put(FINGER, {80, 32}),
        hands.Move(FINGER, {15, 0}, 3),
        hands.Move(FINGER, {-15, 0}, 3),
        hands.Lift(FINGER),
        Player::Wait(40),
        check("nobody walks", [&] { return glm::length(hands.Walked()) < 0.01f && std::abs(hands.Turned()) < 3; }),

        // Keys steer too.
        [] { return Input::Tell(Stroke{.Key = EKey::UP}), true; },
        Player::Wait(15),
        [] { return Input::ReleaseKey(EKey::UP), true; },
        check("he walks away", [&] { return hands.Walked().y > 0.1f; }),

        // Who holds a finger on a sailor, or whoever has come between, sees his card, and nothing below it moves.
        [&, frames = 0]() mutable
        {
            const auto *camera = Player::Find("Quay/Camera")->Get<Camera>();
            const Vector3 chest = Player::Find("Quay/Sailors/Gold/Sailor")->Transform().Position() + Vector3(0, 1, 0);
            // Put only makes a step, and the second pair of parentheses runs it at once. The
            // finger goes down in the first of 60 calls and up in the 50th, and then it tries
            // again where the sailor is by then. If the card opens in between, the finger is still
            // down, so a Lift follows later.
            if (frames++ % 60 == 0) hands.Put(FINGER, Vector2(camera->WorldToScreen(chest)))();
            if (frames % 60 == 50) hands.Lift(FINGER)();
            return Player::Find("Plot/CaptainPage") != nullptr;
        },
        [crew = std::set<std::string>{"Pip Halfbarrel", "Tomas Knott", "Wil Featherstone", "Bosun Biscuit"}]
        { return crew.contains(Player::Find("Plot/CaptainPage/Panel/Ribbon/Name")->Get<Label>()->Text()); },
        hands.Lift(FINGER),
        hands.Look(60),
        hands.Put(THUMB, stick),
        hands.Move(THUMB, {8, 0}),
        hands.Put(FINGER, sky),
        hands.Move(FINGER, {40, 0}, 5),
        [] { return Input::Tell(Stroke{.Key = EKey::RIGHT}), true; },
        Player::Wait(30),
        check("nothing moves below a page",
              [&] { return glm::length(hands.Walked()) < 0.01f && std::abs(hands.Turned()) < 0.1f; }),
        [] { return Input::ReleaseKey(EKey::RIGHT), true; },
        hands.Lift(THUMB),
        hands.Lift(FINGER),
        Player::Wait(2),
        [] { return Application::Quit(), true; },
    });
    Play(4000);
    EXPECT_TRUE(player.IsDone()) << player.Next();
    // In degrees from one frame to the next: a turn of 67 has to be spread over nine frames at
    // least.
    EXPECT_LT(hands.FastestTurn, 8) << "it jumps";
    // Two frames at this rate make only 1.21, so the pinch to more than 1.3 needs three or more.
    EXPECT_LT(hands.FastestZoom, 1.1f) << "it jumps";
}
