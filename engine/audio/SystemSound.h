#pragma once

#include <dlfcn.h>

namespace Engine
{
inline void IgnoreSystemSound(const char *, int, const char *, int, const char *, ...) {}

/// Where there is no sound card, the system's library would write a page about that into the terminal.
inline void SilenceSystemSound()
{
    const auto set =
        reinterpret_cast<int (*)(decltype(&IgnoreSystemSound))>(dlsym(RTLD_DEFAULT, "snd_lib_error_set_handler"));
    if (set) set(&IgnoreSystemSound);
}
}
