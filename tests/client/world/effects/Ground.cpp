/*
 * Builds scenes from object templates and named assets, draws them and reads the picture back, so
 * that tests can check single pixels or the whole amount of light. What a template refers to must
 * be in `mNamed` before it is put into the world. Looking runs a frame of no time, so one check
 * after another sees the same moment.
 */
#include "Ground.h"

#include <numeric>

using namespace Engine;

Ground::Ground()
{
    mNamed["white"] = ToSprite(Picture(1, 1, WHITE));
    mNamed["blue"] = ToSprite(Picture(1, 1, BLUE));
}

SceneObject *Ground::Put(const std::string &aName, const std::string &aJson, const std::string &aClass)
{
    SceneObject *made = ReadTemplate(
        aJson, "test", [this](std::string_view aAsset, const Class &) { return mNamed.find(aAsset)->second; });
    // Only the copy stays, so the template isn't drawn beside it.
    SceneObject *copy = SceneObject::Copy(*made);
    DestroyNow(made);
    Lua().Globals().Set(aName, copy->Get(*Class::Named(aClass)));
    return copy;
}

AnimationClip *Ground::AddClip(const std::string &aName, std::vector<AnimationClip::Key<Vector3>> aPositions)
{
    auto *clip = New<AnimationClip>();
    clip->SetName(aName);
    AnimationClip::Motion motion;
    motion.Positions = std::move(aPositions);
    clip->SetMotions({std::move(motion)});
    Keep(clip);
    mNamed[aName] = clip;
    return clip;
}

Picture Ground::Look() const
{
    Frame::Run(0);
    return mSurface->Read();
}

Pixel Ground::At(Vector2 aPoint) const
{
    const Vector3 place = mCamera->WorldToScreen({aPoint, 0});
    return Look().At(int32_t(place.x), int32_t(place.y));
}

float Ground::Light(const Picture &aPicture)
{
    const std::span<const Pixel> pixels = aPicture.Pixels();
    // Pure red counts a third, 255 / 765; alpha doesn't count.
    return std::accumulate(pixels.begin(), pixels.end(), 0.0f,
                           [](float aSum, const Pixel &aPixel)
                           { return aSum + float(aPixel.r + aPixel.g + aPixel.b) / (3 * 255); });
}
