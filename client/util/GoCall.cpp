/*
 * Enters GoCall with the engine as a component and passes an object to be recycled on to the
 * Recycler hook.
 */
#include "client/util/GoCall.h"

#include "engine/core/Describe.h"
#include "engine/scene/SceneObject.h"

namespace Quillmark::Pool
{
static const auto description = Engine::Describe<GoCall, Engine::Component>("Quillmark.Pool.GoCall")
                                    .Property<&GoCall::HasMask, &GoCall::SetHasMask>()
                                    .Members<&GoCall::Recycle>();

// Initialized at compile time, so start-up code elsewhere may use it in any order.
constinit Hook<void(Engine::SceneObject *, const Engine::Value &)> GoCall::Recycler("GoCall.Recycler");

void GoCall::Recycle(const Engine::Value &aState)
{
    if (!Owner().IsEnding()) Recycler(&Owner(), aState);
}
}
