#pragma once

#include "engine/render/Picture.h"

#include <filesystem>
#include <string>

/// A film made by FFmpeg's own encoders. Each picture tells its number by its left three quarters, and has red above
/// blue in the last one. The sound is a beep at each full second.
struct Film
{
    int32_t Width = 64, Height = 48;
    double Seconds = 1;
    /// That its sound lasts longer than its pictures.
    double Rest = 0;
    /// Pictures a second.
    int32_t Rate = 25;
    /// None without a name.
    std::string Pictures = "mpeg4", Sound = "aac";
    int32_t SoundRate = 44'100;
    /// Waves and grain in place of all that, which are as hard to decode as what cameras see.
    bool IsBusy = false;

    static constexpr double BEEP = 0.1; // seconds

    /// Its ending says what kind of file it becomes.
    void Write(const std::filesystem::path &aFile) const;

    /// What the picture tells that is seen between these corners. -1 if there is none.
    static int32_t NumberAt(const Engine::Picture &aScreen, glm::ivec2 aFrom, glm::ivec2 aTo);
};
