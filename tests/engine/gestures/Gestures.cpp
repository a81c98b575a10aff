/*
 * Plays touches to a tap, two drag and a pinch recogniser and checks the gestures they report. In
 * the random test each recogniser reports to its own Watch, which compares a gesture with the one
 * before and may then switch something off from within the callback. The second test plays fixed
 * touches and compares the states heard, written as a string.
 */
#include "engine/gestures/DragRecogniser.h"
#include "engine/gestures/GestureSystem.h"
#include "engine/gestures/PinchRecogniser.h"
#include "engine/gestures/TapRecogniser.h"
#include "tests/engine/ui/Desk.h"

#include <random>

using namespace Engine;

namespace
{
/// Holds the gestures of one recogniser against what must be true of all.
class Watch
{
public:
    explicit Watch(std::function<void()> aMeddle) : mMeddle(std::move(aMeddle)) {}

    // The new gesture is stored before anything is checked, and the meddling comes last, because
    // it can end a gesture and so lead back into this method.
    void Hear(const Gesture &aGesture)
    {
        const Gesture before = std::exchange(mLast, aGesture);
        const bool isNew = aGesture.State == EGesture::STARTED, goesOn = aGesture.State == EGesture::IN_PROGRESS;
        EXPECT_EQ(before.IsOn(), !isNew) << "each begins and ends once";
        ++Heard[aGesture.State];
        if (!isNew) ExpectSame(before);
        // Only a gesture in progress may report movement; the start and the end must carry zeros.
        EXPECT_TRUE(goesOn || Vector3(aGesture.Move, aGesture.Spread) == Vector3(0));
        mMeddle();
    }
    bool IsOn() const { return mLast.IsOn(); }

    bool IsTap = false;
    std::map<EGesture, int> Heard;

private:
    // From one report to the next the fingers must be the same in the same order, and the position
    // must change by exactly the reported Move. Taps are exempt from the latter.
    void ExpectSame(const Gesture &aBefore) const
    {
        EXPECT_EQ(aBefore.Cluster, mLast.Cluster);
        EXPECT_TRUE(std::ranges::equal(aBefore.Fingers, mLast.Fingers, {}, &Finger::Id, &Finger::Id));
        EXPECT_TRUE(IsTap || glm::distance(aBefore.Position + mLast.Move, mLast.Position) < 0.001f) << "a jump";
        // The spread is checked for two fingers only, and not on the first report after the start.
        if (aBefore.State == EGesture::STARTED || mLast.Fingers.size() != 2) return; // it starts on the way
        EXPECT_NEAR(Apart(mLast) - Apart(aBefore), mLast.Spread, 0.001f);
    }
    static float Apart(const Gesture &aGesture)
    {
        return glm::distance(aGesture.Fingers[0].Position, aGesture.Fingers[1].Position);
    }

    std::function<void()> mMeddle;
    Gesture mLast;
};

/// A desk with a page on its left half.
class Gestures : public Desk
{
protected:
    Gestures()
    {
        // Covers x from 0 to 100, so the fixed touches at 150 and 170 land beside it.
        AddImage({0, 0}, {100, 100}, {});
        Make();
    }

    // Also called again after the owner was destroyed, when the old references lead nowhere.
    void Make()
    {
        SceneObject *object = SceneObject::Make("Gestures");
        mSystem = object->Add<GestureSystem>();
        // The tests go by this order: 0 is the tap, 1 the drag with one finger, 2 the drag with
        // two, 3 the pinch.
        mRecognisers = {object->Add<TapRecogniser>(), object->Add<DragRecogniser>(), object->Add<DragRecogniser>(),
                        object->Add<PinchRecogniser>()};
        object->GetAllBelow<DragRecogniser>()[1]->FingerCount = 2;
    }

    Ref<GestureSystem> mSystem;
    std::vector<Ref<Recogniser>> mRecognisers;
};
}

TEST_F(Gestures, BeginAndEndOnceWhateverFingersDo)
{
    // A fixed seed and a plain remainder give the same numbers with every standard library, which
    // its distributions do not promise, so a failing frame can be repeated.
    std::mt19937 random(1);
    const auto below = [&](int aEnd) { return int(random() % unsigned(aEnd)); };
    const std::function<void()> deeds[] = {
        [&] { mSystem->SetEnabled(!mSystem->Enabled()); },
        [&] { mSystem->Forget(); },
        [&] { Application::Pause(below(2) == 0); },
        [&] { Input::MultiTouch = !Input::MultiTouch; },
        [&] { mRecognisers[size_t(below(4))]->IsExclusive = below(2) == 0; },
        [&]
        {
            const Ref<Recogniser> recogniser = mRecognisers[size_t(below(4))];
            recogniser->SetEnabled(!recogniser->Enabled());
        },
        [&] { mSystem->Owner().SetActive(!mSystem->Owner().Active()); },
    };
    bool isCalm = false;
    const auto meddle = [&]
    {
        if (!isCalm && below(40) == 0) deeds[below(std::size(deeds))]();
    };
    // Handlers keep the addresses of these elements, so the vector must not grow or move.
    std::vector<Watch> watches(4, Watch(meddle));
    watches[0].IsTap = true;
    const auto watch = [&]
    {
        for (size_t i = 0; i < 4; ++i) mRecognisers[i]->OnGesture.Add(Bind(&watches[i], &Watch::Hear));
    };
    watch();

    const auto switchOn = [&]
    {
        mSystem->Owner().SetActive(true);
        mSystem->SetEnabled(true);
        for (const Ref<Recogniser> &recogniser : mRecognisers) recogniser->SetEnabled(true);
    };

    std::map<int32_t, Vector2> down; // those that touch the screen, as the device knows it
    const auto moveFinger = [&](int32_t aPointer)
    {
        using enum PointerChange::EKind;
        const auto finger = down.find(aPointer);
        if (finger == down.end())
        {
            // A finger that is up goes down in one call out of four.
            if (below(4) > 0) return;
            down[aPointer] = {below(200), below(100)};
            return Input::Tell({PRESSED, aPointer, down[aPointer]});
        }
        finger->second += Vector2(below(9) - 4, below(9) - 4);
        // Of the calls for a finger that is down, about 2/3 move it, 1/4 release it and 1/12 lose
        // it.
        const auto kind = below(3) > 0 ? MOVED : below(4) > 0 ? RELEASED : LOST;
        Input::Tell({kind, aPointer, kind == LOST ? Vector2(0) : finger->second});
        if (kind != MOVED) down.erase(finger);
    };
    for (int frame = 0; frame < 20000 && !HasFailure(); ++frame)
    {
        SCOPED_TRACE(frame);
        // One to three calls a frame, for pointers from -1 to 3.
        for (int i = below(3); i >= 0; --i) moveFinger(below(5) - 1);
        Frame::Run(0.02);
        // With no finger down after the frame, no gesture may still be on.
        for (const Watch &one : watches) EXPECT_FALSE(one.IsOn() && down.empty());
        if (below(100) == 0) deeds[below(std::size(deeds))]();
        if (below(10) == 0) switchOn();
        if (below(200) > 0) continue;

        // Whatever there was, a tap is a tap afterwards; and nothing outlives those who could end it.
        for (const auto &[pointer, place] : std::exchange(down, {})) Release(place, pointer);
        // From here on handlers no longer meddle, so what is switched on next stays on for the
        // tap.
        isCalm = true;
        switchOn();
        const int taps = watches[0].Heard[EGesture::RECOGNISED];
        Click({150, 50});
        EXPECT_EQ(watches[0].Heard[EGesture::RECOGNISED], taps + 1);
        Press({150, 50});
        MoveTo({150, 80});
        // Ends the owner in the middle of a gesture, and each watch must still hear the end.
        DestroyNow(&mSystem->Owner());
        for (const Watch &one : watches) EXPECT_FALSE(one.IsOn());
        // The new recognisers have no handlers yet; the watches keep their counts.
        Make();
        watch();
        isCalm = false;
    }
    // Makes sure that the random run really exercised each recogniser.
    for (const Watch &one : watches) EXPECT_GT(one.Heard.at(EGesture::STARTED), 300);
    DestroyNow(&mSystem->Owner()); // while somebody hears of it
    // The setting is global and may have been left off by a random deed.
    Input::MultiTouch = true;
}

TEST_F(Gestures, MayGoOnWhenOthersJoin)
{
    for (const bool isExclusive : {true, false})
    {
        std::string heard;
        for (const Ref<Recogniser> &recogniser : mRecognisers)
        {
            recogniser->IsExclusive = isExclusive;
            // Handlers of the round before refer to that round's string, which no longer exists.
            recogniser->OnGesture.Clear();
        }
        mRecognisers[0]->OnGesture.Add([&](const Gesture &aTap) { heard += std::to_string(int(aTap.State)); });
        mRecognisers[1]->OnGesture.Add([&](const Gesture &aDrag) { heard += char('a' + int(aDrag.State)); });
        Press({150, 50}, 0);
        Press({170, 50}, 1);
        Release({170, 50}, 1);
        Release({150, 50}, 0);
        EXPECT_EQ(heard, isExclusive ? "15" : "14") << "more, or recognised";

        heard.clear();
        Press({150, 50}, 0);
        MoveTo({150, 60}, 0);
        Press({170, 50}, 1);
        MoveTo({150, 70}, 0);
        Release({170, 50}, 1);
        Release({150, 70}, 0);
        // The drag's states are letters counted from a. The exclusive one has a single c, as the
        // move after the second finger came down is no longer its own.
        EXPECT_EQ(heard, isExclusive ? "13bce" : "13bcce");
    }
}
