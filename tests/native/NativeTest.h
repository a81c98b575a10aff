#pragma once

#include "native/Native.h"

#include "engine/core/Console.h"
#include "engine/core/Library.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"

#include <gtest/gtest.h>

/// An entry of the native library, as a member that is called like the function itself.
#define NATIVE(name)                                                                                                   \
    const Engine::Entry<decltype(::name)> name { "native", #name }

/// The library's warnings come to the console, where `ExpectedLine` hears them.
class NativeTest : public testing::Test
{
protected:
    NativeTest()
    {
        NATIVE(InitCLog);
        InitCLog([](int32_t, const char *aText) { Engine::Console::Warn(aText); }, 2);
    }
};
