/*
 * Builds small pages of UI parts, draws them and compares the result with stored pictures in
 * tests/engine/ui/looks, one for each test. A test adds its parts over the dark ground that the
 * constructor lays, brings them into the states to be seen, by setters or by input and some
 * frames, and ends with Compare. The page is 200 by 100, with y growing upwards. Changing a
 * position, colour or text here changes the drawing, so the stored picture has to change with it.
 */
#include "Desk.h"

#include "engine/ui/Button.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/GridGroup.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/LineGroup.h"
#include "engine/ui/Masks.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Scrollbar.h"
#include "engine/ui/Shadow.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "tests/engine/render/StoredPicture.h"

using namespace Engine;

namespace
{
constexpr Color INK{0.1f, 0.1f, 0.25f}, PAPER{0.9f, 0.85f, 0.7f}, GOLD{0.9f, 0.6f, 0.2f}, SEA{0.2f, 0.5f, 0.7f};

/// A picture of each family of what pages are made of, compared with the stored one.
class Looks : public Desk
{
protected:
    Looks() { AddImage({0, 0}, {200, 100}, INK); }

    /// A frame whose corners, edges and middle differ, all of them lighter to the upper right.
    Sprite *Frame()
    {
        // The places 0 to 3 and 12 to 15 count as edge, which leaves a middle of 8 by 8 pixels.
        constexpr int32_t SIZE = 16, BORDER = 4;
        Picture picture(SIZE, SIZE);
        const auto isEdge = [&](int32_t aPlace) { return aPlace < BORDER || aPlace >= SIZE - BORDER; };
        for (int32_t y = 0; y < SIZE; ++y)
            for (int32_t x = 0; x < SIZE; ++x)
            {
                // Runs from 100 at (0, 0) to 250 at (15, 15), so it stays within a byte.
                const int32_t light = 100 + (x + y) * 5;
                // Corners are tested first, since they would pass the test for sides as well. Red,
                // green and blue tones tell corners, sides and middle apart once they are
                // stretched or repeated.
                picture.At(x, y) = isEdge(x) && isEdge(y)   ? Pixel(light, 40, 40, 255)
                                   : isEdge(x) || isEdge(y) ? Pixel(40, light, 40, 255)
                                                            : Pixel(light, light, 255, 255);
            }
        Sprite *sprite = ToSprite(picture, 100);
        // Equal to the border painted above, so that slices are cut just where the colours change.
        sprite->Border = Vector4(BORDER);
        return sprite;
    }
    // Size and colour are only a start: callers change them on the label they get back, as the
    // outlined text and the hints of input fields do.
    Label *AddLabel(const std::string &aText, Vector2 aPosition, Vector2 aSize, Transform *aParent = nullptr)
    {
        auto *label = AddPart<Label>(aPosition, aSize, aParent);
        label->SetText(aText);
        label->SetSize(12);
        label->SetColor(PAPER);
        return label;
    }
    void Pass(double aSeconds)
    {
        // Runs whole frames until at least aSeconds have gone by: 0.05 takes three of them,
        // starting at 0, 0.02 and 0.04.
        for (double time = 0; time < aSeconds; time += 0.02) Engine::Frame::Run(0.02);
    }

    /// Draws what is there now, and compares it with the picture of that name.
    void Compare(const std::string &aName) { ExpectStored(Draw(), "tests/engine/ui/looks/" + aName + ".png"); }
};
}

TEST_F(Looks, OfImages)
{
    Sprite *frame = Frame();
    // One sprite serves all images here, so they differ only by how it is laid into the box.
    const auto add = [&](Vector2 aPosition, Vector2 aSize, Image::EKind aKind)
    {
        Image *image = AddImage(aPosition, aSize, {1, 1, 1});
        image->SetSprite(frame);
        image->SetKind(aKind);
        return image;
    };
    add({5, 55}, {30, 40}, Image::EKind::SIMPLE);
    // The sprite is square and the box 30 by 40, so keeping the shape shows against the stretched
    // image to the left.
    add({40, 55}, {30, 40}, Image::EKind::SIMPLE)->SetKeepsShape(true);
    add({75, 55}, {30, 40}, Image::EKind::SLICED);
    add({110, 55}, {30, 40}, Image::EKind::TILED);
    // Partly transparent, so slices that overlapped would show as denser strips.
    add({145, 55}, {16, 40}, Image::EKind::SLICED)->SetColor({1, 1, 1, 0.4f});
    auto *raw = AddPart<RawImage>({165, 55}, {30, 40});
    raw->SetTexture(frame->Texture.Get());
    // Takes half the texture each way from its uv origin, that is a quarter of the frame.
    raw->SetUvRect({{0, 0}, {0.5f, 0.5f}});
    // Each row holds method, origin, direction and amount. CIRCLE comes twice, with another origin
    // and the other direction.
    const std::tuple<Image::EFill, int32_t, bool, float> fills[] = {
        {Image::EFill::HORIZONTAL, 0, true, 0.6f}, {Image::EFill::VERTICAL, 1, true, 0.3f},
        {Image::EFill::QUARTER, 1, true, 0.6f},    {Image::EFill::HALF, 2, false, 0.4f},
        {Image::EFill::CIRCLE, 2, true, 0.7f},     {Image::EFill::CIRCLE, 1, false, 0.2f}};
    float x = 5;
    for (const auto &[method, origin, isClockwise, amount] : fills)
    {
        // Steps of 32 with boxes 28 wide leave gaps of 4; the sixth box begins at 165 and ends at
        // 193, still on the page.
        Image *image = add({std::exchange(x, x + 32), 10}, {28, 35}, Image::EKind::FILLED);
        image->SetFillMethod(method);
        image->SetFillOrigin(origin);
        image->SetFillsClockwise(isClockwise);
        image->SetFillAmount(amount);
    }
    Compare("images");
}

TEST_F(Looks, OfTexts)
{
    // The bar after the quad tag shows how much room the quad takes in the line.
    AddLabel("<b>bold</b> <i>slanted</i> <color=#ff8800>orange</color> <size=20>large</size><quad size=12 width=2 />|",
             {5, 70}, {190, 28});
    // The Chinese part has no spaces, so a line can't rely on them to find its break.
    AddLabel("Lines that are too long go on below: 港口今晚很安静。", {5, 5}, {80, 65});
    Label *middle = AddLabel("in the\nmiddle", {90, 5}, {50, 60});
    middle->SetAnchor(ETextAnchor::MIDDLE_CENTER);
    middle->SetLineSpacing(1.5f);
    AddLabel("Shadow", {145, 45}, {50, 20})->Owner().Add<Shadow>()->SetColor({1, 0, 0});
    Label *outlined = AddLabel("Line", {145, 5}, {50, 35});
    outlined->SetSize(24);
    outlined->SetDistance(true);
    outlined->Owner().Add<Outline>()->SetColor({0.8f, 0.2f, 0.2f});
    Compare("texts");
}

TEST_F(Looks, OfButtons)
{
    // Normal, under the mouse, pressed by a finger, selected, and off; below them a toggle on and one off.
    std::vector<Button *> buttons;
    // Steps of 39 put the buttons at 5, 44, 83, 122 and 161; the pointer positions below depend on
    // this.
    for (int i = 0; i < 5; ++i)
    {
        Image *image = AddImage({5 + float(i) * 39, 55}, {34, 40}, {1, 1, 1});
        image->SetSprite(Frame());
        image->SetKind(Image::EKind::SLICED);
        buttons.push_back(image->Owner().Add<Button>());
        buttons.back()->Tints.Highlighted = {1, 1, 0.5f};
        buttons.back()->Tints.Selected = {0.5f, 1, 1};
        buttons.back()->Tints.Pressed = {1, 0.5f, 0.5f};
    }
    for (const bool isOn : {true, false})
    {
        Image *box = AddImage({isOn ? 5.0f : 50.0f, 10}, {34, 34}, PAPER);
        // Placed within the box: 8 on either side of 18 fills its 34, so the mark sits in the
        // centre.
        Image *mark = AddImage({8, 8}, {18, 18}, GOLD, &box->Transform());
        auto *toggle = box->Owner().Add<Toggle>();
        toggle->Mark = &mark->Owner();
        toggle->SetOn(isOn);
    }
    buttons[4]->SetInteractable(false);
    // Finger 1 lands on the third button, which spans 83 to 117, and isn't lifted before the
    // picture is taken. The mouse then goes to the second one, from 44 to 78.
    Press({90, 75}, 1);
    MoveTo({50, 75});
    // Comes after the press, because pressing a button selects it and would take the selection
    // away from this one.
    EventSystem::Current()->Select(&buttons[3]->Owner());
    Pass(0.3);
    Compare("buttons");
}

TEST_F(Looks, OfSliders)
{
    // Gives a slider or a scrollbar its handle. A template, as it needs no more of the control
    // than Handle, SetDirection and a transform.
    const auto add = [&]<class T>(T *aControl, EDirection aDirection, Vector2 aHandle)
    {
        Image *handle = AddImage({0, 0}, aHandle, PAPER, &aControl->Transform());
        // Relies on the order of EDirection, in which the horizontal directions come before the
        // vertical ones.
        const int along = aDirection <= EDirection::RIGHT_TO_LEFT ? 0 : 1;
        Vector2 most(0), size = aHandle;
        // Across the bar the handle is stretched by its anchors and adds no size of its own; along
        // the bar it keeps aHandle. For a horizontal bar and {8, 0} that gives an anchor maximum
        // of (0, 1) and a size of (8, 0).
        most[1 - along] = 1;
        size[1 - along] = 0;
        handle->Rect().SetPivot({0.5f, 0.5f});
        handle->Rect().SetAnchorMax(most);
        handle->Rect().SetSizeDelta(size);
        handle->Rect().SetAnchoredPosition({0, 0});
        aControl->Handle = &handle->Owner();
        aControl->SetDirection(aDirection);
        return aControl;
    };
    float y = 80;
    for (const EDirection direction : {EDirection::LEFT_TO_RIGHT, EDirection::RIGHT_TO_LEFT})
    {
        Image *way = AddImage({10, std::exchange(y, y - 25)}, {120, 12}, SEA);
        Image *fill = AddImage({0, 0}, {0, 12}, GOLD, &way->Transform());
        auto *slider = add(way->Owner().Add<Slider>(), direction, {8, 0});
        slider->Fill = &fill->Owner();
        // The limit is set first, so that 3 is within it when the value arrives.
        slider->SetMost(10);
        slider->SetValue(3);
    }
    add(AddImage({10, 15}, {120, 12}, SEA)->Owner().Add<Scrollbar>(), EDirection::LEFT_TO_RIGHT, {0, 0})
        ->SetValue(0.5f);
    float x = 145;
    for (const EDirection direction : {EDirection::BOTTOM_TO_TOP, EDirection::TOP_TO_BOTTOM})
    {
        Image *way = AddImage({std::exchange(x, x + 25), 10}, {12, 80}, SEA);
        auto *bar = add(way->Owner().Add<Scrollbar>(), direction, {0, 0});
        // Both upright bars get the same size and value, so only the direction makes them differ.
        bar->SetSize(0.4f);
        bar->SetValue(0.1f);
    }
    Compare("sliders");
}

TEST_F(Looks, OfInputs)
{
    // Label and Placeholder are in place before SetText, so the field has both parts when its text
    // comes. The mask cuts off what is longer than the box.
    const auto add = [&](Vector2 aPosition, const std::string &aText, InputField::EKind aKind)
    {
        Image *box = AddImage(aPosition, {90, 24}, SEA);
        box->Owner().Add<RectMask>();
        auto *field = box->Owner().Add<InputField>();
        Label *hint = AddLabel("Captain", {4, 2}, {82, 20}, &box->Transform());
        hint->SetColor({1, 1, 1, 0.5f});
        field->Placeholder = hint;
        field->Label = AddLabel("", {4, 2}, {82, 20}, &box->Transform());
        field->Kind = aKind;
        field->SetText(aText);
        return field;
    };
    add({5, 70}, "", InputField::EKind::STANDARD);
    add({105, 70}, "secret", InputField::EKind::PASSWORD);
    // Has tags in the entered text and is too long for the box, so the picture holds how both are
    // shown.
    add({5, 40}, "<b>Anne</b> of a very long name", InputField::EKind::STANDARD);
    InputField *field = add({105, 40}, "Grace O'Malley", InputField::EKind::STANDARD);
    // Frames run between activating and typing, so that the field is active before the strokes
    // arrive.
    field->Activate();
    Pass(0.1);
    // Starts from a known caret position: five steps to the right with shift then select "Grace".
    Input::Tell(Stroke{.Key = EKey::HOME});
    for (int i = 0; i < 5; ++i) Input::Tell(Stroke{.Key = EKey::RIGHT, .Shift = true});
    Pass(0.1);
    Compare("inputs");
}

TEST_F(Looks, OfDropdowns)
{
    // The "@" paths start at Weather, even the one in the toggle deep inside the list. The list
    // itself is inactive and serves as the template. Its upper left corner is tied to the lower
    // left one of the box, so it hangs below, and three items of 18 fit into its height of 60.
    SceneObject *object = Add(R"({ "name": "Weather",
        "rect": { "AnchorMin": [0, 1], "AnchorMax": [0, 1], "Pivot": [0, 1], "AnchoredPosition": [10, -5], "SizeDelta": [90, 20] },
        "components": [{ "type": "Engine.Image", "Color": "#3080b0" },
                       { "type": "Engine.Dropdown", "Template": "@List", "Caption": "@Caption",
                         "ItemText": "@List/Item/Text", "Value": 1,
                         "Options": [{ "Text": "calm" }, { "Text": "windy" }, { "Text": "storm" }] }],
        "children": [
          { "name": "Caption", "rect": { "SizeDelta": [80, 16] }, "components": [{ "type": "Engine.Label", "Size": 12 }] },
          { "name": "List", "active": false, "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "Pivot": [0, 1], "SizeDelta": [90, 60] },
            "components": [{ "type": "Engine.VerticalGroup" }],
            "children": [{ "name": "Item", "rect": { "SizeDelta": [90, 18] },
                           "components": [{ "type": "Engine.Image", "Color": "#c0b090" }, { "type": "Engine.Toggle", "Mark": "@List/Item/Mark" }],
                           "children": [{ "name": "Mark", "rect": { "SizeDelta": [88, 16] }, "components": [{ "type": "Engine.Image", "Color": "#f0a040" }] },
                                        { "name": "Text", "rect": { "SizeDelta": [80, 16] }, "components": [{ "type": "Engine.Label", "Size": 12, "Color": "#101030", "IsTarget": false }] }] }] }] })");
    object->Get<Dropdown>()->Open();
    Pass(0.3);
    Compare("dropdowns");
}

TEST_F(Looks, OfMasks)
{
    // The centre of 32 pixels is at 15.5. In the middle rows pixel 0 is about 15.5 away and stays
    // out, pixel 1 about 14.5 and is in, so a rim of one pixel remains unpainted.
    Picture disc(32, 32);
    for (int32_t y = 0; y < 32; ++y)
        for (int32_t x = 0; x < 32; ++x)
            if (glm::distance(Vector2(x, y), Vector2(15.5f)) < 15) disc.At(x, y) = WHITE;
    // Both parts reach beyond the parent: the box is turned by 20 degrees, and the label runs from
    // -5 to 95 where the parents are at most 60 wide.
    const auto fill = [&](Transform &aParent)
    {
        Image *image = AddImage({10, 10}, {50, 50}, GOLD, &aParent);
        image->Transform().SetLocalAngles({0, 0, 20});
        AddLabel("hidden in part", {-5, 20}, {100, 20}, &aParent);
    };
    const auto addDisc = [&](Vector2 aPosition)
    {
        Image *image = AddImage(aPosition, {60, 60}, SEA);
        image->SetSprite(ToSprite(disc));
        return image->Owner().Add<Mask>();
    };
    Image *box = AddImage({5, 20}, {55, 60}, SEA);
    box->Owner().Add<RectMask>();
    fill(box->Transform());
    fill(addDisc({68, 20})->Transform());
    Mask *unseen = addDisc({135, 20}); // with a box within the disc
    // The disc is no longer drawn itself but still cuts its children, which are cut by the inner
    // box as well.
    unseen->SetShowsGraphic(false);
    Image *inner = AddImage({0, 0}, {60, 35}, PAPER, &unseen->Transform());
    inner->Owner().Add<RectMask>();
    fill(inner->Transform());
    Compare("masks");
}

TEST_F(Looks, OfGroups)
{
    const auto add = [&]<class T>(T *aGroup, int aCount)
    {
        aGroup->SetPadding({4, 4, 4, 4});
        // Growing sizes of 8, 12, 16 and so on make alignment visible. The positions don't matter,
        // as the group sets them.
        for (int i = 0; i < aCount; ++i)
            AddImage({0, 0}, {8 + float(i) * 4, 8 + float(i) * 4}, i % 2 ? GOLD : PAPER, &aGroup->Transform());
        return aGroup;
    };
    // The children take 8 + 12 + 16 + 20 and three gaps of 3, in all 65 of the 82 that the padding
    // leaves, so there is room to see the centring.
    auto *row = add(AddImage({5, 55}, {90, 40}, SEA)->Owner().Add<HorizontalGroup>(), 4);
    row->SetSpacing(3);
    row->SetAlignment(ETextAnchor::LOWER_CENTER);
    auto *shared = add(AddImage({105, 55}, {90, 40}, SEA)->Owner().Add<HorizontalGroup>(), 3);
    shared->SetSpacing(3);
    shared->SetControlsWidth(true);
    shared->SetControlsHeight(true);
    shared->SetExpandsWidth(true);
    shared->SetExpandsHeight(true);
    add(AddImage({5, 5}, {90, 45}, SEA)->Owner().Add<VerticalGroup>(), 3)->SetAlignment(ETextAnchor::UPPER_RIGHT);
    auto *grid = add(AddImage({105, 5}, {90, 45}, SEA)->Owner().Add<GridGroup>(), 7);
    // Four cells need 4 * 15 + 3 * 5 = 75 of the 82 inside the padding and a fifth would need 95,
    // so the seven children take two rows.
    grid->SetCellSize({15, 10});
    grid->SetSpacing({5, 3});
    Compare("groups");
}
