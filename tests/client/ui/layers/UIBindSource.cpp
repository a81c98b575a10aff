#include "client/ui/layers/UIBindSource.h"

#include "BoundPage.h"
#include "support/Console.h"

using namespace Engine;

namespace
{
constexpr const char *BINDINGS = R"({ "type": "Quillmark.Framework.UI.UIBindSource",
    "TextDataSourceInfoArr": [["@Coins", "coins"], { "BindComponent": "@Price", "LocalizationId": "price", "SourceIdArr": ["coins"] },
                              { "BindComponent": "@Title", "LocalizationId": "title" }],
    "AssetDataSourceInfoArr": [["@Flag", "flag"]],
    "ReddotDataSourceInfoArr": [["@News/Count", "news"]],
    "TextEffectSourceInfoArr": [["@Coins", "glow"]] })";
constexpr const char *CHILDREN = R"(
    { "name": "Coins", "rect": {}, "components": [{ "type": "Engine.Label" }, { "type": "Engine.Outline" }, { "type": "Engine.Shadow" }] },
    { "name": "Price", "rect": {}, "components": [{ "type": "Engine.Label" }] },
    { "name": "Title", "rect": {}, "components": [{ "type": "Engine.Label" }] },
    { "name": "Flag", "rect": { "AnchoredPosition": [-200, 0], "SizeDelta": [100, 100] }, "components": [{ "type": "Engine.Image" }] },
    { "name": "News", "rect": {}, "children": [
        { "name": "Count", "rect": {}, "components": [{ "type": "Engine.Label" }] }] })";
}

TEST_F(BoundPage, ShowsItsData)
{
    Begin(BINDINGS, CHILDREN, R"lua(
        classes.Harbour = { Init = function(self)
            page = self
            self.data = { coins = 60, news = 2, flag = picture("red") }
        end })lua");
    Run("open()");
    EXPECT_EQ(Say("'Coins', 'Price', 'Title', 'News/Count'"), "60 60 coins Harbour 2 ");
    EXPECT_TRUE(RunUntil([&] { return Look({-200, 0}) == Pixel(255, 0, 0, 255); }));
}
