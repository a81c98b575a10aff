/*
 * Builds particle systems from template text, moves time on frame by frame and measures the
 * pictures that result. A test adds a system, lets After run the frames and passes the picture to
 * Lit or Middle.
 */
#include "Harbour.h"

#include "engine/scene/Template.h"

using namespace Engine;

// The fields are pasted in behind the seed, so they must begin with a comma. Names other than
// "red" and "green" give the white sprite.
ParticleSystem *Harbour::Add(const std::string &aFields)
{
    const auto find = [this](std::string_view aName, const Class &) -> Object * {
        return aName == "red" ? mRed : aName == "green" ? mGreen : mWhite;
    };
    SceneObject *original = ReadTemplate(
        R"({ "name": "Effect", "components": [{ "type": "Engine.ParticleSystem", "Seed": 1)" + aFields + " }] }",
        "test", find);
    SceneObject *copy = SceneObject::Copy(*original);
    DestroyNow(original);
    return copy->Get<ParticleSystem>();
}

// The caller's fields come last because they may repeat a name given here, and the later value has
// to win.
ParticleSystem *Harbour::AddOne(const std::string &aFields)
{
    return Add(R"(, "Rate": 0, "Loops": false, "Bursts": [{ "Count": 1 }], "StartSpeed": 0, "StartSize": 2,
                  "Lifetime": 10, "ColorOverLife": [], "Sprites": ["white"],
                  "Shape": { "Kind": "BOX", "Size": [0, 0, 0] })" +
               aFields);
}

Picture Harbour::After(double aSeconds, int aFrames)
{
    // Zero seconds still run one frame, which draws the present state anew.
    for (int i = 0; i < aFrames; ++i) Frame::Run(aSeconds / aFrames);
    return mSurface->Read();
}

int Harbour::Lit(const Picture &aPicture)
{
    return int(std::ranges::count_if(aPicture.Pixels(), [](const Pixel &aPixel) { return aPixel != BLACK; }));
}

Vector2 Harbour::Middle(const Picture &aPicture)
{
    Vector2 sum(0);
    float weight = 0;
    for (int32_t y = 0; y < aPicture.Height(); ++y)
        for (int32_t x = 0; x < aPicture.Width(); ++x)
        {
            const Pixel &pixel = aPicture.At(x, y);
            const float light = float(pixel.r) + float(pixel.g) + float(pixel.b);
            sum += Vector2(float(x) + 0.5f, float(y) + 0.5f) * light;
            weight += light;
        }
    // Pixels count by their brightness, at their centres. The picture must not be black, as zero
    // divided by zero gives no number.
    return sum / weight - Vector2(aPicture.Width(), aPicture.Height()) * 0.5f;
}
