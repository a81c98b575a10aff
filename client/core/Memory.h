#pragma once

#include "engine/scene/Routine.h"

namespace Quillmark::Framework
{
/// Gives memory that the app no longer uses back to the system, a frame later: what has ended by then is free. All of
/// it if compacting, else it keeps some for the next frames.
Engine::Routine CollectMemory(bool aCompacting);
}
