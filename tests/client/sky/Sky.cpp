#include "client/sky/Heavens.h"
#include "client/sky/SkyBody.h"
#include "client/sky/uNimbDomeData.h"
#include "client/sky/uNimbLighting.h"
#include "client/sky/uNimbPro.h"
#include "client/sky/uNimbReflectionProbeUpdater.h"
#include "client/sky/uNimbTimeline.h"
#include "client/sky/values/HashDataCollect.h"
#include "client/ui/ScriptDesk.h"

#include <cmath>

using namespace Engine;
using Names = HashDataCollect;

class Sky : public ScriptDesk
{
protected:
    template <class T>
    static T *Add()
    {
        return SceneObject::Make(std::string(ClassOf<T>().Name))->Add<T>();
    }
    static Vector4 Vector(const PropertyName &aName) { return ShaderValues::Global.Vectors[aName]; }
};

TEST_F(Sky, TurnsSunAndMoonByTheHour)
{
    auto *sun = Add<uNimbSun>();
    auto *moon = Add<uNimbMoon>();
    auto *clock = Add<uNimbTimeline>();
    for (const auto &[hour, east, up] :
         {std::tuple(6.0f, 1.0f, 0.0f), {12, 0, 1}, {18, -1, 0}, {24, 0, -1}, {-1, 0, -1}})
    {
        clock->SetTimeline(hour);
        EXPECT_TRUE(glm::distance(sun->Direction(), Vector3(east, up, 0)) < 1e-4f) << hour;
        EXPECT_NEAR(moon->Direction().y, -up, 1e-4f) << hour;
    }
    EXPECT_EQ(clock->Timeline(), 24);
    clock->SetTimeline(24);
    EXPECT_EQ(clock->Timeline(), 0);
}

TEST(Heavens, AreWhereAlmanacsHaveThem)
{
    // The sun over Greenwich at noon of the longest and of the shortest day.
    EXPECT_NEAR(Heavens(2024, 6, 20, 12, 0, 51.5f, 0).ToSun().y, std::sin(glm::radians(61.9f)), 0.003f);
    EXPECT_NEAR(Heavens(2024, 12, 21, 12, 0, 51.5f, 0).ToSun().y, std::sin(glm::radians(15.0f)), 0.003f);
    // The moon was full on 25 January 2024 at 17:54, and new on 8 April at 18:21.
    EXPECT_NEAR(Heavens(2024, 1, 25, 17.9f, 0, 0, 0).MoonAngle(), 0, 0.5f);
    EXPECT_NEAR(std::abs(Heavens(2024, 4, 8, 18.35f, 0, 0, 0).MoonAngle()), 180, 0.5f);
}

TEST(Dome, IsHalfASphereSeenFromInside)
{
    const uNimbDomeData dome;
    EXPECT_EQ(dome.vertices.size(), 359u);
    EXPECT_EQ(dome.triangles.size(), 1932u);
    EXPECT_TRUE(Same(dome.vertices[2], {0, 0.5f, 0}));
    EXPECT_LT(glm::distance(dome.vertices[0], Vector3(-0.0350f, 0.4964f, 0.0482f)), 1e-4f);
    EXPECT_LT(glm::distance(dome.UV0[1], Vector2(0.2f, 0.9239f)), 1e-4f);
    EXPECT_TRUE(std::ranges::any_of(dome.vertices,
                                    [](const Vector3 &aPoint) {
                                        return glm::distance(aPoint, {-0.0977f, 0.4893f, 0.0317f}) < 1e-4f;
                                    }));
    for (size_t i = 0; i < dome.triangles.size(); i += 3)
    {
        const auto at = [&](size_t aCorner) { return dome.vertices[size_t(dome.triangles[i + aCorner])]; };
        const Vector3 facing = glm::cross(at(1) - at(0), at(2) - at(0));
        EXPECT_LT(glm::dot(facing, at(0)), 0) << i;
    }
}
