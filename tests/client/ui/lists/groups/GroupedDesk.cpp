/*
 * Builds a list of groups in four styles from JSON text, fills it through Lua, and works out in
 * C++ where its rows should stand. AddGrouped comes first, as it leaves `fill`, `refit`, `infos`
 * and `lengths` behind as Lua globals through which Refit and Open then work. Check lays the
 * groups out from plain numbers and compares that with what is seen, without asking the list for
 * its position. Wander and ExpectToFollowTheFinger move the list by finger or script and call
 * Check as they go.
 */
#include "GroupedDesk.h"

#include "engine/ui/Label.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>

using namespace Engine;

namespace
{
std::string Item(const std::string &aSize, const std::string &aMore = "")
{
    return R"({ "name": "Item", "rect": { "SizeDelta": [)" + aSize +
           R"(] }, "components": [{ "type": "Engine.Image" })" + aMore +
           R"(], "children": [{ "name": "Text", "components": [{ "type": "Engine.Label", "Wraps": false }] }] })";
}
}

ScrollRect &GroupedDesk::AddGrouped(const std::string &aClass, bool aIsVertical)
{
    const std::string line = aIsVertical ? "Engine.VerticalGroup" : "Engine.HorizontalGroup";
    // Puts a length along the list and one across it into x, y order. For the cells, size(50, 80)
    // gives "80, 50" in a list that runs down and "50, 80" in one that runs right, so one
    // description serves both.
    const auto size = [&](int aAlong, int aAcross)
    { return std::to_string(aIsVertical ? aAcross : aAlong) + ", " + std::to_string(aIsVertical ? aAlong : aAcross); };
    const auto group = [&](const std::string &aName, int aLength, const std::string &aLayout, const std::string &aItem)
    {
        return R"({ "name": ")" + aName + R"(", "rect": { "SizeDelta": [)" + size(aLength, 400) +
               R"(] }, "components": [)" + aLayout + R"(], "children": [)" + aItem + "] }";
    };
    const std::string padding = R"("Padding": { "Left": 5, "Right": 5, "Top": 5, "Bottom": 5 })";
    // The order of these groups is the style number that `refit` passes on, and Check repeats
    // their sizes as plain numbers, so a change here needs one there. In the grid, four cells take
    // 4 * 80 + 3 * 10 = 350 of the 400 across and a fifth would need 440, which is why Check
    // counts four to a line.
    const std::string content =
        group("Title", 40, "", Item(size(40, 300))) + "," +
        group("Rows", 100, R"({ "type": ")" + line + R"(", "Spacing": 10, )" + padding + " }", Item(size(100, 300))) +
        "," +
        group("Cells", 50,
              R"({ "type": "Engine.GridGroup", "CellSize": [)" + size(50, 80) + R"(], "Spacing": [)" + size(4, 10) +
                  "] }",
              Item("10, 10")) +
        "," +
        group("Texts", 60, R"({ "type": ")" + line + R"(", "Spacing": 10 })",
              Item(size(60, 300), R"(, { "type": "Engine.VerticalGroup" })"));
    AddList(R"({ "name": "List", "rect": { "SizeDelta": [400, 400] },
        "components": [{ "type": "Engine.RectMask" }, { "type": "Engine.Image" },
                       { "type": ")" +
                aClass + R"(", "Content": "@Content", "IsHorizontal": )" + (aIsVertical ? "false" : "true") +
                R"(, "IsVertical": )" + (aIsVertical ? "true" : "false") + R"( }],
        "children": [{ "name": "Content", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "Pivot": [0, 1], "SizeDelta": [0, 0] },
                       "components": [{ "type": ")" +
                line + R"(", "Spacing": 20 }], "children": [)" + content + "] }] }",
            aClass);
    // `fill` changes the size of an item only if it has a Layout, which is what the extra group
    // component in the template of the fourth style is for. `StartId` is set only when it is above
    // 0, so otherwise it stays as CreateGroupInfo left it.
    Run(R"lua(
        made, filled = 0, {}
        lengths = {} -- of the items of groups of the fourth style, where they aren't 60
        function fill(item)
            local name = item.GrpId .. "." .. item.Id
            filled[#filled + 1] = name
            local object = item.Trans.Owner
            object:GetBelow(Engine.Label, true).Text = name
            if item.Layout then
                local length = lengths[item.Id] or 60
                item.Trans.SizeDelta = list.IsVertical and Engine.Vector2(300, length) or Engine.Vector2(length, 300)
            end
        end
        function refit(groups)
            infos = {}
            for i, group in ipairs(groups) do
                infos[i] = list:CreateGroupInfo(group[1], group[2], group[3] or false, fill)
                if group[4] and group[4] > 0 then infos[i].StartId = group[4] end
            end
            list:Refit(infos)
        end
        list.mCreateNewItemDelegate = function() made = made + 1 end)lua");
    return *SceneObject::Find("Canvas/List")->Get<ScrollRect>();
}

void GroupedDesk::Refit(const std::string &aGroups) { Run("refit({" + aGroups + "})"); }

void GroupedDesk::Open(const std::string &aGroups, int32_t aGroup, int32_t aItem)
{
    Refit(aGroups);
    // `filled` is emptied after the refit and before the refresh, so that it then names just the
    // items filled from Refresh on.
    Run("filled = {} list:Refresh(false, false, nil, nil, " + std::to_string(aGroup) + ", " + std::to_string(aItem) +
        ", true)");
}

void GroupedDesk::Open(const std::vector<Group> &aGroups, int32_t aGroup, int32_t aItem)
{
    std::string groups;
    for (const Group &group : aGroups)
        groups += "{" + std::to_string(group.Style) + "," + std::to_string(group.Count) + "," +
                  (group.IsFolded ? "true" : "false") + "," + std::to_string(group.FirstId) + "},";
    // Has to agree with LengthOf and to come before the fill that looks lengths up: id 5 gives 30
    // + 185 % 120 = 95 in both. From id 1000 on `fill` would fall back to 60 while LengthOf goes
    // on computing, so ids must stay below that.
    Run("for id = 0, 999 do lengths[id] = 30 + id * 37 % 120 end");
    Open(groups, aGroup, aItem);
}

void GroupedDesk::Reread(std::vector<Group> &aGroups)
{
    for (size_t i = 0; i < aGroups.size(); ++i)
    {
        // Lua counts `infos` from 1. Without list.ReplaceItem the first id comes back as 0, and
        // Check then expects names that count from 0.
        const std::vector<Value> info =
            Lua().Run("local info = infos[" + std::to_string(i + 1) +
                          "] return info.Count, info.Fold, list.ReplaceItem and info.StartId or 0",
                      "test");
        info[0].To(TypeOf<int32_t>(), &aGroups[i].Count);
        info[1].To(TypeOf<bool>(), &aGroups[i].IsFolded);
        info[2].To(TypeOf<int32_t>(), &aGroups[i].FirstId);
    }
}

double GroupedDesk::Check(const ScrollRect &aView, const std::vector<Group> &aGroups, bool aIsVertical)
{
    std::vector<SeenRow> all;
    double place = 0;
    for (size_t i = 0; i < aGroups.size(); ++i)
    {
        const auto [style, count, isFolded, firstId] = aGroups[i];
        // A folded or empty group takes no room at all, neither its padding nor the 20 that follow
        // a group.
        if (isFolded || count == 0) continue;
        const int perLine = style == 2 ? 4 : 1;
        const float spacing = style == 1 || style == 3 ? 10 : style == 2 ? 4 : 0;
        const double padding = style == 1 ? 5 : 0;
        place += padding;
        for (int j = 0; j < count; ++j)
        {
            const float length = style == 0 ? 40 : style == 1 ? 100 : style == 2 ? 50 : LengthOf(firstId + j);
            all.push_back({std::to_string(i) + "." + std::to_string(firstId + j), float(place), float(place) + length});
            // The place moves on when a line is full or the group ends, with no spacing after the
            // last line. Of five cells, four stand at 0 and the fifth at 50 + 4 = 54; the group
            // ends at 104 and the next one begins at 124.
            if ((j + 1) % perLine == 0 || j + 1 == count) place += double(length + (j + 1 < count ? spacing : 0));
        }
        place += padding + 20;
    }
    const std::vector<SeenRow> seen = Seen(aView, aIsVertical);
    if (seen.empty())
    {
        EXPECT_TRUE(all.empty());
        return 0;
    }
    const auto first = std::ranges::find(all, seen.front().Text, &SeenRow::Text);
    if (first == all.end())
    {
        ADD_FAILURE() << "there is no " << seen.front().Text;
        return 0;
    }
    // One row known to both sides tells how far the list has scrolled: laid out at 240 and seen at
    // -10, it means that the view begins at 250. The other rows are then measured against this.
    const float start = first->Start - seen.front().Start;
    std::string expected, got;
    // A row that reaches into the view by no more than a tenth counts neither here nor in `got`,
    // so rounding at the edges can't make the two differ.
    for (const SeenRow &row : all)
        if (row.End > start + 0.1f && row.Start < start + 399.9f) expected += row.Text + " ";
    for (const SeenRow &row : seen)
    {
        if (row.End > 0.1f && row.Start < 399.9f) got += row.Text + " ";
        const auto same = std::ranges::find(all, row.Text, &SeenRow::Text);
        // Rows outside the view are compared as well. One that belongs to no group is compared
        // with NAN, which nothing is near to, so it fails.
        EXPECT_NEAR(row.Start, same == all.end() ? NAN : same->Start - start, 0.01f) << row.Text;
    }
    EXPECT_EQ(got, expected);
    return double(start);
}

void GroupedDesk::Wander(const ScrollRect &aView, std::vector<Group> aGroups, bool aIsVertical,
                         const std::vector<std::string> &aScripts)
{
    const Vector2 onwards = aIsVertical ? Vector2(0, 1) : Vector2(-1, 0);
    // Fixed seeds, here and for `any` in Lua, make a failing run repeat itself.
    std::minstd_rand random(7);
    const auto any = [&](size_t aMost) { return random() % aMost; };
    Run("math.randomseed(7) function any(most) return math.random(0, most - 1) end");
    for (int i = 0; i < 100 && !HasFailure(); ++i)
    {
        const size_t what = any(aScripts.size() + 2);
        const std::string script = what < aScripts.size() ? aScripts[what] : "";
        SCOPED_TRACE(std::to_string(i) + (aIsVertical ? " down " : " right ") + script);
        const float way = float(any(760)) - 380;
        // The finger's way has its middle at 200: a way of 100 down the list goes from 150 to 250,
        // and even -380 stays between 390 and 10.
        if (!script.empty()) Run(script);
        else if (what == aScripts.size()) Drag(Vector2(200) - onwards * (way / 2), onwards * way, 3);
        else Throw(Vector2(200) - onwards * (way / 2), onwards * way);
        // Scripts may have changed counts, folding or first ids, so these are read back before
        // Check computes from them. That is why aGroups is a copy.
        Reread(aGroups);
        for (int frame = 0; frame < 5; ++frame)
        {
            Frame::Run(0.02);
            Check(aView, aGroups, aIsVertical);
            EXPECT_LE(CountAlive(aView), 50);
        }
    }
}

float GroupedDesk::MoveSince(const std::vector<SeenRow> &aBefore, const ScrollRect &aView)
{
    // The first row that was also seen before serves as the mark. The list must therefore move
    // less than a view between two looks, or there is no common row and the test fails.
    for (const SeenRow &row : Seen(aView))
        if (const auto same = std::ranges::find(aBefore, row.Text, &SeenRow::Text); same != aBefore.end())
            return row.Start - same->Start;
    ADD_FAILURE() << "all rows are others";
    return 0;
}

void GroupedDesk::ExpectToFollowTheFinger(const ScrollRect &aView, const std::vector<Group> &aGroups)
{
    for (const float step : {150.0f, -150.0f, 35.0f, -35.0f})
        for (int pull = 0; pull < 6; ++pull)
        {
            const float begin = std::copysign(15.0f, step); // from here on, it counts as a drag
            // Begins at the edge that leaves the most room: for 150 the finger goes 10, 25, 175,
            // 325, and for -150 it goes 390, 375, 225, 75.
            const float from = 200 - std::copysign(190.0f, step);
            Press({200, from});
            MoveTo({200, from + begin});
            std::vector<SeenRow> before = Seen(aView);
            for (int i = 1; i <= 2; ++i)
            {
                MoveTo({200, from + begin + step * float(i)});
                EXPECT_NEAR(MoveSince(before, aView), -step, 0.01f);
                Check(aView, aGroups);
                before = Seen(aView);
            }
            Release({200, from + begin + step * 2});
            // The finger is lifted where it already was, so any move from here on is flight.
            float last = -MoveSince(before, aView);
            for (int i = 0; i < 10; ++i)
            {
                before = Seen(aView);
                Frame::Run(0.02);
                const float move = -MoveSince(before, aView);
                // Dividing by the signed step gives both directions the same bounds: above 0 is
                // onwards, and no frame may go farther than the one before it.
                EXPECT_GT(move / step, 0);
                EXPECT_LE(move / step, last / step + 0.001f);
                last = move;
            }
        }
}

int32_t GroupedDesk::CountAlive(const ScrollRect &aView)
{
    int32_t alive = 0;
    // An item's template has a single Label, so active labels count items.
    for (const Label *label : aView.Content->GetAllBelow<Label>()) alive += label->IsActive();
    return alive;
}
