/*
 * Keeps the clock of the sea's waves in global shader values, so that the shader and Seconds read
 * the same state. A keyword tells whether the waves stand; one float holds the moment of the stop,
 * another the time lost to it.
 */
#include "client/world/sea/SeaPlane.h"

#include "engine/core/Describe.h"
#include "engine/render/ShaderTime.h"
#include "engine/render/ShaderValues.h"
#include "engine/scene/GameEnd.h"

using namespace Engine;

namespace Quillmark::ExRendering
{
static const auto description = Describe<SeaPlane, Component>("Quillmark.ExRendering.SeaPlane")
                                    .Members<&SeaPlane::toggle, &SeaPlane::StopSeaPlaneAnimation>()
                                    .Property<&SeaPlane::Instance>();
// The next game's sea moves.
static const bool registered = (GameEnd::On<&SeaPlane::Reset>(EGameEnd::PARTS), true);

namespace
{
const std::string STOPPED = "STOP_SEA_PLANE_ON";
const PropertyName TIME("_Time"), TEMP_TIME("_tempTime"), PAUSE_TIME("_pauseTime");

ShaderValues &Shaders() { return ShaderValues::Global; }
}

void SeaPlane::StopSeaPlaneAnimation(bool tag)
{
    const Vector4 *time = Shaders().Vectors.Find(TIME);
    const float now = time ? time->x : 0;
    const bool wasStopped = Shaders().HasKeyword(STOPPED);
    Shaders().SetKeyword(STOPPED, tag);
    if (tag)
    {
        // Time lost earlier is taken off, so the waves freeze as they look now.
        if (tempTime == 0) tempTime = now - pauseTime;
        Shaders().Floats[TEMP_TIME] = tempTime;
        pauseTime = 0;
        return;
    }
    // Stopped at 10 and resumed at 13, the waves lag by 3, which is 60 seconds: Seconds gives 200
    // before and after.
    if (tempTime != 0 && wasStopped) pauseTime = now - tempTime;
    else tempTime = 0;
    Shaders().Floats[PAUSE_TIME] = pauseTime;
}

float SeaPlane::Seconds()
{
    const bool isStopped = Shaders().HasKeyword(STOPPED);
    const float *stop = Shaders().Floats.Find(isStopped ? TEMP_TIME : PAUSE_TIME);
    const float seconds = stop ? *stop * 20 : 0;
    return isStopped ? seconds : ShaderTime() - seconds;
}

// The moment of the stop may stay in the shader values, as Seconds reads it only while the keyword
// is on.
void SeaPlane::Reset()
{
    toggle = false;
    tempTime = pauseTime = 0;
    Shaders().SetKeyword(STOPPED, false);
    Shaders().Floats.Erase(PAUSE_TIME);
}
}
