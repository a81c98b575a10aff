#include "engine/render/Camera.h"

#include "engine/core/Describe.h"
#include "engine/scene/Transform.h"

#include <algorithm>

namespace Engine
{
static const auto description = Describe<Camera, Component>("Engine.Camera")
                                    .Members<&Camera::Height, &Camera::Background, &Camera::Layers, &Camera::Order>();

static std::vector<Camera *> active;

Matrix Camera::ToView(float aShape) const
{
    const Matrix place = Placement(Transform().Position(), Transform().Rotation(), Vector3(1));
    return glm::scale(Matrix(1), {2 / (Height * aShape), 2 / Height, 1}) * glm::inverse(place);
}

const std::vector<Camera *> &Camera::Active()
{
    const auto earlier = [](const Camera *aLeft, const Camera *aRight)
    { return std::pair(aLeft->Order, aLeft->InstanceId()) < std::pair(aRight->Order, aRight->InstanceId()); };
    std::sort(active.begin(), active.end(), earlier);
    return active;
}

void Camera::OnEnable() { active.push_back(this); }

void Camera::OnDisable() { std::erase(active, this); }
}
