/*
 * This sets up a small game around one page and turns page coordinates into pixels for looking and
 * clicking. `Begin` puts the template, scripts and pictures together in memory, starts the screens
 * with them and adds Lua helpers; the other methods need that done first. Looking and touching
 * each run a frame, so what a check sees or presses is up to date.
 */
#include "BoundPage.h"

#include "client/assets/AssetMgr.h"
#include "client/lua/LuaGlobalState.h"
#include "engine/core/Files.h"
#include "engine/text/Font.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::AssetMgr;
using Quillmark::Framework::LuaIntegration::LuaGlobalState;

// `aBindings` follows a comma in the component list, so it must hold at least one component,
// whereas `aChildren` may be empty. `aModule` is the whole source of the page's binder module.
void BoundPage::Begin(const std::string &aBindings, const std::string &aChildren, const std::string &aScript,
                      const std::string &aModule)
{
    Font::Standard = nullptr;
    Content content{{"Harbour", R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
                        "components": [{ "type": "Quillmark.UI.UILuaPage" }, )" +
                                    aBindings + "], \"children\": [" + aChildren + "] }"},
                    {"Lua/Harbour_Binder.lua", aModule}};
    for (const std::string name : {"Binder.lua", "EventManager.lua"})
        content["Lua/Framework/" + name] = Files::ReadText(Source("content/Lua/Framework/" + name));
    for (const auto &[name, color] :
         {std::pair("red", Pixel(255, 0, 0, 255)), std::pair("green", Pixel(0, 255, 0, 255)),
          std::pair("blue", Pixel(0, 0, 255, 255))})
    {
        const Bytes png = Picture(100, 100, color).ToPng();
        content["Pictures/" + std::string(name) + "/" + name + ".png"] = {png.begin(), png.end()};
    }
    // `UI_FormatText` answers with a flag and a text: "price" with { 5 } gives { true, "5 coins"
    // }, an unknown name gives { false, "no text ..." }. `aScript` comes last, so it can use or
    // replace these helpers.
    Screens::Begin(content, R"lua(
        function open()
            local id = pages:OpenPage(1)
            own = pages:GetPage(id)
            return id
        end
        function part(path, class) return own.Transform:Find(path).Owner:Get(class) end
        -- What labels say, and where nobody sees them.
        function say(...)
            for _, path in ipairs({ ... }) do
                local label = part(path, Engine.Label)
                hear(label.IsActive and label.Text or "(" .. label.Text .. ")")
            end
        end
        function picture(name) return "Pictures/" .. name .. "/" .. name .. ".png" end
        texts = { price = "%d coins", toll = "%s pays %d", title = "Harbour" }
        HostcodeToLuaFunction = { UI_FormatText = function(name, args)
            if not texts[name] then return { false, "no text " .. name } end
            return { true, texts[name]:format(table.unpack(args)) }
        end }
    )lua" + aScript);
    // Modules are read through the asset manager from here on, which is how `require` below finds
    // the framework script in the content.
    LuaGlobalState::LoadLua = [](const std::string &aPath) { return AssetMgr::Instance->LoadLua(aPath); };
    Run("require('Framework.EventManager')");
}

Vector2 BoundPage::PlaceOf(Vector2 aPoint)
{
    // The surface of 270 x 180 shows a page of 1080 x 720, a quarter of its size, with (135, 90)
    // as the middle. So (80, 0) on the page is (155, 90) on the screen.
    constexpr float SCALE = 0.25f;
    return Vector2(135, 90) + aPoint * SCALE;
}

Pixel BoundPage::Look(Vector2 aPoint)
{
    Run();
    const Vector2 place = PlaceOf(aPoint);
    return mSurface->Read().At(int(place.x), int(place.y));
}

void BoundPage::Tell(PointerChange::EKind aKind, Vector2 aPoint)
{
    Input::Tell({aKind, 0, PlaceOf(aPoint)});
    Run();
}

void BoundPage::Click(Vector2 aPoint)
{
    Press(aPoint);
    Release(aPoint);
}
