/*
 * Takes from a view matrix which ways are right, up and ahead, and, with perspective, where the
 * viewer is.
 */
#include "engine/particles/Eye.h"

#include "engine/render/Camera.h"

namespace Engine
{
Eye Eye::Of(const Camera *aCamera) { return Eye(aCamera ? aCamera->ToView(1) : Matrix(1)); }

Eye::Eye(const Matrix &aToView)
{
    const auto row = [&](int aRow) { return Vector3(aToView[0][aRow], aToView[1][aRow], aToView[2][aRow]); };
    const Vector3 x = row(0), y = row(1), depth = row(3);
    Right = Unit(x);
    Up = Unit(y);
    Ahead = glm::cross(Right, Up);
    // A parallel view has 0, 0, 0 here, which could not be inverted below.
    mHasPlace = glm::dot(depth, depth) > 0;
    // Where all three are 0.
    if (mHasPlace)
        mPlace = -(glm::inverse(glm::transpose(glm::mat3(x, y, depth))) *
                   Vector3(aToView[3][0], aToView[3][1], aToView[3][3]));
}
}
