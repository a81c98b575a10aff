#pragma once

#include "engine/skeleton/SkeletonGraphic.h"

namespace Quillmark::UI
{
/// Has the figure on its object begin anew each time that it appears.
class SkeletonAutoPlayer : public Engine::Component
{
public:
    void OnEnable() override;
};
}
