/*
 * Shows that letters with a colour tag of their own ignore the label's alpha until a
 * TextAlphaUpdater is added, and then follow it.
 */
#include "client/ui/text/TextAlphaUpdater.h"

#include "engine/ui/Label.h"
#include "tests/client/ui/ScriptDesk.h"

#include <algorithm>

using namespace Engine;

TEST_F(ScriptDesk, FadesColouredWordsWithTheirText)
{
    auto *label = AddPart<Label>({0, 0}, {200, 100});
    label->SetSize(60);
    label->SetText("<color=#ff0000ff>HH</color>");
    const auto brightest = [this]
    {
        const Picture picture = Draw();
        uint8_t most = 0;
        for (int32_t x = 0; x < 200; ++x) most = std::max(most, picture.At(x, 70).r);
        return int(most);
    };
    label->SetColor({1, 1, 1, 0.5f});
    EXPECT_EQ(brightest(), 255);
    label->Owner().Add<Quillmark::Framework::UI::TextAlphaUpdater>();
    // White at half alpha over black gives 0.5 * 255, about 128; at 0.2 it gives 51.
    EXPECT_NEAR(brightest(), 128, 2);
    label->SetColor({1, 1, 1, 0.2f});
    EXPECT_NEAR(brightest(), 51, 2);
}
