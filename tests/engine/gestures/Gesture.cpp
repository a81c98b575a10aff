/*
 * Sets STARTED twice and then RECOGNISED, and checks that the handler is called for the two
 * changes but not for the repeat.
 */
#include "engine/gestures/Gesture.h"

#include <gtest/gtest.h>

TEST(Gesture, TellsOnlyOfNewStates)
{
    std::vector<Engine::EGesture> heard;
    Engine::Gesture gesture;
    gesture.OnStateChanged = [&](Engine::Gesture &aGesture) { heard.push_back(aGesture.State()); };
    for (const auto state : {Engine::EGesture::STARTED, Engine::EGesture::STARTED, Engine::EGesture::RECOGNISED})
        gesture.SetState(state);
    EXPECT_EQ(heard, (std::vector{Engine::EGesture::STARTED, Engine::EGesture::RECOGNISED}));
}
