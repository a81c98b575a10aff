#pragma once

#include "engine/core/Value.h"

/// Small help for scripts that write logs.
class CanvasTools
{
public:
    /// "GrayGroup.Refresh", for a thing of any class and the name of a method; without the latter, the class alone.
    static std::string GetFuncName(const Engine::Value &aObj, const std::string &aMethod);
    /// Has no effect.
    static void SetDirty(const Engine::Value &) {}
};
