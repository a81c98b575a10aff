/*
 * Turns a button and all that is drawn below it gray and back, and compares whole pictures to see
 * that no colour is left and that none is lost. The fixture builds the button with differently
 * coloured children, and the group is driven through Lua or `SetGray`. Most tests draw a `before`
 * picture first, disturb the tree while it is gray, and end by comparing with that picture. What a
 * graphic has as `Material` is kept apart from its `ShownMaterial`, which the group changes.
 */
#include "client/ui/widgets/GrayGroup.h"

#include "client/assets/AssetMgr.h"
#include "client/ui/animation/SkeletonController.h"
#include "client/ui/text/QMRichText.h"
#include "engine/core/Describe.h"
#include "engine/lua/LuaEnvironment.h"
#include "engine/ui/Label.h"
#include "engine/ui/LiveGraphic.h"
#include "engine/ui/Shadow.h"
#include "engine/ui/VerticalGradient.h"
#include "tests/client/assets/Shop.h"
#include "tests/engine/ui/Desk.h"

#include <algorithm>

using namespace Engine;
using Quillmark::UI::GrayGroup;

namespace
{
/// A packed game with the sample's own material.
class Sample : public Shop
{
public:
    Sample()
    {
        Content content;
        for (const std::string name : {"UI/Material/grayMat.mat", "UI/Material/gray.shader"})
        {
            const Bytes file = Files::Read(Source("content/Assets/GameResources/" + name));
            content[name] = {file.begin(), file.end()};
        }
        // The same material under a second path, so that a figure can load one that isn't the
        // group's own asset.
        content["UI/Material/own.mat"] = content["UI/Material/grayMat.mat"];
        Pack(content);
        Begin();
    }
    // The test base class leaves this pure virtual; with a body, the class can be a plain member
    // of another fixture.
    void TestBody() override {}
};

/// Red and 10 units wide, as particles and meshes among the pictures might be.
class Flame : public LiveGraphic
{
public:
    Engine::Bounds Bounds() const override { return {Transform().Position(), Vector3(5)}; }
    void Draw(Painter &aPainter) override
    {
        const auto corner = [this](float aX, float aY) {
            return Vertex{Transform().Position() + Vector3(aX, aY, 0), Pixel(255, 0, 0, 255), {}};
        };
        aPainter.Add(Quad{corner(-5, -5), corner(-5, 5), corner(5, 5), corner(5, -5)}, {});
    }
};
const auto flames = Describe<Flame, LiveGraphic>("Test.Flame");

/// A button with a picture, a text, a flame and a mark that is switched off.
class GrayGroups : public Desk
{
protected:
    GrayGroups()
    {
        mLua.Globals().Set("group", mGroup);
        mPicture->Owner().SetName("Picture");
        // The text gets its colours from four places, its own colour, a tag, an outline and a
        // gradient, and a gray group has to reach them all.
        mText->SetDistance(true);
        mText->SetSize(30);
        mText->SetText("S<color=#ff0000>ai</color>l");
        mText->SetColor({1, 0.5f, 0});
        mText->Owner().Add<Outline>()->SetColor({0, 0, 1});
        mText->Owner().Add<VerticalGradient>()->SetTop({1, 1, 0});
        mMark->Owner().SetActive(false);
    }
    void Run(const std::string &aScript) { mLua.Run(aScript, "test"); }
    static bool IsGray(const Picture &aPicture)
    {
        for (int32_t y = 0; y < 100; ++y)
            for (int32_t x = 0; x < 200; ++x)
                if (const Pixel pixel = aPicture.At(x, y);
                    std::max({pixel.r, pixel.g, pixel.b}) - std::min({pixel.r, pixel.g, pixel.b}) > 1)
                    return false;
        return true;
    }
    static bool IsSame(const Picture &aLeft, const Picture &aRight)
    {
        for (int32_t y = 0; y < 100; ++y)
            for (int32_t x = 0; x < 200; ++x)
                if (aLeft.At(x, y) != aRight.At(x, y)) return false;
        return true;
    }

    // Members are made in this order: the packed assets come first, the button before its
    // children, and the group last, when the tree below it is complete.
    Sample mSample;
    LuaEnvironment mLua;
    Image *mButton = AddImage({0, 0}, {200, 100}, {0, 1, 0, 0.5f});
    Image *mPicture = AddImage({100, 0}, {50, 50}, {1, 0, 0}, &mButton->Transform());
    Label *mText = AddPart<Label>({0, 0}, {100, 50}, &mButton->Transform());
    Flame *mFlame = AddPart<Flame>({60, 60}, {10, 10}, &mButton->Transform());
    Image *mMark = AddImage({150, 0}, {50, 50}, {0, 0, 1}, &mButton->Transform());
    GrayGroup *mGroup = mButton->Owner().Add<GrayGroup>();
};
}

TEST_F(GrayGroups, TakeAllColoursAndGiveThemBack)
{
    // One that an artist has given a look of its own.
    mPicture->SetMaterial(MaterialOf("#pragma fragment\nvoid main() { result = vec4(1, 0, 1, 1); }"));
    const Picture before = Draw();
    EXPECT_FALSE(IsGray(before));
    // Setting it twice must not take the gray look for the one to give back later.
    Run("group.Gray = true; group.Gray = true");
    const Picture gray = Draw();
    EXPECT_TRUE(IsGray(gray));
    // The pixel is on the button but beside its children. With the usual weight of 0.587 for
    // green, 255 * 0.587 * 0.5 is about 75.
    EXPECT_NEAR(gray.At(10, 90).r, 75, 2) << "half of green, seen through";
    mText->SetColor({0, 1, 0});
    EXPECT_TRUE(IsGray(Draw())) << "whatever scripts do to it";
    mText->SetColor({1, 0.5f, 0});
    mMark->Owner().SetActive(true);
    EXPECT_TRUE(IsGray(Draw())) << "also what was switched off";
    mGroup->SetEnabled(false);
    EXPECT_TRUE(IsGray(Draw())) << "scripts go by `Gray` alone";
    mMark->Owner().SetActive(false);
    SceneObject *row = SceneObject::Copy(mText->Owner(), &mButton->Transform());
    row->Transform().Move({0, 40, 0});
    EXPECT_TRUE(IsGray(Draw())) << "also copies of its texts, as lists make them";
    DestroyNow(row);

    // The copy is made while the button is gray, so it has to find the true colours without ever
    // having seen them. `late` joins the original afterwards and is in neither the copy nor
    // `before`.
    SceneObject *copy = SceneObject::Copy(mButton->Owner(), &mCanvas->Transform());
    Image *late = AddImage({0, 60}, {9, 9}, {1, 0, 0}, &mButton->Transform());
    Run("group.Gray = false");
    copy->Get<GrayGroup>()->SetGray(false);
    DestroyNow(late);
    // Both buttons lie in the same place, so only one is active for each comparison.
    copy->SetActive(false);
    EXPECT_TRUE(IsSame(Draw(), before));
    mButton->Owner().SetActive(false);
    copy->SetActive(true);
    EXPECT_TRUE(IsSame(Draw(), before)) << "a copy of a grey button knows its colours too";

    copy->Get<GrayGroup>()->SetGray(true);
    // Nothing is drawn between copying and checking, so the picture must be free of the group's
    // look right away.
    const auto *icon =
        SceneObject::Copy(copy->Transform().Find("Picture")->Owner(), &mCanvas->Transform())->Get<Image>();
    EXPECT_EQ(icon->ShownMaterial(), mPicture->Material()) << "one that leaves the group has them at once";
}

TEST_F(GrayGroups, TakeTheNextWordsOfTexts)
{
    auto *text = AddPart<Quillmark::Framework::UI::QMRichText>({0, 0}, {200, 50}, &mButton->Transform());
    const auto write = [&](int aWords)
    {
        std::string all;
        for (int i = 0; i < aWords; ++i) all += "<text color=#ff0000>word</text>";
        text->SetText(all);
        for (int i = 0; i < 3; ++i) Frame::Run(0.2);
        return Draw();
    };
    const Picture before = write(2);
    // Shows that the second word can be seen at all; otherwise the comparisons below would prove
    // nothing.
    EXPECT_FALSE(IsSame(before, write(1)));
    write(1);
    // The group turns gray with one word there, and the second comes afterwards. Below it is the
    // reverse: one word is written in gray, and two follow once the colours are back.
    mGroup->SetGray(true);
    EXPECT_TRUE(IsGray(write(2)));
    write(1);
    mGroup->SetGray(false);
    EXPECT_TRUE(IsSame(write(2), before));
}

TEST_F(GrayGroups, TakeFiguresThatAreLoadedLater)
{
    SceneObject *object = SceneObject::Make("Figure", &mButton->Transform());
    auto *figure = object->Add<SkeletonGraphic>();
    auto *controller = object->Add<Quillmark::UI::SkeletonController>();
    // Gray is set before the figure has a material, so the group has to catch the one that arrives
    // later.
    mGroup->SetGray(true);
    controller->SetMaterialGraphic("Assets/GameResources/UI/Material/own.mat", nullptr);
    Draw();
    EXPECT_EQ(figure->ShownMaterial(), mGroup->Look.Get());
    mGroup->SetGray(false);
    Draw();
    EXPECT_NE(figure->Material(), nullptr);
    // Without the group, what is shown is the figure's own material again.
    EXPECT_EQ(figure->ShownMaterial(), figure->Material());
}

TEST_F(GrayGroups, TakeWhateverComesLaterAndLetItGo)
{
    const Picture before = Draw();
    Run("group.Gray = true");
    Draw();
    Image *image = AddImage({150, 0}, {50, 50}, {0, 0, 1}, &mButton->Transform());
    auto *flame = AddPart<Flame>({130, 60}, {10, 10}, &mButton->Transform());
    const Material *own = image->Material();
    EXPECT_TRUE(IsGray(Draw()));
    // Moving them out of the button, with the group still gray, must be enough to give their
    // colours back by the next drawing.
    for (Graphic *graphic : std::initializer_list<Graphic *>{image, flame})
        graphic->Transform().SetParent(&mCanvas->Transform());
    const Picture left = Draw();
    EXPECT_EQ(left.At(175, 25), BLUE);
    EXPECT_EQ(left.At(130, 60), RED);
    EXPECT_EQ(image->Material(), own);
    for (Graphic *graphic : std::initializer_list<Graphic *>{image, flame}) DestroyNow(&graphic->Owner());
    EXPECT_TRUE(IsGray(Draw()));
    auto *text = AddPart<Label>({0, 50}, {100, 50}, &mButton->Transform());
    text->SetText("<color=#ff0000>new</color>");
    EXPECT_FALSE(IsGray(Draw())) << "a script's text waits for the next change";
    // Images and flames that come later are taken by themselves, but this text keeps its coloured
    // tag until Gray is set anew.
    Run("group.Gray = false; group.Gray = true");
    EXPECT_TRUE(IsGray(Draw()));
    DestroyNow(&text->Owner());
    Run("group.Gray = false");
    EXPECT_TRUE(IsSame(Draw(), before));
}

TEST_F(GrayGroups, GoOnAfterAFlashAndWhileAssetsAreUnloaded)
{
    using Quillmark::Framework::AssetManager::AssetMgr;
    const Picture before = Draw();
    mLua.Globals().Set("icon", mPicture);
    mLua.Globals().Set("glow", MaterialOf("#pragma fragment\nvoid main() { result = vec4(1, 0, 1, 1); }"));
    // `own` is read while the group is gray and written back later, so it must stand for the
    // picture's own material and not for the gray look.
    Run("group.Gray = true; own = icon.Material; icon.Material = glow");
    EXPECT_TRUE(IsGray(Draw())) << "also as it flashes";
    Run("icon.Material = own");
    EXPECT_TRUE(IsGray(Draw()));

    // Unused assets are let go here, and `MarkMesh` then has the picture built again, which would
    // show if the gray material had gone with them.
    AssetMgr::releaseAssetReference();
    Frame::Run(0.1);
    AssetMgr::Instance->GC();
    mPicture->MarkMesh();
    EXPECT_TRUE(IsGray(Draw())) << "its material is in use";

    // The flash starts in gray and ends after it, so the last assignment must not bring the gray
    // look back.
    Run("icon.Material = glow; group.Gray = false; icon.Material = own");
    EXPECT_TRUE(IsSame(Draw(), before));

    Run("icon.Material = glow; group.Gray = true; icon.Material = own");
    EXPECT_TRUE(IsGray(Draw())) << "a click may turn gray what still flashes from it";
    Run("group.Gray = false");
    EXPECT_TRUE(IsSame(Draw(), before));

    for (const bool wasShown : {true, false}) // a row may be filled before it is
    {
        // Here the gray material is the picture's own, as if saved that way. Writing the field
        // directly skips `SetGray`, so in the second round the group counts as gray without having
        // changed a thing.
        mPicture->SetMaterial(AssetMgr::GetAssetMaterial(GrayGroup::matpath, nullptr));
        if (wasShown) mGroup->SetGray(true);
        mGroup->gray = true;
        Run("group.Gray = false");
        EXPECT_TRUE(IsSame(Draw(), before)) << "also what a template has stored as it looked in a gray group";
    }
}

TEST_F(GrayGroups, LeaveToEachOtherWhatIsInBoth)
{
    const Picture before = Draw();
    auto *inner = mPicture->Owner().Add<GrayGroup>();
    // Both orders are tried, as the group that turns gray first is also the first to let go, while
    // the other still holds the picture.
    for (const auto &[first, second] : {std::pair(mGroup, inner), std::pair(inner, mGroup)})
    {
        first->SetGray(true);
        second->SetGray(true);
        first->SetGray(false);
        // This is the middle of the red picture, where red and green are equal only in gray.
        const Pixel pixel = Draw().At(125, 25);
        EXPECT_EQ(pixel.r, pixel.g) << "one of them is left";
        second->SetGray(false);
        EXPECT_TRUE(IsSame(Draw(), before));
    }
    inner->SetGray(true);
    // A group that is destroyed while gray has to give the colours back itself.
    DestroyNow(inner);
    EXPECT_TRUE(IsSame(Draw(), before));

    auto *other = AddImage({0, 0}, {9, 9}, {1, 0, 0})->Owner().Add<GrayGroup>();
    for (GrayGroup *group : {other, mGroup}) group->SetGray(true);
    // Under the other gray group the text has a shown material, and directly on the canvas it has
    // none. The drawing after each move lets the groups notice it.
    for (Transform *parent : {&other->Transform(), &mCanvas->Transform()})
    {
        mText->Transform().SetParent(parent);
        Draw();
        EXPECT_EQ(mText->ShownMaterial() != nullptr, parent == &other->Transform()) << "a text moves on";
    }
    mText->Transform().SetParent(&mButton->Transform());
    Draw();
    EXPECT_TRUE(mText->ShownMaterial()) << "and comes back";
    for (GrayGroup *group : {other, mGroup}) group->SetGray(false);
    DestroyNow(&other->Owner());

    mGroup->SetGray(true);
    // A graphic and an outline vanish while the group is gray, so turning it off must cope with
    // things it changed that no longer exist.
    DestroyNow(mPicture);
    DestroyNow(mText->Owner().Get<Outline>());
    mGroup->SetGray(false);
    EXPECT_FALSE(IsGray(Draw()));
}
