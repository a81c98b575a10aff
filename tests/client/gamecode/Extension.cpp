#include "client/gamecode/Extension.h"

#include "client/assets/instances/GoMask.h"
#include "client/gamecode/RunCoroutine.h"
#include "client/gamecode/Vec.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "tests/support/Console.h"

#include <gtest/gtest.h>

using namespace Engine;
using Quillmark::Pool::GoMask;

namespace
{
struct Extensions : testing::Test
{
    void TearDown() override { Scene::Load("", {}); }
};

Routine CountFrames(int &aCount)
{
    for (;; ++aCount) co_await NextFrame();
}
}

TEST_F(Extensions, OfColours)
{
    EXPECT_EQ(Extension::ToColor("#FF8000"), (Color{1, 128 / 255.0f, 0}));
    EXPECT_EQ(Extension::ToColor("f80"), (Color{1, 136 / 255.0f, 0}));
    for (const char *none : {"FF8000CC", "", "红", "红色"}) EXPECT_EQ(Extension::ToColor(none), (Color{0, 0, 0}));
    EXPECT_THROW(Extension::ToColor("#ff80g0"), std::invalid_argument);
    EXPECT_THROW(Extension::ToColor("-12"), std::invalid_argument);
    EXPECT_EQ(Extension::ToHex({1, 0.5f, 0}), "FF8000");
    EXPECT_EQ(Extension::ToHex({0.94f, 0.94f, 0.94f}), "F0F0F0");
    EXPECT_EQ(Extension::ToHex({-1, 7, NAN}).substr(0, 4), "00FF");
}

TEST_F(Extensions, OfTextsListsAndVectors)
{
    EXPECT_EQ(Extension::ToUpperWords("hello world-wide", ' '), "Hello World-wide");
    EXPECT_EQ(Extension::JoinToString(std::vector{1, 2, 3}, ", "), "1, 2, 3");
    EXPECT_EQ(Extension::JoinToString(std::vector<std::string>{"a"}, "|"), "a");
    EXPECT_EQ(Extension::JoinToString(std::vector<float>{}, "|"), "");
    EXPECT_TRUE(Extension::IsZero({1e-6f, 0, 0}));
    EXPECT_FALSE(Extension::IsZero({1e-3f, 0, 0}));
    using namespace Quillmark::MathCommon;
    EXPECT_EQ(VectorExtension::ToVec3({1, 2, 0.1f}), (Vec3{1, 2, double(0.1f)}));
    EXPECT_EQ((Vec3{1.5, -2, 0}.ToString()), "1.5,-2,0");
    EXPECT_EQ((Vec3{-0.0, 1, NAN}), (Vec3{0, 1, NAN}));
    EXPECT_EQ((Vec3{-0.0, 1, 2}.GetHashCode()), 1731198976);
}

TEST_F(Extensions, OfRecycledObjects)
{
    const Ref<SceneObject> ship = SceneObject::Make(), boat = SceneObject::Make();
    EXPECT_FALSE(Extension::GetRecycled(ship));
    Extension::SetRecycled(ship, true);
    EXPECT_TRUE(Extension::GetRecycled(ship));
    Extension::CleanRecycled(ship);
    EXPECT_FALSE(Extension::GetRecycled(ship));

    SceneObject *recycled = nullptr;
    Extension::SceneObjectRecycler = [&](SceneObject *aObject, const Value &) { recycled = aObject; };
    Extension::Recycle(ship);
    EXPECT_EQ(recycled, ship.Get());
    Extension::SceneObjectRecycler = nullptr;
    {
        const ExpectedLine line("确认物体是否使用AssetManager方法创建"); // it was made of no template
        Extension::Recycle(boat);
    }
    Frame::Run(0.1);
    EXPECT_TRUE(ship);
    EXPECT_FALSE(boat);
    EXPECT_TRUE(Extension::GetRecycled(boat));
    Extension::SetRecycled(boat, false);
    Extension::Recycle(boat);
}

TEST_F(Extensions, OfComponentsAbove)
{
    SceneObject *ship = SceneObject::Make(), *deck = SceneObject::Make("Deck", &ship->Transform());
    auto *above = ship->Add<GoMask>(), *own = deck->Add<GoMask>();
    EXPECT_EQ(Extension::GetComponentInParent<GoMask>(*own), own);
    EXPECT_EQ(Extension::GetComponentInParent<GoMask>(*own, true, false), above);
    EXPECT_EQ(Extension::GetComponentInParent<GoMask>(*above, true, false), nullptr);
    ship->SetActive(false);
    EXPECT_EQ(Extension::GetComponentInParent<GoMask>(*own), nullptr);
    EXPECT_EQ(Extension::GetComponentInParent<GoMask>(*own, true), own);
}

TEST_F(Extensions, RunRoutinesThroughAllScenes)
{
    int first = 0, second = 0;
    const int64_t number = RunCoroutine::Run(CountFrames(first));
    RunCoroutine::Run(CountFrames(second));
    const Ref<SceneObject> runner = SceneObject::Find("CrtRunner");
    EXPECT_EQ(&RunCoroutine::GetInst().Owner(), runner.Get());
    Scene::Load("Sea", {});
    Frame::Run(0.1);
    RunCoroutine::Stop(number);
    Frame::Run(0.1);
    EXPECT_EQ(first, 1);
    EXPECT_EQ(second, 2);

    RunCoroutine::Release();
    RunCoroutine::Release();
    EXPECT_FALSE(runner);
    RunCoroutine::Run(CountFrames(first));
    Frame::Run(0.1);
    EXPECT_EQ(first, 2);
    EXPECT_EQ(second, 2);
    RunCoroutine::Release();
}
