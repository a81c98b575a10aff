/*
 * Checks where layout groups, grids and fitters put the children of a box, and that they notice
 * later changes. Most tests build a box with Make, set up its group and compare the strings from
 * Places, which arranges the box itself before it measures. The others go through Draw, so that
 * the layout has to find out by itself what changed. Settings pile up within a test: each
 * expectation rests on all calls before it. The last tests change the tree in the middle of an
 * arrangement and feed in numbers that overflow or are not numbers, then look for a normal state.
 */
#include "Desk.h"

#include "engine/core/Describe.h"
#include "engine/ui/ContentFitter.h"
#include "engine/ui/GridGroup.h"
#include "engine/ui/Label.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/LineGroup.h"

using namespace Engine;

namespace
{
class Arrangements : public Desk
{
protected:
    /// A box with three children of 20 x 10, 30 x 20 and 40 x 30.
    template <class T>
    T *Make(Vector2 aSize)
    {
        // Kept in mBox, because AddChild and Places work on whichever box was made last.
        mBox = SceneObject::Make("Box", &mCanvas->Transform());
        mBox->MakeRect().SetSizeDelta(aSize);
        auto *group = mBox->Add<T>();
        for (int i = 0; i < 3; ++i) AddChild({20 + i * 10, 10 + i * 10});
        return group;
    }
    RectTransform &AddChild(Vector2 aSize)
    {
        RectTransform &rect = SceneObject::Make("Child", &mBox->Transform())->MakeRect();
        rect.SetSizeDelta(aSize);
        return rect;
    }

    /// "x y w h" of each child, from the upper left of the box.
    std::vector<std::string> Places()
    {
        // Arranged first, so that what is read below is never a stale place.
        Layout::Arrange(mBox->MakeRect());
        std::vector<std::string> places;
        const Rect &box = mBox->MakeRect().Rect();
        for (const Transform *child : mBox->Transform().Children())
        {
            const RectTransform &rect = child->Owner().MakeRect();
            // LocalPosition is where the child's pivot lies, and its own rectangle starts relative
            // to that pivot. The sum is the lower left corner, whatever the pivot is.
            const Vector2 place = Vector2(rect.LocalPosition()) + rect.Rect().Position;
            char text[64];
            // Turns y around, as rectangles count upwards and the expected texts downwards from
            // the top edge. %g keeps six significant digits, hence 24.3333 but 135.667.
            std::snprintf(text, sizeof text, "%g %g %g %g", place.x - box.Position.x,
                          box.Max().y - place.y - rect.Size().y, rect.Size().x, rect.Size().y);
            places.emplace_back(text);
        }
        return places;
    }

    SceneObject *mBox = nullptr;
};

/// Does something whenever its object is resized.
class Meddler : public Component
{
public:
    // May be empty, for instance between adding the component and assigning this; calling an empty
    // std::function would throw.
    std::function<void()> Do;
    void OnResized() override
    {
        if (Do) Do();
    }
};
const auto meddler = Describe<Meddler, Component>("Test.Meddler");

using Texts = std::vector<std::string>;
}

TEST_F(Arrangements, PutOneBehindTheOther)
{
    auto *group = Make<HorizontalGroup>({200, 100});
    group->SetPadding({10, 10, 5, 5});
    group->SetSpacing(2);
    EXPECT_EQ(Places(), (Texts{"10 5 20 10", "32 5 30 20", "64 5 40 30"}));
    // The row is 20 + 30 + 40 and two gaps of 2, so 94 of the 180 inside the padding. The other 86
    // go in front: 10 + 86 = 96, and the last child ends at 190, 10 short of the edge.
    group->SetAlignment(ETextAnchor::LOWER_RIGHT);
    EXPECT_EQ(Places(), (Texts{"96 85 20 10", "118 75 30 20", "150 65 40 30"}));
    group->SetAlignment(ETextAnchor::MIDDLE_CENTER);
    // Each child's slot grows by 86 / 3 = 28.6667 while the child keeps its size and stands in the
    // middle of it: the first at 10 + 14.3333. The second slot starts at 10 + 48.6667 + 2, which
    // puts its child at 75.
    group->SetExpandsWidth(true); // in thirds of what is left
    EXPECT_EQ(Places(), (Texts{"24.3333 45 20 10", "75 40 30 20", "135.667 35 40 30"}));
    // Now the children fill their slots. Their former sizes no longer count, so all get the same:
    // (180 - 4) / 3 = 58.6667.
    group->SetControlsWidth(true);
    group->SetControlsHeight(true);
    group->SetExpandsHeight(true);
    EXPECT_EQ(Places(), (Texts{"10 5 58.6667 90", "70.6667 5 58.6667 90", "131.333 5 58.6667 90"}));
}

TEST_F(Arrangements, GiveWhatIsWishedAndShareTheRest)
{
    auto *group = Make<VerticalGroup>({100, 100});
    group->SetControlsHeight(true);
    // Sets the three heights a child asks for. The flexible one is a weight for sharing what is
    // left over, not a length.
    const auto wish = [&](int aChild, float aLeast, float aPreferred, float aFlexible)
    {
        auto *element = mBox->Transform().Child(aChild)->Owner().GetOrAdd<LayoutElement>();
        element->SetMinHeight(aLeast);
        element->SetPreferredHeight(aPreferred);
        element->SetFlexibleHeight(aFlexible);
    };
    // The preferred heights add up to 70, which leaves 30 of 100. Weights 1 and 3 split it into
    // 7.5 and 22.5, giving 47.5 and 32.5; the weight of -1 takes no part, so the first child stays
    // at 20.
    wish(0, 10, 20, -1);
    wish(1, 0, 40, 1);
    wish(2, 0, 10, 3);
    EXPECT_EQ(Places(), (Texts{"0 0 20 20", "0 20 30 47.5", "0 67.5 40 32.5"}));
    // The least heights sum to 10 and the preferred to 70, so 40 is (40 - 10) / (70 - 10) = 0.5 of
    // the way: 15, 20 and 5.
    mBox->MakeRect().SetSizeDelta({100, 40}); // halfway between the least and the preferred sizes
    EXPECT_EQ(Places(), (Texts{"0 0 20 15", "0 15 30 20", "0 35 40 5"}));
    // With one child switched off and one ignoring the layout, the third has the whole height to
    // itself. Places still lists all three, hence the index 2.
    mBox->Transform().Child(1)->Owner().SetActive(false);
    mBox->Transform().Child(0)->Owner().Get<LayoutElement>()->SetIgnoresLayout(true);
    EXPECT_EQ(Places()[2], "0 0 40 40");
}

TEST_F(Arrangements, FillGrids)
{
    auto *grid = Make<GridGroup>({100, 100});
    // Two cells and a gap take 90 of the 100, a third would need 140, so the third child wraps.
    // The cell size replaces the children's own sizes.
    grid->SetCellSize({40, 20});
    grid->SetSpacing({10, 5});
    EXPECT_EQ(Places(), (Texts{"0 0 40 20", "50 0 40 20", "0 25 40 20"}));
    // A fixed number of columns wins over the width of the box: the third cell ends at 140,
    // outside it.
    grid->SetConstraint(GridGroup::EConstraint::COLUMNS);
    grid->SetCount(3);
    EXPECT_EQ(Places(), (Texts{"0 0 40 20", "50 0 40 20", "100 0 40 20"}));
    // With fixed rows the cells are filled downwards first, so the second child comes below the
    // first and the third opens a new column.
    grid->SetConstraint(GridGroup::EConstraint::ROWS);
    grid->SetCount(2);
    EXPECT_EQ(Places(), (Texts{"0 0 40 20", "0 25 40 20", "50 0 40 20"}));
    // Three children in two rows need two columns: 40 + 10 + 40 = 90. The height has no fit set
    // and stays 100.
    mBox->Add<ContentFitter>()->SetWidth(ContentFitter::EFit::PREFERRED);
    Places();
    EXPECT_EQ(mBox->MakeRect().Size(), Vector2(90, 100));
}

// Widths have to be settled from the outside in before heights can be summed from the inside out,
// because the height of the text depends on where its lines break. One Draw must do both.
TEST_F(Arrangements, SettleNestedGroupsAndTextsInOneRound)
{
    SceneObject *list = Add(R"({ "name": "List", "rect": { "SizeDelta": [60, 0] },
        "components": [{ "type": "Engine.VerticalGroup", "ControlsWidth": true, "ControlsHeight": true, "ExpandsWidth": true },
                       { "type": "Engine.ContentFitter", "Height": "PREFERRED" }],
        "children": [
          { "name": "Row", "components": [{ "type": "Engine.VerticalGroup", "ControlsWidth": true, "ControlsHeight": true, "ExpandsWidth": true, "Padding": [5, 5, 1, 2] }],
            "children": [{ "name": "Text", "components": [{ "type": "Engine.Label", "Size": 10, "Text": "one two three four five" }] }] },
          { "name": "Bar", "components": [{ "type": "Engine.LayoutElement", "PreferredHeight": 7 }] } ] })");
    auto *label = list->GetBelow<Label>();
    // Reads the size as it stands, without arranging, so only Draw can have updated it.
    const auto height = [&] { return list->MakeRect().Size().y; };
    Draw();
    const float before = height();
    // The list is 60 wide and the row pads 5 on either side.
    EXPECT_EQ(label->Rect().Size().x, 50);
    EXPECT_EQ(label->Rect().Size().y, label->PreferredHeight());
    EXPECT_GT(label->PreferredHeight(), 20); // several lines
    // The row adds 1 + 2 of padding to the text, and the bar below it 7.
    EXPECT_EQ(before, label->PreferredHeight() + 3 + 7);

    // Whatever changes in it is noticed.
    const std::pair<const char *, std::function<void()>> changes[] = {
        {"text", [&] { label->SetText("one two three four five six seven eight nine"); }},
        {"size", [&] { label->SetSize(14); }},
        {"width",
         [&] {
             // Hands back the present height, so a difference can only come from the text breaking
             // anew at the smaller width.
             list->MakeRect().SetSizeDelta({40, height()});
         }},
        {"switch", [&] { list->Transform().Child(0)->Owner().SetActive(false); }},
        {"child", [&] { SceneObject::Copy(list->Transform().Child(1)->Owner(), &list->Transform()); }},
        {"end", [&] { DestroyNow(&list->Transform().Child(1)->Owner()); }},
    };
    // The changes build on each other. Switching off the row leaves the bar's 7, copying the bar
    // makes it 14, and destroying one of the two brings back the 7 checked at the end.
    for (const auto &[name, change] : changes)
    {
        const float last = height();
        change();
        Draw();
        EXPECT_NE(height(), last) << name;
    }
    EXPECT_EQ(height(), 7);
}

TEST_F(Arrangements, FollowWhatChildrenDo)
{
    Make<VerticalGroup>({100, 100});
    mBox->Transform().Child(1)->Owner().Add<Image>();
    // The last child's place shows what happens to those above it, as the group stacks them
    // downwards.
    const auto place = [&] { return mBox->Transform().Child(2)->LocalPosition().y; };
    const std::tuple<const char *, float, std::function<void()>> changes[] = {
        {"resized", 5,
         [&] {
             mBox->Transform().Child(0)->AsRect()->SetSizeDelta({20, 15});
         }},
        {"picture resized", 5,
         [&] {
             mBox->Transform().Child(1)->AsRect()->SetSizeDelta({20, 25});
         }},
        {"off", -15, [&] { mBox->Transform().Child(0)->Owner().SetActive(false); }},
        {"on", 15, [&] { mBox->Transform().Child(0)->Owner().SetActive(true); }},
        {"picture off", -25, [&] { mBox->Transform().Child(1)->Owner().SetActive(false); }},
    };
    Draw();
    for (const auto &[name, down, change] : changes)
    {
        // y points up, so sinking makes the difference positive. Switching off the first child, by
        // then 15 high, lifts the last one: -15.
        const float before = place();
        change();
        Draw();
        EXPECT_FLOAT_EQ(before - place(), down) << name;
    }
}

TEST_F(Arrangements, FitBeforeTheyPlace)
{
    // Whichever component comes first, one call settles all.
    Make<HorizontalGroup>({300, 100})->SetAlignment(ETextAnchor::MIDDLE_CENTER);
    // The children need 90, so the box shrinks from 300 to 90 and the centred row starts at 0. Had
    // it been placed before the fit, it would start at 105.
    mBox->Add<ContentFitter>()->SetWidth(ContentFitter::EFit::PREFERRED);
    EXPECT_EQ(Places(), (Texts{"0 45 20 10", "20 40 30 20", "50 35 40 30"}));

    // Also where children set their own size.
    SceneObject &child = mBox->Transform().Child(0)->Owner();
    // The group doesn't control widths and goes by the child's actual one, so the child must have
    // been fitted to 50 before its siblings are placed at 50 and 80.
    child.Add<ContentFitter>()->SetWidth(ContentFitter::EFit::PREFERRED);
    child.Add<LayoutElement>()->SetPreferredWidth(50);
    EXPECT_EQ(Places(), (Texts{"0 45 50 10", "50 40 30 20", "80 35 40 30"}));
}

TEST_F(Arrangements, CentreGridsThatAreNotFull)
{
    auto *grid = Make<GridGroup>({200, 100});
    grid->SetCellSize({20, 20});
    grid->SetAlignment(ETextAnchor::UPPER_CENTER);
    grid->SetConstraint(GridGroup::EConstraint::COLUMNS);
    grid->SetCount(5);
    // Three cells are centred as the 60 they take, (200 - 60) / 2 = 70; counting all five columns
    // would start them at 50.
    EXPECT_EQ(Places(), (Texts{"70 0 20 20", "90 0 20 20", "110 0 20 20"}));
}

// The group sets the children's heights from its own, so making the box taller resizes the first
// child and runs its hook while the arrangement is under way.
TEST_F(Arrangements, StandWhatHooksDoMeanwhile)
{
    auto *group = Make<VerticalGroup>({100, 500});
    group->SetControlsHeight(true);
    group->SetExpandsHeight(true);
    const std::pair<const char *, std::function<void()>> deeds[] = {
        {"arrange", [&] { Layout::Arrange(mBox->MakeRect()); }},
        {"update", [] { Canvas::Update(); }},
        {"add",
         [&]
         {
             // The box goes from 3 to 23 children in the middle of being arranged.
             for (int i = 0; i < 20; ++i) AddChild({5, 5});
         }},
        {"reorder", [&] { mBox->Transform().Child(0)->SetSiblingIndex(5); }},
        {"destroy", [&] { DestroyNow(&mBox->Transform().Child(0)->Owner()); }},
        {"destroy all", [&] { DestroyNow(mBox); }},
    };
    for (const auto &[name, deed] : deeds)
    {
        bool done = false;
        mBox->Transform().Child(0)->Owner().GetOrAdd<Meddler>()->Do = [&]
        {
            // Marked as done before the deed runs, since a deed such as arranging can resize the
            // child again and would otherwise start itself over.
            if (!std::exchange(done, true)) deed();
        };
        mBox->MakeRect().SetSizeDelta(mBox->MakeRect().SizeDelta() + Vector2(0, 300));
        Draw();
        // Without this a hook that never ran would pass unnoticed. Destroying the box has to be
        // the last deed, as the others need it.
        EXPECT_TRUE(done) << name;
    }
}

TEST_F(Arrangements, RecoverFromAbsurdNumbers)
{
    auto *grid = Make<GridGroup>({200, 100});
    // Taken with the settings a new grid has, as the measure for the recovery at the end.
    const Texts usual = Places();
    constexpr int32_t MOST = std::numeric_limits<int32_t>::max(), LEAST = std::numeric_limits<int32_t>::min();
    const float none = std::nanf(""), endless = std::numeric_limits<float>::infinity();
    for (const auto constraint : {GridGroup::EConstraint::COLUMNS, GridGroup::EConstraint::ROWS})
        for (const int32_t number : {MOST, LEAST})
        {
            grid->SetConstraint(constraint);
            grid->SetCount(number);
            // The sum of two such paddings doesn't fit into int32_t. The result of Places doesn't
            // matter here, only that it returns.
            grid->SetPadding({number, number, number, number});
            Places();
        }
    grid->SetPadding({});
    // COLUMNS still has the smallest count from the loop above. Of the numbers, 3e38 is finite by
    // itself but turns infinite when doubled. FLEXIBLE comes last, and the grid is left with it.
    for (const auto constraint : {GridGroup::EConstraint::COLUMNS, GridGroup::EConstraint::FLEXIBLE})
        for (const float number : {none, endless, -endless, 3e38f})
        {
            grid->SetConstraint(constraint);
            grid->SetCellSize({number, number});
            grid->SetSpacing({number, number});
            Places();
            mBox->MakeRect().SetSizeDelta({number, number});
            Draw();
        }
    // Only settings are put back, not the children: no NaN or infinity may have stuck to their
    // places or sizes.
    mBox->MakeRect().SetSizeDelta({200, 100});
    grid->SetCellSize({100, 100});
    grid->SetSpacing({});
    EXPECT_EQ(Places(), usual);
    EXPECT_THROW(Layout::NeedOf(mBox->MakeRect(), 2), std::out_of_range);
}
