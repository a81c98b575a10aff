/*
 * Turns shader texts into pixels and checks what comes out. A test hands its text to the fixture,
 * which puts a material with that shader on a white square; the test then changes the material or
 * the values of the whole game, runs a frame and compares the pixel in the middle. A second helper
 * listens to the console to learn which programs the card was given meanwhile. Global values
 * outlive a test, so a test that sets one takes it back.
 */
#include "Stage.h"

#include "engine/core/Json.h"
#include "engine/render/Material.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/ProgramList.h"
#include "engine/scene/Scene.h"
#include "tests/support/Console.h"

using namespace Engine;

namespace
{
class Shaders : public Stage
{
protected:
    /// A white square in the middle, drawn with that shader.
    Material *Use(const std::string &aSource)
    {
        AddCamera();
        auto *shader = New<Shader>("test", aSource, ShaderText::Read(aSource));
        Material *material = Material::Of(shader);
        Keep(shader);
        Keep(material);
        // Four pixels wide around (20, 10), the square covers 18 to 21 across and 8 to 11 upwards,
        // so Middle() reads inside it.
        AddSprite({}, WHITE, 4)->SetMaterial(material);
        return material;
    }
    Pixel Middle() { return Draw().At(20, 10); }
};

/// What the graphics card gets meanwhile, as a `ProgramList` names it.
class Gifts
{
public:
    Gifts()
    {
        Console::OnLine += [this](const std::string &aText, const std::string &, ELine)
        {
            if (aText.starts_with("The graphics card gets ")) mAll.push_back(aText.substr(aText.find('{')));
        };
    }
    ~Gifts() { Console::OnLine = mBefore; }

    std::vector<std::string> Take() { return std::exchange(mAll, {}); }

private:
    // Taken before the constructor's body adds its own listener, so the destructor can put back
    // what was there. The lambda holds this and must not outlive the object.
    const Delegate<void(const std::string &, const std::string &, ELine)> mBefore = Console::OnLine;
    std::vector<std::string> mAll;
};

using Names = std::vector<std::string>;
}

TEST_F(Shaders, GetTheirPropertiesFromMaterialsDefaultsAndTheWholeGame)
{
    Material *material = Use(R"(
        #pragma property color Foam = #ff000080
        #pragma property float Part = 1
        #pragma property vector Shared
        #pragma property texture Waves
        #pragma keyword STORMY
        #pragma fragment
        void main()
        {
        #ifdef STORMY
            result = texture(Waves, uv);
        #else
            result = vec4(Foam.rgb * Part + Shared.rgb, 1);
        #endif
        })");
    // 0x80 is 128 of 255, so the full red becomes 128; Shared has no value yet and adds nothing.
    EXPECT_EQ(Middle(), Pixel(128, 0, 0, 255)); // colours are multiplied by their alpha
    material->Colors["Foam"] = {0, 1, 0};
    material->Floats["Part"] = 0.5f;
    EXPECT_EQ(Middle(), Pixel(0, 128, 0, 255));
    // The material has no Shared of its own, so the global one fills in: blue goes from 0 to 255,
    // while green stays at 0.5 * 255, rounded to 128.
    ShaderValues::Global.Vectors["Shared"] = {0, 0, 1, 0};
    EXPECT_EQ(Middle(), Pixel(0, 128, 255, 255));
    // Left in place, it would still add blue once STORMY is off again below.
    ShaderValues::Global.Vectors.Erase("Shared");

    material->Textures["Waves"] = ToSprite(Picture(2, 2, BLUE))->Texture;
    material->SetKeyword("STORMY", true);
    EXPECT_EQ(Middle(), BLUE);
    Material *copy = Material::Copy(*material);
    Keep(copy);
    material->SetKeyword("STORMY", false);
    EXPECT_EQ(Middle(), Pixel(0, 128, 0, 255));
    EXPECT_EQ(copy->Keywords, (std::vector<std::string>{"STORMY"}));
}

// A property may also stand after the fragment directive, as _MainTex_Edge does. Its name begins
// like that of the sprite's texture, _MainTex, and the two must not be mixed up.
TEST_F(Shaders, ShareKeywordsAndTellValuesOfAllKindsApart)
{
    Material *material = Use(R"(
        #pragma keyword NIGHT
        #pragma property vector Lamp = [0, 1, 0, 1]
        #pragma fragment
        #pragma property color _MainTex_Edge = #0000ff
        void main()
        {
        #ifdef NIGHT
            result = _MainTex_Edge;
        #else
            result = Lamp;
        #endif
        })");
    EXPECT_EQ(Middle(), GREEN);
    // Lamp is declared as a vector, yet a value among the material's colours reaches it and wins
    // over the green default.
    material->Colors["Lamp"] = {1, 0, 0};
    EXPECT_EQ(Middle(), RED);
    ShaderValues::Global.SetKeyword("NIGHT", true);
    EXPECT_EQ(Middle(), BLUE);
    ShaderValues::Global.SetKeyword("NIGHT", false);
    EXPECT_EQ(Middle(), RED);
}

TEST_F(Shaders, HeedEachOfTheirKeywords)
{
    std::string source;
    // A shader may declare 32 keywords and no more: the first and the last are switched on to try
    // both ends, and reading a 33rd throws.
    for (int i = 1; i <= 32; ++i) source += "#pragma keyword K" + std::to_string(i) + "\n";
    const std::string text = source + R"(
        #pragma fragment
        void main()
        {
            result = vec4(0, 0, 1, 1);
        #ifdef K1
            result.r = 1.0;
        #endif
        #ifdef K32
            result.g = 1.0;
        #endif
        })";
    Material *material = Use(text);
    EXPECT_EQ(Middle(), BLUE);
    material->SetKeyword("K32", true);
    EXPECT_EQ(Middle(), Pixel(0, 255, 255, 255));
    material->SetKeyword("K1", true);
    EXPECT_EQ(Middle(), WHITE);
    EXPECT_THROW(ShaderText::Read(source + "#pragma keyword K33"), JsonError);
}

TEST_F(Shaders, MoveCornersToo)
{
    Material *material = Use(R"(
        #pragma property color Hue = #00ff00
        #pragma property vector Shift
        #pragma property float Size = 1
        #pragma property texture Map
        #pragma vertex
        void main()
        {
            Place();
            gl_Position += Shift * Size;
            tint = Hue;
        }
        #pragma fragment
        void main() { result = tint * Hue.a * Size + texture(Map, uv) * 0.0; })");
    EXPECT_EQ(Middle(), GREEN);
    // Clip space is 2 wide over 40 pixels, so 0.5 shifts the square by 10 pixels, from 18..21 to
    // 28..31, and bares the background in the middle.
    material->Vectors["Shift"] = {0.5f, 0, 0, 0};
    const Picture picture = Draw();
    EXPECT_EQ(picture.At(20, 10), BLACK);
    EXPECT_EQ(picture.At(30, 10), GREEN);
}

TEST_F(Shaders, ReadTexturesAsCoarselyAsTheyLike)
{
    Picture stripes(4, 4, BLACK);
    // Rows 1 and 3 are white. The height 0.375 is 1.5 / 4, the middle of row 1, so level 0 gives
    // white. On level 1 a row is the mean of a black and a white one, 255 / 2, rounded to 128.
    for (int i = 0; i < 4; ++i) stripes.At(i, 1) = stripes.At(i, 3) = WHITE;
    Material *material = Use(R"(
        #pragma property float Level
        #pragma fragment
        void main() { result = textureLod(_MainTex, vec2(0.5, 0.375), Level); })");
    AddSprite({0, 0, -1}, stripes)->SetMaterial(material);
    EXPECT_EQ(Middle(), WHITE);
    material->Floats["Level"] = 1;
    EXPECT_EQ(Middle(), Pixel(128, 128, 128, 255));
}

TEST_F(Shaders, MixWithWhatIsThereAsTheirPassesSay)
{
    Material *material = Use("");
    FindFirst<Camera>()->Background = {0.5f, 0.4f, 0.4f};
    const auto drawnBy = [&](const std::string &aSource)
    {
        auto *shader = New<Shader>("test", aSource, ShaderText::Read(aSource));
        Keep(shader);
        material->Shader = shader;
        return Middle();
    };
    // Red shows the sums, with 0.5 drawn at alpha 0.5 over 0.5: alpha gives 0.5 + 0.5 * (1 - 0.5)
    // = 0.75, or 191; add gives 1, or 255; multiply gives 0.5 * 0.5 + 0.5 * (1 - 0.5) = 0.5, or
    // 128; none keeps the 0.5. The shader's colour counts as already multiplied by its alpha.
    const std::pair<std::string, Pixel> cases[] = {{"alpha", {191, 128, 128, 255}},
                                                   {"add", {255, 179, 179, 255}},
                                                   {"multiply", {128, 82, 82, 255}},
                                                   {"none", {128, 77, 77, 255}}};
    for (const auto &[blend, expected] : cases)
    {
        const Pixel drawn = drawnBy("#pragma blend " + blend +
                                    "\n#pragma fragment\nvoid main() { result = vec4(0.5, 0.3, 0.3, 0.5); }");
        for (int i = 0; i < 4; ++i) EXPECT_NEAR(drawn[i], expected[i], 1) << blend; // cards round either way
    }
    EXPECT_EQ(drawnBy("#pragma pass\n#pragma fragment\nvoid main() { result = vec4(1, 0, 0, 1); }\n"
                      "#pragma pass\n#pragma blend add\n#pragma fragment\nvoid main() { result = vec4(0, 1, 0, 0); }"),
              Pixel(255, 255, 0, 255));
}

TEST_F(Shaders, FadeUnlessTheyDoThatThemselves)
{
    Material *material = Use("");
    FindFirst<Camera>()->Background = {0, 0, 1};
    auto *wall = SceneObject::Make("Wall")->Add<MeshRenderer>(); // solid, until it fades
    wall->OwnMesh()->SetPoints({{-4, -4, 0}, {-4, 4, 0}, {4, 4, 0}, {4, -4, 0}});
    wall->OwnMesh()->SetTriangles({0, 1, 2, 2, 3, 0}, 0);
    wall->SetMaterial(material);
    wall->SetEnabled(false);

    const std::string fragment = "#pragma fragment\nvoid main() { result = vec4(1";
    // A transparency of 0.6 leaves 0.4 of the white, 102 in red and green, while the blue behind
    // keeps blue at 255. The 7 acts like 1. The last shader declares _Transparency, so it gets the
    // plain value as its green, 0.6 * 255 = 153, and isn't faded on top.
    const std::tuple<std::string, float, Pixel> cases[] = {
        {"", 0, WHITE},
        {"", 0.6f, {102, 102, 255, 255}},
        {"", 7, BLUE},
        {"#pragma blend add", 0.6f, {102, 102, 255, 255}},
        {fragment + "); }", 0.6f, {102, 102, 255, 255}},
        {"#pragma property float _Transparency\n" + fragment + ", _Transparency, 1, 1); }", 0.6f, {255, 153, 255, 255}},
    };
    for (const bool isMesh : {false, true})
    {
        // One of the two is on at a time, so the middle shows either the sprite or the wall.
        wall->SetEnabled(isMesh);
        FindFirst<SpriteRenderer>()->SetEnabled(!isMesh);
        for (const auto &[source, transparency, expected] : cases)
        {
            auto *shader = New<Shader>("test", source, ShaderText::Read(source));
            Keep(shader);
            material->Shader = source.empty() ? nullptr : shader;
            material->Floats["_Transparency"] = transparency;
            const Pixel drawn = Middle();
            for (int i = 0; i < 4; ++i) EXPECT_NEAR(drawn[i], expected[i], 1) << isMesh << source << transparency;
        }
    }
}

TEST_F(Shaders, LeaveAMagentaPatchAndOneLineWhereTheCardRefusesThem)
{
    // The unknown name is in the fifth line of this text, directives counted, and the message must
    // say 5 whatever else the card is given.
    Use("#pragma keyword DEEP\n#pragma fragment\nvoid main()\n{\n    result = vec4(unknown);\n}");
    const ExpectedLine line("the graphics card can't use the shader test: 0:5("); // the file's own line
    EXPECT_EQ(Middle(), Pixel(255, 0, 255, 255));
    EXPECT_EQ(Middle(), Pixel(255, 0, 255, 255));
}

TEST_F(Shaders, AreCompiledOnceHoweverOftenTheyAreLoaded)
{
    Gifts gifts;
    const std::string source = "#pragma property color Sea = #0000ff\n#pragma fragment\nvoid main() { result = Sea; }";
    Material *material = Use(source);
    EXPECT_EQ(Middle(), BLUE);
    EXPECT_EQ(gifts.Take(), Names{R"({"Shader":"test","Pass":0,"Form":1,"Keywords":[]})"});
    // The first shader is gone before its twin is made. That the console then stays silent shows
    // that the program outlives the shader it was made for.
    DestroyNow(material->Shader);
    auto *again = New<Shader>("test", source, ShaderText::Read(source));
    Keep(again);
    material->Shader = again;
    EXPECT_EQ(Middle(), BLUE);
    material->Colors["Sea"] = {1, 0, 0, 1};
    EXPECT_EQ(Middle(), RED);
    EXPECT_EQ(gifts.Take(), Names());
}

TEST_F(Shaders, AreThereBeforeTheyAreNeededWhereAListNamesThem)
{
    Gifts gifts;
    auto *shader = New<Shader>("Sea/foam.shader", "#pragma keyword DEEP", ShaderText::Read("#pragma keyword DEEP"));
    auto *list = New<ProgramList>();
    // This shader has one pass, so the entries for pass 1 and pass -1 give nothing but still use
    // up a frame each. The entry without a shader yields a program too.
    list->Programs = {
        {shader, 0, 1, {"DEEP"}}, {shader, 1, 0, {}}, {shader, -1, 0, {}}, {nullptr, 0, Programs::SOLID, {}}};
    list->OnRead();
    // List and shader go before the first frame, so whatever waits its turn must not need them.
    DestroyNow(list);
    DestroyNow(shader);
    const Names expected[] = {{R"({"Shader":"Sea/foam.shader","Pass":0,"Form":1,"Keywords":["DEEP"]})"},
                              {},
                              {},
                              {R"({"Pass":0,"Form":4,"Keywords":[]})"},
                              {}};
    for (const Names &names : expected) // one a frame
    {
        Draw();
        EXPECT_EQ(gifts.Take(), names);
    }
    // This shader is named "test" and not "Sea/foam.shader", but its text is the same, and that is
    // enough to find the program made ahead.
    Use("#pragma keyword DEEP")->SetKeyword("DEEP", true);
    EXPECT_EQ(Middle(), WHITE);
    EXPECT_EQ(gifts.Take(), Names());
}

TEST(ShaderPrograms, AreForgottenOnceManyOthersCameAfterThem)
{
    const auto load = [](int aNumber) { return Programs::Of("", "// " + std::to_string(aNumber), {}); };
    const std::shared_ptr<Programs> used = load(0);
    const std::weak_ptr<Programs> unused = load(1);
    // Nobody keeps these. The 28 others from 2 to 29 don't push out number 1, but the 98 from 2 to
    // 99 do; number 0 stays the same object because it is held.
    for (int i = 2; i < 30; ++i) load(i);
    EXPECT_FALSE(unused.expired());
    for (int i = 2; i < 100; ++i) load(i);
    EXPECT_TRUE(unused.expired());
    EXPECT_EQ(load(0), used);
    Programs::Forget();
}

TEST(ShaderTexts, SayWhichLineMakesNoSense)
{
    const std::pair<const char *, const char *> cases[] = {
        {"\n#pragma blend over", "line 2: \"over\" is none of add, alpha, multiply, none"},
        {"#pragma property colour Foam", "line 1: \"colour\" is none of color, cube, float, matrix, texture, vector"},
        {"#pragma property float Speed = fast", "line 1: "},
        {"#pragma property float", "line 1: a property has a kind and a name"},
        {"#pragma property texture Waves = white", "line 1: only"},
        {"\xEF\xBB\xBF#pragma twist 3\r\n", "line 1: there is no directive \"twist\""},
        {"#pragma queue", "line 1: \"queue\" wants more words"},
        {"#pragma queue late", "line 1: "},
        {"#pragma keyword 3D", "line 1: \"3D\" is no name"},
        {"#pragma property float wave-speed", "line 1: \"wave-speed\" is no name"},
        {"#pragma fragment\nvoid main() {}\n#pragma fragment", "line 3: this pass has a fragment part already"},
    };
    for (const auto &[source, message] : cases) try
        {
            ShaderText::Read(source);
            ADD_FAILURE() << source;
        }
        catch (const JsonError &error)
        {
            EXPECT_TRUE(std::string_view(error.what()).starts_with(message)) << error.what();
        }
}
