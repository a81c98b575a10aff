#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"
#include "support/Frames.h"

#include <cmath>

using namespace Engine;

namespace
{
constexpr int32_t WIDTH = 1280, HEIGHT = 720;

/// Four tiles side by side.
Texture *MakeAtlas()
{
    Picture picture(256, 32);
    for (int32_t y = 0; y < 32; ++y)
        for (int32_t x = 0; x < 256; ++x)
        {
            const bool isInside = std::abs(x % 64 - 31.5f) / 32 + std::abs(y - 15.5f) / 16 <= 1;
            picture.At(x, y) = Pixel(x / 64 * 64, 153, 255 - y * 8, isInside ? 255 : 0);
        }
    return New<Texture>("tiles", picture);
}

/// A map of so many tiles each way, each an object with a mesh of its own, under a view that moves.
void MeasureMap(Surface &aSurface, int aSide)
{
    Transform &camera = SceneObject::Make("Camera")->Add<Camera>()->Transform();
    camera.Owner().Get<Camera>()->Height = HEIGHT;
    Texture *atlas = MakeAtlas();
    const std::string source = "#pragma queue 3000\n#pragma fragment\nvoid main() { result = texture(_MainTex, uv); }";
    auto *shader = New<Shader>("tile", source, ShaderText::Read(source));
    Material *material = Material::Of(shader);
    material->Textures["_MainTex"] = atlas;
    std::vector<Mesh *> meshes;
    for (int x = 0; x < aSide; ++x)
        for (int y = 0; y < aSide; ++y)
        {
            auto *tile = SceneObject::Make("Tile")->Add<MeshRenderer>();
            tile->Transform().SetPosition({(x - y) * 32, (x + y - aSide) * 16, 0});
            auto *mesh = New<Mesh>("tile");
            const float u = float((x * 7 + y * 3) % 4) / 4;
            mesh->SetPoints({{-32, -16, 0}, {-32, 16, 0}, {32, 16, 0}, {32, -16, 0}});
            mesh->SetUvs({{u, 0}, {u, 1}, {u + 0.25f, 1}, {u + 0.25f, 0}});
            mesh->SetTriangles({0, 1, 2, 2, 3, 0}, 0);
            tile->SetMesh(mesh);
            tile->SetMaterial(material);
            meshes.push_back(mesh);
        }
    MeasureFrames("map_" + std::to_string(aSide * aSide), aSurface,
                  [&](int aFrame) {
                      camera.SetPosition({std::sin(aFrame / 50.0f) * 200, std::cos(aFrame / 70.0f) * 200, -10});
                  });
    for (Mesh *mesh : meshes) DestroyNow(mesh);
    DestroyNow(material);
    DestroyNow(shader);
    DestroyNow(atlas);
    Application::End();
}
}

int main()
{
    const auto surface = Surface::Open({.Width = WIDTH, .Height = HEIGHT, .VerticalSync = false});
    const Renderer renderer(*surface);
    for (const int side : {32, 100, 316}) MeasureMap(*surface, side);
}
