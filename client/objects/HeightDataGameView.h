#pragma once

#include "engine/core/Maths.h"
#include "engine/scene/Component.h"

/// Keeps points of the world for the tools that show them.
class HeightDataGameView : public Engine::Component
{
public:
    std::vector<Engine::Vector3> mPointList;

    void InitPoint(const std::vector<Engine::Vector3> &aPointList) { mPointList = aPointList; }
};
