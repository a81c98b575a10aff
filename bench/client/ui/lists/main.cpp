/*
 * Times whole frames of the registered list families and prints the median for opening, scrolling
 * and jumping at several lengths. Each measurement builds a Show, which puts one list on a canvas
 * and gives Lua the globals that the family scripts rely on. Such a script returns two functions,
 * which become Steps that TimeFrames runs inside its measured frames. Rows that do not scroll are
 * measured first, as a base for the rest.
 */
#include "Family.h"

#include "client/lua/LuaGlobalState.h"
#include "engine/core/Files.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/lua/LuaFunction.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"
#include "engine/text/Font.h"
#include "engine/ui/Canvas.h"
#include "support/Frames.h"

#include <memory>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

namespace
{
// The view's size, which the templates repeat as [400, 600].
constexpr int32_t WIDTH = 400, HEIGHT = 600;
// The templates and scripts hold the same 60, so a change here alone would make the steps miss the
// rows.
constexpr float ROW_HEIGHT = 60;

// aPath leads from the outermost object to the row. With "View/Content/Row" the icon's part refers
// to "@View/Content/Row/icon".
std::string RowTemplate(const std::string &aPath)
{
    std::string parts, children;
    const auto add = [&](const std::string &aName, const char *aPart, const char *aWidget, int aLeft)
    {
        // Taken before parts grows. Both strings get their first entry in the same call, so one
        // comma serves them both.
        const char *comma = parts.empty() ? "" : ",";
        parts += comma + (R"({ "PartName": ")" + aName + R"(", "PartType": ")") + aPart + R"(", "ObjPart": "@)" +
                 aPath + "/" + aName + "\" }";
        children += comma + (R"({ "name": ")" + aName + R"(", "rect": { "AnchoredPosition": [)") +
                    std::to_string(aLeft) + R"(, 0], "SizeDelta": [100, 20] }, "components": [)" + aWidget + "] }";
    };
    constexpr const char *TEXT = R"({ "type": "Engine.Label", "Size": 16, "Wraps": false })";
    add("icon", "Image", R"({ "type": "Engine.Image" })", -150);
    add("name", "Text", TEXT, -50);
    add("rank", "Text", TEXT, 50);
    add("score", "Text", TEXT, 150);
    return R"({ "name": "Row", "rect": { "AnchorMin": [0, 1], "AnchorMax": [0, 1], "Pivot": [0, 1], "SizeDelta": [400, 60] },
        "components": [{ "type": "Engine.Image", "Color": "#203050" }, { "type": "Quillmark.UI.LuaPart", "luaParts": [)" +
           parts + "] }], \"children\": [" + children + "] }";
}

constexpr const char *WRITE = R"lua(
    function writeParts(row, index)
        row.icon.Color = Engine.Color(index % 7 / 7, 0.5, 0.5)
        row.name.Text = "Captain " .. index
        row.rank.Text = "Rank " .. index
        row.score.Text = tostring(index * 7919 % 100000)
    end
    function write(object, index) writeParts(object:Get(Quillmark.UI.LuaPart):GetLuaTableParts(), index) end
)lua";

using Step = Delegate<void(float)>;

// The step passes a float, which holds all numbers used here exactly: the farthest place is below
// 100,000 * 60 = 6,000,000, and whole numbers are exact up to 16,777,216.
Step ToStep(const Value &aFunction)
{
    std::shared_ptr<const Callable> function;
    aFunction.To(TypeOf<std::shared_ptr<const Callable>>(), &function);
    return Step(function);
}

/// A canvas with one object of a template, and scripts that know it.
class Show
{
public:
    Show(std::string aTemplate, const std::string &aRowPath, const std::string &aClass)
    {
        // Set ahead of Init, so that a script asked for through it comes back empty instead of
        // being read from a file.
        LuaGlobalState::LoadLua = [](const std::string &) { return Bytes(); };
        LuaGlobalState::Instance().Init(std::vector<std::string>{"Init.lua"});
        // Replaces the first ROW only, and before the template is read, because the bare word is
        // not valid there.
        if (const size_t row = aTemplate.find("ROW"); row != std::string::npos)
            aTemplate.replace(row, 3, RowTemplate(aRowPath));
        SceneObject *canvas = SceneObject::Make("Canvas");
        canvas->Add<Canvas>();
        SceneObject *made = ReadTemplate(aTemplate, "bench");
        // The list on the canvas is a copy, and scripts find its row under "Canvas/List". The
        // object it was made from is not needed after that.
        SceneObject *copy = SceneObject::Copy(*made, &canvas->Transform());
        DestroyNow(made);
        const Class *type = Class::Named(aClass);
        // Without a class of that name the list is null, which does for a script that never uses
        // it, such as the one in MeasureStillRows.
        Lua().Globals().Set("list", type ? copy->Get(*type) : nullptr);
        Lua().Run(WRITE, "write");
    }
    ~Show()
    {
        Application::End();
        LuaGlobalState::Instance().Destroy();
    }

    std::vector<Value> Run(const std::string &aScript) { return Lua().Run(aScript, "bench"); }

    /// The median of whole frames in ms, each after a step.
    double TimeFrames(Surface &aSurface, int aFrames, const std::function<void(int)> &aStep)
    {
        std::vector<double> times;
        for (int i = 0; i < aFrames; ++i)
        {
            // The time covers the Lua tick, the step and the frame. It is taken before Present, so
            // handing the picture to the display does not count.
            const double start = Time::Real();
            Lua().Tick();
            aStep(i);
            Frame::Run(1.0 / 60);
            times.push_back((Time::Real() - start) * 1000);
            aSurface.Present();
        }
        // A few frames that are much slower, such as those where scrolling starts over, hardly
        // move the median.
        return Median(times);
    }

    static LuaEnvironment &Lua() { return *LuaGlobalState::Instance().LuaEnv(); }
};

void Print(const std::string &aWork, double aTime) { std::printf("%s client %.4f ms\n", aWork.c_str(), aTime); }

/// Rows that stay where they are, of which some get other texts in each frame.
double MeasureStillRows(Surface &aSurface, int aWritten)
{
    Show show(R"({ "name": "List", "rect": { "SizeDelta": [400, 600] }, "children": [ROW] })", "Row", "");
    // Row i is placed at 60 - 60 * i, so the 11 rows run from 0 down to -600, one more than the
    // view holds. index goes on counting across frames, so a row gets new texts each time. At most
    // 11 rows can be written, as there are no parts beyond them.
    const Step write = ToStep(show.Run(R"lua(
        local row = Engine.SceneObject.Find("Canvas/List/Row")
        local rows = { row }
        for i = 2, 11 do rows[i] = Engine.SceneObject.Copy(row, row.Transform.Parent) end
        for i = 1, 11 do
            local place = rows[i]:MakeRect()
            place.AnchoredPosition = Engine.Vector2(0, 60 - 60 * i)
            rows[i] = rows[i]:Get(Quillmark.UI.LuaPart):GetLuaTableParts()
        end
        local index = 0
        return function(count)
            for i = 1, count do
                index = index + 1
                writeParts(rows[i], index)
            end
        end)lua")
                                  .front());
    return show.TimeFrames(aSurface, 200, [&](int) { write(float(aWritten)); });
}

void MeasureFamily(const Family &aFamily, Surface &aSurface)
{
    for (const int count : {100, 10'000, 100'000})
    {
        const std::string number = "_" + std::to_string(count);
        std::vector<double> opened;
        // A list is opened once per Show, so five of them give five times to take the median of.
        // The scrolling is measured only on the last.
        for (int round = 0; round < 5; ++round)
        {
            Show show(aFamily.Template, aFamily.RowPath, aFamily.Class);
            const std::vector<Value> steps = show.Run(aFamily.Script);
            // Declared after show and so destroyed before it, which lets go of the Lua functions
            // while their environment still exists.
            const Step open = ToStep(steps.at(0)), move = ToStep(steps.at(1));
            // Lets the new objects go through a first frame that is not counted as part of the
            // opening.
            Frame::Run(1.0 / 60);
            opened.push_back(show.TimeFrames(aSurface, 1, [&](int) { open(float(count)); }));
            if (round < 4) continue;
            Print("list_open_" + aFamily.Name + number, Median(opened));
            // Goes through the first 80 rows and starts over: one row a frame reaches 79 * 60 =
            // 4740 and is back at 0 in frame 80, five a frame are back after 16 frames. Even 100
            // rows have room for that, as they end at 5400.
            const auto scroll = [&](int aRows)
            { return [&, aRows](int aFrame) { move(float(aFrame * aRows % 80) * ROW_HEIGHT); }; };
            Print("list_row_" + aFamily.Name + number, show.TimeFrames(aSurface, 200, scroll(1)));
            if (aFamily.Name == "slidewell" && count == 10'000)
                MeasureFrames("list_row", aSurface,
                              [&](int aFrame)
                              {
                                  // TimeFrames ticks Lua itself, but here the step has to do it.
                                  Show::Lua().Tick();
                                  scroll(1)(aFrame);
                              });
            if (count == 100'000) Print("list_fast_" + aFamily.Name, show.TimeFrames(aSurface, 200, scroll(5)));
            // The place at which the last row touches the lower edge: 100 * 60 - 600 = 5400 for
            // 100 rows. Jumping between there and 0 replaces all rows in view in each frame.
            const float end = float(count) * ROW_HEIGHT - float(HEIGHT);
            Print("list_jump_" + aFamily.Name + number,
                  show.TimeFrames(aSurface, 20, [&](int aFrame) { move(aFrame % 2 == 0 ? end : 0); }));
        }
    }
}
}

std::vector<Family> &Family::All()
{
    // Made at the first call, because the families add themselves while static objects are being
    // initialised, possibly before those of this file.
    static std::vector<Family> all;
    return all;
}

bool Family::Add(Family aFamily)
{
    All().push_back(std::move(aFamily));
    return true;
}

/// All families, or those named.
int main(int aCount, char **aNames)
{
    const auto surface = Surface::Open({.Width = WIDTH, .Height = HEIGHT, .VerticalSync = false});
    const Renderer renderer(*surface);
    // The rows' labels name no font, so the standard one has to be there before the first Show. It
    // is destroyed after the last Show has ended.
    auto *font = New<Font>("sans", Files::Read(SAMPLE_CONTENT "/Resources/Fonts/standard.ttf"));
    Font::Standard = font;
    Print("still_rows_1", MeasureStillRows(*surface, 1));
    Print("still_rows_5", MeasureStillRows(*surface, 5)); // what list_fast_… is to be held against
    // Leaves out the program's own name. A name that fits no family is passed over without a
    // message.
    const std::vector<std::string> names(aNames + 1, aNames + aCount);
    for (const Family &family : Family::All())
        if (names.empty() || std::ranges::find(names, family.Name) != names.end()) MeasureFamily(family, *surface);
    DestroyNow(font);
}
