/*
 * Compares a page whose 200 labels are bound to script data with one whose script sets them by
 * hand. main gives both pages to a sample game as files, and Measurement hooks into the game's
 * frames and does all its work in a single one of them. The page scripts leave global functions
 * behind when they are initialised, which Work fetches after opening the pages. The exit code
 * tells whether all the comparisons held.
 */
#include "client/ui/layers/UIBindSource.h"

#include "client/lua/Callbacks.h"
#include "client/lua/LuaGlobalState.h"
#include "client/ui/pages/UIItemManager.h"
#include "engine/scene/Frame.h"
#include "support/Compare.h"
#include "support/SampleGame.h"

#include <algorithm>
#include <cstdlib>

using namespace Engine;
using Quillmark::Framework::LuaIntegration::ActionVoid;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;
using Quillmark::Framework::UI::UIBindSource;
using Quillmark::UI::UIItemManager;

namespace
{
// The Lua scripts below repeat this number as 200, and changeOne writes field77, so they have to
// change along with it.
constexpr int FIELDS = 200;

/// A page of 200 labels. Its script has them all as widgets, or they are bound to its data.
std::string Board(bool aIsBound)
{
    std::string keys, values, bindings, labels;
    for (int i = 1; i <= FIELDS; ++i)
    {
        const std::string name = "field" + std::to_string(i), comma = i > 1 ? "," : "";
        keys += comma + '"' + name + '"';
        values += comma + "\"@" + name + ":Engine.Label\"";
        bindings += comma + "[\"@" + name + "\", \"" + name + "\"]";
        labels += comma + R"({ "name": ")" + name + R"(", "rect": {}, "components": [{ "type": "Engine.Label" }] })";
    }
    // Goes on inside the first component, which is still open. The bound page closes it and starts
    // a UIBindSource, the other adds its widget lists to it, and the shared ending closes
    // whichever component came last.
    const std::string page =
        aIsBound ? R"( }, { "type": "Quillmark.Framework.UI.UIBindSource", "TextDataSourceInfoArr": [)" + bindings + "]"
                 : R"(, "keyList": [)" + keys + "], \"valueList\": [" + values + "]";
    return R"({ "name": "Board", "rect": {}, "components": [{ "type": "Quillmark.UI.UILuaPage")" + page +
           " }], \"children\": [" + labels + "] }";
}

// The keys in data are the field names that Board binds. changeOne counts up, so each call writes
// a value that differs from the one before.
constexpr const char *BOUND = R"lua(
local Bound = {}

function Bound:Init()
    self.data = {}
    for i = 1, 200 do self.data["field" .. i] = "Ship " .. i end
    local round = 0
    function changeOne()
        round = round + 1
        self.data.field77 = round
    end
end

return Bound
)lua";

// The texts are put together once in Init, so setAll spends its time on the assignments alone. The
// names in texts have to match the page's keyList, by which widgets is looked up.
constexpr const char *BY_HAND = R"lua(
local ByHand = {}

function ByHand:Init(_, widgets)
    local texts = {}
    for i = 1, 200 do texts["field" .. i] = "Ship " .. i end
    function setAll()
        for name, text in pairs(texts) do widgets[name].Text = text end
    end
    setAll()
end

return ByHand
)lua";

/// In a frame of the game.
class Measurement
{
public:
    Measurement() { Frame::On(EPhase::ANIMATION, mWork); }
    ~Measurement() { Frame::Off(EPhase::ANIMATION, mWork); }

    bool IsReached() const { return mIsReached; }

private:
    void Work()
    {
        // Everything happens in the 30th frame. The frames before and after it return here.
        if (++mFrame != 30) return;
        // The page numbers are places in uiPageConfig.lua, counted from 1, so they depend on the
        // order there.
        constexpr int32_t BOUND_PAGE = 1, HAND_PAGE = 2, MAIN = 1;
        UIItemManager &pages = UIItemManager::Instance();
        const auto open = [&](int32_t aPage) { return pages.OpenPage(aPage, nullptr, MAIN); };
        // aPage is copied because it ends with the call of show, while pages and open live until
        // Work returns.
        const auto show = [&](int32_t aPage) { return [&, aPage] { pages.ClosePage(open(aPage)); }; };
        const auto function = [](const char *aName) { return LuaGlobalState::Globals().Get<ActionVoid>(aName); };
        // This page stays open during the comparisons, because source points to a component on it.
        auto *source = pages.GetPage(open(BOUND_PAGE))->Owner().Get<UIBindSource>();
        // Opened for its Init, which defines setAll. Without it there would be no such function to
        // fetch.
        open(HAND_PAGE);
        const auto change = function("changeOne");
        // Calls the late update itself, so that the work it does for the change falls into the
        // measured time.
        const auto changeOne = [&]
        {
            change();
            source->OnLateUpdate();
        };
        // The entries are evaluated from first to last. Opening and closing pages comes at the
        // end, since each new Init replaces the global functions that the first two comparisons
        // use.
        const bool reached[] = {Compare({"200 bound fields filled", [&] { source->OnBinderEnter(); },
                                         "the same 200 set by a script", function("setAll"), 1.5}),
                                Compare({"a frame of them, with one change", changeOne, "all 200 set by a script",
                                         function("setAll"), 0.3}),
                                Compare({"a page of them opened and closed", show(BOUND_PAGE),
                                         "one whose script sets them", show(HAND_PAGE), 1.5})};
        // All three comparisons have run by now, so one that fails does not keep the others from
        // being made.
        mIsReached = std::ranges::find(reached, false) == std::end(reached);
    }

    int32_t mFrame = 0;
    // Stays false, and so makes the program fail, if the game ends before the 30th frame.
    bool mIsReached = false;
    // Kept as a member so that the destructor takes off the same delegate that the constructor put
    // on.
    const Delegate<void()> mWork = Bind(this, &Measurement::Work);
};
}

int main()
{
    Console::Shown = ELine::WARNING;
    SampleGame game({{"Assets/GameResources/UI/Objtpls/Bound.objtpl", Board(true)},
                     {"Assets/GameResources/UI/Objtpls/ByHand.objtpl", Board(false)},
                     {"Lua/UI/Bound.lua", BOUND},
                     {"Lua/UI/Bound_Binder.lua", "return require(\"Framework.Binder\")"},
                     {"Lua/UI/ByHand.lua", BY_HAND},
                     {"Lua/Config/uiPageConfig.lua", R"lua(return {
                         { name = "Bound", res_path = "Bound", lua_class_path = "UI.Bound" },
                         { name = "ByHand", res_path = "ByHand", lua_class_path = "UI.ByHand" },
                     })lua"}},
                    31);
    // Has to exist before the game runs, as it hooks into the frames, and it unhooks before the
    // game is destroyed.
    const Measurement measurement;
    game.Run();
    return measurement.IsReached() ? EXIT_SUCCESS : EXIT_FAILURE;
}
