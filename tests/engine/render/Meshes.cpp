/*
 * Draws small scenes of meshes on a surface of 40 x 20 pixels, one unit to a pixel, and compares
 * single pixels with the colour that should be in front there. The fixture puts a flat square on a
 * new object, gives it a material and reads the pixel at the middle. The tests then change depth,
 * facing, blending, mesh data or materials between frames and draw again, so later checks build on
 * the state that earlier ones left.
 */
#include "Stage.h"

#include "engine/render/FrameCost.h"
#include "engine/render/MeshRenderer.h"

using namespace Engine;

namespace
{
class Meshes : public Stage
{
protected:
    /// A square that faces the camera, with corners as far from its middle.
    static Mesh *Square(float aHalf)
    {
        auto *mesh = New<Mesh>("square");
        // Clockwise as the camera sees them, from the lower left. This order makes the near side
        // the front, so reversing it or the triangles would turn the square away.
        mesh->SetPoints({{-aHalf, -aHalf, 0}, {-aHalf, aHalf, 0}, {aHalf, aHalf, 0}, {aHalf, -aHalf, 0}});
        mesh->SetTriangles({0, 1, 2, 2, 3, 0}, 0);
        return mesh;
    }
    MeshRenderer *Add(Mesh *aMesh, Vector3 aPosition, Color aColor, const std::string &aShader = "")
    {
        auto *renderer = SceneObject::Make("Mesh")->Add<MeshRenderer>();
        renderer->Transform().SetPosition(aPosition);
        renderer->SetMesh(aMesh);
        auto *material =
            Material::Of(aShader.empty() ? nullptr : New<Shader>("test", aShader, ShaderText::Read(aShader)));
        material->Colors["_Color"] = aColor;
        renderer->SetMaterial(material);
        Keep(aMesh);
        Keep(material);
        if (Shader *shader = material->Shader.Get()) Keep(shader);
        return renderer;
    }
    // Column 20 and row 10 span the units from 0 to 1, so the point looked at is (0.5, 0.5), not
    // the origin.
    Pixel Middle() { return Draw().At(20, 10); }

    static constexpr Color REDDISH{1, 0, 0}, GREENISH{0, 1, 0};
    static constexpr const char *PLAIN =
        "#pragma property color _Color\n#pragma fragment\nvoid main() { result = _Color; }\n";
};
}

TEST_F(Meshes, CoverWhatIsBehindThemHoweverTheyAreDrawn)
{
    AddCamera();
    MeshRenderer *red = Add(Square(3), {0, 0, 0}, REDDISH, PLAIN), *green = Add(Square(3), {0, 0, 5}, GREENISH, PLAIN);
    EXPECT_EQ(Middle(), RED);
    green->Order = 5; // says nothing about solid things
    EXPECT_EQ(Middle(), RED);
    red->Transform().SetPosition({0, 0, 7});
    EXPECT_EQ(Middle(), GREEN);

    // Pictures in the world are covered too, but cover nothing themselves.
    SpriteRenderer *sprite = AddSprite({0, 0, 6}, BLUE, 4);
    EXPECT_EQ(Middle(), GREEN);
    sprite->Transform().SetPosition({0, 0, 4});
    EXPECT_EQ(Middle(), BLUE);
    AddCamera({0, 0, -10})->Background.a = 0; // another camera begins with no depth
    green->Owner().SetActive(false);
    EXPECT_EQ(Middle(), BLUE);
}

TEST_F(Meshes, AreSeenHoweverFarAwayOthersAre)
{
    AddCamera();
    Add(Square(0.4f), {0.5f, 0.5f, 0}, REDDISH, PLAIN);
    MeshRenderer *other = Add(Square(3), {}, GREENISH, PLAIN);
    for (const float far : {1e4f, 1e10f, -1e10f, 1e30f})
    {
        // At 1e10 neighbouring floats are 1024 apart, so the corners of this square fall together,
        // and 1e30 times itself no longer fits a float. Neither may spoil how the small square is
        // drawn.
        other->Transform().SetPosition({far, -far, far});
        EXPECT_EQ(Middle(), RED) << far;
    }
}

TEST_F(Meshes, AreSeenFromTheFrontUnlessTheirMaterialSaysElse)
{
    AddCamera();
    // Large ones are drawn by themselves, small ones together.
    for (const char *vertex : {"", "#pragma vertex\nvoid main() { Place(); tint = vec4(position * 0.0, 1); }\n"})
    {
        MeshRenderer *square = Add(Square(3), {}, GREENISH, std::string(PLAIN) + vertex);
        EXPECT_EQ(Middle(), GREEN);
        square->Transform().SetAngles({0, 180, 0});
        EXPECT_EQ(Middle(), BLACK);
        square->Material()->TwoSided = true;
        EXPECT_EQ(Middle(), GREEN);
        square->Material()->TwoSided = false;
        square->Transform().SetAngles({});
        square->Transform().SetLocalScale({-1, 1, 1}); // a mirror turns no back to the front
        EXPECT_EQ(Middle(), GREEN);
        // Left standing, this square would still show green where the next round expects black.
        DestroyNow(&square->Owner());
    }
}

TEST_F(Meshes, LetOneSeeThroughThemButNotInto)
{
    AddCamera();
    AddSprite({0, 0, 5}, BLUE, 8);
    Mesh *box = Square(3);
    std::vector<Vector3> points = box->Points();
    // Each insert moves the old points up by one, so points[3] is old corner 3, then 2, 1 and 0.
    // Their copies end up in the old order at 0 to 3, and the near face lies at 4 to 7.
    for (int i = 0; i < 4; ++i) points.insert(points.begin(), points[3] + Vector3(0, 0, 2)); // farther, but drawn first
    box->SetPoints(points);
    box->SetTriangles({0, 1, 2, 2, 3, 0, 4, 5, 6, 6, 7, 4}, 0);
    Material *material = Add(box, {}, {1, 0, 0, 0.5f}, PLAIN)->Material();
    material->IsClear = true;
    // One layer of half red leaves half of the blue, 128. If the far face showed through as well,
    // blue would be 64, as it is for glass below.
    EXPECT_NEAR(Middle().b, 128, 2);
    EXPECT_NEAR(Middle().r, 128, 2);
    material->Queue = Material::CLEAR_QUEUE; // glass
    EXPECT_NEAR(Middle().b, 64, 2);
    material->Queue = -1;
    material->Shader = nullptr;
    material->Colors["_Emission"] = {0, 1, 0};
    EXPECT_EQ(Middle().g, 255) << "it glows whatever lies behind";
    material->SetKeyword("CUTOUT", true);
    material->Floats["_Cutoff"] = 0.9f;
    // The alpha of _Color is still 0.5, below the cutoff of 0.9, so the whole mesh is a hole and
    // the sprite shows.
    EXPECT_EQ(Middle(), BLUE);
    material->Fade(0.5f);
    EXPECT_NEAR(Middle().g, 128, 2) << "it goes with all else, and gets no holes meanwhile";
}

TEST_F(Meshes, ShowWhatScriptsMakeOfThem)
{
    AddCamera();
    // A vertex colour of -100 comes out as 1 only if it reaches the shader unclamped. Green then
    // shows uv.x, and blue shows extra.y.
    const std::string shader = "#pragma vertex\nvoid main() { Place(); tint = vec4(color.xyz / -100.0, 1); }\n"
                               "#pragma fragment\nvoid main() { result = tint + vec4(0, uv.x, extra.y, 0); }";
    Mesh *mesh = Square(3);
    MeshRenderer *renderer = Add(mesh, {}, REDDISH, shader);
    mesh->SetColors(std::vector<Color>(4, {-100, 0, 0, 0})); // not clamped
    EXPECT_EQ(Middle(), RED);
    mesh->SetUvs(std::vector<Vector2>(4, {1, 0}));
    EXPECT_EQ(Middle(), Pixel(255, 255, 0, 255));
    mesh->SetMoreUvs(std::vector<Vector2>(4, {0, 1}));
    // Shifts uv.x by -1: 1 * 1 - 1 is 0, so green goes, while extra.y is 1 and brings blue.
    renderer->Material()->Vectors["_MainTex_ST"] = {1, 1, -1, 0};
    EXPECT_EQ(Middle(), Pixel(255, 0, 255, 255));

    mesh->SetPoints({{6, 6, 0}, {6, 9, 0}, {9, 9, 0}}); // the second triangle goes with its point
    EXPECT_EQ(Middle(), BLACK);
    // This pixel has its middle at (6.5, 8.5), inside the triangle that is left. Its three points
    // keep their colours and uvs.
    EXPECT_EQ(Draw().At(26, 18), Pixel(255, 0, 255, 255));
    EXPECT_EQ(mesh->Triangles(0), (std::vector<int32_t>{0, 1, 2}));
    EXPECT_THROW(mesh->SetTriangles({0, 1, 3}, 0), std::invalid_argument);
    EXPECT_THROW(mesh->SetNormals({{0, 0, 1}}), std::invalid_argument);
    mesh->Clear();
    EXPECT_EQ(Draw().At(26, 18), BLACK);
}

TEST_F(Meshes, OfOneMaterialAreDrawnTogether)
{
    AddCamera();
    std::vector<MeshRenderer *> all;
    // 40 columns by 20 rows of squares one unit wide, so each fills one pixel: number 799 is at
    // column 39, row 19.
    for (int i = 0; i < 800; ++i) all.push_back(Add(Square(0.5f), {i % 40 - 19.5f, i / 40 - 9.5f, 0}, GREENISH, PLAIN));
    for (MeshRenderer *renderer : all) renderer->SetMaterial(all[0]->Material());
    Picture picture = Draw();
    EXPECT_EQ(FrameCost::Last.DrawCalls, 1);
    EXPECT_EQ(std::ranges::count(picture.Pixels(), GREEN), 800);

    all[5]->Transform().Move({0, 0, -20}); // behind the camera
    DestroyNow(&all[0]->Owner());
    all[799]->Owner().SetActive(false);
    // Four squares vanish in four ways: behind the camera, destroyed, inactive or without points.
    // The other 796 must stay.
    all[3]->OwnMesh()->SetPoints({});
    picture = Draw();
    EXPECT_EQ(std::ranges::count(picture.Pixels(), GREEN), 796);
    EXPECT_EQ(picture.At(5, 0), BLACK);
    EXPECT_EQ(picture.At(39, 19), BLACK);
    all[5]->Transform().Move({0, 0, 20});
    EXPECT_EQ(Draw().At(5, 0), GREEN);
}

TEST_F(Meshes, HaveMaterialsOfTheirOwnWhereAsked)
{
    AddCamera();
    MeshRenderer *left = Add(Square(3), {-5, 0, 0}, REDDISH, PLAIN), *right = Add(Square(3), {5, 0, 0}, REDDISH);
    Material *asset = left->Material();
    EXPECT_EQ(left->OwnMaterial(), asset) << "what was made in the game belongs to nobody else";
    asset->SetShared(true);
    right->SetMaterial(asset);
    // A Ref, as the test asks later whether the material still exists; holding it doesn't keep the
    // material alive.
    Ref<Material> own = right->OwnMaterial();
    EXPECT_EQ(own->Name(), "test (Instance)");
    EXPECT_EQ(right->OwnMaterial(), own.Get());
    own->Colors["_Color"] = GREENISH;
    Picture picture = Draw();
    EXPECT_EQ(picture.At(15, 10), RED);
    EXPECT_EQ(picture.At(25, 10), GREEN);

    left->SetMaterial(own.Get());
    Destroy(&right->Owner());
    EXPECT_EQ(Draw().At(15, 10), GREEN);
    left->SetMaterial(asset);
    EXPECT_EQ(Draw().At(15, 10), RED);
    EXPECT_FALSE(own) << "nobody shows it any more";

    // Whoever shares one gets another as soon as it asks for its own: copies of an object do.
    own = left->OwnMaterial();
    // The copy starts with the same material as left, so its OwnMaterial() has to make another, or
    // left would turn green too.
    auto *twin = SceneObject::Copy(left->Owner())->Get<MeshRenderer>();
    twin->Transform().SetPosition({5, 0, 0});
    twin->OwnMaterial()->Colors["_Color"] = GREENISH;
    picture = Draw();
    EXPECT_EQ(picture.At(15, 10), RED);
    EXPECT_EQ(picture.At(25, 10), GREEN);
    EXPECT_EQ(left->OwnMaterial(), own.Get());
    EXPECT_EQ(twin->Material()->Name(), "test (Instance)");
    left->SetMaterial(asset);
    left->OwnMaterial();
    Draw();
    EXPECT_FALSE(own) << "another one has taken its place";
    left->SetMaterial(asset);
    asset->SetShared(false);
}
