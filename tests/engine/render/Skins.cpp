/*
 * Draws a mesh of two squares that hang on two bones, and checks where they land, how much work
 * that took and how shapes and normals change. The fixture builds character, bones, mesh and
 * renderer; a test moves a bone or spoils some of the data, then draws a frame and reads pixels or
 * the costs of the last frame. The pose is worked out while a frame is drawn, so a change shows in
 * the next picture.
 */
#include "Stage.h"

#include "engine/animation/AnimationClip.h"
#include "engine/render/FrameCost.h"
#include "engine/render/SkinnedRenderer.h"

using namespace Engine;

namespace
{
constexpr float SIZE = 2;

/// Two green squares of four by four pixels, each carried by a bone: the left one at -10, the right one at 10.
class Skins : public Stage
{
protected:
    Skins()
    {
        AddCamera();
        std::vector<MeshVertex> vertices;
        Mesh::Indices indices;
        for (const float x : {-10.0f, 10.0f})
        {
            const auto first = uint32_t(vertices.size());
            for (const Vector2 corner : {Vector2(-1, -1), Vector2(-1, 1), Vector2(1, 1), Vector2(1, -1)})
                vertices.push_back({.Position = {x + corner.x * SIZE, corner.y * SIZE, 0}});
            for (const uint32_t index : {0, 1, 2, 2, 3, 0}) indices.push_back(first + index);
        }
        mMesh->Set(vertices, {indices});
        // Corners 0 to 3 give i / 4 = 0, the left bone, and 4 to 7 give 1, the right one, with
        // full weight.
        for (uint16_t i = 0; i < 8; ++i) mMesh->Holds.push_back({{uint16_t(i / 4)}, {1, 0, 0, 0}});
        mMesh->Shapes = {{"up", std::vector<Vector3>(8, {0, 6, 0}), {}},
                         {"right", std::vector<Vector3>(4, {6, 0, 0}), {}}}; // the left square alone
        Keep(mMesh);
        mRenderer->Mesh = mMesh;
        for (const float x : {-10.0f, 10.0f})
        {
            Transform &bone = SceneObject::Make("Bone", &mCharacter->Transform())->Transform();
            bone.SetLocalPosition({x, 0, 0});
            // Taken while the bone is at rest, with the mesh's space equal to the world. Later
            // this matrix and the bone's own cancel out until the bone moves.
            mMesh->FromMeshToBones.push_back(bone.FromWorld());
            mRenderer->Bones.push_back(&bone);
        }
        Material *material = Material::Of(nullptr);
        material->Colors["_Color"] = {0, 1, 0, 1};
        mRenderer->SetMaterial(material);
        Keep(material);
    }

    Mesh *mMesh = New<Mesh>("squares");
    SceneObject *mCharacter = SceneObject::Make("Character");
    // Hides the Stage's member of the same name, which stays the renderer of the surface. It needs
    // mCharacter, so it is declared after it.
    SkinnedRenderer *mRenderer = SceneObject::Make("Body", &mCharacter->Transform())->Add<SkinnedRenderer>();
};
}

TEST_F(Skins, FollowTheirBonesWhateverBecomesOfThem)
{
    const auto expect = [&](Vector2 aLeft, Vector2 aRight, const char *aWhen)
    {
        const Picture picture = Draw();
        for (const Vector2 place : {aLeft, aRight})
            EXPECT_EQ(picture.At(int32_t(place.x), int32_t(place.y)), GREEN) << aWhen << ", at " << place.x;
        // Two squares of 16 pixels make 32; a corner that strays would change the count even where
        // the middles are still green.
        EXPECT_EQ(std::ranges::count(picture.Pixels(), GREEN), 32) << aWhen;
    };
    Transform &left = *mRenderer->Bones[0], &right = *mRenderer->Bones[1];
    expect({10, 10}, {30, 10}, "at rest");
    left.SetLocalPosition({-10, 5, 0});
    expect({10, 15}, {30, 10}, "moved");
    mRenderer->Transform().SetPosition({3, 0, 0});
    expect({10, 15}, {30, 10}, "with the object elsewhere");

    // The copy's renderer must follow the copied bones. Those stand at heights 5 and 0 below a
    // character at -5, so the squares land at 10 and 5, while the original is switched off.
    SceneObject *copy = SceneObject::Copy(*mCharacter);
    mCharacter->SetActive(false);
    copy->Transform().SetPosition({0, -5, 0});
    expect({10, 10}, {30, 5}, "as a copy with bones of its own");
    copy->Transform().SetLocalScale({-1, 1, 1});
    expect({30, 10}, {10, 5}, "in a mirror");
    DestroyNow(copy);
    mCharacter->SetActive(true);

    // Weights count by their share of the sum: 0.5 alone and 3 alone both move a corner fully. The
    // unknown bone 7 has no weight and does no harm.
    mMesh->Holds[0].Weights = mMesh->Holds[1].Weights = {0.5f, 0, 0, 0}; // a sum below 1
    mMesh->Holds[2] = {{0, 0, 7, 0}, {3, 0, 0, 0}};
    right.SetLocalPosition({10, 5, 0});
    expect({10, 15}, {30, 15}, "with odd weights");
    mRenderer->Transform().SetPosition({});
    // Corners 4 and 5 name a bone that isn't there, 6 and 7 have no weight at all. They stay where
    // the mesh has them, at height 10, though the right bone is at 4.
    for (size_t i = 4; i < 8; ++i)
        mMesh->Holds[i] = i < 6 ? Mesh::Hold{{9}, {1, 0, 0, 0}} : Mesh::Hold{{1}, Vector4(0)};
    right.SetLocalPosition({10, 4, 0});
    expect({10, 15}, {30, 10}, "held by a bone that the mesh doesn't know, and by none");
    DestroyNow(&left.Owner());
    expect({10, 10}, {30, 10}, "without that bone");
    mRenderer->Bones.clear();
    expect({10, 10}, {30, 10}, "without any");

    auto *other = New<Mesh>("other");
    Keep(other);
    mRenderer->Mesh = other;
    EXPECT_EQ(std::ranges::count(Draw().Pixels(), GREEN), 0);
    // Copies corners and triangles but no holds, so the new mesh is drawn at rest. It must happen
    // before the old mesh is destroyed.
    other->Set(mMesh->Vertices(), mMesh->Parts());
    DestroyNow(mMesh);
    expect({10, 10}, {30, 10}, "as another mesh");
    DestroyNow(other);
    EXPECT_EQ(std::ranges::count(Draw().Pixels(), GREEN), 0);
}

TEST_F(Skins, ArePosedOnceForAllWhoSeeThem)
{
    AddCamera()->Order = 1;
    const auto expect = [&](int32_t aCalls, int32_t aPosed, const char *aWhen)
    {
        Draw();
        EXPECT_EQ(FrameCost::Last.DrawCalls, aCalls) << aWhen;
        EXPECT_EQ(FrameCost::Last.Uploaded, aPosed) << aWhen;
    };
    // Two cameras make 2 calls. The 16 are the 8 corners of the mesh and the 8 posed ones, which
    // both cameras share.
    expect(2, 16, "at first, with the mesh itself");
    expect(2, 0, "at rest");
    Transform &bone = *mRenderer->Bones[0];
    bone.SetLocalPosition({-10, 5, 0});
    expect(2, 8, "moved");
    mCharacter->Transform().SetPosition({0, 40, 0});
    expect(0, 0, "out of sight");
    bone.SetLocalPosition({-10, -40, 0});
    expect(2, 8, "with one bone in sight");
    bone.SetLocalPosition({-10, 0, 0});
    expect(0, 0, "out of sight again");
    // The corners are still at height 40, beyond the 10 that the cameras see; the wider bounds
    // alone bring back the calls and the pose.
    mMesh->SetBounds({{}, Vector3(50)});
    expect(2, 8, "with a shader that may move it into sight");
}

TEST_F(Skins, AreTimedWhileSomebodyAsks)
{
    Transform &bone = *mRenderer->Bones[0];
    for (const bool isTimed : {false, true, false})
    {
        FrameCost::IsTimed = isTimed;
        // A resting skin isn't posed again, so without this step there would be nothing to time.
        bone.Move({0, 0.1f, 0});
        Draw();
        EXPECT_EQ(FrameCost::Last.Skinning > 0, isTimed);
        EXPECT_EQ(FrameCost::Last.Submission > FrameCost::Last.Skinning, isTimed);
    }
    EXPECT_EQ(FrameCost::Last.KeptCalls, FrameCost::Last.DrawCalls);
}

TEST_F(Skins, HaveShapesThatScriptsAndAnimationsMove)
{
    mRenderer->ShapeWeights["up"] = 100;
    mRenderer->SetShapeWeight(1, 50);
    mRenderer->SetShapeWeight(2, 50); // there is none
    EXPECT_EQ(mRenderer->ShapeWeight(0), 100);
    Picture picture = Draw();
    // "up" at 100 lifts by 6, from 10 to 16; "right" at 50 moves the left square by half of 6,
    // from 10 to 13.
    EXPECT_EQ(picture.At(13, 16), GREEN);
    EXPECT_EQ(picture.At(30, 16), GREEN);
    EXPECT_EQ(picture.At(13, 10), BLACK);

    auto *clip = New<AnimationClip>();
    Keep(clip);
    clip->Tracks = {{"Body", &ClassOf<SkinnedRenderer>(), "ShapeWeights.up", AnimationCurve::Linear(0, 100, 1, 0), {}}};
    clip->Sample(*mCharacter, 1);
    picture = Draw();
    EXPECT_EQ(picture.At(13, 10), GREEN);
    EXPECT_EQ(picture.At(30, 10), GREEN);
}

TEST_F(Skins, TurnTheirNormals)
{
    const std::string shader = "#pragma fragment\nvoid main() { result = vec4(max(normal, 0.0), 1); }";
    mRenderer->Material()->Shader = New<Shader>("normals", shader, ShaderText::Read(shader));
    Keep(mRenderer->Material()->Shader.Get());
    mMesh->SetNormals(std::vector<Vector3>(8, {1, 0, 0}));
    EXPECT_EQ(Draw().At(10, 10), RED);
    mRenderer->Bones[0]->SetLocalAngles({0, 0, 90});
    EXPECT_EQ(Draw().At(10, 10), GREEN);
    // The turned normal (0, 1, 0) is mirrored to (0, -1, 0), which the shader cuts off at 0.
    mCharacter->Transform().SetLocalScale({1, -1, 1});
    EXPECT_EQ(Draw().At(10, 10), BLACK);
    // At full weight the normal becomes 1 - 2 = -1 along x; the bone turns it to -y and the mirror
    // to +y, hence green. The points are cleared so that the square stays under the pixel that is
    // read.
    mMesh->Shapes[0].Normals.assign(8, {-2, 0, 0});
    mRenderer->SetShapeWeight(0, 100);
    mMesh->Shapes[0].Points.clear();
    EXPECT_EQ(Draw().At(10, 10), GREEN);
}
