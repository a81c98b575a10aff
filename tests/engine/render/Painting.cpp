/*
 * Paints quads by hand and checks single pixels, to see that masks hold and that a drawable which
 * throws doesn't stop the others. A sketch passes its Draw() on to a function that the test
 * supplies, so what is painted can change from frame to frame. The surface has 40 x 20 pixels with
 * (0, 0) at its middle, so a box from x to x + 1 fills column x + 20.
 */
#include "Stage.h"

#include "engine/core/Describe.h"
#include "engine/render/Painter.h"
#include "engine/scene/Scene.h"
#include "tests/support/Console.h"

using namespace Engine;

namespace
{
/// Draws whatever a test wants.
class Sketch : public Drawable
{
public:
    std::function<void(Painter &)> How;

    Engine::Bounds Bounds() const override { return {{}, {1, 1, 1}}; }
    void Draw(Painter &aPainter) override { How(aPainter); }
};
// Set up as the program starts, before a test can make a Sketch.
const auto description = Describe<Sketch, Drawable>("Test.Sketch");

class Painting : public Stage
{
protected:
    Painting() { AddCamera(); }

    static Sketch *Add(std::function<void(Painter &)> aHow)
    {
        auto *sketch = SceneObject::Make("Sketch")->Add<Sketch>();
        sketch->How = std::move(aHow);
        return sketch;
    }
    /// From pixel to pixel of the surface, counted from its middle.
    static Quad Box(float aLeft, float aBottom, float aRight, float aTop, Pixel aColor)
    {
        return {Vertex{{aLeft, aBottom, 0}, aColor}, Vertex{{aLeft, aTop, 0}, aColor},
                Vertex{{aRight, aTop, 0}, aColor}, Vertex{{aRight, aBottom, 0}, aColor}};
    }
};
}

TEST_F(Painting, MasksShowAllOfThemselvesAndWhatIsInsideThem)
{
    using enum Paint::EMask;
    const std::string source = "#pragma property color Color = #ffffff\n#pragma fragment\n"
                               "void main() { result = uv.x < 0.5 ? tint * Color : vec4(0); }\n"
                               "#pragma pass\n#pragma fragment\nvoid main() { result = tint * Color; }";
    auto *shader = New<Shader>("two passes", source, ShaderText::Read(source));
    Material *material = Material::Of(shader);
    auto *texture = New<RenderTexture>("target", 40, 20);
    for (Asset *asset : {static_cast<Asset *>(shader), static_cast<Asset *>(material), static_cast<Asset *>(texture)})
        Keep(asset);
    for (Material *look : {static_cast<Material *>(nullptr), material})
        for (Paint::EMask begin : {BEGIN, BEGIN_UNSEEN})
        {
            // The function holds references to begin and look, so the sketch has to be gone before
            // this round ends.
            Sketch *sketch = Add(
                [&](Painter &aPainter)
                {
                    const Quad shadow = Box(-6, -6, 2, 2, BLUE), picture = Box(-4, -4, 4, 4, RED);
                    // The quads of the mask are painted twice, to begin it and to end it, with the
                    // green strip in between. The strip would reach from column 20 to 39, but the
                    // picture ends at column 23, so 23 is green and 24 stays black.
                    for (Paint::EMask mask : {begin, NONE, END})
                        if (mask == NONE) aPainter.Add(Box(0, 0, 20, 1, GREEN), {.MaskDepth = 1});
                        else
                            for (const Quad &quad : {shadow, picture})
                                aPainter.Add(quad, {.Material = look, .Mask = mask});
                    aPainter.Add(Box(-20, -9, 20, -8, GREEN), {});
                });
            const bool isSeen = begin == BEGIN;
            for (RenderTexture *target : {static_cast<RenderTexture *>(nullptr), texture})
            {
                FindFirst<Camera>()->Target = target;
                // Draw() has to come first, as the target gets the new frame from it.
                const Picture screen = Draw(), drawn = target ? target->Read() : screen;
                // Shadow and picture overlap here, and the picture is painted later, so red wins;
                // (15, 5) lies in the shadow alone.
                EXPECT_EQ(drawn.At(19, 9), isSeen ? RED : BLACK); // where both are
                EXPECT_EQ(drawn.At(15, 5), isSeen ? BLUE : BLACK);
                EXPECT_EQ(drawn.At(23, 10), GREEN);
                EXPECT_EQ(drawn.At(24, 10), BLACK);
                EXPECT_EQ(drawn.At(0, 1), GREEN); // beyond all masks
            }
            DestroyNow(&sketch->Owner());
        }
}

TEST_F(Painting, GoesOnAfterOneThatFails)
{
    Sketch *broken = Add(
        [](Painter &aPainter)
        {
            aPainter.Add(Box(-20, -10, 20, 10, RED), {.Mask = Paint::EMask::BEGIN_UNSEEN});
            throw std::runtime_error("out of ink");
        });
    // Order 1 puts it after the broken one, whose unfinished mask covers the whole surface.
    Add([](Painter &aPainter) { aPainter.Add(Box(0, 0, 4, 4, GREEN), {}); })->Order = 1;
    {
        const ExpectedLine line("out of ink");
        EXPECT_EQ(Draw().At(21, 11), GREEN);
    }
    // The mask that never ended doesn't count in the next frame.
    broken->How = [](Painter &aPainter)
    {
        aPainter.Add(Box(-4, -4, 0, 0, RED), {.Mask = Paint::EMask::BEGIN});
        aPainter.Add(Box(-4, -4, 0, 0, RED), {.Mask = Paint::EMask::END});
    };
    EXPECT_EQ(Draw().At(18, 8), RED);
}
