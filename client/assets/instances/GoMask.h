#pragma once

#include "engine/scene/Component.h"

#include <string>

namespace Quillmark::Pool
{
/// Marks a scene object that a pool keeps. Whoever runs the pool keeps the marks current.
class GoMask : public Engine::Component
{
public:
    bool IsInPool = false;
    /// The key under which the pool keeps the object.
    std::string Key;

    using Component::OnCreate;
    /// Are called when the object leaves the pool, and when it comes back.
    virtual void OnCreate(const Engine::Value & /*aState*/) {}
    virtual void OnRecycle(const Engine::Value & /*aState*/) {}
};
}
