/*
 * Checks that a picture grows to fill a larger screen and is left alone if already larger.
 */
#include "client/ui/backdrops/ScreenAdaptation.h"

#include "tests/client/ui/ScriptDesk.h"
#include "tests/support/Console.h"

using namespace Engine;

class Backdrops : public ScriptDesk
{
};

TEST_F(Backdrops, GrowWithTheScreen)
{
    // The object stays inactive until rm is set, since the adaptation resizes the picture and logs
    // both heights on becoming active.
    const auto fit = [this](Vector2 aDesigned)
    {
        auto *picture = AddPart<RawImage>({0, 0}, aDesigned);
        picture->Owner().SetActive(false);
        picture->Owner().Add<ScreenAdaptation>()->rm = picture;
        ExpectedLine top("topDangerHeight = 0"), bottom("bottomDangerHeight = 0");
        picture->Owner().SetActive(true);
        return picture->Rect().Size();
    };
    mSurface->Resize(1440, 3120);
    EXPECT_EQ(fit({1080, 2340}), Vector2(1440, 3120));
    EXPECT_EQ(fit({2000, 4000}), Vector2(2000, 4000)) << "already larger";
}
