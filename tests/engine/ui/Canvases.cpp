/*
 * Checks how canvases are sized, ordered, masked and drawn, and that pointers hit what the eye
 * sees. Most tests build a small tree, call Draw and compare single pixels, then ask TopAt for the
 * name of the foremost graphic at the same point. Some leave Draw out on purpose, to see that hits
 * follow changes made since the last frame. Others read the cost of the last frame to see that
 * draw calls are merged and nothing is uploaded without need. Sorting layer names and the hook
 * before drawing are shared by the whole program, so the tests that set them also reset them.
 */
#include "Desk.h"

#include "engine/core/Time.h"
#include "engine/render/FrameCost.h"
#include "engine/render/SortingLayer.h"
#include "engine/scene/Scene.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/Label.h"
#include "engine/ui/Masks.h"
#include "engine/ui/Shadow.h"

using namespace Engine;

namespace
{
class Canvases : public Desk
{
protected:
    // Without a parent the canvas is an outermost one, otherwise it is stretched over its parent.
    // The raycaster is there so that pointers can hit what lies on it.
    Canvas *AddCanvas(const char *aName, Transform *aParent = nullptr)
    {
        auto *canvas = SceneObject::Make(aName, aParent)->Add<Canvas>();
        canvas->Owner().Add<GraphicRaycaster>();
        if (aParent)
        {
            // Anchors in opposite corners with a size difference of 0 make it as large as the
            // parent, also when that changes.
            canvas->Owner().MakeRect().SetAnchorMin({0, 0});
            canvas->Owner().MakeRect().SetAnchorMax({1, 1});
            canvas->Owner().MakeRect().SetSizeDelta({0, 0});
            canvas->Owner().MakeRect().SetAnchoredPosition({0, 0});
        }
        return canvas;
    }
    /// What is hit there, by the objects' names; and the colour that is drawn.
    std::string TopAt(Vector2 aPoint)
    {
        // The foremost hit comes first in the list. An empty string stands for no hit.
        const std::vector<Graphic *> hits = EventSystem::Hits(aPoint);
        return hits.empty() ? "" : hits.front()->Name();
    }
};

constexpr Color R{1, 0, 0}, G{0, 1, 0}, B{0, 0, 1};
}

TEST_F(Canvases, FitEveryScreen)
{
    auto *scaler = mCanvas->Owner().Add<CanvasScaler>();
    scaler->Reference = {100, 100};
    // The screen is 200 x 100, twice the reference in width and once in height. EXPAND divides by
    // the smaller factor, 1, and SHRINK by the larger, 2. A weight of 0 goes by the width alone, 1
    // by the height alone.
    const std::tuple<CanvasScaler::EMatch, float, Vector2> cases[] = {
        {CanvasScaler::EMatch::EXPAND, 0, {200, 100}},
        {CanvasScaler::EMatch::SHRINK, 0, {100, 50}},
        {CanvasScaler::EMatch::WEIGHT, 0, {100, 50}},
        {CanvasScaler::EMatch::WEIGHT, 1, {200, 100}},
    };
    for (const auto &[match, weight, size] : cases)
    {
        scaler->Match = match;
        scaler->Weight = weight;
        Draw();
        EXPECT_EQ(mCanvas->Owner().MakeRect().Size(), size);
    }
    scaler->Match = CanvasScaler::EMatch::EXPAND;
    // The upright reference of 50 x 100 is turned to 100 x 50 for the wide screen, so both give a
    // factor of 2. Unturned, it would give factors of 4 and 1, and with EXPAND a canvas of 200 x
    // 100.
    scaler->Turns = true;
    for (const Vector2 reference : {Vector2(50, 100), Vector2(100, 50)})
    {
        scaler->Reference = reference;
        Draw();
        EXPECT_EQ(mCanvas->Owner().MakeRect().Size(), Vector2(100, 50)) << "it lies as the screen does";
    }
    scaler->Mode = CanvasScaler::EMode::PIXELS;
    // One unit is two pixels now, whatever the reference: 10 to 30 becomes the pixels 20 to 59.
    scaler->Factor = 2;
    AddImage({10, 10}, {20, 20}, R);
    const Picture picture = Draw();
    EXPECT_EQ(picture.At(20, 20), RED);
    EXPECT_EQ(picture.At(19, 20), BLACK);
    EXPECT_EQ(picture.At(59, 59), RED);
    EXPECT_EQ(picture.At(60, 59), BLACK);

    // The next frame has to notice the new screen: 400 / 2 by 100 / 2.
    mSurface->Resize(400, 100);
    Draw();
    EXPECT_EQ(mCanvas->Owner().MakeRect().Size(), Vector2(200, 50));
}

TEST_F(Canvases, LieOverEachOtherInOneOrderForEyesAndFingers)
{
    // Later names lie above earlier ones, and both above canvases without a layer.
    SortingLayer::SetNames({"Pages", "Guide"});
    Canvas *low = AddCanvas("low"), *high = AddCanvas("high"), *nested = AddCanvas("nested", &low->Transform());
    // The images all cover the same square, whose middle is (60, 30), so only the order decides.
    // Each is named after its canvas, which lets one name stand for both.
    const auto paint = [&](Canvas *aCanvas, Color aColor) {
        AddImage({50, 20}, {20, 20}, aColor, &aCanvas->Transform())->Owner().SetName(aCanvas->Name());
    };
    paint(low, R);
    paint(high, G);
    paint(nested, B);
    const auto expect = [&](const char *aName, Pixel aColor)
    {
        EXPECT_EQ(Draw().At(60, 30), aColor) << aName;
        EXPECT_EQ(TopAt({60, 30}), aName);
    };
    expect("high", GREEN); // the later object
    // The order now beats the place in the tree. The nested canvas was made before the image of
    // the low one, so that image covers it.
    low->Order = 1;
    expect("low", RED); // its own image stands behind the nested canvas in the tree
    // Past the image of its parent, it is drawn later and comes out on top.
    nested->Transform().SetSiblingIndex(1);
    expect("nested", BLUE);
    // The layer is compared before the order, so the 1 of the low canvas no longer helps.
    high->SetSortingLayer("Pages");
    expect("high", GREEN);
    nested->SetSortingLayer("Guide");
    expect("high", GREEN); // a nested one goes with the canvas above
    // Only now does its own layer count, and Guide lies above Pages.
    nested->SetSortedAlone(true);
    expect("nested", BLUE);
    nested->Owner().SetActive(false);
    expect("high", GREEN);
    EXPECT_THROW(low->SetSortingLayer("Nowhere"), std::invalid_argument);
    // The names outlast the test and would change the order in others.
    SortingLayer::SetNames({});
}

TEST_F(Canvases, StandBeforeCamerasAndInTheWorld)
{
    Camera *camera = AddCamera({30, 0, -10});
    camera->Height = 10;
    // Off to the side and turned, so that a canvas which didn't follow its camera would be out of
    // sight.
    camera->Transform().SetAngles({0, 90, 0});
    mCanvas->Mode = Canvas::EMode::CAMERA;
    mCanvas->Camera = camera;
    mCanvas->Distance = 7;
    AddImage({50, 20}, {20, 20}, R)->Owner().SetName("image");
    // The plane is fitted to what the camera sees at its distance, so a view with perspective and
    // one without must give the same pixels, 50 to 69 by 20 to 39.
    for (const float fieldOfView : {0.0f, 60.0f})
    {
        camera->FieldOfView = fieldOfView;
        const Picture picture = Draw();
        EXPECT_EQ(picture.At(50, 20), RED) << fieldOfView;
        EXPECT_EQ(picture.At(49, 20), BLACK) << fieldOfView;
        EXPECT_EQ(picture.At(69, 39), RED) << fieldOfView;
        EXPECT_EQ(picture.At(70, 39), BLACK) << fieldOfView;
        EXPECT_EQ(TopAt({51, 21}), "image") << fieldOfView;
        EXPECT_EQ(TopAt({48, 21}), "") << fieldOfView;
    }

    // A sprite behind its plane and one before it, as the order of drawing has it.
    camera->FieldOfView = 0;
    camera->Transform().SetAngles({});
    camera->Transform().SetPosition({0, 0, -10});
    // At 10 pixels per unit it lands on 100 - 40 = 60 and 50 - 20 = 30, over the image. It stands
    // 5 before the camera and the canvas 7.
    AddSprite({-4, -2, -5}, GREEN, 1)->Order = 1;
    EXPECT_EQ(Draw().At(60, 30), GREEN);

    mCanvas->Mode = Canvas::EMode::WORLD;
    mCanvas->Transform().SetPosition({});
    // 200 x 0.05 is 10 units, half of the 20 that the camera sees across. The image shrinks
    // towards the middle to 75 to 85 by 35 to 45, and its former place is empty.
    mCanvas->Transform().SetLocalScale(Vector3(0.05f));
    mCanvas->Owner().MakeRect().SetSizeDelta({200, 100});
    EXPECT_EQ(Draw().At(80, 35), RED); // half as large about the middle
    EXPECT_EQ(TopAt({80, 35}), "image");
    EXPECT_EQ(TopAt({52, 21}), "");
}

TEST_F(Canvases, MasksCutWhatIsSeenAndWhatIsHit)
{
    Image *frame = AddImage({20, 20}, {40, 40}, B);
    frame->Owner().Add<RectMask>();
    // Reaches from 10 to 39 in both directions, but the frame starts at 20. What is cut off must
    // be neither drawn nor hit.
    AddImage({-10, -10}, {30, 30}, R, &frame->Transform())->Owner().SetName("image");
    Picture picture = Draw();
    EXPECT_EQ(picture.At(20, 20), RED);
    EXPECT_EQ(picture.At(39, 39), RED);
    EXPECT_EQ(picture.At(40, 40), BLUE);
    EXPECT_EQ(picture.At(15, 15), BLACK);
    EXPECT_EQ(TopAt({25, 25}), "image");
    EXPECT_EQ(TopAt({15, 15}), "");

    // By a picture that is transparent on its left half; masks within masks leave what both do.
    Picture half(2, 1, WHITE);
    // Only the right half of the picture gives the mask a shape, so of 100 to 139 just 120 to 139
    // remains.
    half.At(0, 0) = CLEAR;
    Image *shape = AddImage({100, 20}, {40, 40}, {1, 1, 1});
    shape->SetSprite(ToSprite(half));
    auto *mask = shape->Owner().Add<Mask>();
    // Hides the picture itself but keeps its shape for the mask.
    mask->SetShowsGraphic(false);
    // Covers the lower 20 of the 40 rows, so both masks together leave 120 to 139 by 20 to 39 of
    // the large green image. The four points checked lie inside, left of, above and right of that.
    Image *inner = AddImage({0, 0}, {40, 20}, {1, 1, 1}, &shape->Transform());
    inner->Owner().Add<Mask>();
    AddImage({0, 0}, {60, 60}, G, &inner->Transform());
    // Comes after the masked things and belongs to no mask, so it shows whether the masks were
    // ended properly.
    AddImage({180, 20}, {10, 10}, R);
    picture = Draw();
    EXPECT_EQ(picture.At(105, 25), BLACK);
    EXPECT_EQ(picture.At(135, 25), GREEN);
    EXPECT_EQ(picture.At(135, 45), BLACK);
    EXPECT_EQ(picture.At(145, 25), BLACK);
    EXPECT_EQ(picture.At(185, 25), RED); // and after them all is as before
    // The inner mask alone still covers 100 to 139, so the left half appears.
    mask->SetEnabled(false);
    EXPECT_EQ(Draw().At(105, 25), GREEN);
}

TEST_F(Canvases, GroupsHoldForAllBelowThem)
{
    Image *page = AddImage({0, 0}, {100, 100}, {0, 0, 0, 0});
    auto *group = page->Owner().Add<CanvasGroup>();
    // A canvas of its own between the group and the image: the group must reach through it.
    Canvas *nested = AddCanvas("nested", &page->Transform());
    AddImage({50, 50}, {10, 10}, R, &nested->Transform());
    group->Alpha = 0.5f;
    // On a canvas that lies on the screen, world positions are pixels, so the same point serves
    // for the colour and for the hit.
    const Vector2 place(nested->Transform().PointToWorld({5, 5, 0}));
    const auto at = [&](const Picture &aPicture) { return aPicture.At(int32_t(place.x), int32_t(place.y)); };
    // Half of 255, rounded up, over black.
    EXPECT_EQ(at(Draw()), Pixel(128, 0, 0, 255));
    EXPECT_NE(TopAt(place), "");
    // The page lies under that point too, and the group frees it as well, so nothing at all is
    // hit.
    group->BlocksPointers = false;
    Draw();
    EXPECT_EQ(TopAt(place), "");
    auto *own = nested->Owner().Add<CanvasGroup>();
    // Cuts off both effects of the group above: the red is full again and can be hit.
    own->IgnoresGroupsAbove = true;
    EXPECT_EQ(at(Draw()), RED);
    EXPECT_NE(TopAt(place), "");
}

TEST_F(Canvases, DrawAlikeThingsTogetherUnlessOthersLieBetween)
{
    Sprite *sprite = ToSprite(Picture(1, 1, WHITE));
    for (int i : {3, 0, 7, 1, 9, 4, 2, 8, 5, 6}) // rows of lists stand in any order
    {
        // Each letter lies within its own image, 18 wide in steps of 20, and touches no other. So
        // all images may be drawn first and all letters after them, in two calls, although they
        // alternate in the tree.
        AddImage({float(i) * 20, 0}, {18, 18}, R)->SetSprite(sprite);
        Add(R"({ "rect": { "AnchorMin": [0, 0], "AnchorMax": [0, 0], "SizeDelta": [16, 16], "AnchoredPosition": [)" +
            std::to_string(i * 20 + 9) +
            R"(, 9] }, "components": [{ "type": "Engine.Label", "Text": "x", "Size": 10 }] })");
    }
    Draw();
    EXPECT_EQ(FrameCost::Last.DrawCalls, 2);
    // Has the same sprite as the other images but can't join their call, since it would then lie
    // under the letters. That makes the third call.
    AddImage({0, 0}, {200, 12}, G)->SetSprite(sprite); // over the letters
    EXPECT_EQ(Draw().At(5, 2), GREEN);
    EXPECT_EQ(FrameCost::Last.DrawCalls, 3);
}

TEST_F(Canvases, SendNothingToTheCardWhileNothingChanges)
{
    auto *label = Add(R"({ "components": [{ "type": "Engine.Label", "Text": "still" }] })")->Get<Label>();
    Draw();
    EXPECT_GT(FrameCost::Last.Uploaded, 0);
    const std::pair<const char *, std::function<void()>> changes[] = {
        {"text", [&] { label->SetText("moves"); }},
        {"colour", [&] { label->SetColor(R); }},
        {"tint", [&] { label->SetTint(R); }},
        {"place",
         [&] {
             // Moving, resizing and changing the pivot leave the text as it is, yet each has to
             // reach the card.
             label->Rect().SetAnchoredPosition({5, 5});
         }},
        {"size",
         [&] {
             label->Rect().SetSizeDelta({50, 50});
         }},
        {"pivot",
         [&] {
             label->Rect().SetPivot({0, 1});
         }},
        {"another",
         [&] {
             // Also gives the label a sibling to change places with in the next step.
             AddImage({0, 0}, {5, 5}, R);
         }},
        {"order", [&] { label->Transform().SetSiblingIndex(1); }},
        {"effect", [&] { label->Owner().Add<Shadow>(); }},
        {"switch", [&] { label->SetEnabled(false); }},
    };
    // Each round starts with a frame in which nothing changed, which must upload nothing, and only
    // then makes its change. Switching the label off comes last, as changes to it would no longer
    // be seen.
    for (const auto &[name, change] : changes)
    {
        Draw();
        EXPECT_EQ(FrameCost::Last.Uploaded, 0) << name;
        change();
        Draw();
        EXPECT_GT(FrameCost::Last.Uploaded, 0) << name;
    }
}

TEST_F(Canvases, SurviveWhatEndsUnderThem)
{
    Image *image = AddImage({0, 0}, {50, 50}, {1, 1, 1});
    image->SetSprite(ToSprite(Picture(1, 1, RED)));
    Image *other = AddImage({60, 0}, {50, 50}, G);
    EXPECT_EQ(Draw().At(5, 5), RED);
    // The sprite and the image still refer to the texture that is gone. The frame after it has no
    // expected colour and only has to get through.
    DestroyNow(image->Sprite()->Texture);
    Draw();
    DestroyNow(&image->Owner());
    EXPECT_EQ(Draw().At(5, 5), BLACK);
    const Ref<SceneObject> last(&other->Owner());
    // Destroys the object when the frame has already begun, so drawing mustn't rely on anything
    // collected before the hook ran.
    Canvas::BeforeDraw += [last] { DestroyNow(last); };
    EXPECT_EQ(Draw().At(70, 5), BLACK);
    // Shared by all canvases, so it would also run in later tests.
    Canvas::BeforeDraw = nullptr;
}

TEST_F(Canvases, AreMaskedByWhatTheyAreSortedWith)
{
    Image *frame = AddImage({20, 20}, {40, 40}, B);
    frame->Owner().Add<RectMask>();
    // Both kinds of mask sit on the frame at once, and two canvases lie nested below it. The rows
    // reach from 20 to 99, the frame only to 59.
    auto *mask = frame->Owner().Add<Mask>();
    Canvas *list = AddCanvas("list", &frame->Transform()), *inner = AddCanvas("inner", &list->Transform());
    AddImage({0, 0}, {80, 10}, R, &list->Transform())->Owner().SetName("row");
    AddImage({0, 10}, {80, 10}, G, &inner->Transform())->Owner().SetName("inner row");
    Picture picture = Draw();
    EXPECT_EQ(picture.At(50, 25), RED);
    EXPECT_EQ(picture.At(50, 35), GREEN);
    EXPECT_EQ(picture.At(70, 25), BLACK);
    EXPECT_EQ(picture.At(70, 35), BLACK);
    EXPECT_EQ(TopAt({70, 25}), "");

    // It leaves the masks around it and takes the inner canvas along, though that one isn't sorted
    // alone itself.
    list->SetSortedAlone(true); // a list that a button has opened, say: over all that is around it
    picture = Draw();
    EXPECT_EQ(picture.At(70, 25), RED);
    EXPECT_EQ(picture.At(70, 35), GREEN);
    EXPECT_EQ(TopAt({70, 25}), "row");
    EXPECT_EQ(TopAt({70, 35}), "inner row");

    list->SetSortedAlone(false);
    // A mask whose graphic is switched off must not hide everything below it.
    frame->SetEnabled(false); // and with it the shape of the mask
    EXPECT_EQ(Draw().At(50, 25), RED);
    mask->SetEnabled(false);
    EXPECT_EQ(Draw().At(50, 35), GREEN);
}

TEST_F(Canvases, ForgetWhatTheyHaveLeft)
{
    SceneObject *page = SceneObject::Make("Page", &mCanvas->Transform());
    auto *group = page->Add<CanvasGroup>();
    group->Alpha = 0.5f;
    page->Add<RectMask>();
    SceneObject *part = SceneObject::Make("Part", &page->Transform());
    Canvas *nested = AddCanvas("nested", &part->Transform());
    AddImage({0, 0}, {10, 10}, R, &nested->Transform());
    Draw();
    // Has to come before the page is destroyed, or the part would end with it. Outside, neither
    // the half transparency nor the mask of the page may still have an effect.
    part->Transform().SetParent(&mCanvas->Transform());
    DestroyNow(page);
    // 5 units in from the lower left corner of the canvas, wherever it has come to lie, and thus
    // in the middle of the image.
    const Vector2 place(
        nested->Transform().PointToWorld(Vector3(nested->Owner().MakeRect().Rect().Position + 5.0f, 0)));
    EXPECT_EQ(Draw().At(int32_t(place.x), int32_t(place.y)), RED);

    EXPECT_EQ(TopAt(place), "Image");
    DestroyNow(part); // asked before the next frame, they don't know what is gone
    EXPECT_EQ(TopAt(place), "");
    SceneObject::Make("Frame end");
    Frame::Run(0);
    Image *image = AddImage({0, 0}, {10, 10}, G);
    EXPECT_EQ(TopAt({5, 5}), "Image"); // and what is new they do
    // There was no Draw since the image was made or moved, so hits can't rest on what was last
    // drawn.
    image->Rect().SetAnchoredPosition({50, 0});
    EXPECT_EQ(TopAt({5, 5}), "");
}

TEST_F(Canvases, HideWithTheOutermost)
{
    Canvas *nested = AddCanvas("nested", &mCanvas->Transform());
    AddImage({0, 0}, {10, 10}, R, &nested->Transform());
    // A canvas sorted alone takes its own place in the order, but must still vanish with the one
    // it belongs to.
    for (const bool alone : {false, true})
    {
        nested->SetSortedAlone(alone);
        // The round before left it switched off.
        mCanvas->SetEnabled(true);
        EXPECT_EQ(Draw().At(5, 5), RED);
        EXPECT_EQ(TopAt({5, 5}), "Image");
        mCanvas->SetEnabled(false);
        EXPECT_EQ(Draw().At(5, 5), BLACK) << alone;
        EXPECT_EQ(TopAt({5, 5}), "") << alone;
    }
}

TEST_F(Canvases, AreHitOnlyWhereTheyAreSeen)
{
    // Turned away from the eye, a picture is narrower.
    Image *card = AddImage({50, 0}, {100, 100}, R);
    card->Rect().SetPivot({0.5f, 0.5f});
    card->Rect().SetAnchoredPosition({100, 50});
    // Turned by 60 degrees, the 100 wide card covers only half of that on the screen, 75 to 125.
    card->Rect().SetLocalAngles({0, 60, 0});
    // Compares hits with the colour drawn at every fourth pixel of one row, and asks at the middle
    // of the pixel, as an edge could fall either way.
    const auto expectHits = [&](const char *aWhat)
    {
        const Picture picture = Draw();
        for (int32_t x = 2; x < 200; x += 4)
            EXPECT_EQ(TopAt({x + 0.5f, 50.5f}) != "", picture.At(x, 50) == RED) << aWhat << " at " << x;
    };
    expectHits("over the screen");
    Camera *camera = AddCamera({0, 0, -10});
    camera->FieldOfView = 60;
    mCanvas->Mode = Canvas::EMode::CAMERA;
    mCanvas->Camera = camera;
    expectHits("with perspective");
    // Out of the plane towards the camera and off to the side, so perspective widens and shifts
    // it. The hits must use the same projection.
    card->Rect().SetAnchoredPosition3D({150, 50, -40});
    expectHits("nearer");
    // With its camera off the card may not be hit where it isn't drawn.
    camera->SetEnabled(false);
    expectHits("unseen");
    camera->SetEnabled(true);
    auto *target = New<RenderTexture>("target", 200, 100);
    Keep(target);
    // The card is now drawn to the texture and no longer to the screen, which is what the picture
    // shows and where the pointer is.
    camera->Target = target;
    expectHits("on a texture");
}

TEST_F(Canvases, InTheWorldLieOverEachOtherByDistance)
{
    // 100 units fill the height of the screen, so one unit is one pixel.
    AddCamera({0, 0, -10})->Height = 100;
    const auto add = [&](const char *aName, float aZ, Color aColor)
    {
        Canvas *canvas = AddCanvas(aName);
        canvas->Mode = Canvas::EMode::WORLD;
        canvas->Transform().SetLocalScale(Vector3(1));
        canvas->Transform().SetPosition({0, 0, aZ});
        canvas->Owner().MakeRect().SetSizeDelta({100, 100});
        Image *image = AddImage({0, 0}, {100, 100}, aColor, &canvas->Transform());
        image->Owner().SetName(aName);
        return canvas;
    };
    // Made first, so by the order in the tree the far one would cover it. Distance has to decide.
    add("near", 5, R);
    Canvas *far = add("far", 10, G);
    EXPECT_EQ(Draw().At(100, 50), RED);
    EXPECT_EQ(TopAt({100, 50}), "near");
    // The order is compared before the distance.
    far->Order = 1;
    EXPECT_EQ(Draw().At(100, 50), GREEN);
    EXPECT_EQ(TopAt({100, 50}), "far");

    // It is seen wherever something on it is, also on another canvas.
    Canvas *nested = AddCanvas("nested", &far->Transform());
    // Leaves the far canvas without anything of its own. At -150 its rectangle spans -200 to -100,
    // just out of the view, but the blue image on the nested canvas reaches on to 100 and so
    // across the middle of the screen.
    DestroyNow(&far->Transform().Child(0)->Owner());
    AddImage({0, 0}, {300, 100}, B, &nested->Transform());
    far->Transform().SetPosition({-150, 0, 0});
    EXPECT_EQ(Draw().At(100, 50), BLUE);
}

TEST_F(Canvases, RestWithTheirCamera)
{
    Camera *camera = AddCamera({3, 1, -10});
    camera->Transform().SetAngles({11, 23, 5});
    SceneObject *above = SceneObject::Make("Screens");
    above->Transform().SetLocalScale(Vector3(3));
    above->Transform().SetLocalAngles({0, 0, 45});
    // The cast gives both entries the same type, which the list needs. In the second round the
    // canvas hangs below something scaled and turned, and must still fill the view exactly, up to
    // its corners.
    for (Transform *parent : {static_cast<Transform *>(nullptr), &above->Transform()})
    {
        mCanvas->Transform().SetParent(parent);
        mCanvas->Mode = Canvas::EMode::CAMERA;
        mCanvas->Camera = camera;
        AddImage({0, 0}, {200, 100}, R);
        Picture picture = Draw();
        EXPECT_EQ(picture.At(1, 1), RED);
        EXPECT_EQ(picture.At(198, 98), RED);
        // With an unmoved camera the place must not be set again. Otherwise small rounding
        // differences would count as a change in every frame.
        const uint32_t version = mCanvas->Transform().Version();
        Draw();
        EXPECT_EQ(mCanvas->Transform().Version(), version);
    }
}

TEST_F(Canvases, KeepLettersSharpOnWholePixels)
{
    // On a canvas of its own, moved by half a pixel after it was first drawn.
    Canvas *nested = AddCanvas("nested", &mCanvas->Transform());
    auto *label = SceneObject::Make("Text", &nested->Transform())->Add<Label>();
    label->SetText("Illi");
    label->SetSize(20);
    const Picture before = Draw();
    // Half a pixel off must look exactly like the next whole place, 11, rather than blur the
    // strokes. The comparison with the first picture shows that the move was noticed at all.
    nested->Owner().MakeRect().SetAnchoredPosition({10.5f, 10.5f});
    const Picture after = Draw();
    nested->Owner().MakeRect().SetAnchoredPosition({11, 11});
    const Picture whole = Draw();
    const auto same = [](const Picture &aOne, const Picture &aOther)
    { return std::ranges::equal(aOne.Pixels(), aOther.Pixels()); };
    EXPECT_FALSE(same(before, after));
    EXPECT_TRUE(same(after, whole));
}

TEST_F(Canvases, OfSeveralScenesHaveOneOrder)
{
    // More than a few, of which the first of each scene has the same place in it.
    std::vector<Canvas *> canvases;
    for (int i = 0; i < 40; ++i)
    {
        // Every fourth canvas, from 3 on, is nested in the one made just before it.
        canvases.push_back(AddCanvas(std::to_string(i).c_str(), i % 4 == 3 ? &canvases.back()->Transform() : nullptr));
        AddImage({0, 0}, {10, 10}, R, &canvases.back()->Transform())->Owner().SetName(canvases.back()->Name());
        // Moves every fourth one, from 0 on, to the persistent scene, so canvases of two scenes
        // alternate in the order they were made.
        if (i % 4 == 0) canvases.back()->Owner().Persist();
    }
    std::vector<std::string> names;
    Draw();
    // Hits come with the foremost first. Inserting at the front turns them into the order of
    // drawing.
    for (const Graphic *hit : EventSystem::Hits({5, 5})) names.insert(names.begin(), hit->Name());
    std::vector<std::string> expected;
    // Scene by scene, and within each in the order of making: the persistent one holds 0, 4, 8 and
    // so on, the other the rest. A nested canvas follows its parent, so 3 still comes after 2.
    for (const Scene *scene : Scene::Loaded())
        for (int i = 0; i < 40; ++i)
            if ((i % 4 == 0) == (scene == &Scene::Persistent())) expected.push_back(std::to_string(i));
    EXPECT_EQ(names, expected);
}

TEST_F(Canvases, StandInOrderWhateverMoves)
{
    std::vector<Transform *> ships;
    for (int i = 0; i < 4; ++i)
    {
        ships.push_back(&SceneObject::Make("Ship")->Transform());
        Canvas *canvas = AddCanvas(std::to_string(i).c_str(), ships.back());
        AddImage({0, 0}, {10, 10}, R, &canvas->Transform())->Owner().SetName(canvas->Name());
    }
    // No Draw in here: the order must be right as soon as something has moved. Names are single
    // digits, so the text reads from the back to the front.
    const auto order = [&]
    {
        std::string names;
        for (const Graphic *hit : EventSystem::Hits({5, 5})) names.insert(0, hit->Name());
        return names;
    };
    Transform *fleet = &SceneObject::Make("Fleet")->Transform();
    // Each deed starts from the result of the one before. The fleet was made after the ships, so
    // ship 1 goes to the end with it, 3021, and to the front when the fleet does, 1302. The
    // pointer to ship 0 is renewed when it becomes a rect, as later deeds go through it. An index
    // of 100 means the end. Ship 3 is moved while it is off, which must show once it is on again:
    // 1203.
    const std::tuple<const char *, const char *, std::function<void()>> deeds[] = {
        {"nothing", "0123", [] {}},
        {"reorder what is above", "3012", [&] { ships[3]->SetSiblingIndex(0); }},
        {"go below another", "3021", [&] { ships[1]->SetParent(fleet); }},
        {"reorder that", "1302", [&] { fleet->SetSiblingIndex(0); }},
        {"become a rect", "1302", [&] { ships[0] = &ships[0]->Owner().MakeRect(); }},
        {"reorder that", "1320", [&] { ships[0]->SetSiblingIndex(100); }},
        {"switch off", "120", [&] { ships[3]->Owner().SetActive(false); }},
        {"reorder while it is off", "120", [&] { ships[3]->SetSiblingIndex(100); }},
        {"switch on", "1203", [&] { ships[3]->Owner().SetActive(true); }},
    };
    for (const auto &[name, expected, deed] : deeds)
    {
        deed();
        EXPECT_EQ(order(), expected) << name;
    }
}
