#include "engine/core/Console.h"

#include "support/Console.h"

#include <gtest/gtest.h>

using namespace Engine;

TEST(Console, GuardLogsWhatEscapesAndGoesOn)
{
    ExpectedLine line("a hook: no such thing");
    EXPECT_FALSE(Guard("a hook", [] { throw std::runtime_error("no such thing"); }));
    EXPECT_TRUE(Guard("a hook", [] {}));
}
