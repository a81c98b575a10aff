/*
 * Measures how long ShadowMapRenderer takes for one map, against bare GL calls that draw the same
 * hulls into a map of the same size. CompareMaps builds the scene, runs a frame, and gives the
 * view of the shadow camera to Bound. Bound works out the vertices in map space once, ahead of the
 * timing, so casters and light must stay where they are from then on. Both sides end with
 * glFinish, so the pixels count.
 */
#include "client/sky/shadows/ShadowMapRenderer.h"

#include "client/config/records/PScrObjDataManager.h"
#include "engine/core/Files.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Renderer.h"
#include "engine/render/View.h"
#include "engine/scene/Frame.h"
#include "support/Compare.h"
#include "support/Triangles.h"

#include <numbers>

using namespace Engine;

namespace
{
constexpr ShadowMapRenderer::Dimension SIZE = ShadowMapRenderer::Dimension::x512; // as in the sample's battles

/// As many triangles as a small ship.
Mesh *MakeHull()
{
    // Gives 33 * 17 = 561 points and 32 * 16 * 2 = 1024 triangles. The points at x = ROUND lie on
    // those at 0 and close the round.
    constexpr int32_t ROUND = 32, HIGH = 16;
    std::vector<Vector3> points;
    std::vector<int32_t> triangles;
    for (int32_t y = 0; y <= HIGH; ++y)
        for (int32_t x = 0; x <= ROUND; ++x)
        {
            const float along = 2 * std::numbers::pi_v<float> * float(x) / ROUND,
                        up = std::numbers::pi_v<float> * float(y) / HIGH;
            points.emplace_back(std::sin(along) * std::sin(up), 1 - std::cos(up), std::cos(along) * std::sin(up) * 3);
            const int32_t at = y * (ROUND + 1) + x;
            // The last row and column only complete the quads before them. For at = 0 the two
            // triangles are 0, 1, 33 and 33, 1, 34.
            if (x == ROUND || y == HIGH) continue;
            for (const int32_t corner : {0, 1, ROUND + 1, ROUND + 1, 1, ROUND + 2}) triangles.push_back(at + corner);
        }
    auto *mesh = New<Mesh>("hull");
    mesh->SetPoints(points);
    mesh->SetTriangles(triangles, 0);
    return mesh;
}

/// The same without any engine: the triangles, and the two rounds that soften them.
class Bound
{
public:
    Bound(const std::vector<MeshRenderer *> &aCasters, const Matrix &aToMap) : mShips(Place(aCasters, aToMap)) {}

    void Draw()
    {
        // The state is set anew each time, as the engine's own drawing may have left other values.
        // The masks come before glClear because it obeys them too.
        glEnable(GL_CULL_FACE);
        glFrontFace(GL_CW);
        glDisable(GL_BLEND);
        glColorMask(true, true, true, true);
        glEnable(GL_DEPTH_TEST);
        glDepthMask(true);
        mMap->Target();
        glClearColor(0, 0, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        glUseProgram(mCast);
        mShips.Draw();
        // The second round draws into the map itself, where the ships' depths could still reject
        // its pixels.
        glDisable(GL_DEPTH_TEST);
        // Sideways into the half, then upright back into the map: a texture can't be read while it
        // is being drawn to.
        Soften(*mMap, *mHalf, {1, 0});
        Soften(*mHalf, *mMap, {0, 1});
        glFinish();
    }

private:
    static Triangles Place(const std::vector<MeshRenderer *> &aCasters, const Matrix &aToMap)
    {
        std::vector<Triangles::Corner> corners;
        std::vector<uint32_t> indices;
        for (const MeshRenderer *caster : aCasters)
        {
            if (!View(aToMap).Sees(caster->Bounds())) continue;
            // The indices go in before the corners, while corners.size() is still where this ship
            // begins: after 561 corners, index 0 becomes 561.
            for (const uint32_t index : caster->Mesh()->Parts()[0]) indices.push_back(uint32_t(corners.size()) + index);
            const Matrix way = aToMap * caster->Transform().ToWorld();
            for (const MeshVertex &vertex : caster->Mesh()->Vertices())
                corners.push_back({Vector3(way * Vector4(vertex.Position, 1)), {}});
        }
        return {corners, indices};
    }
    void Soften(RenderTexture &aFrom, RenderTexture &aTo, const Vector2 &aWay) const
    {
        aTo.Target();
        aFrom.Use(false);
        glUseProgram(mSoften);
        // One texel of the full map, 1 / 512. It fits the half as well, which is narrower but as
        // high, and is read upright only. The value goes to the program in use, so glUseProgram
        // has to come first.
        glUniform2f(0, aWay.x / float(SIZE), aWay.y / float(SIZE));
        mSquare.Draw();
    }
    static GLuint Make(const char *aFragment)
    {
        // The places are in clip space already, so the shader needs no matrix.
        return Triangles::MakeProgram("#version 310 es\nlayout(location = 0) in vec3 place; out vec2 uv; void main() { "
                                      "uv = place.xy * 0.5 + 0.5; gl_Position = vec4(place, 1); }",
                                      aFragment);
    }

    const TargetForm mForm{.Width = int32_t(SIZE), .Height = int32_t(SIZE), .Format = TargetForm::EFormat::TWO};
    RenderTexture *mMap = New<RenderTexture>("map", mForm);
    RenderTexture *mHalf = New<RenderTexture>("half", TargetForm{.Width = int32_t(SIZE) / 2,
                                                                 .Height = int32_t(SIZE),
                                                                 .Format = TargetForm::EFormat::ONE,
                                                                 .HasDepth = false});
    GLuint mCast = Make("#version 310 es\nprecision highp float; out vec4 color; void main() { color = vec4(1); }");
    // The weights add up to 0.3 + 2 * 0.23 + 2 * 0.12 = 1, so an even area keeps its value.
    GLuint mSoften = Make(R"(#version 310 es
precision highp float;
in highp vec2 uv;
layout(location = 0) uniform highp vec2 way;
uniform sampler2D map;
out vec4 color;
void main()
{
    highp vec2 far = way * 2.2;
    color = vec4(texture(map, uv).r * 0.3 + (texture(map, uv + way).r + texture(map, uv - way).r) * 0.23 +
                 (texture(map, uv + far).r + texture(map, uv - far).r) * 0.12);
})");
    const Triangles mShips;
    // One triangle that reaches beyond the target and so covers all of it. The order 0, 2, 1 makes
    // it clockwise, which Draw has declared the front; 0, 1, 2 would be culled.
    const Triangles mSquare{{{{{-1, -1, 0}, {}}, {{3, -1, 0}, {}}, {{-1, 3, 0}, {}}}}, {{0, 2, 1}}};
};

Shader *Sample(const std::string &aName)
{
    const Bytes bytes = Files::Read(std::string(SAMPLE_CONTENT "/Assets/GameResources/Shadows/") + aName);
    const std::string text(bytes.begin(), bytes.end());
    return New<Shader>(aName, text, ShaderText::Read(text));
}

bool CompareMaps(int32_t aCasters)
{
    ShadowMapRenderer::textureSize = SIZE;
    auto *shaders = SceneObject::Make("Shaders")->Add<PScrObjData::PScrObjDataManager>();
    shaders->replacementShadowShader = Sample("cast.shader");
    shaders->processShadowShader = Sample("soften.shader");
    auto *camera = SceneObject::Make("Camera")->Add<Camera>();
    camera->FieldOfView = 40;
    camera->Transform().SetPosition({0, 10, 0});
    Mesh *hull = MakeHull();
    std::vector<MeshRenderer *> casters;
    for (int32_t i = 0; i < aCasters; ++i)
    {
        casters.push_back(SceneObject::Make("Ship")->Add<MeshRenderer>());
        casters.back()->SetMesh(hull);
        // Rows of ten, from x = -20 to 16: ship 37 stands at x = 8, z = 44.
        casters.back()->Transform().SetPosition({i % 10 * 4 - 20, 0, 35 + i / 10 * 3});
    }
    auto *shadows = camera->Owner().Add<ShadowMapRenderer>();
    shadows->castShadowLayers = 1;
    shadows->lightTransform = &SceneObject::Make("Sun")->Transform();
    shadows->lightTransform->SetAngles({50, 40, 0});
    // A frame has to run first: the next line looks up "_Shadow Camera", which nothing in this
    // function makes itself.
    Frame::Run(0.01);
    Bound bound(casters, SceneObject::Find("_Shadow Camera")->Get<Camera>()->ToView(1));
    const bool reached = Compare({"a map of " + std::to_string(aCasters) + " casters",
                                  [&]
                                  {
                                      shadows->RenderShadowMap();
                                      glFinish();
                                  },
                                  "Mesa alone", [&] { bound.Draw(); }, 1.5});
    Application::End();
    return reached;
}
}

int main()
{
    const auto surface = Surface::Open({.Width = 1280, .Height = 720, .Kind = Surface::EKind::OFF_SCREEN});
    const Renderer renderer(*surface);
    bool reached = true;
    // With &= the map of 100 casters is measured even if the one of 10 misses its aim.
    for (const int32_t count : {10, 100}) reached &= CompareMaps(count);
    return reached ? 0 : 1;
}
