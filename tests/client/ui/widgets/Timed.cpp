/*
 * Runs a timer that shows and ends after set times, and an animation that swaps sprites by
 * counting frames, and writes down as text what happens in each frame. Appearing overrides the
 * timer's hooks to log them and then call a function of the test, which may switch off or destroy
 * the object. Hear and the lambda watch set their object up while it is off and then switch it on,
 * because both components begin to count at that moment.
 */
#include "client/ui/widgets/ImageAnimation.h"
#include "client/ui/widgets/UITimer.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"
#include "tests/engine/ui/Desk.h"

using namespace Engine;

namespace
{
/// Notes what it hears, and does something then.
class Appearing : public Quillmark::UI::UITimer
{
public:
    std::string Heard;
    std::function<void()> WhenShown = [] {}, WhenDone = [] {};

protected:
    void OnEnable0() override { Heard += "on "; }
    void OnDisable0() override { Heard += "off "; }
    void OnShowable() override
    {
        // The note comes before the call, since the function may destroy this object.
        Heard += "shown ";
        WhenShown();
    }
    void OnDisShowable() override
    {
        Heard += "done ";
        WhenDone();
    }
};
const auto description = Describe<Appearing, Quillmark::UI::UITimer>("Test.Appearing");

class Timed : public Desk
{
protected:
    /// What a thing hears that is switched on, frame by frame of half a second.
    std::string Hear(float aDelay, float aDuration, int aFrames, const std::function<void(Appearing &)> &aSet = {})
    {
        // The object is inactive before the timer is added, so that OnEnable0 is not heard until
        // the times are set.
        SceneObject *object = SceneObject::Make();
        object->SetActive(false);
        auto *timer = object->Add<Appearing>();
        timer->delayTime = aDelay;
        timer->duration = aDuration;
        if (aSet) aSet(*timer);
        object->SetActive(true);
        for (int i = 0; i < aFrames; ++i)
        {
            // What stands before the first bar was heard on switching on, and what follows a bar
            // belongs to that frame.
            timer->Heard += "| ";
            Frame::Run(0.5);
        }
        // The text is copied while the timer still exists, and without the "off" that its
        // destruction may add.
        const std::string heard = timer->Heard;
        DestroyNow(object);
        return heard;
    }
};
}

TEST_F(Timed, MayTakeDays)
{
    auto *timer = SceneObject::Make()->Add<Appearing>();
    // One second is left after the big step, which is 120 small ones. Near 300,000 a float has
    // steps of 1/32, so adding 1/120 to it would change nothing, and the loop would run to its
    // limit of 200.
    timer->duration = 300'001;
    Time::Step(300'000);
    // The loop still steps once after the update that ends the timer, and starting at -1 leaves
    // that step out.
    int32_t frames = -1;
    for (; timer->IsActive() && frames < 200; Time::Step(1.0 / 120), ++frames) timer->OnUpdate();
    EXPECT_NEAR(frames, 120, 5);
    DestroyNow(&timer->Owner());
}

TEST_F(Timed, AppearAndGo)
{
    // A duration of 0 means no end. In the next line, 0.6 seconds need two frames of 0.5, and
    // after that a delay and a duration of 0.1 both run out within one frame.
    EXPECT_EQ(Hear(0, 0, 3), "on shown | | | ");
    EXPECT_EQ(Hear(1, 0.6f, 5), "on | | shown | | done off | ");
    EXPECT_EQ(Hear(0.1f, 0.1f, 2), "on | shown done off | ");
    EXPECT_EQ(Hear(0, 0.7f, 4, [](Appearing &aTimer) { aTimer.disableObjWhenDurationDone = false; }),
              "on shown | | done | | ");
    // Neither a delay that is not a number nor an endless duration may set off a hook.
    EXPECT_EQ(Hear(NAN, INFINITY, 2), "on | | ");

    Time::Scale = 0;
    EXPECT_EQ(Hear(0.1f, 0, 2), "on | | ");
    EXPECT_EQ(Hear(0.1f, 0, 2, [](Appearing &aTimer) { aTimer.ignoreTimeScale = true; }), "on | shown | ");
    Time::Scale = 1;

    // Its hooks may switch it off, and on again, which begins it anew.
    const auto switchOff = [](Appearing &aTimer) { aTimer.Owner().SetActive(false); };
    EXPECT_EQ(Hear(-1, 0.1f, 2, [&](Appearing &aTimer) { aTimer.WhenShown = [&] { switchOff(aTimer); }; }),
              "on shown off | | ");
    EXPECT_EQ(Hear(0.1f, 0.1f, 2, [&](Appearing &aTimer) { aTimer.WhenShown = [&] { switchOff(aTimer); }; }),
              "on | shown off | ");
    // The first frame passes the delay of 0.4, and the second, at 1.0, passes 0.4 + 0.3. Switched
    // on again, the timer needs the whole delay once more, so it shows in the third.
    EXPECT_EQ(Hear(0.4f, 0.3f, 3,
                   [&](Appearing &aTimer)
                   {
                       aTimer.WhenDone = [&]
                       {
                           switchOff(aTimer);
                           aTimer.Owner().SetActive(true);
                       };
                   }),
              "on | shown | done off on | shown ");
    SceneObject *ending = SceneObject::Make();
    auto *timer = ending->Add<Appearing>();
    timer->duration = 0.1f;
    // The timer is destroyed inside its own hook, and the rest of its update must not touch it.
    timer->WhenDone = [&] { DestroyNow(ending); };
    Frame::Run(0.5);
}

TEST_F(Timed, FlipThroughPictures)
{
    const std::vector<Ref<Sprite>> sprites{ToSprite(Picture(1, 1, RED)), ToSprite(Picture(1, 1, GREEN)),
                                           ToSprite(Picture(1, 1, BLUE))};
    // What is seen in each frame, and whether the object is there at the end.
    const auto watch = [&](const std::string &aFields, size_t aSprites)
    {
        SceneObject *object = Add(R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "SizeDelta": [20, 20] },
            "components": [{ "type": "Engine.Image" }, { "type": "ImageAnimation", "Enabled": false)" +
                                  aFields + "}] }");
        // This reference turns empty when the animation destroys its object, which keeps the code
        // below from destroying it twice.
        const Ref<SceneObject> there = object;
        auto *animation = object->Get<ImageAnimation>();
        animation->sprites.assign(sprites.begin(), sprites.begin() + std::ptrdiff_t(aSprites));
        animation->SetEnabled(true);
        std::string seen;
        for (int i = 0; i < 8; ++i)
        {
            const Pixel pixel = Draw().At(5, 5);
            // White is the image without a sprite, and a dot stands for the background once the
            // object is gone.
            seen += pixel == RED ? 'r' : pixel == GREEN ? 'g' : pixel == BLUE ? 'b' : pixel == WHITE ? '-' : '.';
        }
        if (there) DestroyNow(object);
        return seen;
    };
    EXPECT_EQ(watch("", 3), "----rrrr"); // switching it on is the first step, and its first frame the second
    // The first frame is step 2 and shows red, step 4 green and step 6 blue. Counts below 1, as in
    // the next line, change the picture at each step.
    EXPECT_EQ(watch(R"(, "spritePerFrame": 2)", 3), "rrggbbrr");
    EXPECT_EQ(watch(R"(, "spritePerFrame": -7)", 3), "gbrgbrgb");
    EXPECT_EQ(watch(R"(, "spritePerFrame": 2, "loop": false)", 2), "rrgggggg");
    // The object goes in the same step that would bring up green, so green is never seen. Without
    // sprites there is no end to reach, and it stays.
    EXPECT_EQ(watch(R"(, "spritePerFrame": 2, "destroyOnEnd": true)", 2), "rr......");
    EXPECT_EQ(watch(R"(, "spritePerFrame": 1, "destroyOnEnd": true)", 0), "--------");

    auto *blind = SceneObject::Make()->Add<ImageAnimation>();
    blind->sprites = sprites;
    blind->spritePerFrame = 1;
    Frame::Run(0.1);
    // The list shrinks between two frames, so the place reached may lie beyond its new end. There
    // is no image to show it on either.
    blind->sprites.resize(1);
    Frame::Run(0.1);
}
