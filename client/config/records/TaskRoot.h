#pragma once

#include "engine/scene/Component.h"

namespace Quillmark::Dungeon::Config
{
/// Where one of a dungeon's tasks is.
struct TaskConfigBean
{
    int32_t ind = 0;
    float x = 0, y = 0;
};

/// The tasks of a dungeon, as its scene has them.
class TaskRoot : public Engine::Component
{
public:
    std::vector<TaskConfigBean> configs;
};
}
