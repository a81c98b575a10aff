/*
 * Looks at the sample's sky in chosen directions at chosen hours and judges the colour of one
 * pixel. The fixture builds the sky from the sample's template and keeps its clock and its sky
 * component; See() turns the camera, draws a frame and reads the pixel back. The checks are bounds
 * and comparisons between such looks, not exact colours.
 */
#include "client/sky/SkyBody.h"
#include "client/sky/uNimbPro.h"
#include "client/sky/uNimbTimeline.h"
#include "engine/core/Json.h"
#include "engine/render/PixelTexture.h"
#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Folder.h"

#include <nlohmann/json.hpp>

using namespace Engine;

/// The sample's own sky, and a camera that looks around.
class Look : public ScriptDesk
{
protected:
    Look()
    {
        Json json = ParseJson(Read("Sky.objtpl"));
        Json parts = Json::array(); // no clouds
        for (const Json &part : json["components"])
            if (part["type"].get<std::string>().starts_with("uNimb")) parts.push_back(part);
        json["components"] = parts;
        SceneObject *made = ReadTemplate(json, [&](std::string_view aPath, const Class &) { return Find(aPath); });
        SceneObject *sky = SceneObject::Copy(*made);
        DestroyNow(made);
        mClock = sky->Get<uNimbTimeline>();
        mClock->SetSunDirection(0); // it rises along x
        mSky = sky->Get<uNimbPro>();
        mClock->sunAndMoon = {}; // they go from east to west
        mSky->nightSkyMode = uNimbPro::ENightSky::Rotation;
        mCamera->FieldOfView = 20;
    }
    static std::string Read(const std::string &aName)
    {
        const Bytes bytes = Files::Read(Source("content/Assets/GameResources/Sky/" + aName));
        return {bytes.begin(), bytes.end()};
    }
    Object *Find(std::string_view aPath)
    {
        // Takes the file's name off its path; without a slash, rfind() + 1 is 0 and the whole text
        // stays. Only materials are found, so the template gets no pictures, not even one of the
        // moon.
        const std::string name(aPath.substr(aPath.rfind('/') + 1));
        if (!name.ends_with(".mat")) return nullptr;
        const std::string shader = ParseJson(Read(name))["Shader"];
        return MaterialOf(Read(shader.substr(shader.rfind('/') + 1)));
    }

    /// What is there, as red, green and blue from 0 to 1.
    Vector3 See(const Vector3 &aDirection)
    {
        mCamera->Transform().SetRotation(LookAlong(aDirection));
        Frame::Run(0);
        const Pixel seen = mSurface->Read().At(200, 200);
        return Vector3(seen) / 255.0f;
    }
    Vector3 See(float aHour, float aEast, float aUp)
    {
        mClock->SetTimeline(aHour);
        Frame::Run(0);
        // The 0.001 keeps the direction off the exact vertical when aEast is 0, where looking
        // along it leaves the camera's turn open.
        return See(glm::normalize(Vector3(aEast, aUp, 0.001f)));
    }
    static float Bright(const Vector3 &aColor) { return (aColor.r + aColor.g + aColor.b) / 3; }

    Camera *mCamera = AddCamera();
    Ref<uNimbTimeline> mClock;
    Ref<uNimbPro> mSky;
};

TEST_F(Look, IsThereFromItsFirstFrameOn)
{
    const Vector3 before = See(12, 0.5f, 1);
    const Delegate<void()> exchange = [&]
    {
        const Ref<SceneObject> old = &mSky->Owner();
        SceneObject::Copy(*old);
        DestroyNow(old);
    };
    Frame::On(EPhase::ANIMATION, exchange);
    // This See() runs a single frame, and it must: the exchange destroys the sky that mClock and
    // mSky refer to, so neither a second frame nor the See() that sets the hour could follow.
    EXPECT_LT(glm::distance(See(glm::normalize(Vector3(0.5f, 1, 0.001f))), before), 0.02f);
    Frame::Off(EPhase::ANIMATION, exchange);
}

TEST_F(Look, IsThatOfTheHour)
{
    const Vector3 high = See(12, 0.5f, 1), low = See(12, 1, 0.02f);
    EXPECT_GT(high.b, high.r * 2);
    EXPECT_GT(Bright(low), Bright(high));

    // The sun rises along x, so by 18.3 it has just set on the side of -1.
    const Vector3 west = See(18.3f, -1, 0.02f), east = See(18.3f, 1, 0.02f);
    EXPECT_GT(west.r, west.b * 1.5f);
    EXPECT_GT(Bright(west), Bright(east) + 0.1f);
    EXPECT_LT(Bright(See(18.3f, 0, 1)), Bright(east));

    const Vector3 night = See(1, 1, 0.5f);
    EXPECT_LT(Bright(night), 0.25f);
    EXPECT_GT(night.b, night.r);
}

TEST_F(Look, HasASunUntilItSets)
{
    // The sun climbs 15 degrees an hour from 6 on, so at 9 it stands at 45, in the direction of 1,
    // 1.
    EXPECT_GT(Bright(See(9, 1, 1)), 0.9f);
    EXPECT_GT(Bright(See(12, 0, 1)), 0.9f); // just over one's head
    mSky->disableSunDisk = true;
    mSky->SetHDRMode(false);
    EXPECT_LT(Bright(See(9, 1, 1)), 0.85f);
    mSky->disableSunDisk = false;
    mSky->SetHDRMode(false);
    // The disc is on again, but the sun is 0.1 * 15 = 1.5 degrees below the horizon, so even a
    // look straight at it finds none.
    mClock->SetTimeline(18.1f);
    EXPECT_LT(Bright(See(uNimbSun::DirectionNow())), 0.85f);
}

TEST_F(Look, HasAMoonWhereThereIsAPictureOfIt)
{
    mClock->SetTimeline(22);
    Frame::Run(0);
    const Vector3 moon = uNimbMoon::DirectionNow(), beside = glm::normalize(moon + Vector3(0, 0.01f, 0));
    EXPECT_LT(glm::distance(See(moon), See(beside)), 0.05f);

    // Green is a colour that the night sky lacks, so a bright green pixel can only come from this
    // picture.
    Picture picture(16, 16, Pixel(0));
    for (int32_t y = 4; y < 12; ++y)
        for (int32_t x = 4; x < 12; ++x) picture.At(x, y) = Pixel(0, 255, 0, 255);
    auto *shown = New<PixelTexture>("moon", picture);
    ShaderValues::Global.Textures["_MoonSampler"] = shown;
    const Vector3 seen = See(moon);
    DestroyNow(shown);
    EXPECT_GT(seen.g, 0.9f);
    EXPECT_LT(seen.r, 0.1f);
}

TEST_F(Look, MayHaveAirOfOnesOwn)
{
    mSky->precomputeParams.enableUseData = true;
    const auto see = [&](const Pixel &aAir)
    {
        auto *picture = New<PixelTexture>("air", Picture(4, 4, aAir));
        mSky->precomputeParams.PrecomputedInscatter = picture;
        mSky->UpdatePrecomputeData();
        const Vector3 seen = See(12, 0.5f, 1);
        DestroyNow(picture);
        return seen;
    };
    const Vector3 red = see({200, 0, 0, 255}), blue = see({0, 0, 200, 255});
    EXPECT_GT(red.r, blue.r + 0.1f);
    EXPECT_GT(blue.b, red.b + 0.1f);
}

TEST_F(Look, IsPaintedOnlyWhenItChanges)
{
    const Vector3 noon = See(12, 0.5f, 1), green(0, 1, 0);
    auto *picture = dynamic_cast<RenderTexture *>(ShaderValues::Global.Textures["_uNimbSky"].Get());
    ASSERT_TRUE(picture);
    for (int i = 0; i < 3; ++i) Frame::Run(0.1);
    // Green covers the kept picture of the sky and stays while nothing changes. A new hour has the
    // sky painted again, and 0.1 hours move the sun by only 1.5 degrees, so it looks nearly like
    // noon.
    picture->Clear({0, 1, 0});
    EXPECT_LT(glm::distance(See({0.5f, 1, 0}), green), 0.02f);
    mClock->SetTimeline(11.9f);
    EXPECT_LT(glm::distance(See({0.5f, 1, 0}), noon), 0.05f);
}
