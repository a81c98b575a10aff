/*
 * Checks the rotation helpers by what they do to points rather than by their components. FromEuler
 * and ToEuler must undo each other as turns, LookAlong must bring Z onto a direction, and
 * TurnBetween must bring one direction onto another without extra twist. Poles, opposite
 * directions and vectors of length zero are included, as there the usual formulas divide by zero
 * or leave the answer open.
 */
#include "engine/core/Maths.h"

#include <glm/geometric.hpp>
#include <gtest/gtest.h>

using namespace Engine;

namespace
{
constexpr Vector3 X(1, 0, 0), Y(0, 1, 0), Z(0, 0, 1);

/// How far the two turns move a point of the unit sphere apart, at most.
float Apart(const Quaternion &aLeft, const Quaternion &aRight)
{
    // A quaternion and its negative are the same turn, so comparing components would find
    // differences where there are none.
    float most = 0;
    for (const Vector3 &axis : {X, Y, Z}) most = std::max(most, glm::distance(aLeft * axis, aRight * axis));
    return most;
}

void ExpectNear(const Vector3 &aLeft, const Vector3 &aRight, float aMost = 1e-5f)
{
    EXPECT_LT(glm::distance(aLeft, aRight), aMost)
        << aLeft.x << ", " << aLeft.y << ", " << aLeft.z << " and " << aRight.x << ", " << aRight.y << ", " << aRight.z;
}
}

TEST(Maths, TurnsLikeALeftHand)
{
    ExpectNear(FromEuler({90, 0, 0}) * Z, -Y);
    ExpectNear(FromEuler({0, 90, 0}) * Z, X);
    ExpectNear(FromEuler({0, 0, 90}) * X, Y);
    // About z first, then x, then y.
    ExpectNear(FromEuler({90, 90, 90}) * X,
               FromEuler({0, 90, 0}) * (FromEuler({90, 0, 0}) * (FromEuler({0, 0, 90}) * X)));
    // Scale comes first, then the turn, then the move: (0, 0, 1) becomes (0, 0, 5), then (5, 0,
    // 0), then (6, 2, 3).
    const Matrix place = Placement({1, 2, 3}, FromEuler({0, 90, 0}), {2, 2, 5});
    ExpectNear(Vector3(place * Vector4(0, 0, 1, 1)), {6, 2, 3});
}

TEST(Maths, AnglesComeBackFromRotations)
{
    for (const float x : {-90.0f, -89.999f, -89.9f, -60.0f, 0.0f, 0.01f, 33.0f, 89.99f, 90.0f, 120.0f, 180.0f, 270.0f})
        for (float y = -180; y <= 360; y += 22.5f)
            for (float z = -180; z <= 360; z += 22.5f)
            {
                const Quaternion turn = FromEuler({x, y, z});
                const Vector3 angles = ToEuler(turn);
                ASSERT_LT(Apart(turn, FromEuler(angles)), 2e-5f) << x << ", " << y << ", " << z;
                for (int i = 0; i < 3; ++i) ASSERT_TRUE(angles[i] >= 0 && angles[i] < 360) << angles[i];
                // Beyond 60 degrees x itself isn't compared, as other angles can describe the same
                // turn: 120 equals 60 with y and z half a turn further. The remainder lets -60
                // match 300.
                ASSERT_TRUE(std::abs(x) > 60 || std::abs(std::remainder(angles.x - x, 360.0f)) < 1e-4f) << angles.x;
            }
    for (const float quarter : {0.0f, 90.0f, 180.0f, 270.0f})
    {
        EXPECT_EQ(ToEuler(FromEuler({0, quarter, 0})), Vector3(0, quarter, 0));
        EXPECT_EQ(ToEuler(FromEuler({0, 0, quarter})), Vector3(0, 0, quarter));
    }
    EXPECT_EQ(ToEuler(FromEuler({90, 0, 0})), Vector3(90, 0, 0));
    EXPECT_EQ(ToEuler(FromEuler({-90, 0, 0})), Vector3(270, 0, 0));
    EXPECT_EQ(ToEuler({0, 0, 0, 0}), Vector3(0));
}

TEST(Maths, LooksAlongAnyDirection)
{
    const Vector3 directions[] = {X, -X, Y, -Y, Z, -Z, {1, 2, 3}, {1e-4f, 1, 0}, {0, -5, 1e-7f}, {-100, 20, 3}};
    // Some of these run along the direction itself, and one is zero, so LookAlong has to find an
    // up of its own.
    for (const Vector3 &up : {Y, X, Z, -Y, Vector3(0, 0.01f, 0), Vector3(0)})
        for (const Vector3 &forward : directions)
        {
            const Quaternion turn = LookAlong(forward, up);
            EXPECT_NEAR(glm::length(turn), 1, 1e-5f);
            ExpectNear(turn * Z, glm::normalize(forward));
            EXPECT_GE(glm::dot(turn * Y, up), -1e-5f); // never upside down
        }
    EXPECT_LT(Apart(LookAlong(X), FromEuler({0, 90, 0})), 1e-6f);
    ExpectNear(LookAlong(-Y) * X, X);
    ExpectNear(LookAlong(Y) * X, X);
    EXPECT_EQ(LookAlong(Vector3(0)), Quaternion(1, 0, 0, 0));
}

TEST(Maths, TurnsTheShortestWay)
{
    // The fourth from the end and the one before last are almost, but not quite, opposite.
    const Vector3 directions[] = {X, -X, Y, -Y, Z, -Z, {1, 2, 3}, {-1, -2, -3}, {-1, -2, -3.001f}, {3, 0, 0.001f}};
    for (const Vector3 &from : directions)
        for (const Vector3 &to : directions)
        {
            const Quaternion turn = TurnBetween(from, to);
            ExpectNear(turn * glm::normalize(from), glm::normalize(to), 2e-4f);
            // With w the cosine of half the angle, 2w² - 1 is the cosine of the whole: from X to
            // Y, w² is 0.5 and both sides are 0. A turn with additional spin about the target
            // would pass the check above but not this one.
            EXPECT_NEAR(2 * std::abs(turn.w) * std::abs(turn.w) - 1, glm::dot(glm::normalize(from), glm::normalize(to)),
                        1e-5f);
        }
    ExpectNear(TurnBetween(X, -X) * Z, Z); // what lies flat before the camera stays so
    EXPECT_EQ(TurnBetween(X, Vector3(0)), Quaternion(1, 0, 0, 0));
}
