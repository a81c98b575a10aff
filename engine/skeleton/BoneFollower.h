#pragma once

#include "engine/scene/Component.h"

namespace Engine
{
/// Keeps its object where a bone is: that of the nearest skeleton on an object above.
class BoneFollower : public Component
{
public:
    std::string Bone;

    void Follow() const;
    /// After the figures have moved.
    static void FollowAll();

    void OnEnable() override;
    void OnDisable() override;
};
}
