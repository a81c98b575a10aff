/*
 * A picture's path is given to a loader on an inactive object, and the checks follow when the
 * picture appears, in what size, and whether it is given back. The script's `hang` reuses one
 * loader for each new path, and calls Initialize before it sets the path. `Held()` is compared
 * with its value from before the first load, so a picture that is kept too long shows up as a
 * difference.
 */
#include "client/ui/layers/AssetDelayLoader.h"

#include "BoundPage.h"

#include "client/assets/AssetMgr.h"

using namespace Engine;

TEST_F(BoundPage, LoadsPicturesOnceTheyAreSeen)
{
    constexpr Pixel NOTHING(0, 0, 0, 255), RED(255, 0, 0, 255), BLUE(0, 0, 255, 255);
    Begin(
        R"({ "type": "Quillmark.Framework.UI.LayerExtension" })",
        R"({ "name": "Flag", "active": false, "rect": { "SizeDelta": [400, 400] }, "components": [{ "type": "Engine.Image" }] })",
        R"lua(
              classes.Harbour = {}
              function hang(path, hasNativeSize)
                  flag = own.Transform:Find("Flag").Owner
                  loader = flag:Get(Quillmark.Framework.UI.AssetDelayLoader) or flag:Add(Quillmark.Framework.UI.AssetDelayLoader)
                  loader:Initialize(nil, Quillmark.Framework.UI.EAssetType.IMAGE, flag:Get(Engine.Image), hasNativeSize)
                  loader.AssetPath = path
              end
          )lua");
    Run("open() hang(picture('red'), false)");
    Run(5);
    const int held = Held();
    Run("flag.Active = true");
    // Flag is 400 wide, so 150 from its middle lies on a stretched picture but outside one in its
    // own size, which ends at 50.
    const Vector2 middle(0, 0), edge(150, 0);
    const auto comes = [&](Pixel aColor) { return RunUntil([&] { return Look(middle) == aColor; }); };
    EXPECT_TRUE(comes(RED));
    EXPECT_EQ(Look(edge), RED);
    EXPECT_EQ(Held(), held + 1);

    Run("hang(picture('blue'), true)");
    EXPECT_TRUE(comes(BLUE));
    EXPECT_EQ(Look(edge), NOTHING) << "in its own size";
    EXPECT_TRUE(RunUntil([&] { return Held() == held + 1; }));

    // The load is cancelled in the same script run that asks for it, before a frame can bring the
    // picture. The blue one is gone as well by then.
    Run("hang(picture('red'), true) loader.CancleLoader = true");
    Run(10);
    EXPECT_EQ(Look(middle), NOTHING);
    Run("hang('Pictures/none.png') hang(nil) flag.Active = false flag.Active = true");
    Run(10);
    EXPECT_EQ(Look(middle), NOTHING);
    Run("hang(picture('red')) flag:Destroy()");
    EXPECT_TRUE(RunUntil([&] { return Held() == held; })) << "something wasn't given back";

    // The game begins anew before one is there: that is no error.
    Run("open()");
    bool isReset = false;
    Quillmark::Framework::AssetManager::AssetMgr::Instance->Reset([&] { isReset = true; });
    // Green was not used before, so it has to be loaded while the reset is under way. Waiting for
    // the callback also keeps `isReset` alive until it is written.
    Run("hang(picture('green')) flag.Active = true");
    EXPECT_TRUE(RunUntil([&] { return isReset; }));
}
