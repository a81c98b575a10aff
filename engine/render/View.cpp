#include "engine/render/View.h"

namespace Engine
{
View::View(const Matrix &aToView)
{
    const auto row = [&](int aRow)
    { return Vector4(aToView[0][aRow], aToView[1][aRow], aToView[2][aRow], aToView[3][aRow]); };
    const Vector4 x = row(0), y = row(1), depth = row(2), w = row(3);
    mPlanes = {w + x, w - x, w + y, w - y, w + depth, w - depth};
}
}
