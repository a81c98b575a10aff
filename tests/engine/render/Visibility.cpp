/*
 * Checks what components are told when cameras begin, go on and cease to see their object. A
 * Witness writes down each call, and Next() draws a frame and hands over what was heard in it. The
 * two cameras stand side by side: the left one sees x from -40 to 0, the right one from 0 to 40,
 * and both see y from -10 to 10. The sprite is 4 wide and starts in the middle of the left view.
 */
#include "Stage.h"

#include "engine/core/Describe.h"
#include "engine/scene/RectTransform.h"

using namespace Engine;

namespace
{
/// Writes down what cameras do with its object.
class Witness : public Component
{
public:
    std::vector<std::string> Heard;
    // Runs within OnDraw, so a test can move or destroy things while a camera is at work. It does
    // nothing unless set, and may not be empty, as it is called unchecked.
    std::function<void()> BeforeDrawing = [] {};

    void OnVisible() override { Heard.push_back("visible"); }
    void OnInvisible() override { Heard.push_back("invisible"); }
    void OnDraw(Component &aCamera) override
    {
        Heard.push_back(aCamera.Name());
        BeforeDrawing();
    }
    void OnCull() override { Heard.push_back("cull"); }
};
const auto description = Describe<Witness, Component>("Test.Witness");

using Lines = std::vector<std::string>;

class Visibility : public Stage
{
protected:
    /// What the witness hears in the next frame.
    Lines Next(Witness *aWitness)
    {
        Draw();
        // Taking the list leaves an empty one behind, so each call returns the lines of a single
        // frame.
        return std::exchange(aWitness->Heard, {});
    }

    // The order of these members counts: the place and the witness are taken from the sprite,
    // which has to be made before them.
    Camera *mLeft = AddCamera({-20, 0, -10}), *mRight = AddCamera({20, 0, -10});
    SpriteRenderer *mSprite = AddSprite({-20, 0, 0}, RED, 4);
    Transform &mPlace = mSprite->Transform();
    Witness *mWitness = mSprite->Owner().Add<Witness>();
};
}

TEST_F(Visibility, IsToldWhenItComesFromAnyCameraAndEndsWithTheLast)
{
    mLeft->SetName("left");
    mRight->SetName("right");
    // The camera's own call comes before the news of being visible, which is given only when no
    // camera saw the object in the frame before.
    EXPECT_EQ(Next(mWitness), (Lines{"left", "visible"}));
    EXPECT_EQ(Next(mWitness), (Lines{"left"}));

    mPlace.SetPosition({1, 0, 0}); // reaches into the left one's view
    EXPECT_EQ(Next(mWitness), (Lines{"left", "right"}));
    mPlace.SetPosition({3, 0, 0});
    // The left camera has lost it, but as the right one still sees it, nothing is said of becoming
    // invisible.
    EXPECT_EQ(Next(mWitness), (Lines{"right"}));
    mRight->Layers = 1 << 5;
    EXPECT_EQ(Next(mWitness), (Lines{"invisible"}));
    EXPECT_EQ(Next(mWitness), (Lines{}));

    // A second renderer, beside one that is not seen, makes the object visible too.
    mPlace.SetPosition({-20, 0, 0});
    mSprite->Owner().Add<SpriteRenderer>()->Sprite = mSprite->Sprite;
    // The name comes once for each camera, however many renderers the object has: here it is two.
    EXPECT_EQ(Next(mWitness), (Lines{"left", "visible"}));
    mSprite->SetEnabled(false);
    EXPECT_EQ(Next(mWitness), (Lines{"left"}));

    // With another transform, all goes on as before: who listens, the layer, and where it is.
    mSprite->Owner().SetLayer(3);
    mLeft->Layers = 1 << 3;
    // mPlace was bound to the former transform, so from here on the object is moved through rect.
    RectTransform &rect = mSprite->Owner().MakeRect();
    EXPECT_EQ(&mWitness->Transform(), &rect);
    EXPECT_EQ(Next(mWitness), (Lines{"left"}));
    // At y = 20 it is above the view, which ends at 10.
    rect.SetPosition({0, 20, 0});
    EXPECT_EQ(Next(mWitness), (Lines{"invisible"}));
}

TEST_F(Visibility, EndsWithWhateverIsSwitchedOff)
{
    const std::pair<const char *, std::function<void(bool)>> switches[] = {
        {"renderer", [&](bool aOn) { mSprite->SetEnabled(aOn); }},
        {"object", [&](bool aOn) { mSprite->Owner().SetActive(aOn); }},
        {"camera", [&](bool aOn) { mLeft->Owner().SetActive(aOn); }},
        {"listener", [&](bool aOn) { mWitness->SetEnabled(aOn); }},
    };
    // Brings the object into view and drops what was heard, so that every switch starts from a
    // visible object and leaves one behind.
    Next(mWitness);
    for (const auto &[name, set] : switches)
    {
        set(false);
        EXPECT_EQ(Next(mWitness), (Lines{"invisible"})) << name;
        set(true);
        EXPECT_EQ(Next(mWitness), (Lines{"Camera", "visible"})) << name;
    }
    DestroyNow(&mSprite->Owner());
    // Destroyed while visible: the frame must get by without the object, and the witness can't be
    // asked any more.
    Draw();
}

TEST_F(Visibility, HooksCountForThePictureInHand)
{
    mRight->SetEnabled(false);
    // Moved from -20 to -16 while the camera is at work, the sprite has its middle at pixel 24 and
    // covers 22 to 25 in this very picture, not only in the next.
    mWitness->BeforeDrawing = [&] { mPlace.SetPosition({-16, 0, 0}); };
    const Picture picture = Draw();
    EXPECT_EQ(picture.At(19, 10), BLACK);
    EXPECT_EQ(picture.At(23, 10), RED);

    // A single picture of a camera that is switched off is no exception.
    auto *photo = New<RenderTexture>("photo", 40, 20);
    Keep(photo);
    mWitness->BeforeDrawing = [&] { mPlace.SetPosition({24, 0, 0}); };
    mPlace.SetPosition({20, 0, 0});
    mRight->DrawOn(photo);
    EXPECT_EQ(photo->Read().At(19, 10), BLACK);
    EXPECT_EQ(photo->Read().At(23, 10), RED);
    mPlace.SetPosition({-20, 0, 0});

    mWitness->BeforeDrawing = [&] { DestroyNow(&mSprite->Owner()); };
    EXPECT_EQ(Draw().At(23, 10), BLACK);

    // The sprite and its witness are gone, so a new witness sits on the camera's object. There it
    // hears of the culling, and of nothing else, as that object has no renderer.
    auto *watch = mLeft->Owner().Add<Witness>();
    EXPECT_EQ(Next(watch), (Lines{"cull"}));
}

TEST_F(Visibility, FollowsTheBoundsInTheWorld)
{
    mPlace.SetLocalScale({1, 2, 1});
    mPlace.SetLocalAngles({0, 0, 90});
    const Bounds bounds = mSprite->Bounds();
    EXPECT_TRUE(Same(bounds.Center, {-20, 0, 0}));
    // Half sizes of 2 and 2 become 2 and 4 by the scale, and the quarter turn swaps them to 4 and
    // 2.
    EXPECT_TRUE(Same(bounds.Extents, {4, 2, 0})) << bounds.Extents.x << ' ' << bounds.Extents.y;
}

TEST_F(Visibility, EndsWithACameraThatAHookTakesAway)
{
    mWitness->BeforeDrawing = [&] { DestroyNow(&mLeft->Owner()); };
    EXPECT_EQ(Draw().At(20, 10), BLACK);
    // The camera was still heard before it went. Without it nobody sees the sprite, so the hook
    // isn't called again and the next frame brings the news.
    mWitness->Heard.clear();
    EXPECT_EQ(Next(mWitness), (Lines{"invisible"}));

    mPlace.SetPosition({20, 0, 0});
    // The sprite is 10 away from the camera and the view now ends at 5.
    mRight->Far = 5;
    EXPECT_EQ(Next(mWitness), (Lines{})); // too far away
}
