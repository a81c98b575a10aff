#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace Engine
{
/// The machine that the program runs on. What it doesn't tell is an empty text or 0; nothing here fails.
class Device
{
public:
    /// As its user knows it.
    static std::string Name();
    /// "Handheld" or "Desktop".
    static std::string Kind();
    static std::string Model();
    /// The system's name and version: "Debian GNU/Linux 12 (bookworm)".
    static std::string System();

    /// Stays the same for good, differs from machine to machine, and does not give away the machine's own number. Main
    /// thread only.
    static std::string Id();

    /// Some network is there beside the machine's own; or what is pretended. Main thread only.
    static bool HasNetwork();
    static std::optional<bool> PretendedNetwork;

    /// In MB.
    static int32_t Memory();
    static int32_t GraphicsMemory();
    /// In MHz.
    static int32_t ProcessorSpeed();

    /// Built for those who make the game, not for players.
    static bool IsDevelopment();
};
}
