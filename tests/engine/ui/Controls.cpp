#include "Desk.h"

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Masks.h"
#include "engine/ui/ScrollRect.h"

using namespace Engine;

namespace
{
class Controls : public Desk
{
protected:
    void Pass(double aSeconds)
    {
        for (double time = 0; time < aSeconds; time += 0.02) Frame::Run(0.02);
    }
    void Type(const std::string &aText)
    {
        Input::Tell(Stroke{.Text = aText});
        Frame::Run(0.02);
    }
    void Hit(EKey aKey, bool aShift = false, bool aControl = false)
    {
        Input::Tell(Stroke{aKey, aShift, aControl});
        Input::ReleaseKey(aKey);
        Frame::Run(0.02);
    }
};
}

TEST_F(Controls, ShowTheirStates)
{
    Image *image = AddImage({0, 0}, {20, 20}, {1, 1, 1});
    Sprite *own = ToSprite(Picture(1, 1, WHITE)), *down = ToSprite(Picture(1, 1, GREEN));
    image->SetSprite(own);
    auto *button = image->Owner().Add<Button>();
    button->Tints.Highlighted = {0, 0, 1};
    button->Tints.Pressed = {1, 0, 0};
    button->Tints.Disabled = {0, 0, 0};
    button->Tints.FadeTime = 0.1f;
    MoveTo({10, 10});
    Pass(0.2);
    EXPECT_EQ(Draw().At(10, 10), BLUE);
    Press({10, 10});
    Pass(0.04);
    const Pixel between = Draw().At(10, 10);
    EXPECT_TRUE(between.r > 40 && between.r < 220) << int(between.r);
    Pass(0.2);
    EXPECT_EQ(Draw().At(10, 10), RED);
    Release({10, 10});

    int clicks = 0;
    button->OnClick.Add([&] { ++clicks; });
    image->Owner().Add<CanvasGroup>()->SetInteractable(false);
    Pass(0.2);
    EXPECT_EQ(Draw().At(10, 10), BLACK);
    Click({10, 10});
    EXPECT_EQ(clicks, 0);
    image->Owner().Get<CanvasGroup>()->SetInteractable(true);
    Click({10, 10});
    EXPECT_EQ(clicks, 1);

    button->Transition = Selectable::ETransition::SPRITE;
    button->Sprites.Pressed = down;
    image->SetTint({});
    Press({10, 10});
    EXPECT_EQ(Draw().At(10, 10), GREEN);
    Release({10, 10});
    EXPECT_EQ(image->Sprite(), own);
}

TEST_F(Controls, SlideAlongTheirWay)
{
    SceneObject *object =
        Add(R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [100, 10] },
        "components": [{ "type": "Engine.Image" }, { "type": "Engine.Slider", "Value": 30, "Most": 100, "Handle": "@Handle", "Fill": "@Fill" }],
        "children": [{ "name": "Fill", "rect": { "SizeDelta": [0, 0] } },
                     { "name": "Handle", "rect": { "SizeDelta": [10, 10] }, "components": [{ "type": "Engine.Image" }] }] })");
    auto *slider = object->Get<Slider>();
    std::vector<float> values;
    slider->OnChanged.Add([&](float aValue) { values.push_back(aValue); });
    EXPECT_EQ(slider->Value(), 30);
    EXPECT_FLOAT_EQ(slider->Fill->MakeRect().Size().x, 30);
    Press({33, 5}); // on the handle, which stays under the finger
    MoveTo({53, 5});
    Release({53, 5});
    EXPECT_NEAR(slider->Value(), 50, 1e-4f);
    Press({80, 5});
    EXPECT_NEAR(slider->Value(), 80, 1e-4f);
    MoveTo({500, 5});
    Release({500, 5});
    EXPECT_EQ(slider->Value(), 100);
    EXPECT_EQ(values.size(), 3u);
    slider->SetWhole(true);
    slider->SetValue(41.4f);
    EXPECT_EQ(slider->Value(), 41);
    slider->ShowValue(7);
    slider->SetDirection(EDirection::RIGHT_TO_LEFT);
    Press({80, 5});
    Release({80, 5});
    EXPECT_EQ(slider->Value(), 20);
    EXPECT_EQ(values.back(), 20);

    object->Add<Scrollbar>();
    DestroyNow(slider);
    auto *bar = object->Get<Scrollbar>();
    bar->Handle = &object->Transform().Child(1)->Owner();
    bar->SetSize(0.5f);
    bar->SetValue(1);
    bar->Handle->MakeRect().SetSizeDelta({0, 10});
    EXPECT_EQ(bar->Handle->MakeRect().Size().x, 50);
    Press({75, 5});
    MoveTo({50, 5});
    Release({50, 5});
    EXPECT_NEAR(bar->Value(), 0.5f, 1e-4f);
}

TEST_F(Controls, ScrollByDragsThatPullGlideAndComeToRest)
{
    // 300 units high, seen through 100.
    SceneObject *object =
        Add(R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [100, 100] },
        "components": [{ "type": "Engine.Image" }, { "type": "Engine.ScrollRect", "Content": "@Content", "IsHorizontal": false, "VerticalScrollbar": "@Bar" }],
        "children": [{ "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [1, 1], "Pivot": [0.5, 1], "SizeDelta": [0, 300] } },
                     { "name": "Bar", "components": [{ "type": "Engine.Scrollbar", "Direction": "BOTTOM_TO_TOP" }] }] })");
    auto *scroll = object->Get<ScrollRect>();
    RectTransform &content = scroll->Content->MakeRect();
    const auto place = [&] { return content.AnchoredPosition().y; };
    std::vector<float> told;
    scroll->OnChanged.Add([&](Vector2 aPosition) { told.push_back(aPosition.y); });
    Draw();
    EXPECT_EQ(scroll->VerticalPosition(), 1);

    Press({50, 10});
    MoveTo({50, 30});
    MoveTo({50, 60});
    EXPECT_EQ(place(), 30); // from where the drag began
    EXPECT_GT(scroll->Velocity.y, 0);
    Release({50, 60});
    const float released = place();
    Pass(3);
    EXPECT_GT(place(), released + 20); // it went on
    EXPECT_EQ(scroll->Velocity, Vector2(0));
    EXPECT_NEAR(scroll->VerticalScrollbar->Value(), scroll->VerticalPosition(), 1e-5f);
    EXPECT_NEAR(told.back(), scroll->VerticalPosition(), 1e-5f);

    // Beyond the top it gives in less and less, and comes back exactly.
    scroll->SetVerticalPosition(1);
    EXPECT_EQ(place(), 0);
    Press({50, 90});
    MoveTo({50, 75});
    MoveTo({50, -100});
    EXPECT_LT(place(), -40);
    EXPECT_GT(place(), -100);
    Release({50, -100});
    Pass(2);
    EXPECT_NEAR(place(), 0, 1e-4f);

    scroll->Movement = ScrollRect::EMovement::CLAMPED;
    Press({50, 90});
    MoveTo({50, 60});
    MoveTo({50, 10});
    EXPECT_NEAR(place(), 0, 1e-4f);
    Release({50, 10});
    Input::TurnWheel({0, -1});
    Input::Tell({PointerChange::EKind::MOVED, -1, {50, 50}});
    Draw();
    EXPECT_NEAR(place(), 40, 1e-4f);
    scroll->VerticalScrollbar->SetValue(0);
    EXPECT_NEAR(place(), 200, 1e-3f);
    const size_t count = told.size();
    Pass(0.5);
    EXPECT_EQ(told.size(), count + 1); // once, and not again while it rests
}

TEST_F(Controls, OpenAListToChooseFrom)
{
    SceneObject *object = Add(
        R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [60, 20], "AnchoredPosition": [0, 60] },
        "components": [{ "type": "Engine.Image" },
                       { "type": "Engine.Dropdown", "Value": 1, "Options": [{ "Text": "calm" }, { "Text": "windy" }, { "Text": "storm" }],
                         "Template": "@List", "Caption": "@Caption", "ItemText": "@List/Item/Text" }],
        "children": [
          { "name": "Caption", "components": [{ "type": "Engine.Label" }] },
          { "name": "List", "active": false, "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 1], "SizeDelta": [60, 60] },
            "components": [{ "type": "Engine.VerticalGroup" }],
            "children": [{ "name": "Item", "rect": { "SizeDelta": [60, 15] },
                           "components": [{ "type": "Engine.Image" }, { "type": "Engine.Toggle" }],
                           "children": [{ "name": "Text", "components": [{ "type": "Engine.Label", "IsTarget": false }] }] }] }] })");
    auto *dropdown = object->Get<Dropdown>();
    std::vector<int32_t> chosen;
    dropdown->OnChanged.Add([&](int32_t aValue) { chosen.push_back(aValue); });
    EXPECT_EQ(dropdown->Caption->Text(), "windy");
    Click({10, 70});
    EXPECT_TRUE(dropdown->IsOpen());
    Click({10, 60 - 37}); // the third
    EXPECT_EQ(chosen, (std::vector{2}));
    EXPECT_EQ(dropdown->Caption->Text(), "storm");
    EXPECT_FALSE(dropdown->IsOpen());
    Click({10, 70});
    Click({150, 20}); // beside it
    EXPECT_FALSE(dropdown->IsOpen());
    EXPECT_EQ(chosen.size(), 1u);
    Draw();
    EXPECT_EQ(SceneObject::Find("Blocker"), nullptr);
}

TEST_F(Controls, TakeDownWhatIsWritten)
{
    SceneObject *object =
        Add(R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 0], "SizeDelta": [100, 20] },
        "components": [{ "type": "Engine.Image" }, { "type": "Engine.RectMask" },
                       { "type": "Engine.InputField", "Label": "@Text", "Placeholder": "@Hint" }],
        "children": [{ "name": "Hint", "components": [{ "type": "Engine.Label", "Text": "name?" }] },
                     { "name": "Text", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] },
                       "components": [{ "type": "Engine.Label", "Size": 14, "Wraps": false, "IsTarget": false }] }] })");
    auto *field = object->Get<InputField>();
    std::vector<std::string> ended;
    field->OnEndEdit.Add([&](const std::string &aText) { ended.push_back(aText); });
    Type("unheard");
    EXPECT_EQ(field->Text(), "");
    EXPECT_TRUE(field->Placeholder->Enabled());
    Click({10, 10});
    Type("Ann 船长");
    EXPECT_EQ(field->Text(), "Ann 船长");
    EXPECT_FALSE(field->Placeholder->Enabled());
    Hit(EKey::LEFT);
    Hit(EKey::BACKSPACE);
    EXPECT_EQ(field->Text(), "Ann 长");
    Hit(EKey::HOME);
    Hit(EKey::RIGHT, true);
    Hit(EKey::RIGHT, true);
    Hit(EKey('X'), false, true);
    EXPECT_EQ(field->Text(), "n 长");
    Hit(EKey::END);
    Hit(EKey('V'), false, true);
    EXPECT_EQ(field->Text(), "n 长An");
    Hit(EKey('A'), false, true);
    Type("<b>");
    EXPECT_EQ(field->Label->Text(), "<b>");
    EXPECT_FALSE(field->Label->HasMarkup());

    // A long text moves along with the caret, which stays in the field.
    Type(" and a text that is far too long for it");
    Draw();
    const TextLayout::Character caret = field->Label->Layout().Characters()[size_t(field->CaretPlace())];
    const float x = field->Label->Transform().PointToWorld({caret.Position, 0}).x;
    EXPECT_NEAR(x, 100, 1);
    Hit(EKey::ESCAPE);
    EXPECT_EQ(field->Text(), "");
    EXPECT_FALSE(field->IsWriting());

    const std::tuple<InputField::EKind, const char *, const char *> kinds[] = {
        {InputField::EKind::INTEGER, "a-1-2.5", "-125"},     {InputField::EKind::DECIMAL, "-1.2.5x", "-1.25"},
        {InputField::EKind::ALPHANUMERIC, "a b_1船", "ab1"}, {InputField::EKind::EMAIL, "a@b c@d.org", "a@bcd.org"},
        {InputField::EKind::PIN, "1a2\n3", "123"},
    };
    for (const auto &[kind, typed, text] : kinds)
    {
        field->Kind = kind;
        field->SetText("");
        field->Activate();
        Type(typed);
        EXPECT_EQ(field->Text(), text);
        Hit(EKey::ENTER);
        EXPECT_EQ(ended.back(), text);
    }
    EXPECT_EQ(field->Label->Text(), "***");
    field->Kind = InputField::EKind::STANDARD;
    field->CharacterLimit = 3;
    field->SetText("");
    field->OnValidate = [](const std::string &, int32_t, int32_t aCharacter)
    { return aCharacter == 'a' ? 'b' : aCharacter; };
    field->Activate();
    Type("海aab");
    EXPECT_EQ(field->Text(), "海bb");
    Click({150, 50});
    EXPECT_EQ(ended.back(), "海bb");
}
