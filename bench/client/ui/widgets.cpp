/*
 * Measures what life bars cost: the time in which 500 of them change against 500 plain images, and
 * the draw calls they take. It also times how a border of many corners is cut into triangles,
 * which is plain arithmetic and runs before a surface is open. The bars come later, since drawing
 * them needs the surface and the renderer. A kind of bar passes if it reaches its aim and all 500
 * go into one draw call; the count for bars with a shader of their own is only printed.
 */
#include "client/ui/widgets/GraphicsMesh.h"
#include "client/ui/widgets/Lifebar.h"
#include "client/ui/widgets/LifebarMesh.h"
#include "engine/core/Files.h"
#include "engine/render/FrameCost.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Frame.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "support/Compare.h"

#include <cmath>
#include <numbers>

using namespace Engine;
using namespace Quillmark::Framework::UI;

namespace
{
constexpr int COUNT = 500, COLUMNS = 20;

/// 500 of a kind all over the screen, on a canvas of their own.
template <class T>
class Crowd
{
public:
    // The canvas is inactive while the bars are made, so that size, place and material are set
    // before any bar becomes active.
    explicit Crowd(std::function<void(T &, float)> aChange, Material *aMaterial = nullptr) : mChange(std::move(aChange))
    {
        mCanvas->Add<Canvas>();
        mCanvas->SetActive(false);
        for (int i = 0; i < COUNT; ++i)
        {
            auto *made = SceneObject::Make("Bar", &mCanvas->Transform())->Add<T>();
            made->Rect().SetSizeDelta({58, 8});
            // Columns run from -598 to 599 and rows from -336 to 336, which fits 1280 x 720. At 63
            // by 28 apart, bars of 58 by 8 do not overlap.
            made->Rect().SetAnchoredPosition({i % COLUMNS * 63 - 598, i / COLUMNS * 28 - 336});
            if constexpr (std::is_same_v<T, LifebarMesh>) made->mMaterialTemplete = aMaterial;
            mAll.push_back(made);
        }
        mCanvas->SetActive(true);
    }
    ~Crowd() { DestroyNow(mCanvas); }

    /// All change, and become triangles.
    void Change()
    {
        ++mFrame;
        // Values go from 0 to 0.99, and each bar moves on by 0.07 a round, starting over after
        // 0.99. In round 1 bar 0 gets 0.07 and bar 95 gets 0.02, so no bar keeps its value.
        for (int i = 0; i < COUNT; ++i) mChange(*mAll[size_t(i)], float((i + mFrame * 7) % 100) / 100);
        Canvas::Update();
    }
    /// The draw calls that they take.
    int32_t Draw()
    {
        Change();
        // The count is read right after this frame, before another can replace it.
        Frame::Run(0.01);
        return FrameCost::Last.DrawCalls;
    }

private:
    SceneObject *mCanvas = SceneObject::Make("Canvas");
    std::function<void(T &, float)> mChange;
    std::vector<T *> mAll;
    int mFrame = 0;
};

template <class T>
bool CompareBars(const char *aName, const std::function<void(T &, float)> &aChange, double aAim)
{
    Crowd<T> bars(aChange);
    // Counted before the pictures exist, as their draw calls would otherwise be added to those of
    // the bars.
    const int32_t calls = bars.Draw();
    std::printf("%s: %d draw calls for 500\n", aName, calls);
    Crowd<Image> pictures([](Image &aImage, float aValue) { aImage.SetColor({aValue, 0, 0}); });
    const bool isReached = Compare(
        {"500 bars change", [&] { bars.Change(); }, "500 plain pictures", [&] { pictures.Change(); }, aAim, COUNT});
    return isReached && calls == 1;
}

/// For games that bring a shader of their own.
void CountShaded()
{
    const Bytes file = Files::Read(SAMPLE_CONTENT "/Assets/GameResources/UI/Bar/lifebarmesh.shader");
    const std::string source(file.begin(), file.end());
    auto *shader = New<Shader>("life bars", source, ShaderText::Read(source));
    // All 500 bars receive the same material as their template.
    Crowd<LifebarMesh> bars([](LifebarMesh &aBar, float aValue) { aBar.SetValueInfo(aValue, 0, 0); },
                            Material::Of(shader));
    std::printf("With a material each: %d draw calls for 500\n", bars.Draw());
}

/// A border of 500 corners with deep bays.
bool CompareBorder()
{
    std::vector<Vector3> points;
    for (int i = 0; i < 500; ++i)
    {
        // The reach swings between 50 and 150 seventeen times on the way round, so each bay and
        // its headland share about 29 corners.
        const float angle = float(i) * 2 * std::numbers::pi_v<float> / 500, reach = 100 + 50 * std::sin(17 * angle);
        points.push_back({reach * std::cos(angle), reach * std::sin(angle), 0});
    }
    const GraphicsMesh::Polygon border(points);
    // Each corner is looked at from each other one at least once.
    const auto look = [&]
    {
        // 500 x 500 makes 250,000 pairs, the unit in which the aim of 8 is given.
        float sum = 0;
        for (const Vector3 &one : points)
            for (const Vector3 &other : points) sum += one.x * other.y - one.y * other.x;
        // Uses the sum, as the compiler could otherwise drop the loops.
        Keep(sum);
    };
    return Compare({"a border of 500 corners cut into triangles", [&] { Keep(border.Triangulation().size()); },
                    "each corner by each other", look, 8});
}
}

int main()
{
    bool isReached = CompareBorder();
    const auto surface = Surface::Open({.Width = 1280, .Height = 720, .VerticalSync = false});
    const Renderer renderer(*surface);
    isReached &= CompareBars<LifebarMesh>(
        "LifebarMesh", [](LifebarMesh &aBar, float aValue) { aBar.SetValueInfo(aValue, 0.1f, 0.9f - aValue); }, 8);
    isReached &= CompareBars<Lifebar>(
        "Lifebar", [](Lifebar &aBar, float aValue) { aBar.SetValueInfo(aValue, 0.1f, 0.1f, 0.1f); }, 13);
    CountShaded();
    Application::End();
    return isReached ? EXIT_SUCCESS : EXIT_FAILURE;
}
