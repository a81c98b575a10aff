#include "engine/core/Files.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/lua/LuaFunction.h"
#include "engine/render/Renderer.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ContentFitter.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/LineGroup.h"
#include "support/Frames.h"

using namespace Engine;

namespace
{
constexpr int32_t WIDTH = 1280, HEIGHT = 720;

/// Runs a script's function before each frame.
void Measure(const char *aWork, Surface &aSurface, LuaEnvironment &aLua, const char *aScript)
{
    const auto step = aLua.Run(aScript, aWork).front();
    std::shared_ptr<const Callable> function;
    step.To(TypeOf<std::shared_ptr<const Callable>>(), &function);
    const Delegate<void(int32_t)> run(function);
    MeasureFrames(aWork, aSurface,
                  [&](int aFrame)
                  {
                      if (aFrame > 0) aLua.Tick();
                      run(aFrame);
                  });
}

/// 10,000 moving sprites of one picture.
void MeasureQuads(const char *aWork, Surface &aSurface, float aSize)
{
    constexpr int COUNT = 10'000;
    SceneObject::Make("Camera")->Add<Camera>()->Height = HEIGHT;
    Picture picture(32, 32);
    for (int32_t y = 0; y < 32; ++y)
        for (int32_t x = 0; x < 32; ++x) picture.At(x, y) = Pixel(y * 8, x * 8, 100, x % 8 < 4 ? 255 : 128);
    auto *texture = New<Texture>("quad", picture);
    Sprite *image = Sprite::Of(texture, 32 / aSize);
    std::vector<Transform *> places;
    for (int i = 0; i < COUNT; ++i)
    {
        auto *sprite = SceneObject::Make("Quad")->Add<SpriteRenderer>();
        sprite->Sprite = image;
        places.push_back(&sprite->Transform());
    }
    LuaEnvironment lua;
    lua.Globals().Set("places", places);
    Measure(aWork, aSurface, lua, R"(
        local right, top = 640, 360
        local Vector3 = Engine.Vector3
        local movers = {}
        for i, place in ipairs(places) do
            movers[i] = { place = place, x = math.random(-right, right), y = math.random(-top, top),
                          vx = math.random() * 4 - 2, vy = math.random() * 4 - 2 }
        end
        return function()
            for i = 1, #movers do
                local mover = movers[i]
                local x, y = mover.x + mover.vx, mover.y + mover.vy
                if x < -right or x > right then mover.vx = -mover.vx end
                if y < -top or y > top then mover.vy = -mover.vy end
                mover.x, mover.y = x, y
                mover.place.LocalPosition = Vector3(x, y, 0)
            end
        end)");
    DestroyNow(image);
    DestroyNow(texture);
    Application::End();
}

SceneObject *AddCanvas()
{
    SceneObject *canvas = SceneObject::Make("Canvas");
    canvas->Add<Canvas>();
    canvas->Add<GraphicRaycaster>();
    return canvas;
}

/// 1,000 labels of 20 characters, every one new in every frame.
void MeasureLabels(Surface &aSurface)
{
    constexpr int COUNT = 1'000, COLUMNS = 13;
    SceneObject *canvas = AddCanvas();
    auto *font = New<Font>("sans", Files::Read(SAMPLE_CONTENT "/Resources/Fonts/standard.ttf"));
    std::vector<Label *> labels;
    for (int i = 0; i < COUNT; ++i)
    {
        auto *label = SceneObject::Make("Label", &canvas->Transform())->Add<Label>();
        label->SetFont(font);
        label->SetSize(8);
        label->SetWraps(false);
        label->Rect().SetSizeDelta({98, 9});
        label->Rect().SetAnchoredPosition(
            {float(i % COLUMNS) * 98 - WIDTH / 2 + 49, HEIGHT / 2 - 5 - float(i / COLUMNS) * 9.35f});
        labels.push_back(label);
    }
    LuaEnvironment lua;
    lua.Globals().Set("labels", labels);
    Measure("labels", aSurface, lua, R"(
        local all = {}
        for i, label in ipairs(labels) do all[i] = label end
        return function(frame)
            for i = 1, #all do
                all[i].Text = ("unit %05d hp %06d"):format(i, (frame * 7919 + i * 104729) % 1000000)
            end
        end)");
    DestroyNow(font);
    Application::End();
}

void PrintMedian(const std::string &aWork, const std::function<void()> &aDo)
{
    std::vector<double> times;
    for (int i = 0; i < 21; ++i)
    {
        const double start = Time::Real();
        aDo();
        times.push_back((Time::Real() - start) * 1000);
    }
    std::printf("%s client %.4f ms\n", aWork.c_str(), Median(times));
}

/// Names over castles, each on a canvas of its own in the world: when nothing changes, when another thing of the world
/// or a castle comes and goes, what a pointer costs, and a whole frame.
void MeasureNames()
{
    auto *font = New<Font>("sans", Files::Read(SAMPLE_CONTENT "/Resources/Fonts/standard.ttf"));
    const auto addCastle = [&](int aNumber)
    {
        SceneObject *castle = SceneObject::Make("Castle"), *name = SceneObject::Make("Name", &castle->Transform());
        auto *canvas = name->Add<Canvas>();
        canvas->Mode = Canvas::EMode::WORLD;
        name->Add<GraphicRaycaster>();
        castle->Transform().SetPosition(Vector3(aNumber % 60 - 30, aNumber / 60 - 25, 5));
        name->Transform().SetLocalScale(Vector3(0.01f));
        name->Transform().SetLocalPosition({0, 1, 0});
        auto *label = SceneObject::Make("Label", &name->Transform())->Add<Label>();
        label->SetFont(font);
        label->SetText("Castle");
        label->Rect().SetSizeDelta({100, 20});
        return castle;
    };
    for (const int count : {300, 1'000, 3'000})
    {
        SceneObject::Make("Camera")->Add<Camera>()->Height = 60;
        for (int i = 0; i < count; ++i) addCastle(i);
        Frame::Run(0.01);
        const std::string number = "_" + std::to_string(count);
        PrintMedian("names_still" + number, [] { Canvas::Update(); });
        PrintMedian("names_thing" + number,
                    []
                    {
                        SceneObject *thing = SceneObject::Make("Thing");
                        Canvas::Update();
                        DestroyNow(thing);
                    });
        PrintMedian("names_castle" + number,
                    [&]
                    {
                        SceneObject *castle = addCastle(0);
                        Canvas::Update();
                        DestroyNow(castle);
                    });
        PrintMedian("names_hits" + number, [] { EventSystem::Hits({WIDTH / 2, HEIGHT / 2}); });
        PrintMedian("names_frame" + number, [] { Frame::Run(0.01); });
        Application::End();
    }
    DestroyNow(font);
}

/// How laying out, hit-testing and drawing anew grow with what is on a screen, rows of ten pictures each: when nothing
/// changes, when one text does, when all pictures move, and when nothing changes but each row has a canvas of its own.
void MeasureGrowth()
{
    auto *font = New<Font>("sans", Files::Read(SAMPLE_CONTENT "/Resources/Fonts/standard.ttf"));
    for (const int count : {100, 1'000, 10'000})
    {
        SceneObject *canvas = AddCanvas(), *list = SceneObject::Make("List", &canvas->Transform());
        list->Add<VerticalGroup>()->SetControlsHeight(true);
        list->Add<ContentFitter>()->SetHeight(ContentFitter::EFit::PREFERRED);
        for (int i = 0; i < count / 10; ++i)
        {
            SceneObject *row = SceneObject::Make("Row", &list->Transform());
            row->Add<HorizontalGroup>();
            for (int j = 0; j < 10; ++j) SceneObject::Make("Item", &row->Transform())->Add<Image>();
        }
        auto *label = SceneObject::Make("Label", &list->Transform())->Add<Label>();
        label->SetFont(font);
        const auto measure = [&](const char *aWork, const std::function<void()> &aDo)
        { PrintMedian(std::string(aWork) + "_" + std::to_string(count), aDo); };
        measure("layout", [&] { Layout::Arrange(list->MakeRect()); });
        Frame::Run(0.01);
        measure("hits", [&] { EventSystem::Hits({WIDTH / 2, HEIGHT / 2}); });
        measure("still", [&] { Canvas::Update(); });
        int32_t number = 0;
        measure("text",
                [&]
                {
                    label->SetText(std::to_string(++number));
                    Canvas::Update();
                });
        const std::vector<Image *> images = list->GetAllBelow<Image>();
        measure("moves",
                [&]
                {
                    for (const Image *image : images)
                        image->Rect().SetAnchoredPosition(image->Rect().AnchoredPosition() + 1.0f);
                    Canvas::Update();
                });
        for (size_t i = 0; i < images.size(); i += 10) images[i]->Owner().Add<Canvas>();
        measure("canvases", [&] { Canvas::Update(); });
        Application::End();
    }
    DestroyNow(font);
}
}

int main()
{
    const auto surface = Surface::Open({.Width = WIDTH, .Height = HEIGHT, .VerticalSync = false});
    const Renderer renderer(*surface);
    MeasureQuads("quads", *surface, 32);
    MeasureQuads("small_quads", *surface, 1);
    MeasureLabels(*surface);
    MeasureGrowth();
    MeasureNames();
}
