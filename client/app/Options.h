#pragma once

#include "engine/core/Console.h"

#include <filesystem>
#include <optional>

/// What the client is started with.
struct Options
{
    std::filesystem::path Package;
    /// Where the client may write; it need not exist yet.
    std::filesystem::path Data;

    bool Headless = false;
    int32_t Width = 1280, Height = 720;
    /// 0: until the player leaves.
    int32_t Frames = 0;
    /// The file for the picture of a frame; none if empty.
    std::filesystem::path Picture{};
    /// The file for the sound; none if empty.
    std::filesystem::path Sound{};

    /// What the terminal shows; the log file gets everything.
    Engine::ELine LogLevel = Engine::ELine::WARNING;
};

/// Reads the command line. Throws `std::invalid_argument` that names the option at fault. None if help was asked for,
/// which is then printed.
std::optional<Options> ReadOptions(int aCount, const char *const *aArguments);
