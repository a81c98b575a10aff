#pragma once

#include "engine/core/Delegate.h"

#include <cstdint>

namespace Engine
{
/// What happens in a frame, in this order. Rooms above hang their own work in.
enum class EPhase : uint8_t
{
    PHYSICS, // after each physics step's hooks
    INPUT,   // reads devices, raises input events

    ANIMATION, // after frame hooks and routines: clips move fields
    FIGURES,   // move by their bones
    SPRITES,   // show their next picture

    LISTS,   // tell how far they are, once late hooks have moved all of them
    CAMERAS, // after late hooks, since these move what cameras follow
    SOUND,
    MOVIES,    // go by their sound
    FOLLOWERS, // go by where cameras are, and by what late hooks have changed
    LAYOUT,    // rects, then meshes
    PARTICLES,

    BEFORE_DRAW, // canvases tell that they are about to draw
    PROBES,      // look round for what mirrors
    DRAW,
    DRAWN, // the picture is there
    COUNT,
};

class Frame
{
public:
    /// One whole frame, the given seconds after the last one.
    static void Run(double aSeconds);

    /// Within a phase, what was hung in first comes first. What rooms hang in before the program begins comes in any
    /// order: where that matters, they need phases of their own.
    static void On(EPhase aPhase, const Delegate<void()> &aWork);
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
