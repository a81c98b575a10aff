#pragma once

#include "engine/core/Delegate.h"

#include <cstdint>

namespace Engine
{
/// The parts of a frame, in their order. Rooms above hang their own work into those that are theirs.
enum class EPhase : uint8_t
{
    PHYSICS,   // after each physics step's hooks
    INPUT,     // reads devices, raises input events
    ANIMATION, // after frame hooks and routines
    SOUND,     // after late hooks
    LAYOUT,    // rects, then meshes
    CLIPPING,
    BEFORE_DRAW, // canvases tell that they are about to draw
    DRAW,
    COUNT,
};

class Frame
{
public:
    /// One whole frame, the given seconds after the last one.
    static void Run(double aSeconds);

    /// Within a phase, lower orders come first, and equal ones as they were hung in. Rooms that do so before the
    /// program begins give each their own, as nobody can tell which of them comes first.
    static void On(EPhase aPhase, const Delegate<void()> &aWork, int32_t aOrder = 0);
    static void Off(EPhase aPhase, const Delegate<void()> &aWork);
};

/// The program as a whole, as its surroundings see it.
class Application
{
public:
    /// Asks to end: the frame in hand is finished first. From any thread, and from signal handlers.
    static void Quit(int32_t aExitCode = 0);
    static bool IsQuitting();
    static int32_t ExitCode();

    /// These tell every component. Preferences are saved on pause.
    static void Pause(bool aPaused);
    static void Focus(bool aFocused);
    static void LowMemory();
    /// For scripts, which are told last.
    static Delegate<void()> OnLowMemory;

    /// The last call, after the last frame: components hear of the end, then everything is destroyed.
    static void End();
};
}
