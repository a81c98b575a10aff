/*
 * Plays a finger on a scrolling list and measures which rows are then in view. Drag and Throw
 * share Pull for the way there and differ in whether time passes before the release. Seen turns
 * the scene into rows with edges, Look writes these as a text to compare, and
 * ExpectToOutliveAnyNumber uses both after it has upset the list.
 */
#include "ListDesk.h"

#include "engine/core/Time.h"
#include "engine/ui/Label.h"

#include <algorithm>
#include <cmath>
#include <limits>

using namespace Engine;

ListDesk::ListDesk() { Time::Scale = 0; }

// Each place is reckoned from the start and not from the one before, so the last move lands on
// aFrom + aBy, where the callers release. A pull of 60 in 10 frames goes to 6, 12 and so on up to
// 60.
void ListDesk::Pull(Vector2 aFrom, Vector2 aBy, int aFrames)
{
    Press(aFrom);
    for (int i = 1; i <= aFrames; ++i) MoveTo(aFrom + aBy * (float(i) / float(aFrames)));
}

void ListDesk::Drag(Vector2 aFrom, Vector2 aBy, int aFrames)
{
    Pull(aFrom, aBy, aFrames);
    Pass(2);
    Release(aFrom + aBy);
}

void ListDesk::Throw(Vector2 aFrom, Vector2 aBy, int aFrames)
{
    Pull(aFrom, aBy, aFrames);
    Release(aFrom + aBy);
}

std::vector<SeenRow> ListDesk::Seen(const ScrollRect &aView, bool aIsVertical)
{
    const RectTransform &view = aView.Viewport ? aView.Viewport->MakeRect() : aView.Rect();
    const int axis = aIsVertical ? 1 : 0;
    std::vector<SeenRow> rows;
    const auto look = [&](const RectTransform &aRow)
    {
        const Label *label = aRow.Owner().GetBelow<Label>();
        if (!label) return;
        const Matrix toView = view.FromWorld() * aRow.ToWorld();
        const Vector2 low = Vector3(toView * Vector4(aRow.Rect().Position, 0, 1)),
                      high = Vector3(toView * Vector4(aRow.Rect().Max(), 0, 1));
        const Engine::Rect &rect = view.Rect();
        // Vertical lists count downwards from the view's top edge, though y grows upwards: with
        // the top at 200, a row from 148 to 248 starts at -48 and ends at 52.
        const float start = aIsVertical ? rect.Max().y - high.y : low.x - rect.Position.x,
                    end = start + high[axis] - low[axis];
        // A row that merely touches an edge is out of view: in a view of 400, one that starts at
        // 400 is left out. NaN fails both comparisons, so such a row is left out too.
        constexpr float TOUCHING = 0.01f;
        if (end > TOUCHING && start < rect.Size[axis] - TOUCHING) rows.push_back({label->Text(), start, end});
    };
    for (Transform *child : aView.Content->Transform().Children())
    {
        if (!child->Owner().Active() || !child->AsRect()) continue;
        const bool isGroup = child->Owner().Name().starts_with("group_");
        if (!isGroup) look(*child->AsRect());
        else
            for (Transform *row : child->Children())
                if (row->Owner().Active() && row->AsRect()) look(*row->AsRect());
    }
    std::ranges::stable_sort(rows, {}, &SeenRow::Start);
    return rows;
}

void ListDesk::ExpectToOutliveAnyNumber(ScrollRect &aView, bool aIsVertical)
{
    constexpr float NONE = std::numeric_limits<float>::quiet_NaN(), ENDLESS = std::numeric_limits<float>::infinity();
    struct
    {
        Vector2 Size, Move, Speed;
    } cases[] = {
        {Vector2(NONE), {}, {}},  {Vector2(ENDLESS), {}, {}}, {Vector2(-1e30f), {}, {}},
        {Vector2(1e10f), {}, {}}, {{}, Vector2(NONE), {}},    {{}, Vector2(-ENDLESS), {}},
        {{}, {}, Vector2(NONE)},  {{}, {}, Vector2(ENDLESS)}, {{}, Vector2(3e38f), {}},
    };
    const Vector2 size = aView.Rect().SizeDelta();
    for (const auto &[more, move, speed] : cases)
    {
        RectTransform &content = aView.Content->MakeRect();
        aView.Rect().SetSizeDelta(size + more);
        content.SetAnchoredPosition(content.AnchoredPosition() + move);
        aView.Velocity = speed;
        Pass(0.04);
        EXPECT_LT(content.Children().size(), 4000u);
        // The size goes back before the rows are judged, but the content's place does not: the
        // list has to find its own way back, and the next case starts from there.
        aView.Rect().SetSizeDelta(size);
        Pass(1);
        const std::vector<SeenRow> rows = Seen(aView, aIsVertical);
        constexpr float GAP = 21;
        EXPECT_TRUE(!rows.empty() && rows.front().Start < GAP && rows.back().End > aView.Rect().Size().y - GAP)
            << "after a size of " << more.x << ", a move by " << move.x << " and a speed of " << speed.x << ": "
            << Look(aView, aIsVertical);
    }
}

std::string ListDesk::Look(const ScrollRect &aView, bool aIsVertical)
{
    std::string look;
    for (const SeenRow &row : Seen(aView, aIsVertical))
        look += (look.empty() ? "" : " ") + row.Text + "@" + std::to_string(std::lround(row.Start));
    return look;
}
