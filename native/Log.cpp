/*
 * Passes the library's lines on to the client's callback, if there is one and the line's level is
 * high enough.
 */
#include "native/Log.h"

#include "native/Native.h"

#include <atomic>

namespace Native
{
namespace
{
std::atomic<NativeLogCallback> callback = nullptr;
std::atomic<int32_t> leastLevel = 0;
}

void Log(ELevel aLevel, const std::string &aText)
{
    const NativeLogCallback take = callback;
    if (take && int32_t(aLevel) >= leastLevel) take(int32_t(aLevel), aText.c_str());
}
}

void InitCLog(NativeLogCallback aCallback, int32_t aLevel)
{
    // The level goes first, so that a new callback never meets the old level.
    Native::leastLevel = aLevel;
    Native::callback = aCallback;
}
