/*
 * Takes the planes that bound a view out of its matrix and lays them out by component, so four
 * planes can be tested at once.
 */
#include "engine/render/View.h"

namespace Engine
{
View::Planes View::Turn(const Matrix &aPlanes)
{
    const Matrix parts = glm::transpose(aPlanes);
    const auto widen = [](const Vector4 &aPart) { return ToFour(glm::abs(aPart)); };
    return {ToFour(parts[0]), ToFour(parts[1]), ToFour(parts[2]), ToFour(parts[3]),
            widen(parts[0]),  widen(parts[1]),  widen(parts[2])};
}

View::View(const Matrix &aToView)
{
    // The matrix is stored by columns, so a row is gathered from all four.
    const auto row = [&](int aRow)
    { return Vector4(aToView[0][aRow], aToView[1][aRow], aToView[2][aRow], aToView[3][aRow]); };
    const Vector4 x = row(0), y = row(1), depth = row(2), w = row(3);
    mSides = Turn({w + x, w - x, w + y, w - y});
    // There are only two ends; they are repeated to fill four places.
    mEnds = Turn({w + depth, w - depth, w + depth, w - depth});
}
}
