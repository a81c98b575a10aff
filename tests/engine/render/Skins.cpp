#include "Stage.h"

#include "engine/animation/AnimationClip.h"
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
        for (uint16_t i = 0; i < 8; ++i) mMesh->Holds.push_back({{uint16_t(i / 4)}, {1, 0, 0, 0}});
        mMesh->Shapes = {{"up", std::vector<Vector3>(8, {0, 6, 0}), {}},
                         {"right", std::vector<Vector3>(4, {6, 0, 0}), {}}}; // the left square alone
        Keep(mMesh);
        mRenderer->Mesh = mMesh;
        for (const float x : {-10.0f, 10.0f})
        {
            Transform &bone = SceneObject::Make("Bone", &mCharacter->Transform())->Transform();
            bone.SetLocalPosition({x, 0, 0});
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
    SkinnedRenderer *mRenderer = SceneObject::Make("Body", &mCharacter->Transform())->Add<SkinnedRenderer>();
};
}

TEST_F(Skins, HaveShapesThatScriptsAndAnimationsMove)
{
    mRenderer->ShapeWeights["up"] = 100;
    mRenderer->SetShapeWeight(1, 50);
    mRenderer->SetShapeWeight(2, 50); // there is none
    EXPECT_EQ(mRenderer->ShapeWeight(0), 100);
    Picture picture = Draw();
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
