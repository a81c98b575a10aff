/*
 * Measures a page of 50 cards in two ways: opening and closing it against copying and destroying
 * its bare template, and the longest frame once it has been opened to stay. main hands the page,
 * its script and its configuration to a sample game, and Measurement counts that game's frames to
 * decide what happens when. Both results go into the exit code, and the longest frame is printed
 * as well.
 */
#include "client/ui/pages/UIItemManager.h"

#include "client/assets/AssetMgr.h"
#include "client/ui/pages/UILuaPage.h"
#include "engine/scene/Frame.h"
#include "support/Compare.h"
#include "support/SampleGame.h"

#include <cstdlib>

using namespace Engine;
using namespace std::chrono;
using Quillmark::Framework::AssetManager::AssetLoadPriority;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::UI::UIItemManager;

namespace
{
// COLUMNS * ROWS makes 50 cards, a number that the script's loop repeats.
constexpr int32_t BOARD = 1, MAIN = 1, COLUMNS = 10, ROWS = 5;
constexpr const char *SCRIPT = R"lua(
local Board = {}
Board.__index = Board
function Board:Init(page, widgets)
    for i = 1, 50 do widgets["name" .. i].Text = "Ship " .. i end
end
return Board
)lua";

/// A page of 50 buttons with a sign, a name and a number each. Its script knows all 200 of them.
std::string Board()
{
    std::string keys, values, cards;
    for (int i = 0; i < COLUMNS * ROWS; ++i)
    {
        const std::string number = std::to_string(i + 1), card = "Card" + number, comma = i ? "," : "";
        // Keys and values belong together by their place in the lists, so both name the button,
        // the sign, the name and the number of a card in the same order.
        keys += comma + "\"card" + number + "\",\"sign" + number + "\",\"name" + number + "\",\"number" + number + '"';
        values += comma + "\"@" + card + ":QuillButton\",\"@" + card + "/Sign:Engine.Image\",\"@" + card +
                  "/Name:Engine.Label\",\"@" + card + "/Number:Engine.Label\"";
        // Cards lie 110 units apart around the middle: the columns run from -495 to 9 * 110 - 495
        // = 495 and the rows from -220 to 4 * 110 - 220 = 220.
        cards += comma + R"({ "name": ")" + card + R"(", "rect": { "SizeDelta": [100, 100], "AnchoredPosition": [)" +
                 std::to_string(i % COLUMNS * 110 - 495) + "," + std::to_string(i / COLUMNS * 110 - 220) + R"(] },
            "components": [{ "type": "Engine.Image", "Sprite": "Assets/GameResources/UI/ui.png[field]", "Kind": "SLICED" },
                           { "type": "QuillButton" }],
            "children": [
                { "name": "Sign", "rect": { "SizeDelta": [26, 39] },
                  "components": [{ "type": "Engine.Image", "Sprite": "Assets/GameResources/UI/ui.png[star]" }] },
                { "name": "Name", "rect": { "SizeDelta": [90, 24], "AnchoredPosition": [0, 34] },
                  "components": [{ "type": "Engine.Label", "Size": 16 }] },
                { "name": "Number", "rect": { "SizeDelta": [90, 24], "AnchoredPosition": [0, -34] },
                  "components": [{ "type": "Engine.Label", "Size": 16, "Text": ")" +
                 number + R"(" }] }] })";
    }
    return R"({ "name": "Board", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
        "components": [{ "type": "Quillmark.UI.UILuaPage", "keyList": [)" +
           keys + "], \"valueList\": [" + values + "] }], \"children\": [" + cards + "] }";
}

/// In the game's frames, once it has come up: the page against its bare template, then a page that opens and stays.
class Measurement
{
public:
    Measurement() { Frame::On(EPhase::ANIMATION, mWork); }
    ~Measurement() { Frame::Off(EPhase::ANIMATION, mWork); }

    // The limit is 33.3 ms, the time of two frames at 60 a second.
    bool IsReached() const { return mIsReached && mLongest < 2000.0 / 60; }
    double Longest() const { return mLongest; }

private:
    void Work()
    {
        const auto now = steady_clock::now();
        // exchange stores the new time and returns the old one, so this is the time from the last
        // call to this one and covers a whole frame.
        const duration<double, std::milli> taken = now - std::exchange(mLast, now);
        // The long time that the comparison takes shows up in frame 61, which is too early to
        // count for mLongest.
        if (++mFrame == 60) mIsReached = ComparePage(); // the sample's own first page has come to rest
        // taken has already been read in this frame, so the cost of opening appears in frame 91.
        // That is why the next line starts after 90.
        if (mFrame == 90) UIItemManager::Instance().OpenPage(BOARD, nullptr, MAIN);
        if (mFrame > 90) mLongest = std::max(mLongest, taken.count());
    }

    static bool ComparePage()
    {
        auto &pages = UIItemManager::Instance();
        // Held until the comparison is over, because original refers to the asset behind it.
        const auto template_ = AssetMgr::Instance->LoadAssetSync("Assets/GameResources/UI/Objtpls/Board.objtpl",
                                                                 AssetLoadPriority::Normal);
        // Throws if the asset is anything but a SceneObject.
        const auto &original = dynamic_cast<SceneObject &>(*template_->Asset());
        // The copies go below the root of the layer in which the page opens too, so both sides
        // work in the same surroundings.
        Transform &layer = pages.GetUILay(MAIN)->LayRoot();
        return Compare(
            {"a page of 200 widgets opened and closed", [&] { pages.ClosePage(pages.OpenPage(BOARD, nullptr, MAIN)); },
             "its template copied and destroyed", [&] { Destroy(SceneObject::Copy(original, &layer)); }, 1.5});
    }

    int32_t mFrame = 0;
    // Starts at construction, so the first difference is a real time and not one counted from the
    // clock's beginning.
    steady_clock::time_point mLast = steady_clock::now();
    bool mIsReached = false;
    double mLongest = 0;
    const Delegate<void()> mWork = Bind(this, &Measurement::Work);
};
}

int main()
{
    Console::Shown = ELine::WARNING;
    SampleGame game({{"Assets/GameResources/UI/Objtpls/Board.objtpl", Board()},
                     {"Lua/UI/Board.lua", SCRIPT},
                     {"Lua/Config/uiPageConfig.lua", R"lua(
                         local board = { name = "Board", res_path = "Board", lua_class_path = "UI.Board" }
                         return { board, board, board, board }
                     )lua"}},
                    120);
    // Made after the game and destroyed before it, and in place before Run so that it counts from
    // the first frame.
    const Measurement measurement;
    game.Run();
    std::printf("longest frame from its opening on: %.1f ms\n", measurement.Longest());
    return measurement.IsReached() ? EXIT_SUCCESS : EXIT_FAILURE;
}
