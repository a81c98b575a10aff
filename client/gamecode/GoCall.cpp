/*
 * Describes the component to the engine, with its mask property and its Recycle, and hands its own
 * scene object on to `Extension::Recycle` unless that is ending.
 */
#include "client/gamecode/GoCall.h"

#include "client/gamecode/Extension.h"
#include "engine/core/Describe.h"

namespace Quillmark::Pool
{
static const auto description = Engine::Describe<GoCall, Engine::Component>("Quillmark.Pool.GoCall")
                                    .Property<&GoCall::HasMask, &GoCall::SetHasMask>()
                                    .Members<&GoCall::Recycle>();

void GoCall::Recycle(const Engine::Value &aState)
{
    if (!Owner().IsEnding()) Extension::Recycle(&Owner(), aState);
}
}
