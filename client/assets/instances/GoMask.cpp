/*
 * Describes the pool mark with its fields and hooks.
 */
#include "client/assets/instances/GoMask.h"

#include "engine/core/Describe.h"

namespace Quillmark::Pool
{
// The cast picks the OnCreate that takes a state, as Component has another of that name.
static const auto description =
    Engine::Describe<GoMask, Engine::Component>("Quillmark.Pool.GoMask")
        .Members<&GoMask::IsInPool, &GoMask::Key,
                 static_cast<void (GoMask::*)(const Engine::Value &)>(&GoMask::OnCreate), &GoMask::OnRecycle>();
}
