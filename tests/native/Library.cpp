/*
 * Calls an entry that exists, then checks that the error for a missing entry or library names it.
 */
#include "native/Native.h"

#include "engine/core/Library.h"

#include <gtest/gtest.h>

TEST(Library, FindsEntriesAndSaysWhichIsMissing)
{
    const Engine::Entry<decltype(InitCLog)> init{"native", "InitCLog"};
    init(nullptr, 0);

    const auto reason = [](const char *aLibrary)
    {
        try
        {
            // Construction and call both stand inside the try, so it doesn't matter which of them
            // throws.
            Engine::Entry<void()>{aLibrary, "NoSuchEntry"}();
        }
        catch (const Engine::MissingEntry &error)
        {
            return std::string(error.what());
        }
        return std::string("none");
    };
    EXPECT_NE(reason("native").find("NoSuchEntry"), std::string::npos) << reason("native");
    EXPECT_NE(reason("no-such-library").find("no-such-library"), std::string::npos) << reason("no-such-library");
}
