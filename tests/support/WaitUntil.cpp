/*
 * Polls a condition about once a millisecond and gives up after two minutes. The condition is
 * asked before the first pause, so what is so already costs no wait.
 */
#include "tests/support/WaitUntil.h"

#include <chrono>
#include <gtest/gtest.h>
#include <thread>

bool WaitUntil(const std::function<bool()> &aIsSo, const std::function<void()> &aMeanwhile)
{
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::minutes(2);
    while (!aIsSo())
    {
        if (Clock::now() > end)
        {
            ADD_FAILURE() << "it never comes";
            return false;
        }
        if (aMeanwhile) aMeanwhile();
        std::this_thread::sleep_for(std::chrono::milliseconds(1)); // others have work to do
    }
    return true;
}
