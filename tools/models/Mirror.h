#pragma once

#include "engine/core/Maths.h"

/// In glTF z goes forward and y up, as with us, but x to the left. So all is mirrored there.
inline Engine::Vector3 Mirrored(const Engine::Vector3 &aPlace) { return {-aPlace.x, aPlace.y, aPlace.z}; }
inline Engine::Quaternion Mirrored(const Engine::Quaternion &aTurn) { return {aTurn.w, aTurn.x, -aTurn.y, -aTurn.z}; }
inline Engine::Matrix Mirrored(const Engine::Matrix &aMatrix)
{
    Engine::Matrix mirrored = aMatrix;
    for (int i = 1; i < 4; ++i)
    {
        mirrored[0][i] *= -1;
        mirrored[i][0] *= -1;
    }
    return mirrored;
}

// Out of rows of numbers.
inline Engine::Vector3 ToVector3(const double *aRow) { return {aRow[0], aRow[1], aRow[2]}; }
inline Engine::Quaternion ToQuaternion(const double *aRow)
{
    return Engine::Quaternion(float(aRow[3]), float(aRow[0]), float(aRow[1]), float(aRow[2]));
}

/// Its colours are amounts of light; ours are as a picture holds them.
float ToShade(double aLight);
