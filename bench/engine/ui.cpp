/*
 * Measures the engine's user interface, and moving sprites beside it, with each work chosen by
 * name on the command line. Two works are driven by a Lua function before each frame through
 * Measure, while the others time single steps or whole frames themselves, or read the heap. Each
 * work builds its scene and calls Application::End once done, so that nothing of it weighs on the
 * next. Fonts shared by several scenes of a work outlive them and are destroyed last. The rows are
 * measured before the renderer is made, the rest after it.
 */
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
#include "engine/ui/Masks.h"
#include "engine/ui/ScrollRect.h"
#include "support/Frames.h"

#include <malloc.h>

using namespace Engine;

namespace
{
constexpr int32_t WIDTH = 1280, HEIGHT = 720;

/// Runs a script's function before each frame.
void Measure(const char *aWork, Surface &aSurface, LuaEnvironment &aLua, const char *aScript)
{
    // The script runs once here, before the measuring, and its first result is the function to
    // call for each frame. What it sets up outside that function is therefore not timed.
    const auto step = aLua.Run(aScript, aWork).front();
    std::shared_ptr<const Callable> function;
    step.To(TypeOf<std::shared_ptr<const Callable>>(), &function);
    const Delegate<void(int32_t)> run(function);
    MeasureFrames(aWork, aSurface,
                  [&](int aFrame)
                  {
                      // Left out for the first frame, before which the function has not run yet.
                      if (aFrame > 0) aLua.Tick();
                      run(aFrame);
                  });
}

/// 10,000 moving sprites of one picture.
void MeasureQuads(const char *aWork, Surface &aSurface, float aSize)
{
    constexpr int COUNT = 10'000;
    // As many units high as the surface has pixels, so a unit is a pixel.
    SceneObject::Make("Camera")->Add<Camera>()->Height = HEIGHT;
    Picture picture(32, 32);
    for (int32_t y = 0; y < 32; ++y)
        for (int32_t x = 0; x < 32; ++x) picture.At(x, y) = Pixel(y * 8, x * 8, 100, x % 8 < 4 ? 255 : 128);
    auto *texture = New<Texture>("quad", picture);
    // Pixels to a unit: 1 for a size of 32, and 32 for a size of 1, where the whole picture
    // shrinks to one unit.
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
    // The bounds of 640 and 360 are half of WIDTH and HEIGHT and have to change with them. One
    // vector is filled again for each sprite, so that the loop makes no new ones.
    Measure(aWork, aSurface, lua, R"(
        local right, top = 640, 360
        local places, random = places, math.random
        local x, y, vx, vy = {}, {}, {}, {}
        for i = 1, #places do
            x[i], y[i] = random(-right, right), random(-top, top)
            vx[i], vy[i] = random() * 4 - 2, random() * 4 - 2
        end
        local at = Engine.Vector3(0, 0, 0)
        return function()
            for i = 1, #places do
                local newX, newY = x[i] + vx[i], y[i] + vy[i]
                if newX < -right or newX > right then vx[i] = -vx[i] end
                if newY < -top or newY > top then vy[i] = -vy[i] end
                x[i], y[i] = newX, newY
                at.x, at.y = newX, newY
                places[i].LocalPosition = at
            end
        end)");
    // The sprite goes before the texture it was made from.
    DestroyNow(image);
    DestroyNow(texture);
    Application::End();
}

// A canvas that pointers can hit. It is left to the caller's Application::End.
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
    // Together with the steps below these fill the surface: 13 columns of 98 take 1,274 of 1,280,
    // and 77 rows of 9.35 just under 720.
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
        // Counted from the middle of the canvas: label 0 is at -591, 355, and label 14, in column
        // 1 of row 1, at -493, 345.65.
        label->Rect().SetAnchoredPosition(
            {float(i % COLUMNS) * 98 - WIDTH / 2 + 49, HEIGHT / 2 - 5 - float(i / COLUMNS) * 9.35f});
        labels.push_back(label);
    }
    LuaEnvironment lua;
    lua.Globals().Set("labels", labels);
    // The number of each label grows by 7,919 a frame, modulo a million, so no text stays as it
    // was: label 1 shows 104729 in frame 0 and 112648 in frame 1. The fixed widths keep every text
    // at 20 characters.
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

// Times 21 runs one by one and prints the middle one, so a single slow run does not show. What aDo
// changes stays for the next run.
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
        // Sixty castles to a row: number 125 is at 5 - 30 = -25 and 2 - 25 = -23. Even 3,000 make
        // just 50 rows, within the camera's height of 60.
        castle->Transform().SetPosition(Vector3(aNumber % 60 - 30, aNumber / 60 - 25, 5));
        // Brings sizes of the interface to those of the world: a label of 100 by 20 becomes 1 by
        // 0.2, as wide as the step between castles.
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
        // Lets the new canvases settle, so that the first work below does not pay for their
        // making.
        Frame::Run(0.01);
        const std::string number = "_" + std::to_string(count);
        PrintMedian("names_still" + number, [] { Canvas::Update(); });
        PrintMedian("names_thing" + number,
                    []
                    {
                        // Has no canvas and nothing to draw. Its making and destruction are within
                        // the time, as are those of the castle below.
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
        // Ends the castles of this count only. The font is needed again for the next one.
        Application::End();
    }
    DestroyNow(font);
}

/// What each image and each label of five letters adds to the memory of the process, of 20,000 on a canvas.
void MeasureWeights()
{
    constexpr int COUNT = 20'000;
    auto *font = New<Font>("sans", Files::Read(SAMPLE_CONTENT "/Resources/Fonts/standard.ttf"));
    const auto measure = [](const char *aWork, const std::function<void(SceneObject &)> &aFill)
    {
        // Blocks in use within the heap, and those mapped on their own. Without the second part,
        // large buffers would be missed.
        const auto used = [] { return mallinfo2().uordblks + mallinfo2().hblkhd; };
        SceneObject *canvas = AddCanvas();
        Frame::Run(0.01);
        // Taken after a frame with the empty canvas, so that what the canvas itself needs is not
        // counted.
        const size_t before = used();
        for (int i = 0; i < COUNT; ++i)
        {
            SceneObject *part = SceneObject::Make("Part", &canvas->Transform());
            aFill(*part);
            // Made for all three works, so weight_object is an object with its rect, and the other
            // two can be read against it.
            part->MakeRect().SetSizeDelta({60, 10});
            // There are 20 * 70 = 1,400 places, after which parts lie over earlier ones: part
            // 1,400 is where part 0 is.
            part->MakeRect().SetAnchoredPosition({i % 20 * 60 - 600, i / 20 % 70 * 10 - 350});
        }
        // Whatever the parts make only once a frame runs has to be there before the second
        // reading.
        for (int i = 0; i < 5; ++i) Frame::Run(0.01);
        std::printf("%s client %.0f bytes\n", aWork, double(used() - before) / COUNT);
        Application::End();
    };
    measure("weight_object", [](SceneObject &) {});
    measure("weight_image", [](SceneObject &aPart) { aPart.Add<Image>(); });
    measure("weight_label",
            [&](SceneObject &aPart)
            {
                auto *label = aPart.Add<Label>();
                label->SetFont(font);
                label->SetSize(8);
                label->SetText("Ships");
            });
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
        // Stands beside the rows in the same list, so its text takes part in the list's layout.
        auto *label = SceneObject::Make("Label", &list->Transform())->Add<Label>();
        label->SetFont(font);
        const auto measure = [&](const char *aWork, const std::function<void()> &aDo)
        { PrintMedian(std::string(aWork) + "_" + std::to_string(count), aDo); };
        // Comes before the first frame and arranges the list alone, without the canvas around it.
        measure("layout", [&] { Layout::Arrange(list->MakeRect()); });
        Frame::Run(0.01);
        measure("hits", [&] { EventSystem::Hits({WIDTH / 2, HEIGHT / 2}); });
        measure("still", [&] { Canvas::Update(); });
        int32_t number = 0;
        measure("text",
                [&]
                {
                    // A new number each time, as setting the same text again would not be a
                    // change.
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
        // One canvas for every ten images, so 100 for 1,000. This comes last because the canvases
        // stay and would alter the works above.
        for (size_t i = 0; i < images.size(); i += 10) images[i]->Owner().Add<Canvas>();
        measure("canvases", [&] { Canvas::Update(); });
        Application::End();
    }
    DestroyNow(font);
}

/// Rows of a list on a full page.
class Rows
{
public:
    // What sets one list apart from the plain one, which the defaults describe.
    struct Kind
    {
        const char *Name;
        int Idle = 0;            // further rows that are switched off
        bool IsParked = false;   // what is off is under another parent
        bool IsArranged = false; // by a group with a fitter
        // The view gets a ScrollRect, tied to a scrollbar with a handle.
        bool HasBar = false;
    };

    // Ten rows of 60 fill the view's 600, and one more is kept on. NEW is both how many rows
    // change in a step and how many spare ones wait.
    static constexpr int SHOWN = 11, NEW = 5;
    // Of one row. Within this class it hides the surface's HEIGHT.
    static constexpr float HEIGHT = 60;

    // Builds a page of 200 widgets that never change, then the view with its content and stock,
    // and at last the rows.
    explicit Rows(const Kind &aKind) : mKind(aKind)
    {
        SceneObject *canvas = AddCanvas();
        for (int i = 0; i < 200; ++i)
        {
            SceneObject *widget = SceneObject::Make("Widget", &canvas->Transform());
            if (i % 2 == 0) widget->Add<Image>();
            else
            {
                widget->Add<Label>()->SetText("Widget " + std::to_string(i));
                widget->Get<Label>()->SetSize(14);
            }
            widget->MakeRect().SetSizeDelta({75, 20});
            widget->MakeRect().SetAnchoredPosition({i % 10 * 80 - 200, i / 10 * 30 - 300});
        }
        SceneObject *view = SceneObject::Make("View", &canvas->Transform());
        view->MakeRect().SetSizeDelta({400, 600});
        view->MakeRect().SetAnchoredPosition({-430, 0});
        view->Add<RectMask>();
        // Room for 200 rows. GoOn gets no further than a start of 100, so row 110 is the last it
        // reaches.
        mContent = &AddBelow(*view, {0, 0}, {400, 200 * HEIGHT});
        if (aKind.HasBar)
        {
            auto *scroll = view->Add<ScrollRect>();
            scroll->Content = &mContent->Owner();
            SceneObject *bar = SceneObject::Make("Bar", &canvas->Transform());
            scroll->VerticalScrollbar = bar->Add<Scrollbar>();
            bar->Add<Image>();
            scroll->VerticalScrollbar->Handle = &SceneObject::Make("Handle", &bar->Transform())->Add<Image>()->Owner();
        }
        if (aKind.IsArranged)
        {
            mContent->Owner().Add<VerticalGroup>();
            mContent->Owner().Add<ContentFitter>()->SetHeight(ContentFitter::EFit::PREFERRED);
        }
        // The stock is inactive, so a row put below it is off without being switched itself.
        mStock = &AddBelow(*view, {0, 0}, {400, 600});
        mStock->Owner().SetActive(false);
        for (int i = 0; i < SHOWN + NEW + aKind.Idle; ++i)
        {
            Row row{&AddBelow(mContent->Owner(), {0, -i * HEIGHT}, {400, HEIGHT}), {}};
            row.Place->Owner().Add<Image>()->SetColor({0.1f, 0.2f, 0.3f, 1});
            AddBelow(row.Place->Owner(), {10, -5}, {50, 50}).Owner().Add<Image>();
            for (Label *&text : row.Texts)
            {
                // The distance from the first element is the index of the text, which puts the
                // three at 70, 180 and 290.
                text =
                    AddBelow(row.Place->Owner(), {70 + 110 * (&text - row.Texts), -20}, {100, 20}).Owner().Add<Label>();
                text->SetSize(16);
                text->SetWraps(false);
            }
            // Spare rows get texts too, before they are switched off.
            Write(row);
            // The first 11 are shown and the next 5 wait in mOff. Further idle rows are in neither
            // list and just stay in the scene, switched off.
            if (i < SHOWN) mShown.push_back(row);
            else
            {
                SwitchOff(row);
                if (i < SHOWN + NEW) mOff.push_back(row);
            }
        }
    }
    // Ends the whole scene, so two lists cannot live side by side, and a font they use has to
    // outlive them.
    ~Rows() { Application::End(); }

    /// Other texts where nothing moves.
    void WriteSome()
    {
        // As many rows as GoOn writes, so the two differ only in the moving.
        for (int i = 0; i < NEW; ++i) Write(mShown[size_t(i)]);
    }

    /// On by five rows: the first five go, and five others come with their texts.
    void GoOn()
    {
        // Runs 0, 5, 10 up to 100 and then back to 0.
        mStart = mStart < 100 ? mStart + NEW : 0;
        // A group places its rows from the top by itself, so arranged content stays where it is.
        if (!mKind.IsArranged) mContent->SetAnchoredPosition({0, mStart * HEIGHT});
        for (int i = 0; i < NEW; ++i) SwitchOff(mShown[size_t(i)]);
        // The five rows just switched off come to the end, where the loop trades them for the
        // spare ones.
        std::rotate(mShown.begin(), mShown.begin() + NEW, mShown.end());
        for (int i = 0; i < SHOWN; ++i)
        {
            Row &row = mShown[size_t(i)];
            if (i >= SHOWN - NEW)
            {
                // Indices 6 to 10 trade with 0 to 4 of mOff, which then holds the rows that went,
                // ready for the next step. As row is a reference, it now means the one that comes.
                std::swap(row, mOff[size_t(i - SHOWN + NEW)]);
                if (mKind.IsParked) row.Place->SetParent(mContent, false);
                else row.Place->Owner().SetActive(true);
                // Behind all the others, since the group lays its children out in their order.
                if (mKind.IsArranged) row.Place->SetSiblingIndex(mContent->ChildCount());
                Write(row);
            }
            const Vector2 place{0, -float(mStart + i) * HEIGHT};
            // Rows that stay keep their place in a usual step: the one at index 5 for start 0 is
            // at index 0 for start 5, both -300. Only the new rows are moved then, but all of them
            // when the start falls back to 0.
            if (!mKind.IsArranged && row.Place->AnchoredPosition() != place) row.Place->SetAnchoredPosition(place);
        }
    }

private:
    struct Row
    {
        RectTransform *Place;
        Label *Texts[3];
    };

    static RectTransform &AddBelow(SceneObject &aParent, Vector2 aPlace, Vector2 aSize)
    {
        // Anchors and pivot are at the parent's top left corner, so places count down from there:
        // row 3 is at -180.
        RectTransform &rect = SceneObject::Make("Part", &aParent.Transform())->MakeRect();
        rect.SetAnchorMin({0, 1});
        rect.SetAnchorMax({0, 1});
        rect.SetPivot({0, 1});
        rect.SetSizeDelta(aSize);
        rect.SetAnchoredPosition(aPlace);
        return rect;
    }
    // Either under the inactive stock or inactive where it is. GoOn has to undo it in the same
    // way.
    void SwitchOff(const Row &aRow) const
    {
        if (mKind.IsParked) aRow.Place->SetParent(mStock, false);
        else aRow.Place->Owner().SetActive(false);
    }
    void Write(const Row &aRow)
    {
        // Stays within 10000 and 19999, so every number has five digits and texts keep their
        // length while they change.
        const std::string number = std::to_string(10'000 + ++mWritten % 10'000);
        aRow.Texts[0]->SetText("Captain " + number);
        aRow.Texts[1]->SetText("Rank " + number);
        aRow.Texts[2]->SetText(number);
    }

    const Kind mKind;
    RectTransform *mContent, *mStock;
    // From the top of the page down, always SHOWN of them, and the NEW spare ones.
    std::vector<Row> mShown, mOff;
    int mStart = 0, mWritten = 0;
};

/// What it costs when a list goes on by five rows in each frame, beside the same rows standing still with as many new
/// texts; in turn, as this machine's speed changes. There is no renderer yet: only the engine's own work counts.
void MeasureRows()
{
    auto *font = New<Font>("sans", Files::Read(SAMPLE_CONTENT "/Resources/Fonts/standard.ttf"));
    // Has to be set before any list is built, as the labels of Rows are given no font of their
    // own.
    Font::Standard = font;
    const Rows::Kind kinds[] = {{.Name = "rows"},
                                {.Name = "rows_idle", .Idle = 1'000},
                                {.Name = "rows_parked", .IsParked = true},
                                {.Name = "rows_arranged", .IsArranged = true},
                                {.Name = "rows_bar", .HasBar = true}};
    for (const Rows::Kind &kind : kinds)
    {
        Rows rows(kind);
        // Standing still at 0 and going on at 1, so goesOn serves as the index.
        std::vector<double> times[2];
        for (int i = 0; i < 4'000; ++i)
        {
            // Turns every four frames: 0 to 3 stand still, 4 to 7 go on.
            const bool goesOn = i / 4 % 2 != 0;
            const double start = Time::Real();
            if (goesOn) rows.GoOn();
            else rows.WriteSome();
            Frame::Run(1.0 / 60);
            // Leaves out the first 200 frames as a warm-up, and the first of each four, which
            // follows the other kind of work. That leaves 1,425 times for each side.
            if (i >= 200 && i % 4 > 0) times[goesOn].push_back((Time::Real() - start) * 1000);
        }
        const double still = Median(times[0]), moving = Median(times[1]);
        std::printf("%s client %.4f ms\n%s_still client %.4f ms\n", kind.Name, moving, kind.Name, still);
        std::printf("%s_ratio client %.2f times\n", kind.Name, moving / still);
    }
    DestroyNow(font);
}
}

/// All works, or those named.
int main(int aCount, char **aNames)
{
    const auto surface = Surface::Open({.Width = WIDTH, .Height = HEIGHT, .VerticalSync = false});
    const Wanted isWanted(aCount, aNames);
    // Has to stay above the renderer, or its times would include drawing.
    if (isWanted("rows")) MeasureRows();
    const Renderer renderer(*surface);
    if (isWanted("quads")) MeasureQuads("quads", *surface, 32);
    if (isWanted("small_quads")) MeasureQuads("small_quads", *surface, 1);
    if (isWanted("labels")) MeasureLabels(*surface);
    if (isWanted("weights")) MeasureWeights();
    if (isWanted("growth")) MeasureGrowth();
    if (isWanted("names")) MeasureNames();
}
