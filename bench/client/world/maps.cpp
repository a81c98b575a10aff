/*
 * Measures a map in which each field is a scene object: frames under a moving view, the making of
 * a field, and the moving of a row against the same steps by hand. The arguments choose which of
 * these run. Map builds the fields with one shared material and ends the application in its
 * destructor, so each measurement makes its own and lets it go before the next. The surface and
 * renderer in main outlive them all.
 */
#include "client/world/maps/NationalWarMapRuntime.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"
#include "support/Compare.h"
#include "support/Frames.h"
#include "support/Tiles.h"

using namespace Engine;
using Quillmark::Game::NationalWar::NationalWarMapRuntime;
using Quillmark::Game::NationalWar::NationalWarMapUtil;

namespace
{
/// So many fields each way, each an object of its own.
class Map
{
public:
    // Field (x, y) gets index x * aSide + y, on which CompareMove relies. The third argument picks
    // one of four columns by its middle, 0.125, 0.375, 0.625 or 0.875: for x = 1, y = 2 it is 13 %
    // 4 = 1, thus 0.375.
    explicit Map(int32_t aSide) : mSide(aSide)
    {
        mMaterial->Textures["_MainTex"] = mAtlas;
        for (int32_t x = 0; x < aSide; ++x)
            for (int32_t y = 0; y < aSide; ++y)
                mFields.push_back(NationalWarMapRuntime::CreateNormalGrid(x, y, 0.125f + float((x * 7 + y * 3) % 4) / 4,
                                                                          0.5f, 0.25f, 1, mMaterial));
    }
    ~Map()
    {
        // The application ends before the assets that its fields use are destroyed, and the
        // material goes before the shader and atlas it refers to.
        Application::End();
        for (Object *asset : std::initializer_list<Object *>{mMaterial, mShader, mAtlas}) DestroyNow(asset);
    }

    const std::vector<SceneObject *> &Fields() const { return mFields; }

    /// Under a view that moves, at 64 pixels a field.
    void MeasureView(Surface &aSurface) const
    {
        auto *camera = SceneObject::Make("Camera")->Add<Camera>();
        camera->Height = 720 / 64.0f * 3;
        // Half the span of the fields at 3 units each, 46.5 for a side of 32. A unit is 64 / 3
        // pixels, so the view swings by 200 pixels, or 9.375 units, each way.
        const float middle = float(mSide - 1) * 1.5f, unit = 64 / 3.0f;
        MeasureFrames("map_" + std::to_string(mSide * mSide), aSurface,
                      [&](int aFrame)
                      {
                          const auto time = float(aFrame);
                          camera->Transform().SetPosition(
                              {middle + std::sin(time / 50) * 200 / unit, std::cos(time / 70) * 200 / unit, -10});
                      });
    }

private:
    const int32_t mSide;
    Texture *mAtlas = MakeAtlas();
    Shader *mShader = MakePlainShader("3000");
    // Needs mShader, so it must stay declared below it.
    Material *mMaterial = Material::Of(mShader);
    std::vector<SceneObject *> mFields;
};

/// A view moves on by a field: those on one side come in again on the other.
bool CompareMove()
{
    constexpr int32_t SIDE = 50;
    const Map map(SIDE);
    const std::vector<SceneObject *> &fields = map.Fields();
    // A counter for each side, as both move the same fields in turn.
    int32_t ours = 0, bound = 0;
    const auto terrain = [](int32_t aX, int32_t aY) { return 0.125f + float((aX * 7 + aY * 3) % 4) / 4; };
    return Compare(
        {"a field that moves",
         [&]
         {
             ++ours;
             // In round 51 the row is 51 % 50 = 1, so fields 50 to 99 go to x = 51. The row that
             // was moved longest ago is always next.
             for (int32_t i = 0; i < SIDE; ++i)
                 NationalWarMapRuntime::ChangeNormalGridPos(*fields[size_t(ours % SIDE * SIDE + i)], ours, i,
                                                            terrain(ours, i), 0.5f, 0.25f, 1);
         },
         "by hand",
         [&]
         {
             ++bound;
             for (int32_t i = 0; i < SIDE; ++i)
             {
                 SceneObject &field = *fields[size_t(bound % SIDE * SIDE + i)];
                 field.Transform().SetLocalPosition(NationalWarMapUtil::GridToWorld(bound, i));
                 // The corners form a diamond around u: 0.375 spans 0.25 to 0.5, a quarter of the
                 // atlas.
                 const float u = terrain(bound, i), half = 0.125f;
                 field.Get<MeshRenderer>()->Mesh()->SetUvs({{u, 1}, {u + half, 0.5f}, {u, 0}, {u - half, 0.5f}});
             }
         },
         1.2, SIDE});
}

void MeasureMaking()
{
    const double start = Time::Real();
    // The time includes the atlas, shader and material, spread over 40,000 fields.
    const Map map(200);
    std::printf("making a field: %.0f ns\n", (Time::Real() - start) * 1e9 / double(map.Fields().size()));
}
}

int main(int aCount, char **aNames)
{
    const Wanted isWanted(aCount, aNames);
    const auto surface = Surface::Open({.Width = 1280, .Height = 720, .VerticalSync = false});
    const Renderer renderer(*surface);
    // The names are map_1024, map_10000 and map_99856. Each Map is a temporary that is gone before
    // the next is made.
    for (const int32_t side : {32, 100, 316})
        if (isWanted("map_" + std::to_string(side * side))) Map(side).MeasureView(*surface);
    if (isWanted("making")) MeasureMaking();
    // A comparison that was not asked for counts as passed.
    return !isWanted("moving") || CompareMove() ? 0 : 1;
}
