/*
 * Measures the drawing of 3,000 meshes with materials that differ in many or few values, and of 50
 * skinned characters, plain and lit. Each measure builds its scene, times it with MeasureFrames,
 * destroys its assets and ends the application. Only the plain characters can fail: Body makes and
 * poses them, Bound draws a still of them with bare OpenGL, and Compare sets the engine's whole
 * frame against that. The surface and the renderer are made once in main and have to outlive every
 * measure.
 */
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Renderer.h"
#include "engine/render/SkinnedRenderer.h"
#include "engine/scene/SceneObject.h"
#include "support/Compare.h"
#include "support/Frames.h"
#include "support/Tiles.h"
#include "support/Triangles.h"

#include <cmath>
#include <glm/gtc/constants.hpp>

using namespace Engine;

namespace
{
constexpr int32_t WIDTH = 1280, HEIGHT = 720;

// How many uniforms the shader has, and how many of them differ in the harder measure.
constexpr int VALUES = 40;

/// Larger meshes, each with a material of its own, whose shader takes many values. So many of them differ.
void MeasureMaterials(const std::string &aWork, Surface &aSurface, int aDifferent)
{
    constexpr int COUNT = 3000, CORNERS = 300;
    SceneObject::Make("Camera")->Add<Camera>()->Height = HEIGHT;
    std::string source = "#pragma fragment\n", sum;
    for (int i = 0; i < VALUES; ++i)
    {
        source += "uniform vec4 value" + std::to_string(i) + ";\n";
        sum += " + value" + std::to_string(i);
    }
    // Each value is added in, as a GLSL compiler may drop a uniform that nothing reads. The sum
    // begins with a plus, which the vec4(0) before it takes up.
    source += "void main() { result = vec4(0)" + sum + "; }\n";
    std::vector<Asset *> assets;
    // Notes the asset for the end and gives it back with its own type, so that it can wrap a call
    // in place.
    const auto keep = [&](auto *aAsset)
    {
        assets.push_back(aAsset);
        return aAsset;
    };
    auto *shader = keep(New<Shader>("values", source, ShaderText::Read(source)));
    std::vector<MeshVertex> corners(CORNERS);
    Mesh::Indices indices;
    for (int i = 0; i < CORNERS; ++i)
    {
        // 100 triangles in a square of 10 by 10, three corners after one another. Corner 34
        // belongs to triangle 11, in column 1 and row 1, and as its second corner it lies at (1,
        // 2).
        const Vector2 place = Vector2(i / 3 % 10, i / 30) + (i % 3 ? Vector2(i % 3 == 1 ? 0 : 1, 1) : Vector2(0));
        corners[size_t(i)].Position = Vector3(place, 0);
        indices.push_back(uint32_t(i));
    }
    for (int i = 0; i < COUNT; ++i)
    {
        auto *rock = SceneObject::Make("Rock")->Add<MeshRenderer>();
        // 75 columns and 40 rows; with their size of 10, the rocks reach from (-637, -360) to
        // (631, 352) and stay in the picture.
        rock->Transform().SetPosition({i % 75 * 17 - 637, i / 75 * 18 - 360, 10});
        auto *mesh = keep(New<Mesh>("rock"));
        mesh->Set(corners, {indices});
        rock->SetMesh(mesh);
        Material *material = keep(Material::Of(shader));
        // The first aDifferent values change from rock to rock and repeat after 100; the others
        // are 50 / 4000. At most, 40 values of 99 / 4000 add up to 0.99, so the colour isn't cut
        // off at 1.
        for (int j = 0; j < VALUES; ++j)
            material->Vectors["value" + std::to_string(j)] = Vector4(float(j < aDifferent ? i % 100 : 50) / 4000);
        rock->SetMaterial(material);
    }
    MeasureFrames(aWork + "_" + std::to_string(COUNT), aSurface, [](int) {});
    for (Asset *asset : assets) DestroyNow(asset);
    Application::End();
}

/// Five limbs of six bones each: 1,000 points, 1,980 triangles.
struct Body
{
    // A limb has 20 * 10 = 200 points. Its sides take 19 * 10 * 2 = 380 triangles and its two ends
    // 8 each, which makes 396, and 1,980 for five.
    static constexpr int LIMBS = 5, BONES = 6, RINGS = 20, CORNERS = 10;

    Body()
    {
        std::vector<MeshVertex> vertices;
        Mesh::Indices indices;
        const auto add = [&](int aA, int aB, int aC) {
            indices.insert(indices.end(), {uint32_t(aA), uint32_t(aB), uint32_t(aC)});
        };
        for (int limb = 0; limb < LIMBS; ++limb)
        {
            const int first = int(vertices.size());
            for (int i = 0; i < RINGS * CORNERS; ++i)
            {
                const int ring = i / CORNERS, corner = i % CORNERS;
                const float angle = float(corner) / CORNERS * glm::two_pi<float>();
                // Height counted in bones, from 0 at the first ring to 6 at the last.
                const float along = float(ring) / (RINGS - 1) * BONES;
                const Vector3 way(std::sin(angle), 0, std::cos(angle));
                vertices.push_back({.Position = way * 4.0f + Vector3(0, along * 9, 0),
                                    .Normal = way,
                                    .Uv = {float(corner) / CORNERS, along / BONES}});
                // Each point hangs on its own bone and the next.
                const float part = along - std::floor(along);
                // Ring 10 lies at 3.16, so bone 3 holds it with 0.84 and bone 4 with 0.16. At the
                // tip both numbers are clamped to bone 5, whose two weights still add up to 1.
                const int bone = std::min(int(along), BONES - 1), next = std::min(bone + 1, BONES - 1);
                Mesh->Holds.push_back(
                    {{uint16_t(limb * BONES + bone), uint16_t(limb * BONES + next)}, {1 - part, part, 0, 0}});
                // The last ring has none above it to be joined to.
                if (ring + 1 == RINGS) continue;
                // The remainder closes the ring: beside corner 9 comes corner 0 of the same ring.
                const int below = first + i, beside = first + ring * CORNERS + (corner + 1) % CORNERS;
                add(below, below + CORNERS, beside + CORNERS);
                add(beside + CORNERS, beside, below);
            }
            for (const int end : {first, first + (RINGS - 1) * CORNERS})
                for (int i = 1; i + 1 < CORNERS; ++i)
                    if (end == first) add(end, end + i, end + i + 1);
                    else add(end, end + i + 1, end + i);
        }
        Mesh->Set(vertices, {indices});
        // Bone b of a limb rests at height 9 * b, so its matrix takes that away. The order, limb
        // by limb, has to be the one that Holds counts in and Make adds the bones in.
        for (int i = 0; i < LIMBS * BONES; ++i)
            Mesh->FromMeshToBones.push_back(glm::translate(Matrix(1), {0, float(i % BONES) * -9, 0}));
    }

    SkinnedRenderer *Make(Vector3 aPosition, Material *aMaterial) const
    {
        auto *character = SceneObject::Make("Character")->Add<SkinnedRenderer>();
        character->Transform().SetPosition(aPosition);
        character->Mesh = Mesh;
        character->SetMaterial(aMaterial);
        for (int i = 0; i < LIMBS * BONES; ++i)
        {
            // The first bone of a limb hangs on the character, each other one on the bone before
            // it, so a turn carries on to the tip.
            Transform *above = i % BONES ? character->Bones.back().Get() : &character->Transform();
            Transform &bone = SceneObject::Make("Bone", above)->Transform();
            bone.SetLocalPosition({0, i % BONES ? 9 : 0, 0});
            character->Bones.emplace_back(&bone);
        }
        return character;
    }
    static void Pose(const SkinnedRenderer &aCharacter, float aTime)
    {
        for (int i = 0; i < LIMBS * BONES; ++i)
        {
            // A limb's first bone keeps a fixed angle. In the mesh all limbs lie in one place, and
            // steps of 1.26, a fifth of a full turn, spread them into a star. The other bones
            // swing by up to 0.3.
            const float angle = i % BONES ? std::sin(aTime + float(i)) * 0.3f : float(i / BONES) * 1.26f;
            aCharacter.Bones[size_t(i)]->SetLocalRotation(glm::angleAxis(angle, Vector3(0, 0, 1)));
        }
    }

    // Made before the constructor's body runs, which fills it. Body doesn't destroy it; whoever
    // makes the Body has to.
    Engine::Mesh *Mesh = New<Engine::Mesh>("body");
};

/// The same picture without any engine: what bones do to it is worked out beforehand.
class Bound
{
public:
    // The pose is taken here, once, so the characters have to be posed already. Later moves don't
    // change this picture.
    Bound(const std::vector<SkinnedRenderer *> &aCharacters, const Camera &aCamera, Texture &aPicture)
        : mPicture(&aPicture), mTriangles(Pose(aCharacters, aCamera.ToView(float(WIDTH) / HEIGHT)))
    {
    }

    void Draw() const
    {
        // Has to come before glClear, which leaves the depth as it is while the mask is off. Draw
        // sets all the state it needs, as frames of the engine run between its calls.
        glDepthMask(true);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        glUseProgram(mProgram);
        glActiveTexture(GL_TEXTURE0);
        mPicture->Use(true); // with mipmaps, as bodies have them
        glDisable(GL_BLEND);
        glEnable(GL_DEPTH_TEST);
        glEnable(GL_CULL_FACE);
        glFrontFace(GL_CW);
        mTriangles.Draw();
    }

private:
    static Triangles Pose(const std::vector<SkinnedRenderer *> &aCharacters, const Matrix &aToView)
    {
        std::vector<Triangles::Corner> corners;
        std::vector<uint32_t> indices;
        for (const SkinnedRenderer *character : aCharacters)
        {
            const Mesh &mesh = *character->Mesh;
            // Offset by the corners so far, so this has to come before the character's own are
            // added: point 0 of the second character is corner 1000.
            for (const uint32_t index : mesh.Parts()[0]) indices.push_back(uint32_t(corners.size()) + index);
            for (size_t i = 0; i < mesh.Vertices().size(); ++i)
            {
                Vector4 place(0);
                // Body gives each point two bones; its other two weights are 0.
                for (int j = 0; j < 2; ++j)
                {
                    const uint16_t bone = mesh.Holds[i].Bones[size_t(j)];
                    place += character->Bones[bone]->ToWorld() * mesh.FromMeshToBones[bone] *
                             Vector4(mesh.Vertices()[i].Position, 1) * mesh.Holds[i].Weights[j];
                }
                // Dropping w, which the shader sets to 1 again, is right only for a view without
                // perspective.
                corners.push_back({Vector3(aToView * place), mesh.Vertices()[i].Uv});
            }
        }
        return {corners, indices};
    }

    Texture *mPicture;
    Triangles mTriangles;
    GLuint mProgram = Triangles::MakeProgram(
        "#version 300 es\nlayout(location = 0) in vec3 place; layout(location = 1) in vec2 corner; out vec2 uv; void "
        "main() { uv = corner; gl_Position = vec4(place, 1); }",
        "#version 300 es\nprecision highp float; in vec2 uv; uniform sampler2D image; out vec4 color; void main() { "
        "color = texture(image, uv); }");
};

/// Characters that all move. Lit, they have the usual material, and a sun without shadows; otherwise the same picture
/// without any engine bounds them.
bool MeasureCharacters(Surface &aSurface, bool aIsLit)
{
    auto *camera = SceneObject::Make("Camera")->Add<Camera>();
    camera->Transform().SetPosition({0, 0, -100});
    camera->Height = HEIGHT;
    const Body body;
    Texture *picture = MakeAtlas();
    Shader *shader = MakePlainShader("2000");
    Material *material = Material::Of(aIsLit ? nullptr : shader);
    material->Textures["_MainTex"] = picture;
    if (aIsLit)
    {
        auto *sun = SceneObject::Make("Sun")->Add<Light>();
        sun->Transform().SetLocalRotation(FromEuler({40, 30, 0}));
        sun->Shadow = 0;
    }
    std::vector<SkinnedRenderer *> characters;
    for (int i = 0; i < 50; ++i) characters.push_back(body.Make({i % 10 * 120 - 540, i / 10 * 130 - 260, 0}, material));
    const auto pose = [&](int aFrame)
    {
        // Each character is one radian ahead of the one before, so they don't move in step.
        for (size_t i = 0; i < characters.size(); ++i) Body::Pose(*characters[i], float(aFrame) / 20 + float(i));
    };
    MeasureFrames(aIsLit ? "characters_lit" : "characters", aSurface, pose);

    bool reached = true;
    if (!aIsLit)
    {
        // Made after MeasureFrames, which has posed the characters. The block ends it before the
        // picture it points to is destroyed.
        const Bound bound(characters, *camera, *picture);
        int frame = 0;
        const auto draw = [&]
        {
            // Posing counts towards the engine's time, while the bound's corners are ready
            // beforehand. Both sides present, so that cost is in each.
            pose(++frame);
            Frame::Run(1.0 / 60);
            aSurface.Present();
        };
        const auto drawBound = [&]
        {
            aSurface.Target();
            bound.Draw();
            aSurface.Present();
        };
        reached = Compare({"a frame of 50 moving characters", draw, "Mesa alone", drawBound, 1.25});
    }
    // The type is spelled out, as pointers to different classes don't make a list by themselves.
    // The material goes before the shader and the picture it uses.
    for (Object *object : std::initializer_list<Object *>{body.Mesh, material, shader, picture}) DestroyNow(object);
    Application::End();
    return reached;
}
}

int main(int aCount, char **aNames)
{
    const Wanted isWanted(aCount, aNames);
    const auto surface = Surface::Open({.Width = WIDTH, .Height = HEIGHT, .VerticalSync = false});
    const Renderer renderer(*surface);
    if (isWanted("materials")) MeasureMaterials("materials", *surface, VALUES);
    if (isWanted("like_materials")) MeasureMaterials("like_materials", *surface, 2);
    // A measure that isn't asked for counts as reached. The lit one has no bound to be held
    // against, so its answer is left aside.
    const bool reached = !isWanted("characters") || MeasureCharacters(*surface, false);
    if (isWanted("characters_lit")) MeasureCharacters(*surface, true);
    return reached ? 0 : 1;
}
