/*
 * Asks the script helper about keyboard, clock, clipboard and background, with a made-up device in
 * place of a phone. The keyboard's height is set in pixels and read back in the units of the page.
 */
#include "engine/input/Input.h"
#include "tests/client/ui/pages/Screens.h"
#include "tests/support/Console.h"

using namespace Engine;

TEST_F(Screens, KnowThePlayersDevice)
{
    Begin({}, "helper = Quillmark.UI.UIHelper");
    const auto text = [](const std::string &aCall)
    {
        Run("result = helper." + aCall);
        return Lua().Globals().Get<std::string>("result");
    };
    Run(); // the root gets its size: 1080 units across a screen of 1280 x 720 pixels, and at least 720 up
    {
        const ExpectedLine line("sizeY = 720， keyboardHeight =  0，  keyboardHeightUi = 0 }");
        EXPECT_EQ(text("GetKeyboardHeight()"), "0") << "there is none";
    }

    float pixels = 270.5f;
    Input::Device phone;
    phone.KeyboardHeight = [&] { return pixels; };
    Input::SetDevice(&phone);
    Proxy::Instance()->canvasScaler->Reference = {640, 360};
    Run();
    {
        const ExpectedLine line("sizeY = 360， keyboardHeight =  270.5，  keyboardHeightUi = 135.25 }");
        // The page is now 360 units high on 720 pixels, so 270.5 pixels are 135.25 units. The two
        // calls below stay in pixels, the second without the fraction.
        EXPECT_EQ(text("GetKeyboardHeight()"), "135.25");
    }
    EXPECT_EQ(text("AndroidGetKeyboardHeight()"), "270.5");
    EXPECT_EQ(text("IOSGetKeyboardHeight()"), "270");
    // The device is a local variable, so it has to be taken away before the test returns.
    Input::SetDevice(nullptr);

    Run("helper.Copy('港口') assert(math.abs(helper.GetNowMillisecond() / 1000 - os.time()) < 2)");
    EXPECT_EQ(Input::Clipboard(), "港口");

    Run("back = Engine.SceneObject('Back'):MakeRect() helper.SetBackground(back)");
    // The text is put after "helper.", so a call must come first; Copy() yields nothing, and `or`
    // goes on to the comparison.
    EXPECT_EQ(text("Copy() or tostring(back.Size == Quillmark.UI.UIProxy.Instance.rootUI.SizeDelta)"), "true");
}
