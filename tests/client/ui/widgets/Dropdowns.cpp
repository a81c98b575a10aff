/*
 * Opens a dropdown on a page with its own sorted canvas and probes single pixels to see what the
 * list covers and what covers the list. The same dropdown then goes through a choice, clicks
 * beside it and the hiding of its page, so later steps build on the value that earlier ones left.
 */
#include "engine/ui/Dropdown.h"
#include "tests/client/ui/ScriptDesk.h"

using namespace Engine;

namespace
{
// On the 400 by 400 screen the button spans 150 to 250 across and 280 to 320 up. Its list lies
// below, from 190 to 270, and "Over" lies behind the lower row, from 190 to 230.
constexpr const char *PAGE = R"({ "name": "Page", "rect": { "SizeDelta": [300, 300] },
    "components": [{ "type": "Engine.Canvas", "IsSortedAlone": true, "Order": 50 }, { "type": "Engine.GraphicRaycaster" },
                   { "type": "Engine.Image", "Color": "#0000ff" }],
    "children": [
        { "name": "Choice", "rect": { "AnchoredPosition": [0, 100], "SizeDelta": [100, 40] },
          "components": [{ "type": "Engine.Image", "Color": "#ff0000" },
                         { "type": "UIDropDownExtension", "Transition": "NONE", "Template": "@Choice/List",
                           "Options": [{ "Text": "" }, { "Text": "" }] }],
          "children": [{ "name": "List", "active": false, "rect": { "AnchoredPosition": [0, -70], "SizeDelta": [100, 80] },
              "components": [{ "type": "Engine.VerticalGroup" }],
              "children": [{ "name": "Item", "rect": { "SizeDelta": [100, 40] },
                  "components": [{ "type": "Engine.Image", "Color": "#00ff00" },
                                 { "type": "Engine.Toggle", "Transition": "NONE" }] }] }] },
        { "name": "Over", "rect": { "AnchoredPosition": [0, 10], "SizeDelta": [100, 40] },
          "components": [{ "type": "Engine.Image" }] }] })";
}

TEST_F(ScriptDesk, OpensListsRightAboveTheirPage)
{
    SceneObject *page = Add(PAGE);
    auto *dropdown = page->GetBelow<Dropdown>();
    SceneObject *other = Add(R"({ "name": "Other", "rect": { "AnchoredPosition": [25, 50], "SizeDelta": [50, 100] },
        "components": [{ "type": "Engine.Canvas", "IsSortedAlone": true, "Order": 100 }, { "type": "Engine.Image" }] })");
    // x = 175 is clear of "Other", which spans 200 to 250, while x = 225 is under it.
    const auto at = [&](int aX, int aY) { return Draw().At(aX, aY); };
    EXPECT_EQ(at(175, 210), WHITE);
    Click({175, 300});
    ASSERT_TRUE(dropdown->IsOpen());
    EXPECT_EQ(at(175, 210), GREEN) << "over all of its page";
    EXPECT_EQ(at(225, 210), WHITE) << "below the next one";
    for (const Transform *child : other->Transform().Parent()->Children())
        EXPECT_TRUE(&child->Owner() == page || &child->Owner() == other) << "and in its page";
    DestroyNow(other);

    // Rows are 40 high, so y = 210 falls into the second one, from 190 to 230, which is option 1.
    Click({175, 210});
    EXPECT_FALSE(dropdown->IsOpen());
    EXPECT_EQ(dropdown->Value(), 1);
    for (const Vector2 beside : {Vector2(70, 70), {2, 398}}) // on the page, and beyond it
    {
        Click({175, 300});
        EXPECT_TRUE(dropdown->IsOpen());
        Click(beside);
        EXPECT_FALSE(dropdown->IsOpen());
    }
    Click({175, 300});
    // Hiding the page must close the list for good: once the page is back, the white of "Over"
    // shows again and the value is still 1.
    page->SetActive(false);
    EXPECT_FALSE(dropdown->IsOpen());
    page->SetActive(true);
    Frame::Run(0.02);
    EXPECT_EQ(at(175, 210), WHITE);
    EXPECT_EQ(dropdown->Value(), 1);
}
