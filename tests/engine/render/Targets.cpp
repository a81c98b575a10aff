/*
 * Draws small frames on render targets and checks single pixels of what comes out. A test sets up
 * cameras and objects, may hang Step objects into a camera's pass list through Renderer::Features,
 * and calls Draw(), which runs the passes and their clean work. The hooks, the target pool and the
 * global shader values outlive a test, so they have to be put back at its end. One unit of the
 * world is one pixel here: in a picture of 40 by 20, the point a camera looks at lies where pixels
 * 19 and 20 meet, so a square of half size 2 covers pixels 18 to 21.
 */
#include "Stage.h"

#include "engine/core/Describe.h"
#include "engine/render/FrameCost.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/TargetPool.h"

using namespace Engine;

namespace
{
class Targets : public Stage
{
protected:
    ~Targets() override
    {
        // Both hooks are static and may hold lambdas that refer to locals of the test body, which
        // are gone by now. Left in place, they would be called by the next test that draws a
        // frame.
        Renderer::Features = nullptr;
        Renderer::Begins = nullptr;
        for (int i = 0; i < 40; ++i)
            TargetPool::EndFrame(); // temporary ones go when nobody has wanted them for a while
    }

    RenderTexture *Make(const TargetForm &aForm)
    {
        auto *target = New<RenderTexture>("target", aForm);
        Keep(target);
        return target;
    }
    /// A square that faces the camera and covers what is behind it.
    MeshRenderer *AddSquare(Vector3 aPosition, Material *aMaterial, float aHalf = 2)
    {
        auto *mesh = New<Mesh>("square");
        Keep(mesh);
        mesh->SetPoints({{-aHalf, -aHalf, 0}, {-aHalf, aHalf, 0}, {aHalf, aHalf, 0}, {aHalf, -aHalf, 0}});
        // Clockwise as the camera at negative z sees it: lower left, upper left, upper right, then
        // by the lower right back to the start. The opposite order would turn the square's face
        // away.
        mesh->SetTriangles({0, 1, 2, 2, 3, 0}, 0);
        auto *renderer = SceneObject::Make("Square")->Add<MeshRenderer>();
        renderer->Transform().SetPosition(aPosition);
        renderer->SetMesh(mesh);
        renderer->SetMaterial(aMaterial);
        return renderer;
    }
    Material *Plain(const std::string &aColor, const std::string &aMore = "")
    {
        return MaterialOf(aMore + "#pragma fragment\nvoid main() { result = vec4(" + aColor + ", 1); }");
    }
};

/// What a test wants to happen at some moment.
class Step : public RenderPass
{
public:
    using Work = std::function<void(Renderer &, Camera &)>;
    // The draw work must be given, since Draw calls it unchecked and an empty std::function
    // throws. The clean work may be left out.
    Step(int32_t aMoment, Work aDraw, Work aClean = {})
        : RenderPass(aMoment), mDraw(std::move(aDraw)), mClean(std::move(aClean))
    {
    }
    void Draw(Renderer &aRenderer, Camera &aCamera) override { mDraw(aRenderer, aCamera); }
    void Clean(Renderer &aRenderer, Camera &aCamera) override
    {
        if (mClean) mClean(aRenderer, aCamera);
    }

private:
    Work mDraw, mClean;
};

/// A red square that shows only within a smaller mask.
class Masked : public Drawable
{
public:
    // Half sizes of 8 enclose the widest box drawn below, which reaches 6 to each side.
    Engine::Bounds Bounds() const override { return {Transform().Position(), {8, 8, 1}}; }
    void Draw(Painter &aPainter) override
    {
        const auto box = [&](float aHalf, Pixel aColor)
        {
            const Vector3 at = Transform().Position();
            return Quad{Vertex{at + Vector3(-aHalf, -aHalf, 0), aColor}, Vertex{at + Vector3(-aHalf, aHalf, 0), aColor},
                        Vertex{at + Vector3(aHalf, aHalf, 0), aColor}, Vertex{at + Vector3(aHalf, -aHalf, 0), aColor}};
        };
        // The order matters: the first box only sets the mask, the red one then passes where the
        // mask depth is 1, and the last takes the mask away again for whatever is drawn later. Red
        // reaches 6 to each side but shows only within 2.
        aPainter.Add(box(2, WHITE), {.Mask = Paint::EMask::BEGIN_UNSEEN});
        aPainter.Add(box(6, RED), {.MaskDepth = 1});
        aPainter.Add(box(2, WHITE), {.Mask = Paint::EMask::END});
    }
};
const auto masked = Describe<Masked, Drawable>("Test.Masked");
}

// The masked square is a transparent thing drawn on a target of its own, between two passes, and
// then mixed over the world. Drawn straight on the camera's picture, it would be hidden by the
// green square in front of it.
TEST_F(Targets, HoldAllThatIsDrawnUntilAPassBringsItBack)
{
    // As a game does whose screens get their colours mixed apart from the world.
    AddCamera()->Background = {0, 0, 1};
    AddSquare({0, 0, 0}, Plain("0, 1, 0"), 4);
    SceneObject::Make("Masked")->Add<Masked>()->Transform().SetPosition(
        {0, 0, 5}); // behind, but on a target of its own
    Material *mix =
        MaterialOf("#pragma blend alpha\n#pragma fragment\nvoid main() { result = texture(_MainTex, uv).bgra; }");
    std::vector<RenderTexture *> taken;
    Renderer::Features = [&](Camera &aCamera, RenderPasses &aPasses)
    {
        // The passes run after this hook has returned, so they take the form and the material by
        // value. Only the list of taken targets goes by reference, as it lives as long as the
        // test.
        const TargetForm form = aCamera.Form();
        aPasses.push_back(std::make_shared<Step>(RenderPass::BEFORE_TRANSPARENT,
                                                 [=, &taken](Renderer &aRenderer, Camera &)
                                                 {
                                                     taken.push_back(TargetPool::Take(form, "screens"));
                                                     aRenderer.SetTarget(taken.back());
                                                     // From the second frame on this is the target of the
                                                     // frame before, with its old picture. Zero alpha
                                                     // leaves the world visible wherever nothing gets
                                                     // drawn.
                                                     aRenderer.Clear(taken.back(), {0, 0, 0, 0});
                                                 }));
        aPasses.push_back(std::make_shared<Step>(
            RenderPass::AFTER_TRANSPARENT,
            [=](Renderer &aRenderer, Camera &)
            {
                // The camera's own picture has to be the target again before the other one is
                // read. The name is released only in the clean work, as Find needs it here.
                aRenderer.SetTarget(nullptr);
                aRenderer.Fill(nullptr, TargetPool::Find("screens"), mix, Paint::ALL_PASSES);
            },
            [](Renderer &, Camera &) { TargetPool::ReleaseNamed("screens"); }));
    };
    for (int i = 0; i < 3; ++i)
    {
        const Picture picture = Draw();
        // The material swaps red and blue, so the masked red (1, 0, 0) arrives as (0, 0, 1).
        // Without the mixing this pixel would be green. Pixel 17 is 3 left of the middle: outside
        // the mask of 2, within the green square of 4.
        EXPECT_EQ(picture.At(20, 10), BLUE) << "red through the material";
        EXPECT_EQ(picture.At(17, 10), GREEN) << "beyond the mask";
        EXPECT_EQ(picture.At(2, 2), BLUE);
        EXPECT_EQ(TargetPool::Find("screens"), nullptr);
        EXPECT_EQ(taken.back(), taken.front()) << "the same one serves in all frames";
    }
}

// The copy is made after the transparent things, among them the sprite that shows it, so each
// frame can show only the one before: black at first, then red.
TEST_F(Targets, TakeOverWhatTheCameraHasDrawnForTheNextFrame)
{
    AddCamera();
    AddSquare({-10, 0, 0}, Plain("1, 0, 0"), 4);
    // The sprite reads one fixed point of the copy, a quarter from the left. That is pixel 10 of
    // 40, in the middle of the red square, which covers 6 to 13.
    AddSprite({10, 0, 0}, WHITE, 6)
        ->SetMaterial(MaterialOf("#pragma property texture Grabbed\n#pragma fragment\n"
                                 "void main() { result = texture(Grabbed, vec2(0.25, 0.5)); }"));
    // One pass for all frames, and a texture that is free again before anything shows it.
    const auto grab = std::make_shared<Step>(
        RenderPass::AFTER_TRANSPARENT,
        [](Renderer &aRenderer, Camera &aCamera)
        {
            const glm::ivec2 half(aCamera.PictureSize() * 0.5f);
            RenderTexture *copy = TargetPool::Take({.Width = half.x, .Height = half.y, .HasDepth = false}, "grab");
            aRenderer.CopyTo(*copy);
            // The sprite's material sets no texture of its own under this name, so it gets the
            // global one. The pointer stays there after the clean work has released the target.
            ShaderValues::Global.Textures["Grabbed"] = copy;
        },
        [](Renderer &, Camera &) { TargetPool::ReleaseNamed("grab"); });
    Renderer::Features = [&](Camera &, RenderPasses &aPasses) { aPasses.push_back(grab); };
    EXPECT_EQ(Draw().At(30, 10), BLACK);
    EXPECT_EQ(Draw().At(30, 10), RED);
    // The global values outlast the test, while the pooled copy goes in the fixture's destructor.
    ShaderValues::Global.Textures.Erase("Grabbed");
}

TEST_F(Targets, AreFilledByMaterialsAtAnyTime)
{
    RenderTexture *first = Make({.Width = 4, .Height = 4}), *second = Make({.Width = 4, .Height = 4});
    // Pass 0 writes the default of Hue, green, and pass 1 shifts the channels of its source: green
    // (0, 1, 0) read as b, r, g gives blue (0, 0, 1).
    Material *twice =
        MaterialOf("#pragma property color Hue = #00ff00\n#pragma fragment\nvoid main() { result = Hue; }\n"
                   "#pragma pass\n#pragma fragment\nvoid main() { result = texture(_MainTex, uv).brga; }");
    first->Fill(nullptr, twice, 0);
    EXPECT_EQ(first->Read().At(0, 3), GREEN);
    second->Fill(first, twice, 1);
    EXPECT_EQ(second->Read().At(0, 3), BLUE);
    second->Clear({1, 0, 0, 0.5f});
    // Targets hold colours multiplied by their alpha: 1 * 0.5 * 255 rounds to 128 for red as for
    // alpha.
    EXPECT_EQ(second->Read().At(0, 3), Pixel(128, 0, 0, 128));
    // Without a material the source is copied as it is. Were it blended, the half clear red would
    // let through some of the green that was there.
    first->Fill(second, nullptr, -1);
    EXPECT_EQ(first->Read().At(0, 3), Pixel(128, 0, 0, 128)) << "in place of what was there";
    // Source and target are the same here, and it has several samples, so what was drawn has to be
    // readable before the pass writes over it. Red (1, 0, 0) read as b, r, g becomes green.
    RenderTexture *soft = Make({.Width = 4, .Height = 4, .Samples = 4});
    soft->Clear({1, 0, 0});
    soft->Fill(soft, twice, 1);
    EXPECT_EQ(soft->Read().At(0, 3), GREEN) << "also of what was read while it was drawn on";

    Material *both = MaterialOf("#pragma fragment\nlayout(location = 1) out vec4 more;\n"
                                "void main() { result = vec4(1, 0, 0, 1); more = vec4(0, 0, 1, 1); }");
    // One draw fills both targets: the usual result goes to the first in the list, the output at
    // location 1 to the second.
    RenderTexture::FillAll({first, second}, nullptr, both, -1);
    EXPECT_EQ(first->Read().At(1, 1), RED);
    EXPECT_EQ(second->Read().At(1, 1), BLUE);

    // The frames around that are as ever.
    AddCamera();
    AddSprite({}, GREEN);
    EXPECT_EQ(Draw().At(20, 10), GREEN);
}

// Another camera takes its picture in the middle of the main one's frame. Afterwards the main
// camera must go on with its own target and depth, which the white sprite behind the red square
// proves, as it is drawn after the interruption.
TEST_F(Targets, GetASinglePictureFromACameraEvenAmidAnother)
{
    Camera *main = AddCamera(), *other = AddCamera({100, 0, -10});
    // Switched off, it draws nothing by itself, so what the photo shows and what Begins counts
    // come from DrawOn alone.
    other->Owner().SetActive(false);
    other->Background = {0, 0, 1};
    AddSquare({100, 0, 0}, Plain("0, 1, 0"));
    AddSquare({0, 0, 0}, Plain("1, 0, 0"));
    SpriteRenderer *behind = AddSprite({0, 0, 5}, WHITE, 6);
    RenderTexture *photo = Make({.Width = 40, .Height = 20});
    int seen = 0;
    Renderer::Begins = [&](Camera &aCamera) { seen += &aCamera == other; };
    Renderer::Features = [&](Camera &aCamera, RenderPasses &aPasses)
    {
        // The hook is also called for the other camera when it draws on the photo. Without this
        // line that camera would get the step too and try to draw within its own drawing.
        if (&aCamera != main) return;
        aPasses.push_back(std::make_shared<Step>(RenderPass::BEFORE_TRANSPARENT,
                                                 [&](Renderer &, Camera &)
                                                 {
                                                     other->DrawOn(photo);
                                                     EXPECT_THROW(main->DrawOn(photo), std::logic_error);
                                                 }));
    };
    const Picture picture = Draw();
    // The sprite covers pixels 17 to 22 and the red square 18 to 21. Red at 20 means the depth
    // survived, white at 17 that the sprite came to the right target.
    EXPECT_EQ(picture.At(20, 10), RED) << "its depth is still there";
    EXPECT_EQ(picture.At(17, 10), WHITE);
    EXPECT_EQ(photo->Read().At(20, 10), GREEN);
    EXPECT_EQ(photo->Read().At(1, 1), BLUE);
    EXPECT_EQ(seen, 1);
    EXPECT_FALSE(other->Target);
    EXPECT_THROW(other->DrawOn(nullptr), std::invalid_argument);

    // The step would otherwise run within the DrawOn below and draw the other camera on the same
    // photo.
    Renderer::Features = nullptr;
    DestroyNow(&behind->Owner());
    main->DrawOn(photo); // between two frames
    EXPECT_EQ(photo->Read().At(20, 10), RED);
    EXPECT_EQ(photo->Read().At(17, 10), BLACK);
}

// The camera is tilted, yet each side of the cube is read by a direction in the world, so the tilt
// must not turn the picture. It has to be back in place afterwards.
TEST_F(Targets, OfSixSidesShowAllAroundACamera)
{
    Camera *camera = AddCamera({0, 0, 0});
    camera->Transform().SetAngles({20, 30, 0});
    RenderTexture *around = Make({.Width = 8, .Height = 8, .IsCube = true});
    camera->Target = around;
    const std::tuple<Vector3, Vector3, std::string> walls[] = {
        {{5, 0, 0}, {0, 90, 0}, "1, 0, 0"},  {{-5, 0, 0}, {0, -90, 0}, "0, 1, 0"},
        {{0, 5, 0}, {-90, 0, 0}, "0, 0, 1"}, {{0, -5, 0}, {90, 0, 0}, "1, 1, 0"},
        {{0, 0, 5}, {0, 0, 0}, "0, 1, 1"},   {{0, 0, -5}, {0, 180, 0}, "1, 0, 1"}};
    // Each wall is turned to face the middle. At a distance of 5 and with a half size of 2 it
    // fills only the inner 0.4 of its side.
    for (const auto &[place, angles, color] : walls) AddSquare(place, Plain(color), 2)->Transform().SetAngles(angles);
    // Nearer than the red wall and off its middle: at x = 4 it covers 0.1 to 1.9 in y and z. The
    // direction (1, 0.25, 0.25) meets it at (4, 1, 1), while (1, 0.25, -0.25) passes by at z = -1
    // and meets the red wall. This tells a mirrored side from a right one.
    AddSquare({4, 1, 1}, Plain("1, 1, 1"), 0.9f)->Transform().SetAngles({0, 90, 0});
    // The cube isn't shown by itself, so this camera looks at a sprite far from the walls that
    // reads one direction from it.
    AddCamera({100, 0, -10});
    Material *look = MaterialOf("#pragma property cube Around\n#pragma property vector Way\n#pragma fragment\n"
                                "void main() { result = texture(Around, Way.xyz); }");
    look->Textures["Around"] = around;
    AddSprite({100, 0, 0}, WHITE, 4)->SetMaterial(look);
    const std::pair<Vector3, Pixel> cases[] = {{{1, 0.25f, -0.25f}, RED},
                                               {{1, 0.25f, 0.25f}, WHITE},
                                               {{-1, 0, 0}, GREEN},
                                               {{0, 1, 0}, BLUE},
                                               {{0, -1, 0}, {255, 255, 0, 255}},
                                               {{0, 0, 1}, {0, 255, 255, 255}},
                                               {{0, 0, -1}, {255, 0, 255, 255}},
                                               {{1, 1, 1}, BLACK}};
    for (const auto &[way, color] : cases)
    {
        look->Vectors["Way"] = {way, 0};
        EXPECT_EQ(Draw().At(20, 10), color) << way.x << ' ' << way.y << ' ' << way.z;
    }
    EXPECT_LT(glm::distance(camera->Transform().Angles(), Vector3(20, 30, 0)), 0.01f);
}

TEST_F(Targets, KeepWhatIsThereForCamerasThatDontClear)
{
    Camera *first = AddCamera(), *second = AddCamera({0, 0, -10});
    RenderTexture *target = Make({.Width = 40, .Height = 20});
    first->Target = second->Target = target;
    // The second camera must come later, as it is to add to what the first has drawn.
    second->Order = 1;
    second->Layers = 1 << 5;
    second->Clears = false;
    MeshRenderer *near = AddSquare({}, Plain("1, 0, 0"));
    AddSquare({0, 0, 5}, Plain("0, 1, 0"), 4)->Owner().SetLayer(5);
    Draw();
    // The depth is kept along with the colours: the green square lies 5 behind the red one and
    // shows only beside it, at pixel 17.
    EXPECT_EQ(target->Read().At(20, 10), RED);
    EXPECT_EQ(target->Read().At(17, 10), GREEN);
    // Now colours and depth of the first are wiped before the second draws, so the red square no
    // longer hides the green one.
    second->Clears = true;
    second->Background.a = 0;
    Draw();
    EXPECT_EQ(target->Read().At(20, 10), GREEN) << "nothing of the first covers it";

    second->Owner().SetActive(false);
    first->Clears = false;
    // The red square moves away to show that this frame was drawn at all, while the middle keeps
    // its old green.
    near->Transform().SetPosition({-10, 0, 0});
    Draw();
    EXPECT_EQ(target->Read().At(10, 10), RED);
    EXPECT_EQ(target->Read().At(20, 10), GREEN) << "from the frame before";
}

// Replacement draws objects with another shader, but only those whose tag has the same value as in
// that shader. A different value and a missing tag both leave an object out.
TEST_F(Targets, GetTheShadowsOfWhatCastsThem)
{
    AddCamera({100, 0, -10});
    Camera *sun = AddCamera();
    // This format has no blue, and blue is all that the squares' own materials write. Yellow can
    // therefore come only from the replacement.
    RenderTexture *map = Make({.Width = 40, .Height = 20, .Format = TargetForm::EFormat::TWO});
    sun->Target = map;
    Material *shadow = Plain("1, 1, 0", "#pragma tag ShadowType solid\n");
    sun->Replacement = shadow->Shader;
    sun->ReplacementTag = "ShadowType";
    AddSquare({-10, 0, 0}, Plain("0, 0, 1", "#pragma tag ShadowType solid\n"));
    AddSquare({0, 0, 0}, Plain("0, 0, 1", "#pragma tag ShadowType none\n"));
    AddSquare({10, 0, 0}, Plain("0, 0, 1"));
    Draw();
    const Picture drawn = map->Read();
    EXPECT_EQ(drawn.At(10, 10), Pixel(255, 255, 0, 255));
    EXPECT_EQ(drawn.At(20, 10), BLACK);
    EXPECT_EQ(drawn.At(30, 10), BLACK);
}

TEST_F(Targets, AndAllElseAreCounted)
{
    Camera *camera = AddCamera();
    Material *red = Plain("1, 0, 0");
    for (float x : {-10.0f, 0.0f, 10.0f}) AddSquare({x, 0, 0}, red);
    AddSprite({}, WHITE);
    Draw();
    // The second frame is the one counted, so work that only the first needs stays out of the
    // numbers.
    Draw();
    const FrameCost before = FrameCost::Last;
    // The three squares share a mesh form and material and are joined into one call, the sprite is
    // the other. That makes 3 * 2 + 2 = 8 triangles, and uploads of 12 mesh vertices and 4 sprite
    // vertices.
    EXPECT_EQ(before.DrawCalls, 2);
    EXPECT_EQ(before.KeptCalls, 0);
    EXPECT_EQ(before.JoinedCalls, 1);
    EXPECT_EQ(before.MaterialSwitches, 2);
    EXPECT_EQ(before.Triangles, 8);
    EXPECT_EQ(before.VertexUploads.Count, 2);
    EXPECT_EQ(before.VertexUploads.Bytes, int64_t(12 * sizeof(MeshVertex) + 4 * sizeof(Vertex)));

    RenderTexture *target = Make({.Width = 10, .Height = 10, .HasDepth = false});
    camera->Target = target;
    Draw();
    EXPECT_EQ(FrameCost::Last.RenderTextures.Count, before.RenderTextures.Count + 1);
    // 10 * 10 pixels of 4 bytes. Depth is left out so that nothing else adds to the sum.
    EXPECT_EQ(FrameCost::Last.RenderTextures.Bytes, before.RenderTextures.Bytes + 400);
    EXPECT_GT(FrameCost::Last.TargetSwitches, before.TargetSwitches);
    EXPECT_EQ(FrameCost::Last.Textures.Bytes, before.Textures.Bytes);
    DestroyNow(target);
    // The camera still has the destroyed target set; a frame is drawn all the same, and the bytes
    // are gone from the count.
    Draw();
    EXPECT_EQ(FrameCost::Last.RenderTextures.Bytes, before.RenderTextures.Bytes);
    EXPECT_EQ(FrameCost::Last.Buffers.Count, before.Buffers.Count);

    camera->Target = nullptr;
    SpriteRenderer *sprite = AddSprite({}, WHITE, 4);
    Draw();
    EXPECT_EQ(FrameCost::Last.Textures.Bytes, before.Textures.Bytes + (16 + 4 + 1) * 4); // with its smaller copies
    DestroyNow(sprite->Sprite->Texture);
    // The sprite is still there without its texture when the next frame is drawn, and the count
    // has to return to where it was.
    Objects::Sweep();
    Draw();
    EXPECT_EQ(FrameCost::Last.Textures.Bytes, before.Textures.Bytes);
}
